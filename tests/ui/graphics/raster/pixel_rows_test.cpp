#include "ui/graphics/raster/pixel_rows.h"

#include <gtest/gtest.h>

#include <cmath>

#include "base/streams/failure.h"
#include "ui/graphics/pictures.h"

namespace {

// The operations written out plainly: the colour x laid onto the pixel d at the alpha a.
YColor Expected(YColorOp op, YColor d, YColor x, int a) {
    using enum YColorOp;
    const auto mix = [a](int from, int to) { return (to * a + from * (255 - a)) >> 8; };
    const auto clamp = [](int v) { return std::clamp(v, 0, 255); };
    if (op == Copy || (op == Overlay && d.a == 0)) return x.WithAlpha(a);
    if (op == Overlay) d.a = std::min(255, d.a + a);
    const int b = std::max({x.b, x.g, x.r}), v = std::max({d.b, d.g, d.r});
    const int lighter = std::min(255, v + (((b + 1) * a) >> 8)), darker = std::max(0, v - (((256 - b) * a) >> 8));
    YColor tinted;
    tinted.SetHSV({x.GetHSV().hue, uint8_t(((x.GetHSV().saturation + 1) * d.GetHSV().saturation) >> 8), uint8_t(v)});

    for (const auto channel : {&YColor::b, &YColor::g, &YColor::r}) {
        const int D = d.*channel, X = x.*channel, t = ((X + 1) * a) >> 8, u = ((256 - X) * a) >> 8;
        int result = mix(D, X);
        if (op == Modulate) result = mix(D, ((D + 1) * X) >> 8);
        if (op == Color) result = mix(D, tinted.*channel);
        if (op == Invert) result = mix(D, 255 - D);
        if (op == Add) result = std::min(255, D + t);
        if (op == Subtract) result = std::max(0, D - t);
        if (op == Lighten) result = v > 0 ? D * lighter / v : lighter;
        if (op == Darken) result = v > 0 ? D * darker / v : 0;
        if (op == Difference) result = mix(D, std::max(0, X - D));
        if (op == IncContrast) result = mix(D, clamp(127 + ((4335 - 16 * X) * (D - 127)) / 255));
        if (op == DecContrast) result = mix(D, clamp(127 + ((D - 127) * X) / 255));
        if (op == LightenByContrast) result = t < 255 ? std::min(255, D * 255 / (255 - t)) : 255;
        if (op == DarkenByContrast) result = u < 255 ? clamp((D - u) * 255 / (255 - u)) : 0;
        if (op == AddAndOverflow) result = (D + X) % 256;
        d.*channel = static_cast<uint8_t>(result);
    }
    return d;
}

// With many channels at their ends.
class Colors {
public:
    uint8_t Level() { return random_() % 3 ? uint8_t(random_() >> 8) : random_() % 2 ? 255 : 0; }
    YColor Next() { return {Level(), Level(), Level(), Level()}; }
    std::vector<YColor> Row(int count) {
        std::vector<YColor> row(count);
        for (YColor& pixel : row) pixel = Next();
        return row;
    }

private:
    std::minstd_rand random_;
};

TEST(PixelRows, AllOperationsFollowTheirFormulasAtEveryAlphaAndRowLength) {
    Colors colors;
    for (int number = 1; number < kYColorOpCount; ++number) {
        const auto op = static_cast<YColorOp>(number);
        const YPixelRows& rows = *YGetPixelRows(op);
        for (int run = 0; run < 256 * 20; ++run) {
            const int alpha = run % 256, count = run / 256;
            const std::vector<YColor> ground = colors.Row(count + 1), source = colors.Row(count);
            const YColor color = colors.Next().WithAlpha(alpha);
            std::vector<uint8_t> coverage(count);
            for (uint8_t& level : coverage) level = colors.Level();

            std::vector<YColor> single = ground, solid = ground, masked = ground, blitted = ground;
            rows.solid(solid.data(), count, color);
            rows.masked(masked.data(), count, color, coverage.data());
            rows.source(blitted.data(), count, source.data(), alpha);
            for (int i = 0; i < count; ++i) {
                rows.pixel(single[i], color, coverage[i]);
                ASSERT_EQ(solid[i], Expected(op, ground[i], color, alpha)) << number;
                ASSERT_EQ(masked[i], Expected(op, ground[i], color, ((alpha + 1) * coverage[i]) >> 8)) << number;
                ASSERT_EQ(single[i], masked[i]) << number;
                ASSERT_EQ(blitted[i], Expected(op, ground[i], source[i], ((source[i].a + 1) * alpha) >> 8)) << number;
            }
            for (const auto* row : {&solid, &masked, &blitted}) ASSERT_EQ(row->back(), ground.back()) << number;
        }
    }
}

TEST(PixelRows, ExactBlendingRoundsToTheNearestLevel) {
    Colors colors;
    for (int run = 0; run < 256 * 20; ++run) {
        const int opacity = run % 256, count = run / 256;
        const std::vector<YColor> ground = colors.Row(count), source = colors.Row(count);
        std::vector<YColor> blended = ground;
        YBlendRowExactly(blended.data(), count, source.data(), opacity);
        for (int i = 0; i < count; ++i) {
            const int a = ((source[i].a + 1) * opacity) >> 8;
            const auto mix = [&](int d, int s) { return uint8_t(std::lround((s * a + d * (255 - a)) / 255.0)); };
            const YColor d = ground[i], s = source[i];
            ASSERT_EQ(blended[i], (YColor{mix(d.b, s.b), mix(d.g, s.g), mix(d.r, s.r), d.a}));
        }
    }
}

TEST(PixelRows, NoneAndUnknownNumbersHaveNoRows) {
    for (const int number : {0, -1, kYColorOpCount}) EXPECT_EQ(YGetPixelRows(static_cast<YColorOp>(number)), nullptr);
}

TEST(ColorOp, SkinsNameOperationsAndFillsInAnyCase) {
    EXPECT_EQ(YParseColorOp("MODULATE"), YColorOp::Modulate);
    EXPECT_EQ(YParseColorOp("addandoverflow"), YColorOp::AddAndOverflow);
    EXPECT_EQ(FailureOf([] { YParseColorOp({}); }), "Invalid YColorOp identifier to parse ().");
    EXPECT_EQ(YParseBitmapFill("pattern"), YBitmapFill::Pattern);
    EXPECT_EQ(YParseBitmapFill({}), YBitmapFill::Stretch);
    EXPECT_EQ(FailureOf([] { YParseBitmapFill("Tile"); }), "Invalid YBitmapFill identifier to parse (Tile).");
}

}  // namespace
