/*
 * Raises each element of a float vector to one constant exponent and reports domain errors through
 * a status. PowerConstant sorts the elements: positive finite bases with a finite exponent go
 * straight through LogOfPositive and Exp, which use bit arithmetic and tables instead of branches,
 * and the rest go through SpecialPower. SpecialPower settles zeros, infinities, NaN and signs
 * first, and hands what is left to the same PowerOfPositive with the base made positive.
 */
#include <cfenv>
#include <cmath>
#include <limits>

#include "primitives/math/vector_math_frame.h"
#include "primitives/math/vector_math_tables.h"

// x^c = e^(c ln x), all in double and rounded to float once.
namespace {

constexpr float kInfinity = std::numeric_limits<float>::infinity();

// There are 257 entries, not 256, because a mantissa just below 2 rounds up to j = 256.
struct Reciprocals {
    double of[257];  // of 1 + j/256
};
constexpr Reciprocals kReciprocals = [] {
    Reciprocals reciprocals{};
    for (int j = 0; j <= 256; ++j) reciprocals.of[j] = 1 / (1 + j / 256.0);
    return reciprocals;
}();

// Integers stay as wide as the doubles, which is what a vector loop needs.
YSIGNAL_INLINE double LogOfPositive(double x) {
    // Needs a positive, finite, normal double. A float widened to double meets this even when it
    // was subnormal as a float. With the sign bit clear, the shift by 52 leaves just the biased
    // exponent, which is placed in the low bits of 2^52 and freed by the subtraction.
    const uint64_t bits = YBits<uint64_t>(x);
    const double exponent = YBits<double>(bits >> 52 | YBits<uint64_t>(0x1p52)) - (0x1p52 + 1023);
    const double mantissa = YBits<double>((bits & 0x000FFFFFFFFFFFFF) | YBits<uint64_t>(1.0));
    // Rounds the mantissa to the nearest 1/256. For x = 3 the exponent is 1 and the mantissa 1.5,
    // so the nine bits are 256, j is 128, `near` is 1.5 and r is 0. At j = 256 the addition below
    // carries into the exponent and `near` becomes 2.
    const uint64_t j = ((bits >> 43 & 511) + 1) >> 1;
    const double near = YBits<double>(YBits<uint64_t>(1.0) + (j << 44));
    const double r = (mantissa - near) * kReciprocals.of[j];
    return (r + ((0x1.55555555512c8p-2 * r - 0x1.fffffffffcaaep-2) * r) * r) +
           (exponent * kYLogTable[256] + kYLogTable[j]);
}

YSIGNAL_INLINE double Exp(double y) {
    constexpr double kShifter = 0x1.8p+52;  // the low bits of a sum with it are those of an integer, k
    const double shifted = y * 0x1.71547652b82fep+7 + kShifter;
    // What is left after taking out k steps of ln 2 / 128, so |t| stays near 0.0027 at most and a
    // cubic is enough. For y = 1, k is 185 and t about -0.0018.
    const double t = y - (shifted - kShifter) * 0x1.62e42fefa39efp-8;
    const uint64_t k = YBits<uint64_t>(shifted);
    // The low seven bits of k choose the fraction of a power of two and the rest is added to the
    // exponent field: k = 185 gives entry 57 and one doubling. Negative k works too, since the
    // shift wraps in two's complement.
    const double s = YBits<double>(YBits<uint64_t>(kYExp2Table[k & 127]) + (k >> 7 << 52));
    return s + s * (t + ((0x1.5555555555555p-3 * t + 0.5) * t) * t);
}

YSIGNAL_INLINE float PowerOfPositive(float x, float exponent) {
    constexpr double kLimit = 700;  // beyond it the result is 0 or infinite as a float, but still a normal double
    const double y = exponent * LogOfPositive(x);
    return static_cast<float>(Exp(YSelect(__builtin_fabs(y) > kLimit, __builtin_copysign(kLimit, y), y)));
}

// Zeros, infinities, NaN and negative bases; exponents that are not finite.
float SpecialPower(float x, float exponent, int32_t& status) {
    // Comes before the NaN tests, because these cases give 1 even when the other operand is NaN.
    if (exponent == 0 || x == 1 || (x == -1 && std::isinf(exponent))) return 1;
    if (std::isnan(x)) return x;
    if (std::isnan(exponent)) return exponent;
    if (std::isinf(exponent)) {
        if (x == 0 && exponent < 0) status = kYSignalDomain;
        // Infinite when base and exponent pull the same way: 0.5 to minus infinity makes both
        // comparisons false, hence equal, and gives infinity.
        return (std::fabs(x) > 1) == (exponent > 0) ? kInfinity : 0.0f;
    }
    const bool integer = std::trunc(exponent) == exponent;
    // signbit also catches -0, so -0 to the power -3 gives minus infinity.
    const float sign = std::signbit(x) && integer && std::fmod(exponent, 2.0f) != 0 ? -1.0f : 1.0f;
    if (x == 0 || std::isinf(x)) {
        if (x == 0 && exponent < 0) status = kYSignalDomain;
        return sign * ((x == 0) == (exponent > 0) ? 0.0f : kInfinity);
    }
    if (x < 0 && !integer) {
        status = kYSignalDomain;
        return YBits<float>(0xFFC00000);
    }
    return sign * PowerOfPositive(std::fabs(x), exponent);
}

YSIGNAL_BODY int32_t PowerConstant(const float* source, float exponent, float* destination, int32_t count) {
    if (!source || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    const YDefaultFloatMode mode;
    if (exponent == 2) {
        YSIGNAL_INDEPENDENT
        for (int32_t i = 0; i < count; ++i) destination[i] = source[i] * source[i];
        return kYSignalOk;
    }
    int32_t status = kYSignalOk;
    const bool finite = __builtin_fabsf(exponent) < kInfinity;
    // Uses & instead of && so that the test has no branches. NaN fails both comparisons, and an
    // exponent that isn't finite makes no element ordinary.
    const auto is_ordinary = [=](float x) YSIGNAL_LAMBDA { return finite & (x > 0) & (x < kInfinity); };
    YForEachElement(
        source, count, is_ordinary,
        [=](int32_t i) YSIGNAL_LAMBDA { destination[i] = PowerOfPositive(source[i], exponent); },
        [&](int32_t i) YSIGNAL_LAMBDA {
            const float x = source[i];
            destination[i] = is_ordinary(x) ? PowerOfPositive(x, exponent) : SpecialPower(x, exponent, status);
        });
    // Raised once after the loop. A domain error doesn't stop the work: the remaining elements are
    // still computed.
    if (status) std::feraiseexcept(FE_INVALID);
    return status;
}

}  // namespace

YSIGNAL_LEVELS(YSignal_PowerConstant_F32, PowerConstant,
               (const float* source, float exponent, float* destination, int32_t count),
               (source, exponent, destination, count))
