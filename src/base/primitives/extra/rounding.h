#pragma once

#include <emmintrin.h>

#include <algorithm>
#include <bit>
#include <concepts>
#include <limits>

#include "base/primitives/extra/element.h"

// How wide results become narrow integers. A scale factor s stands for a product with 2^-s.

template <std::integral T>
constexpr T YSaturate(int64_t value) {
    return static_cast<T>(std::clamp<int64_t>(value, std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
}

// value * 2^-scale to the nearest integer, ties to even. The result must fit.
constexpr int64_t YScaleRounded(int64_t value, int32_t scale) {
    if (scale <= 0) return value << -scale;
    return (value + (int64_t{1} << (scale - 1)) - 1 + (value >> scale & 1)) >> scale;
}

// 2^-scale, for the scale factors that make it a normal number.
template <std::floating_point T>
constexpr T YScaleMultiplier(int32_t scale) {
    using Bits = std::conditional_t<sizeof(T) == 4, uint32_t, uint64_t>;
    constexpr int kFractionBits = std::numeric_limits<T>::digits - 1;
    return std::bit_cast<T>(std::bit_cast<Bits>(T{1}) - (static_cast<Bits>(scale) << kFractionBits));
}

// In the caller's rounding mode. NaN gives the highest value.
template <std::signed_integral T>
T YRoundSaturated(double value) {
    static_assert(sizeof(T) <= 4);
    constexpr double kLowest = std::numeric_limits<T>::min(), kHighest = std::numeric_limits<T>::max();
    return static_cast<T>(_mm_cvtsd_si32(_mm_set_sd(YGreater(YLesser(value, kHighest), kLowest))));
}
