#pragma once

#include <cstdint>

// Elementary functions over whole vectors. `destination` may be the source itself, no other overlap. All return a
// YSignalStatus (status.h): an error before anything is written, or a warning (a pole, a value outside the domain)
// after every element got its defined value. They work alike in every floating-point mode of the caller, which they
// leave as it was.

// e^x, within 0.57 units in the last place.
int32_t YSignal_Exp_F32(const float* source, float* destination, int32_t count);

// The natural logarithm, within 0.57 units in the last place; of 0 it is -infinity, of a negative value NaN.
int32_t YSignal_Ln_F32(const float* source, float* destination, int32_t count);

// The square root; of a negative value NaN.
int32_t YSignal_Sqrt_F32(const float* source, float* destination, int32_t count);

// source^exponent, within a unit in the last place.
int32_t YSignal_PowerConstant_F32(const float* source, float exponent, float* destination, int32_t count);

// Sine and cosine of angles of any size. `sines` or `cosines` may be the source.
int32_t YSignal_SinCos_F32(const float* source, float* sines, float* cosines, int32_t count);
int32_t YSignal_SinCos_F64(const double* source, double* sines, double* cosines, int32_t count);

// 1 / x; of a zero the infinity of its sign.
int32_t YSignal_Reciprocal_F64(const double* source, double* destination, int32_t count);
