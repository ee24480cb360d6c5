/*
 * Tests element-by-element functions on floats and doubles: exponentials, logarithms, roots,
 * powers, sines with cosines, and reciprocals. AtEveryLevel repeats a check for each level of this
 * processor. Ordinary arguments come from PositiveFloats, Between and Angles, and WorstError
 * measures the results against long double functions, while special values are compared with
 * tables. The last tests pin the codes for bad arguments and show that the caller's floating-point
 * mode has no effect and is left as it was.
 */
#include <cfenv>
#include <functional>
#include <limits>

#include "base/primitives/level_harness.h"
#include "base/primitives/math/vector_math_frame.h"

namespace {

constexpr float kInf = std::numeric_limits<float>::infinity();
constexpr double kInfinity = std::numeric_limits<double>::infinity();
constexpr double kNan = std::numeric_limits<double>::quiet_NaN();

float Float(uint32_t bits) { return YBits<float>(bits); }

using Unary = decltype(&YSignal_Exp_F32);
constexpr std::array<Unary, 5> kExp = LEVELS_OF(YSignal_Exp_F32);
constexpr std::array<Unary, 5> kLn = LEVELS_OF(YSignal_Ln_F32);
constexpr std::array<Unary, 5> kSqrt = LEVELS_OF(YSignal_Sqrt_F32);

// `work(level)` for every level that this processor has.
template <typename Work>
void AtEveryLevel(Work work) {
    for (int level = 0; level <= YSignal_ProcessorLevel; ++level) {
        SCOPED_TRACE("level " + std::to_string(level));
        work(level);
    }
}

// Positive floats of every exponent, subnormal ones too.
std::vector<float> PositiveFloats(uint32_t step = 40009) {
    std::vector<float> values;
    // Positive floats rise with their bit patterns, so this walks from the smallest subnormal to
    // just below infinity. An exponent has 2^23 patterns, so a step of 40009 meets each about 210
    // times.
    for (uint32_t bits = 1; bits < 0x7F800000; bits += step) values.push_back(Float(bits));
    return values;
}

std::vector<float> Between(double low, double high, int count = 50000) {
    std::vector<float> values(count);
    // i / count stays below 1, so the values start at `low` and stop one step short of `high`.
    for (int i = 0; i < count; ++i) values[i] = static_cast<float>(low + (high - low) * i / count);
    return values;
}

// The largest distance from the exact results, in units of the last place of each. 1e9 for a wrong zero or infinity.
template <typename T>
double WorstError(const std::vector<T>& x, const std::vector<T>& results, long double (*exact)(long double)) {
    constexpr int kDigits = std::numeric_limits<T>::digits, kLowest = std::numeric_limits<T>::min_exponent;
    long double worst = 0;
    for (size_t i = 0; i < x.size(); ++i) {
        const long double expected = exact(x[i]);
        // Equal infinities have to leave here, as their difference is NaN. A correctly rounded
        // result counts as no error, so a bound of 0.5 asks for correct rounding.
        if (results[i] == static_cast<T>(expected)) continue;
        int exponent;
        std::frexp(expected, &exponent);
        // frexp scales the value to between 0.5 and 1. For a float result of 1 the exponent is 1
        // and the unit 2^(1 - 24) = 2^-23. Below the normal range the unit stops shrinking: the
        // limit of -125 gives 2^-149, the smallest float.
        const long double unit = std::ldexp(1.0L, std::max(exponent, kLowest) - kDigits);
        // std::max would pass over a NaN, so a result that is not finite gets a huge error
        // instead.
        worst = std::max(worst, std::isfinite(results[i]) ? std::fabs(results[i] - expected) / unit : 1e9L);
    }
    return static_cast<double>(worst);
}

struct Accuracy {
    const char* name;
    std::array<Unary, 5> levels;
    // A plain pointer picks the long double overload of names such as std::exp, but it takes only
    // lambdas without captures.
    long double (*exact)(long double);
    std::vector<float> arguments;
    double bound;
};

TEST(VectorMath, FloatFunctionsAreAccurateAndAlikeAtAllLevels) {
    // The first arguments of exp begin where the result is about 2^-149, the smallest subnormal,
    // and end just before it overflows, near 88.7228.
    const Accuracy cases[] = {
        {"exp", kExp, std::exp, Between(-103.27, 88.72), 0.57},
        {"exp of small numbers", kExp, std::exp, Between(-0.01, 0.01), 0.57},
        {"ln", kLn, std::log, PositiveFloats(), 0.57},
        {"ln near 1", kLn, std::log, Between(0.98, 1.02), 0.57},
        {"sqrt", kSqrt, std::sqrt, PositiveFloats(), 0.5},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        std::vector<float> first(test.arguments.size());
        // Only level 0 is measured against the exact values. The others must give the same bits
        // and so share its accuracy.
        test.levels[0](test.arguments.data(), first.data(), static_cast<int>(first.size()));
        EXPECT_LE(WorstError(test.arguments, first, test.exact), test.bound);
        AtEveryLevel([&](int level) {
            std::vector<float> results(first.size());
            test.levels[level](test.arguments.data(), results.data(), static_cast<int>(results.size()));
            ExpectSameBits(results, first);
        });
    }
}

// One call's arguments and results, and the single status that covers the whole vector.
struct Case {
    std::array<Unary, 5> levels;
    std::vector<uint32_t> arguments, results;  // bits
    int32_t status;
};

TEST(VectorMath, FloatFunctionsGiveTheDefinedValueAndStatusForEveryInput) {
    // exp reports 12 for a result too large and 17 for one below the normal range, while infinite
    // arguments give 0. ln reports 18 for a zero and 19 for a negative number, and there too the
    // last one in the vector decides. exp and sqrt turn the signalling NaN 0x7F800001 into the
    // quiet 0x7FC00001; ln hands it back unchanged.
    const Case cases[] = {
        {kExp,
         {0, 0x80000000, 0x3F800000, 0xBF800000, 0x41200000},
         {0x3F800000, 0x3F800000, 0x402DF854, 0x3EBC5AB2, 0x46AC14EE},
         0},
        {kExp, {0x7F800000, 0xFF800000, 0x7F800001, 0xFFC00005}, {0x7F800000, 0, 0x7FC00001, 0xFFC00005}, 0},
        {kExp, {0x42B17217, 0x42AEAC50, 0xC2AEAC4F}, {0x7F7FFF84, 0x7E80001A, 0x00800026}, 0},
        {kExp, {0x42B17218}, {0x7F800000}, 12},
        {kExp, {0xC2AEAC50, 0xC2C80000, 0xC2CE8ED0, 0xC2CE8ED1}, {0x007FFFE6, 0x0000001B, 1, 0}, 17},
        {kExp, {0x42C80000, 0xC2C80000}, {0x7F800000, 0x0000001B}, 17},  // the last warning is told
        {kExp, {0xC2C80000, 0x42C80000}, {0x0000001B, 0x7F800000}, 12},
        {kLn,
         {0x3F800000, 0x40000000, 0x3F000000, 0x41200000, 0x501502F9},
         {0, 0x3F317218, 0xBF317218, 0x40135D8E, 0x41B834F1},
         0},
        {kLn,
         {0x3F800001, 0x3F7FFFFF, 0x7F7FFFFF, 0x00000001, 0x007FFFFF, 0x00800000},
         {0x33FFFFFF, 0xB3800000, 0x42B17218, 0xC2CE8ED0, 0xC2AEAC50, 0xC2AEAC50},
         0},
        {kLn, {0x7F800000, 0x7F800001, 0xFFC00005}, {0x7F800000, 0x7F800001, 0xFFC00005}, 0},
        {kLn, {0xBF800000, 0xFF800000, 0x80000001, 0}, {0x7FFC0000, 0x7FFC0000, 0x7FFC0000, 0xFF800000}, 18},
        {kLn, {0x80000000, 0xBF800000}, {0xFF800000, 0x7FFC0000}, 19},
        {kSqrt,
         {0, 0x80000000, 0x40800000, 0x40000000, 0x7F800000, 0x7F7FFFFF},
         {0, 0x80000000, 0x40000000, 0x3FB504F3, 0x7F800000, 0x5F7FFFFF},
         0},
        {kSqrt, {0x7F800001, 0xFFC00005}, {0x7FC00001, 0xFFC00005}, 0},
        {kSqrt, {0xBF800000, 0xFF800000, 0x80000001}, {0xFFC00000, 0xFFC00000, 0xFFC00000}, 19},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE("case " + std::to_string(&test - cases));
        // Alone, and amid ordinary elements of a longer vector.
        for (const int before : {0, 5}) {
            AtEveryLevel([&](int level) {
                // 1.5 raises no status in any of the three functions, so the status comes from the
                // case alone. Five of them in front shift the arguments off a multiple of four,
                // and forty follow.
                std::vector<float> x(before, 1.5f);
                for (const uint32_t bits : test.arguments) x.push_back(Float(bits));
                x.resize(x.size() + before * 8, 1.5f);
                EXPECT_EQ(test.levels[level](x.data(), x.data(), static_cast<int>(x.size())), test.status);
                for (size_t i = 0; i < test.results.size(); ++i) {
                    EXPECT_EQ(YBits<uint32_t>(x[before + i]), test.results[i]) << "element " << i;
                }
            });
        }
    }
}

TEST(VectorMath, PowersMatchTheExactValue) {
    const auto bases = PositiveFloats(400009);
    for (const float exponent : {0.5f, -1.0f, 0.0625f, 3.0f, 1 / 3.0f, -7.3f, 256.0f}) {
        SCOPED_TRACE(exponent);
        // WorstError takes a plain function pointer, so the lambda cannot capture and c has to be
        // static. The assignment stands apart because an initialiser would run only once and leave
        // c at 0.5 for the later exponents.
        static long double c;
        c = exponent;
        AtEveryLevel([&](int level) {
            std::vector<float> results(bases.size());
            constexpr auto levels = LEVELS_OF(YSignal_PowerConstant_F32);
            EXPECT_EQ(levels[level](bases.data(), exponent, results.data(), static_cast<int>(results.size())), 0);
            EXPECT_LE(WorstError(bases, results, [](long double x) { return std::pow(x, c); }), 0.501);
        });
    }
}

TEST(VectorMath, PowersOfSpecialValues) {
    // The sign tells a NaN made for an undefined power from one that was passed in.
    constexpr float kNanF = std::numeric_limits<float>::quiet_NaN(), kDomain = -kNanF;
    // Status 19 goes with a finite base below zero under a fractional exponent, and with zero
    // under a negative one. Overflow and underflow give 0, unlike in exp. An odd whole exponent
    // keeps the base's sign: -0 to the power -3 is minus infinity, to the power -2 plus infinity.
    const struct {
        float base, exponent, result;
        int32_t status;
    } cases[] = {
        {2, 0.5f, Float(0x3FB504F3), 0},
        {100, 0.5f, 10, 0},
        {7, 1, 7, 0},
        {-2, 3, -8, 0},
        {-3, 2, 9, 0},
        {-8, 1 / 3.0f, kDomain, 19},
        {-1, 0.5f, kDomain, 19},
        {0, -1, kInf, 19},
        {-0.0f, -3, -kInf, 19},
        {-0.0f, -2, kInf, 19},
        {0, -kInf, kInf, 19},
        {-0.0f, 3, -0.0f, 0},
        {-0.0f, 2.5f, 0, 0},
        {kNanF, 0, 1, 0},
        {1, kNanF, 1, 0},
        {kInf, -0.0f, 1, 0},
        {3, 100, kInf, 0},
        {10, -50, 0, 0},
        {-10, -45, Float(0x80000001), 0},
        {-1, kInf, 1, 0},
        {0.5f, kInf, 0, 0},
        {-0.5f, -kInf, kInf, 0},
        {-kInf, 3, -kInf, 0},
        {-kInf, -3, -0.0f, 0},
        {-kInf, 0.5f, kInf, 0},
        {-2, 16777216, kInf, 0},
        {Float(0x7FA00001), 1, Float(0x7FA00001), 0},
        {3, kNanF, kNanF, 0},
        {1e20f, 2, kInf, 0},
        {Float(0x000116C2), 0.5f, Float(0x1E3CE4E7), 0},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(testing::Message() << test.base << " ^ " << test.exponent);
        AtEveryLevel([&](int level) {
            std::vector<float> x(20, 1);
            // The case stands near both ends of the vector. The other elements are 1, which stays
            // 1 under any exponent, even NaN, and raises no status.
            x[3] = x[18] = test.base;
            constexpr auto levels = LEVELS_OF(YSignal_PowerConstant_F32);
            EXPECT_EQ(levels[level](x.data(), test.exponent, x.data(), 20), test.status);
            ExpectSameBits<float>({x[0], x[3], x[18]}, {1, test.result, test.result});
        });
    }
}

// Angles of every size, multiples of pi/2 and their neighbours among them.
template <typename T>
std::vector<T> Angles(int highest_exponent) {
    std::mt19937_64 random(5);
    std::uniform_real_distribution<T> mantissa(-2, 2);
    std::vector<T> angles;
    for (int exponent = -60; exponent <= highest_exponent; ++exponent) {
        // The mantissa stays within 2, so an exponent of 126 gives floats up to 2^127 and 1022
        // gives doubles up to 2^1023, all finite.
        for (int i = 0; i < 40; ++i) angles.push_back(std::ldexp(mantissa(random), exponent));
    }
    // k runs 1, 2, 3, 4, 6, 8, 11 and on. Without the + 1 the integer division would hold it at 1
    // for ever.
    for (int k = 1; k < 2000000; k = k * 5 / 4 + 1) {
        // Close to a multiple of pi/2 the sine or the cosine almost vanishes, so a small error in
        // reducing the angle is large beside the result.
        const T angle = static_cast<T>(k * 1.57079632679489661923L);
        for (const T x : {angle, std::nextafter(angle, T(0)), -angle}) angles.push_back(x);
    }
    return angles;
}

template <typename T, typename Levels>
void CheckSinCos(const Levels& levels, const std::vector<T>& angles, double bound) {
    const int count = static_cast<int>(angles.size());
    AtEveryLevel([&](int level) {
        std::vector<T> sines(count), cosines(count);
        EXPECT_EQ(levels[level](angles.data(), sines.data(), cosines.data(), count), 0);
        EXPECT_LE(WorstError(angles, sines, std::sin), bound);
        EXPECT_LE(WorstError(angles, cosines, std::cos), bound);
        // Either output may go over the angles themselves, so a level has to read an angle before
        // it writes there.
        std::vector<T> in_place = angles, other(count);
        levels[level](in_place.data(), in_place.data(), other.data(), count);
        ExpectSameBits(in_place, sines);
        in_place = angles;
        levels[level](in_place.data(), other.data(), in_place.data(), count);
        ExpectSameBits(in_place, cosines);
    });
}

TEST(VectorMath, SinesAndCosinesOfAnglesOfAnySize) {
    CheckSinCos<float>(LEVELS_OF(YSignal_SinCos_F32), Angles<float>(126), 0.57);
    CheckSinCos<double>(LEVELS_OF(YSignal_SinCos_F64), Angles<double>(1022), 0.55);
    CheckSinCos<double>(LEVELS_OF(YSignal_SinCos_F64), Angles<double>(14), 0.55);
    // The double that comes nearest to a multiple of pi/2.
    CheckSinCos<double>(LEVELS_OF(YSignal_SinCos_F64), {0x1.6ac5b262ca1ffp+849, 1e22, 0x1p30, 0x1p23, 5e-300}, 0.55);
}

TEST(VectorMath, SinesAndCosinesOfSpecialValues) {
    AtEveryLevel([](int level) {
        std::vector<float> x = {0, 1, -0.0f, kInf, Float(0x7F800001), 10000, 10001, -1, 0.5f}, s(9), c(9);
        EXPECT_EQ((LEVELS_OF(YSignal_SinCos_F32))[level](x.data(), s.data(), c.data(), 9), 19);
        // Compared as bits, since 0 == -0 would hide a lost sign.
        EXPECT_EQ(YBits<uint32_t>(s[2]), 0x80000000);
        EXPECT_EQ(c[2], 1);
        for (const auto& results : {s, c}) {
            EXPECT_EQ(YBits<uint32_t>(results[3]), 0xFFC00000);
            EXPECT_EQ(YBits<uint32_t>(results[4]), 0x7FC00001);
        }
        EXPECT_EQ(s[7], -0.84147096f);
        EXPECT_EQ(c[8], 0.87758255f);

        // An infinite angle takes its group of four the long way, and only that.
        std::vector<double> y = {1.39703, kInfinity, 1, kNan, 1.39703}, sines(5), cosines(5);
        EXPECT_EQ((LEVELS_OF(YSignal_SinCos_F64))[level](y.data(), sines.data(), cosines.data(), 5), 19);
        // The same angle gives cosines that differ in the last digits: element 0 shares its group
        // with the infinity, element 4 does not. So these values tell which way each one went.
        EXPECT_EQ(cosines[0], 0.17289317466446022);
        EXPECT_EQ(cosines[4], 0.1728931746644602);
        EXPECT_EQ(sines[0], 0.9849405820426146);
        EXPECT_EQ(sines[2], 0.8414709848078965);
        EXPECT_TRUE(std::isnan(sines[1]) && std::isnan(cosines[1]) && std::isnan(sines[3]));
    });
}

TEST(VectorMath, ReciprocalsOfDoubles) {
    const std::vector<double> x = {3, -0.0, 0, 5e-324, kInfinity, -7, 1e-10};
    AtEveryLevel([&](int level) {
        constexpr auto levels = LEVELS_OF(YSignal_Reciprocal_F64);
        std::vector<double> results = x;
        // 1 / 5e-324 lies beyond the largest double and becomes infinite, and the zeros pass on
        // their sign. The status covers only the elements counted: with the 3 alone it is 0 below.
        EXPECT_EQ(levels[level](results.data(), results.data(), 7), 18);
        ExpectSameBits<double>(results, {1 / 3.0, -kInfinity, kInfinity, kInfinity, 0, -1 / 7.0, 1e10});
        EXPECT_EQ(levels[level](x.data(), results.data(), 1), 0);
        // Here the count is looked at before the pointers, the reverse of the order in exp, ln and
        // sqrt.
        EXPECT_EQ(levels[level](nullptr, nullptr, 0), -6);
        EXPECT_EQ(levels[level](x.data(), nullptr, 1), -8);
    });
}

TEST(VectorMath, BadArgumentsAreRefusedAndNothingIsWritten) {
    float x[] = {4, 4}, y[] = {5, 5};
    double d[] = {4, 4}, e[] = {5, 5};
    AtEveryLevel([&](int level) {
        for (const auto& levels : {kExp, kLn, kSqrt}) {
            // Both the pointer and the count are bad, and the pointer is the one reported.
            EXPECT_EQ(levels[level](x, nullptr, 0), -8);
            EXPECT_EQ(levels[level](nullptr, y, 1), -8);
            EXPECT_EQ(levels[level](x, y, 0), -6);
        }
        EXPECT_EQ((LEVELS_OF(YSignal_PowerConstant_F32))[level](nullptr, 2, y, 0), -8);
        EXPECT_EQ((LEVELS_OF(YSignal_PowerConstant_F32))[level](x, 2, y, -1), -6);
        EXPECT_EQ((LEVELS_OF(YSignal_SinCos_F32))[level](x, y, nullptr, 0), -8);
        EXPECT_EQ((LEVELS_OF(YSignal_SinCos_F32))[level](x, y, y + 1, 0), -6);
        EXPECT_EQ((LEVELS_OF(YSignal_SinCos_F64))[level](d, nullptr, e, 1), -8);
        EXPECT_EQ((LEVELS_OF(YSignal_SinCos_F64))[level](d, e, e + 1, 0), -6);
    });
    EXPECT_EQ(y[0] + y[1] + e[0] + e[1], 20);
}

// A host may run us in any floating-point mode. The results must not depend on it, and it must find its mode again.
TEST(VectorMath, TheCallersFloatingPointModeNeitherMattersNorChanges) {
    // This step leaves about 300 floats. The first two are subnormal, which a mode without
    // denormals would read as zero.
    std::vector<float> x = PositiveFloats(7000001);
    const std::vector<double> y = RandomValues<double>(50, 900);
    const int count = static_cast<int>(x.size());
    const auto run = [&](int level) {
        std::vector<float> all;
        std::vector<double> doubles(50), more(50);
        // Offers a function two outputs and appends both to `all`. One that fills only the first
        // leaves zeros in the second, alike in both runs.
        const auto keep = [&](auto function) {
            std::vector<float> results(count), others(count);
            function(results.data(), others.data());
            all.insert(all.end(), results.begin(), results.end());
            all.insert(all.end(), others.begin(), others.end());
        };
        for (const auto& levels : {kExp, kLn, kSqrt}) {
            keep([&](float* results, float*) { levels[level](x.data(), results, count); });
        }
        keep([&](float* results, float* others) {
            (LEVELS_OF(YSignal_PowerConstant_F32))[level](x.data(), 0.7f, results, count);
            (LEVELS_OF(YSignal_PowerConstant_F32))[level](x.data(), 2, others, count);
        });
        keep([&](float* results, float* others) {
            (LEVELS_OF(YSignal_SinCos_F32))[level](x.data(), results, others, count);
        });
        (LEVELS_OF(YSignal_SinCos_F64))[level](y.data(), doubles.data(), more.data(), 50);
        // Element 0 is the low half of the double on x86, the last 32 bits of its fraction, where
        // a difference in rounding shows.
        for (const double value : doubles) all.push_back(YBits<std::array<float, 2>>(value)[0]);
        (LEVELS_OF(YSignal_Reciprocal_F64))[level](y.data(), doubles.data(), 50);
        for (const double value : doubles) all.push_back(YBits<std::array<float, 2>>(value)[0]);
        return all;
    };
    AtEveryLevel([&](int level) {
        const auto expected = run(level);
        // The low six bits of MXCSR are exception flags, which arithmetic sets as it goes, so they
        // are left out of the comparison.
        constexpr unsigned kFlags = 0x3F;
        const unsigned before = _mm_getcsr();
        // 0x6000 sets both rounding bits, 0x8000 turns denormal results into zero and 0x0040 does
        // so for denormal inputs.
        const unsigned mode = (before & ~kFlags) | 0xE040;  // towards zero, no denormals in or out
        _mm_setcsr(mode);
        const auto results = run(level);
        const unsigned after = _mm_getcsr();
        // The old mode comes back before the expectations, so the test library and the next
        // level's expected values do not run in the changed one.
        _mm_setcsr(before);
        EXPECT_EQ(after & ~kFlags, mode);
        ExpectSameBits(results, expected);
    });
}

}  // namespace
