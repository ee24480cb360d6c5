#include "ui/graphs/axis/axis_renderers.h"

#include <gmock/gmock.h>

#include <cmath>

#include "support/screen/screen_test.h"
#include "ui/graphs/axis/static_axis.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> LabelsOf(const auto& marks) {
    std::vector<std::string> labels;
    for (const auto& mark : marks) labels.push_back(mark.label.UTF8());
    return labels;
}

std::vector<YRect> RectsOf(const YAxisLayout& layout) {
    std::vector<YRect> rects;
    for (const YAxisMark& mark : layout.marks) rects.push_back(mark.label_rect);
    return rects;
}

TEST(AxisRenderers, WholeNumbersPassThroughZeroAndAlwaysEnd) {
    const YAxisRendererVolumedBValues levels(-25, 10, 10, "dB");
    EXPECT_THAT(LabelsOf(levels.Entries()), ElementsAre("-20 dB", "-10 dB", "0 dB", "10 dB"));
    EXPECT_DOUBLE_EQ(levels.Entries()[0].value, 5.0 / 35);
    EXPECT_EQ(YAxisRendererVolumedBValues(0.4, 9.6, 1, {}).Entries().back().value, 1);
    EXPECT_THAT(YAxisRendererVolumedBValues(0, 0, 1, {}).Entries(), IsEmpty());
    EXPECT_THAT(YAxisRendererVolumedBValues(NAN, 5, 1, {}).Entries(), IsEmpty());
    EXPECT_EQ(YAxisRendererVolumedBValues(-1e300, 1e300, 0, {}).Entries().size(), 1000u);

    EXPECT_THAT(LabelsOf(YAxisRendererPercents(0, 100, 50).Entries()), ElementsAre("0%", "50%", "100%"));
    EXPECT_EQ(YAxisRendererPercents(7, 7, 1).Entries().at(0).value, 0);
    EXPECT_EQ(YAxisRendererIntegers().Entries().size(), 11u);
}

TEST(AxisRenderers, TheEndsAreFlushAndACrowdedLabelBecomesATick) {
    BlockFont font;
    YAxisRendererList renderer;
    renderer.SetEntries({{"start", 0}, {"half.", 0.5}, {"..end", 1}}, true);
    EXPECT_THAT(RectsOf(renderer.ComputeMarks(font, {0, 3, 199, 9}, YDirection::Horizontal)),
                ElementsAre(YRect{0, 3, 29, 9}, YRect{84, 3, 113, 9}, YRect{170, 3, 199, 9}));
    EXPECT_THAT(RectsOf(renderer.ComputeMarks(font, {3, 10, 9, 110}, YDirection::Vertical)),
                ElementsAre(YRect{3, 99, 9, 110}, YRect{3, 55, 9, 66}, YRect{3, 10, 9, 21}));

    const YAxisLayout crowded = renderer.ComputeMarks(font, {0, 3, 199, 9}, YDirection::Horizontal, {.gap = 60});
    EXPECT_THAT(LabelsOf(crowded.marks), ElementsAre("start", "..end"));
    EXPECT_EQ(crowded.unlabelled_ticks.at(0).position, 99.5);
    EXPECT_EQ(renderer.ComputeMarks(font, {0, 0, 100, 9}, YDirection::Horizontal, {}, {0.25, 0.5}).marks.at(1).position,
              100);
}

TEST(AxisRenderers, ARoomyFrequencyAxisShowsTheStepsBetweenItsLabels) {
    BlockFont font;
    const YAxisLayout layout = YAxisRendererFrequencyLog().ComputeMarks(font, {0, 0, 900, 9}, YDirection::Horizontal);
    EXPECT_THAT(LabelsOf(layout.marks), ElementsAre("20", "50", "100", "200", "500", "1k", "2k", "5k", "10k", "20k"));
    EXPECT_EQ(layout.marks.back().label_rect.right, 900);
    std::vector<long> hertz;
    for (const YAxisTick& tick : layout.unlabelled_ticks) {
        hertz.push_back(std::lround(20 * std::pow(10, tick.position / 300)));
    }
    EXPECT_THAT(hertz,
                ElementsAre(30, 40, 60, 70, 80, 90, 300, 400, 600, 700, 800, 900, 3000, 4000, 6000, 7000, 8000, 9000));
}

TEST(AxisRenderers, TheLevelAxisFollowsItsType) {
    using enum YAxisRendererLevelGeneralizedType;
    BlockFont font;
    YAxisRendererLevelGeneralized axis;
    const auto labels = [&] { return LabelsOf(axis.ComputeMarks(font, {0, 0, 9, 100}, YDirection::Vertical).marks); };
    EXPECT_THAT(labels(), IsEmpty());
    axis.type = Decibel;
    EXPECT_THAT(labels(), ElementsAre("silence", "-18 dB", "-6 dB", "0 dB"));
    const uint64_t revision = axis.Revision();
    axis.type = EBU27;
    EXPECT_EQ(labels().front(), "-54 LU");
    EXPECT_NE(axis.Revision(), revision);
}

TEST_F(ScreenTest, AStaticAxisPutsItsTicksOnTheSideOfItsMeter) {
    const YAxisRendererPercents percents(0, 100, 50);
    YWindow window(nullptr, "Window", "Axis");
    auto& axis = window.Add<YStaticAxis>("Axis", &percents);
    axis.minimal_client_size = {60, 101};
    Open(window);
    const auto has_tick = [&](int x) { return Pixel(At(axis, {x, 50})) != Pixel(At(axis, {x, 25})); };
    EXPECT_TRUE(has_tick(59));
    EXPECT_FALSE(has_tick(0));
    const auto has_figure = [&](int y) { return Pixel(At(axis, {58, y})) != Pixel(At(axis, {58, 25})); };
    for (const int y : {46, 47, 48, 49, 51, 52, 53, 54}) EXPECT_FALSE(has_figure(y)) << "in the tick's place";
    axis.options.opposite_side = true;
    axis.Invalidate();
    Tick();
    EXPECT_FALSE(has_tick(59));
    EXPECT_TRUE(has_tick(0));
}

}  // namespace
