#pragma once

#include "base/primitives/extra/element.h"
#include "base/primitives/levels.h"

// Conversions between element types. Source and destination lie apart. A `rounding` of 0 truncates; any other rounds to
// the nearest, ties to even. A `scale` multiplies by 2^-scale.

// To a type that holds every value of the source.
template <typename From, typename To>
void YSignal_Widen_Kernel(const From* source, To* destination, int32_t count) {
    YMapElements(source, destination, count, [](From x) { return static_cast<To>(x); });
}

template <typename From, typename To>
void YSignal_WidenMultiply_Kernel(const From* source, To* destination, int32_t count, To factor) {
    YMapElements(source, destination, count, [factor](From x) { return static_cast<To>(x) * factor; });
}

// Every result is finite: NaN becomes the largest float.
void YSignal_Convert_F64ToF32_Kernel(const double* source, float* destination, int32_t count);

// Saturates; NaN becomes 0. From float to int8_t, uint8_t, int16_t, uint16_t and int32_t, from double to int32_t.
// Leaves "denormals are zero" cleared where it had to change the rounding mode, or met NaN or a value beyond 32 bits.
template <typename From, typename To>
void YSignal_ConvertScaled_Kernel(const From* source, To* destination, int32_t count, int32_t rounding, int32_t scale);

// With the checks and the status of base/primitives/vector/vector.h.
int32_t YSignal_Convert_F32ToF64(const float* source, double* destination, int32_t count);
YSIGNAL_DECLARE_LEVELS(YSignal_Convert_F32ToF64);
