/*
 * Pins what the threshold kernels do at the edges: NaN, signed zeros, infinities, the smallest
 * integer and values equal to the level. Most tests send a short array through a kernel by way of
 * Through and compare the outcome, often bit for bit, since == can neither tell the zeros apart
 * nor match a NaN. The real-valued rules come first, then the checked entry points at each
 * processor level, then complex numbers, whose magnitude is limited while their phase is kept.
 */
#include "base/primitives/extra/vector/threshold.h"

#include "base/primitives/extra/kernel_test.h"
#include "base/primitives/extra/vector/threshold_complex.h"

namespace {

using testing::ElementsAre;

TEST(Threshold, WhatEachRuleMakesOfNaNZerosAndInfinities) {
    const std::vector<float> x{kNaN, -kInf, -2, -0.5f, -0.0f, 0, 1, 2, kInf};
    // The pack v stands for source, destination and length, so a lambda can put its own arguments
    // before or after them as the kernel requires.
    const auto expect = [&](auto kernel, const std::vector<float>& expected) {
        ExpectSameBits(Through<float>(x, kernel), expected);
    };
    // NaN becomes the level in both modes, and -0.0 turns into +0.0 although neither is beyond the
    // level.
    expect([](auto... v) { YSignal_Threshold_Kernel(0.0f, v..., 2); }, {0, 0, 0, 0, 0, 0, 1, 2, kInf});
    expect([](auto... v) { YSignal_Threshold_Kernel(0.0f, v..., 1); }, {0, -kInf, -2, -0.5f, 0, 0, 0, 0, 0});
    expect([](auto... v) { YSignal_ThresholdBelowValue_Kernel(v..., 1.0f, 7.0f); }, {7, 7, 7, 7, 7, 7, 1, 2, kInf});
    // Here NaN stays, unlike in the call above that replaces low values. A value equal to the
    // limit, 1, stays in both.
    expect([](auto... v) { YSignal_ThresholdAboveValue_Kernel(v..., 1.0f, 7.0f); },
           {kNaN, -kInf, -2, -0.5f, -0.0f, 0, 1, 7, 7});
    expect([](auto... v) { YSignal_ThresholdBelowAboveValue_Kernel(v..., -0.5f, 5.0f, 1.0f, 7.0f); },
           {5, 5, 5, -0.5f, -0.0f, 0, 1, 7, 7});
    // With the limits crossed, 0 is both below 1 and above -1. It becomes 5, so the lower rule
    // wins; only 1 and more reach the upper one.
    expect([](auto... v) { YSignal_ThresholdBelowAboveValue_Kernel(v..., 1.0f, 5.0f, -1.0f, 7.0f); },
           {5, 5, 5, 5, 5, 5, 7, 7, 7});
    expect([](auto... v) { YSignal_ThresholdMagnitudeAbove_Kernel(v..., 1.0f); },
           {1, -1, -1, -0.5f, -0.0f, 0, 1, 1, 1});
    // A level of zero yields +0.0 for negative input too, so the sign is not carried over.
    expect([](auto... v) { YSignal_ThresholdMagnitudeAbove_Kernel(v..., 0.0f); }, std::vector<float>(9));
    // Zeros are lifted according to their sign bit: -0.0 becomes -1 and 0 becomes 1. NaN becomes
    // the positive level.
    expect([](auto... v) { YSignal_ThresholdMagnitudeBelow_Kernel(v..., 1.0f); },
           {1, -kInf, -2, -1, -1, 1, 1, 2, kInf});
}

TEST(Threshold, IntegersKeepTheirSignAtBothEnds) {
    const std::vector<int32_t> x{INT32_MIN, -3, 0, 3, INT32_MAX};
    // INT32_MIN has no positive counterpart in 32 bits, yet it must count as large and remain.
    // Zero has no sign to keep and becomes +5.
    EXPECT_THAT(Through<int32_t>(x, [](auto... v) { YSignal_ThresholdMagnitudeBelow_Kernel(v..., 5); }),
                ElementsAre(INT32_MIN, -5, 5, 5, INT32_MAX));
    EXPECT_THAT(Through<int32_t>(x, [](auto... v) { YSignal_ThresholdMagnitudeAbove_Kernel(v..., 5); }),
                ElementsAre(-5, -3, 0, 3, 5));
    // For integers the argument 2 caps from above, whereas in the float call it lifts from below.
    EXPECT_THAT(Through<int32_t>(x, [](auto... v) { YSignal_Threshold_Kernel(0, v..., 2); }),
                ElementsAre(INT32_MIN, -3, 0, 0, 0));
}

// The array is indexed by processor level, so YSignal_ProcessorLevel must not exceed 4.
template <typename T>
void ExpectTwoModes(const std::array<int32_t (*)(T*, int32_t, T, int32_t), 5>& levels) {
    constexpr T kMissing = std::numeric_limits<T>::quiet_NaN();
    for (int level = 0; level <= YSignal_ProcessorLevel; ++level) {
        std::vector<T> x{-1, 2, kMissing};
        // The order of the checks shows in the codes: a null pointer is reported even when the
        // length is 0, and a zero length even when the mode, 1, is unknown.
        EXPECT_EQ(levels[level](nullptr, 0, 0, 1), -8);
        EXPECT_EQ(levels[level](x.data(), 0, 0, 1), -6);
        EXPECT_EQ(levels[level](x.data(), 3, 0, 1), -5);
        EXPECT_EQ(levels[level](x.data(), 3, T(0.5), kYSignalAbove), 0);
        EXPECT_EQ(levels[level](x.data(), 3, T(-0.5), kYSignalBelow), 0);
        // The first call caps 2 to 0.5, the second lifts -1 to -0.5. NaN survives both at level 0
        // only; above that the first call already turns it into 0.5.
        ExpectSameBits(x, {T(-0.5), T(0.5), level ? T(0.5) : kMissing});
    }
}

TEST(Threshold, TheEntriesKnowTwoModesAndKeepNaNAtTheBaseline) {
    ExpectTwoModes<float>(LEVELS_OF(YSignal_ThresholdInPlace_F32));
    ExpectTwoModes<double>(LEVELS_OF(YSignal_ThresholdInPlace_F64));
}

template <typename T>
std::vector<YComplexOf<T>> Rescaled(const std::vector<YComplexOf<T>>& x, T level, int32_t above) {
    return Through<YComplexOf<T>>(x, [=](auto... v) { YSignal_ThresholdMagnitude_Kernel(level, v..., above); });
}

TEST(ComplexThreshold, IntegersAreRoundedToTheAllowedSide) {
    using V = std::vector<YCI16>;
    // {3, 4} has magnitude 5, and scaling by 3 / 5 gives {1.8, 2.4}. Parts are cut toward zero so
    // that the result does not exceed the level.
    EXPECT_EQ(Rescaled<int16_t>({{3, 4}, {-3, -4}, {0, 3}, {0, 49}}, 3, 1), (V{{1, 2}, {-1, -2}, {0, 3}, {0, 3}}));
    // Lifting rounds away from zero instead: {1, 1} would need 3.54 in each part and gets 4. Zero
    // has no phase and lands on the positive real axis.
    EXPECT_EQ(Rescaled<int16_t>({{1, 1}, {0, 0}, {3, 4}}, 5, 0), (V{{4, 4}, {5, 0}, {3, 4}}));
    // A level of -32768 acts by its magnitude, held to 32767, the largest an int16_t can store.
    EXPECT_EQ(Rescaled<int16_t>({{1, 0}, {-32768, -32768}}, -32768, 0), (V{{32767, 0}, {-32768, -32768}}));
    EXPECT_EQ(Rescaled<double>({{3, 4}, {0, 0}, {30, 0}}, 10, 0), (std::vector<YCF64>{{6, 8}, {10, 0}, {30, 0}}));
}

TEST(ComplexThreshold, SinglePrecisionLandsOnTheLevelAndKeepsThePhase) {
    auto x = RandomElements<YCF32>(103, 1);
    x[5] = {0, 0};
    // The square of 1e-20 is 1e-40, below the smallest normal float, so a magnitude computed
    // carelessly in single precision would lose its digits.
    x[9] = {1e-20f, 0};
    for (const int32_t above : {0, 1}) {
        const auto y = Rescaled(x, 1.5f, above);
        for (size_t i = 0; i < x.size(); ++i) {
            const long double size = Distance(ToExact(x[i]), {});
            const long double wanted = above ? std::min(size, 1.5L) : std::max(size, 1.5L);
            // Zero is treated apart, because wanted / size would divide by it.
            EXPECT_LT(Distance(ToExact(y[i]), size ? wanted / size * ToExact(x[i]) : Exact{wanted, 0}), 2e-6) << i;
        }
        // Levels that are zero, negative, NaN or infinite leave the data as it is in both
        // directions.
        for (const float level : {0.0f, -1.0f, kNaN, kInf}) EXPECT_EQ(Rescaled(x, level, above), x);
    }
}

TEST(ComplexThreshold, SinglePrecisionTouchesOnlyTheGroupOfFourThatHoldsALargeElement) {
    for (const int first : {0, 1}) {  // from a 16-byte boundary; the element before the next one goes alone
        bool neighbours_moved = false;
        // At a single level the neighbours might happen to come out unchanged, so many are tried
        // and one visible change is enough.
        for (float level = 4; level < 8; level += 0.1f) {
            auto x = RandomElements<YCF32>(14, 1);
            // The index counts from the start of the call, so the large element is number 6 in
            // both rounds. Its group is 4 to 7 when the first element is aligned and 5 to 8 when
            // one goes ahead alone.
            x[first + 6] = {30, 40};
            auto y = x;
            YSignal_ThresholdMagnitude_Kernel(level, &y[first], &y[first], 13, 1);
            for (int i = 0; i < 13; ++i) {
                const bool moved = x[first + i] != y[first + i], in_group = i >= 4 + first && i < 8 + first;
                EXPECT_TRUE(in_group || !moved) << i;
                neighbours_moved |= moved && i != 6;
            }
        }
        EXPECT_TRUE(neighbours_moved);
    }
}

TEST(ComplexThreshold, OnlyTheUpperValueReplacesNaN) {
    // The magnitudes are about 4.24, exactly 5, about 5.83 and NaN. The one equal to the limit
    // stays under both rules.
    const std::vector<YCF32> x{{3, 3}, {3, 4}, {3, 5}, {kNaN, 0}};
    constexpr YCF32 kValue{7, 8};
    ExpectSameBits(
        Through<YCF32>(x, [=](auto... v) { YSignal_ThresholdMagnitudeBelowValue_Kernel(v..., 5.0f, kValue); }),
        {kValue, x[1], x[2], x[3]});
    ExpectSameBits(
        Through<YCF32>(x, [=](auto... v) { YSignal_ThresholdMagnitudeAboveValue_Kernel(v..., 5.0f, kValue); }),
        {x[0], x[1], kValue, kValue});
}

}  // namespace
