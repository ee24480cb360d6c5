#include "editor/product/editor_test.h"
#include "support/screen/help_check.h"
#include "ui/controls/basic/button.h"
#include "ui/controls/basic/static.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/rows/list_box.h"
#include "ui/controls/values/control_value.h"
#include "ui/controls/values/selector.h"
#include "ui/gui/style_settings.h"

namespace {

class EditorWindows : public ProductEditorTest {
protected:
    YEditedSettings Settings() { return effect.CopySettings(); }

    void InAreasWindow(std::function<void()> work) {
        Then([this] {
            auto& menu = dynamic_cast<YMenu&>(*TopWindow());
            Click(At(menu, menu.GetItemRect(menu.Count() - 2).Center()));  // Edit
        });
        Then([this, work] {
            work();
            Key(YKey::Escape);
        });
        Click("Areas");
        Tick();
    }
    void InMatchingWindow(std::function<void()> work) {
        Then([this, work] {
            work();
            Click("cancelbutton");
        });
        Click("veltrim_settings");
        Tick();
    }
};

TEST_F(EditorWindows, TheAnalyzersSettingsCountAtOnce) {
    Click("Graph_Settings");
    auto& types = Find<YSelector>("ViewType");
    Click(At(types, types.GetItemRect(1).Center()));
    Enter("Resolution", "-90");
    EXPECT_EQ(Settings().analyzer.ViewType, 1);
    EXPECT_EQ(Viewer().right_axis.range.min, -90);

    Click("freeze");
    EXPECT_TRUE(Find<YButton>("Pause").IsSwitched());
    EXPECT_TRUE(IsFullyPainted(*window));

    ShowPage(2);
    EXPECT_FALSE(Find("Maximum_Thick").IsEnabled());
    Click("Maximum_Enable");
    EXPECT_TRUE(Find("Maximum_Thick").IsEnabled());
    EXPECT_TRUE(Settings().analyzer.Processors[2].Enabled);
}

TEST_F(EditorWindows, ThePrefilterIsShapedWithThePointer) {
    Click("Graph_Settings");
    ShowPage(4);
    DoubleClick(At("Prefiltering_Prefiltering"));
    Tick();
    EXPECT_EQ(Settings().analyzer.Prefiltering.points.size(), 3u);
}

TEST_F(EditorWindows, HoweverTheMatchingSettingsAreLeftTheyAreKept) {
    for (const char* way_out : {"cancelbutton", "Escape", "okbutton"}) {
        const bool before = Settings().matching.NeverAmplify;
        Then([&] {
            Click("neveramplify");
            way_out[0] == 'E' ? Key(YKey::Escape) : Click(YString::Widen(way_out));
        });
        Click("veltrim_settings");
        Tick();
        EXPECT_NE(Settings().matching.NeverAmplify, before) << way_out;
    }
}

TEST_F(EditorWindows, ARightClickRestoresADefaultOfTheMatching) {
    const auto before = effect.CopySettings();
    YEditedSettings others = before;
    others.matching.MaxAdaptionBars = 7;
    others.matching.AdaptionFrequencyMin = others.matching.AdaptionFrequencyMax = 1000;
    others.matching.SpaceInMixLimit = -7;
    effect.ChangeSettings(before, others);
    Tick();
    InMatchingWindow([&] {
        for (const char* id : {"maxbands", "bottomfreq", "topfreq", "SpaceInMixLimit"}) {
            Click(YString::Widen(id), YKeyFlag::RightButton);
        }
    });
    EXPECT_EQ(Settings().matching, before.matching);
}

TEST_F(EditorWindows, AnAreaIsAddedNamedAndDrawnOverItsFrequencies) {
    const YColor ground = Pixel(Place(150, 15));
    InAreasWindow([&] {
        EXPECT_FALSE(Find("Properties").IsEnabled());
        Click("Add");
        Type("Bass <b>");
        Enter("Max", "400");
        Screenshot("areas");
    });
    ASSERT_EQ(Settings().areas.areas.size(), 1u);
    EXPECT_EQ(Settings().areas.areas[0].name.UTF8(), "Bass <b>");
    const auto is_red = [&](double frequency) { return Pixel(Place(frequency, 15)).r > ground.r + 25; };
    EXPECT_TRUE(!is_red(95) && is_red(110) && is_red(380) && !is_red(430));
    Screenshot("area");

    InAreasWindow([&] { Click("Delete"); });
    EXPECT_FALSE(is_red(150));
    InAreasWindow([&] { Click("Add"); });
    EXPECT_TRUE(is_red(150)) << "a new one is seen at once";
}

TEST_F(EditorWindows, ALoadTakesTheAreaAwayFromUnderItsWindow) {
    const auto project = Save();
    InAreasWindow([&] {
        Click("Add");
        plugin.LoadFromChunk(project.data(), project.size());
        Tick();
        EXPECT_EQ(Find<YListBox>("ListBox").Count(), 0);
        EXPECT_FALSE(Find("Properties").IsEnabled());
    });
    EXPECT_EQ(Save(), project);
}

TEST_F(EditorWindows, OnlyTheDrawnCurveTakesThePointerWhileDrawing) {
    const BandPoint band = Band(6);
    Click("DrawSourceAnalysis");
    DoubleClick(Handle(6));
    Screenshot("draw");
    Click("DrawSourceAnalysis");
    EXPECT_EQ(Band(6), band);
    EXPECT_EQ(Settings().drawn_source.points.size(), 5u);
}

TEST_F(EditorWindows, TheDrawnCurvesGridGoesWithIt) {
    const auto before = effect.CopySettings();
    YEditedSettings edited = before;
    edited.drawn_source.OverrideUnitsX = 6;
    effect.ChangeSettings(before, edited);
    Tick();
    for (const bool drawing : {false, true, false}) {
        EXPECT_EQ(Viewer().x_axis.override_renderer != nullptr, drawing);
        Click("DrawSourceAnalysis");
        Tick();
    }
}

TEST_F(EditorWindows, TheDrawnCurveKeepsToTheAnalyzersLevels) {
    Click("DrawSourceAnalysis");
    Tick();
    EXPECT_EQ(Viewer().Graphs()[0]->ranges.y.min, -60);
    const auto before = effect.CopySettings();
    YEditedSettings edited = before;
    edited.analyzer.ResolutiondB = -120;
    edited.drawn_source.points[1].y = -110;
    effect.ChangeSettings(before, edited);
    Tick();
    EXPECT_EQ(Viewer().Graphs()[0]->ranges.y.min, -120);

    const auto project = Save();  // hosts may hand it back at any time
    plugin.LoadFromChunk(project.data(), project.size());
    Tick();
    EXPECT_EQ(Viewer().Graphs()[0]->ranges.y.min, -120);
    EXPECT_EQ(Settings().drawn_source.points[1].y, -110);
}

// What a window has kept of its last use, by another instance for instance, never reaches the project.
TEST_F(EditorWindows, OpeningThemAgainLeavesTheProjectAlone) {
    const auto project = Save();
    const auto visit = [&](bool change) {
        Click("Graph_Settings");
        if (change) Click("SuperResolution"), Click("freeze"), Wheel(At("Decay"), 3);
        Click("okbutton");
        InMatchingWindow([&] { change ? Click("neveramplify") : void(); });
        InAreasWindow([&] { change ? Click("FromTop") : void(); });
    };
    visit(true);
    EXPECT_NE(Save(), project);
    plugin.LoadFromChunk(project.data(), project.size());
    visit(false);
    EXPECT_EQ(Save(), project);
}

// --- every window in every editor mode ---

class EveryMode : public EditorWindows, public testing::WithParamInterface<YEditorMode> {
protected:
    EveryMode() {
        CloseEditor();
        YWindows::EditorMode = GetParam();
        YSaveStyleSettings(YWindows::Get());
        plugin.EditorHost()->Open(0);
        Open(*TopWindow());
    }

    static bool HasHelp(const YControl& control) {
        return !control.GetHelp().IsEmpty() || (control.flags.use_parent_help && HasHelp(*control.Parent()));
    }
    static void ExpectTidy(const YControl& parent) {
        for (YControl* child : parent.Children()) {
            if (!child->IsVisible()) continue;
            SCOPED_TRACE(child->GetIDPath().UTF8());
            if (dynamic_cast<YControlContent*>(child)) {
                EXPECT_GE(child->GetRectangle().Width(), child->GetMinimalSize().width) << "is cut";
            }
            if (dynamic_cast<YControlValue*>(child)) {
                EXPECT_TRUE(HasHelp(*child));
            }
            for (YControl* other : parent.Children()) {
                if (other == child || !other->IsVisible() || !other->IsLayoutPlaced() || !child->IsLayoutPlaced()) {
                    continue;
                }
                EXPECT_FALSE(child->GetRect().Intersects(other->GetRect())) << "overlaps " << other->GetID().UTF8();
            }
            ExpectTidy(*child);
        }
    }
    void Inspect(const std::string& name) {
        Screenshot(name + "-" + kYEditorModeNames.ToIdentifier(GetParam()).UTF8());
        ExpectTidy(*TopWindow());
        EXPECT_TRUE(IsExplained(*TopWindow())) << name;
    }
};

TEST_P(EveryMode, NothingIsCutOrOverlapsOrLacksHelp) {
    EXPECT_EQ(plugin.EditorHost()->Size(), (YEditorSize{960, 640}));
    Play(PinkNoise(2 * kRate, 1));
    Inspect("editor");
    plugin.EditorHost()->SetSize({800, 540});
    EXPECT_EQ(plugin.EditorHost()->Size(), (YEditorSize{800, 540}));
    Inspect("small");

    Click(Handle(6), YKeyFlag::RightButton);
    Inspect("band");
    Key(YKey::Escape);
    InMatchingWindow([&] { Inspect("matching"); });
    InAreasWindow([&] { Click("Add"), Inspect("areas"); });
    Click("Graph_Settings");
    for (int page = 0; page < 5; ++page) ShowPage(page), Inspect("analyzer" + std::to_string(page));
}

INSTANTIATE_TEST_SUITE_P(, EveryMode, testing::Values(YEditorMode::Sliders, YEditorMode::Knobs, YEditorMode::Buttons),
                         [](const auto& mode) { return kYEditorModeNames.ToIdentifier(mode.param).UTF8(); });

}  // namespace
