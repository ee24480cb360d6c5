#include <gtest/gtest.h>

#include "base/core/exception.h"
#include "support/recording_drawer.h"
#include "ui/graphics/fitted_image.h"
#include "ui/graphics/frame_painter.h"

namespace {

using Calls = RecordingDrawer::Calls;
constexpr YColorOp kBlend = YColorOp::Alphablend;

TEST(ForwardingDrawer, MovesPlacesOnceForEachLevelButNotSources) {
    RecordingDrawer target;
    YDrawer outer(target, {10, 20}), inner(outer, {1, 2}, {40, 0});
    EXPECT_EQ(outer.Bounds().Size(), (YSize{90, 30}));
    EXPECT_EQ(inner.Bounds().Size(), (YSize{40, 28}));

    inner.SetClipRectangle({0, 0, 9, 9});
    EXPECT_EQ(target.clip, (YRect{11, 22, 20, 31}));
    EXPECT_EQ(inner.GetClipRectangle(), (YRect{0, 0, 9, 9}));

    FixedFont font;
    inner.AlignedTextOut(font, {0, 0, 99, 9}, "a", TextLeft, kYBlack);
    inner.BitBltCentered({10, 10}, YBitmap({5, 4}), 255);
    inner.FillVerticalLine(7, 30, 10, kYBlack, kBlend);
    inner.FillRectangle({0, 0, INT32_MAX, 0}, kYBlack, kBlend);
    EXPECT_EQ(target.Words(), "a@11,22");
    EXPECT_EQ(target.calls, (Calls{"copy 19,30,23,33 of 0,0", "fill 18,32,18,52", "fill 11,22,2147483647,22"}));
}

TEST(ForwardingDrawer, WithoutAStyleRequestsThrow) { EXPECT_THROW(YDrawer().ScaleX(1), YException); }

TEST(TextShadow, LiesUnderLargeTextOnly) {
    RecordingDrawer drawer;
    FixedFont small, large(10, 9, 11);
    const YColor color{0x10, 0x20, 0x30, 255};
    drawer.SetTextShadowAlpha(128);
    drawer.AlignedTextOut(small, {0, 0, 99, 19}, "a", TextLeft, color);
    drawer.AlignedTextOut(large, {0, 0, 99, 19}, "b", TextLeft, color);
    drawer.AlignedTextOut(large, {0, 0, 99, 19}, "c", TextLeft, color.WithAlpha(0));
    EXPECT_EQ(drawer.Words(), "a@0,0 b@1,1 b@0,0");
    EXPECT_EQ(drawer.glyphs.at(1).color, (YColor{0xEF, 0xDF, 0xCF, 128}));
}

TEST(NinePatch, KeepsCornersAndLaysOutTheRest) {
    const auto blit = [](YRect dest, YSize border, YBitmapFill center) {
        RecordingDrawer drawer;
        drawer.BlitNinePatch(dest, YBitmap({10, 10}), {0, 0, 9, 9}, border, center, YBitmapFill::HPattern,
                             YBitmapFill::VPattern, 255, kBlend);
        return drawer.calls;
    };
    EXPECT_EQ(blit({0, 0, 29, 19}, {2, 3}, YBitmapFill::Pattern),
              (Calls{"high 2,0,27,2 of 2,0,7,2", "high 2,17,27,19 of 2,7,7,9", "copy 0,0,1,2 of 0,0",
                     "copy 0,17,1,19 of 0,7", "copy 28,0,29,2 of 8,0", "copy 28,17,29,19 of 8,7",
                     "wide 0,3,1,16 of 0,3,1,6", "wide 28,3,29,16 of 8,3,9,6", "tile 2,3,27,16 of 2,3,7,6"}));
    EXPECT_EQ(blit({5, 5, 14, 14}, {2, 3}, YBitmapFill::Disabled), Calls{"copy 5,5,14,14 of 0,0"});
    EXPECT_EQ(blit({0, 0, 29, 19}, {4, 0}, YBitmapFill::Disabled),
              (Calls{"wide 0,0,3,19 of 0,0,3,9", "wide 26,0,29,19 of 6,0,9,9"}));
    EXPECT_EQ(blit({0, 0, 29, 19}, {}, YBitmapFill{12}), Calls{});
    EXPECT_THROW(blit({0, 0, 29, 19}, {}, YBitmapFill{8}), YException);
}

TEST(FittedImage, ShrinksInProportionAndGrowsOnlyWhenStretched) {
    const YRect target{0, 0, 100, 100};
    EXPECT_EQ(YFitImage(target, {0, 0, 200, 100}, ImageCenter), (YRect{0, 25, 100, 75}));
    EXPECT_EQ(YFitImage(target, {0, 0, 100, 400}, ImageRight), (YRect{75, 0, 100, 100}));
    EXPECT_EQ(YFitImage(target, {0, 0, 49, 49}, ImageCenter), (YRect{26, 26, 75, 75}));
    EXPECT_EQ(YFitImage(target, {0, 0, 50, 50}, ImageStretchX | ImageBottom), (YRect{0, 50, 100, 100}));
    EXPECT_TRUE(YFitImage(target, {0, 0, 0, 50}, ImageCenter).IsEmpty());
}

TEST(FramePainter, ShapesEachKindOfCorner) {
    const struct {
        YCornerType type;
        int width, corner;
        Calls calls;
    } cases[] = {
        {YCornerType::RoundExterior, 1, 5, {"fill 1,1,28,18", "outline 0,0,29,19"}},
        {YCornerType::Round,
         2,
         0,
         {"fill 2,2,27,17", "fill 0,0,1,19", "fill 28,0,29,19", "fill 2,0,27,1", "fill 2,18,27,19"}},
        {YCornerType::Round, 5, 4, {"pill 0,0,29,19", "round 0,0,29,19"}},
        {YCornerType::RoundExterior,
         2,
         0,
         {"fill 2,2,27,17", "disc 2,2 in 0,0,1,1", "disc 2,17 in 0,18,1,19", "disc 27,17 in 28,18,29,19",
          "disc 27,2 in 28,0,29,1", "fill 0,2,1,17", "fill 28,2,29,17", "fill 2,0,27,1", "fill 2,18,27,19"}},
        {YCornerType::Triangle,
         2,
         2,
         {"fill 2,2,27,17", "fill 1,0,27,0", "fill 1,19,27,19", "fill 0,1,28,1", "fill 0,18,28,18", "fill 0,2,1,17",
          "fill 28,2,29,17"}},
        {YCornerType::Triangle,
         1,
         4,
         {"polygon 0,4 0,15 4,19 25,19 29,15 29,4 25,0 4,0", "line 0,4 0,15 4,19 25,19 29,15 29,4 25,0 4,0 0,4"}},
        {YCornerType::Triangle,
         2,
         4,
         {"polygon 2,4 2,15 4,17 25,17 27,15 27,4 25,2 4,2", "polygon 0,4 2,4 4,2 4,0", "polygon 0,15 2,15 4,17 4,19",
          "polygon 29,15 27,15 25,17 25,19", "polygon 29,4 27,4 25,2 25,0", "fill 0,5,1,14", "fill 28,5,29,14",
          "fill 5,0,24,1", "fill 5,18,24,19"}},
    };
    for (const auto& test : cases) {
        RecordingDrawer drawer;
        const YRect clip = drawer.clip;
        drawer.PaintFrame({.rect = {0, 0, 29, 19},
                           .border_color = kYBlack,
                           .line_width = test.width,
                           .corner_size = test.corner,
                           .fill_color = kYWhite,
                           .fill_color2 = kYWhite,
                           .corner_type = test.type});
        EXPECT_EQ(drawer.calls, test.calls);
        EXPECT_EQ(drawer.clip, clip);
    }
}

TEST(FramePainter, DoubleGradientsTurnBackInTheMiddle) {
    RecordingDrawer drawer;
    for (const auto type : {YGradientType::VerticalDouble, YGradientType::HorizontalDoubleInverted, YGradientType{8}}) {
        drawer.PaintFrame(
            {.rect = {0, 0, 19, 9}, .fill_color = kYWhite, .fill_color2 = kYBlack, .gradient_type = type});
    }
    EXPECT_EQ(drawer.calls, (Calls{"down 0,0,19,4", "down 0,5,19,9", "across 0,0,9,9", "across 10,0,19,9"}));
    EXPECT_EQ(drawer.colors, (std::vector{kYWhite, kYBlack, kYBlack, kYWhite}));
}

}  // namespace
