#include "ui/controls/text/keyboard_control.h"

#include "ui/controls/basic/button.h"
#include "ui/controls/containers/collapsable_container.h"
#include "ui/controls/text/edit.h"
#include "ui/controls/text/key_images.h"
#include "ui/gui/layout/layouts.h"

namespace {

constexpr YTextFlags kKeyText = TextSingleLine | TextVCenter;
constexpr int32_t kLettersRatio = 10, kNumbersRatio = 3;
constexpr int32_t kNumbersAloneWidth = 150;

// No key takes the focus from the edit.
template <typename Handler>
YButton& AddKey(YControl& parent, const YString& id, YContent content, Handler handler) {
    YButton& key = parent.Add<YButton>(id, std::move(content));
    key.flags.use_parent_help = true;
    key.flags.tab_stop = false;
    key.OnButtonClick.AddHandler(key, std::move(handler));
    return key;
}

bool BeginsSentence(const YString& text, int position) {
    while (--position >= 0) {
        const char16_t character = YLowerCharacter(text[position]);
        if ((character >= u'a' && character <= u'z') || (character >= u'0' && character <= u'9')) return false;
        if (character == u'.' || character == u'!' || character == u'?') break;
    }
    return true;
}

}  // namespace

YKeyboardControl::YKeyboardControl(YControl* parent, const YString& id, const YCharFilter* filter, bool tab_key)
    : YControl(parent, id),
      filter_(filter ? *filter : YCharFilter::AllFilter),
      top_layout_(AddLayout<YLayoutTop>()),
      bottom_layout_(AddLayout<YLayoutBottom>()) {
    SetControlType(YControlType::Empty);
    SetHelp(YTranslate("<name>Keyboard</name> types with the mouse. It offers only the keys that the text has a use "
                       "for. Where there are letters, the panel on the right has further characters, and chooses "
                       "between small letters, capitals, and a capital at the start of each sentence."));
    AddLayout<YLayoutHorizontal>();

    constexpr int kAllButLetters = YCharFilter::Digits | YCharFilter::Punctuation | YCharFilter::Symbols;
    const uint8_t classes = filter_.GetClasses();
    const bool letters = classes & (YCharFilter::Letters | YCharFilter::HexLetters);
    const bool punctuation = (classes & kAllButLetters) == kAllButLetters;
    if (letters) AddLetters();
    if (classes & YCharFilter::Digits) AddNumbers(!letters);
    AddSpecialKeys(tab_key);
    if (letters || punctuation) AddRightPanel(letters, punctuation);
}

// A column of keys, in the parent's row.
YControl& YKeyboardControl::AddBlock(YControl& parent, const YString& id, int32_t ratio) {
    YControl& block = parent.LastLayout()->Add(parent.Add<YContainer>(id));
    block.layout_ratio.width = ratio;
    block.AddLayout<YLayoutVertical>();
    return block;
}

void YKeyboardControl::AddSpacer() { LastLayout()->Add(Add<YSpacer>("spacer", YSize{8, 8})).layout_ratio = {}; }

void YKeyboardControl::AddLetters() {
    YControl& block = AddBlock(*this, "Letters", kLettersRatio);
    AddButtonLine(block, u"QWERTYUIOP");
    AddButtonLine(block, u"ASDFGHJKL", 10, 10);
    AddButtonLine(block, u"ZXCVBNM", 20, 30);

    YControl& line = block.LastLayout()->Add(block.Add<YContainer>("SpacebarContainer"));
    line.AddLayout<YLayoutOccupyBorder>(30, 0, 40, 0);
    line.SetClientControl(&AddKey(line, "Spacebar", {YString(), kKeyText}, [this] { OnCharacterKey(u' '); }));
    AddSpacer();
}

void YKeyboardControl::AddNumbers(bool alone) {
    YControl& block = AddBlock(*this, "Numbers", kNumbersRatio);
    for (const auto* line : {u"789", u"456", u"123", u".0-"}) AddButtonLine(block, line);
    if (alone) block.minimal_client_size.width = kNumbersAloneWidth;
}

void YKeyboardControl::AddSpecialKeys(bool tab_key) {
    AddSpacer();
    YControl& block = AddBlock(*this, "SpecKeys2", 0);
    const auto add = [&](const YString& id, YContent content, int32_t key_code) {
        block.LastLayout()->Add(AddKey(block, id, std::move(content), [this, key_code] { OnSpecialKey(key_code); }));
    };
    add("BackSpace", YKeyImageContent(YKeyImage::Backspace, YTranslate("Backspace")), YKey::Backspace);
    add("Delete", YTranslate("Delete"), YKey::Delete);
    if (tab_key) add("Tab", YTranslate("Tab"), YKey::Tab);
    add("Enter", YKeyImageContent(YKeyImage::Enter, YTranslate("Enter")), YKey::Return);
}

void YKeyboardControl::AddRightPanel(bool capitals, bool punctuation) {
    AddSpacer();
    auto& panel = LastLayout()->Add(Add<YCollapsableContainer>("RightPanel", YSide::Left, YDirection::Horizontal));
    panel.layout_ratio.width = 0;
    panel.GetButton().flags.tab_stop = false;
    YControl& client = panel.GetContainer();
    client.AddLayout<YLayoutHorizontal>();
    if (capitals) AddCapitalModes(AddBlock(client, "SpecKeys1", 0));
    if (punctuation) {
        YControl& block = AddBlock(client, "SpecChar", 100);
        for (const auto* line : {u"+-/*=", u".,!?:", u"`@#$%", u"<>()~"}) AddButtonLine(block, line);
    }
    panel.BindCollapsed(true);
}

void YKeyboardControl::AddCapitalModes(YControl& block) {
    block.LastLayout()->Add(block.Add<YContainer>("Filler"));
    const auto add = [&](const YString& id, const YString& label, bool* variable) {
        YCheckBox& mode =
            block.LastLayout()->Add(block.Add<YCheckBox>(id, YContent(YTranslate(label), kKeyText), variable));
        mode.flags.tab_stop = mode.flags.enable_save_state = false;
        capital_modes_.Add(mode);
        mode.flags.use_parent_help = true;
    };
    add("AutoCapsLock", " Auto Caps ", &auto_caps_);
    add("CapsLock", " Caps Lock ", &caps_lock_);
    add("NoCapsLock", " Disabled ", nullptr);
}

void YKeyboardControl::AddButtonLine(YControl& block, std::u16string_view characters, int32_t left_indent,
                                     int32_t right_indent) {
    YControl& line = block.LastLayout()->Add(block.Add<YContainer>("ButtonLine"));
    line.AddLayout<YLayoutOccupyBorder>(left_indent, 0, right_indent, 0);
    YLayout& row = line.AddLayout<YLayoutHorizontal>();
    for (const char16_t character : characters) {
        YButton& key =
            row.Add(AddKey(line, {}, {YString(character), kKeyText}, [this, character] { OnCharacterKey(character); }));
        key.font = YStdFont::Large1;
        key.SetEnabled(filter_.Accept(character));
    }
}

bool YKeyboardControl::TypesCapitals() const {
    if (!auto_caps_) return caps_lock_;
    const YTextRange selection = target->GetSelection();
    return BeginsSentence(target->GetText(), selection.IsEmpty() ? target->GetCursorPos() : selection.begin);
}

YSystemEvent YKeyboardControl::MakeEvent(YSystemEvent::Kind kind) const {
    return {.kind = kind, .position = GetMousePosition(), .key_flags = GetKeyState()};
}

void YKeyboardControl::OnCharacterKey(char16_t character) {
    if (!target) return;
    YSystemEvent event = MakeEvent(YSystemEvent::Character);
    event.character = TypesCapitals() ? character : YLowerCharacter(character);
    target->OnMessage(event);
}

void YKeyboardControl::OnSpecialKey(int32_t key_code) {
    YSystemEvent event = MakeEvent(YSystemEvent::KeyDown);
    event.key_code = key_code;
    if (key_code == YKey::Tab) event.key_flags |= YKeyFlag::Ctrl;  // alone it would move the focus
    const YWeak<YEdit> edit = target;
    for (const auto kind : {YSystemEvent::KeyDown, YSystemEvent::KeyUp}) {
        event.kind = kind;
        const bool handled = !edit || edit->OnMessage(event);
        if (!handled && edit) edit->Window().ProcessMessage(event);  // a one-line edit leaves Enter to it
    }
}
