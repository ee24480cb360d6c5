/*
 * Checks the kernels for extremes and dot products against plain reference computations, over
 * lengths from 1 to 39 and many placements in memory. Random input covers the ordinary cases, with
 * tolerances chosen for each result type. Separate tests pin down what a simple reference does not
 * show: which of two equal zeros is reported, in which order partial sums are added, and how
 * scaled results round and saturate.
 */
#include "primitives/extra/float_control.h"
#include "primitives/extra/kernel_test.h"
#include "primitives/extra/vector/dot_product.h"
#include "primitives/extra/vector/extremes.h"

namespace {

template <typename T>
void ExpectExtremes() {
    for (int count = 1; count < 40; ++count) {
        const auto values = RandomElements<T>(count, count);
        const auto lowest = std::ranges::min_element(values), highest = std::ranges::max_element(values);
        // The second argument runs through 0 to 15 as the lengths grow, so length and placement
        // vary together.
        GuardedVector<T> x(values, count % 16);
        T min, max, alone;
        YSignal_MinMax_Kernel(x.data(), count, &min, &max);
        YSignal_Min_Kernel(x.data(), count, &alone);
        EXPECT_EQ(std::tuple(min, max, alone), std::tuple(*lowest, *highest, *lowest));
        if constexpr (std::is_same_v<T, double>) {
            int32_t index;
            YSignal_MaxIndex_Kernel(x.data(), count, &max, &index);
            // The reference returns the first of several equal maxima.
            EXPECT_EQ(index, highest - values.begin());
        }
    }
}

TEST(Extremes, AreFoundAtAnyLengthAndAddress) {
    ExpectExtremes<uint8_t>();
    ExpectExtremes<int16_t>();
    ExpectExtremes<int32_t>();
    ExpectExtremes<double>();
}

TEST(Extremes, TheIndexIsThatOfTheSameBitsAndASearchEnds) {
    alignas(16) const double zeros[] = {2, -0.0, 0.0};
    double min;
    int32_t index;
    YSignal_MinIndex_Kernel(zeros, 3, &min, &index);
    // Both zeros compare equal, so a search by value would stop at index 1. A value that is absent
    // gives the count, as the next line expects.
    EXPECT_EQ(index, 2);
    EXPECT_EQ(YSignal_FindValue_Kernel(zeros, 3, 5.0), 3);
}

template <typename A, typename B, typename Result>
void ExpectDotProducts(double tolerance, double factor = 1) {
    for (int count = 1; count < 40; ++count) {
        const auto a = RandomElements<A>(count, 1);
        const auto b = RandomElements<B>(count, 2);
        Exact expected{};
        // The factor enters the reference for every result type, but only the scaled kernel
        // receives it, so the others must keep the default of 1.
        for (int i = 0; i < count; ++i) expected = expected + factor * (ToExact(a[i]) * ToExact(b[i]));
        // One number encodes both placements: 38 gives 2 for x and 6 for y. The step of 2 leaves y
        // with even values only.
        for (int gaps = 0; gaps < 256; gaps += 2) {
            GuardedVector<A> x(a, gaps / 16);
            GuardedVector<B> y(b, gaps % 16);
            Result result;
            if constexpr (std::is_same_v<YPartOf<Result>, int32_t>) {
                YSignal_DotProductScaled_Kernel(x.data(), y.data(), count, &result, factor);
            } else {
                YSignal_DotProduct_Kernel(x.data(), y.data(), count, &result);
            }
            ASSERT_LE(Distance(ToExact(result), expected), tolerance) << "length " << count << ", gaps " << gaps;
        }
    }
}

TEST(DotProducts, TakeEveryElementOnceAtAnyAddress) {
    ExpectDotProducts<float, float, double>(1e-13);
    ExpectDotProducts<float, YCF32, YCF64>(1e-13);
    ExpectDotProducts<YCF32, YCF32, YCF64>(1e-13);
    ExpectDotProducts<float, YCF32, YCF32>(2e-5);
    ExpectDotProducts<YCF32, YCF32, YCF32>(2e-5);
    ExpectDotProducts<double, double, double>(1e-13);
    ExpectDotProducts<double, YCF64, YCF64>(1e-13);
    ExpectDotProducts<YCF64, YCF64, YCF64>(1e-13);
    // Integer sums are exact, hence no tolerance.
    ExpectDotProducts<int16_t, int16_t, int64_t>(0);
    ExpectDotProducts<int16_t, YCI16, YCI64>(0);
    ExpectDotProducts<YCI16, YCI16, YCI64>(0);
    // Rounding to an integer is off by at most half a unit, and for complex results by half in
    // each part, which is a distance of 0.707. The factor keeps a product within 2^24, so 39 of
    // them stay far from saturation.
    ExpectDotProducts<int32_t, int32_t, int32_t>(0.501, 0x1p-38);
    ExpectDotProducts<int32_t, YCI32, YCI32>(0.71, 0x1p-38);
    ExpectDotProducts<YCI32, YCI32, YCI32>(0.71, 0x1p-38);
    ExpectDotProducts<int16_t, int32_t, int32_t>(0.501, 0x1p-22);
}

// A huge product and its opposite swallow the small ones that meet them before they meet each other.
TEST(DotProducts, ThePartialSumsAreThoseOfTheirOrder) {
    // Of twelve products ten are 1. The result counts those that were not lost in a huge partial
    // sum; the arguments serve to deduce the types, and the value of `result` is overwritten.
    const auto survivors = []<typename A, typename B, typename Result>(A, B one, Result result, int opposite) {
        alignas(16) A a[12];
        alignas(16) B b[12];
        std::ranges::fill(a, A{1});
        std::ranges::fill(b, one);
        a[0] = A{0x1p80};
        a[opposite] = -a[0];
        YSignal_DotProduct_Kernel(a, b, 12, &result);
        return ToExact(result).re;
    };
    // This fits four partial sums that take every fourth element: 0 and 4 cancel at once, and all
    // ten ones survive.
    EXPECT_EQ(survivors(0.0f, 1.0f, 0.0, 4), 10);
    // Elements 0 and 2 now lie in different sums, and each swallows the two ones that follow in
    // its own: 10 - 4 = 6.
    EXPECT_EQ(survivors(0.0f, 1.0f, 0.0, 2), 6);
    EXPECT_EQ(survivors(0.0f, YCF32{1, 0}, YCF64{}, 2), 10);
    EXPECT_EQ(survivors(0.0f, YCF32{1, 0}, YCF32{}, 4), 10);
    EXPECT_EQ(survivors(0.0f, YCF32{1, 0}, YCF32{}, 2), 6);
    EXPECT_EQ(survivors(0.0, 1.0, 0.0, 8), 10);
    // With eight partial sums only elements 8 and 10 are swallowed.
    EXPECT_EQ(survivors(0.0, 1.0, 0.0, 2), 8);
    EXPECT_EQ(survivors(0.0, YCF64{1, 0}, YCF64{}, 1), 6);
}

TEST(DotProducts, ScaledOnesRoundToEvenInAnyModeAndSaturate) {
    const auto scaled = [](int32_t value, double factor) {
        const int32_t one = 1;
        // The result is written over the input, which the kernel must have read by then.
        YSignal_DotProductScaled_Kernel(&value, &one, 1, &value, factor);
        return value;
    };
    YSignal_SetMXCSRRounding(kYMXCSRTowardZero);
    EXPECT_EQ(scaled(5, 0.5), 2);
    // 3.5 becomes 4, while truncation, the mode set above, would give 3. The 2.5 before it becomes
    // 2, which excludes rounding halves up.
    EXPECT_EQ(scaled(7, 0.5), 4);
    EXPECT_EQ(scaled(3, 1e9), INT32_MAX);
    EXPECT_EQ(scaled(3, kNaN), INT32_MIN);
    // The mode of the caller is still in force after the kernels; resetting it also keeps it from
    // the tests that follow.
    EXPECT_EQ(YSignal_ResetMXCSR() & kYMXCSRRounding, kYMXCSRTowardZero);
}

}  // namespace
