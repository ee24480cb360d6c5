/*
 * Checks the kernels that reduce an array to one value: extremes, their indices and dot products.
 * Values are compared with plain loops over many lengths and addresses. Since floating-point
 * addition is not associative, other tests also pin the order in which the kernels add, by placing
 * huge terms that cancel and counting the small ones that survive. A change of vector width or
 * unrolling can therefore fail here although the sums remain accurate.
 */
#include "base/primitives/extra/float_control.h"
#include "base/primitives/extra/kernel_test.h"
#include "base/primitives/extra/vector/dot_product.h"
#include "base/primitives/extra/vector/extremes.h"

namespace {

// Lengths from 1 to 39 take in short arrays as well as several vectors with a remainder, and the
// gap changes along with the length. Integer types may hold equal extremes, so for them only
// values are compared; the index is checked for double alone.
template <typename T>
void ExpectExtremes() {
    for (int count = 1; count < 40; ++count) {
        const auto values = RandomElements<T>(count, count);
        const auto lowest = std::ranges::min_element(values), highest = std::ranges::max_element(values);
        GuardedVector<T> x(values, count % 16);
        T min, max, alone;
        YSignal_MinMax_Kernel(x.data(), count, &min, &max);
        YSignal_Min_Kernel(x.data(), count, &alone);
        EXPECT_EQ(std::tuple(min, max, alone), std::tuple(*lowest, *highest, *lowest));
        if constexpr (std::is_same_v<T, double>) {
            int32_t index;
            // This writes max a second time, which is harmless because the tuple above has already
            // been compared.
            YSignal_MaxIndex_Kernel(x.data(), count, &max, &index);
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
    // The two zeros compare equal but differ in their sign bit. A search by value would stop at 1;
    // the expected 2 is the element whose bits are those of the minimum returned.
    alignas(16) const double zeros[] = {2, -0.0, 0.0};
    double min;
    int32_t index;
    YSignal_MinIndex_Kernel(zeros, 3, &min, &index);
    EXPECT_EQ(index, 2);
    // A value that does not occur yields the length.
    EXPECT_EQ(YSignal_FindValue_Kernel(zeros, 3, 5.0), 3);
}

// Of equal elements the one comes out that each comparison on its way takes as its second operand.
TEST(Extremes, OfDoublesPickTheZeroThatTheirOrderReachesLast) {
    // The last three numbers are the index of the zero that each kernel returns. In the first row,
    // with three elements from a 16-byte boundary, the two kernels without an index return element
    // 2 and the one with an index returns element 0. A first of 1 starts 8 bytes past the
    // boundary.
    const struct {
        int first, count;
        int of_min, of_both, of_index;
    } cases[] = {{0, 3, 2, 2, 0},    {0, 4, 2, 2, 3},     {0, 8, 6, 6, 7},
                 {0, 11, 10, 10, 7}, {0, 14, 12, 13, 11}, {1, 9, 7, 8, 8}};
    for (const auto& row : cases) {
        // Each position in turn holds the only negative zero. The sign of the result then tells
        // which element was returned, and it must be negative for the expected position and
        // positive for all the others.
        for (int negative = 0; negative < row.count; ++negative) {
            SCOPED_TRACE(testing::Message() << negative << " of " << row.count);
            alignas(16) double zeros[16] = {};
            double *x = zeros + row.first, alone, min, max, indexed;
            int32_t index;
            x[negative] = -0.0;
            YSignal_Min_Kernel(x, row.count, &alone);
            YSignal_MinMax_Kernel(x, row.count, &min, &max);
            YSignal_MaxIndex_Kernel(x, row.count, &indexed, &index);
            EXPECT_EQ(std::signbit(alone), negative == row.of_min);
            EXPECT_EQ(std::signbit(min), negative == row.of_both);
            EXPECT_EQ(std::signbit(max), negative == row.of_both);
            EXPECT_EQ(std::signbit(indexed), negative == row.of_index);
        }
    }
}

// Results made of int32_t parts go through the scaled kernel. For other results the factor is
// ignored, so a caller that expects it to count must leave it at 1 there.
template <typename Result, typename A, typename B>
Result Dot(const A* a, const B* b, int32_t count, double factor = 1) {
    Result result;
    if constexpr (std::is_same_v<YPartOf<Result>, int32_t>) {
        YSignal_DotProductScaled_Kernel(a, b, count, &result, factor);
    } else {
        YSignal_DotProduct_Kernel(a, b, count, &result);
    }
    return result;
}

template <typename A, typename B, typename Result>
void ExpectDotProducts(double tolerance, double factor = 1) {
    for (int count = 1; count < 40; ++count) {
        const auto a = RandomElements<A>(count, 1);
        const auto b = RandomElements<B>(count, 2);
        Exact expected{};
        // The scaling is applied to each term in Exact, before anything is rounded to the result
        // type.
        for (int i = 0; i < count; ++i) expected = expected + factor * (ToExact(a[i]) * ToExact(b[i]));
        // One number carries both gaps: 38 means 38 / 16 = 2 for a and 38 % 16 = 6 for b. The step
        // of 2 leaves b with even gaps only, while a gets all sixteen.
        for (int gaps = 0; gaps < 256; gaps += 2) {
            GuardedVector<A> x(a, gaps / 16);
            GuardedVector<B> y(b, gaps % 16);
            const auto result = Dot<Result>(x.data(), y.data(), count, factor);
            ASSERT_LE(Distance(ToExact(result), expected), tolerance) << "length " << count << ", gaps " << gaps;
        }
    }
}

// A tolerance of 0 demands exact 64-bit sums. Rounding to an integer may be off by a half, hence
// 0.501; if both parts of a complex number are, the distance is sqrt(0.5), just under 0.71. The
// factors prevent saturation: a product of at most 2^62 times 2^-38 is 2^24, and even 78 of those
// stay below 2^31.
TEST(DotProducts, TakeEveryElementOnceAtAnyAddress) {
    ExpectDotProducts<float, float, double>(1e-13);
    ExpectDotProducts<float, YCF32, YCF64>(1e-13);
    ExpectDotProducts<YCF32, YCF32, YCF64>(1e-13);
    ExpectDotProducts<float, YCF32, YCF32>(2e-5);
    ExpectDotProducts<YCF32, YCF32, YCF32>(2e-5);
    ExpectDotProducts<double, double, double>(1e-13);
    ExpectDotProducts<double, YCF64, YCF64>(1e-13);
    ExpectDotProducts<YCF64, YCF64, YCF64>(1e-13);
    ExpectDotProducts<int16_t, int16_t, int64_t>(0);
    ExpectDotProducts<int16_t, YCI16, YCI64>(0);
    ExpectDotProducts<YCI16, YCI16, YCI64>(0);
    ExpectDotProducts<int32_t, int32_t, int32_t>(0.501, 0x1p-38);
    ExpectDotProducts<int32_t, YCI32, YCI32>(0.71, 0x1p-38);
    ExpectDotProducts<YCI32, YCI32, YCI32>(0.71, 0x1p-38);
    ExpectDotProducts<int16_t, int32_t, int32_t>(0.501, 0x1p-22);
}

// A huge product and its opposite swallow the ones that meet them before they meet each other; so all pairs together
// tell the whole order. Small letters are the elements' re * re, capitals their -im * im. The offsets are in bytes.
template <typename A, typename B, typename Result>
void ExpectOrder(std::string_view order, int offset_a = 0, int offset_b = 0) {
    using Sum = std::conditional_t<std::is_same_v<YPartOf<Result>, float>, float, double>;
    // In an order such as (aceg)(bdfhij), elements 0, 2, 4 and 6 form one sum, the other six a
    // second, and the two are added last. Letters must run from a without a gap, because each
    // stands for its index.
    std::string letters;
    std::ranges::copy_if(order, std::back_inserter(letters), [](char c) { return isalpha(c); });
    // Capitals are not counted, since they name a second product of an element that already has a
    // small letter.
    const auto count = static_cast<int32_t>(std::ranges::count_if(order, [](char c) { return islower(c); }));
    // Parts that no letter names remain zero, so they add nothing to the real part, the only one
    // compared.
    alignas(16) std::byte memory[2][512] = {};
    auto* a = reinterpret_cast<YPartOf<A>*>(memory[0] + offset_a);
    auto* b = reinterpret_cast<YPartOf<B>*>(memory[1] + offset_b);
    for (const char huge : letters) {
        for (const char opposite : letters) {
            if (huge == opposite) continue;
            // The huge product is 2^30 * 2^30 = 2^60, its opposite -2^60 and the others 1. Neither
            // float nor double can hold 2^60 + 1. Adding a, b, c in turn with a huge gives 0 if c
            // is the opposite, because b was swallowed, but 1 if b is the opposite.
            const auto size = [=](char c) { return c == huge || c == opposite ? 1 << 30 : 1; };
            const auto factor = [=](char c) { return c == opposite ? -size(c) : size(c); };
            for (const char c : letters) {
                const int i = tolower(c) - 'a', imaginary = isupper(c) != 0;
                // For a capital the element of a is negated, so that -im * im comes out with the
                // same value as the re * re of a small letter. The store helper is used because
                // some offsets do not suit the type's alignment.
                YStoreElement<YPartOf<A>>(a, i * (1 + kYIsComplex<A>)+imaginary, imaginary ? -size(c) : size(c));
                YStoreElement<YPartOf<B>>(b, i * (1 + kYIsComplex<B>)+imaginary, factor(c));
            }
            // Sum has the precision of the result, so that the model swallows ones just where the
            // kernel should.
            ASSERT_EQ(ToExact(Dot<Result>(reinterpret_cast<A*>(a), reinterpret_cast<B*>(b), count)).re,
                      SumInOrder(order, [=](char c) { return Sum(size(c)) * Sum(factor(c)); }))
                << huge << " and " << opposite << " in " << order;
        }
    }
}

TEST(DotProducts, AddInTheOrderOfTheirTypesAndAddresses) {
    ExpectOrder<float, float, double>("((aegk)(cimn))((bfhl)(dj))");
    ExpectOrder<float, YCF32, YCF64>("(aceg)(bdfhij)");
    ExpectOrder<float, YCF32, YCF64>("(abdfh)(cegij)", 4);
    ExpectOrder<YCF32, YCF32, YCF64>("(abcdefg)(ABCDEFG)");
    ExpectOrder<float, YCF32, YCF32>("((aeimnopqrs)(cgk))((bfj)(dhl))");
    ExpectOrder<float, YCF32, YCF32>("((abfjn)(dhl))((cgk)(eim))", 0, 8);
    ExpectOrder<float, YCF32, YCF32>("((aegkm)(ci))((bfhl)(dj))", 0, 4);
    ExpectOrder<float, YCF32, YCF32>("((abfh)d)((cg)e)", 2, 8);
    ExpectOrder<YCF32, YCF32, YCF32>("((aceg)(ACEG))((bdf)(BDF))", 8, 0);
    ExpectOrder<YCF32, YCF32, YCF32>("((aceg)(ACEG))((bdf)(BDF))", 4, 4);
    ExpectOrder<YCF32, YCF32, YCF32>("((abdf)(ABDF))((ceg)(CEG))", 8, 4);
    ExpectOrder<double, double, double>("(((aiqs)(ck))((em)(go)))(((bjr)(dl))((fn)(hp)))");
    ExpectOrder<double, double, double>("(((abjl)d)(fh))(((ck)e)(gi))", 8, 8);
    ExpectOrder<double, double, double>("((agmn)(ci)(ek))((bh)(dj)(fl))", 8, 0);
    ExpectOrder<double, double, double>("((abhi)df)(ceg)", 8, 4);
    // At 4 bytes past a boundary no number of whole doubles reaches alignment, and the expected
    // order is one plain running sum.
    ExpectOrder<double, double, double>("abcdefghi", 4, 4);
    ExpectOrder<double, YCF64, YCF64>("((aeij)(bf))((cg)(dh))");
    ExpectOrder<double, YCF64, YCF64>("(gh)((acdf)(be))", 0, 8);
    ExpectOrder<YCF64, YCF64, YCF64>("(abcde)(ABCDE)", 0, 8);
    ExpectOrder<int32_t, int32_t, int32_t>("((aeghijklmnopq)c)((bf)d)");
    ExpectOrder<int32_t, YCI32, YCI32>("(acefghijk)(bd)");
    ExpectOrder<YCI32, YCI32, YCI32>("(abcdefg)(ABCDEFG)");
}

// No single product of 16 by 32 bits is large enough to swallow a one: it takes a run of them, one in every eight.
TEST(DotProducts, OfSixteenByThirtyTwoBitsAddInFourSumsFromWhereTheFirstIsAligned) {
    // Lays out eight ones, a run of huge products, eight more ones and the run of opposites; the
    // other products are zero. The 4096 huge products of 2^44 add up to 2^56, where neighbouring
    // doubles are 16 apart, so ones that share a sum with them vanish. The result is how many of
    // the sixteen ones survive.
    const auto survivors = [](int gap, int opposite) {
        constexpr int kRun = 4096 * 8;
        std::vector<int16_t> a(2 * kRun + 16, 1);
        std::vector<int32_t> b(a.size());
        std::fill_n(b.begin(), 8, 1);
        std::fill_n(b.begin() + 8 + kRun, 8, 1);
        for (int i = 8; i < 8 + kRun; i += 8) {
            const int j = i + kRun + 8 + opposite;
            a[i] = a[j] = 1 << 14;
            b[i] = 1 << 30;
            b[j] = -b[i];
        }
        GuardedVector<int16_t> placed(a, gap);
        return Dot<int32_t>(placed.data(), b.data(), static_cast<int32_t>(a.size()));
    };
    // Each of four sums holds four ones. Opposites 4 further on meet the huge run in its own sum,
    // which costs four. At 2 they spoil a second sum but cancel when that pair is joined, leaving
    // 8. At 1 they sit in the other pair, and everything is swallowed before the halves meet.
    EXPECT_EQ(survivors(0, 4), 12);
    EXPECT_EQ(survivors(0, 2), 8);
    EXPECT_EQ(survivors(0, 1), 0);
    EXPECT_EQ(survivors(14, 4), 14);
    // An odd address never becomes aligned by whole elements; nothing survives, as in a single
    // running sum.
    EXPECT_EQ(survivors(1, 4), 0);
}

TEST(DotProducts, ScaledOnesRoundToEvenInAnyModeAndSaturate) {
    // The result is written over the first operand, so this also covers an output that overlaps an
    // input.
    const auto scaled = [](int32_t value, double factor) {
        const int32_t one = 1;
        YSignal_DotProductScaled_Kernel(&value, &one, 1, &value, factor);
        return value;
    };
    // Truncation would turn 7 * 0.5 = 3.5 into 3. The expected 4, next to 2 for 2.5, shows that
    // the kernel rounds to even whatever mode the caller has set.
    YSignal_SetMXCSRRounding(kYMXCSRTowardZero);
    EXPECT_EQ(scaled(5, 0.5), 2);
    EXPECT_EQ(scaled(7, 0.5), 4);
    EXPECT_EQ(scaled(3, 1e9), INT32_MAX);
    EXPECT_EQ(scaled(3, kNaN), INT32_MIN);
    // The word returned is the one before the reset, which proves that the kernel left the
    // caller's mode in place. The reset also keeps the mode from reaching later tests.
    EXPECT_EQ(YSignal_ResetMXCSR() & kYMXCSRRounding, kYMXCSRTowardZero);
}

}  // namespace
