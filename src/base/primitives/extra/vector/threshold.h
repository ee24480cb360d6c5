#pragma once

#include <cmath>
#include <concepts>

#include "base/primitives/extra/element.h"
#include "base/primitives/levels.h"

// Kernels that bound real and integer elements. They differ above all in what becomes of NaN.

// An `above` flag means the upper side when it is 1; for all but single precision also when it is anything but 0.
template <typename Element>
constexpr bool YIsAboveSide(int32_t above) {
    return std::same_as<YPartOf<Element>, float> ? above == 1 : above != 0;
}

// Elements beyond the level, and NaN, become the level.
template <typename T>
void YSignal_Threshold_Kernel(T level, const T* source, T* destination, int32_t count, int32_t above) {
    YMapElements(source, destination, count,
                 [=](T x) { return YIsAboveSide<T>(above) ? YLesser(x, level) : YGreater(x, level); });
}

// NaN becomes `value`.
template <typename T>
void YSignal_ThresholdBelowValue_Kernel(const T* source, T* destination, int32_t count, T level, T value) {
    YMapElements(source, destination, count, [=](T x) { return level <= x ? x : value; });
}

// NaN stays.
template <typename T>
void YSignal_ThresholdAboveValue_Kernel(const T* source, T* destination, int32_t count, T level, T value) {
    YMapElements(source, destination, count, [=](T x) { return x > level ? value : x; });
}

// NaN, and an element beyond both of two swapped levels, become `lower_value`.
template <typename T>
void YSignal_ThresholdBelowAboveValue_Kernel(const T* source, T* destination, int32_t count, T lower_level,
                                             T lower_value, T upper_level, T upper_value) {
    YMapElements(source, destination, count, [=](T x) {
        if (lower_level <= x) return x > upper_level ? upper_value : x;
        return lower_value;
    });
}

// 0 - x: no zero becomes -0, and the lowest integer stays.
template <typename T>
constexpr T YNegated(T x) {
    if constexpr (std::integral<T>) {
        return static_cast<T>(-int64_t{x});
    } else {
        return 0 - x;
    }
}

// Clamps to +-level. NaN becomes the level.
template <typename T>
void YSignal_ThresholdMagnitudeAbove_Kernel(const T* source, T* destination, int32_t count, T level) {
    YMapElements(source, destination, count, [=](T x) { return YGreater(YLesser(x, level), YNegated(level)); });
}

// Pushes small elements, and NaN, out to the level of their own sign.
template <typename T>
void YSignal_ThresholdMagnitudeBelow_Kernel(const T* source, T* destination, int32_t count, T level) {
    YMapElements(source, destination, count, [=](T x) {
        if constexpr (std::integral<T>) {
            return x >= 0 ? YGreater(x, level) : YLesser(x, YNegated(level));
        } else {
            return std::copysign(YGreater(std::fabs(x), level), x);
        }
    });
}

enum YSignalComparison : int32_t { kYSignalBelow = 0, kYSignalAbove = 4 };

// With the checks and the status of base/primitives/vector/vector.h; then kYSignalBadMode unless `mode` is a
// YSignalComparison. NaN becomes the level, except at processor level 0.
int32_t YSignal_ThresholdInPlace_F32(float* vector, int32_t count, float level, int32_t mode);
int32_t YSignal_ThresholdInPlace_F64(double* vector, int32_t count, double level, int32_t mode);
YSIGNAL_DECLARE_LEVELS(YSignal_ThresholdInPlace_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_ThresholdInPlace_F64);
