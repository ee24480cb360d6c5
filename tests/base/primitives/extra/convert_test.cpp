/*
 * Compares the kernels that convert between number types with results obtained another way: worked
 * out in double, taken from the processor's own instructions, or read from a NumPy reference.
 * Through runs a kernel over a whole vector and returns its output, which the tests check element
 * by element. Special values are added to random ones, since the conversions can differ at limits,
 * ties, infinities and NaN.
 */
#include "base/primitives/extra/vector/convert.h"

#include <immintrin.h>

#include <cfloat>

#include "base/primitives/extra/float_control.h"
#include "base/primitives/extra/kernel_test.h"
#include "base/primitives/extra/vector/half_precision.h"

namespace {

using testing::ElementsAre;

TEST(Convert, WidensExactlyAndNarrowsToFiniteValues) {
    ExpectRefusals(LEVELS_OF(YSignal_Convert_F32ToF64));
    EXPECT_THAT(Through<double>(std::vector{0.1f, -kInf}, YSignal_Convert_F32ToF64), ElementsAre(0.1f, -kInf));
    // The product is formed in double: 3 times 0.1 gives exactly this neighbour of 0.3.
    EXPECT_THAT(Through<double>(std::vector<int16_t>{3}, [](auto... v) { YSignal_WidenMultiply_Kernel(v..., 0.1); }),
                ElementsAre(0.30000000000000004));
    // Infinities and values too large for a float end at the largest finite one, and NaN becomes
    // FLT_MAX. Bits are compared because -0.0 and 0.0 are equal as numbers.
    ExpectSameBits(Through<float>(std::vector<double>{1e300, -kInf, -kNaN, -0.0}, YSignal_Convert_F64ToF32_Kernel),
                   {FLT_MAX, -FLT_MAX, FLT_MAX, -0.0f});
}

template <typename From, typename To>
void ExpectScaledConversions() {
    using Limits = std::numeric_limits<To>;
    auto x = RandomValues<From>(2000, 34);
    // Ties and edges of the target types. 2147483520 is the largest float below 2 to the power of
    // 31, the first value too large for int32_t.
    x.insert(x.end(),
             {0.5, 2.5, 3.5, -2.5, 127.5, 254.5, 65535.5, -32768.5, 2147483520.0, 0x1p31, kInf, -kInf, kNaN, -kNaN});
    // Any rounding other than 0 means to nearest, with ties to even: 2.5 gives 2 and 3.5 gives 4,
    // where truncation gives 2 and 3. A positive scale divides, so 2 means a quarter, and -3 means
    // eight times the value.
    for (const int32_t rounding : {0, 1, -7}) {
        for (const int32_t scale : {0, 2, -3}) {
            const auto y = Through<To>(x, [=](auto... v) { YSignal_ConvertScaled_Kernel(v..., rounding, scale); });
            for (size_t i = 0; i < x.size(); ++i) {
                const double scaled = std::ldexp(double{x[i]}, -scale);
                const double whole = rounding ? std::rint(scaled) : std::trunc(scaled);
                // Clamping in double is exact for all target types. At scale 0, 254.5 rounds to
                // 254, which fits uint8_t but becomes 127 in int8_t.
                ASSERT_EQ(y[i], std::isnan(whole) ? 0 : std::clamp<double>(whole, Limits::min(), Limits::max()))
                    << x[i];
            }
        }
    }
}

TEST(Convert, ScaledIntegersSaturateAndNaNIsZero) {
    ExpectScaledConversions<float, int8_t>();
    ExpectScaledConversions<float, uint8_t>();
    ExpectScaledConversions<float, int16_t>();
    ExpectScaledConversions<float, uint16_t>();
    ExpectScaledConversions<float, int32_t>();
    ExpectScaledConversions<double, int32_t>();
}

TEST(Convert, ScaledIntegersRoundToNearestInAnyModeAndTakeAnyScaleAtOnce) {
    const auto convert = [](int32_t scale) {
        return Through<int16_t>(std::vector{2.9f}, [=](auto... v) { YSignal_ConvertScaled_Kernel(v..., 1, scale); })[0];
    };
    // Extreme scales must not overflow when they are negated or added to an exponent: one shrinks
    // 2.9 to 0, the other saturates it.
    EXPECT_EQ(convert(INT32_MAX), 0);
    EXPECT_EQ(convert(INT32_MIN), 32767);
    YSignal_SetMXCSR(kYMXCSRDefault | kYMXCSRDown | kYMXCSRDenormalsAreZero);
    // Gives 3 although the processor is set to round down, which would make it 2. The line after
    // it checks that this setting outlasts the conversion.
    EXPECT_EQ(convert(0), 3);
    EXPECT_EQ(YSignal_ResetMXCSR() & (kYMXCSRRounding | kYMXCSRDenormalsAreZero), kYMXCSRDown);
}

__attribute__((target("f16c"))) float ProcessorsFloat(YHalf x) { return _cvtsh_ss(static_cast<uint16_t>(x)); }
// The rounding mode must be a constant in the instruction, hence two calls instead of one with a
// variable. The target attribute allows the instructions in these functions alone, so callers must
// check the processor first.
__attribute__((target("f16c"))) YHalf ProcessorsHalf(float x, bool nearest) {
    const __m128 v = _mm_set_ss(x);
    return YHalf(
        _mm_cvtsi128_si32(nearest ? _mm_cvtps_ph(v, _MM_FROUND_TO_NEAREST_INT) : _mm_cvtps_ph(v, _MM_FROUND_TO_ZERO)));
}

TEST(HalfPrecision, AgreesWithTheProcessorsOwnConversions) {
    if (!__builtin_cpu_supports("avx2")) GTEST_SKIP() << "No processor without AVX2 is sure to have them.";
    const auto halves = EveryValue<YHalf>();
    const auto integers = EveryValue<int16_t>();
    std::vector<float> values;
    for (const YHalf half : halves) values.push_back(ProcessorsFloat(half));
    ExpectSameBits(Through<float>(halves, YSignal_Convert_F16ToF32_Kernel), values);

    auto floats = RandomValues<float>(50000, 14);
    // Halves end at 65504, and 65520 is midway to the next step: to nearest, 65519 gives 65504 and
    // 65520 infinity. 2049 and 2051 are ties that go to 2048 and 2052. 0x3p-26f is three quarters
    // of the smallest half, so it rounds up to that or truncates to 0.
    floats.insert(floats.end(),
                  {65519, 65520, 65535, 1e6, kInf, -kInf, -0.0f, 2049, 2051, 0x1p-24f, 0x1p-25f, 0x3p-26f});
    for (const bool nearest : {false, true}) {
        const auto of_floats =
            Through<YHalf>(floats, [=](auto... v) { YSignal_Convert_F32ToF16_Kernel(v..., nearest); });
        for (size_t i = 0; i < floats.size(); ++i) {
            ASSERT_EQ(of_floats[i], ProcessorsHalf(floats[i], nearest)) << floats[i];
        }
        const auto of_integers =
            Through<YHalf>(integers, [=](auto... v) { YSignal_Convert_I16ToF16_Kernel(v..., nearest); });
        for (size_t i = 0; i < integers.size(); ++i) {
            ASSERT_EQ(of_integers[i], ProcessorsHalf(integers[i], nearest)) << i;
        }
        // At -24 the smallest half becomes 1. At 16 the largest finite one becomes 0.9995, which
        // is 1 to nearest and 0 truncated; at 17 it is below one half and gives 0 either way.
        for (const int32_t scale : {-100, -24, 0, 1, 16, 17}) {
            const auto y = Through<int16_t>(
                halves, [=](auto... v) { YSignal_ConvertScaled_F16ToI16_Kernel(v..., nearest, scale); });
            for (size_t i = 0; i < halves.size(); ++i) {
                // NaN passes through std::clamp unchanged, so the test for it on the next line
                // still works.
                const double scaled = std::clamp(std::ldexp(double{values[i]}, -scale), -32768.0, 32767.0);
                ASSERT_EQ(y[i], std::isnan(scaled) ? 0 : nearest ? std::rint(scaled) : std::trunc(scaled)) << i;
            }
        }
    }
}

TEST(HalfPrecision, AgreesWithNumPyOnEveryHalfAndBetweenThem) {
    NumPyReference reference("halves");
    // The arrays come one after another from the reference, so these reads must keep their order.
    const auto values = reference.Next<float>(), between = reference.Next<float>();
    const auto nearest = reference.Next<uint16_t>();
    EXPECT_THAT(Through<float>(EveryValue<YHalf>(), YSignal_Convert_F16ToF32_Kernel),
                testing::Pointwise(testing::NanSensitiveFloatNear(0), values));
    const auto halves = Through<YHalf>(between, [](auto... v) { YSignal_Convert_F32ToF16_Kernel(v..., 1); });
    for (size_t i = 0; i < between.size(); ++i) ASSERT_EQ(halves[i], YHalf{nearest[i]}) << between[i];
}

TEST(HalfPrecision, NaNAndSubnormalsHaveTheirOwnValues) {
    // The last two lie just above half of the smallest subnormal and just below the whole of it.
    // They give 0 and 1 with either flag, unlike strict rounding or truncation. NaN keeps its
    // sign, and the flag decides its other bits.
    const std::vector<float> x{kNaN, -kNaN, 0x1.000002p-25f, 0x1.fffffep-25f};
    EXPECT_THAT(Through<YHalf>(x, [](auto... v) { YSignal_Convert_F32ToF16_Kernel(v..., 1); }),
                ElementsAre(YHalf{0x7FFF}, YHalf{0xFFFF}, YHalf{0}, YHalf{1}));
    EXPECT_THAT(Through<YHalf>(x, [](auto... v) { YSignal_Convert_F32ToF16_Kernel(v..., 0); }),
                ElementsAre(YHalf{0x7E00}, YHalf{0xFE00}, YHalf{0}, YHalf{1}));
}

}  // namespace
