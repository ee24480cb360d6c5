/*
 * Names the single levels of the vector primitives, so that a caller can pick one directly.
 * YSIGNAL_DECLARE_LEVELS receives nothing but a function's name, so the parameter types have to
 * come from a declaration that stands before its line. The typed primitives rely on the include of
 * vector.h for that, while the two byte functions are declared here, just above their own lines.
 */
#pragma once

#include "base/primitives/levels.h"
#include "base/primitives/vector/vector.h"

// The levels of the vector primitives by name, for code that is itself written for one level.
YSIGNAL_DECLARE_LEVELS(YSignal_Add_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_AddInPlace_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_AddConstant_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_AddConstantInPlace_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_Subtract_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_SubtractInPlace_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_Multiply_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_MultiplyAccumulate_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_MultiplyConstantInPlace_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_MultiplyConstantInPlace_F64);
YSIGNAL_DECLARE_LEVELS(YSignal_Square_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_SquareInPlace_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_Abs_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_AbsInPlace_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_Zero_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_Zero_F64);
YSIGNAL_DECLARE_LEVELS(YSignal_Set_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_Set_F64);
// The copies are built on memcpy, so source and destination must not overlap. YSignal_Move_F32 is
// built on memmove and takes ranges that do.
YSIGNAL_DECLARE_LEVELS(YSignal_Copy_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_Copy_F64);
YSIGNAL_DECLARE_LEVELS(YSignal_Move_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_ReverseInPlace_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_Convert_I16ToF32);
YSIGNAL_DECLARE_LEVELS(YSignal_Convert_I32ToF32);
YSIGNAL_DECLARE_LEVELS(YSignal_Max_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_Min_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_MinMax_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_MaxIndex_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_MinIndex_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_MaxElementwiseInPlace_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_ThresholdBelowInPlace_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_ThresholdBelowInPlace_F64);
YSIGNAL_DECLARE_LEVELS(YSignal_DotProduct_F32);
YSIGNAL_DECLARE_LEVELS(YSignal_Multiply_CF32);
YSIGNAL_DECLARE_LEVELS(YSignal_Magnitude_CF32);
YSIGNAL_DECLARE_LEVELS(YSignal_Magnitude_CF64);
YSIGNAL_DECLARE_LEVELS(YSignal_Phase_CF32);

// Raw bytes, for records: the same checks, counted in bytes.
int32_t YSignal_ZeroBytes(void* destination, int32_t bytes);
// The count is an int32_t of bytes, so one call reaches at most 2^31 - 1 bytes; the typed copies
// count elements and reach further.
int32_t YSignal_CopyBytes(const void* source, void* destination, int32_t bytes);
YSIGNAL_DECLARE_LEVELS(YSignal_ZeroBytes);
YSIGNAL_DECLARE_LEVELS(YSignal_CopyBytes);
