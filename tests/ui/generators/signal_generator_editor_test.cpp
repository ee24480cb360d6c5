/*
 * Tests the signal generator's editor, with the windows it opens, against the generator that
 * plays. Edits go through real controls, and the checks read the model, the stored form, the
 * events and the pixels. The fixture collects the names of events in a set and counts general
 * notifications apart from them; both arrive only after some ticks, which Move, Heard and
 * OpenWindow provide. Direct writes to the model stand for automation, which an edit must not
 * undo.
 */
#include "ui/generators/signal_generator_editor.h"

#include <sys/stat.h>

#include <fstream>
#include <map>
#include <set>
#include <thread>

#include "base/core/exception.h"
#include "base/streams/memory_stream.h"
#include "base/streams/xml/xml_item.h"
#include "support/screen/rim_distance.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/text/edit.h"
#include "ui/dialogs/files/file_dialog.h"
#include "ui/generators/advanced_editor.h"
#include "ui/generators/audio_file_prompt.h"
#include "ui/generators/editors_test.h"
#include "ui/generators/harmonics_generator_editor.h"
#include "ui/generators/step_editor.h"
#include "ui/gui/documentation/documentation_context.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class GeneratorEditor : public EditorsTest {
protected:
    // The editor points to playing, which is destroyed before the base class's window, so the
    // window goes first. The global documentation mode is cleared here so that it is off again
    // even when a test stops early.
    ~GeneratorEditor() override {
        window.reset();
        YWindows::DocumentationMode = false;
    }

    // Handlers belong to the editor just made, so they are attached anew for each window. The
    // count and the set carry over from the window before.
    void Show(YEditorMode kind = YEditorMode::Sliders) {
        editor = &OpenEditor<YSignalGeneratorEditor>(&playing, kind);
        editor->OnNotify.AddHandler(*editor, [this] { ++notified; });
        Listen(editor->ValuesChanged, "Values"), Listen(editor->PhaseChanged, "Phase");
        Listen(editor->AdvancedChanged, "Advanced"), Listen(editor->CustomShapeChanged, "CustomShape");
        Listen(editor->GeneratorChanged, "Generator");
        Listen(editor->StepsChanged, "Step"), Listen(editor->StepTypeChanged, "StepType");
        Listen(editor->HarmonicLevelChanged, "Level"), Listen(editor->HarmonicPhaseChanged, "LevelPhase");
        Listen(editor->MagnitudeChanged, "Magnitude"), Listen(editor->PhaseBarChanged, "PhaseBar");
    }
    void Listen(YEvent<YOnNotifyParams>& event, std::string name) {
        // The name is copied into the handler, which runs long after this call has returned.
        event.AddHandler(*editor, [=, this] { heard.insert(name); });
    }
    void Listen(YSignalGeneratorEditor::ItemEvent& event, std::string name) {
        // Appends the item's index, so a change to item 3 under "Level" is heard as "Level3".
        event.AddHandler(*editor,
                         [=, this](const YOnItemParams<int>& e) { heard.insert(name + std::to_string(e.item)); });
    }
    std::set<std::string> Heard() {
        // Events still on their way must land before the set is handed over and emptied; each call
        // so covers the time since the one before.
        Tick(2);
        return std::exchange(heard, {});
    }
    // The cast is to a reference, so a top window of another type throws instead of being used.
    template <typename Window = YControl>
    Window& OpenWindow(void (YSignalGeneratorEditor::*open)()) {
        (editor->*open)();
        Tick(2);
        return dynamic_cast<Window&>(*TopWindow());
    }
    // Takes a copy, since the mode is flipped below.
    static std::string Stored(YSignalGeneratorSettings settings) {  // and what the other mode would store
        YXMLItem item("Generator");
        settings.Store({true, &item});
        // Turns mode 0 into 1 and 1 into 0, so that fields written in just one mode are compared
        // too.
        settings.Mode = YSignalGeneratorMode{1 - static_cast<int32_t>(settings.Mode)};
        settings.Store({true, item.GetOrAddSubItem("Other")});
        YMemoryStream stream;
        item.SaveToStream(stream, true);
        return std::string(stream.Bytes());
    }
    // Four seconds: a saw tooth of 220 Hz, then one of 330 Hz.
    YString WriteSaw() {
        std::vector<int16_t> samples(4 * 44100);
        for (size_t i = 0; i < samples.size(); ++i) {
            const double angle = 2 * M_PI * (i < 2 * 44100 ? 220 : 330) * i / 44100;
            // Partials fall off as 1/k, as in a saw tooth. The 40th of 330 Hz is 13200 Hz, still
            // below half the sample rate.
            for (int k = 1; k <= 40; ++k) samples[i] += static_cast<int16_t>(12000 * std::sin(k * angle) / k);
        }
        // Each sample takes two bytes. The header has 11 words, or 44 bytes, and its length field
        // leaves out the first 8, hence bytes + 36.
        const uint32_t bytes = samples.size() * 2;
        const uint32_t header[] = {0x46464952, bytes + 36, 0x45564157, 0x20746d66, 16,   0x10001,
                                   44100,      88200,      0x100002,   0x61746164, bytes};
        std::ofstream file(DataFolder() / "saw.wav");
        file.write(reinterpret_cast<const char*>(header), sizeof header);
        file.write(reinterpret_cast<const char*>(samples.data()), bytes);
        return Path("saw.wav");
    }
    YString Path(const char* name) const { return YString::FromUTF8((DataFolder() / name).string()); }
    // Queue it before the click that opens the dialog, which is modal and would otherwise wait for
    // an answer.
    void ThenChooseFile(const char* name) {
        Then([=, this] {
            auto& dialog = dynamic_cast<YFileDialog&>(*TopWindow());
            dialog.ChangeDirectory(YString::FromUTF8(DataFolder().string()));
            dialog.SetFileName(YString::Widen(name));
            dialog.EndModal(YModalValue::Ok);
        });
    }

    YSignalGenerator playing;
    YSignalGeneratorEditor* editor = nullptr;
    std::set<std::string> heard;
    int notified = 0;
};

// Moves each control to 0.1 and expects one field to change. A range from 0 to 1 gives 0.1, one
// from -1 to 1 gives -0.8. Rows are in order: one with an opener brings up the window that the
// rows after it use too.
TEST_F(GeneratorEditor, EachControlMovesItsFieldAndNoOtherAndTellsOfIt) {
    using Editor = YSignalGeneratorEditor;
    YSignalOperations& o = playing.Operations;
    YHarmonics& h = playing.Harmonics;
    struct Row {
        std::string id;
        double* field;
        double expected;
        std::string event;
        void (Editor::*open)() = nullptr;
    };
    // clang-format off
    std::vector<Row> rows = {
        {"Shape", &playing.Shape, 1.5, "Values"}, {"EnvelopeDepth", &playing.EnvelopeDepth, 0.1, "Values"},
        {"StepDepth", &playing.StepDepth, 0.1, "Values"}, {"Smoothness", &playing.Smoothness, 0.1, "Values"},
        {"Harmonicity", &h.Harmonicity, -0.8, "Generator", &Editor::OpenHarmonicsGenerator},
        {"Slope", &h.Slope, -0.8, "Generator"}, {"Fullness", &h.Fullness, 0.1, "Generator"},
        {"FundamentalMinimum", &h.FundamentalMinimum, 0.1, "Generator"}, {"Sharpen", &h.Sharpen, -0.8, "Generator"},
        {"Noise", &h.Noise, 0.1, "Generator"}, {"Clean", &h.Clean, 0.1, "Generator"},
        {"Compress", &h.Compress, 0.1, "Generator"}, {"Harmonize", &h.Harmonize, 0.1, "Generator"},
        {"SampleRatio", &h.SampleRatio, 0.1, "Generator"}, {"SampleAveraging", &h.SampleAveraging, 3.55, "Generator"},
        {"Phase", &o.Phase, -0.8, "Advanced", &Editor::OpenAdvancedEditor}, {"Skew", &o.Skew, -0.8, "Advanced"},
        {"FullSkew", &o.FullSkew, -0.8, "Advanced"}, {"Halve", &o.Halve, -0.8, "Advanced"},
        {"Depth", &playing.CustomSampleDepth, 0.1, ""}, {"1", &o.Fundamental, -0.8, ""},
    };
    // clang-format on
    for (int i = 0; i < o.kAddedHarmonics; ++i) {
        // Control "1" is the fundamental, so added harmonics start at "2" while events count from
        // 0: i = 0 pairs "2" with "Level0" and "phase2" with "LevelPhase0".
        rows.push_back({std::to_string(i + 2), &o.HarmonicAmplitudes[i], -0.8, "Level" + std::to_string(i)});
        rows.push_back({"phase" + std::to_string(i + 2), &o.HarmonicPhases[i], 0.1, "LevelPhase" + std::to_string(i)});
    }
    // Without a custom sample the Depth control is disabled.
    playing.CustomSample = std::make_shared<YPeriod>();
    h.SampleFilePath = WriteSaw();
    Show();
    for (const Row& row : rows) {
        SCOPED_TRACE(row.id);
        if (row.open) OpenWindow(row.open);
        // Takes the values of all listed fields just before the move, so a side effect on any of
        // them shows.
        std::map<double*, double> expected;
        for (const Row& each : rows) expected[each.field] = *each.field;
        expected[row.field] = row.expected;
        Move(YString::FromUTF8(row.id), 0.1);
        for (const auto& [field, value] : expected) EXPECT_NEAR(*field, value, 1e-9);
        // A row without an event name demands silence, not just the absence of a certain event.
        EXPECT_EQ(Heard(), row.event.empty() ? std::set<std::string>() : std::set{row.event});
        EXPECT_EQ(std::exchange(notified, 0), 1);
    }
}

TEST_F(GeneratorEditor, CountsChoicesAndCurvesChangeWhatIsStoredForThemAndNothingElse) {
    using Editor = YSignalGeneratorEditor;
    using Settings = YSignalGeneratorSettings;
    // Runs an edit on the editor and the same change on a copy taken before it, then compares what
    // both would store. Anything else the edit touched makes the two texts differ.
    const auto expect = [&](const std::function<void()>& edit, const std::function<void(Settings&)>& change,
                            const std::set<std::string>& events = {}, int notifications = 1) {
        // Drops what opening windows or switching modes has caused, so that only the edit is
        // counted.
        Heard(), notified = 0;
        Settings expected = playing;
        edit();
        EXPECT_EQ(Heard(), events);
        EXPECT_EQ(notified, notifications);
        // Guards against an edit that does nothing, paired with a change that does nothing either.
        EXPECT_NE(Stored(playing), Stored(expected));
        change(expected);
        EXPECT_EQ(Stored(playing), Stored(expected));
        EXPECT_TRUE(IsFullyPainted(*TopWindow()));
    };
    playing.Harmonics.SampleFilePath = WriteSaw();
    Show();

    OpenWindow(&Editor::OpenStepSequencer);
    expect([&] { Move("Count", 0.1); }, [](Settings& s) { s.StepCount = 5; });
    // Quantization is stored but gives neither an event nor a notification.
    expect([&] { Move("Quantization", 1); }, [](Settings& s) { s.StepQuantization = 100; }, {}, 0);
    Click("okbutton");

    OpenWindow(&Editor::OpenAdvancedEditor);
    // The curves sit in a collapsed group and can be clicked only once it is open.
    Find("Transformations").SetCollapsed(false);
    using Operations = YSignalOperations;
    // Takes the drawn curve over from the model instead of working out the clicked point; the
    // count of three points shows that one was added.
    const auto draw = [&](const YString& id, YEnvelope Operations::*curve, bool Operations::*enabled) {
        expect([&] { Click(id + "_Enable"); }, [&](Settings& s) { s.Operations.*enabled = true; });
        expect([&] { DoubleClick(InPlot(id + "_EnvelopeEditorGraph", 0.25, 0.75)); },
               [&](Settings& s) { s.Operations.*curve = playing.Operations.*curve; });
        EXPECT_EQ((playing.Operations.*curve).points.size(), 3u);
    };
    draw("Transform", &Operations::Transform, &Operations::TransformEnable);
    draw("AmplitudeTransform", &Operations::AmplitudeTransform, &Operations::AmplitudeTransformEnable);
    Click("okbutton");
    Tick(8);

    Click("ModeHarmonics");
    expect([&] { Move("Harmonics", 1); }, [](Settings& s) { s.Harmonics.Count = 256; });
    OpenWindow(&Editor::OpenHarmonicsGenerator);
    // Choosing a detection mode also generates the harmonics again, so the copy must do the same
    // to match.
    const auto choose_quick = [](Settings& s) {
        s.Harmonics.DetectionMode = YHarmonicDetectionMode::Quick;
        s.Harmonics.Generate();
    };
    expect([&] { Move("DetectionMode", 0); }, choose_quick, {"Generator"});
}

TEST_F(GeneratorEditor, AnEditUndoesNoAutomationAndARefreshLosesNoEdit) {
    Show();
    // Written past the editor, whose controls still show the old value. An edit that stored all
    // shown values would put that back.
    playing.Smoothness = 0.3;
    Find<YControlValue>("StepDepth").SetNormalizedValue(0.5);
    // The new StepDepth is so far only in the control. A refresh that simply reloaded it from the
    // model would lose the edit.
    editor->Refresh();  // before the control's notification
    playing.StepValues[3] = 0.25f;
    Tick(2);
    EXPECT_EQ(playing.Smoothness, 0.3);
    EXPECT_EQ(playing.StepDepth, 0.5);
    EXPECT_EQ(playing.StepValues[3], 0.25f);
    // The refresh has also brought the automated value to its control.
    EXPECT_EQ(Find<YControlValue>("Smoothness").GetContent().GetText(), YString("30.0%"));
    playing.Update();
    // What is shown and what plays must be the same wave after both have taken in the changes.
    EXPECT_EQ(playing.Table(), editor->Shown().Table());
    EXPECT_TRUE(IsFullyPainted(*window));
}

TEST_F(GeneratorEditor, TheViewerShowsWhatPlaysAndShiftsThePhase) {
    Show();
    YControl& viewer = Find("Viewer");
    const YRect area = viewer.GetRectangle();
    for (const double phase : {0.25, 0.5}) {
        // A quarter of the width is a quarter of a period. The second drag adds to the first,
        // giving 0.5.
        Drag(At(viewer), {area.Width() / 4, 0});
        EXPECT_NEAR(playing.Operations.Phase, phase, 0.01);
        // The second round repeats the drag with a pen.
        pen = true;
    }
    EXPECT_THAT(Heard(), ElementsAre("Phase"));

    playing.Update();
    // The wave is drawn inside a margin of 5 pixels on each side.
    const int count = area.Width() - 10, amplitude = (area.Height() - 10) / 2;
    std::vector<double> rows;
    for (int column = 0; column < count; ++column) {
        // For a height of 110 the amplitude is 50, so levels -1, 0 and 1 fall on rows 104, 54 and
        // 4.
        rows.push_back(area.Height() - 6 - (playing.Read(1.0 * column / count) + 1) * amplitude);
    }
    // Only the left margin is added here, as the rows already count from the top of the area.
    const YPoint corner = At(viewer, {area.left + 5, area.top}) - At(*window, {});
    EXPECT_LE(RimDistance(Picture(viewer), corner, area.Height(), area.Height() - 6 - amplitude, rows), 1);

    DoubleClick(At(viewer));
    Wheel(At(viewer), 3);
    // Three notches give 0.03 only if the double click has first set the phase back to 0;
    // otherwise they would add to 0.5.
    EXPECT_NEAR(playing.Operations.Phase, 0.03, 1e-9);
}

TEST_F(GeneratorEditor, TheMenuChoosesAShapeAndNormalizes) {
    const auto choose = [this](int row) {
        auto& menu = dynamic_cast<YMenu&>(*TopWindow());
        Click(At(menu, menu.GetItemRect(row).Center()));
        Tick(2);
    };
    for (const YEditorMode kind : kKinds) {
        // Puts the shape back between passes, so that choosing row 9 is a change each time.
        playing.Shape = 0.5;
        Show(kind);
        DoubleClick(At("Shape"));
        Inspect("menu", kind);
        choose(9);
        EXPECT_EQ(playing.Shape, 9);
        EXPECT_EQ(Find<YControlValue>("Shape").GetValue()->GetContent().text, YGetShapeName(9));
    }
    Click("Viewer", YKeyFlag::RightButton);
    // Return takes the entry the menu starts on, which must be the current shape.
    Key(YKey::Return);
    Tick(2);
    EXPECT_EQ(playing.Shape, 9) << "is current in the menu.";
    Click("Viewer", YKeyFlag::RightButton);
    // Row 20 lies beyond the shapes and switches normalizing off.
    choose(20);
    EXPECT_FALSE(playing.Normalize);
}

TEST_F(GeneratorEditor, AShapeIsConvertedAndItsHarmonicsArePainted) {
    Show();
    Click("ConvertToHarmonics");
    EXPECT_EQ(playing.Mode, YSignalGeneratorMode::Harmonics);
    EXPECT_FALSE(Find("ConvertToHarmonics").IsEnabled());
    // The plot holds 32 bars, so 2.5 / 32 is the middle of bar 2, counted from 0. Half the height
    // gives about 0.5.
    Click(InPlot("Magnitudes", 2.5 / 32, 0.5));
    Click(InPlot("Phases", 4.5 / 32, 0.5));
    EXPECT_THAT(Heard(), ElementsAre("Magnitude2", "PhaseBar4"));
    EXPECT_NEAR(playing.Harmonics.Magnitudes[2], 0.5, 0.05);
    EXPECT_NEAR(playing.Harmonics.Phases[4], 0.5, 0.05);

    const uint64_t seed = playing.Harmonics.Seed;
    // With Ctrl the button sets the fullness and keeps the seed. The key is let go at once, or the
    // plain click further down would count as another of these.
    Hold(YKeyFlag::Ctrl), Click("ModeHarmonics_Randomize"), Hold(0);
    EXPECT_EQ(playing.Harmonics.Seed, seed);
    EXPECT_NEAR(playing.Harmonics.Fullness, 0.5, 0.1);
    Click("ModeHarmonics_Randomize");
    EXPECT_THAT(Heard(), ElementsAre("Generator"));
    EXPECT_NE(playing.Harmonics.Seed, seed);
    Click("ModeShape");
    EXPECT_EQ(playing.Mode, YSignalGeneratorMode::Normal);
    EXPECT_TRUE(Look("Viewer"));
}

TEST_F(GeneratorEditor, ADrawnShapeIsHandedOverAndCancelled) {
    Show();
    const YEnvelope before = playing.Envelope;
    OpenWindow(&YSignalGeneratorEditor::OpenCustomShapeEditor);
    DoubleClick(InPlot("EnvelopeEditorGraph", 0.1, 0.2));
    // The new point reaches the model while the window is still open, which is why cancelling has
    // something to undo.
    EXPECT_THAT(Heard(), ElementsAre("CustomShape"));
    EXPECT_EQ(playing.Envelope.points.size(), before.points.size() + 1);

    MoveTo(InPlot("EnvelopeEditorGraph", 0.1, 0.2));
    Press();
    MoveTo(InPlot("EnvelopeEditorGraph", 0.1, 0.3));
    playing.Smoothness = 0.5;  // automation ends no drag
    editor->Refresh();
    MoveTo(InPlot("EnvelopeEditorGraph", 0.1, 0.4));
    Release();
    Tick(2);
    // Height 0.4 is 2 * 0.4 - 1 = -0.2. A drag cut short by the refresh would have left -0.4, from
    // height 0.3.
    EXPECT_NEAR(playing.Envelope.points[1].y, -0.2, 0.02);
    Click("cancelbutton");
    EXPECT_EQ(playing.Envelope, before);
}

TEST_F(GeneratorEditor, StepsTakeTheChosenShapeAndCancelKeepsOnlyQuantizationAndBase) {
    Show();
    // Keeps just the step part of the generator, to compare after cancelling.
    const YStepSequence before = playing;
    auto& steps = OpenWindow<YStepSequencerEditor>(&YSignalGeneratorEditor::OpenStepSequencer);
    Click("Type12");
    // Aims at the middle of step 2 of 8; height 0.75 is the value 2 * 0.75 - 1 = 0.5. With a type
    // chosen, the click sets both value and type.
    Click(InPlot("graph", 2.5 / 8, 0.75));
    EXPECT_THAT(Heard(), ElementsAre("Step2", "StepType2"));
    EXPECT_EQ(playing.StepTypes[2], 12);
    EXPECT_NEAR(playing.StepValues[2], 0.5, 0.02);
    // A second click lets go of the type, so the next step drawn changes its value alone.
    Click("Type12");
    Click(InPlot("graph", 3.5 / 8, 0.75));
    EXPECT_THAT(Heard(), ElementsAre("Step3"));

    YXMLItem preset;
    steps.SavePreset(preset);
    EXPECT_EQ(preset.GetAttribute("Types2"), YString("12"));
    // No shape has this number, and the step must end up with type 0 instead.
    preset.SetAttribute("Types1", "99");
    preset.SetAttribute("Quantization", "5");
    steps.LoadPreset(preset);
    Tick(2);
    EXPECT_EQ(playing.StepTypes[1], 0);
    Click("RandomValues");
    Click("RandomShapes");
    Click("StepBaseLowest");
    // Five levels between -1 and 1 are 0.5 apart, so random values too must be multiples of 0.5.
    for (int i = 0; i < 8; ++i) EXPECT_EQ(std::fmod(playing.StepValues[i], 0.5f), 0);
    // Puts back values and types, but not the quantization from the preset or the base that was
    // switched.
    Click("cancelbutton");
    Tick(2);
    EXPECT_EQ(playing.StepValues, before.StepValues);
    EXPECT_EQ(playing.StepTypes, before.StepTypes);
    EXPECT_EQ(playing.StepQuantization, 5);
    EXPECT_FALSE(playing.StepBaseLowest);
}

TEST_F(GeneratorEditor, ARecordingIsAnalysedWhereTheMarkIsUntilRandomForgetsIt) {
    WriteSaw();
    Show();
    OpenWindow(&YSignalGeneratorEditor::OpenHarmonicsGenerator);
    EXPECT_FALSE(Look("Log"));
    ThenChooseFile("saw.wav");
    Click("File");
    EXPECT_THAT(Find<YEdit>("Log").GetText().UTF8(), HasSubstr("220.0"));
    // Magnitudes hold the square root of the level: the 4th partial of a saw tooth has 1/4, stored
    // as about 0.5.
    for (int k = 1; k <= 8; ++k) EXPECT_NEAR(std::pow(playing.Harmonics.Magnitudes[k - 1], 2), 1.0 / k, 0.03) << k;

    // The file lasts 4 seconds and changes pitch at 2. Position 0.2 is 0.8 seconds, in the 220 Hz
    // half; 0.6 is 2.4 seconds, in the 330 Hz half.
    const YPoint mark = InPlot("Sample", 0.2, 0.5);
    Drag(mark, InPlot("Sample", 0.6, 0.5) - mark);
    EXPECT_NEAR(playing.Harmonics.SamplePosition, 0.6, 0.02);
    EXPECT_THAT(Find<YEdit>("Log").GetText().UTF8(), HasSubstr("330.0"));

    Click("Random");
    // Random harmonics no longer come from the recording, so it is dropped and its log disappears
    // with it.
    EXPECT_FALSE(playing.Harmonics.Sample);
    EXPECT_FALSE(Look("Log"));
    const YHarmonics::Values phases = playing.Harmonics.Phases;
    Click("NewSeed");
    EXPECT_NE(playing.Harmonics.Phases, phases);
}

TEST_F(GeneratorEditor, BadFilesChangeNothingAndAPresetWithoutItsFileHasNoRecording) {
    playing.Harmonics.SampleFilePath = WriteSaw();
    std::ofstream(DataFolder() / "empty.wav").flush();
    std::ofstream(DataFolder() / "broken.wav") << "RIFF....WAVEfmt <b>";
    // Opening a pipe that nobody writes to blocks, so a loader that merely tried to open it would
    // hang here.
    ASSERT_EQ(mkfifo((DataFolder() / "pipe.wav").c_str(), 0600), 0);
    Show();
    auto& generator =
        OpenWindow<YSignalGeneratorEditorHarmonicsGenerator>(&YSignalGeneratorEditor::OpenHarmonicsGenerator);
    // Opening the window has loaded the file. The pointer is kept to show later that the same
    // recording is still in place, not an equal one.
    const auto sample = playing.Harmonics.Sample;
    ASSERT_TRUE(sample);
    for (const char* name : {"empty.wav", "broken.wav"}) {
        ThenChooseFile(name);
        // Answers the message that follows the file dialog; the queued answers are used in this
        // order.
        Then([this] { TopWindow()->EndModal(YModalValue::Ok); });
        Click("File");
        EXPECT_EQ(playing.Harmonics.Sample, sample);
        EXPECT_EQ(playing.Harmonics.SampleFilePath, Path("saw.wav"));
    }
    // The good file comes before each bad one, so that there is a recording to lose. Names
    // starting with "s" are the ones expected to load.
    for (const char* name : {"saw.wav", "missing.wav", "saw.wav", "pipe.wav"}) {
        YXMLItem preset;
        preset.SetAttribute("SampleFilePath", Path(name));
        generator.LoadPreset(preset);
        EXPECT_EQ(playing.Harmonics.Sample != nullptr, name[0] == 's') << name;
        EXPECT_EQ(Look("Log") != nullptr, name[0] == 's') << name;
    }
}

TEST_F(GeneratorEditor, ACustomSampleEnablesItsDepthUntilAPresetTakesItAway) {
    WriteSaw();
    Show();
    auto& advanced = OpenWindow<YSignalGeneratorEditorAdvanced>(&YSignalGeneratorEditor::OpenAdvancedEditor);
    EXPECT_FALSE(Find("Depth").IsEnabled());
    ThenChooseFile("saw.wav");
    Click("Load");
    EXPECT_TRUE(playing.CustomSample);
    EXPECT_TRUE(Find("Depth").IsEnabled());

    YXMLItem preset;
    // An empty preset names no sample, so the loaded one goes and its depth control is disabled
    // again.
    advanced.LoadPreset(preset);
    EXPECT_FALSE(playing.CustomSample);
    EXPECT_FALSE(Find("Depth").IsEnabled());
    EXPECT_THAT(Heard(), ElementsAre("Advanced"));
}

TEST_F(GeneratorEditor, EveryWindowFitsASmallScreenAndOpeningOrDocumentingItChangesNothing) {
    using Editor = YSignalGeneratorEditor;
    playing.Harmonics.SampleFilePath = WriteSaw();
    const auto sample = std::make_shared<YAudioSampleBuffer>();
    sample->LoadAudioFile(playing.Harmonics.SampleFilePath);
    playing.Harmonics.Sample = sample;
    playing.AnalyseSample();
    // Differs from what the analysis gave, so a window that analysed the recording again on
    // opening would be caught.
    playing.Harmonics.Magnitudes[4] = 0.9f;  // painted since
    playing.Operations.TransformEnable = true;
    playing.StepTypes = {0, 3, 7, 12, 20, 30, 35, 5};
    playing.StepValues = {1, 0.5, -0.3f, 0.8f, 0.2f, 1, 0.6f, 0};
    for (const YEditorMode kind : kKinds) {
        // One pass uses a single step, the others a full row of eight.
        playing.StepCount = kind == YEditorMode::Knobs ? 1 : 8;
        // The pass before has left the editor in the other mode.
        playing.Mode = YSignalGeneratorMode::Harmonics;
        // Lies between shapes 5 and 6, so the control has two names to show.
        playing.Shape = 5.25;
        Show(kind);
        Inspect("harmonics", kind);
        Click("ModeShape");
        Inspect("normal", kind);
        EXPECT_GE(Find("Shape").GetSize().width, 170) << "for the names of two shapes";
        // Taken after the change of mode, which is itself stored. From here on, opening windows
        // and closing them with Ok must leave no trace.
        const std::string project = Stored(playing);
        for (const auto& [name, open] : {std::pair{"advanced", &Editor::OpenAdvancedEditor},
                                         {"custom", &Editor::OpenCustomShapeEditor},
                                         {"steps", &Editor::OpenStepSequencer},
                                         {"generator", &Editor::OpenHarmonicsGenerator}}) {
            YControl& opened = OpenWindow(open);
            Inspect(name, kind);
            opened.EndModal(YModalValue::Ok);
            Tick(2);
        }
        editor->Refresh();
        EXPECT_EQ(Stored(playing), project);
    }

    const std::string project = Stored(playing);
    // Documentation is generated from the live window, so it too is held against the stored text.
    YWindows::DocumentationMode = patient = true;
    YMemoryStream manual;
    YDocumentationContext(manual, Path("")).GenerateSubWindowDocumentation(*window);
    Tick(2);
    EXPECT_EQ(Stored(playing), project);
    EXPECT_EQ(editor->Shown().Smoothness, 0);
    EXPECT_TRUE(Look("Viewer"));
}

TEST_F(GeneratorEditor, APastedShapeIsPlayedShownAndToldOf) {
    playing.Mode = YSignalGeneratorMode::Harmonics;
    playing.Harmonics.Count = 5;
    Show();
    Click("Copy");
    // Changes both the count and the mode, so the paste has to bring back more than one thing.
    Move("Harmonics", 1);
    Click("ModeShape");
    Heard(), notified = 0;
    Click("Paste");
    Tick(2);
    EXPECT_EQ(playing.Harmonics.Count, 5);
    // However many fields a paste changes, it is reported as one edit.
    EXPECT_EQ(notified, 1);
    const YAxisRenderer& marks = *Find<YGraphEditor>("Magnitudes").x_axis.renderer;
    // Five harmonics need six marks on the axis; more would mean that it still shows the larger
    // count.
    EXPECT_EQ(dynamic_cast<const YAxisRendererList&>(marks).Entries().size(), 6u);
    EXPECT_TRUE(IsFullyPainted(*window));
}

TEST_F(GeneratorEditor, OnlyAGeneratorOfItsOwnIsKeptInTheState) {
    Show();
    // Made without a model, so it has a generator of its own, which is read from XML and written
    // to the state.
    auto& own = window->Add<YSignalGeneratorEditor>("Own");
    YXMLItem element, state;
    element.SetAttribute("type", YGetShapeName(2));
    own.LoadFromXml(element);
    own.SaveState(state);
    element.SetAttribute("type", "Unicorn");
    // An unknown shape name is refused with an exception and not replaced by a default.
    EXPECT_THROW(own.LoadFromXml(element), YException);

    auto& second = window->Add<YSignalGeneratorEditor>("Second");
    second.LoadState(state);
    // This editor shows a generator that belongs to someone else, so the state must not reach it:
    // the shape stays 5.
    editor->LoadState(state);
    EXPECT_EQ(second.Shown().Shape, 2);
    EXPECT_EQ(playing.Shape, 5);
}

TEST_F(GeneratorEditor, EditsAndAutomationMeetWhileAudioPlays) {
    YLock lock;
    // Set before the window opens, because from then on the editor and the audio thread work on
    // the same generator.
    playing.lock = &lock;
    playing.Harmonics.SampleFilePath = WriteSaw();
    Show();
    std::jthread audio([&](std::stop_token stop) {
        for (int block = 0; !stop.stop_requested(); ++block) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            const YLockGuard guard(lock);
            // Writes one field from each of three windows' settings, so every window opened below
            // meets values that change under it.
            playing.Operations.Skew = playing.Harmonics.Noise = playing.StepValues[0] = block % 100 / 100.0f;
            playing.Update();
        }
    });
    // The last step is 20 / 20, so the depth must end at exactly 1 despite the updates in between.
    for (int i = 1; i <= 20; ++i) Move("EnvelopeDepth", i / 20.0);
    using Editor = YSignalGeneratorEditor;
    for (const auto open : {&Editor::OpenStepSequencer, &Editor::OpenAdvancedEditor, &Editor::OpenHarmonicsGenerator}) {
        OpenWindow(open);
        Click("Copy"), Click("Random"), Click("Paste");
    }
    Move("SampleRatio", 0.5);
    // Stops and joins the audio thread, so the model can be read below without the lock.
    audio = {};
    EXPECT_EQ(playing.EnvelopeDepth, 1);
    EXPECT_EQ(playing.Harmonics.SampleRatio, 0.5);
    EXPECT_TRUE(playing.Harmonics.PeriodView);
    // The editor must not outlive the lock, which ends with this test.
    window.reset();
}

}  // namespace
