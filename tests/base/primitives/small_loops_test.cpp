/*
 * Checks several small helpers on values that can be worked out by hand, with the edge cases of
 * each: zero time, input beyond full scale, a null counter, output onto an input and a vector
 * without length.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <vector>

#include "base/primitives/counter_guard.h"
#include "base/primitives/mix_tables.h"
#include "base/primitives/one_pole.h"
#include "base/primitives/soft_clipper.h"
#include "base/primitives/vector/unit_vectors.h"

namespace {

TEST(OnePole, CoefficientOfATime) {
    EXPECT_EQ(YOnePoleCoefficient(0), 0);
    EXPECT_DOUBLE_EQ(YOnePoleCoefficient(1), 1 / std::numbers::e);
    EXPECT_DOUBLE_EQ(YOnePoleCoefficient(-2), std::exp(0.5));
}

TEST(SoftClipper, IsSmoothAtTheKneeAndEndsAtOne) {
    YSoftClipper clipper(0);
    EXPECT_DOUBLE_EQ(clipper.Gain(), std::numbers::pi / 2);
    EXPECT_DOUBLE_EQ(clipper.Clip(0.5), std::numbers::sqrt2 / 2);
    clipper.SetKnee(0.6);
    constexpr double kStep = 1e-6;
    // The rise across the knee must match the gain on both sides; a jump or a kink there would
    // exceed the tolerance.
    EXPECT_NEAR(clipper.Clip(0.6 + kStep) - clipper.Clip(0.6 - kStep), 2 * kStep * clipper.Gain(), 1e-11);
    EXPECT_NEAR(clipper.Clip(-1 + kStep), -1, 1e-11);
    EXPECT_EQ(clipper.Clip(-3), -1);
    clipper.SetKnee(1);
    EXPECT_EQ(clipper.Clip(-0.9), -0.9);
}

TEST(CounterGuard, LowersTheCounterAtTheEndOfTheScope) {
    int32_t running = 1;
    {
        YCounterGuard guard(&running), idle(nullptr);
        EXPECT_EQ(running, 1);
    }
    EXPECT_EQ(running, 0);
}

TEST(MixTables, IntoAThirdOrInPlace) {
    std::vector<float> x(8193), y(8193), mix(8193, 7);
    for (int i = 0; i < 8193; ++i) {
        x[i] = static_cast<float>(i);
        y[i] = 1 / (x[i] + 1);
    }
    YMixTables8192(mix.data(), x.data(), 0.5f, y.data(), -3);
    for (int i = 0; i < 8192; ++i) ASSERT_EQ(mix[i], x[i] * 0.5f + y[i] * -3);
    // The element after the 8192 keeps its 7, so nothing is written past the end.
    EXPECT_EQ(mix[8192], 7);
    YMixTables8192(x.data(), x.data(), 0.5f, y.data(), -3);
    // The last element is left out because x holds 8192 there and mix holds 7.
    EXPECT_TRUE(std::equal(x.begin(), x.end() - 1, mix.begin()));
}

TEST(UnitVectors, HaveLengthOneOrStayZero) {
    double pairs[] = {3, 4, 0, 0, 0, -2};
    YNormalizeVectors2D(pairs, pairs, 3);
    // (3, 4) has length 5 and becomes (0.6, 0.8); the zero pair must not turn into NaN through a
    // division by zero.
    const double expected[] = {0.6, 0.8, 0, 0, 0, -1};
    for (int i = 0; i < 6; ++i) EXPECT_DOUBLE_EQ(pairs[i], expected[i]);
    YNormalizeVectors2D(nullptr, nullptr, 0);
}

}  // namespace
