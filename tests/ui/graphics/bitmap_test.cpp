/*
 * Pins down how a bitmap treats its pixels, clip and texture when it is resized, written to,
 * turned, recoloured or blurred. Small pictures with known levels go in, and the exact levels that
 * come out are compared. Several cases use one bitmap as both source and target, where the order
 * of copying decides the result. The recolouring values are exact to the last bit, so a change in
 * rounding shows up here.
 */
#include "ui/graphics/bitmap.h"

#include <gtest/gtest.h>

#include <functional>

#include "ui/graphics/drawer_to_bitmap.h"
#include "ui/graphics/pictures.h"

namespace {

TEST(Bitmap, KeepsItsPixelsOnlyWhileItsSizeStays) {
    YBitmap bitmap({3, 2}, kYBlack);
    bitmap.SetSize({3, 2});
    EXPECT_EQ(bitmap.Pixel({2, 1}), kYBlack);
    bitmap.SetClip({-5, 1, 1000, 1000});
    // The clip is inclusive and gets cut to the bitmap, here columns 0 to 2 of row 1.
    EXPECT_EQ(bitmap.Clip(), (YRect{0, 1, 2, 1}));

    // Six pixels before and after, so comparing only the pixel count would wrongly keep the old
    // black ones.
    bitmap.SetSize({2, 3});
    EXPECT_EQ(PixelsOf(bitmap), std::vector(6, kYWhite));
    EXPECT_EQ(bitmap.Clip(), (YRect{0, 0, 1, 2}));
    bitmap.SetSizeWithSystemBitmap({1, 2});
    EXPECT_EQ(PixelsOf(bitmap), std::vector(2, kYTransparent));
    bitmap.SetSize({0, 5});
    // One zero side makes both sides zero.
    EXPECT_EQ(bitmap.Size(), YSize{});
}

// A texture mirrors the pixels, so each writer must either mark the bitmap as modified or drop the
// texture. A new method that writes pixels belongs in this list; the number printed on failure is
// the writer's index in it.
TEST(Bitmap, NoWriterLeavesAStaleTexture) {
    struct Texture : YObject {};
    const YBitmap other({5, 5});
    const std::function<void(YBitmap&)> writers[] = {
        [](YBitmap& bitmap) { bitmap.Fill(kYBlack); },
        [](YBitmap& bitmap) { bitmap.Blur(1); },
        [](YBitmap& bitmap) { bitmap.FlipVertical(); },
        [](YBitmap& bitmap) {
            bitmap.Resize({2, 2});
        },
        [&](YBitmap& bitmap) { bitmap = other; },
        [](YBitmap& bitmap) {
            YDrawerToYBitmap(bitmap).Circle({2, 2}, 1, kYBlack, YColorOp::Add);
        },
        [&](YBitmap& bitmap) {
            YDrawerToYBitmap(bitmap).BitBlt({0, 0, 1, 1}, other, {}, 9, YColorOp::Alphablend);
        },
    };
    for (const auto& write : writers) {
        YBitmap bitmap({5, 5});
        bitmap.Texture() = std::make_unique<Texture>();
        write(bitmap);
        EXPECT_TRUE(bitmap.IsModified() || !bitmap.Texture()) << &write - writers;
    }
}

TEST(Bitmap, TurnsFlipsAndScrolls) {
    YBitmap bitmap = GreyBitmap({{1, 2}, {3, 4}, {5, 6}}), turned;
    bitmap.RotateClockwiseInto(turned);
    EXPECT_EQ(LevelsOf(turned, &YColor::r), (Levels{{5, 3, 1}, {6, 4, 2}}));
    bitmap.RotateCounterClockwiseInto(turned);
    EXPECT_EQ(LevelsOf(turned, &YColor::r), (Levels{{2, 4, 6}, {1, 3, 5}}));
    bitmap.FlipVertical();
    EXPECT_EQ(LevelsOf(bitmap, &YColor::r), (Levels{{5, 6}, {3, 4}, {1, 2}}));
    // Rows 0 and 1 move down onto rows 1 and 2. The areas overlap, so the copy has to start at the
    // bottom; from the top it would repeat {5, 6} in each row.
    bitmap.CopyRect({0, 1, 1, 2}, bitmap, {0, 0});
    EXPECT_EQ(LevelsOf(bitmap, &YColor::r), (Levels{{5, 6}, {5, 6}, {3, 4}}));
}

TEST(Bitmap, ResamplingToItsOwnSizeIsExact) {
    YBitmap bitmap = NoiseBitmap({4, 3}), copy;
    bitmap.ResampleInto(copy, {4, 3});
    EXPECT_EQ(PixelsOf(copy), PixelsOf(bitmap));
    const YColor corner = bitmap.SampleBilinear(3, 2);
    bitmap.Resize({7, 5});
    // Corners map to corners: the last pixel of the 7x5 picture is the last one of the 4x3
    // picture.
    EXPECT_EQ(bitmap.Pixel({6, 4}), corner);
}

TEST(Bitmap, IsRecolouredAsSkinsAsk) {
    // Applies one method to a single pixel (100, 100, 200) with alpha 77, which is the 0x4D that
    // leads each result except that of SetOpaque.
    const auto after = [](auto change, auto... arguments) {
        YBitmap bitmap({1, 1}, YColor::FromRGB(100, 100, 200, 77));
        (bitmap.*change)(arguments...);
        return bitmap.Pixel({}).ToARGB();
    };
    constexpr YColor kRed = YColor::FromRGB(255, 0, 0), kDarkRed = YColor::FromRGB(63, 0, 0);
    EXPECT_EQ(after(&YBitmap::Colorize, kRed, false, false), 0x4DC76363);
    EXPECT_EQ(after(&YBitmap::Colorize, kRed, true, false), 0x4DC70000);
    EXPECT_EQ(after(&YBitmap::Colorize, kRed, true, true), 0x4DFE0000);
    EXPECT_EQ(after(&YBitmap::Colorize, kDarkRed, false, true), 0x4D623131);
    // The alpha of the colour is the strength: at 0 the pixel keeps its hue and loses only one
    // level per channel to rounding, 100 to 99 and 200 to 199.
    EXPECT_EQ(after(&YBitmap::Colorize, kRed.WithAlpha(0), true, true), 0x4D6363C7);
    EXPECT_EQ(after(&YBitmap::AdjustSaturation, -255, 1.0f), 0x4DC8C8C8);
    EXPECT_EQ(after(&YBitmap::AdjustSaturation, 0, 9.0f), 0x4D0002C8);
    EXPECT_EQ(after(&YBitmap::InvertColors), 0x4D9B9B37);
    // The brightest channel goes from 200 to 55 and the others shrink in proportion: 100 * 55 /
    // 200 = 27.5, cut to 27 or 0x1B.
    EXPECT_EQ(after(&YBitmap::InvertBrightness), 0x4D1B1B37);
    EXPECT_EQ(after(&YBitmap::SetOpaque), 0xFF6464C8);
}

TEST(Bitmap, BlurWorksInPlaceAndKeepsTheBorder) {
    YBitmap bitmap = GreyBitmap({{0, 200, 0, 0}, {200, 0, 0, 0}, {0, 0, 0, 0}});
    bitmap.Blur(1);
    // Only (1, 1) and (2, 1) lie off the edge and may change; both 200s sit on the edge and stay.
    EXPECT_EQ(LevelsOf(bitmap, &YColor::b), (Levels{{0, 200, 0, 0}, {200, 99, 23, 0}, {0, 0, 0, 0}}));
}

}  // namespace
