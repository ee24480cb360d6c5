#pragma once

#include "base/primitives/levels.h"

// More elementary functions, under the rules of base/primitives/math/vector_math.h.

// The base-10 logarithm, within 0.75 units in the last place; of 0 it is -infinity, of a negative value NaN.
int32_t YSignal_Log10_F32(const float* source, float* destination, int32_t count);

// bases[i]^exponents[i], within a unit in the last place.
int32_t YSignal_Power_F32(const float* bases, const float* exponents, float* destination, int32_t count);

// YSignal_PowerConstant_F32, but above processor level 0 the exponents 3 and 4 are plain products.
int32_t YSignal_PowerConstantShortcut_F32(const float* source, float exponent, float* destination, int32_t count);

// Shorter approximations, with their largest errors. At processor level 0 each is its accurate twin.
int32_t YSignal_ExpLowAccuracy_F32(const float* source, float* destination, int32_t count);    // 1.8e-4 relative
int32_t YSignal_LnLowAccuracy_F32(const float* source, float* destination, int32_t count);     // 2.5e-5
int32_t YSignal_Log10LowAccuracy_F32(const float* source, float* destination, int32_t count);  // 1.3e-5
int32_t YSignal_SqrtLowAccuracy_F32(const float* source, float* destination, int32_t count);   // as exact as its twin
int32_t YSignal_SinCosLowAccuracy_F32(const float* source, float* sines, float* cosines, int32_t count);  // 1.4e-5
// 2e-11. Above level 0 it tests the count before the pointers, and computes in the caller's floating-point mode.
int32_t YSignal_SinCosLowAccuracy_F64(const double* source, double* sines, double* cosines, int32_t count);

YSIGNAL_DECLARE_LEVELS(YSignal_Log10_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_Power_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_PowerConstantShortcut_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_ExpLowAccuracy_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_LnLowAccuracy_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_Log10LowAccuracy_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_SqrtLowAccuracy_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_SinCosLowAccuracy_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_SinCosLowAccuracy_F64);
