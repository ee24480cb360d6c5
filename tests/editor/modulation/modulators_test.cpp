/*
 * Tests the windows for modulators, multi-parameters, the arpeggiator and the MIDI settings
 * against the plug-in behind them. Edits go from a control through the plug-in to a saved project
 * and to the host, and the tests look at both ends; others change the plug-in first and read what
 * the controls show. Wiring lists compare which control alters which stored setting. Further tests
 * cover the clipboard, undoing a randomization, audio on a second thread, and that merely opening
 * windows changes nothing. Most steps need a tick before their effect can be seen.
 */
#include <gmock/gmock.h>

#include <thread>

#include "audio/modulation/arp/arp.h"
#include "audio/modulation/lfo/modulators.h"
#include "base/streams/clipboard.h"
#include "editor/modulation/editors_test.h"
#include "editor/modulation/lfo/midi_reset_panel.h"
#include "editor/modulation/targets/parameter_selector.h"
#include "support/desktop/x_desktop.h"
#include "support/plugins/probe_effect.h"
#include "support/screen/wiring.h"
#include "ui/controls/basic/check_grid.h"
#include "ui/graphs/graph_editor.h"

namespace {

using testing::ElementsAre;

class Modulators : public ModulationEditorsTest {
protected:
    Modulators()
        : ModulationEditorsTest([]() -> std::unique_ptr<YAudioPlugin> { return std::make_unique<ProbePlugin>(); }) {}

    YLFO& Modulator(int32_t index = 0) { return plugin.Modulation().Modulators()->list[index]; }
    YArp& Arp() { return *plugin.Modulation().Arp(); }
    // Replaces the options as a whole, so any option set earlier falls back to its default.
    void UseBanks(int32_t count) {
        YMultiParameterOptions options;
        options.Mode = YMultiParameterMode::Banks;
        options.BankCount = count;
        Multi().SetOptions(options);
    }
    // Turns one modulator's settings into a string of bytes, so two states can be compared at
    // once. The item's name is the same for each index, which lets modulator 1 be compared with
    // modulator 0.
    std::string Stored(int32_t index = 0) {
        YXMLItem item("Modulator");
        Modulator(index).StoreSettings({true, &item});
        YMemoryStream stream;
        item.SaveToStreamCompressed(stream);
        return {stream.Bytes().begin(), stream.Bytes().end()};
    }
    // These lines are the same for modulators and multi-parameters and are spliced into both
    // expected lists.
    const std::string target_range = R"(Normal_RangeMode: Parameter/FullRange Parameter/Value
Normal_Value: Parameter/Value
Normal_MaxValue: Parameter/MaxValue
Normal_Depth: Parameter/Range
Normal_Invert: Parameter/Invert
Normal_UseFirstRange: Parameter/UseFirstRange
)";  // of the selected one
    // Lists the controls below root with the stored settings that each one alters, a line for
    // each. The element is the common start of the setting paths, which the expected lists leave
    // out.
    std::string WiringOf(YControl& root, const std::string& element = {}) {
        Tick();
        Wiring wiring(*this, changes, [this] { return Save(); });
        wiring.element = element;
        // Moving one of their values can affect several parameters, so they have a test of their
        // own further down.
        wiring.skipped = {"SignalGenerator", "Envelope.ADSR"};
        return wiring.Of(root);
    }
    // The values are later compared exactly; a parameter that nobody has touched must not differ
    // even by rounding.
    std::vector<double> Parameters() {
        std::vector<double> values;
        for (int32_t i = 0; i < plugin.GetParameterCount(); ++i) values.push_back(plugin.GetParameter(i));
        return values;
    }

    // Each control changes what a project keeps, and the host hears of just the parameter that it has moved. Answers
    // how many did that.
    int MoveEveryControl(YControl& root) {
        int heard = 0;
        Visit(root, [&](YControl& control) {
            auto* value = dynamic_cast<YControlValue*>(&control);
            auto* box = dynamic_cast<YCheckBox*>(&control);
            if (!value && !box) return;
            const std::string path = control.GetIDPath().UTF8();  // these two send whole runs
            if (path.find("_SignalGenerator_") != path.npos || path.find("_Envelope.ADSR_") != path.npos) return;
            SCOPED_TRACE(control.GetIDPath().UTF8());
            const auto project = Save();
            const auto before = Parameters();
            // Cleared right before the move, so that only its own effects and those of the two
            // ticks after it are counted.
            automated.clear();
            changes = 0;
            // Jumps to the other half of the range, at least 0.3 away: 0.5 goes to 0.2, and 0.4
            // goes to 0.8. Even a value with coarse steps gets a clear push.
            box ? box->Toggle() : value->SetNormalizedValue(value->GetValue()->GetNormalized() < 0.5 ? 0.8 : 0.2);
            Tick(2);
            EXPECT_NE(Save(), project);
            EXPECT_GT(changes, 0);
            std::set<int32_t> moved;
            for (int32_t i = 0; i < std::ssize(before); ++i) {
                if (plugin.GetParameter(i) != before[i]) moved.insert(i);
            }
            EXPECT_LE(moved.size(), 1u);
            // The follower's threshold may move its parameter, yet the host must be told of none,
            // so the expected set is emptied.
            if (control.GetIDPath().UTF8().ends_with("Advanced_Threshold")) moved.clear();
            EXPECT_EQ(automated, moved);
            // Adds up the parameters heard of, not the controls. A control that changes just a
            // stored setting passes the checks and adds 0.
            heard += static_cast<int>(automated.size());
        });
        return heard;
    }
};

TEST_F(Modulators, EveryControlChangesItsSettingAndTellsTheHost) {
    Modulator().targets.AddTarget(0, 0);
    YControl& editor = *editors->OpenModulatorEditor(0);
    Tick();
    // All values but the switch, the recorded one and the follower's threshold; the side-chain on three pages; the
    // three of the synchronisation; the three of the range.
    EXPECT_GE(MoveEveryControl(editor), static_cast<int>(YLFOValue::Count) - 3 + 2 + 3 + 3);
    ClickTab("LFOMode_TabSet", 1);
    EXPECT_EQ(Modulator().GetOptions().Mode, YLFOMode::Envelope);
    Click("Dynamics_Advanced");
    // These settings are kept in the project and are no parameters: the host hears of a change,
    // but of no index.
    EXPECT_EQ(MoveEveryControl(*TopWindow()), 0);
    EXPECT_EQ(MoveEveryControl(*editors->OpenArpEditor()), 6);
}

TEST_F(Modulators, SoDoesEveryControlOfAMultiParameterAndOfTheMIDISettings) {
    Multi().targets.AddTarget(0, 0);
    UseBanks(32);
    YControl& editor = *editors->OpenMultiParameterEditor(0);
    // The window is open already, so it has to follow the smaller number of banks before its
    // controls are moved.
    Enter("Banks_Banks", "2");
    EXPECT_EQ(MoveEveryControl(Find("global")) + MoveEveryControl(Find("Scroller")), 2);
    // Leaves the banks for the normal mode, whose page has the controls of the range.
    ClickTab("Behaviour_Mode", 0);
    EXPECT_EQ(MoveEveryControl(Find("Pages_Normal")), 4);  // the three of the range, and its mode, which moves one
    editor.Close();

    YMIDIControl& midi = plugin.Modulation().MIDI();
    midi.controllers[0].Enabled.value = midi.note_controllers[0].Enabled.value = 1;  // else a project leaves them out
    EXPECT_GE(MoveEveryControl(*editors->OpenControllerEditor()), 5);
}

TEST_F(Modulators, TheControlsOfTheMIDIWindowLeadToTheirOwnSettings) {
    YMIDIControl& midi = plugin.Modulation().MIDI();
    midi.controllers[0].Enabled.value = midi.note_controllers[0].Enabled.value = 1;  // else a project leaves them out
    // The empty entries for MIDI_Learn say that this control alters no stored setting. No common
    // element is given, so the paths appear in full.
    EXPECT_EQ(WiringOf(*editors->OpenControllerEditor()), R"(
ControllersPage_Enable: ControllersEnabled
MIDI_Learn:
MIDI_Channel: Controllers/Controller0/Channel
MIDI_Controller: Controllers/Controller0/Controller
Values_Value: Controllers/Controller0/Value
Values_MaxValue: Controllers/Controller0/MaxValue
Values_Depth: Controllers/Controller0/Range
Values_RangeMode: Controllers/Controller0/FullRange
Values_Invert: Controllers/Controller0/Invert
NoteControllersPage_Enable: NoteControllersEnabled
MIDI_Learn:
MIDI_Channel: NoteControllers/NoteController0/Channel
MIDI_Note: NoteControllers/NoteController0/Note
Values_Mode: NoteControllers/NoteController0/Mode
Values_MinValue: NoteControllers/NoteController0/Value
Values_MaxValue: NoteControllers/NoteController0/MaxValue
PresetSwitchTrigger_Enable: PreviousNextPresetController/Enabled
MIDI_Learn:
MIDI_Channel: PreviousNextPresetController/Channel
MIDI_Controller: PreviousNextPresetController/Controller
)");
}

TEST_F(Modulators, TheControlsOfAMultiParameterLeadToTheirOwnSettings) {
    // With two targets the list shows that the range controls edit the selected one alone:
    // Parameter appears there, Parameter2 does not.
    for (int i = 0; i < 2; ++i) Multi().targets.AddTarget(0, 0);
    EXPECT_EQ(WiringOf(*editors->OpenMultiParameterEditor(0), "MultiParameters/MultiParameter0/"), R"(
Behaviour_Speed: Speed
Behaviour_SwitchTime: SwitchTime
Behaviour_ValueMode: ValueMode
Info_GUI.Size: GUISize
Info_GUI.SameRow: GUISameRow
)" + target_range + R"(Bank_Interpolate: Parameter/Interpolate
Banks_Banks: BankCount
)");

    // Switches to banks behind the open editor, and the tick lets it follow. Each bank then has
    // one value for each target: 1_Value2 is the first bank's value for the second target. The
    // number of banks touches both.
    UseBanks(4);
    Tick();
    EXPECT_EQ(WiringOf(Find("Bank"), "MultiParameters/MultiParameter0/"), R"(
Bank_Interpolate: Parameter/Interpolate
Banks_Banks: BankCount Parameter/ Parameter2/
1_Value1: Parameter/
1_Value2: Parameter2/
2_Value1: Parameter/
2_Value2: Parameter2/
3_Value1: Parameter/
3_Value2: Parameter2/
4_Value1: Parameter/
4_Value2: Parameter2/
)");
}

TEST_F(Modulators, TheControlsOfAModulatorLeadToTheirOwnSettings) {
    for (int i = 0; i < 2; ++i) Modulator().targets.AddTarget(0, 0);
    // Some labels come up more than once, such as Project_Enable for the follower, the envelope
    // and the random mode, so the order of the lines is what tells them apart. SideChain is
    // reached from three pages.
    EXPECT_EQ(WiringOf(*editors->OpenModulatorEditor(0), "LFOs/LFO0/"), R"(
Modulator_Editor_1_Enable: Enabled
Modulator_Editor_1_AutomationR: AutomationR
Modulator_Editor_1_AutomationW: AutomationW
Frequency_Frequency: Frequency
Frequency_High-speed: HiSpeed
Frequency_PhaseSyncGroup: PhaseSyncGroup
Sync_synclength: Sync/Length
Sync_synctype: Sync/Type
Sync_syncphase: Sync/Phase
MIDIResetEditor_Enable: MIDIReset/Enabled
MIDIResetEditor_NoteOn: MIDIReset/NoteOn
MIDIResetEditor_NoteOnOnlyFirst: MIDIReset/NoteOnOnlyFirst
MIDIResetEditor_NoteOff: MIDIReset/NoteOff
MIDIResetEditor_NoteOffOnlyLast: MIDIReset/NoteOffOnlyLast
MIDIResetEditor_MinVelocity: MIDIReset/MinVelocity
MIDIResetEditor_MaxVelocity: MIDIReset/MaxVelocity
MIDIResetEditor_MinNote: MIDIReset/MinNote
MIDIResetEditor_MaxNote: MIDIReset/MaxNote
MIDIResetEditor_Phase: MIDIReset/Phase
MIDIResetEditor_Channel: MIDIReset/Channel
Follower_LFOAmount: Envelope/LFOModulation
Follower_LevelMin: Envelope/LevelMin
Follower_LevelMax: Envelope/LevelMax
Follower_SideChain: SideChain
Dynamics_Attack: Envelope/Attack
Dynamics_Release: Envelope/Release
Dynamics_PeakHold: Envelope/Hold
Dynamics_RMSLength: Envelope/RMSLength
BandPass_Minimum: Envelope/BandPassMin
BandPass_Maximum: Envelope/BandPassMax
BandPass_Q: Envelope/BandPassQ
Advanced_Mode: Envelope/FollowerMode
Advanced_Maximize: Envelope/Maximize
Advanced_Threshold: Envelope/Threshold
Project_Enable: Envelope/Project
Project_Phase: Envelope/PhaseShift
Project_Interval: Envelope/IntervalSize
Envelope_LFOAmount: AudioEnvelope/LFOModulation
Envelope_Mode: AudioEnvelope/Threshold
Envelope_Threshold On: AudioEnvelope/ThresholdOn
Envelope_Threshold Off: AudioEnvelope/ThresholdOff
Envelope_RMSLength: AudioEnvelope/RMSLength
Envelope_ActionOn: MIDIEnvelope/ActionOn
Envelope_ActionOff: MIDIEnvelope/ActionOff
Envelope_SideChain: SideChain
Project_Enable: AudioEnvelope/Project
Project_Phase: AudioEnvelope/PhaseShift
Project_Interval: AudioEnvelope/IntervalSize
Random_Mode: Random/Mode
Random_LFOAmount: Random/LFOModulation
Random_Speed: Random/Speed
Random_Smoothness: Random/Smoothness
Project_Enable: Random/Project
Project_Phase: Random/PhaseShift
Project_Interval: Random/IntervalSize
Pitch_LFOAmount: Pitch/LFOModulation
Pitch_MinFrequency: Pitch/MinFrequency
Pitch_MaxFrequency: Pitch/MaxFrequency
Pitch_SideChain: SideChain
Shift_Octaves: Pitch/ShiftOctaves
Shift_Semitones: Pitch/ShiftSemitones
Shift_Cents: Pitch/ShiftCents
Auto-tune_Enable: Pitch/AutoTuneEnable
Auto-tune_Speed: Pitch/AutoTuneSpeed
Auto-tune_Depth: Pitch/AutoTuneDepth
Detector_MinFrequencyRec: Pitch/MinFrequencyRec
Detector_MaxFrequencyRec: Pitch/MaxFrequencyRec
Detector_Stabilization: Pitch/Stabilization
Detector_Speed: Pitch/Speed
Detector_Accuracy: Pitch/Accuracy
Detector_Threshold: Pitch/Threshold
LFOParameters_RestoreWhenDisabled: RestoreWhenDisabled
)" + target_range);
    ClickTab("LFOMode_TabSet", 1);
    // Opens a further window, which is then the top one and has a list of its own.
    Click("Dynamics_Advanced");
    EXPECT_EQ(WiringOf(*TopWindow(), "LFOs/LFO0/"), R"(
RMS_TrueRMS: Envelope/Advanced/TrueRMS
RMS_TrueHold: Envelope/Advanced/TrueHold
RMS_DynamicsPsychoAcousticPrefiltering: Envelope/Advanced/DynamicsPsychoAcousticPrefiltering
RMS_ThreePhaseFiltering: Envelope/Advanced/ThreePhaseFiltering
EnvelopeDetector_AttackMode: Envelope/Advanced/AttackMode
EnvelopeDetector_ReleaseMode: Envelope/Advanced/ReleaseMode
SideChainEq_Enable: Envelope/Advanced/SideChainEqEnabled
)");
}

TEST_F(Modulators, TheControlsOfTheArpeggiatorLeadToTheirOwnSettings) {
    // The grids of the pattern are not in this list; two tests further down cover them.
    EXPECT_EQ(WiringOf(*editors->OpenArpEditor(), "Arp/"), R"(
Arp_Editor_Enable: Enabled
Arp_Editor_Monophonic: Monophonic
Arp_Editor_IgnoreVelocity: IgnoreVelocity
Arp_Editor_Steps: Steps
Arp_Editor_Rate: Rate
Arp_Editor_Octaves: Octaves
Arp_Editor_NoteLength: NoteLength
Arp_Editor_Shuffle: Shuffle
Arp_Editor_SequenceLength: SequenceLength
)");
}

TEST_F(Modulators, TheEnvelopesThresholdsCanBeUsedOnlyWhileTheSoundTriggersIt) {
    editors->OpenModulatorEditor(0);
    Tick();
    ClickTab("LFOMode_TabSet", 2);
    // MIDI comes first and Audio second, so the three controls are seen to be disabled and then
    // enabled again.
    for (const YString& source : {YString("MIDI"), YString("Audio")}) {
        Enter("Envelope_Mode", source);
        for (const YString& id : {YString("Threshold On"), YString("Threshold Off"), YString("RMSLength")}) {
            EXPECT_EQ(Find(id).IsEnabled(), source == "Audio") << id.UTF8();
        }
    }
}

TEST_F(Modulators, TheSelectorLeavesOutWhatIsReserved) {
    for (const bool reserved : {false, true}) {
        const int32_t index = Index(reserved ? YString("Filter - Reserved 5") : YString("Filter - Sustain"));
        ASSERT_GE(index, 0);
        // Accepts the selector without choosing anything. The preselected parameter then comes
        // back if the list offers it, and something else if it was left out.
        Then([&] { TopWindow()->EndModal(YModalValue::Ok); });
        EXPECT_EQ(YLetUserSelectParameter(window, plugin, index) == index, !reserved);
    }
}

TEST_F(Modulators, TheEditorsOfShapeAndEnvelopeTellTheHostAndFollowIt) {
    editors->OpenModulatorEditor(0);
    Tick();
    // Each parameter that has changed must have been announced. Unlike in MoveEveryControl,
    // announcing further ones is allowed, since these editors send whole runs.
    const auto expect_told = [this](const std::function<void()>& edit) {
        const auto before = Parameters();
        automated.clear();
        edit();
        Tick(2);
        const auto after = Parameters();
        // Without this check an edit that did nothing would pass the loop below.
        EXPECT_NE(after, before);
        for (int32_t i = 0; i < std::ssize(before); ++i) {
            EXPECT_TRUE(after[i] == before[i] || automated.contains(i)) << i;
        }
    };
    expect_told([this] { Enter("Smoothness", "40"); });
    expect_told([this] { Wheel(At("Viewer"), 5); });
    // The other direction: the value is set in the plug-in, and the wait gives the open editor
    // time to notice. Half of the range has to read 50.0%.
    Modulator().GeneratorParameters(YGeneratorRun::Main).SetParameter(1, 0.5, false);
    Wait(200);
    EXPECT_EQ(Shown("EnvelopeDepth"), "50.0%");

    ClickTab("LFOMode_TabSet", 2);
    expect_told([this] { Enter("Envelope.ADSR_Decay", "300"); });
    Modulator().EnvelopeParameters().SetParameter(1, 0, false);
    Wait(200);
    EXPECT_EQ(Shown("Envelope.ADSR_Attack"), "0 ms");
}

TEST_F(Modulators, TheHostsAutomationShows) {
    editors->OpenModulatorEditor(0);
    Tick();
    ClickTab("LFOMode_TabSet", 1);
    // Three changes at places shown in different windows: the level in the modulator's editor, the
    // two switches in the strips of the main window. Both windows must repaint what they changed.
    Modulator().values.Info(YLFOValue::LevelMin).parameter->SetParameter(0, 0.5, false);
    Modulator().values.Info(YLFOValue::Enabled).parameter->SetParameter(0, 1, false);
    Arp().Enabled.parameter->SetParameter(0, 1, false);
    Wait(200);
    EXPECT_EQ(Shown("LevelMin"), "-60.00 dB");
    EXPECT_TRUE(IsFullyPainted(*TopWindow()));
    EXPECT_TRUE(IsFullyPainted(window));
    EXPECT_TRUE(Find<YCheckBox>("enable0").IsChecked());
    EXPECT_TRUE(Find<YCheckBox>("Arp_Enable").IsChecked());
}

TEST_F(Modulators, ALearnedModulatorPlaysWhenTheStripSwitchesItOn) {
    Click("lfo1", YKeyFlag::RightButton);
    // The second row of the strip's menu starts the recording, which the strip then shows as REC.
    Choose(1);
    EXPECT_EQ(Shown("lfo1"), "REC");
    for (const double value : {0.2, 0.4}) plugin.SendAutomationToHost(0, value);
    // Puts the parameter far from the recorded values, so a result near 0.3 can come only from the
    // modulator.
    plugin.SetParameter(0, 0.9, false);
    Click("lfo1_Menu");
    Click("enable1");
    EXPECT_EQ(TopWindow(), &window);
    Play();
    // The tolerance spans 0.19 to 0.41, just around the recorded values 0.2 and 0.4, as the
    // position within the recording is not fixed.
    EXPECT_NEAR(plugin.GetParameter(0), 0.3, 0.11);
    Screenshot("modulator-strip");

    Click("LFOMenu");
    Screenshot("modulator-menu");
    // The first row gives the parameter back the 0.9 it had before, while the modulator's own
    // switch stays on.
    Choose(0);
    Play();
    EXPECT_NEAR(plugin.GetParameter(0), 0.9, 1e-9);
    EXPECT_TRUE(Modulator(1).IsEnabled());
}

TEST_F(Modulators, ShiftUndoesOneRandomization) {
    YControl& editor = *editors->OpenModulatorEditor(0);
    Tick();
    ClickInCaption(editor, "random");
    const std::string before = Stored();
    ClickInCaption(editor, "random");
    // An edit made after the randomization is given up too when it is undone, as the comparison
    // with the earlier state shows.
    Modulator().values.Info(YLFOValue::Attack).value = 0.77;
    Hold(YKeyFlag::Shift);
    ClickInCaption(editor, "random");
    EXPECT_EQ(Stored(), before);
    // Shift is still held, but there is nothing left to undo, so this second edit must survive the
    // click.
    Modulator().values.Info(YLFOValue::Attack).value = 0.77;
    ClickInCaption(editor, "random");
    EXPECT_EQ(Modulator().values[YLFOValue::Attack], 0.77);
}

TEST_F(Modulators, TheClipboardCarriesAWholeModulator) {
    XDesktop::Get();
    Modulator().targets.AddTarget(0, 1);
    // Target, mode and switch all differ from a new modulator, so each of them has to travel
    // through the clipboard.
    Modulator().SetOptions({.Mode = YLFOMode::Pitch, .MIDIReset = {}});
    Modulator().SetEnabled(true);
    YControl& first = *editors->OpenModulatorEditor(0);
    Tick();
    ClickInCaption(first, "ModulatorCopy");
    YControl& second = *editors->OpenModulatorEditor(1);
    Tick();
    ClickInCaption(second, "ModulatorPaste");
    Tick();
    EXPECT_EQ(Stored(1), Stored(0));
    // Pasting must also turn the second window to the page of its new mode; tab 4 is the one for
    // Pitch.
    EXPECT_EQ(Find<YTabSet>("Modulator_Editor_2_LFOMode_TabSet").GetSelection(), 4);

    YClipboard::PutText("no modulator");
    // Queued in advance, because the paste of a text that is no modulator opens something that
    // waits for the user. The modulator has to stay as it was.
    Then([&] { Key(YKey::Escape); });
    ClickInCaption(second, "ModulatorPaste");
    EXPECT_EQ(Stored(1), Stored(0));
}

TEST_F(Modulators, TheDetectorWindowEditsItsEqualizerAndShapes) {
    editors->OpenModulatorEditor(0);
    Tick();
    ClickTab("LFOMode_TabSet", 1);
    Click("Dynamics_Advanced");
    Enter("ReleaseMode", "Custom (logarithmic)");
    // The custom mode was chosen for the release alone, so the shape of the attack stays locked.
    EXPECT_FALSE(Find("AttackShape").IsEnabled());
    const size_t points = Modulator().GetFollowerSettings().ReleaseShape.points.size();
    // A double click on an empty place of the shape adds a point there, 20 to the right of and 40
    // above the middle.
    DoubleClick(At("ReleaseShape") + YPoint{20, -40});
    Tick(2);
    EXPECT_EQ(Modulator().GetFollowerSettings().ReleaseShape.points.size(), points + 1);

    ClickInCaption(Find("SideChainEq"), "Enable");
    EXPECT_TRUE(Modulator().GetSideChainSettings().SideChainEqEnabled);
    auto& graph = Find<YGraphEditor>("EqEditor");
    // A reference, so the check after the drag reads the band's new gain.
    const BandPoint& band = Modulator().SideChainEqualizer().Bands()[3];
    // The handle of the band with index 3 lies at four sevenths of the plot's width and, before
    // any edit, at half its height. Dragging it 50 pixels up must raise the band above 3.
    const YPoint handle =
        At(graph, {graph.Plot().left + (graph.Plot().right - graph.Plot().left) * 4 / 7, graph.Plot().Center().y});
    Drag(handle, {0, -50});
    EXPECT_GT(band.Y, 3);
    Screenshot("detector-edited");
}

TEST_F(Modulators, TheArpeggiatorsGridsEditItsPattern) {
    Click("Editor_Arp");
    Enter("Steps", "5");
    auto& notes = Find<YCheckGrid>("Matrix");
    // Five steps are the columns 0 to 4.
    EXPECT_EQ(notes.active_range.right, 4);
    notes.SetCell({1, YArpPattern::kDown}, true);
    // While chords are allowed, a second row in a step leaves the first one set.
    EXPECT_TRUE(Arp().GetPattern().notes.IsSet(YArpPattern::kUp, 1));
    ClickInCaption(*TopWindow(), "Monophonic");
    Tick();
    notes.SetCell({1, YArpPattern::kRandom}, true);
    // In monophonic mode a step holds one row, so setting another one clears what was there.
    EXPECT_FALSE(Arp().GetPattern().notes.IsSet(YArpPattern::kUp, 1));
    EXPECT_TRUE(Arp().GetPattern().notes.IsSet(YArpPattern::kRandom, 1));

    Find<YCheckGrid>("OctaveMatrix").SetCell({0, 4}, true);
    EXPECT_EQ(Arp().GetPattern().octaves.FirstRow(0), 4);
    Click("OctaveMatrixPanel_Clear");
    // Clearing the octaves does not empty the step but returns it to row 2.
    EXPECT_EQ(Arp().GetPattern().octaves.FirstRow(0), 2);

    ClickInCaption(*TopWindow(), "Enable");
    // A note-on for note 60 with velocity 100 on the first MIDI channel. The twelve blocks after
    // it, about 0.3 seconds, carry the arpeggiator past its first step.
    Send({0x90, 60, 100});
    for (int i = 0; i < 12; ++i) Play();
    EXPECT_GT(Arp().CurrentStep(), 0);
    EXPECT_THAT(notes.marked_columns, ElementsAre(Arp().CurrentStep()));
    const auto brightness = [&](int32_t step) {  // of a cell that is off
        YPoint point = notes.GetRectangle().Center();
        // Moves right along the middle row until a cell of the wanted step is met; points outside
        // the cells count as column -1. The step must be on the grid, or the loop would not end.
        // The 5 pixels added later lead away from the cell's border.
        for (point.x = 0; notes.CellFromPoint(point).value_or(YPoint{-1, 0}).x < step;) ++point.x;
        return Pixel(At(notes, point + YPoint{5, 0})).Brightness();
    };
    EXPECT_GT(brightness(Arp().CurrentStep()), brightness(0) + 20) << "the step that plays can't be seen";
    Screenshot("arp-playing");
}

TEST_F(Modulators, EachGridOfTheArpeggiatorIsRandomizedAndClearedAlone) {
    // Pairs each grid's name with the part of the pattern that it edits, as pointers to members,
    // so that a pattern from before and one from after can be compared part by part.
    constexpr std::pair<const char*, YArpMatrix YArpPattern::*> kGrids[] = {
        {"Matrix", &YArpPattern::notes},
        {"ProbabilityMatrix", &YArpPattern::probabilities},
        {"LengthMatrix", &YArpPattern::lengths},
        {"OctaveMatrix", &YArpPattern::octaves},
        {"VelocityMatrix", &YArpPattern::velocities},
    };
    const auto rows_of = [](const YArpMatrix& matrix) {
        std::vector<int32_t> rows;
        for (int32_t step = 0; step < YArpMatrix::kSteps; ++step) rows.push_back(matrix.FirstRow(step));
        return rows;
    };
    Click("Editor_Arp");
    for (const auto& [id, cells] : kGrids) {
        // Randomizing comes first, so that clearing has something to change.
        for (const std::string button : {"Randomize", "Clear"}) {
            const YArpPattern before = Arp().GetPattern();
            Click(YString::Widen(id + ("Panel_" + button)));
            const YArpPattern after = Arp().GetPattern();
            for (const auto& [other_id, others] : kGrids) {
                // A part must differ exactly when it belongs to the button that was clicked. This
                // catches a button without effect as well as one that spills over into another
                // grid.
                EXPECT_EQ(rows_of(after.*others) != rows_of(before.*others), others == cells)
                    << button << " of " << id << ", seen in " << other_id;
            }
        }
    }
}

TEST_F(Modulators, ThreadsOfAudioAndEditorMeetWhileWholeModulatorsChange) {
    YModulators& all = *plugin.Modulation().Modulators();
    for (YLFO& each : all.list) each.targets.AddTarget(0, 0), each.SetEnabled(true);
    YXMLItem preset;
    // Taken after the targets were added and the modulators enabled, so each load brings back
    // modulators that drive parameter 0.
    all.StorePreset(preset);
    editors->OpenModulatorEditor(0);
    std::atomic<int> blocks = 0;
    // The destructor of the jthread asks for a stop and joins. It is declared after blocks, and so
    // it ends before the counter that it uses is destroyed.
    const std::jthread audio([&](std::stop_token stop) {
        std::vector<float> samples(64);
        float* channels[kYMaxChannels];
        std::ranges::fill(channels, samples.data());
        for (; !stop.stop_requested(); ++blocks) plugin.ProcessBlock(channels, channels, 64, true);
    });
    for (int round = 0; round < 5; ++round) {
        // Waits for at least one more block, so that the audio thread really runs between the
        // changes of two rounds.
        ASSERT_TRUE(WaitUntil([&, before = blocks.load()] { return blocks > before; }));
        all.RandomizeEnabled();
        all.LoadPreset(preset);
    }
    const double driven = plugin.GetParameter(0);
    Modulator(3).targets.Edit(1, [](YLFOTarget& target) { target.Value = target.MaxValue = 0.125; });
    // Parameter 0 has to move again, which shows that the modulators still work after the repeated
    // loading.
    EXPECT_TRUE(WaitUntil([&] { return plugin.GetParameter(0) != driven; })) << "they stand still for good";
}

TEST_F(Modulators, TheArpeggiatorIsRandomizedAlsoForAUserWithoutPresets) {
    const std::vector<uint8_t> project = Save();
    Click("Arp_Randomize");
    EXPECT_NE(Save(), project);
}

TEST_F(Modulators, TheMIDIResetHasAWindowWhereItHasNoParent) {
    YMIDIResetProcessorEditor reset(nullptr, Modulator());
    Open(reset);
    ClickInCaption(reset, "Enable");
    Click("NoteOff");
    EXPECT_TRUE(Modulator().GetOptions().MIDIReset.Enabled && Modulator().GetOptions().MIDIReset.NoteOff);
    // Replaces the options as a whole, which also switches the reset off again. The window must
    // show the new channel, but locked.
    Modulator().SetOptions({.MIDIReset = {.Channel = 3}});
    Tick();
    EXPECT_EQ(Shown("Channel"), "3");
    EXPECT_FALSE(Find("Channel").IsEnabled());
    Inspect("midi-reset");
}

// A host that hears of a change asks at the end whether to save the project.
TEST_F(Modulators, TheHostHearsNothingWhileTheUserOnlyLooks) {
    Modulator().targets.AddTarget(0, 0);
    Multi().targets.AddTarget(0, 1);
    UseBanks(7);
    Modulator().SetOptions({.Mode = YLFOMode::Envelope});
    // Lets the effects of the preparation settle before the counter is set to zero; otherwise they
    // would be blamed on the windows.
    Tick(3);
    const std::vector<uint8_t> project = Save();
    changes = 0;
    editors->OpenMultiParameterEditor(0);
    // Several ticks after each opening, since a control could also write its value back when it is
    // updated and not just when it is made.
    Tick(3);
    editors->OpenArpEditor();
    Tick(3);
    editors->OpenControllerEditor();
    Tick(3);
    editors->OpenModulatorEditor(0);
    Tick(3);
    Click("Dynamics_Advanced");
    Tick(3);
    EXPECT_EQ(changes, 0);
    EXPECT_EQ(Save(), project);
}

TEST_F(Modulators, DocumentingAWindowChangesNothing) {
    Modulator().targets.AddTarget(0, 0);
    Multi().targets.AddTarget(0, 1);
    UseBanks(7);
    const std::vector<uint8_t> project = Save();
    editors->OpenMultiParameterEditor(0)->PrepareForDocumentation();
    editors->OpenModulatorEditor(0);
    Tick();
    // Preparing the pages must not choose another mode in the project, and the random mode's page
    // can be shown afterwards.
    Find("LFOMode").PrepareForDocumentation();
    ClickTab("LFOMode_TabSet", 3);
    EXPECT_TRUE(Look("Random_Speed"));
    EXPECT_EQ(Save(), project);
}

class ModulatorWindows : public Modulators, public testing::WithParamInterface<YEditorMode> {
protected:
    void InspectUnfolded(const std::string& name) {
        // The folded panels are collected before the first one is opened, so exactly these are
        // folded again after the inspection.
        std::vector<YControl*> folded;
        Visit(*TopWindow(), [&](YControl& control) {
            if (control.IsVisible() && control.IsShownCollapsed()) folded.push_back(&control);
        });
        for (YControl* panel : folded) panel->SetCollapsed(false);
        Inspect(name + "-unfolded");
        for (YControl* panel : folded) panel->SetCollapsed(true);
    }
};

TEST_P(ModulatorWindows, FitAndChangeNothing) {
    YWindows::EditorMode = GetParam();
    Modulator().targets.AddTarget(0, 0);
    const std::vector<uint8_t> project = Save();
    editors->OpenModulatorEditor(0);
    Tick();
    // The pages are visited from 4 down and page 0 comes last, so the modulator ends in the mode
    // it started with and the saved project can match.
    for (const int32_t tab : {4, 3, 2, 1}) {
        ClickTab("LFOMode_TabSet", tab);
        InspectUnfolded("modulator" + std::to_string(tab));
    }
    Click("Dynamics_Advanced");
    Inspect("detector");
    // Closes the detector's window first, so that the next clicks on tabs reach the modulator's
    // editor.
    Click("okbutton");
    ClickTab("LFOMode_TabSet", 0);
    Inspect("modulator0");
    ClickTab("FrequencyMode_TabSet", 1);
    EXPECT_TRUE(Modulator().Sync.enabled);
    InspectUnfolded("modulator0");
    // Choosing the second tab has switched the synchronisation on; going back switches it off, as
    // the final comparison of the project needs.
    ClickTab("FrequencyMode_TabSet", 0);
    editors->OpenArpEditor();
    Inspect("arp");
    editors->CloseWindows();
    EXPECT_EQ(Save(), project);
}

// Runs the inspection once for each of the three modes, named after the mode, just as the
// screenshots are.
INSTANTIATE_TEST_SUITE_P(Modes, ModulatorWindows,
                         testing::Values(YEditorMode::Sliders, YEditorMode::Knobs, YEditorMode::Buttons),
                         [](const auto& mode) { return kYEditorModeNames.ToIdentifier(mode.param).UTF8(); });

}  // namespace
