#pragma once

#include <array>
#include <cmath>
#include <limits>

#include "base/primitives/math/vector_math_frame.h"
#include "base/primitives/math/vector_math_tables.h"

// x^c = e^(c ln x), all in double and rounded to float once.

// 1 / (1 + j/256)
inline constexpr std::array<double, 257> kYReciprocalTable = [] {
    std::array<double, 257> reciprocals{};
    for (int j = 0; j <= 256; ++j) reciprocals[j] = 1 / (1 + j / 256.0);
    return reciprocals;
}();

// Integers stay as wide as the doubles, which is what a vector loop needs.
YSIGNAL_INLINE double YLogOfPositive(double x) {
    const uint64_t bits = YBits<uint64_t>(x);
    const double exponent = YBits<double>(bits >> 52 | YBits<uint64_t>(0x1p52)) - (0x1p52 + 1023);
    const double mantissa = YBits<double>((bits & 0x000FFFFFFFFFFFFF) | YBits<uint64_t>(1.0));
    const uint64_t j = ((bits >> 43 & 511) + 1) >> 1;
    const double near = YBits<double>(YBits<uint64_t>(1.0) + (j << 44));
    const double r = (mantissa - near) * kYReciprocalTable[j];
    return (r + ((0x1.55555555512c8p-2 * r - 0x1.fffffffffcaaep-2) * r) * r) +
           (exponent * kYLogTable[256] + kYLogTable[j]);
}

YSIGNAL_INLINE double YExpInRange(double y) {
    constexpr double kShifter = 0x1.8p+52;  // the low bits of a sum with it are those of an integer, k
    const double shifted = y * 0x1.71547652b82fep+7 + kShifter;
    const double t = y - (shifted - kShifter) * 0x1.62e42fefa39efp-8;
    const uint64_t k = YBits<uint64_t>(shifted);
    const double s = YBits<double>(YBits<uint64_t>(kYExp2Table[k & 127]) + (k >> 7 << 52));
    return s + s * (t + ((0x1.5555555555555p-3 * t + 0.5) * t) * t);
}

YSIGNAL_INLINE float YPowerOfPositive(float x, float exponent) {
    constexpr double kLimit = 700;  // beyond it the result is 0 or infinite as a float, but still a normal double
    const double y = exponent * YLogOfPositive(x);
    return static_cast<float>(YExpInRange(YSelect(__builtin_fabs(y) > kLimit, __builtin_copysign(kLimit, y), y)));
}

// Also of zeros, infinities, NaN and negative bases, and for exponents that are not finite.
inline float YPowerOfAny(float x, float exponent, int32_t& status) {
    constexpr float kInfinity = std::numeric_limits<float>::infinity();
    if (exponent == 0 || x == 1 || (x == -1 && std::isinf(exponent))) return 1;
    if (std::isnan(x)) return x;
    if (std::isnan(exponent)) return exponent;
    if (std::isinf(exponent)) {
        if (x == 0 && exponent < 0) status = kYSignalDomain;
        return (std::fabs(x) > 1) == (exponent > 0) ? kInfinity : 0.0f;
    }
    const bool integer = std::trunc(exponent) == exponent;
    const float sign = std::signbit(x) && integer && std::fmod(exponent, 2.0f) != 0 ? -1.0f : 1.0f;
    if (x == 0 || std::isinf(x)) {
        if (x == 0 && exponent < 0) status = kYSignalDomain;
        return sign * ((x == 0) == (exponent > 0) ? 0.0f : kInfinity);
    }
    if (x < 0 && !integer) {
        status = kYSignalDomain;
        return YBits<float>(0xFFC00000);
    }
    return sign * YPowerOfPositive(std::fabs(x), exponent);
}
