#pragma once

#include <cstdint>

// Conversions to and from IEEE 754 half precision; `rounding` and `scale` as in convert.h.
enum class YHalf : uint16_t {};

void YSignal_Convert_I16ToF16_Kernel(const int16_t* source, YHalf* destination, int32_t count, int32_t rounding);
void YSignal_Convert_F16ToF32_Kernel(const YHalf* source, float* destination, int32_t count);
// Subnormal results are rounded twice. Truncation never overflows to infinity.
void YSignal_Convert_F32ToF16_Kernel(const float* source, YHalf* destination, int32_t count, int32_t rounding);
// Saturates; NaN becomes 0. Where it doesn't truncate, it rounds in the caller's mode.
void YSignal_ConvertScaled_F16ToI16_Kernel(const YHalf* source, int16_t* destination, int32_t count, int32_t rounding,
                                           int32_t scale);
