/*
 * Checks the vector logarithms, exponential, powers, square root, and sines and cosines for their
 * results, status codes and error bounds. Special arguments are compared bit by bit, while
 * ordinary ones are measured against the standard library in higher precision. Two further rules
 * are pinned: one large angle changes how its whole group is computed, and the caller's
 * floating-point mode neither affects a result nor gets lost. Many calls name the level in the
 * function, because accuracy and exact bits can differ between levels.
 */
#include "base/primitives/extra/math/more_math.h"

#include <cfenv>
#include <cfloat>

#include "base/primitives/extra/float_control.h"
#include "base/primitives/extra/kernel_test.h"

namespace {

using Function = int32_t (*)(const float*, float*, int32_t);

float FromBits(uint32_t bits) { return std::bit_cast<float>(bits); }

double LastPlaces(float actual, long double exact) {
    // The error is counted in units of the last of a float's 23 fraction bits: for an exact value
    // of 10 the unit is 2^(3 - 23). The exact value must not be 0, which has no exponent.
    return static_cast<double>(std::fabs(actual - exact) / std::ldexp(1.0L, std::ilogb(exact) - 23));
}

// From the smallest subnormal to the largest float, and closely around 1.
std::vector<float> PositiveFloats() {
    std::vector<float> x;
    // Equal steps through the bit patterns give each power of two about 168 values, subnormals
    // included, and stop short of infinity.
    for (uint32_t bits = 1; bits < 0x7F800000; bits += 50021) x.push_back(FromBits(bits));
    // This covers about 0.69 to 1.63 more densely, where the logarithm passes through zero and a
    // small absolute error becomes a large relative one.
    for (uint32_t bits = 0x3F300001; bits < 0x3FD00000; bits += 202) x.push_back(FromBits(bits));
    return x;
}

TEST(MoreMath, RefusesNullPointersAndEmptyVectors) {
    for (const auto& levels : {LEVELS_OF(YSignal_Log10_F32), LEVELS_OF(YSignal_ExpLowAccuracy_F32),
                               LEVELS_OF(YSignal_LnLowAccuracy_F32), LEVELS_OF(YSignal_SqrtLowAccuracy_F32)}) {
        ExpectRefusals(levels);
    }
    ExpectRefusals(LEVELS_OF(YSignal_Power_F32));
    ExpectRefusals(LEVELS_OF(YSignal_PowerConstantShortcut_F32));
    ExpectRefusals(LEVELS_OF(YSignal_SinCosLowAccuracy_F32));
    // For the same bad arguments the two levels report different codes.
    EXPECT_EQ(YSignal_SinCosLowAccuracy_F64_L0(nullptr, nullptr, nullptr, 0), -8);
    EXPECT_EQ(YSignal_SinCosLowAccuracy_F64_L1(nullptr, nullptr, nullptr, 0), -6);
}

TEST(MoreMath, SpecialArgumentsGiveTheirBitsAndStatus) {
    // Status 18 goes with a logarithm of zero, 19 with a negative argument, 12 with overflow and
    // 17 with underflow. The exponential of -1e30 underflows to 0, but that of minus infinity is
    // exactly 0 and reports nothing. A signalling NaN passes through Log10 unchanged, while
    // LnLowAccuracy returns it with its quiet bit set.
    const struct {
        Function function;
        float x;
        uint32_t bits;
        int32_t status;
    } cases[] = {
        {YSignal_Log10_F32, 1, 0, 0},
        {YSignal_Log10_F32, 1e10f, 0x41200000, 0},
        {YSignal_Log10_F32, FromBits(0x3F800001), 0x335E5BD8, 0},
        {YSignal_Log10_F32, FromBits(0x3F7FFFFF), 0xB2DE5BD9, 0},
        {YSignal_Log10_F32, FLT_MAX, 0x421A209B, 0},
        {YSignal_Log10_F32, FLT_TRUE_MIN, 0xC23369F4, 0},
        {YSignal_Log10_F32, -0.0f, 0xFF800000, 18},
        {YSignal_Log10_F32, -kInf, 0xFFC00000, 19},
        {YSignal_Log10_F32, FromBits(0xFF800001), 0xFF800001, 0},
        {YSignal_Log10LowAccuracy_F32_L1, 10, 0x3F80000E, 0},
        {YSignal_Log10LowAccuracy_F32_L0, 10, 0x3F800000, 0},
        {YSignal_LnLowAccuracy_F32_L1, 10, 0x40135D9E, 0},
        {YSignal_LnLowAccuracy_F32_L1, -1, 0xFFC00000, 19},
        {YSignal_LnLowAccuracy_F32_L1, FromBits(0x7F800001), 0x7FC00001, 0},
        {YSignal_ExpLowAccuracy_F32_L1, 100, 0x7F800000, 12},
        {YSignal_ExpLowAccuracy_F32_L1, -100, 0x0000001B, 17},
        {YSignal_ExpLowAccuracy_F32_L1, -1e30f, 0, 17},
        {YSignal_ExpLowAccuracy_F32_L1, -kInf, 0, 0},
        {YSignal_SqrtLowAccuracy_F32, -1, 0xFFC00000, 19},
    };
    for (const auto& row : cases) {
        float y;
        EXPECT_EQ(row.function(&row.x, &y, 1), row.status) << row.x;
        EXPECT_EQ(std::bit_cast<uint32_t>(y), row.bits) << row.x;
    }
}

TEST(MoreMath, LogarithmsKeepTheirBounds) {
    const auto x = PositiveFloats();
    const auto count = static_cast<int32_t>(x.size());
    auto accurate = x, decimal = x, natural = x;
    YSignal_Log10_F32(accurate.data(), accurate.data(), count);
    YSignal_Log10LowAccuracy_F32_L1(x.data(), decimal.data(), count);
    YSignal_LnLowAccuracy_F32_L1(x.data(), natural.data(), count);
    for (int32_t i = 0; i < count; ++i) {
        ASSERT_LE(LastPlaces(accurate[i], log10l(x[i])), 0.75) << x[i];
        ASSERT_NEAR(decimal[i], std::log10(double{x[i]}), 1.4e-5) << x[i];
        ASSERT_NEAR(natural[i], std::log(double{x[i]}), 2.6e-5) << x[i];
    }
}

TEST(MoreMath, TheShortExponentialAndSinesKeepTheirBounds) {
    constexpr int32_t kCount = 20003;
    std::vector<float> x(kCount), y(kCount), cosines(kCount);
    // The range ends just inside the points where the result would turn subnormal, about -87.34,
    // or overflow, about 88.72, so the status has to be 0.
    for (int32_t i = 0; i < kCount; ++i) x[i] = -87.3f + 176.0f * i / kCount;
    EXPECT_EQ(YSignal_ExpLowAccuracy_F32_L1(x.data(), y.data(), kCount), 0);
    for (int32_t i = 0; i < kCount; ++i) ASSERT_NEAR(y[i] / std::exp(double{x[i]}), 1, 1.9e-4) << x[i];

    x = RandomValues<float>(kCount, 14);
    x[0] = 10000;
    // Zeros fill the rest of the first group of eight, so no other angle can send it the long way.
    // 10000 is the largest angle still taken the short way, and the values expected for it are
    // about 1.3e-5 off the true ones.
    std::fill_n(x.begin() + 1, 7, 0);
    YSignal_SinCosLowAccuracy_F32_L1(x.data(), y.data(), cosines.data(), kCount);
    EXPECT_EQ(std::pair(y[0], cosines[0]), std::pair(-0.30561495f, -0.95216846f));
    const auto wide = RandomValues<double>(kCount, 17);
    std::vector<double> wide_sines(kCount), wide_cosines(kCount);
    YSignal_SinCosLowAccuracy_F64_L1(wide.data(), wide_sines.data(), wide_cosines.data(), kCount);
    for (int32_t i = 0; i < kCount; ++i) {
        ASSERT_LT(Distance({cosines[i], y[i]}, {cosl(x[i]), sinl(x[i])}), 1.6e-5) << x[i];
        ASSERT_LT(Distance({wide_cosines[i], wide_sines[i]}, {cosl(wide[i]), sinl(wide[i])}), 3e-11) << wide[i];
    }
}

// The large angle is the last of the first group; the long way is exact, the short one not.
template <typename T, typename SinCos>
void ExpectGroupsTheLongWay(SinCos sin_cos, T largest_ordinary, int group, double exact) {
    for (const bool large : {false, true}) {
        std::vector<T> x(2 * group, T(0.74)), sines = x, cosines = x;
        // The next representable number above the limit is enough to switch the path, which pins
        // the limit to the last bit.
        x[group - 1] = large ? std::nextafter(largest_ordinary, T(kInf)) : largest_ordinary;
        sin_cos(x.data(), sines.data(), cosines.data(), 2 * group);
        const auto is_exact = [&](int i) { return Distance({cosines[i], sines[i]}, {cosl(x[i]), sinl(x[i])}) < exact; };
        // Element 0 is 0.74 in both rounds, so it becomes exact only through the large angle in
        // its group. The second group has none and stays inexact.
        EXPECT_EQ(is_exact(0), large);
        EXPECT_FALSE(is_exact(group));
    }
}

TEST(MoreMath, OneLargeAngleSendsItsGroupTheLongWay) {
    ExpectGroupsTheLongWay(YSignal_SinCosLowAccuracy_F32_L1, 10000.0f, 8, 1e-7);
    // The float limit of 10000 is itself still ordinary, whereas 90112.0625 already goes the long
    // way, hence the step down to the double below it.
    ExpectGroupsTheLongWay(YSignal_SinCosLowAccuracy_F64_L1, std::nextafter(90112.0625, 0), 4, 1e-15);
}

TEST(MoreMath, TheCallersFloatingPointModeChangesNothingAndStays) {
    auto x = RandomValues<float>(50, 4);
    for (float& value : x) value = std::fabs(value);
    // A subnormal input reveals a mode that leaks in: read as zero, its logarithm would be minus
    // infinity instead of about -44.85.
    x[20] = FLT_TRUE_MIN;
    // The lambdas give functions with more arguments a common signature. The last one stores the
    // cosines behind the sines, which is why 100 outputs are kept for 50 inputs.
    const Function functions[] = {
        YSignal_Log10_F32,
        YSignal_LnLowAccuracy_F32_L1,
        YSignal_ExpLowAccuracy_F32_L1,
        [](const float* v, float* y, int32_t n) { return YSignal_Power_F32(v, v, y, n); },
        [](const float* v, float* y, int32_t n) { return YSignal_PowerConstantShortcut_F32_L1(v, 4, y, n); },
        [](const float* v, float* y, int32_t n) { return YSignal_SinCosLowAccuracy_F32_L1(v, y, y + n, n); },
    };
    for (const Function function : functions) {
        constexpr uint32_t kFlushToZero = 0x8000;
        constexpr uint32_t kMode = kYMXCSRDefault | kYMXCSRTowardZero | kYMXCSRDenormalsAreZero | kFlushToZero;
        std::vector<float> expected(100), y(100);
        function(x.data(), expected.data(), 50);
        YSignal_SetMXCSR(kMode);
        function(x.data(), y.data(), 50);
        // Equality shows that the function left the caller's mode in place. The reset must also
        // come before the next round, whose expected values need the default mode.
        EXPECT_EQ(YSignal_ResetMXCSR(), kMode);
        ExpectSameBits(y, expected);
    }
}

TEST(MoreMath, PowersOfTwoVectors) {
    std::vector<float> x{2, -2, 2, -0.0f, -2, kNaN, -kInf, 0.5f};
    const std::vector<float> exponents{-1, 3, -140, -1, 0.5f, 0, -3, -kInf};
    // Flags stay set until cleared, so without this an earlier operation could account for the
    // FE_INVALID found below.
    std::feclearexcept(FE_ALL_EXCEPT);
    EXPECT_EQ(YSignal_Power_F32(x.data(), exponents.data(), x.data(), 8), 19);
    EXPECT_TRUE(std::fetestexcept(FE_INVALID));
    // (-2)^0.5 is the invalid element, and the others follow the usual rules: NaN^0 is 1, and an
    // odd negative power keeps the sign, as in (-0.0)^-1 and (-inf)^-3.
    ExpectSameBits(x, {0.5f, -8, 0x1p-140f, -kInf, -kNaN, 1, -0.0f, kInf});

    for (const float base : RandomValues<float>(1000, 4)) {
        const float size = std::fabs(base);
        float y;
        YSignal_Power_F32(&size, &base, &y, 1);
        ASSERT_LE(LastPlaces(y, powl(size, base)), 1) << base;
        YSignal_PowerConstantShortcut_F32_L1(&base, 3, &y, 1);
        // For the exponent 3 the result has to equal the rounded product from left to right, not
        // merely come close to the power.
        ASSERT_EQ(y, base * base * base);
    }
}

}  // namespace
