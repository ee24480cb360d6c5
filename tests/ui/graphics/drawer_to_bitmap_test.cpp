/*
 * Throws random and extreme arguments at the drawing operations of the software drawer and checks
 * time, clipping and memory use. A caller object seeded with a number produces the same sequence
 * of calls each time, so a failing seed can be run again. One test compares the bitmap with an
 * untouched copy after the clip area has been restored. The other plays the same frame twice and
 * counts the allocations of the second.
 */
#include "ui/graphics/drawer_to_bitmap.h"

#include <gtest/gtest.h>

#include <cfloat>
#include <climits>
#include <cmath>

#include "support/allocations.h"
#include "support/processor_time.h"
#include "support/recording_drawer.h"
#include "ui/graphics/alpha_mask.h"
#include "ui/graphics/pictures.h"

namespace {

// Calls every operation, with numbers near the bitmap and at the ends of their types.
class WildCaller {
public:
    explicit WildCaller(uint32_t seed) : random_(seed) {
        image_.ExtractAlpha(mask_);
        // Odd seeds draw the mask with its spans built, even ones without, so both ways through
        // the drawer are covered.
        if (seed % 2) mask_.BuildSpans();
        font_.MeasureText(text_);  // renders its glyphs
    }

    void CallAll(YDrawer& drawer, YColorOp op) {
        const YColor color = YColor::FromARGB(static_cast<uint32_t>(random_()));
        const YLineStyle line = {color, op};
        // About one call in nine gets an image without pixels.
        const YBitmap& image = random_() % 9 ? image_ : empty_;
        drawer.BitBlt(Rect(), image, Point(), color.a, op);
        for (const auto blit : {&YDrawer::PatBlt, &YDrawer::StretchBlt, &YDrawer::StretchBltH, &YDrawer::StretchBltV}) {
            (drawer.*blit)(Rect(), image, Rect(), color.a, op);
        }
        drawer.AlphaMask(Rect(), mask_, Point(), color, op);
        drawer.AlignedTextOut(font_, Rect(), text_, random_() % 32, color, op);
        // The order in which the two points are drawn from the generator is unspecified in C++, so
        // a seed may mean other calls under another compiler.
        drawer.Line(Point(), Point(), line);
        drawer.LineF(PointF(), PointF(), line);
        drawer.PolyLinePoint(Point(), line);
        drawer.PolyLinePointF(PointF(), line);
        drawer.Rectangle(Rect(), color, op);
        drawer.FillRectangle(Rect(), color, op);
        drawer.FillRectangleGradient(Rect(), color, kYWhite, static_cast<YGradientDirection>(1 + random_() % 2), op);
        drawer.RoundRectangle(Rect(), Whole(), color, op);
        drawer.FillRoundRectangle(Rect(), Whole(), color, op);
        drawer.Circle(Point(), Whole(), color, op);
        drawer.FillCircle(Point(), Whole(), color, op);
        drawer.FillTriangle(Point(), Point(), Point(), color, op);

        const YPoint points[] = {Point(), Point(), Point(), Point(), Point()};
        const YPointF curve[] = {PointF(), PointF(), PointF(), PointF(), PointF()};
        // From 0 to 5 points, so empty and single-point shapes occur too.
        const size_t count = random_() % 6;
        drawer.PolyLine({points, count}, line, Point());
        drawer.FillPolygon({points, count}, color, op, Point());
        drawer.FillPolygonF({curve, count}, color, op, Point());
        drawer.PaintHorizontalPolyLine({curve, count}, line, Point());
        drawer.PaintHorizontalGraph({curve, count}, Whole(), color, op, Point());
        // The base line is the last two curve points, whatever part of the curve is passed.
        drawer.PaintHorizontalGraph({curve, count}, {curve + 3, 2}, color, op, Point());
        // SetPixel takes no operation and would write even for None, for which the test expects an
        // unchanged bitmap.
        if (op != YColorOp::None) drawer.SetPixel(Point(), color);
    }

private:
    int Whole() {
        constexpr int kFar[] = {INT_MIN, INT_MIN + 1, INT_MAX, INT_MAX - 1, 1 << 30, -40000, 40000, 32767, 3000};
        // Three in four are from -15 to 54, which reaches past both sides of a 40x30 bitmap; the
        // rest are far values that overflow when added or negated carelessly.
        return random_() % 4 ? static_cast<int>(random_() % 70) - 15 : kFar[random_() % std::size(kFar)];
    }
    double Real() {
        constexpr double kOdd[] = {NAN, INFINITY, -INFINITY, DBL_MAX, -DBL_MAX, 1e18, -1e18, 1e150, DBL_TRUE_MIN};
        // Eighths are exact in binary, so these land on and between pixel positions without
        // rounding of their own.
        return random_() % 6 ? Whole() + (random_() % 8) / 8.0 : kOdd[random_() % std::size(kOdd)];
    }
    YPoint Point() { return {Whole(), Whole()}; }
    YPointF PointF() { return {Real(), Real()}; }
    // Nothing orders the sides, so left may lie beyond right and top beyond bottom.
    YRect Rect() { return {Whole(), Whole(), Whole(), Whole()}; }

    std::mt19937 random_;
    YBitmap image_ = NoiseBitmap({13, 9}), empty_;
    YAlphaMask mask_;
    FixedFont font_;
    const YString text_ = "ab cd\nef";
};

TEST(SoftwareDrawer, WildCallsAreQuickAndChangeNothingOutsideTheClip) {
    const YBitmap ground = NoiseBitmap({40, 30});
    // Sides are inclusive, so the third clip is one column wide; the last has its left side far
    // beyond its right.
    const YRect clips[] = {{5, 4, 33, 24}, {0, 0, 39, 29}, {7, 0, 7, 29}, {}, {INT_MAX, 9, INT_MIN, 20}};
    for (uint32_t seed = 0; seed < 1500; ++seed) {
        const auto op = static_cast<YColorOp>(seed % kYColorOpCount);
        YBitmap bitmap = ground;
        // Same size, so the pixels must survive the change of storage: the comparison below is
        // still with the ground.
        if (seed % 3 == 0) bitmap.SetSizeWithSystemBitmap(bitmap.Size());
        YDrawerToYBitmap drawer(bitmap);
        drawer.SetClipRectangle(clips[seed % std::size(clips)]);
        // One seed in four draws through a shifted drawer, which adds an offset to coordinates
        // that may already be at the end of their type.
        YDrawer moved(drawer, {seed % 4 ? 0 : -7, seed % 4 ? 0 : 9});
        EXPECT_LT(ProcessorSeconds([&] { WildCaller(seed).CallAll(moved, op); }), 0.05 * kSanitizerSlowdown) << seed;

        // Puts the ground back inside the clip, so that any difference left lies outside it. This
        // works only while CopyRect keeps to the clip set above. None gets no repair, since it
        // must change no pixel at all.
        if (op != YColorOp::None) bitmap.CopyRect(ground.Bounds(), ground, {});
        ASSERT_TRUE(PixelsOf(bitmap) == PixelsOf(ground)) << seed;
    }
}

TEST(SoftwareDrawer, ARepeatedFrameAllocatesNothing) {
    YBitmap bitmap({40, 30});
    YDrawerToYBitmap drawer(bitmap);
    const auto frame = [&] {
        WildCaller caller(7);
        // Read after the caller is built, so its images and glyphs are not counted.
        const int before = allocations;
        for (int i = 0; i < 50; ++i) caller.CallAll(drawer, YColorOp::Alphablend);
        return allocations - before;
    };
    // The first frame lets buffers grow to what these calls need; the second makes the same calls
    // and must find them large enough.
    frame();
    EXPECT_EQ(frame(), 0);
}

}  // namespace
