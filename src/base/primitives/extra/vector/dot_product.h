#pragma once

#include "base/primitives/extra/element.h"

// Sums of a[i] * b[i], without conjugation, formed in the type of the result. The last bits of floating-point sums
// depend on both addresses modulo 16.
void YSignal_DotProduct_Kernel(const float* a, const float* b, int32_t count, double* result);
void YSignal_DotProduct_Kernel(const float* a, const YCF32* b, int32_t count, YCF64* result);
void YSignal_DotProduct_Kernel(const YCF32* a, const YCF32* b, int32_t count, YCF64* result);
void YSignal_DotProduct_Kernel(const float* a, const YCF32* b, int32_t count, YCF32* result);
void YSignal_DotProduct_Kernel(const YCF32* a, const YCF32* b, int32_t count, YCF32* result);
void YSignal_DotProduct_Kernel(const double* a, const double* b, int32_t count, double* result);
void YSignal_DotProduct_Kernel(const double* a, const YCF64* b, int32_t count, YCF64* result);
void YSignal_DotProduct_Kernel(const YCF64* a, const YCF64* b, int32_t count, YCF64* result);

// Exact.
void YSignal_DotProduct_Kernel(const int16_t* a, const int16_t* b, int32_t count, int64_t* result);
void YSignal_DotProduct_Kernel(const int16_t* a, const YCI16* b, int32_t count, YCI64* result);
void YSignal_DotProduct_Kernel(const YCI16* a, const YCI16* b, int32_t count, YCI64* result);

// Summed in double, multiplied by `factor`, saturated, and rounded to the nearest in whatever mode the caller is. NaN
// gives the lowest integer.
void YSignal_DotProductScaled_Kernel(const int32_t* a, const int32_t* b, int32_t count, int32_t* result, double factor);
void YSignal_DotProductScaled_Kernel(const int32_t* a, const YCI32* b, int32_t count, YCI32* result, double factor);
void YSignal_DotProductScaled_Kernel(const YCI32* a, const YCI32* b, int32_t count, YCI32* result, double factor);
void YSignal_DotProductScaled_Kernel(const int16_t* a, const int32_t* b, int32_t count, int32_t* result, double factor);
