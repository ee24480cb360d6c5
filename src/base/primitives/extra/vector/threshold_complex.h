#pragma once

#include <concepts>

#include "base/primitives/extra/element.h"

// Kernels that bound complex elements by their magnitude. They compare squares, never a root.

// Exact for integers.
template <typename T>
auto YSquaredMagnitude(YComplexOf<T> x) {
    const auto wide = YWithParts<std::conditional_t<std::integral<T>, int64_t, T>>(x);
    return wide.re * wide.re + wide.im * wide.im;
}

// NaN stays.
template <typename T>
void YSignal_ThresholdMagnitudeBelowValue_Kernel(const YComplexOf<T>* source, YComplexOf<T>* destination, int32_t count,
                                                 T level, YComplexOf<T> value) {
    YMapElements(source, destination, count, [=](auto x) { return YSquaredMagnitude(x) < level * level ? value : x; });
}

// NaN becomes `value`.
template <typename T>
void YSignal_ThresholdMagnitudeAboveValue_Kernel(const YComplexOf<T>* source, YComplexOf<T>* destination, int32_t count,
                                                 T level, YComplexOf<T> value) {
    YMapElements(source, destination, count, [=](auto x) { return YSquaredMagnitude(x) <= level * level ? x : value; });
}

// Scales the elements beyond the level onto it and keeps their phase; 0 is raised to (level, 0). For `above` see
// YIsAboveSide. Integer parts are rounded to the side of the level that is allowed.
void YSignal_ThresholdMagnitude_Kernel(int16_t level, const YCI16* source, YCI16* destination, int32_t count,
                                       int32_t above);
void YSignal_ThresholdMagnitude_Kernel(double level, const YCF64* source, YCF64* destination, int32_t count,
                                       int32_t above);
// Works on groups of four with the processor's estimate of the root: the neighbours of a scaled element are multiplied
// by almost 1. Squared magnitudes must be finite. Copies the vector unless the level is positive and its square normal.
void YSignal_ThresholdMagnitude_Kernel(float level, const YCF32* source, YCF32* destination, int32_t count,
                                       int32_t above);
