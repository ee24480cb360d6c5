#include "base/streams/xml/xml_item.h"
#include "ui/graphs/graph_test.h"
#include "ui/graphs/steps/step_sequencer_editor.h"

namespace {

TEST_F(GraphTest, BarsArePaintedInLevelsAndResetToTheirBase) {
    YPlainSteps steps;
    YBarGraph bars;
    bars.values = steps.values;
    bars.count = &steps.count;
    bars.range = {-1, 1};
    bars.levels = 5;
    bars.base = -1;
    editor.AddGraph(bars);

    Click(InPlot(50, 120));
    Click(InPlot(51, 130));
    Click(InPlot(399, 100), YKeyFlag::RightButton);
    Click(InPlot(403, 200));
    EXPECT_EQ(steps.values, (decltype(steps.values){0, 0.5, 0, 0, 0, 0, 0, -1}));
    EXPECT_NE(Pixel(InPlot(70, 140)), Pixel(InPlot(20, 140)));
    Drag(InPlot(10, 150), {380, 0});  // two bars at a time
    EXPECT_EQ(std::ranges::count(steps.values, 0.5f), steps.count);
    EXPECT_TRUE(IsFullyPainted(window));
}

TEST_F(ControlsTest, StepPresetsAreHeldInRangeAndCancelUndoesThem) {
    YPlainSteps steps{.values = {0.25f}};
    YStepSequencerEditor window("Steps", "Steps", steps.count, steps.values, YEditorMode::Sliders);
    window.ShowModeless();
    Tick();
    YXMLItem preset;
    window.SavePreset(preset);
    EXPECT_EQ(preset.GetAttribute("Item0"), YString("0.250000"));
    EXPECT_FALSE(preset.HasAttribute("Quantization"));

    preset.SetAttributeInt("Count", 1000);
    preset.SetAttributeInt("Quantization", 1000);
    preset.SetAttribute("Item0", "1e300");
    window.LoadPreset(preset);
    EXPECT_EQ(steps.count, 32);
    EXPECT_EQ(steps.values[0], 1);
    window.SavePreset(preset);
    EXPECT_EQ(preset.GetAttribute("Quantization"), YString("100"));

    Click("cancelbutton");
    EXPECT_EQ(steps.count, 8);
    EXPECT_EQ(steps.values[0], 0.25f);
}

}  // namespace
