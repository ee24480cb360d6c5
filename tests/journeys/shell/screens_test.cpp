/*
 * Works through the editor's panels, windows and two screens, and compares what they show with the
 * sound, the stored settings and the window's size. A tone at 1 kHz loops from the start, so the
 * meters have known levels to show. Several tests then replace the instance and look at what the
 * new one has taken over, be it from the project or from defaults. The last test installs its own
 * presets first, because the plug-in then begins on the easy screen.
 */
#include "audio/product/veltrim_effect.h"
#include "base/streams/temporary_folder.h"
#include "journeys/shell/shell_journey.h"
#include "ui/controls/values/knob.h"

// The meters, the menu behind "Settings", and the easy screen.

namespace {

class ScreenJourney : public ShellJourney {
protected:
    ScreenJourney() { Loop(Tone(1000)); }

    bool Reads(const YString& meter, double level) {
        // atof ignores what follows the number and gives 0 for a text without one, which is far
        // from the levels asked for here.
        return Soon([&] { return std::abs(std::atof(Shows(meter + "_Content").c_str()) - level) < 0.1; });
    }
    bool HasTimeGraphsInEditor() {
        // A pop-up's window has an owner and the editor's has none, so this tells where the graphs
        // are at the moment.
        return Ask("TimeGraphEditor", [](YControl& graphs) { return !graphs.Window().GetOwnerWindow(); });
    }
    void Resize(int width, int height) {  // as the host's window is dragged
        window->Resize({width, height});
        // A failed ASSERT leaves only this function; the test that called it goes on.
        ASSERT_TRUE(HasSize(width, height));
    }
};

TEST_F(ScreenJourney, TheMetersUnfoldPopUpAndAreKeptByAnInstanceThatNeverShowsThem) {
    Boost(6);
    Open();
    EXPECT_FALSE(IsThere("In_Content"));
    Click("RightPanel_Collapse");
    EXPECT_TRUE(Reads("In", -20));
    // The tone comes in at -20 dB, and the boost of 6 dB brings it to -14.
    EXPECT_TRUE(Reads("Out", -14));
    Photograph("meters");

    Click("TimeGraphSwitch");
    EXPECT_TRUE(HasTimeGraphsInEditor());
    Raise("Controls_MetersPopup");
    // The graphs move into the pop-up instead of being shown twice, and return when it closes.
    EXPECT_FALSE(HasTimeGraphsInEditor());
    Photograph("meters-popup");
    User("key Escape");
    EXPECT_TRUE(Soon([&] { return HasTimeGraphsInEditor(); }));

    Raise("Controls_MetersPopup");
    Close();
    EXPECT_EQ(TopID().UTF8(), "") << "the pop-up outlives the view";

    for (int instance = 0; instance < 2; ++instance) {  // only the second one opens its editor
        // In the second turn the project comes from an instance whose editor was never opened, so
        // it must have passed on panel settings that it only loaded.
        const auto project = plugin->Save();
        NewInstance();
        plugin->Load(project);
    }
    EXPECT_EQ(Stored("CollapsedRightPanel"), "0");
    Open();
    EXPECT_TRUE(HasTimeGraphsInEditor());
    SelectSlot(1);  // a slot has its own panels
    EXPECT_TRUE(Soon([&] { return !IsThere("TimeGraphEditor"); }));
}

TEST_F(ScreenJourney, ALiveAnalysisGoesOnWhileTheEditorIsRebuiltWithKnobs) {
    const auto has_knobs = [&] {
        return Ask("Group0_gain", [](YControl& gain) { return dynamic_cast<YKnob*>(&gain) != nullptr; });
    };
    Loop(Coloured());
    Open();
    ASSERT_FALSE(has_knobs());
    Click(At(kTarget));
    // Collecting() holds a value while a live analysis runs. The second click on the same button
    // ends it.
    ASSERT_TRUE(Soon([&] { return Effect().Collecting().has_value(); }));
    ChooseSetting("Knobs");
    ASSERT_TRUE(Soon(has_knobs));
    EXPECT_TRUE(Effect().Collecting());
    // Sound played after the rebuild must still reach the analysis and its curve in the new
    // editor.
    Play(Coloured());
    EXPECT_TRUE(Soon([&] { return CountInGraph(IsBlue) > 300; }));
    Photograph("knobs");
    Click(At(kTarget));
    EXPECT_TRUE(Soon([&] { return !Effect().Collecting() && Project()->HasSubItem("TargetAnalysis"); }));
    EXPECT_FALSE(HasDialog()) << "nothing was heard";
}

TEST_F(ScreenJourney, DefaultSettingsAndSizeReachANewInstance) {
    Open();
    TypeBoost("3");
    ChooseSetting("Set default settings");
    Answer("successfuly", kOk);
    // The size changes only after the default settings were stored, so the two defaults can be
    // told apart in the new instance.
    Resize(1000, 700);
    ChooseSetting("Set default editor size");
    Answer("successfuly", kOk);

    NewInstance();
    // Heard before the editor opens, so the default settings don't depend on it.
    EXPECT_TRUE(Hears(3));
    Open();
    EXPECT_TRUE(HasSize(1000, 700)) << "not the size at which the default settings were set";
    SelectSlot(5);  // unused slots start from there, too
    EXPECT_TRUE(Hears(3));

    ChooseSetting("Reset default editor size");
    Answer("Are you sure", kYes);
    EXPECT_TRUE(HasSize(960, 640));
}

TEST_F(ScreenJourney, TheSettingsWindowKeepsItsPlaceButNoValueForOtherInstances) {
    // Runs in both instances and expects the same values each time, so a change that the first one
    // shared with others would fail in the second.
    const auto open_settings = [&] {
        Open();
        Raise([&] { ChooseSetting("Settings"); });
        EXPECT_TRUE(IsChecked("High protection") && !IsChecked("Extreme protection") && IsChecked("hqupsampling"));
        EXPECT_EQ(Stored("MaxLFOBlockSize") + " " + Stored("hqupsampling"), "32 1");
    };
    open_settings();
    Click("Extreme protection");
    EXPECT_TRUE(Stores("MaxLFOBlockSize", "1"));
    Click("hqupsampling");
    EXPECT_TRUE(Stores("hqupsampling", "0"));
    Photograph("settings");
    Leave("PluginSettings", "Escape");
    EXPECT_TRUE(Soon([&] { return exists(DataFile("Window_PluginSettings.winstate")); }));

    AnotherInstance();
    open_settings();
    Close();
    EXPECT_EQ(TopID().UTF8(), "") << "the window outlives the view";
}

TEST_F(ScreenJourney, TheBenchmarkShowsAPlausibleTimeAndLeavesTheSoundAlone) {
    Open();
    const int32_t restarts = Restarts();
    const int64_t start = YGuiThread::Now();
    ChooseSetting("CPU benchmark");
    AwaitDialog("Processing time");
    Photograph("benchmark");
    const double waited = static_cast<double>(YGuiThread::Now() - start) / 1000;

    const std::string results = Shows("Info");
    const auto figure = [&](const std::string& label) {
        // stod skips spaces before the number and stops at the unit after it.
        return std::stod(results.substr(results.find(label) + label.size()));
    };
    // If one core can run 200 instances over a stream of 10 seconds, one instance takes 10 / 200 =
    // 0.05 seconds. The time shown must agree with that to within 0.01 + 0.05 * 0.05 = 0.0125.
    const double seconds = figure("Audio stream length:") / figure("Single core can run:");
    EXPECT_GT(seconds, 0.0001);
    // The measured work was done during the wait, so it can't have taken longer.
    EXPECT_LT(seconds, waited);
    EXPECT_NEAR(figure("Processing time:"), seconds, 0.01 + 0.05 * seconds);
    EXPECT_EQ(Restarts(), restarts);
}

// A knob "Boost" for the gain of a band at 1 kHz.
std::string ActivePreset(const std::string& name, int gain) {
    // The knob's value is the gain on a scale from -24 to +24 dB: 6 gives (6 + 24) / 48 = 0.625,
    // and -6 gives 0.375. It has to agree with the point's Y, as both describe the same band.
    std::string text =
        "<settings><graph><point X='3' Y='" + std::to_string(gain) +
        "' q='1' type='Peak'/></graph><MultiParameters><MultiParameter0 Name='Boost' Group='Tone' Value='" +
        std::to_string((gain + 24) / 48.0) +
        "'><Parameter ParameterName='Equalizer band 1 - Gain 1' FullRange='4' Value='0'/>"
        "</MultiParameter0></MultiParameters></settings>";
    // Single quotes keep the text above readable. All of them are changed, so the text can't
    // contain an apostrophe.
    std::ranges::replace(text, '\'', '"');
    YXMLItem digits;
    digits.SetBinaryData(text.data(), static_cast<int32_t>(text.size()), false);
    // The name goes into the XML as it is, so the caller must escape it, as "&lt;soft" does.
    return "<preset Name=\"" + name + "\">" + digits.GetText().UTF8() + "</preset>";
}

TEST_F(ScreenJourney, ActivePresetsOpenOnTheEasyScreen) {
    // The folder and its presets must be in place before an instance starts, so the present one
    // goes first.
    DeleteInstance();
    const TemporaryFolder common;
    const EnvironmentSetting folders("XDG_DATA_DIRS", common.path);
    common.Store("Korvane/Veltrimpresets.active", "<list NamePrefix=\"The \">" + ActivePreset("loud", 6) +
                                                      ActivePreset("&lt;soft", -6) + "<preset>12345</preset></list>");
    NewInstance();
    Loop(Tone(1000));
    EXPECT_TRUE(Hears(6));
    Open();
    EXPECT_FALSE(IsThere("user_Graph"));
    EXPECT_TRUE(Reads("ActivePresets_Out", -14));

    Click(AtItem("ActivePresets_Selector", 1));
    EXPECT_TRUE(Hears(-6));
    // The third preset can't be decoded. After the message, the selection and the sound must be
    // those of the second again.
    Click(AtItem("ActivePresets_Selector", 2));
    Answer("damaged", kOk);
    EXPECT_EQ(Ask<YSelector>("ActivePresets_Selector", std::mem_fn(&YSelector::GetSelection)), 1);
    EXPECT_TRUE(Hears(-6));

    Press(At("Boost_Boost", [](YControl&) { return YPoint{20, 20}; }));
    User("mousemove_relative -- 0 -40 mouseup 1");
    // The band was at -6 dB, so more than -5 shows that the drag has moved it. What is heard must
    // also match the parameter: 0.5 would be 48 * 0.5 - 24 = 0 dB.
    EXPECT_TRUE(
        Soon([&] { return HeardDb(1000) > -5 && std::abs(HeardDb(1000) - (48 * Value("Gain 1") - 24)) < 0.1; }));
    Photograph("easy");

    Resize(840, 500);
    // Saved on the easy screen and loaded on the full one, where it must not switch the screen
    // back.
    const auto project = plugin->Save();
    Click("ActivePresets_Edit");
    EXPECT_TRUE(HasSize(960, 640));
    EXPECT_TRUE(IsThere("user_Graph"));
    plugin->Load(project);  // as some hosts do whenever they play
    LetItAct();
    EXPECT_TRUE(IsThere("user_Graph"));
    Click("RightPanel_Collapse");
    EXPECT_TRUE(Reads("RightPanel_In", -20));
    Click("EditButton");
    // Each screen keeps its own size, so going back brings the 840 by 500 set before.
    EXPECT_TRUE(HasSize(840, 500));
    EXPECT_TRUE(Reads("ActivePresets_In", -20));
    EXPECT_EQ(Stored("EditorSizeEasy"), "840,500,1000,1000");
}

}  // namespace
