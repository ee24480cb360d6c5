/*
 * Checks parameters that are reached by name and whose text, limits or effects go beyond a plain
 * number. The tests set them through the fixture and compare the text they show, the value they
 * read back, the plugin's own data and what a preset restores. Where a setting starts a
 * calculation, the result is expected only after Tick.
 */
#include "audio/modulation/probe_test.h"

namespace {

using SpecialParameters = ProbeTest;

TEST_F(SpecialParameters, ShowAndReadTheirSettings) {
    // The value is the normalized one, and each row is checked in both directions. A step value of
    // 0.75 shows 2 * 0.75 - 1 = 50%, while a phase of 0.25 is simply 25%. A sustain of 0.1 is 20 *
    // log10(0.1) = -20 dB. The wave shape 0.35 is typed as 0.35 * 15 = 5.25, whose fraction is the
    // 25% share of the second shape.
    const struct {
        const char* id;
        double value;
        const char *text, *typed;
    } cases[] = {
        {"Wave - Shape", 0.35, "75% Sine, 25% Harmonics", "5.25"},
        {"Wave - Step sequencer - Value 32", 0.75, "50.0%", "50"},
        {"Wave - Step sequencer - Shape 1", 0.5, "Saw down", "18"},
        {"Wave - Transformations - Full skew", 0, "-100.0%", "-100"},
        {"Wave - Shape harmonics - Phase 7", 0.25, "25.0%", "25"},
        {"Tone - Harmonics - Level 64", 0.5, "50.0%", "50"},
        {"Amp - Attack", 0.5, "625 ms", "625"},
        {"Amp - Reserved", 0.25, "0.250000", "0.25"},
        {"Filter - Sustain", 0.1, "-20.0 dB", "-20"},
        {"Filter - Tremolo rate", 0.75, "10.0 Hz", "10"},
        {"Curve - Point 2 curvature", 0.25, "-50.0%", "-50"},
    };
    for (const auto& c : cases) {
        const int32_t index = Index(Text(c.id));
        plugin.SetParameter(index, c.value, false);
        EXPECT_NEAR(plugin.GetParameter(index), c.value, 1e-7) << c.id;
        EXPECT_EQ(plugin.GetParameterValueName(index).UTF8(), c.text);
        EXPECT_NEAR(plugin.ParseParameterValueName(index, Text(c.typed)), c.value, 1e-7) << c.id;
    }
    // Taken while the parameters still hold the values of the table. Randomizing comes between
    // storing and loading, so that the checks below rest on the load.
    const std::string preset = Preset();
    plugin.Randomizer().GenerateRandomSettings(1);
    ASSERT_TRUE(plugin.LoadPreset(*Loaded(preset)));
    for (const char* id : {"Wave - Shape", "Amp - Attack", "Filter - Sustain", "Curve - Point 2 curvature"}) {
        // Each name in this list must also be in the table, since the result is used without a
        // check for the end.
        const auto c = std::ranges::find_if(cases, [&](const auto& each) { return std::string(each.id) == id; });
        EXPECT_NEAR(Get(Text(id)), c->value, 1e-7) << id;
    }
}

TEST_F(SpecialParameters, KeepAnEnvelopesPointsInOrder) {
    Set("Graph - Point 2 X", 1);
    Set("Graph - Point 1 X", 0.5);  // fixed
    // The parameter can be found although the graph has no such point; the value is dropped and it
    // reads 0.
    Set("Graph - Point 4 Y", 0.5);  // not there
    const auto& points = plugin.Probe().graph.points;
    EXPECT_EQ(points[0].x, 0);
    EXPECT_NEAR(points[1].x, 1, 1e-6);
    // Point 2 was sent to 1 but stops just short of its neighbour, so the order stays strict.
    EXPECT_LT(points[1].x, points[2].x);
    EXPECT_EQ(Get("Graph - Point 4 Y"), 0);
    EXPECT_EQ(plugin.Probe().graph_changes, 2);
}

TEST_F(SpecialParameters, RunTheHarmonicsGeneratorOnTheTickWhateverChangesMeanwhile) {
    Set("Tone - Generator - Fullness", 1);
    Set("Tone - Smoothness", 0.5);
    Play(64);
    // Neither setting the parameters nor playing audio fills in the levels; they wait for the
    // tick, even though Smoothness changed after Fullness.
    EXPECT_EQ(Get("Tone - Harmonics - Level 2"), 0);
    Tick();
    EXPECT_GT(Get("Tone - Harmonics - Level 2"), 0);
}

TEST_F(SpecialParameters, OfADynamicItemAreAnalysedAndStoredToo) {
    // Comes first, as the "Late" parameters used below belong to this item.
    plugin.Probe().AddDynamicItem();
    Set("Late - Generator - Fullness", 1);
    Set("Late - Smoothness", 0.25);
    Tick();
    EXPECT_GT(Get("Late - Harmonics - Level 2"), 0);
    const std::string preset = Preset();
    // Moves the value away from the stored 0.25, so that a load that skipped the item would be
    // noticed.
    Set("Late - Smoothness", 1);
    ASSERT_TRUE(plugin.LoadPreset(*Loaded(preset)));
    EXPECT_NEAR(Get("Late - Smoothness"), 0.25, 1e-7);
}

}  // namespace
