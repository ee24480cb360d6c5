#pragma once

#include <cstdint>

// Vector primitives. Each runs at the level of the processor, allocates nothing, takes no lock and may be called on
// any thread. They return a YSignalStatus: null pointers are refused first, then a `count` below 1; nothing is
// written then. `count` is in elements; a complex element is two numbers, real part first.
//
// A destination may be one of the sources, but must not partly overlap it (except where told). Vectors may start at
// any address; 16-byte boundaries are fastest. The levels by name (YSignal_Add_F32_L2) stand in vector_levels.h.

// Arithmetic
int32_t YSignal_Add_F32(const float* a, const float* b, float* destination, int32_t count);
int32_t YSignal_AddInPlace_F32(const float* source, float* vector, int32_t count);
int32_t YSignal_AddConstant_F32(const float* source, float constant, float* destination, int32_t count);
int32_t YSignal_AddConstantInPlace_F32(float constant, float* vector, int32_t count);
int32_t YSignal_Subtract_F32(const float* a, const float* b, float* destination, int32_t count);  // b - a
int32_t YSignal_SubtractInPlace_F32(const float* source, float* vector, int32_t count);           // vector - source
int32_t YSignal_Multiply_F32(const float* a, const float* b, float* destination, int32_t count);
// vector + a * b, each rounded. `vector` may overlap `a` and `b` in any way: elements are done in ascending order.
int32_t YSignal_MultiplyAccumulate_F32(const float* a, const float* b, float* vector, int32_t count);
// By 0 everything becomes +0, NaN and infinity too; by 1 nothing is touched.
int32_t YSignal_MultiplyConstantInPlace_F32(float constant, float* vector, int32_t count);
int32_t YSignal_MultiplyConstantInPlace_F64(double constant, double* vector, int32_t count);
int32_t YSignal_Square_F32(const float* source, float* destination, int32_t count);
int32_t YSignal_SquareInPlace_F32(float* vector, int32_t count);
int32_t YSignal_Abs_F32(const float* source, float* destination, int32_t count);
int32_t YSignal_AbsInPlace_F32(float* vector, int32_t count);

// Memory: bit patterns, never changed on the way
int32_t YSignal_Zero_F32(float* destination, int32_t count);
int32_t YSignal_Zero_F64(double* destination, int32_t count);
int32_t YSignal_Set_F32(float value, float* destination, int32_t count);
int32_t YSignal_Set_F64(double value, double* destination, int32_t count);
int32_t YSignal_Copy_F32(const float* source, float* destination, int32_t count);
int32_t YSignal_Copy_F64(const double* source, double* destination, int32_t count);
int32_t YSignal_Move_F32(const float* source, float* destination, int32_t count);  // may overlap in any way
int32_t YSignal_ReverseInPlace_F32(float* vector, int32_t count);

// Integer samples to float, not scaled
int32_t YSignal_Convert_I16ToF32(const int16_t* source, float* destination, int32_t count);
int32_t YSignal_Convert_I32ToF32(const int32_t* source, float* destination, int32_t count);

// Extremes, limits, sums
int32_t YSignal_Max_F32(const float* source, int32_t count, float* result);
int32_t YSignal_Min_F32(const float* source, int32_t count, float* result);
int32_t YSignal_MinMax_F32(const float* source, int32_t count, float* min, float* max);
// The first index of the extreme; `index` may be null.
int32_t YSignal_MaxIndex_F32(const float* source, int32_t count, float* value, int32_t* index);
int32_t YSignal_MinIndex_F32(const float* source, int32_t count, float* value, int32_t* index);
int32_t YSignal_MaxElementwiseInPlace_F32(const float* source, float* vector, int32_t count);
// Elements below `level` become `level`; so does NaN, except at processor level 0.
int32_t YSignal_ThresholdBelowInPlace_F32(float* vector, int32_t count, float level);
int32_t YSignal_ThresholdBelowInPlace_F64(double* vector, int32_t count, double level);
// The last bits depend on the processor level and on both addresses modulo 16: align what is to be compared.
int32_t YSignal_DotProduct_F32(const float* a, const float* b, int32_t count, float* result);

// Complex vectors
int32_t YSignal_Multiply_CF32(const float* a, const float* b, float* destination, int32_t count);
int32_t YSignal_Magnitude_CF32(const float* source, float* destination, int32_t count);
int32_t YSignal_Magnitude_CF64(const double* source, double* destination, int32_t count);
// In radians, -pi to pi. Clears the floating-point flags "invalid" and "underflow", also those raised before.
int32_t YSignal_Phase_CF32(const float* source, float* destination, int32_t count);
