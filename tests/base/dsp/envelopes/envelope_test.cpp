#include "base/dsp/envelopes/envelope.h"

#include <gtest/gtest.h>

#include <cmath>

#include "base/core/exception.h"
#include "base/dsp/envelopes/envelope_computer.h"

namespace {

using Type = YEnvelope::SegmentType;

YEnvelope Line(Type type, double c, double cx = 0) {
    YEnvelope envelope(0, 2, 0, 10);
    envelope.points = {{.x = 0, .y = 1, .cx = cx, .c = c, .type = type}, {.x = 2, .y = 5}};
    return envelope;
}

TEST(Envelope, EverySegmentTypeHasItsShape) {
    const struct {
        Type type;
        double c, cx, x, value;
    } cases[] = {
        {Type::Quadratic, 0, 0, 0.5, 2},
        {Type::Quadratic, 1, 0, 1, 2},
        {Type::FourthOrder, 1, 0, 1, 1.25},
        {Type::FourthOrder, -1, 0, 1, 4.75},
        {Type::Exponential, 0, 0, 1, 3},
        {Type::Exponential, 0.5, 0, 2, 5},
        {Type::Bezier, 0, 0, 1, 3},
        {Type::Bezier, 1, 0, 1, 4},
        {Type::Bezier, -1, 1, 1, 1 + 4 * std::pow(1 - std::sqrt(0.5), 2)},
        {Type::Double, 1, 0, 1, 3},
        {Type::Double, 1, 0, 0.5, 1 + 2 / 16.0},
        {Type::Stairs, 0.25, 0, 1.1, 3},
        {Type::Stairs, 0.1, 0, 1.9, 1},
        {Type::Pulses, 0.125, 0, 0.1, 5},
        {Type::Pulses, -0.125, 0, 0.1, 1},
        {Type::Saw, 0.25, 0, 0.75, 3},
        {Type::Triangles, 0, 0, 1, 3},
        {Type::Triangles, 0.25, 0, 2 / 7.0, 5},
        {Type::Sines, 0, 0, 1, 3},
        {Type::SmoothPoints, 0, 0, 1, 3},
    };
    for (const auto& c : cases) {
        EXPECT_NEAR(Line(c.type, c.c, c.cx).GetValueAt(c.x), c.value, 1e-9)
            << "type " << static_cast<int>(c.type) << ", curvature " << c.c << " at " << c.x;
    }
}

TEST(Envelope, HoldsItsEndsAndStandsWithoutPoints) {
    EXPECT_EQ(YEnvelope(0, 1, 2, 4).GetValueAt(0.3), 3);
    const auto line = Line(Type::FourthOrder, 0);
    EXPECT_EQ(line.GetValueAt(-100), 1);
    EXPECT_EQ(line.GetValueAt(1e300), 5);
    YEnvelope broken = line;
    broken.points[0].type = static_cast<Type>(99);
    EXPECT_THROW(broken.GetValueAt(0), YException);
}

TEST(Envelope, SmoothedCornersJoinWithoutAJump) {
    for (const bool faster : {false, true}) {
        YEnvelope envelope(0, 2, 0, 1);
        envelope.points = {{}, {.x = 1, .y = 1, .SmoothX1 = 0.8, .faster_smoothing = faster}, {.x = 2}};
        YEnvelopeComputer computer;
        computer.Build(envelope);
        std::vector<double> block(2001);
        computer.ComputeBlock(block.data(), 0, 0.001, 2001);
        EXPECT_LT(block[1000], 0.9);
        for (int i = 1; i <= 2000; ++i) {
            ASSERT_NEAR(block[i], block[i - 1], 0.0011);
            ASSERT_NEAR(block[i], computer.GetValue(i * 0.001), 1e-9);
        }
        EXPECT_EQ(computer.ZeroFrom(), 2);
    }
}

// Shapes that jump or end upright have no slope that a smooth curve could take over.
TEST(Envelope, ASmoothCurveBesideJumpsAndBendsStaysInSight) {
    const auto way_out = [](Type type, double c) {  // of the graph, from 0 to 1
        YEnvelope envelope;
        envelope.points = {{.c = c, .type = type},
                           {.x = 0.4, .y = 1, .type = Type::SmoothSegments},
                           {.x = 0.6, .c = c, .type = type},
                           {.x = 1, .y = 1}};
        double farthest = 0;
        for (double x = 0.4; x < 0.6; x += 0.01) {
            farthest = std::max(farthest, std::fabs(envelope.GetValueAt(x) - 0.5) - 0.5);
        }
        return farthest;
    };
    for (const Type type : {Type::Stairs, Type::Pulses, Type::Saw}) {
        EXPECT_LE(way_out(type, 0.25), 0.5) << static_cast<int>(type);
    }
    for (double c = -1; c <= 1; c += 0.02) EXPECT_LE(way_out(Type::Exponential, c), 0.02) << c;
}

TEST(Envelope, ASmoothCurveTakesOverTheSlopeOfASteepLine) {
    YEnvelope envelope;
    envelope.points = {{}, {.x = 0.05, .y = 1, .type = Type::SmoothSegments}, {.x = 1}};
    EXPECT_NEAR(envelope.GetValueAt(0.4), 3.48506, 1e-5);
}

TEST(Envelope, TellsTheEditorHowASegmentIsCurved) {
    const struct {
        Type type;
        double c, cx;
        std::string text;
    } cases[] = {
        {Type::FourthOrder, -0.5, 0, "-50%"}, {Type::Double, 0.005, 0, "1%"},  {Type::Bezier, -1, 0.25, "25% x -100%"},
        {Type::SmoothPoints, 0.5, 0, ""},     {Type::Saw, 0.5, 0, "16 teeth"}, {Type::Stairs, 0.1, 0, "1 stair"},
        {Type::Sines, 1, 0, "64 waves"},      {Type::Pulses, 0, 0, "1 pulse"},
    };
    for (const auto& [type, c, cx, text] : cases) {
        EXPECT_EQ((YEnvelope::Point{.cx = cx, .c = c, .type = type}.GetCurvatureText().UTF8()), text);
    }
}

TEST(Envelope, DeletesWhatIsSelectedButNotItsEnds) {
    YEnvelope envelope;
    envelope.AddBoundaryPoints(0, 1);
    envelope.points.insert(envelope.points.begin() + 1, 3, {.x = 0.5, .y = 0.5});
    envelope.RemoveDuplicatePoints();
    ASSERT_EQ(envelope.points.size(), 3u);
    for (auto& point : envelope.points) point.flags |= YEnvelope::Point::kSelected;
    EXPECT_EQ(envelope.CountSelectedPoints(), 3);
    envelope.DeleteSelectedPoints();
    ASSERT_EQ(envelope.points.size(), 2u);
    EXPECT_EQ(envelope.points[1].x, 1);
}

TEST(Envelope, ComesBackFromItsElementAndBringsDamagedOnesIntoOrder) {
    YEnvelope envelope(0, 2, 0, 10), loaded(0, 2, 0, 10);
    envelope.AddBoundaryPoints(1, 5);
    envelope.points.insert(envelope.points.begin() + 1,
                           {.x = 1, .y = 3, .flags = 0, .c = 0.3, .SmoothX1 = 0.2, .SmoothX2 = 0.4, .type = Type::Saw});
    envelope.Normalize();
    YXMLItem item("curve");
    envelope.Store({true, &item});
    loaded.Store({false, &item});
    ASSERT_EQ(loaded.points.size(), 3u);
    EXPECT_EQ(loaded.points[1].x, 1);
    EXPECT_EQ(loaded.points[1].SmoothX2, 0.4);
    for (double x = 0; x < 2; x += 0.1) EXPECT_EQ(loaded.GetValueAt(x), envelope.GetValueAt(x));

    YXMLItem damaged("curve");
    for (const double x : {1.5, 0.5, 0.5, 1e300}) damaged.AddSubItem("Point")->SetAttributeDouble("x", x);
    loaded.Store({false, &damaged});
    for (size_t i = 1; i < loaded.points.size(); ++i) EXPECT_GT(loaded.points[i].x, loaded.points[i - 1].x);
    EXPECT_LE(loaded.points.back().x, 2);
}

TEST(Envelope, SortingKeepsAPinnedStartAheadOfWhatLandsOnIt) {
    constexpr uint8_t kPinned = YEnvelope::Point::kFixedX | YEnvelope::Point::kFixedY;
    YEnvelope envelope;
    envelope.points = {{.x = 1, .y = 0.3}, {.x = 0, .y = 0.2}, {.x = 0, .y = 0.1, .flags = kPinned}};
    int indices[] = {0, 1, 2};
    envelope.SortPoints(indices);
    for (int i = 0; i < 3; ++i) {
        EXPECT_DOUBLE_EQ(envelope.points[i].y, 0.1 * (i + 1));
        EXPECT_EQ(indices[i], 2 - i);
    }
}

}  // namespace
