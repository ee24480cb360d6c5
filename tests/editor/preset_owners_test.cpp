// The owners of presets that the framework brings, each worked through its own editor.

#include "audio/modulation/arp/arp.h"
#include "audio/modulation/lfo/modulators.h"
#include "editor/modulation/editors_test.h"
#include "support/plugins/probe_effect.h"
#include "ui/dialogs/color/color_editor.h"
#include "ui/dialogs/presets/preset_user.h"
#include "ui/dialogs/styles/style_configuration.h"
#include "ui/generators/signal_generator_editor.h"
#include "ui/graphs/envelope/envelope_editor.h"
#include "ui/gui/style_settings.h"

namespace {

// A typical test opens one editor and hands it to Try, with the name its presets are kept under,
// the buttons to work and a function that reads a setting back from its owner. The setting is
// varied through a named control or, where no name is given, through a change function.
class PresetOwners : public ModulationEditorsTest {
protected:
    PresetOwners()
        : ModulationEditorsTest([]() -> std::unique_ptr<YAudioPlugin> { return std::make_unique<ProbePlugin>(); }) {}

    // The ticks let an editor that was only just opened settle before its buttons are used.
    void Try(YControl& editor, PresetOffer offer) {
        Tick(2);
        PresetUser(*this, editor, std::move(offer)).TryAll();
    }
    YLFO& Modulator(int32_t index = 0) { return plugin.Modulation().Modulators()->list[index]; }
    YSignalGeneratorEditor& OpenGenerator() {
        editors->OpenModulatorEditor(0);
        Tick(2);
        return Find<YSignalGeneratorEditor>("SignalGenerator");
    }
    // Takes the opening method as a member pointer, since the generator's sub-editors differ only
    // in that call. The new window must be on top after the ticks, because that is how it is
    // found.
    YControl& OpenFromGenerator(void (YSignalGeneratorEditor::*open)()) {
        (OpenGenerator().*open)();
        Tick(2);
        return *TopWindow();
    }
    // Returns a copy, so the reading functions call it afresh each time and never hold on to a
    // member of it.
    YSignalGeneratorSettings Generator() { return Modulator().Generator.CopySettings(); }
};

TEST_F(PresetOwners, MIDIControllers) {
    YMIDIControl& midi = plugin.Modulation().MIDI();
    midi.ControllersEnabled = true;
    YMIDIController& first = midi.controllers[0];
    first.Enabled.value = 1;  // the others are not stored
    Try(*editors->OpenControllerEditor(), {.name = "ModulationProbeControllers",
                                           .buttons = "SC",
                                           .setting = [&] { return first.Value.value; },
                                           .control = "Values_Value"});
}

TEST_F(PresetOwners, AMultiParameterKeepsItsSettingsInData) {
    Try(*editors->OpenMultiParameterEditor(0),
        {"ModulationProbeMultiParameter", "SC", [&] { return Multi().SpeedInfo.value; }, "Speed"});
    YXMLItem settings;
    // Presets are kept compressed in the library, so the first one is unpacked before its
    // structure can be examined.
    YDecompressPreset(YGetPresetByIndex(YPresetLibrary("ModulationProbeMultiParameter").Read()->root, 0), settings);
    EXPECT_TRUE(settings.HasSubItem("Data"));
}

TEST_F(PresetOwners, AModulatorStaysSwitchedAsItIs) {
    EXPECT_EQ(Modulator().Presets().CurrentPreset().name.UTF8(), "");
    Try(*editors->OpenModulatorEditor(0),
        {"YModulator", "S", [&] { return Modulator().values[YLFOValue::Frequency]; }, "Frequency_Frequency"});
    Modulator().SetEnabled(true);
    // Asserted, because if nothing were loaded the check below would pass without proving that a
    // preset leaves the switch alone.
    ASSERT_TRUE(Modulator().Presets().LoadNextPreset(1));
    EXPECT_TRUE(Modulator().IsEnabled());
}

TEST_F(PresetOwners, AllModulatorsTogether) {
    const auto open_window = [&] {
        Click("LFOMenu");
        Choose(3);
    };
    Modulator(2).SetEnabled(true);
    open_window();
    // Queued ahead of the click, because that click opens the dialog which this step confirms.
    Then([&] { Click("Ok"); });
    Click("Presets_YModulators_listbox_add");
    // Both switches are reversed after saving, so loading has to turn modulator 2 on and modulator
    // 1 off. A load that only switched things on would fail.
    Modulator(2).SetEnabled(false);
    Modulator(1).SetEnabled(true);
    open_window();
    Click("load");
    Wait(200);
    EXPECT_TRUE(Modulator(2).IsEnabled() && !Modulator(1).IsEnabled());
    EXPECT_TRUE(Find<YCheckBox>("enable2").IsChecked());
}

TEST_F(PresetOwners, TheArpeggiatorStaysSwitchedAsItIsAndIsVariedByRandom) {
    YArp& arp = *plugin.Modulation().Arp();
    YControl& editor = *editors->OpenArpEditor();
    // Reduces the pattern to the first row of each step, which is enough to tell two patterns
    // apart here.
    const auto pattern = [&] {
        std::vector<int32_t> rows;
        for (int32_t step = 0; step < YArpMatrix::kSteps; ++step) rows.push_back(arp.GetPattern().notes.FirstRow(step));
        return rows;
    };
    const auto usual = pattern();
    Try(editor, {"YArp", "RSC", [&] { return arp.NoteLength.value; }, "NoteLength"});
    // A random pattern can happen to equal the usual one, so up to 20 clicks are allowed, stopping
    // at the first difference.
    for (int i = 0; i < 20 && pattern() == usual; ++i) ClickInCaption(editor, "Random");
    EXPECT_NE(pattern(), usual);

    ClickInCaption(editor, "Enable");
    ClickInCaption(editor, "PresetNext");
    EXPECT_EQ(arp.Enabled.value, 1);
}

TEST_F(PresetOwners, ASignalGenerator) {
    Try(OpenGenerator(), {"YSignalGenerator", "RSC", [&] { return Generator().Smoothness; }, "Smoothness"});
}

TEST_F(PresetOwners, AGeneratorsAdvancedSettings) {
    Try(OpenFromGenerator(&YSignalGeneratorEditor::OpenAdvancedEditor),
        {"YSignalGenerator_AdvancedSettings", "RSC", [&] { return Generator().Operations.Skew; }, "Skew"});
}

TEST_F(PresetOwners, TheHarmonicsGeneratorDrawsNewSettingsAfterRandom) {
    Try(OpenFromGenerator(&YSignalGeneratorEditor::OpenHarmonicsGenerator),
        {"YSignalGenerator_HarmonicGenerator", "RSC", [&] { return Generator().Harmonics.Slope; }, "Slope"});
    // Compared with freshly constructed settings, so the seed itself must have been replaced, not
    // just the slope that Try watches.
    EXPECT_NE(Generator().Harmonics.Seed, YSignalGeneratorSettings().Harmonics.Seed);
}

TEST_F(PresetOwners, Steps) {
    Try(OpenFromGenerator(&YSignalGeneratorEditor::OpenStepSequencer),
        {"YStepSequence", "RSC", [&] { return Generator().StepCount; }, "Count"});
}

TEST_F(PresetOwners, AnADSR) {
    editors->OpenModulatorEditor(0);
    Tick();
    ClickTab("LFOMode_TabSet", 2);
    Try(Find("Envelope.ADSR"),
        {"YADSR", "RSC", [&] { return Modulator().Envelope().settings[YADSR::kSustain]; }, "Sustain"});
}

TEST_F(PresetOwners, AnEnvelopesWindow) {
    YEnvelope envelope;
    envelope.AddBoundaryPoints(0, 1);
    YEnvelopeEditor editor("Curve", "Curve", envelope);
    Open(editor);
    // There is no named control for a point, so the envelope is changed directly and then handed
    // to the graph again, which would otherwise not be told of the write.
    const auto change = [&](double fraction) {
        envelope.points[0].y = fraction;
        editor.Graph().SetEnvelope(&envelope);
    };
    Try(editor, {"yenvelope", "SC", [&] { return envelope.points[0].y; }, {}, change, {48, 48}});
}

TEST_F(PresetOwners, TakeWhatAnotherEditionOrAnOlderVersionHasCopied) {
    XDesktop::Get();
    // Puts a preset on the clipboard under a name of the caller's choosing, then pastes it through
    // the editor's caption. The names used below differ from those this plugin saves under, and
    // must be accepted all the same.
    const auto paste = [&](YControl& editor, const YString& name, const std::function<void(YXMLItem&)>& store) {
        YXMLItem copy(name);
        store(copy);
        YClipboard::PutXML(YPresetManager::GetClipboardFormat(), copy);
        Tick(2);
        ClickInCaption(editor, "Paste");
        Tick(2);
    };
    paste(*editors->OpenMultiParameterEditor(0), "VeltrimMultiParameter",
          [](YXMLItem& copy) { copy.GetOrAddSubItem("Data")->SetAttribute("Name", "Warmth"); });
    EXPECT_EQ(Multi().GetOptions().Name.UTF8(), "Warmth");

    YMIDIControl& midi = plugin.Modulation().MIDI();
    paste(*editors->OpenControllerEditor(), "VeltrimControllers", [&](YXMLItem& copy) {
        // Only enabled controllers are stored, so the first is on just while the copy is made. It
        // is switched off again so that the 1 found at the end must come from pasting.
        midi.controllers[0].Enabled.value = 1;
        midi.StoreControllers(YStoreContext::Saving(copy));
        midi.controllers[0].Enabled.value = 0;
    });
    EXPECT_EQ(midi.controllers[0].Enabled.value, 1);
}

TEST_F(PresetOwners, ACurveIsCopiedFromOneKindOfEnvelopeToAnother) {
    XDesktop::Get();
    YEnvelope envelope;
    envelope.AddBoundaryPoints(0.25, 1);
    YXMLItem copied("yenvelope");
    envelope.Store(YStoreContext::Saving(copied));
    YClipboard::PutXML(YPresetManager::GetClipboardFormat(), copied);
    YControl& shape = OpenFromGenerator(&YSignalGeneratorEditor::OpenCustomShapeEditor);
    ClickInCaption(shape, "Paste");
    Tick(2);
    EXPECT_EQ(Generator().Envelope.points[0].y, 0.25);

    ClickInCaption(shape, "Copy");
    // Moved away from 0.25, so that the second paste has a visible effect and the copy is shown to
    // work in the other direction too.
    envelope.points[0].y = 0.5;
    YEnvelopeEditor editor("Curve", "Curve", envelope);
    Open(editor);
    ClickInCaption(editor, "Paste");
    EXPECT_EQ(envelope.points[0].y, 0.25);
}

TEST_F(PresetOwners, AColor) {
    YWindow palette(nullptr, "Palette", "Palette");
    auto& editor = palette.Add<YColorEditor>("ColorEditor");
    editor.SetCaption("Color");
    palette.SetClientControl(&editor);
    Open(palette);
    Try(editor, {"ycolor", "RSC", [&] { return editor.GetColor().r; }, "Red", {}, {48, 24}});
}

TEST_F(PresetOwners, TheStylesColors) {
    // Clicking the color opens a further dialog, so the step that sets the red and confirms is
    // queued first. The fraction is captured by value because the step runs later than the line
    // that creates it.
    const auto change = [&](double fraction) {
        Then([&, fraction] {
            Find<YControlValue>("Red").SetNormalizedValue(fraction);
            Tick(2);
            Click("buttonok");
        });
        Click("maincoloreditor3");
    };
    // Reads the color the way it would be saved, by writing the current style to settings and
    // parsing MainColor3.
    const auto red = [&] {
        YXMLItem settings;
        YBuildStyleSettings(YWindows::Get(), settings);
        return YColor::FromText(settings.GetAttribute("MainColor3")).r;
    };
    // The whole trial is queued before the configuration is shown, and runs while that window is
    // open. The click on cancel closes it at the end.
    Then([&] {
        Try(Find("colors"), {"StyleSettings_Minimalistic", "S", red, {}, change, {96, 24}});
        Click("cancel");
    });
    YShowStyleConfiguration(&window);
}

}  // namespace
