/*
 * Fills arrays with approximate exponentials, logarithms, sines and cosines from short
 * polynomials, and with square roots taken from YSignal_Sqrt_F32. At Level 0 the approximations
 * give way to their accurate twins. Above it the arguments are checked, and a shared loop gets a
 * test for ordinary elements, a short formula for those and a way to treat the rest.
 */
#include <cmath>

#include "base/primitives/extra/math/logarithm_frame.h"
#include "base/primitives/extra/math/more_math.h"
#include "base/primitives/math/vector_math_sincos.h"

namespace {

// Coefficients from the highest power down.
template <typename T, size_t Count>
YSIGNAL_INLINE T Polynomial(const T (&coefficients)[Count], T x) {
    T sum = coefficients[0];
    for (size_t i = 1; i < Count; ++i) sum = sum * x + coefficients[i];
    return sum;
}

// e^x = 2^k e^r

constexpr float kShortSeries[] = {0.16666622459888458f, 0.5037588477134705f, 1.0000450611114502f, 1};
constexpr double kLongSeries[] = {0.0013836742051737468, 0.008374898363057623, 0.04166823180102744, 0.16666419190347548,
                                  0.49999992032320767,   1.0000000365391162,   1.0000000005585943};

// Below 87.25 in magnitude, k stays within -126 and 126, so k + 127 is a valid exponent field and
// 2^k a normal float. NaN fails the comparison.
YSIGNAL_INLINE bool HasNormalExp(float x) { return __builtin_fabsf(x) < 87.25f; }

// Valid only where HasNormalExp holds. For x = 1, k = 1 and r is about 0.3069; the series gives
// 1.3591, and the product with 2^1 gives 2.7183.
YSIGNAL_INLINE float ShortExp(float x) {
    constexpr float kShifter = 0x1.8p+23f;  // the low bits of a sum with it are those of an integer, k
    const float shifted = x * 1.4426950216293335f + kShifter;
    const float r = x - (shifted - kShifter) * 0.6931471824645996f;
    // The shift pushes the bits of kShifter out of the word and leaves k + 127 in the exponent
    // field.
    return Polynomial(kShortSeries, r) * YBits<float>((YBits<uint32_t>(shifted) + 127) << 23);
}

// In double, which has room for results that overflow or underflow as a float.
YSIGNAL_INLINE float LongExp(double x) {
    constexpr double kShifter = 0x1.8p+52;
    const double shifted = x * 1.4426950408889634 + kShifter;
    const double r = x - (shifted - kShifter) * 0.6931471805599453;
    return static_cast<float>(Polynomial(kLongSeries, r) * YBits<double>((YBits<uint64_t>(shifted) + 1023) << 52));
}

// NaN and the infinities return early, without a status, so LongExp sees only finite numbers.
// Between 87.25 and the overflow threshold the result still fits and the status stays as it was. A
// later failing element overwrites the status of an earlier one.
YSIGNAL_INLINE float ExpOfAny(float x, int32_t& status) {
    if (std::isnan(x)) return x;
    if (HasNormalExp(x)) return ShortExp(x);
    if (std::isinf(x)) return x > 0 ? x : 0;
    if (x >= 88.72283935546875f) status = kYSignalOverflow;
    if (x <= -87.3365478515625f) status = kYSignalUnderflow;
    // The clamp keeps k within 231 either way, which a double's exponent can hold, while e^160 and
    // e^-160 still lie beyond the range of a float.
    return LongExp(std::fmin(std::fmax(x, -160.0f), 160.0f));
}

YSIGNAL_BODY int32_t Exp(const float* source, float* destination, int32_t count) {
    if (Level == 0) return YSignal_Exp_F32_L0(source, destination, count);
    if (!source || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    const YDefaultFloatMode mode;
    int32_t status = kYSignalOk;
    YForEachElement(
        source, count, [](float x) YSIGNAL_LAMBDA { return HasNormalExp(x); },
        [=](int32_t i) YSIGNAL_LAMBDA { destination[i] = ShortExp(source[i]); },
        [&](int32_t i) YSIGNAL_LAMBDA { destination[i] = ExpOfAny(source[i], status); });
    return status;
}

// log x = k log 2 + log(1 + g), with 1 + g between the roots of 1/2 and of 2

struct Base {
    int32_t (*accurate)(const float*, float*, int32_t);
    // Highest power first, without a constant term: ShortLog multiplies by g instead, so the
    // logarithm of 1 is exactly 0.
    float series[5];
    // The second is the logarithm of 2^-126, which undoes the scaling of subnormal numbers in Log.
    float of_two, of_smallest_normal;
};
constexpr Base kNatural{
    YSignal_Ln_F32_L0,
    {0.1778707504272461f, -0.2725919187068939f, 0.33654147386550903f, -0.49936652183532715f, 0.9999620318412781f},
    0.6931471824645996f,
    -87.3365478515625f};
constexpr Base kDecimal{
    YSignal_Log10_F32_L0,
    {0.07724829018115997f, -0.11838517338037491f, 0.1461581140756607f, -0.21687212586402893f, 0.4342779815196991f},
    0.3010300099849701f,
    -37.929779052734375f};

// Subtracting the bits of the root of 1/2 first makes k step there, which keeps g small. For x = 3
// the difference is 0x010AFB0D, so k = 2, the remainder gives back 0.75, and g = -0.25. The signed
// shift rounds down: x = 0.5 gives k = -1 and g = 0.
YSIGNAL_INLINE float ShortLog(const Base& base, float x) {
    constexpr uint32_t kRootOfHalf = 0x3F3504F3;
    const uint32_t from_root = YBits<uint32_t>(x) - kRootOfHalf;
    const auto k = static_cast<float>(static_cast<int32_t>(from_root) >> 23);
    const float g = YBits<float>((from_root & 0x007FFFFF) + kRootOfHalf) - 1;
    return Polynomial(base.series, g) * g + k * base.of_two;
}

YSIGNAL_BODY int32_t Log(const Base& base, const float* source, float* destination, int32_t count) {
    if (Level == 0) return base.accurate(source, destination, count);
    return YLogarithms(
        source, destination, count, [&](float x) YSIGNAL_LAMBDA { return ShortLog(base, x); },
        [&](float x) YSIGNAL_LAMBDA {
            // Even the smallest subnormal, 2^-149, becomes the normal 2^-23, whose exponent field
            // ShortLog can read. Infinity and NaN survive the product.
            const float raised = x * 0x1p126f;
            return std::isfinite(x) ? ShortLog(base, raised) + base.of_smallest_normal : raised;
        });
}

// The processor's exact root is as fast as an estimate with its special cases.
YSIGNAL_BODY int32_t Sqrt(const float* source, float* destination, int32_t count) {
    return YSIGNAL_AT(Level, YSignal_Sqrt_F32)(source, destination, count);
}

// For YSinCosOfVector.
struct ShortSinCos {
    // Up to here k is at most 6366, or 13 bits, and 1.5703125 is 201/128, or 8 bits, so their
    // product is exact in a float.
    YSIGNAL_INLINE bool IsOrdinary(float x) { return __builtin_fabsf(x) <= 10000; }
    YSIGNAL_INLINE bool IsOrdinary(double x) { return __builtin_fabs(x) < 90112.0625; }

    // Less a multiple of pi/2, then two polynomials.
    YSIGNAL_INLINE void SinCos(float x, float& sine, float& cosine) {
        constexpr float kShifter = 0x1.8p+23f;
        const float shifted = x * 0.63661975f + kShifter, k = shifted - kShifter;
        // Taking pi/2 off in three parts, largest first, keeps digits that a single rounded
        // constant would lose. For x = 2, k = 1 and r is about 0.4292.
        const float r = ((x - k * 1.5703125f) - k * 0.0004837513f) - k * 7.54979e-08f, z = r * r;
        YTurnByQuadrants(YBits<uint32_t>(shifted), ((0.008163282f * z - 0.1666339f) * z + 1) * r,
                         (0.040458452f * z - 0.49976057f) * z + 1, sine, cosine);
    }

    // The nearest multiple of pi/32 from the table, turned by what remains.
    YSIGNAL_INLINE void SinCos(double x, double& sine, double& cosine) {
        constexpr double kShifter = 0x1.8p+52;
        const double shifted = x * 10.185916357881302 + kShifter, k = shifted - kShifter;
        const double r = ((x - k * 0.09817477042468103) - k * 3.827021247335478e-18) - k * 6.767854212011963e-34;
        const double z = r * r, s = ((z * (1 / 120.0) - 1 / 6.0) * z + 1) * r, c = (z * (1 / 24.0) - 0.5) * z + 1;
        // 64 steps of pi/32 make a full turn, so the mask wraps j, even for a negative k.
        const auto sine_at = [](uint64_t j) YSIGNAL_LAMBDA { return kYSinCosTable[2 * j & 127].sine; };
        const auto j = YBits<uint64_t>(shifted);
        sine = sine_at(j) * c + sine_at(j + 16) * s;
        // 16 steps are a quarter turn and 32 a half, so the last factor is already minus the sine
        // at j, and the addition formula needs no subtraction.
        cosine = sine_at(j + 16) * c + sine_at(j + 32) * s;
    }
};

YSIGNAL_BODY int32_t SinCos(const float* source, float* sines, float* cosines, int32_t count) {
    if (Level == 0) return YSignal_SinCos_F32_L0(source, sines, cosines, count);
    if (!source || !sines || !cosines) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    const YDefaultFloatMode mode;
    return YSinCosOfVector<ShortSinCos>(source, sines, cosines, count);
}

YSIGNAL_BODY int32_t SinCos(const double* source, double* sines, double* cosines, int32_t count) {
    if (Level == 0) return YSignal_SinCos_F64_L0(source, sines, cosines, count);
    if (count < 1) return kYSignalBadLength;
    if (!source || !sines || !cosines) return kYSignalNullPointer;
    return YSinCosOfVector<ShortSinCos>(source, sines, cosines, count);
}

}  // namespace

YSIGNAL_LEVELS(YSignal_ExpLowAccuracy_F32, Exp, (const float* source, float* destination, int32_t count),
               (source, destination, count))
YSIGNAL_LEVELS_OF(YSignal_LnLowAccuracy_F32, (const float* source, float* destination, int32_t count),
                  (source, destination, count), Log, (kNatural, source, destination, count))
YSIGNAL_LEVELS_OF(YSignal_Log10LowAccuracy_F32, (const float* source, float* destination, int32_t count),
                  (source, destination, count), Log, (kDecimal, source, destination, count))
YSIGNAL_LEVELS(YSignal_SqrtLowAccuracy_F32, Sqrt, (const float* source, float* destination, int32_t count),
               (source, destination, count))
YSIGNAL_LEVELS(YSignal_SinCosLowAccuracy_F32, SinCos,
               (const float* source, float* sines, float* cosines, int32_t count), (source, sines, cosines, count))
YSIGNAL_LEVELS(YSignal_SinCosLowAccuracy_F64, SinCos,
               (const double* source, double* sines, double* cosines, int32_t count), (source, sines, cosines, count))
