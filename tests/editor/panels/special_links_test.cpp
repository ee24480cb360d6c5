/*
 * Checks that editors for an effect's special items and the host's parameters stay in step, in
 * both directions. YConnectEditor ties a signal generator or an envelope graph to runs of
 * parameters; the tests then edit on screen and ask Told which parameters the host heard about, or
 * set a parameter and look at the editor. Told empties the record it reads, so a call whose result
 * is ignored discards the reports of a preparatory step.
 */
#include "editor/panels/special_links.h"

#include <gmock/gmock.h>

#include "editor/modulation/editors_test.h"
#include "support/plugins/probe_effect.h"
#include "ui/generators/signal_generator_editor.h"
#include "ui/graphs/envelope/envelope_graph.h"
#include "ui/graphs/graph_editor.h"

namespace {

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// An effect's editor for its special items.
class SpecialLinks : public ModulationEditorsTest {
protected:
    // Positions in the effect's special_items, so they have to match the order in which
    // ProbeEffect lists them.
    enum Item { kTone = 1, kCurve = 4 };

    SpecialLinks()
        : ModulationEditorsTest([]() -> std::unique_ptr<YAudioPlugin> { return std::make_unique<ProbePlugin>(); }) {
        YWindows::CloseOnDeactivate = false;
    }

    YSpecialParameter& Run(Item item, size_t run) { return *effect.Info().special_items[item].parameters[run]; }
    // Takes the record and leaves it empty, so each call returns only what is new. The item's name
    // is cut off at the first " - ", which every automated name must contain. The set merges
    // repeats and sorts, so ElementsAre lists names alphabetically.
    std::set<std::string> Told() {
        Tick(2);
        std::set<std::string> names;
        for (const int32_t index : std::exchange(automated, {})) {
            const std::string name = plugin.GetParameterID(index).UTF8();
            names.insert(name.substr(name.find(" - ") + 3));
        }
        return names;
    }
    // An edit of the generator also reports these four. Each must be present, and what remains is
    // specific to the edit.
    std::set<std::string> ToldBesideTheMainRun() {
        std::set<std::string> names = Told();
        for (const char* name : {"Shape", "Custom morph", "Step sequencer", "Smoothness"}) {
            EXPECT_EQ(names.erase(name), 1u) << name;
        }
        return names;
    }
    // Bars count from 1 and are hit in the middle: bar 2 of 8 lies at 1.5 / 8 = 0.1875 of the
    // plot's width. The click is 9 pixels below the top.
    void ClickBar(const YString& id, double bar, int bars) {
        const auto& graph = Find<YGraphEditor>(id);
        Click(At(graph, {graph.Plot().left + int((bar - 0.5) / bars * graph.Plot().Width()), graph.Plot().top + 9}));
    }

    ProbeEffect& effect = static_cast<ProbePlugin&>(plugin).Probe();
    YWindow page{nullptr, "Effect", "Effect"};
};

TEST_F(SpecialLinks, EachEditOfAGeneratorReachesTheHostAsItsOwnParameter) {
    auto& editor = page.Add<YSignalGeneratorEditor>("Tone", &effect.tone);
    page.SetClientControl(&editor);
    for (size_t run = 0; run <= static_cast<size_t>(YGeneratorRun::Harmonics); ++run) {
        YConnectEditor(editor, static_cast<YGeneratorRun>(run), Run(kTone, run));
    }
    Open(page);
    EXPECT_THAT(Told(), IsEmpty());

    Wheel(At("Viewer"), 1);
    EXPECT_THAT(ToldBesideTheMainRun(), ElementsAre("Transformations - Phase"));

    editor.OpenStepSequencer();
    Tick(2);
    Click("Type3");
    ClickBar("graph", 2, 8);
    EXPECT_THAT(ToldBesideTheMainRun(), ElementsAre("Step sequencer - Shape 2", "Step sequencer - Value 2"));

    editor.OpenAdvancedEditor();
    Tick(2);
    Enter("Skew", "20");
    EXPECT_THAT(ToldBesideTheMainRun(), AllOf(SizeIs(4), Contains("Transformations - Skew")));
    // The control's number is one above the parameter's: "5" edits Level 4, and "phase8" below
    // edits Phase 7.
    Enter("5", "20");
    EXPECT_THAT(ToldBesideTheMainRun(), ElementsAre("Shape harmonics - Level 4"));
    Enter("phase8", "20");
    EXPECT_THAT(ToldBesideTheMainRun(), ElementsAre("Shape harmonics - Phase 7"));
    for (int i = 0; i < 2; ++i) TopWindow()->Close(), Tick(8);

    Click("ModeHarmonics");
    Told();
    ClickBar("Magnitudes", 3, 32);
    EXPECT_THAT(ToldBesideTheMainRun(), ElementsAre("Harmonics - Level 3"));
    ClickBar("Phases", 32, 32);
    EXPECT_THAT(ToldBesideTheMainRun(), ElementsAre("Harmonics - Phase 32"));
    Enter("Harmonics", "80");
    Told();
    ClickBar("Magnitudes", 70, 80);
    EXPECT_THAT(ToldBesideTheMainRun(), IsEmpty()) << "only 64 are parameters";

    editor.OpenHarmonicsGenerator();
    Tick(2);
    Enter("Noise", "20");
    EXPECT_THAT(ToldBesideTheMainRun(), AllOf(SizeIs(10), Contains("Post-processor - Noise")));

    const YHarmonics::Values before = effect.tone.Harmonics.Magnitudes;
    // Now the host leads: the parameter at index 2 of this run must show as Fullness, recompute
    // the magnitudes and reach the open editor as well.
    Run(kTone, static_cast<size_t>(YGeneratorRun::Harmonics)).SetParameter(2, 1, false);
    Wait(200);
    EXPECT_EQ(Shown("Fullness"), "100.0%");
    EXPECT_NE(effect.tone.Harmonics.Magnitudes, before);
    EXPECT_EQ(editor.Shown().Harmonics.Magnitudes, effect.tone.Harmonics.Magnitudes);
}

TEST_F(SpecialLinks, AnEnvelopeFollowsTheHostUnlessItIsDragged) {
    YEnvelopeGraph graph;
    auto& view = page.Add<YGraphEditor>("Curve");
    view.minimal_client_size = {200, 200};
    view.AddGraph(graph);
    page.SetClientControl(&view);
    YConnectEditor(graph, effect.curve, effect.Lock(), Run(kCurve, 0));
    Open(page);

    constexpr int32_t kFirstY = 1;
    const YPoint middle = At(view, view.Plot().Center());
    MoveTo(middle);
    Press();
    // Arrives while point 2 is held, and must not disturb the drag. Moving up a quarter of the
    // plot from its middle gives 0.5 + 0.25 = 0.75, give or take pixel rounding.
    Run(kCurve, 0).SetParameter(kFirstY, 0.2, false);
    Wait(200);
    MoveTo(middle + YPoint{0, -view.Plot().Height() / 4});
    Release();
    EXPECT_THAT(Told(), Contains("Point 2 Y"));
    EXPECT_NEAR(effect.curve.points[1].y, 0.75, 0.02);

    Run(kCurve, 0).SetParameter(kFirstY, 0.3, false);
    Wait(200);
    EXPECT_EQ(graph.GetEnvelope().points[0].y, 0.3);
}

}  // namespace
