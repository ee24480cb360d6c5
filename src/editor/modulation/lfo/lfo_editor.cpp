/*
 * Puts together the window of one modulator and moves its whole state in and out as XML. The mode
 * pages and the target panel stand side by side, and the caption holds the switches and commands.
 * Copying, pasting and undoing a randomization share Save and Load, so they cover the same
 * settings. The switches use the controls of the mode pages, which keeps them in step with the
 * options shown there.
 */
#include "editor/modulation/lfo/lfo_editor.h"

#include "audio/modulation/lfo/lfo.h"
#include "base/streams/clipboard.h"
#include "editor/modulation/lfo/mode_pages.h"
#include "editor/modulation/targets/target_panel.h"
#include "editor/panels/builders.h"

namespace {

// clang-format off
constexpr YControlText
    kRandom = {"random", "Random",
               "<name>Random button</name> generates random settings for the modulator. The set of parameters that it "
               "drives stays as it is. Hold <b>Shift</b> to undo the previous randomization."},
    kCopy = {"ModulatorCopy", {},
             "<name><img icon=clipboardcopy> button</name> copies the modulator into the system clipboard."},
    kPaste = {"ModulatorPaste", {},
              "<name><img icon=clipboardpaste> button</name> pastes a modulator from the system clipboard."},
    kRead = {"AutomationR", " R ",
             "<name>R button</name> makes the modulator play the value that was recorded into the host's automation, "
             "instead of computing its own."},
    kWrite = {"AutomationW", " W ",
              "<name>W button</name> records the modulator's value into the host's automation."},
    kParameters = {"LFOParameters", "Parameters",
                   "<name>Parameters panel</name> configures how the modulator assignes values to the target "
                   "parameters."},
    kRestore = {"RestoreWhenDisabled", "Restore when disabled",
                "<name>Restore when disabled</name> puts the parameters back to the values that they had before, when "
                "automation or modulation disables the modulator."};
// clang-format on

uint32_t ClipboardFormat() { return YClipboard::RegisterFormat("KorvaneModulator"); }

}  // namespace

// The index counts from 0 but is shown from 1: index 2 gives the caption "Modulator 3" and the id
// "Modulator_Editor_3".
YLFOEditor::YLFOEditor(YControl& owner, YAudioPlugin& plugin, YLFO& lfo, int32_t index)
    : YModelWindow(owner, "Modulator_Editor_" + YString::FromInt(index + 1),
                   YTranslate("Modulator ") + YString::FromInt(index + 1), "F_Modulator"),
      lfo_(lfo),
      presets_(*this, lfo.Presets()) {
    using TargetPanel = YTargetPanel<YLFOTarget>;
    auto& row = AddLayout<YLayoutHorizontal>();
    YModePages& pages = row.Add(Add<YModePages>(lfo));
    TargetPanel& targets = row.Add(Add<TargetPanel>(
        TargetPanel::Kind{kParameters, YSide::Top, "Modulator_TransformationShape"}, plugin, lfo.targets));
    targets.layout_ratio.width = 0;
    // The switch stands in the caption of the target panel, but its value is one of the
    // modulator's options, so it comes from the pages.
    pages.Controls().AddCaptionSwitch(targets, kRestore, pages.Option(&YLFOOptions::RestoreWhenDisabled));
    AddCaptionButtons(pages);
    lfo.OnEditorUpdate.AddHandler<&YPresetControls::ActualiseCaption>(presets_);
}

void YLFOEditor::AddCaptionButtons(YModePages& pages) {
    YModelControls& controls = pages.Controls();
    const auto add = [this](const YControlText& text, YContent content, auto command) -> YCaptionButton& {
        return YAddCaptionButton(*this, text.id, std::move(content), text.Help(), command);
    };
    // Being enabled is no field of the options and needs its own getter and setter. Variables
    // carry doubles, so anything but 0 counts as on.
    controls.AddEnableSwitch(
        *this, controls.Variable([this] { return lfo_.IsEnabled(); }, [this](double on) { lfo_.SetEnabled(on != 0); }),
        nullptr, "<name><img icon=enable> button</name> enables or disables the modulator.");
    add(kRandom, {YTranslate(kRandom.label), YStdIcon::Randomize}, [this] { Randomize(); }).gap_after = true;
    presets_.AddPresetButtons();
    add(kCopy, YStdIcon::ClipboardCopy, [this] { YClipboard::PutXML(ClipboardFormat(), *Save()); });
    add(kPaste, YStdIcon::ClipboardPaste, [this] { Paste(); }).gap_after = true;
    controls.AddCaptionSwitch(*this, kRead, pages.Option(&YLFOOptions::AutomationR));
    controls.AddCaptionSwitch(*this, kWrite, pages.Option(&YLFOOptions::AutomationW));
}

std::unique_ptr<YXMLItem> YLFOEditor::Save() const {
    auto settings = std::make_unique<YXMLItem>(YString("Modulator"));
    lfo_.StoreSettings(YStoreContext::Saving(*settings));
    return settings;
}

// One that is refused halfway changes nothing.
void YLFOEditor::Load(YXMLItem& settings) {
    // The snapshot has to be taken first, because loading may already have changed some settings
    // when it throws. The error is passed on after the restore, so the caller still learns of it.
    const auto before = Save();
    try {
        lfo_.LoadPreset(settings, YLFO::Extent::All);
    } catch (...) {
        lfo_.LoadPreset(*before, YLFO::Extent::All);
        throw;
    }
}

// One step can be undone. If A is randomized to B and then to C, a click with Shift brings back B.
void YLFOEditor::Randomize() {
    if (!(GetKeyState() & YKeyFlag::Shift)) {
        before_randomizing_ = Save();
        lfo_.Presets().GenerateRandomPreset();
    } else if (const auto settings = std::move(before_randomizing_)) {
        Load(*settings);
    }
}

void YLFOEditor::Paste() {
    // The clipboard is read into a separate item, so the modulator isn't touched before there is
    // something to load.
    YXMLItem settings;
    YClipboard::GetSettings(ClipboardFormat(), settings);
    Load(settings);
}
