/*
 * Holds the elementwise, rearranging, phase and mixing kernels to results that are written out or
 * computed by plain scalar code. Where an operation is exact, values or bits are compared; where
 * float sums round, SumInOrder replays the additions in a fixed order, so that order is part of
 * what the kernels promise. Functions with several levels are reached through LEVELS_OF, by a
 * sweep or by index, and the other kernels are called directly or through Through. Random inputs
 * come from seeds, so a failure can be repeated.
 */
#include "base/primitives/extra/vector/elementwise.h"

#include "base/primitives/extra/kernel_test.h"
#include "base/primitives/extra/vector/mixing.h"
#include "base/primitives/extra/vector/phase_split.h"
#include "base/primitives/extra/vector/rearrange.h"
#include "base/primitives/vector/vector.h"

namespace {

using testing::ElementsAre;

TEST(ExtraPrimitives, EntriesRefuseNullPointersAndEmptyVectors) {
    ExpectRefusals(LEVELS_OF(YSignal_Reverse_F32));
    ExpectRefusals(LEVELS_OF(YSignal_MultiplyAccumulate_CF32));
    ExpectRefusals(LEVELS_OF(YSignal_MultiplyConstant_F32));
}

TEST(Rearrange, SetsAndReversesAtAnyAddress) {
    for (int count = 1; count < 20; ++count) {
        const auto values = RandomElements<int16_t>(count, 1);
        const std::vector<int16_t> reversed(values.rbegin(), values.rend());
        EXPECT_EQ(Through<int16_t>(values, YSignal_Reverse_Kernel<int16_t>), reversed);
        GuardedVector<int16_t> vector(values, 1);
        // Source and destination are the same here, so both ends must be read before either is
        // written. With {1, 2, 3}, storing the 3 first and reading the front afterwards would give
        // {3, 2, 3}.
        YSignal_Reverse_Kernel(vector.data(), vector.data(), count);
        EXPECT_EQ(vector.Get(), reversed);
        YSignal_Set_Kernel<int16_t>(-3, vector.data(), count);
        EXPECT_EQ(vector.Get(), std::vector<int16_t>(count, -3));
    }
    SweepLevels(LEVELS_OF(YSignal_Reverse_F32), [](auto reverse, int count, int gap) {
        const auto values = RandomValues<float>(count);
        // Only the destination gets the gap, so the sweep also changes how the two vectors are
        // aligned to each other.
        GuardedVector<float> source(values), destination(count, gap);
        EXPECT_EQ(reverse(source.data(), destination.data(), count), 0);
        EXPECT_EQ(destination.Get(), std::vector<float>(values.rbegin(), values.rend()));
    });
}

TEST(Elementwise, EdgesOfMinimumMagnitudeAndSquare) {
    std::vector<float> vector{kNaN, 1, 0.0f, 3};
    // The value in place gives way only to a smaller one: NaN against 1 and 1 against NaN both
    // stay, 0.0 stays against -0.0, and only 2 replaces 3. Comparing bits is needed because NaN
    // differs from itself and the two zeros compare equal.
    YSignal_MinElementwiseInPlace_Kernel(std::array{1.0f, kNaN, -0.0f, 2.0f}.data(), vector.data(), 4);
    ExpectSameBits(vector, {kNaN, 1, 0.0f, 2});
    // The magnitude of INT32_MIN is 2^31, which does not fit, so it saturates to INT32_MAX.
    EXPECT_THAT(Through<int32_t>(std::vector{INT32_MIN, -5, 7}, YSignal_Abs_Kernel<int32_t>),
                ElementsAre(INT32_MAX, 5, 7));
    ExpectSameBits(Through<double>(std::vector{-0.0, -1.5}, YSignal_Abs_Kernel<double>), {0.0, 1.5});
    // (3 + 4i)^2 is 9 - 16 + 24i. In the second element both cross products are -0.0, and their
    // sum keeps the sign only if no +0.0 is added to it.
    ExpectSameBits(Through<YCF32>(std::vector<YCF32>{{3, 4}, {-0.0f, 0}}, YSignal_Square_Kernel<YCF32>),
                   {{-7, 24}, {0, -0.0f}});
}

template <typename T>
void ExpectScaledSquares(const std::vector<T>& values) {
    using Limits = std::numeric_limits<YPartOf<T>>;
    for (const int32_t scale : {INT32_MIN, -18, -17, -16, -7, -1, 0, 1, 2, 5, 15, 16, 17, 31, 32, 33, 34, INT32_MAX}) {
        const auto squares =
            Through<T>(values, [=](auto... vectors) { YSignal_SquareScaled_Kernel(vectors..., scale); });
        for (size_t i = 0; i < values.size(); ++i) {
            const Exact expected = YEachPart(ToExact(values[i]) * ToExact(values[i]), [=](long double part) {
                // The value is the square times 2^-scale, with ties to even: 3 at scale 1 gives
                // 4.5 and so 4. Clamping the scale avoids negating INT32_MIN, and loses nothing,
                // since 99 places already push these squares to zero or past the limits.
                const double scaled = std::rint(std::ldexp(static_cast<double>(part), -std::clamp(scale, -99, 99)));
                return std::clamp<long double>(scaled, Limits::min(), Limits::max());
            });
            ASSERT_EQ(ToExact(squares[i]), expected) << "element " << i << ", scale " << scale;
        }
    }
}

TEST(Elementwise, ScaledSquaresAreExact) {
    ExpectScaledSquares(EveryValue<uint8_t>());
    ExpectScaledSquares(EveryValue<uint16_t>());
    ExpectScaledSquares(EveryValue<int16_t>());
    auto complex = RandomElements<YCI16>(5000, 1);
    // For {-32768, -32768} the imaginary part is 2 * 2^30 = 2^31, one more than an int32_t holds.
    // {1, -2} has the real part -3, which at scale 1 is the negative tie -1.5 and rounds to -2.
    complex.insert(complex.end(), {{-32768, -32768}, {-32768, 0}, {0, -32768}, {3, 4}, {1, 1}, {1, -2}, {0, 0}});
    ExpectScaledSquares(complex);
}

TEST(Elementwise, MultiplyAccumulateRoundsByAlignment) {
    SweepLevels(LEVELS_OF(YSignal_MultiplyAccumulate_CF32), [](auto accumulate, int count, int gap) {
        GuardedVector<YCF32> a(std::vector(count, YCF32{1, 2})), b(std::vector(count, YCF32{3, 4}));
        GuardedVector<YCF32> sum(std::vector(count, YCF32{10, 20}), gap);
        EXPECT_EQ(accumulate(a.data(), b.data(), sum.data(), count), 0);
        // (1 + 2i)(3 + 4i) is -5 + 10i, added to 10 + 20i.
        EXPECT_EQ(sum.Get(), std::vector(count, YCF32{5, 30}));
    });

    // In the imaginary part: a is a.re * b.im, b is a.im * b.re, s the sum so far.
    const struct {
        int level, first_a, first_sum, count;
        int begin, end;  // of the elements that form the product first
    } cases[] = {
        {0, 1, 0, 11, 0, 0}, {1, 0, 0, 11, 0, 0}, {1, 1, 0, 11, 0, 8}, {1, 0, 1, 11, 1, 9}, {1, 1, 0, 4, 0, 0}};
    for (const auto& row : cases) {
        // Each round uses three seeds, hence the step of 3, which keeps the inputs of different
        // rounds apart.
        for (unsigned seed = 0; seed < 60; seed += 3) {
            auto a = RandomElements<YCF32>(12, seed), b = RandomElements<YCF32>(12, seed + 1);
            auto before = RandomElements<YCF32>(12, seed + 2), sum = before;
            LEVELS_OF(YSignal_MultiplyAccumulate_CF32)
            [row.level](&a[row.first_a], &b[0], &sum[row.first_sum], row.count);
            for (int i = 0; i < row.count; ++i) {
                const YCF32 x = a[row.first_a + i], y = b[i], so_far = before[row.first_sum + i];
                const auto term = [=](char c) { return c == 'a' ? x.re * y.im : c == 'b' ? x.im * y.re : so_far.im; };
                // "asb" is (a + s) + b, and the three orders can differ in the last bit. In the
                // row {1, 0, 1, 11, 1, 9}, element 0 is summed as "bsa", 1 to 8 as "abs", and 9
                // and 10 as "bsa" again.
                const char* order = row.level == 0 ? "asb" : i >= row.begin && i < row.end ? "abs" : "bsa";
                ASSERT_EQ(sum[row.first_sum + i].im, SumInOrder(order, term)) << "row " << &row - cases << ", " << i;
            }
        }
    }
}

TEST(Elementwise, MultiplyAccumulateInDoublePrecisionAddsToTheSum) {
    std::vector<YCF64> sum{{10, 20}, {-1, 0}};
    YSignal_MultiplyAccumulate_Kernel(std::array<YCF64, 2>{{{1, 2}, {0, 1}}}.data(),
                                      std::array<YCF64, 2>{{{3, 4}, {5, -6}}}.data(), sum.data(), 2);
    EXPECT_EQ(sum, (std::vector<YCF64>{{5, 30}, {5, 5}}));
}

TEST(Elementwise, AProductWithZeroClearsEvenNaN) {
    const auto times = [](float constant) {
        return Through<float>(std::vector{kNaN, -2.0f}, [=](const float* x, float* y, int32_t count) {
            YSignal_MultiplyConstant_F32(x, constant, y, count);
        });
    };
    // A constant that compares equal to zero, -0.0 included, fills the output with +0.0; a real
    // multiplication would leave NaN in the first element.
    ExpectSameBits(times(-0.0f), {0, 0});
    ExpectSameBits(times(1), {kNaN, -2});
    EXPECT_EQ(times(3)[1], -6);
}

TEST(PhaseSplit, GivesTheBitsOfTheInterleavedPhase) {
    constexpr int kCount = 603;
    const auto both = RandomValues<float>(2 * kCount);
    std::vector<float> real, imaginary, expected(kCount), phases(kCount);
    for (size_t i = 0; i < both.size(); ++i) (i % 2 ? imaginary : real).push_back(both[i]);
    YSignal_Phase_CF32(both.data(), expected.data(), kCount);
    YSignal_PhaseSplit_F32_Kernel(real.data(), imaginary.data(), phases.data(), kCount);
    ExpectSameBits(phases, expected);
}

TEST(Mixing, SumsAndMixesInPlace) {
    for (unsigned seed = 0; seed < 50; ++seed) {
        const auto samples = RandomValues<float>(14, 2, seed);
        // Letter 'a' is samples[1] and 'm' is samples[13]. The pairs e and i, f and j, g and k lie
        // four apart and are added before they join the rest.
        ASSERT_EQ(YVectorSumAbs(&samples[1], 13),
                  SumInOrder("((abcdhlm)(fj))((ei)(gk))", [&](char c) { return std::fabs(samples[1 + c - 'a']); }));
    }
    float left = 1, right = 10;
    // The results are 1 * 1 + 2 * 10 = 21 and 3 * 1 + 4 * 10 = 43. Storing the left one before the
    // right one is computed would give 103 instead.
    YVectorMix2x2(&left, &right, &left, &right, 1, 1, 2, 3, 4);
    EXPECT_EQ(std::pair(left, right), std::pair(21.0f, 43.0f));
    // This leaves 2 * 21 - 43 = -1 in left, which the next call multiplies by 5 and stores in
    // both.
    YVectorMix2(&left, &left, 2, &right, -1, 1);
    YVectorScaleCopy2(&left, &right, &left, 1, 5);
    EXPECT_EQ(std::pair(left, right), std::pair(-5.0f, -5.0f));
}

TEST(Mixing, HermiteInterpolationFollowsAParabolaAlsoBehindTheLastSample) {
    const auto follows = [](const auto& squares, float unit) {  // (4 t)^2 from t = -1 on
        float out[12];
        // Output i lies at t = 0.25 + 0.5 i, where (4 t)^2 is (1 + 2 i)^2. The last has t = 5.75
        // and the value 529, although the samples end at t = 4. The pointer starts at t = 0, so
        // that one sample lies before it.
        YVectorResampleHermite(0.25, 0.5, 12, &squares[1], out, 2);
        for (int i = 0; i < 12; ++i) EXPECT_EQ(out[i] / unit, (1 + 2 * i) * (1 + 2 * i));
    };
    follows(std::to_array<int16_t>({16, 0, 16, 64, 144, 256}), 0x1p-15f);
    follows(std::to_array<float>({16, 0, 16, 64, 144, 256}), 1);
}

}  // namespace
