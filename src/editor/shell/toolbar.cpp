#include "editor/shell/toolbar.h"

#include "audio/formats/shell/korvane_plugin.h"
#include "base/streams/files/documentation.h"
#include "base/values/number.h"
#include "editor/panels/builders.h"
#include "editor/panels/gain_listening.h"
#include "editor/shell/channel_mode_menu.h"
#include "editor/shell/morph_window.h"
#include "editor/shell/output_gain.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/prompts/run_command.h"
#include "ui/controls/values/selector.h"
#include "ui/controls/values/vertical_dragging.h"
#include "ui/gui/layout/layouts.h"

namespace {

constexpr int kRowHeight = 24;
constexpr YString kSlotNames[YKorvaneAudioEffectPlugin::kSlots] = {"A", "B", "C", "D", "E", "F", "G", "H"};

}  // namespace

YToolbar::YToolbar(YControl* parent, YKorvaneAudioEffectPlugin& plugin, std::function<void()> open_midi_editor)
    : YContainer(parent, "container"), plugin_(plugin) {
    SetHelp(YTranslate("<name>Plugin toolbar</name> provides some global features, A-H presets and more."));
    flags.use_parent_help = false;
    choices_.AddHandler(*this, [this](const auto& choice) { YRunCommand(Window(), choice.item); });
    AddLayout<YLayoutVertical>();
    AddUpsampling();
    const auto show_modes = [this] { menu_.Hold(YMakeChannelModeMenu(plugin_, Window())).ShowModeless(&Window()); };
    channel_mode_ = &AddRow(AddButton(*this, "ChannelMode", {}, show_modes), "F_ChannelMode");
    AddSwitches();
    AddSlots();
    AddClipboard();
    if (open_midi_editor) AddRow(AddButton(*this, "MIDI", YLineOfText("MIDI"), std::move(open_midi_editor)), "F_MIDI");
    Show(ReadState());
}

// --- building ---

template <typename Control>
Control& YToolbar::AddRow(Control& control, const YString& topic) {
    control.SetHelp(YLoadDocumentation(topic));
    control.minimal_client_size.height = kRowHeight;
    control.layout_ratio.height = 0;
    return LastLayout()->Add(control);
}

YButton& YToolbar::AddButton(YControl& parent, const YString& id, YContent content, std::function<void()> command) {
    YButton& button = parent.Add<YButton>(id, std::move(content));
    button.OnButtonClick.AddHandler(*this, [this, command = std::move(command)] { YRunCommand(Window(), command); });
    return button;
}

YButton& YToolbar::AddSwitch(const YString& name, bool& shown, bool YProcessingSettings::*setting) {
    YButton& button = Add<YButton>(name, YLineOfText(name));
    button.switchable = true;
    button.SetSwitchedVariable(Variable(shown, [this, setting](bool on) {
        plugin_.ChangeProcessing([&](YProcessingSettings& settings) { settings.*setting = on; });
    }));
    return button;
}

void YToolbar::AddUpsampling() {
    YModelVariable* factor = Variable(shown_.upsampling, [this](int32_t chosen) { plugin_.SetUpsampling(chosen); });
    auto value = std::make_unique<YValueNumber<int32_t>>(factor, 1, YKorvaneAudioEffectPlugin::kMaxUpsampling);
    value->format = "{0}x";
    AddRow(Add<YValueButton>("upsampling", std::move(value)), "F_Upsampling");
}

void YToolbar::AddSwitches() {
    YButton& agc = AddRow(AddSwitch("AGC", shown_.agc, &YProcessingSettings::gain_compensation), "F_AGC");
    if (plugin_.HasOutputGain()) {
        YButton& set = AddButton(agc, "SetAGC", YLineOfText(YTranslate("Set")), [this] {
            if (!YCanListen(plugin_, Window())) return;
            constexpr YKeyFlags kChord = YKeyFlag::Ctrl | YKeyFlag::Alt | YKeyFlag::Shift;
            const bool batch = (GetKeyState() & kChord) == kChord;
            if (batch) {
                YComputeGainOfAllPresets(plugin_, Window());
            } else {
                YComputeOptimalOutputGain(plugin_, Window());
            }
        });
        set.SetControlType(YControlType::CaptionButton);
        set.font = YStdFont::Small;
        set.layout_placement = YAlignment::Center;
        set.SetHelp(YLoadDocumentation("F_AGCSet"));
        agc.AddLayout<YLayoutBottom>().Add(set);
    }
    AddRow(AddSwitch("Limiter", shown_.limiter, &YProcessingSettings::limiter), "F_Limiter");
}

void YToolbar::AddSlots() {
    YSelector& slots = Add<YSelector>("presets");
    for (const YString& name : kSlotNames) slots.AddItem(name);
    slots.SetSelectionVariable(Variable(shown_.slot, [this](int32_t chosen) { plugin_.SelectSlot(chosen); }));
    slots.multi_row = true;
    slots.column_count = 2;
    slots.font = YStdFont::Bold;
    slots.SetHelp(YLoadDocumentation("F_AHPresets"));
    LastLayout()->Add(slots);

    // A switch tells of its click at once, a button with the next tick. From then on no slot is the chosen one, so that
    // a click on any of them counts.
    const auto compare = [this](double) {
        shown_.slot = -1;
        Choose([this] { plugin_.SelectPreviousSlot(); });
    };
    YButton& ab = AddRow(Add<YButton>("AB", YLineOfText("A/B")), "F_AB");
    ab.switchable = true;
    ab.SetSwitchedVariable(controls_.Variable([] { return 0; }, compare));
    AddRow(AddButton(*this, "Morph", YStdIcon::Morphing, [this] { YMorphPresets(plugin_, Window()); }), "F_AHMorphing");
}

void YToolbar::AddClipboard() {
    YContainer& pair = LastLayout()->Add(Add<YContainer>("cp"));
    pair.layout_ratio.height = 0;
    auto& row = pair.AddLayout<YLayoutHorizontal>();
    row.Add(AddButton(pair, "copy", YStdIcon::ClipboardCopy, [this] { plugin_.CopySettingsToClipboard(); }))
        .SetHelp(YTranslate("<name><img icon=clipboardcopy> button</name> copies current settings to clipboard. Other "
                            "presets and upsampling settings are not copied."));
    row.Add(AddButton(pair, "paste", YStdIcon::ClipboardPaste, [this] { plugin_.PasteSettingsFromClipboard(); }))
        .SetHelp(YTranslate(
            "<name><img icon=clipboardpaste> button</name> pastes settings from clipboard into current preset."));
    for (YControl* button : row.Controls()) button->minimal_client_size.height = kRowHeight;
}

// --- keeping in step ---

template <typename T, typename Command>
YModelVariable* YToolbar::Variable(T& shown, Command command) {
    const auto choose = [this, &shown, command](double value) {
        shown = static_cast<T>(value);
        Choose([command, choice = shown] { command(choice); });
    };
    return controls_.Variable([&shown] { return shown; }, choose);
}

// The command takes its turn among the clicks and brings the choice with it: until then, others change what is shown.
void YToolbar::Choose(std::function<void()> command) {
    ++waiting_;
    choices_.Post({.item = [this, command = std::move(command)] {
        --waiting_;
        command();
    }});
}

YToolbar::State YToolbar::ReadState() const {
    const YProcessingSettings settings = plugin_.ProcessingSettings();
    return {settings.upsampling, settings.channel_mode, settings.gain_compensation, settings.limiter,
            plugin_.CurrentSlot()};
}

// A choice that was refused goes back, too.
void YToolbar::Update() {
    const State state = ReadState();
    if (waiting_ == 0 && state != shown_) Show(state);
}

void YToolbar::Show(const State& state) {
    shown_ = state;
    YShowName(*channel_mode_, YGetShortName(state.channel_mode));
    for (YControl* control : Children()) control->Invalidate();
}
