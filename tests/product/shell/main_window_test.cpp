/*
 * Operates the plugin's editor as a user would, by clicks, menus and drags, and checks window
 * sizes, panels, meters and stored settings. Begin gives a test a fresh instance, so calling it
 * again shows what reaches other instances and what stays behind. Replies to message boxes are
 * queued with Answer or Then before the click that opens the box. Sound is checked through
 * HeardDb, the gain that a played signal receives.
 */
#include <fstream>

#include "controls/basic/button.h"
#include "controls/basic/check_box.h"
#include "core/text/format.h"
#include "modulation/modulation.h"
#include "product/shell/shell_test.h"
#include "streams/temporary_folder.h"

namespace {

class MainWindow : public ShellTest {
protected:
    void ChooseSetting(const YString& title) {
        ClickInCaption("settings");
        Screenshot("settings-menu", TopWindow());
        Choose(title);
    }
    // HeardDb is called here for the audio it plays, not for its result. The ticks afterwards let
    // the editor show what the meters received.
    void PlayAndShow() {
        HeardDb();
        Tick(2);
    }

    // As an element of the file: a knob "Boost" for the gain of band 6, at 1 kHz.
    std::string ActivePreset(const std::string& name, const YString& gain) {
        // Comes first, because both the knob's value and the stored preset are taken from the
        // plugin's current state.
        Boost(gain);
        YMultiParameterSettings settings;
        settings.options.Name = "Boost";
        settings.options.Group = "Tone";
        settings.targets.emplace_back().SetParameter(IndexOf("Gain 6"), *plugin);
        // The target covers the whole range from 0 to 1, so the knob's value and the normalised
        // gain are the same number.
        settings.targets[0].Value = 0;
        settings.targets[0].MaxValue = 1;
        settings.Value = plugin->GetParameter(IndexOf("Gain 6"));
        plugin->Modulation().MultiParameters()[0].AssignSettings(settings);
        YXMLItem preset("settings"), digits;
        plugin->StorePreset(preset);
        digits.SetBinaryDocument(preset);
        // The name goes into the XML as it is, so callers have to escape it themselves, as in
        // "&lt;soft".
        return "<preset Name=\"" + name + "\">" + digits.GetText().UTF8() + "</preset>";
    }
};

TEST_F(MainWindow, OpensAt960By640AndShrinksTo800By540InEveryMode) {
    Begin();
    EXPECT_EQ(Editor().GetSize(), (YSize{960, 640}));
    Boost("6");
    for (const YString& mode : {YString("Knobs"), YString("Sliders"), YString("Buttons")}) {
        ChooseSetting(mode);
        EXPECT_EQ(kYEditorModeNames.ToIdentifier(YWindows::EditorMode), mode);
        EXPECT_EQ(Editor().GetSize(), (YSize{960, 640}));
        PlayAndShow();
        Screenshot("main-" + mode.UTF8());
        plugin->EditorHost()->SetSize({800, 540});
        EXPECT_EQ(Editor().GetSize(), (YSize{800, 540})) << mode.UTF8();
        Screenshot("small-" + mode.UTF8());
        // The next mode expects to start at 960 by 640 again.
        plugin->EditorHost()->SetSize({960, 640});
    }
}

TEST_F(MainWindow, ARebuildThatNeedsMoreWidthKeepsTheHeight) {
    Begin();
    // A width of 300 is below the editor's minimum. The rebuild has to raise it to that minimum
    // and leave the valid height of 700 alone.
    plugin->EditorLayout().size = {300, 700};
    plugin->EditorHost()->RecreateEditor();
    EXPECT_EQ(Editor().GetSize(), (YSize{Editor().minimal_size.width, 700}));
}

TEST_F(MainWindow, RebuildingLeavesALiveAnalysisRunning) {
    Begin();
    Effect().ToggleAnalysis(VeltrimAudioEffectPlugin::Recording::Target);
    ChooseSetting("Random style");
    HeardDb();
    // True means that this call ended a running analysis with a result. Had the rebuild stopped
    // it, the call would have started a new one instead.
    EXPECT_TRUE(Effect().ToggleAnalysis(VeltrimAudioEffectPlugin::Recording::Target));
}

TEST_F(MainWindow, MetersShowBothSidesWhileTheyAreSeenAndTheProjectKeepsThem) {
    Begin();
    Boost("6");
    const YMeters::YTap& input = plugin->MeterFeed().Tap(YMeterFeed::kInputPeak);
    // The meter is not fed while its panel is closed; the click below opens the panel.
    EXPECT_FALSE(input.IsLive());
    Click("RightPanel_Collapse");
    Tick();
    HeardDb();
    Click("Out_Content");  // forgets the filter's start
    PlayAndShow();
    Screenshot("meters");
    EXPECT_NEAR(Reading("In"), -20, 0.1);
    // The input reads -20 dB and the boost adds 6, which makes -14.
    EXPECT_NEAR(Reading("Out"), -14, 0.1);

    Click("RightPanel_TimeGraphSwitch");
    PlayAndShow();
    Screenshot("time-graphs");
    Click("MetersPopup");
    PlayAndShow();
    // The graphs move into a window of their own. Closing the editor has to take that window
    // along, and reopening brings them back inside the editor.
    EXPECT_NE(&Find("TimeGraphEditor").Window(), &Editor());
    Screenshot("meters-popup", TopWindow());
    plugin->EditorHost()->Close();
    EXPECT_FALSE(TopWindow()) << "the pop-up outlives the view";
    OpenEditor();
    EXPECT_EQ(&Find("TimeGraphEditor").Window(), &Editor());

    std::vector<uint8_t> project;
    plugin->StoreToChunk(project);
    // The project passes through an instance that has had no editor. Its panel layout must survive
    // loading and storing there as well.
    const auto unopened = NewInstance();
    unopened->LoadFromChunk(project.data(), project.size());
    unopened->StoreToChunk(project);

    Begin();
    plugin->LoadFromChunk(project.data(), project.size());
    Tick(2);
    EXPECT_TRUE(Look("TimeGraphEditor"));
    ClickItem("presets", 1);  // a slot has its own panels
    EXPECT_FALSE(Look("TimeGraphEditor"));
}

TEST_F(MainWindow, DefaultSettingsAndSizeReachANewInstance) {
    Begin();
    plugin->EditorHost()->SetSize({1000, 700});
    // Queued beforehand, because the message appears while the menu command is still running.
    Answer(kOk);
    ChooseSetting("Set default editor size");
    Begin();
    EXPECT_EQ(Editor().GetSize(), (YSize{1000, 700}));
    Answer(kYes);
    ChooseSetting("Reset default editor size and style");
    EXPECT_EQ(Editor().GetSize(), (YSize{960, 640}));

    Boost("3");
    Answer(kOk);
    ChooseSetting("Set default settings");
    Begin();
    ClickItem("presets", 5);  // unused slots start from there, too
    EXPECT_NEAR(HeardDb(), 3, 0.1);

    // The default settings were stored while the editor measured 960 by 640. A default size chosen
    // later has to win over the size of that moment.
    plugin->EditorHost()->SetSize({900, 600});
    Answer(kOk);
    ChooseSetting("Set default editor size");
    Begin();
    EXPECT_EQ(Editor().GetSize(), (YSize{900, 600})) << "not the size at which the default settings were set";
}

TEST_F(MainWindow, TheSettingsWindowKeepsNoValueForOtherInstances) {
    Begin();
    ChooseSetting("Settings");
    EXPECT_TRUE(Find<YCheckBox>("High protection").IsChecked());
    Click("Extreme protection");
    Click("hqupsampling");
    Screenshot("settings", TopWindow());
    // The two clicks lower the block size to 1 and switch the upsampling option off. The next
    // instance must show 32 and 1 again.
    EXPECT_EQ(Stored("MaxLFOBlockSize") + " " + Stored("hqupsampling"), "1 0");
    TopWindow()->RequestClose();
    Tick();

    Begin();
    ChooseSetting("Settings");
    EXPECT_EQ(Stored("MaxLFOBlockSize") + " " + Stored("hqupsampling"), "32 1");
    EXPECT_TRUE(Find<YCheckBox>("High protection").IsChecked() && Find<YCheckBox>("hqupsampling").IsChecked());
    plugin->EditorHost()->Close();
    EXPECT_FALSE(TopWindow());
}

TEST_F(MainWindow, TheBenchmarkLeavesTheSoundAlone) {
    Begin();
    const int32_t restarts = plugin->MeterFeed().Restarts();
    // Runs once the result window is open and closes it, so that the menu command below can
    // return.
    Then([&] {
        EXPECT_EQ(TopWindow()->GetCaptionText().UTF8(), "Benchmark results");
        Screenshot("benchmark", TopWindow());
        Click(kOk);
    });
    ChooseSetting("CPU benchmark");
    // An unchanged count shows that the benchmark did not restart the processing of this instance.
    EXPECT_EQ(plugin->MeterFeed().Restarts(), restarts);
}

TEST_F(MainWindow, ActivePresetsOpenOnTheEasyScreen) {
    Begin();
    const TemporaryFolder common;
    // Declared after the folder, so the environment is restored before the folder goes away.
    const EnvironmentSetting folders("XDG_DATA_DIRS", common.path);
    std::filesystem::create_directory(common.path / "Korvane");
    // The list holds two usable presets and a third whose content cannot be loaded. ActivePreset
    // builds the usable ones with the instance from the first Begin; the second Begin then opens
    // one that finds the file.
    std::ofstream(common.path / "Korvane" / (std::string(kYProductName) + "presets.active"))
        << "<list NamePrefix=\"The \">" << ActivePreset("loud", "6") << ActivePreset("&lt;soft", "-6")
        << "<preset>12345</preset></list>";
    Begin();
    EXPECT_NEAR(HeardDb(), 6, 0.1);
    ClickItem("Selector", 1);
    EXPECT_NEAR(HeardDb(), -6, 0.1);
    EXPECT_EQ(plugin->Modulation().MIDI().controllers[1].Controller, 21);
    Answer(kOk);
    ClickItem("Selector", 2);
    // Choosing the broken preset brings up a message and leaves the selection on the one before
    // it.
    EXPECT_EQ(Find<YSelector>("Selector").GetSelection(), 1);

    // Dragging the knob up by 40 pixels has to raise the gain from -6 dB to above -5 dB.
    Drag(At(Find("Boost_Boost"), {20, 20}), {0, -40});
    EXPECT_GT(HeardDb(), -5);
    PlayAndShow();
    Screenshot("easy");
    EXPECT_TRUE(Look("ActivePresets_Out"));
    // The easy screen has a size of its own. It must come back after a visit to the full editor,
    // which opens at 960 by 640.
    const YSize easy_size = Editor().GetSize();

    Click("ActivePresets_Edit");
    Tick();
    EXPECT_EQ(Editor().GetSize(), (YSize{960, 640}));
    Click("RightPanel_Collapse");
    EXPECT_TRUE(Look("RightPanel_Out"));
    ClickInCaption("EditButton");
    Tick();
    EXPECT_EQ(Editor().GetSize(), easy_size);
    EXPECT_EQ(Stored("EditorSizeEasy"), YFormat("{0},{1}", easy_size.width, easy_size.height).UTF8());
}

}  // namespace
