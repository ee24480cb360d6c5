#include "ui/controls/text/edit.h"

#include <utility>

#include "base/core/exception.h"
#include "base/core/text/minus.h"
#include "base/streams/clipboard.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/prompts/message_dialog.h"
#include "ui/controls/scrolling/scroll_bar.h"
#include "ui/controls/text/key_images.h"
#include "ui/controls/text/keyboard_control.h"
#include "ui/gui/xml_attributes.h"

namespace {

const YCharFilter& FilterNamed(const YString& name) {
    if (YCompareNoCase(name, "int") == 0) return YCharFilter::IntegerFilter;
    return YCompareNoCase(name, "float") == 0 ? YCharFilter::FloatFilter : YCharFilter::AllFilter;
}

// False when it has failed and the user has been told.
template <typename Work>
bool UseClipboard(YControl& control, Work work) {
    YString failure;
    try {
        work();
        return true;
    } catch (const YException& exception) {
        failure = exception.Message();
    }
    YMessageDialogWindow::ShowError(failure, &control);
    return false;
}

}  // namespace

YEdit::YEdit(YControl* parent, const YString& id, const YString& text, bool key_button)
    : YControl(parent, id),
      caret_timer_([this] {
          caret_shown_ = !caret_shown_;
          InvalidateRect(GetTextRect());
          UpdateWindow();
      }),
      vertical_bar_(AddLayout<YLayoutRight>().Add(Add<YScrollBar>("VScrollBar", YDirection::Vertical))),
      horizontal_bar_(AddLayout<YLayoutBottom>().Add(Add<YScrollBar>("HScrollBar", YDirection::Horizontal))) {
    buffer_.SetText(text.UTF16());
    SetControlType(YControlType::Edit);
    flags.upper_case_text = false;
    layout_ratio.height = 0;
    for (YScrollBar* bar : {&vertical_bar_, &horizontal_bar_}) {
        bar->SetVisible(false);
        bar->flags.tab_stop = false;
        bar->OnNotify.AddHandler<&YEdit::OnScroll>(*this);
    }
    ApplyStyleDefaultSizes();
    if (!key_button) return;

    key_button_ = &AddLayout<YLayoutRight>().Add(Add<YButton>("Key", YKeyImageContent(YKeyImage::Keyboard)));
    key_button_->SetControlType(YControlType::NoBackground);
    key_button_->flags.tab_stop = false;
    key_button_->usage = YTranslate(
        "<name>Keyboard button</name> opens a keyboard on the screen, for hosts that keep the keys to themselves.");
    key_button_->OnButtonClick.AddHandler<&YEdit::ShowKeyboardWindow>(*this);
}

// --- the text ---

void YEdit::SetText(const YString& text) {
    std::u16string units = text.UTF16();
    if (units == buffer_.Text()) return;
    buffer_.SetText(std::move(units));
    TextChanged();
}

void YEdit::SetMaxLength(int32_t length) {
    if (length == buffer_.MaxLength()) return;
    buffer_.SetMaxLength(length);
    TextChanged();
}

void YEdit::SetFilter(const YCharFilter* filter) { filter_ = filter ? filter : &YCharFilter::AllFilter; }

char16_t YEdit::AsTyped(char16_t character) const {
    const bool is_decimal = filter_ == &YCharFilter::FloatFilter || filter_ == &YCharFilter::FrequencyFilter ||
                            filter_ == &YCharFilter::ValueFilter;
    const bool is_number = is_decimal || filter_ == &YCharFilter::IntegerFilter;
    // Many keypads have a comma for their decimal key.
    if (is_decimal && character == u',') return u'.';
    if (is_number && YIsMinus(character)) return u'-';
    return character;
}

void YEdit::Insert(std::u16string_view text) {
    buffer_.Insert(text);
    UserChangedText();
}

void YEdit::TextChanged() {
    ActualiseLines();
    Invalidate();
}

void YEdit::UserChangedText() {
    TextChanged();
    EnsureCaretVisible();
    PostNotify();
}

// --- caret and selection ---

void YEdit::SetCursorPos(int32_t position) {
    const int before = buffer_.Caret();
    buffer_.SetCaret(position);
    if (buffer_.Caret() != before) Invalidate();
}

void YEdit::SetSelection(int32_t anchor, int32_t end) {
    const YTextRange before = GetSelection();
    buffer_.Select(anchor, end);
    if (GetSelection() != before) Invalidate();
}

void YEdit::SelectAll() {
    SetCursorPos(buffer_.Length());
    SetSelection(0, buffer_.Length());
}

void YEdit::ExtendSelectionToCaret() {
    const YTextRange before = GetSelection();
    buffer_.ExtendSelectionToCaret();
    if (GetSelection() != before) Invalidate();
}

void YEdit::ClearSelection() { SetSelection(buffer_.Caret(), -1); }

void YEdit::DeleteSelection() {
    if (GetSelection().IsEmpty()) return;
    buffer_.Erase(GetSelection());
    TextChanged();
}

// --- the clipboard ---

void YEdit::Paste() {
    std::u16string offered;
    if (!UseClipboard(*this, [&] { offered = YClipboard::GetText().UTF16(); })) return;
    DeleteSelection();
    if (buffer_.Room() <= 0) return;

    std::u16string accepted;
    for (size_t i = 0; i < offered.size(); ++i) {
        if (offered[i] == u'\r' && offered[i + 1] == u'\n') continue;
        const char16_t character = offered[i] < u' ' && !multi_line_ ? u' ' : AsTyped(offered[i]);
        if (filter_->Accept(character)) accepted += character;
    }
    accepted.resize(YTextBuffer::Snap(accepted, buffer_.Room()));
    Insert(accepted);
}

void YEdit::CopySelection() { TryCopySelection(); }

bool YEdit::TryCopySelection() {
    if (IsMasked() || GetSelection().IsEmpty()) return true;
    return UseClipboard(*this, [&] { YClipboard::PutText(YString(buffer_.Text(GetSelection()))); });
}

// --- settings ---

void YEdit::SetReadOnly(bool read_only) {
    read_only_ = read_only;
    if (key_button_) key_button_->SetVisible(!read_only);
}

void YEdit::SetMultiLine(bool multi_line) {
    if (std::exchange(multi_line_, multi_line) != multi_line) TextChanged();
}

void YEdit::SetWrapLines(bool wrap) {
    if (std::exchange(wrap_lines_, wrap) != wrap) TextChanged();
}

void YEdit::SetCenterText(bool center) {
    if (std::exchange(center_text_, center) != center) Invalidate();
}

void YEdit::SetMaskCharacter(char16_t mask) {
    if (std::exchange(mask_, mask) != mask) Invalidate();
}

void YEdit::CopyFrom(const YEdit& source) {
    buffer_ = source.buffer_;
    font = source.font;
    filter_ = source.filter_;
    mask_ = source.mask_;
    minimal_lines_ = source.minimal_lines_;
    multi_line_ = source.multi_line_;
    wrap_lines_ = source.wrap_lines_;
    center_text_ = source.center_text_;
    minimal_client_size = source.minimal_client_size;
    TextChanged();
}

YKeyboardControl& YEdit::CreateKeyboard(YControl& parent) {
    YKeyboardControl& keyboard = parent.Add<YKeyboardControl>("Keyboard", filter_, multi_line_);
    keyboard.target = this;
    return keyboard;
}

// --- descriptions, state and manual ---

void YEdit::LoadFromXml(YXMLItem& element) {
    YControl::LoadFromXml(element);
    SetWrapLines(YSwitchAttribute(element, "wraplines").value_or(wrap_lines_));
    SetReadOnly(YSwitchAttribute(element, "readonly").value_or(read_only_));
    SetMultiLine(YSwitchAttribute(element, "multiline").value_or(multi_line_));
    SetCenterText(YSwitchAttribute(element, "centertext").value_or(center_text_));
    SetMaxLength(YIntegerAttribute(element, "maxlength").value_or(buffer_.MaxLength()));
    SetText(element.GetAttributeWithDefault("text", GetText()));
    SetCursorPos(YIntegerAttribute(element, "cursorpos").value_or(buffer_.Caret()));
    if (const YString mask = element.GetAttribute("showchar"); !mask.IsEmpty()) SetMaskCharacter(mask[0]);

    const auto start = YIntegerAttribute(element, "selectionstart"), end = YIntegerAttribute(element, "selectionend");
    if (start || end) SetSelection(start.value_or(GetSelection().begin), end.value_or(GetSelection().end - 1));
    if (element.HasAttribute("filter")) SetFilter(&FilterNamed(element.GetCachedAttribute()));
}

bool YEdit::SaveState(YXMLItem& state) {
    const bool saved = YControl::SaveState(state);
    if (!SavesValues() || IsMasked()) return saved;
    state.SetAttribute("text", GetText());
    return true;
}

void YEdit::LoadState(YXMLItem& state) {
    const YWeak alive(this);
    YControl::LoadState(state);
    if (!alive || !SavesValues()) return;
    SetText(state.GetAttributeWithDefault("text", GetText()));
    OnAuxiliaryNotify.Raise({.sender = this});
}

void YEdit::GenerateDoc(YXMLItem& doc) {
    YControl::GenerateDoc(doc);
    YDescribeControl(
        doc, "Edit",
        "Edit control provides standard way to specify any kind of text string. It can have limited length or limited "
        "set of allowed characters. ",
        {"<control>Shift+arrows/home/end</control> modifies selection.",
         "<control>Ctrl+C</control> copies selected text to clipboard.",
         "<control>Ctrl+V</control> pastes text from clipboard replacing selected text or inserting it into current "
         "cursor position.",
         "<control>Ctrl+A</control> selects the whole text.",
         "<control>Ctrl+Tab</control> inserts a tabulator character. This combination is provided because tab key "
         "alone moves keyboard focus to the next control."});
}
