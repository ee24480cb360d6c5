#include <gtest/gtest.h>

#include "ui/graphics/drawer_to_bitmap.h"
#include "ui/graphics/pictures.h"

namespace {

TEST(Blit, IsCutToClipAndSource) {
    YRect destination{-5, -5, 10, 10};
    YPoint from;
    ASSERT_FALSE(YClipBlit({0, 0, 99, 99}, destination, {8, 8}, from));
    EXPECT_EQ(std::pair(destination, from), std::pair(YRect{0, 0, 2, 2}, YPoint{5, 5}));

    YBitmap target({5, 1}, kYBlack);
    YDrawerToYBitmap(target).BitBlt({0, 0, 9, 9}, GreyBitmap({{10, 20}}), {-2, 0}, 0, YColorOp::Copy);
    EXPECT_EQ(LevelsOf(target, &YColor::r), (Levels{{0, 0, 10, 20, 0}}));
    EXPECT_EQ(target.Pixel({2, 0}).a, 255) << "a copy ignores the opacity";
}

TEST(Blit, TilesKeepTheirPhaseUnderTheClip) {
    YBitmap target({6, 3}, kYBlack);
    target.SetClip({1, 1, 5, 2});
    YDrawerToYBitmap(target).PatBlt({-1, 0, 4, 9}, GreyBitmap({{9, 1, 2, 3}, {9, 4, 5, 6}}), {1, 0, 7, 7}, 255,
                                    YColorOp::Copy);
    EXPECT_EQ(LevelsOf(target, &YColor::r), (Levels{{0, 0, 0, 0, 0, 0}, {0, 6, 4, 5, 6, 0}, {0, 3, 1, 2, 3, 0}}));
}

TEST(Sampler, LosesALevelInEachDirection) {
    EXPECT_EQ(YBitmap({2, 2}).SampleBilinear(1, 1), YColor::Grey(253, 253));
    EXPECT_EQ(YBitmap({1, 1}).SampleBilinear(0, 0), YColor::Grey(254, 254));
    const YBitmap ramp = GreyBitmap({{0, 255}, {0, 255}});
    EXPECT_EQ(ramp.SampleBilinear(0.5f, 0).r, 125);
    EXPECT_EQ(ramp.SampleBilinear(1.5f, -3), ramp.SampleBilinear(1, 0));
}

TEST(Stretch, GivesTheSamplersBitsAtEverySize) {
    std::minstd_rand random;
    const auto length = [&](int most) { return 1 + static_cast<int>(random() % most); };
    for (int run = 0; run < 600; ++run) {
        const YBitmap source = NoiseBitmap({length(9), length(9)}, run);
        const bool repeats_x = run % 3 == 1, repeats_y = run % 3 == 2;
        YBitmap target({length(23), length(23)});
        YDrawerToYBitmap drawer(target);
        const auto blit = repeats_x ? &YDrawer::StretchBltV : repeats_y ? &YDrawer::StretchBltH : &YDrawer::StretchBlt;
        (drawer.*blit)(target.Bounds(), source, source.Bounds(), 128, YColorOp::Copy);

        const auto position = [](bool repeats, int at, int from, int to) {
            return repeats ? float(at % from) : to > 1 ? float(at) * (float(from - 1) / float(to - 1)) : 0;
        };
        for (int y = 0; y < target.Height(); ++y) {
            for (int x = 0; x < target.Width(); ++x) {
                const YColor sample = source.SampleBilinear(position(repeats_x, x, source.Width(), target.Width()),
                                                            position(repeats_y, y, source.Height(), target.Height()));
                ASSERT_EQ(target.Pixel({x, y}), sample.Faded(128)) << run;
            }
        }
    }
}

TEST(Stretch, IsCutNotSqueezedByClipAndSource) {
    const YBitmap source = GreyBitmap({{12, 22, 32, 42, 52}});
    YBitmap target({7, 2}, kYBlack);
    YDrawerToYBitmap drawer(target);
    drawer.StretchBlt({-2, 0, 7, 0}, source, {0, 0, 9, 0}, 255, YColorOp::Copy);
    drawer.StretchBlt({0, 1, 6, 1}, source, {-3, 0, 3, 0}, 255, YColorOp::Copy);
    EXPECT_EQ(LevelsOf(target, &YColor::r), (Levels{{30, 40, 50, 0, 0, 0, 0}, {0, 0, 0, 10, 20, 30, 40}}));
}

TEST(SystemBitmap, ImagesLeaveNeitherBoxesNorSeams) {
    using Blit = void (YDrawer::*)(YRect, const YBitmap&, YRect, uint8_t, YColorOp);
    for (const Blit blit : {&YDrawer::PatBlt, &YDrawer::StretchBlt, &YDrawer::StretchBltH, &YDrawer::StretchBltV}) {
        YBitmap screen;
        screen.SetSizeWithSystemBitmap({11, 7});
        YDrawerToYBitmap drawer(screen);
        (drawer.*blit)(screen.Bounds(), YBitmap({3, 3}), {0, 0, 2, 2}, 255, YColorOp::Alphablend);
        (drawer.*blit)({1, 1, 6, 6}, YBitmap({3, 3}, kYTransparent), {0, 0, 2, 2}, 255, YColorOp::Alphablend);
        drawer.BitBlt({1, 1, 6, 6}, YBitmap({9, 9}, kYTransparent), {}, 255, YColorOp::Alphablend);
        EXPECT_EQ(LevelsOf(screen, &YColor::g), Levels(7, std::vector(11, 255)));
    }
}

}  // namespace
