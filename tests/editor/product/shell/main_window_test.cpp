#include "audio/modulation/modulation.h"
#include "base/streams/files/data_paths.h"
#include "base/streams/temporary_folder.h"
#include "editor/product/shell/shell_test.h"
#include "support/screen/wiring.h"
#include "ui/controls/containers/collapsable_container.h"
#include "ui/graphs/graph_editor.h"
#include "ui/gui/style_settings.h"

namespace {

class MainWindow : public ShellTest {
protected:
    void ChooseZoom(int item) {
        Then([this, item] {
            ClickItem("resizey", item);
            Click("ok");
        });
        ChooseSetting("Style");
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
        HeardDb();
        Tick(2);
        Screenshot("main-" + mode.UTF8());
        plugin->EditorHost()->SetSize({800, 540});
        EXPECT_EQ(Editor().GetSize(), (YSize{800, 540})) << mode.UTF8();
        Screenshot("small-" + mode.UTF8());
        plugin->EditorHost()->SetSize({960, 640});
    }
}

TEST_F(MainWindow, GrowsForTheMetersAndShrinksWhenTheyAreFolded) {
    Begin();
    const YControl& fold = Find<YCollapsableContainer>("RightPanel").GetButton();
    Click(fold);
    EXPECT_GT(Editor().GetSize().width, 960);
    Click(fold);
    EXPECT_EQ(Editor().GetSize(), (YSize{960, 640}));

    Click(fold);
    ChooseZoom(4);
    Click(Find<YCollapsableContainer>("RightPanel").GetButton());
    EXPECT_EQ(Editor().GetSize(), (YSize{1344, 896}));
}

TEST_F(MainWindow, AProjectAndTheDefaultSizeFollowTheZoomThatWasChosenSince) {
    desktop.monitors = {{0, 0, 3840, 2160}};
    Begin();
    plugin->EditorHost()->SetSize({1000, 700});
    for (const auto& [zoom, size] : {std::pair{8, YSize{2500, 1750}}, {4, {1400, 980}}, {2, {1000, 700}}}) {
        const std::vector<uint8_t> project = Save();
        Then([this] { Click(kOk); });
        ChooseSetting("Set default editor size");
        ChooseZoom(zoom);

        Begin();
        EXPECT_EQ(Editor().GetSize(), size) << "of a new instance";
        plugin = NewInstance();
        EXPECT_TRUE(plugin->LoadFromChunk(project.data(), project.size()));
        OpenEditor();
        EXPECT_EQ(Editor().GetSize(), size);
    }
}

// What it has grown by for them isn't known then.
TEST_F(MainWindow, IsNoSmallerThanUsualWhenMetersAreFoldedThatAPresetOpenedOrThatARebuildHasKept) {
    Begin();
    const auto fold_or_unfold = [this] { Click(Find<YCollapsableContainer>("RightPanel").GetButton()); };
    fold_or_unfold();
    YXMLItem with_meters;
    plugin->StorePreset(with_meters);
    ChooseSetting("Knobs");
    fold_or_unfold();
    EXPECT_EQ(Editor().GetSize(), (YSize{960, 640}));

    ChooseZoom(4);
    plugin->LoadPreset(with_meters);
    Tick(2);
    fold_or_unfold();
    EXPECT_EQ(Editor().GetSize(), (YSize{1344, 896}));
}

TEST_F(MainWindow, KeepsItsPanelsAndSizeWhenTheHostLoadsAnEarlierState) {
    Begin();
    const std::vector<uint8_t> earlier = Save();
    const auto load = [&] {
        EXPECT_TRUE(plugin->LoadFromChunk(earlier.data(), earlier.size()));
        plugin->EditorHost()->ActualiseGUIAfterStore();
    };
    const auto shows_meters = [this] { return !Find<YCollapsableContainer>("RightPanel").IsCollapsed(); };
    const auto stored_layout = [this] {
        return Stored("CollapsedRightPanel") + Stored("CollapsedMultiParamLFOPanel") + " " + Stored("EditorSize");
    };
    Boost("6");
    Click(Find<YCollapsableContainer>("RightPanel").GetButton());
    Find("MultiLFOContainer").SetCollapsed(true);
    Find("eq").SetCollapsed(false);
    Tick(2);
    const YSize size = Editor().GetSize();
    const std::string layout = stored_layout();
    EXPECT_TRUE(layout.starts_with("01 "));

    load();
    EXPECT_EQ(stored_layout(), layout) << "of a project that is saved at once";
    Tick(2);
    EXPECT_TRUE(shows_meters() && Find("MultiLFOContainer").IsShownCollapsed());
    EXPECT_EQ(Editor().GetSize(), size);
    EXPECT_NEAR(HeardDb(), 0, 0.01) << "the rest is loaded";

    for (const int slot : {1, 0}) {  // each has its own panels
        plugin->SelectSlot(slot);
        Tick(2);
        EXPECT_EQ(shows_meters(), slot == 0);
    }
    plugin->EditorHost()->Close();
    load();
    OpenEditor();
    EXPECT_FALSE(shows_meters());
}

TEST_F(MainWindow, GrowsForAnUnfoldedPanelSoThatTheCurvesKeepTheirHeight) {
    Begin();
    YControl &bands = Find("eq"), &analysis = Find("veltrim");
    const auto unfolds_and_folds = [this](YControl& panel) {
        const YSize before = Editor().GetSize();
        panel.SetCollapsed(false);
        EXPECT_GT(Editor().GetSize().height, before.height);
        EXPECT_GE(Find<YGraphEditor>("Graph").GetSize().height, 225);
        panel.SetCollapsed(true);
        EXPECT_EQ(Editor().GetSize(), before);
    };
    unfolds_and_folds(bands);
    analysis.SetCollapsed(true);
    bands.SetCollapsed(false);
    unfolds_and_folds(analysis);
}

TEST_F(MainWindow, FitsInto600PixelsInEveryModeAlsoWithTheListOfBandsWhenTheHostRefusesMore) {
    for (const YEditorMode mode : {YEditorMode::Sliders, YEditorMode::Knobs, YEditorMode::Buttons}) {
        YWindows::EditorMode = mode;
        Begin();
        plugin->EditorHost()->SetSize({960, 600});
        Find("eq").SetCollapsed(false);
        EXPECT_GT(Editor().GetSize().height, 600);
        plugin->EditorHost()->SetSize({960, 600});
        Tick();
        EXPECT_EQ(Editor().GetSize(), (YSize{960, 600})) << kYEditorModeNames.ToIdentifier(mode).UTF8();
        EXPECT_EQ(Find("MIDI").GetVisibleRect().Size(), Find("MIDI").GetSize());
        Find("eq").SetCollapsed(true);
        EXPECT_EQ(Editor().GetSize(), (YSize{960, 600}));
    }
}

TEST_F(MainWindow, LooksInAStyleThatIsBeingChosenAsANewEditorDoes) {
    Begin();
    const auto picture = [this] {
        MoveTo({0, 0});
        Tick(2);
        return Picture(Editor());
    };
    for (const int zoom : {4, 0, 6}) {
        Then([&] {
            ClickItem("resizey", zoom);
            Click(*Find("colors").GetStyle().GetCaptionButtonControl(*Find("colors").CaptionButtons().back()));
            Click("ok");
        });
        ChooseSetting("Style");
        const YBitmap preview = picture();
        plugin->EditorHost()->RecreateEditor();
        EXPECT_TRUE(std::ranges::equal(preview.Pixels(), picture().Pixels())) << zoom;
    }
}

TEST_F(MainWindow, KeepsTheBandsUnfoldedInANewStyleAndTheirHeightOnlyAsLongAsTheyAre) {
    Begin();
    for (const auto& [zoom, folded_size] : {std::pair{4, YSize{1344, 896}}, {2, {960, 640}}}) {
        Find("eq").SetCollapsed(false);
        ChooseZoom(zoom);
        EXPECT_FALSE(Find("eq").IsShownCollapsed());
        EXPECT_GT(Editor().GetSize().height, folded_size.height);
        Find("eq").SetCollapsed(true);
        EXPECT_EQ(Editor().GetSize(), folded_size);
    }
    Find("eq").SetCollapsed(false);
    ChooseSetting("Knobs");
    EXPECT_TRUE(Find("eq").IsShownCollapsed());
    EXPECT_EQ(Editor().GetSize(), (YSize{960, 640}));
}

TEST_F(MainWindow, TakesItsWindowsAlongWhenItCloses) {
    Begin();
    for (const auto& open :
         {std::function<void()>([this] { Click("MIDI"); }), {[this] { ChooseSetting("Settings"); }}}) {
        open();
        Tick();
        EXPECT_NE(TopWindow(), &Editor());
        plugin->EditorHost()->Close();
        OpenEditor();
        EXPECT_EQ(TopWindow(), &Editor());
    }
}

TEST_F(MainWindow, AMultiParameterThatLearnsIsAutomatedAgainOnceItCloses) {
    Begin();
    const int32_t gain = IndexOf("Gain 6");
    for (const bool host_only_hides_it : {false, true}) {
        ASSERT_TRUE(plugin->EditorHost()->Open(1));
        plugin->Modulation().MultiParameters()[0].targets.StartLearn(true);
        for (const double value : {0.25, 0.5, 0.75}) {
            plugin->SetParameter(gain, value, false);
            plugin->SendAutomationToHost(gain, value);
        }
        if (host_only_hides_it) {
            Native(Editor()).minimized = true;
            Tick();
        } else {
            plugin->EditorHost()->Close();
        }
        for (const auto& [value, driven] : {std::pair{0, 0.25}, {1, 0.75}}) {
            plugin->SetParameter(IndexOf("MultiParameter 1"), value, false);
            HeardDb();
            EXPECT_EQ(plugin->GetParameter(gain), driven);
        }
    }
}

TEST_F(MainWindow, TheChosenControlsAndTheGPUSwitchAreKeptForTheNextStart) {
    Begin();
    const auto kept = [](const YString& path, const char* name) {
        YXMLItem settings;
        settings.LoadFromFile(path);
        return settings.GetAttribute(YString::Widen(name)).UTF8();
    };
    for (const YString& mode : {YString("Knobs"), YString("Sliders"), YString("Buttons")}) {
        ChooseSetting(mode);
        EXPECT_EQ(kept(YGetStyleSettingsPath(YWindows::PerProductStyleSettings), "EditorMode"), mode.UTF8());
    }
    for (int i = 0; i < 2; ++i) {
        const bool was_on = YWindows::GPUEnabled;
        Then([this] { Click(kOk); });
        ChooseSetting("Enable GPU acceleration");
        EXPECT_EQ(kept(YGetUserDataFile("GPU.xml"), "Enable"), was_on ? "0" : "1");
    }
}

TEST_F(MainWindow, ShowsTheHostsAutomationOfEachParameter) {
    Begin();
    for (const auto& [name, control] : {std::pair{"Dry/wet", "depth"},
                                        {"Gain", "gain"},
                                        {"Soft saturation", "SoftSaturation"},
                                        {"Smoothness", "smooth"},
                                        {"Average length", "average"}}) {
        const int32_t index = IndexOf(name);
        plugin->SetParameter(index, 0.25, false);
        Wait(200);
        EXPECT_EQ(Find<YControlValue>(YString::Widen(control)).GetContent().GetText().UTF8(),
                  plugin->GetParameterValueName(index).UTF8())
            << name;
    }
    plugin->SwitchBypass(true);
    Wait(200);
    EXPECT_TRUE(IsFullyPainted(Editor())) << "Bypass";
}

TEST_F(MainWindow, TheEasyScreenShowsTheHostsAutomation) {
    const TemporaryFolder common;
    const EnvironmentSetting folders("XDG_DATA_DIRS", common.path);
    const std::string edition = kLinearPhaseEdition ? "VeltrimLinearPhase" : "Veltrim";
    common.Store("Korvane/" + edition + "presets.active", "<list><preset Name=\"Any\"/></list>");
    Begin();
    YMultiParameterOptions options;
    options.Name = "Boost";
    plugin->Modulation().MultiParameters()[0].SetOptions(options);
    for (const bool edit : {true, false}) {
        plugin->ActivePresets().edit_screen = edit;
        Tick(2);
    }
    ASSERT_TRUE(Look("Boost_Boost"));
    plugin->SetParameter(IndexOf("MultiParameter 1"), 0.25, false);
    Wait(200);
    EXPECT_TRUE(IsFullyPainted(Editor()));
}

TEST_F(MainWindow, EachParametersControlChangesThatParameter) {
    Begin();
    Wiring wiring(*this, changes, [this] { return Save(); });
    wiring.skipped = {"user"};
    constexpr const char* kRows = kLinearPhaseEdition ? R"(
Group0_mode: parametermodeEnum
Group0_depth: parameterdepth
Group0_gain: parametergain
Group0_SoftSaturation: parameterSoftSaturation
Group5_smooth: Analyzer/Smoothness parametersmooth
Group5_average: Analyzer/AverageLength parameteraverage
)"
                                                      : R"(
Group0_depth: parameterdepth
Group0_gain: parametergain
Group0_SoftSaturation: parameterSoftSaturation
Group4_smooth: Analyzer/Smoothness parametersmooth
Group4_average: Analyzer/AverageLength parameteraverage
)";
    EXPECT_EQ(wiring.Of(Find("MainPluginParameters")), kRows);
}

TEST_F(MainWindow, PresetsAreExchangedOnlyIfTheUserWantsIt) {
    for (const bool wanted : {true, false}) {
        YPluginConfiguration().SetOnlinePresetExchange(wanted);
        Begin();
        EXPECT_EQ(plugin->Presets().online_exchange, wanted);
    }
}

TEST_F(MainWindow, EachSwitchOfTheSettingsWindowIsKeptUnderItsOwnName) {
    Begin();
    const auto kept = [this] {
        YXMLItem settings;
        YPluginConfiguration().Load(settings);
        for (const char* name : {"hqupsampling", "MaxLFOBlockSize"}) {
            settings.SetAttribute(YString::Widen(name), YString::Widen(Stored(YString::Widen(name))));
        }
        std::map<std::string, std::string> values;
        for (const YAttribute& each : settings.Attributes()) values[each.name.UTF8()] = each.value.UTF8();
        return values;
    };
    ChooseSetting("Settings");
    auto expected = kept();
    for (const auto& [box, name, value] : {std::tuple{"enableonlinepresetexchange", "OnlinePresetExchange", "1"},
                                           {"showconfirmations", "ConfirmationEnabled", "0"},
                                           {"hqupsampling", "hqupsampling", "0"},
                                           {"TabletMode", "TabletMode", "1"},
                                           {"Minimal protection", "MaxLFOBlockSize", "2048"},
                                           {"Extreme protection", "MaxLFOBlockSize", "1"}}) {
        Click(YString::Widen(box));
        Tick();
        expected[name] = value;
        EXPECT_EQ(kept(), expected) << box;
    }
    YWindows::TabletMode = false;
    Begin();
    EXPECT_TRUE(YWindows::TabletMode) << "after the next start";
}

TEST_F(MainWindow, ANoToTheResetKeepsTheDefaultSizeAndStyle) {
    Begin();
    Then([this] { Click(kOk); });
    ChooseSetting("Set default editor size");
    ChooseSetting("Knobs");
    Then([this] { Click(kNo); });
    ChooseSetting("Reset default editor size and style");
    EXPECT_EQ(YWindows::EditorMode, YEditorMode::Knobs);
    const YString product = plugin->Description().GetConfigurationName();
    EXPECT_EQ(plugin->Configuration().GetDefaultSize(product).size.width, 960);
}

TEST_F(MainWindow, AResetTakesTheUsualSizeAlsoWithTheBandsUnfolded) {
    Begin();
    plugin->EditorHost()->SetSize({1200, 660});
    Find("eq").SetCollapsed(false);
    EXPECT_GT(Editor().GetSize().height, 660);
    Then([this] { Click(kOk); });
    ChooseSetting("Reset default editor size and style");
    EXPECT_EQ(Editor().GetSize(), (YSize{960, 640}));
}

TEST_F(MainWindow, ARebuildThatNeedsMoreWidthKeepsTheHeight) {
    Begin();
    plugin->EditorLayout().size = {{300, 700}};
    plugin->EditorHost()->RecreateEditor();
    EXPECT_EQ(Editor().GetSize(), (YSize{Editor().minimal_size.width, 700}));
}

TEST_F(MainWindow, ARandomStyleLeavesALiveAnalysisRunning) {
    Begin();
    Effect().ToggleAnalysis(VeltrimAudioEffectPlugin::Recording::Target);
    ChooseSetting("Random style");
    HeardDb();
    EXPECT_TRUE(Effect().ToggleAnalysis(VeltrimAudioEffectPlugin::Recording::Target));
}

}  // namespace
