#include <gtest/gtest.h>

#include <functional>

#include "ui/graphics/alpha_mask.h"
#include "ui/graphics/drawer_to_bitmap.h"
#include "ui/graphics/line_clip.h"
#include "ui/graphics/pictures.h"

namespace {

using Scene = std::function<void(YDrawer&, YColor, YColorOp)>;
constexpr int X = -1;  // not touched

// Copy leaves the coverage in the alpha channel.
Levels Coverage(YSize size, const Scene& scene) {
    YBitmap bitmap(size, kYBlack);
    YDrawerToYBitmap drawer(bitmap);
    scene(drawer, kYWhite, YColorOp::Copy);
    Levels rows = LevelsOf(bitmap, &YColor::a);
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) rows[y][x] = bitmap.Row(y)[x].r ? rows[y][x] : X;
    }
    return rows;
}

// How often each pixel is painted.
Levels Visits(YSize size, const Scene& scene) {
    YBitmap bitmap(size, kYBlack);
    YDrawerToYBitmap drawer(bitmap);
    scene(drawer, YColor::Grey(1), YColorOp::AddAndOverflow);
    return LevelsOf(bitmap, &YColor::r);
}

int Count(const Levels& rows, int level) {
    int count = 0;
    for (const auto& row : rows) count += static_cast<int>(std::ranges::count(row, level));
    return count;
}

Scene Line(YPoint from, YPoint to) {
    return [=](YDrawer& drawer, YColor color, YColorOp op) { drawer.Line(from, to, {color, op}); };
}
Scene LineF(YPointF from, YPointF to) {
    return [=](YDrawer& drawer, YColor color, YColorOp op) { drawer.LineF(from, to, {color, op}); };
}
Scene Polygon(std::vector<YPoint> points) {
    return [=](YDrawer& drawer, YColor color, YColorOp op) { drawer.FillPolygon(points, color, op, {}); };
}
template <typename Place>
Scene Round(void (YDrawer::*shape)(Place, int, YColor, YColorOp), std::type_identity_t<Place> place, int radius) {
    return [=](YDrawer& drawer, YColor color, YColorOp op) { (drawer.*shape)(place, radius, color, op); };
}
Scene Outline(YRect rect) {
    return [=](YDrawer& drawer, YColor color, YColorOp op) { drawer.Rectangle(rect, color, op); };
}

TEST(LineClip, CutsWithTheLeftEndFirstAndTruncates) {
    YPoint a{10, 5}, b{-10, 0};
    ASSERT_TRUE(YClipLine({0, 0, 20, 20}, a, b));
    EXPECT_EQ(std::pair(a, b), std::pair(YPoint{0, 2}, YPoint{10, 5}));

    a = {-5, 3}, b = {3, -5};
    EXPECT_FALSE(YClipLine({0, 0, 20, 20}, a, b)) << "passes outside the corner";
    a = {INT_MIN, INT_MIN}, b = {INT_MAX, INT_MAX};
    ASSERT_TRUE(YClipLine({4, 4, 4, 4}, a, b));
    EXPECT_EQ(std::pair(a, b), std::pair(YPoint{4, 4}, YPoint{4, 4}));

    YPointF c{0, 0}, d{9, 9};
    EXPECT_FALSE(YClipLineD({4, 4, 4, 8}, c, d));
    c = {161, 483}, d = {936, 996};  // touches a corner, where rounding could turn it round
    ASSERT_TRUE(YClipLineD({0, 2, 621, 483}, c, d));
    EXPECT_LE(c.x, d.x);
}

TEST(Lines, ShareTheCoverageBetweenTwoPixels) {
    const Levels flat = {{255, 191, 128, 64, X}, {X, 64, 127, 191, 255}};
    EXPECT_EQ(Coverage({5, 2}, Line({0, 0}, {4, 1})), flat);
    EXPECT_EQ(Coverage({5, 2}, Line({4, 1}, {0, 0})), flat);
    EXPECT_EQ(Coverage({2, 3}, Line({1, 0}, {0, 2})), (Levels{{X, 255}, {128, 127}, {255, X}}));
    EXPECT_EQ(Coverage({2, 2}, Line({0, 0}, {1, 1})), (Levels{{255, X}, {X, 255}}));
    EXPECT_EQ(Coverage({2, 1}, Line({1, 0}, {1, 0})), (Levels{{X, 255}}));
    EXPECT_EQ(Coverage({3, 2}, Line({0, 0}, {2, 1})), (Levels{{255, 128, X}, {X, 127, 255}}));
    EXPECT_EQ(Coverage({3, 2}, Line({0, 0}, {2, 0})), (Levels{{255, 255, 255}, {X, X, X}}));
    EXPECT_EQ(Coverage({2, 2}, Line({0, 1}, {0, 0})), (Levels{{255, X}, {255, X}}));
    EXPECT_EQ(Coverage({11, 6}, Line({-10, 0}, {10, 5})), Coverage({11, 6}, Line({0, 2}, {10, 5})));
}

TEST(Lines, BetweenPixelsSpreadEachSampleOverFour) {
    EXPECT_EQ(Coverage({4, 2}, LineF({0, 0.5}, {2, 0.5})), (Levels{{128, 128, 128, X}, {127, 127, 127, X}}));
    EXPECT_EQ(Coverage({2, 2}, LineF({0.5, 0.5}, {0.5, 0.5})), (Levels{{64, 64}, {63, 63}}));
    EXPECT_EQ(Coverage({4, 2}, LineF({0, 0}, {2.5, 0})), (Levels{{255, 255, 255, X}, {X, X, X, X}}));
    EXPECT_EQ(Coverage({12, 601}, LineF({10, 600}, {10.5, 0})), Coverage({12, 601}, LineF({10.5, 0}, {10, 600})));
    EXPECT_EQ(Coverage({12, 601}, LineF({10, 600}, {10.5, 0}))[0],
              (std::vector{X, X, X, X, X, X, X, X, X, X, 128, 127}));
    EXPECT_EQ(Coverage({6, 2}, LineF({0, 0}, {4, 0})), Coverage({6, 2}, Line({0, 0}, {4, 0})));
    EXPECT_EQ(Coverage({4, 5}, LineF({2, 0}, {2, 3})), Coverage({4, 5}, Line({2, 0}, {2, 3})));
    EXPECT_EQ(Visits({3, 1}, LineF({0, 0}, {2, 0})), (Levels{{0, 0, 0}})) << "a clip of one row";
    EXPECT_EQ(Count(Visits({9, 9}, LineF({1, 1}, {NAN, 5})), 0), 81);
}

TEST(Lines, JointsArePaintedTwiceAndRepeatedPointsNotAgain) {
    const YPoint points[] = {{0, 0}, {0, 0}, {2, 0}, {2, 1}};
    const Levels corner = {{0, 1, 1, 2}, {0, 0, 0, 1}};
    EXPECT_EQ(Visits({4, 2},
                     [&](YDrawer& drawer, YColor color, YColorOp op) {
                         drawer.PolyLine(points, {color, op}, {1, 0});
                     }),
              corner);
    EXPECT_EQ(Visits({4, 2},
                     [&](YDrawer& drawer, YColor color, YColorOp op) {
                         drawer.PolyLinePoint({0, 1}, {color, op});
                         drawer.PolyLineEnd();
                         for (const YPoint point : points) {
                             drawer.PolyLinePointF(YPointF::From(point + YPoint{1, 0}), {color, op});
                         }
                     }),
              corner);
}

TEST(Lines, AFlatCurveHasNoDarkDots) {
    std::vector<YPointF> curve;
    for (int i = 0; i < 7; ++i) curve.push_back({i + 1e-3 * (i % 3), 0});
    const Scene scene = [&](YDrawer& drawer, YColor color, YColorOp op) { drawer.PolyLineF(curve, {color, op}, {}); };
    EXPECT_EQ(Visits({7, 2}, scene)[0], (std::vector{1, 2, 2, 2, 2, 2, 1}));
}

TEST(Rectangles, AnOutlineStaysWithinItsRows) {
    EXPECT_EQ(Visits({3, 3}, Outline({0, 0, 2, 2})), (Levels{{1, 1, 1}, {1, 0, 1}, {1, 1, 1}}));
    EXPECT_EQ(Visits({3, 3}, Outline({0, 1, 2, 1})), (Levels{{0, 0, 0}, {2, 2, 2}, {0, 0, 0}}));
}

TEST(Rectangles, OnlyAnOpaqueFillArrivesUnchangedAndGradientsRunFromEdgeToEdge) {
    YBitmap bitmap({3, 3}, kYTransparent);
    YDrawerToYBitmap drawer(bitmap);
    drawer.FillRectangle({0, 0, 0, 0}, kYWhite, YColorOp::Alphablend);
    drawer.FillRectangle({1, 0, 1, 0}, kYWhite.WithAlpha(254), YColorOp::Alphablend);
    EXPECT_EQ(bitmap.Pixel({0, 0}), kYWhite);
    EXPECT_EQ(bitmap.Pixel({1, 0}), YColor::Grey(253, 0));

    drawer.FillRectangleGradient({-2, 0, 2, 1}, kYBlack, kYWhite, YGradientDirection::Horizontal, YColorOp::Copy);
    drawer.FillRectangleGradient({0, 1, 1, 2}, kYWhite, kYBlack, YGradientDirection::Vertical, YColorOp::Copy);
    EXPECT_EQ(LevelsOf(bitmap, &YColor::g), (Levels{{126, 190, 254}, {254, 254, 254}, {0, 0, 0}}));
}

TEST(Polygons, IncludeTheirOutlineAndPaintEachPixelOnce) {
    EXPECT_EQ(Count(Visits({20, 20}, Polygon({{0, 0}, {10, 0}, {10, 5}, {0, 5}})), 1), 66);
    const Levels star = Visits({20, 20}, Polygon({{10, 0}, {16, 11}, {2, 4}, {18, 4}, {4, 11}}));
    EXPECT_EQ(Count(star, 1), 75);
    EXPECT_EQ(Count(star, 0), 325);

    Levels triangle(10, std::vector(14, 0));
    const std::pair<int, int> spans[] = {{2, 2}, {3, 5}, {3, 8}, {3, 12}, {3, 10}, {4, 8}, {4, 7}, {4, 5}, {4, 4}};
    for (int y = 1; y < 10; ++y) std::fill(&triangle[y][spans[y - 1].first], &triangle[y][spans[y - 1].second + 1], 1);
    EXPECT_EQ(Visits({14, 10}, Polygon({{2, 1}, {12, 4}, {4, 9}})), triangle);
    EXPECT_EQ(Visits({14, 10}, Polygon({{4, 9}, {12, 4}, {2, 1}})), triangle);
    EXPECT_EQ(Visits({2, 3}, Polygon({{0, 0}, {1, 2}})), (Levels{{1, 0}, {0, 1}, {0, 1}}));

    Levels sliver(3, std::vector(16, 0));
    sliver[0][0] = sliver[2][15] = 1;
    std::fill_n(sliver[1].begin(), 8, 1);
    EXPECT_EQ(Visits({16, 3}, Polygon({{0, 0}, {15, 2}, {0, 1}})), sliver);
    EXPECT_EQ(Visits({3, 1}, Polygon({{0, 0}, {2, 0}})), (Levels{{0, 0, 0}}));
}

TEST(Polygons, FractionalVerticesAreTruncatedAfterTheOriginIsAdded) {
    const YPointF box[] = {{0.9, 0.2}, {5.9, 0.2}, {5.9, 3.99}, {0.9, 3.99}};
    const auto at = [&](YPoint origin) {
        return Visits({9, 5},
                      [&](YDrawer& drawer, YColor color, YColorOp op) { drawer.FillPolygonF(box, color, op, origin); });
    };
    EXPECT_EQ(at({}), Visits({9, 5}, Polygon({{0, 0}, {5, 0}, {5, 3}, {0, 3}})));
    EXPECT_EQ(at({-6, -2}), Visits({9, 5}, Polygon({{0, 0}, {0, 1}})));  // -0.1 becomes 0
}

TEST(Polygons, AGraphIsFilledToItsBaselineFromBothSides) {
    const YPointF curve[] = {{0, 0.9}, {1, 0}, {2, 2}, {3, 4}};
    EXPECT_EQ(Visits({5, 5},
                     [&](YDrawer& drawer, YColor color, YColorOp op) {
                         drawer.PaintHorizontalGraph(curve, 2, color, op, {1, 0});
                     }),
              (Levels{{0, 1, 1, 0, 0}, {0, 1, 1, 0, 0}, {0, 1, 1, 1, 1}, {0, 0, 0, 0, 1}, {0, 0, 0, 0, 1}}));
}

TEST(RoundShapes, OutlinesStraddleTheTrueCircle) {
    EXPECT_EQ(Coverage({6, 6}, Round(&YDrawer::Circle, {0, 0}, 5)), (Levels{{X, X, X, X, X, 255},
                                                                            {X, X, X, X, 26, 229},
                                                                            {X, X, X, X, 107, 148},
                                                                            {X, X, X, X, 255, 0},
                                                                            {X, 26, 107, 255, 0, X},
                                                                            {255, 229, 148, 0, X, X}}));
    EXPECT_EQ(
        Coverage({5, 5}, Round(&YDrawer::RoundRectangle, {-20, -30, 4, 4}, 4)),
        (Levels{
            {X, X, X, X, 255}, {X, X, X, 33, 222}, {X, X, X, 137, 118}, {X, 33, 137, 164, X}, {255, 222, 118, X, X}}));
    EXPECT_EQ(Coverage({3, 3}, Round(&YDrawer::Circle, {0, 0}, 2)), (Levels{{X, X, 255}, {X, 69, 186}, {255, 186, X}}));
    EXPECT_EQ(Coverage({4, 4}, Round(&YDrawer::Circle, {0, 0}, 3)),
              (Levels{{X, X, X, 255}, {X, X, 44, 211}, {X, 44, 195, 60}, {255, 211, 60, X}}));
    const Levels smallest = {{0, 255, 0}, {255, X, 255}, {0, 255, 0}};
    EXPECT_EQ(Coverage({3, 3}, Round(&YDrawer::Circle, {1, 1}, 1)), smallest);
    EXPECT_EQ(Coverage({3, 3}, Round(&YDrawer::RoundRectangle, {0, 0, 2, 2}, 1)), smallest);
    for (const int radius : {2, 5}) {
        EXPECT_EQ(Coverage({6, 6}, Round(&YDrawer::RoundRectangle, {-20, -30, radius, radius}, radius)),
                  Coverage({6, 6}, Round(&YDrawer::Circle, {0, 0}, radius)));
    }
    EXPECT_EQ(Coverage({10, 1}, Round(&YDrawer::RoundRectangle, {0, 0, 9, 9}, 100)),
              (Levels{{X, X, 118, 222, 255, 255, 222, 118, X, X}}));
}

TEST(RoundShapes, OutlinesWithoutARadiusMeetInTheirCorners) {
    EXPECT_EQ(Visits({1, 1}, Round(&YDrawer::Circle, {0, 0}, 0)), Levels{{4}});
    EXPECT_EQ(Visits({1, 1}, Round(&YDrawer::RoundRectangle, {0, 0, 0, 0}, 3)), Levels{{4}});
    EXPECT_EQ(Visits({3, 1}, Round(&YDrawer::RoundRectangle, {0, 0, 2, 0}, 3)), (Levels{{3, 2, 3}}));
    EXPECT_EQ(Visits({1, 3}, Round(&YDrawer::RoundRectangle, {0, 0, 0, 2}, 3)), (Levels{{3}, {2}, {3}}));
    EXPECT_EQ(Visits({3, 2}, Round(&YDrawer::RoundRectangle, {0, 0, 2, 1}, 9)), (Levels{{2, 1, 2}, {2, 1, 2}}));
}

TEST(RoundShapes, FillsAreSmoothAtTheRim) {
    EXPECT_EQ(Coverage({7, 4}, Round(&YDrawer::FillCircle, {3, 3}, 3)), (Levels{{X, 100, 213, 255, 213, 100, X},
                                                                                {100, 255, 255, 255, 255, 255, 100},
                                                                                {213, 255, 255, 255, 255, 255, 213},
                                                                                {255, 255, 255, 255, 255, 255, 255}}));
    EXPECT_EQ(Count(Visits({11, 11}, Round(&YDrawer::FillCircle, {5, 5}, 5)), 1), 101);
    EXPECT_EQ(Coverage({11, 11}, Round(&YDrawer::FillCircle, {5, 5}, 5))[1],
              (std::vector{X, 87, 255, 255, 255, 255, 255, 255, 255, 87, X}));
    EXPECT_EQ(Coverage({5, 3}, Round(&YDrawer::FillCircle, {2, 2}, 2)),
              (Levels{{X, 194, 255, 194, X}, {194, 255, 255, 255, 194}, {255, 255, 255, 255, 255}}));
    EXPECT_EQ(Coverage({3, 3}, Round(&YDrawer::FillCircle, {1, 1}, 1)),
              (Levels{{149, 255, 149}, {255, 255, 255}, {149, 255, 149}}));
    for (const int radius : {0, -3}) {
        EXPECT_EQ(Visits({1, 1}, Round(&YDrawer::FillCircle, {0, 0}, radius)), Levels{{0}});
    }

    EXPECT_EQ(Coverage({4, 4}, Round(&YDrawer::FillRoundRectangle, {0, 0, 12, 9}, 3)),
              (Levels{{X, 100, 213, 255}, {100, 255, 255, 255}, {213, 255, 255, 255}, {255, 255, 255, 255}}));
    EXPECT_EQ(Coverage({3, 3}, Round(&YDrawer::FillRoundRectangle, {0, 0, 2, 2}, 5)),
              (Levels{{149, 255, 149}, {255, 255, 255}, {149, 255, 149}}));
    EXPECT_EQ(Coverage({2, 2}, Round(&YDrawer::FillRoundRectangle, {0, 0, 20, 20}, 4))[1], (std::vector{0, 255}));
    EXPECT_EQ(Coverage({10, 6}, Round(&YDrawer::FillRoundRectangle, {0, 0, 9, 5}, 5)),
              Coverage({10, 6}, Round(&YDrawer::FillRoundRectangle, {0, 0, 9, 5}, 2)));
    EXPECT_EQ(Count(Coverage({7, 7}, Round(&YDrawer::FillRoundRectangle, {0, 0, 6, 6}, 1)), 255), 45);
    EXPECT_EQ(Coverage({2, 2}, Round(&YDrawer::FillRoundRectangle, {0, 0, 0, 9}, 5)), (Levels{{255, X}, {255, X}}));
    EXPECT_EQ(Count(Visits({9, 9}, Round(&YDrawer::FillRoundRectangle, {8, 0, 0, 8}, 2)), 0), 81) << "reversed";
}

TEST(RoundShapes, ADiscsRowsHaveTheirHalfWidths) {
    const Levels from_the_top = {{1, 1},          {1, 2, 2},          {2, 3, 3, 3},
                                 {2, 3, 4, 4, 4}, {2, 4, 4, 5, 5, 5}, {3, 5, 7, 8, 8, 9, 9, 10, 10, 10, 10}};
    for (const std::vector<int>& half_widths : from_the_top) {
        const int radius = half_widths.back();
        const Levels rows = Visits({21, 21}, Round(&YDrawer::FillCircle, {radius, radius}, radius));
        for (int y = 0; y <= 2 * radius; ++y) {
            EXPECT_EQ(Count({rows[y]}, 1), 2 * half_widths[std::min(y, 2 * radius - y)] + 1) << radius << ", row " << y;
        }
    }
}

TEST(RoundShapes, AreSymmetricAndRectanglesLookTheSameThroughAClip) {
    for (const auto shape : {&YDrawer::RoundRectangle, &YDrawer::FillRoundRectangle}) {
        for (int radius = 0; radius < 12; ++radius) {
            const Levels whole = Coverage({24, 19}, Round(shape, {0, 0, 23, 18}, radius));
            const Levels cut = Coverage({20, 15}, Round(shape, {-2, -1, 21, 17}, radius));
            for (int y = 0; y < 15; ++y) {
                for (int x = 0; x < 20; ++x) {
                    ASSERT_EQ(cut[y][x], whole[y + 1][x + 2]) << radius;
                    ASSERT_EQ(whole[y][x], whole[18 - y][x]) << radius;
                    ASSERT_EQ(whole[y][x], whole[y][23 - x]) << radius;
                }
            }
        }
    }
}

TEST(RoundShapes, NoPixelIsPaintedTwice) {
    for (int radius = 1; radius < 40; ++radius) {
        for (const Scene& scene :
             {Round(&YDrawer::Circle, {40, 40}, radius), Round(&YDrawer::FillCircle, {40, 40}, radius),
              Round(&YDrawer::RoundRectangle, {1, 1, 80, 61}, radius),
              Round(&YDrawer::FillRoundRectangle, {1, 1, 80, 61}, radius)}) {
            const Levels visits = Visits({82, 82}, scene);
            ASSERT_EQ(Count(visits, 0) + Count(visits, 1), 82 * 82) << radius;
        }
    }
}

TEST(Masks, SpansLeaveTheGapsUntouched) {
    YAlphaMask mask({4, 2});
    std::ranges::copy(std::array<uint8_t, 8>{1, 1, 1, 1, 9, 7, 0, 5}, mask.EditCoverage().begin());
    const Scene scene = [&](YDrawer& drawer, YColor color, YColorOp op) {
        drawer.AlphaMask({-1, -1, 9, 9}, mask, {0, 0}, color, op);
    };
    EXPECT_EQ(Coverage({4, 1}, scene), (Levels{{7, 0, 5, X}}));
    mask.BuildSpans();
    EXPECT_EQ(Coverage({4, 1}, scene), (Levels{{7, X, 5, X}}));
}

}  // namespace
