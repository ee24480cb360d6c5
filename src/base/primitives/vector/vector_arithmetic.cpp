/*
 * Applies one arithmetic operation to each element of float or double vectors. The bodies check
 * pointers and count, by themselves or through the loops Combine() and Change(), which take the
 * operation as a lambda. The macros at the end turn the bodies into the public entries. Adding 0
 * and multiplying by 0 or 1 go around the arithmetic, to the copy or zero primitives or straight
 * back.
 */
#include "base/primitives/status.h"
#include "base/primitives/vector/vector_levels.h"

namespace {

// destination[i] = operation(a[i], b[i]); the destination may be one of the sources.
template <typename Operation>
YSIGNAL_INLINE int32_t Combine(const float* a, const float* b, float* destination, int32_t count, Operation operation) {
    if (!a || !b || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    const YLoose<float>*x = a, *y = b;
    YLoose<float>* out = destination;
    // The iterations are independent as long as the destination equals a source or lies clear of
    // both; with a shifted overlap, several elements done at once could read old values where new
    // ones are due.
    YSIGNAL_INDEPENDENT YSIGNAL_UNROLLED for (int32_t i = 0; i < count; ++i) out[i] = operation(x[i], y[i]);
    return kYSignalOk;
}

// The counterpart of Combine() for one source. Each result depends only on the element at its own
// index, which is why source and destination may be the same vector.
template <typename T, typename Operation>
YSIGNAL_INLINE int32_t Change(const T* source, T* destination, int32_t count, Operation operation) {
    if (!source || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    const YLoose<T>* x = source;
    YLoose<T>* out = destination;
    YSIGNAL_INDEPENDENT YSIGNAL_UNROLLED for (int32_t i = 0; i < count; ++i) out[i] = operation(x[i]);
    return kYSignalOk;
}

YSIGNAL_BODY int32_t Add(const float* a, const float* b, float* destination, int32_t count) {
    return Combine(a, b, destination, count, [](float x, float y) YSIGNAL_LAMBDA { return x + y; });
}

// The operands are turned round: 3 in `a` and 5 in `b` give 2. The in-place entry relies on it and
// passes `vector` as `b`.
YSIGNAL_BODY int32_t Subtract(const float* a, const float* b, float* destination, int32_t count) {
    return Combine(a, b, destination, count, [](float x, float y) YSIGNAL_LAMBDA { return y - x; });
}

YSIGNAL_BODY int32_t Multiply(const float* a, const float* b, float* destination, int32_t count) {
    return Combine(a, b, destination, count, [](float x, float y) YSIGNAL_LAMBDA { return x * y; });
}

YSIGNAL_BODY int32_t MultiplyAccumulate(const float* a, const float* b, float* vector, int32_t count) {
    if (!a || !b || !vector) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    const YLoose<float>*x = a, *y = b;
    YLoose<float>* sum = vector;
    // No independence mark here, because an earlier sum may be a later factor. With vector == a +
    // 1, a = {1, 1, 1} and b = {1, 1}, the sums are 2 and then 1 + 2 * 1 = 3.
    YSIGNAL_UNROLLED
    for (int32_t i = 0; i < count; ++i) sum[i] += x[i] * y[i];  // may overlap: the compiler tests for it
    return kYSignalOk;
}

YSIGNAL_BODY int32_t AddConstant(const float* source, float constant, float* destination, int32_t count) {
    // Adding 0 would turn -0.0 into +0.0, while the copy keeps every bit. The copy also does the
    // null and count checks for this path.
    if (constant == 0) return YSIGNAL_AT(Level, YSignal_Copy_F32)(source, destination, count);
    return Change(source, destination, count, [=](float x) YSIGNAL_LAMBDA { return x + constant; });
}

YSIGNAL_BODY int32_t AddConstantInPlace(float constant, float* vector, int32_t count) {
    // Checked here as well as in Change(), because the shortcut for 0 returns before Change() is
    // reached.
    if (!vector) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    if (constant == 0) return kYSignalOk;
    return Change(vector, vector, count, [=](float x) YSIGNAL_LAMBDA { return x + constant; });
}

template <int Level, typename T>
YSIGNAL_INLINE int32_t MultiplyConstantInPlace(T constant, T* vector, int32_t count) {
    if (!vector) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    if (constant == 1) return kYSignalOk;
    // A real multiplication would give NaN for infinity * 0 and -0.0 for -2 * 0, so a zero fill
    // takes its place. The size of T picks the fill that accepts this pointer type.
    if (constant == 0) {
        if constexpr (sizeof(T) == 4) {
            return YSIGNAL_AT(Level, YSignal_Zero_F32)(vector, count);
        } else {
            return YSIGNAL_AT(Level, YSignal_Zero_F64)(vector, count);
        }
    }
    return Change(vector, vector, count, [=](T x) YSIGNAL_LAMBDA { return x * constant; });
}

YSIGNAL_BODY int32_t Square(const float* source, float* destination, int32_t count) {
    return Change(source, destination, count, [](float x) YSIGNAL_LAMBDA { return x * x; });
}

YSIGNAL_BODY int32_t Abs(const float* source, float* destination, int32_t count) {
    // Clears the sign bit alone, so -0.0 becomes +0.0 and NaN stays NaN.
    return Change(source, destination, count, [](float x) YSIGNAL_LAMBDA { return __builtin_fabsf(x); });
}

YSIGNAL_BODY int32_t MaxElementwiseInPlace(const float* source, float* vector, int32_t count) {
    // A tie or a NaN on either side makes the test false and the element of `vector` stays: NaN
    // against 3 leaves 3, and 3 against NaN leaves NaN.
    return Combine(source, vector, vector, count, [](float x, float y) YSIGNAL_LAMBDA { return x > y ? x : y; });
}

// The two forms differ where neither is the larger: NaN, and zeros of either sign.
template <int Level, typename T>
YSIGNAL_INLINE int32_t ThresholdBelowInPlace(T* vector, int32_t count, T level) {
    return Change(vector, vector, count, [=](T x) YSIGNAL_LAMBDA {
        // If x is NaN both tests fail, so level 0 keeps the NaN and the others write `level`. If x
        // is -0.0 and `level` is +0.0, level 0 keeps -0.0 and the others write +0.0.
        if constexpr (Level == 0) {
            return level > x ? level : x;
        } else {
            return x > level ? x : level;
        }
    });
}

}  // namespace

// The in-place entries made with YSIGNAL_LEVELS_OF pass `vector` both as the last operand and as
// the destination, so a change to Add, Subtract, Square or Abs reaches them too.
YSIGNAL_LEVELS(YSignal_Add_F32, Add, (const float* a, const float* b, float* destination, int32_t count),
               (a, b, destination, count))
YSIGNAL_LEVELS_OF(YSignal_AddInPlace_F32, (const float* source, float* vector, int32_t count), (source, vector, count),
                  Add, (source, vector, vector, count))
YSIGNAL_LEVELS(YSignal_Subtract_F32, Subtract, (const float* a, const float* b, float* destination, int32_t count),
               (a, b, destination, count))
YSIGNAL_LEVELS_OF(YSignal_SubtractInPlace_F32, (const float* source, float* vector, int32_t count),
                  (source, vector, count), Subtract, (source, vector, vector, count))
YSIGNAL_LEVELS(YSignal_Multiply_F32, Multiply, (const float* a, const float* b, float* destination, int32_t count),
               (a, b, destination, count))
YSIGNAL_LEVELS(YSignal_MultiplyAccumulate_F32, MultiplyAccumulate,
               (const float* a, const float* b, float* vector, int32_t count), (a, b, vector, count))
YSIGNAL_LEVELS(YSignal_AddConstant_F32, AddConstant,
               (const float* source, float constant, float* destination, int32_t count),
               (source, constant, destination, count))
YSIGNAL_LEVELS(YSignal_AddConstantInPlace_F32, AddConstantInPlace, (float constant, float* vector, int32_t count),
               (constant, vector, count))
YSIGNAL_LEVELS(YSignal_MultiplyConstantInPlace_F32, MultiplyConstantInPlace,
               (float constant, float* vector, int32_t count), (constant, vector, count))
YSIGNAL_LEVELS(YSignal_MultiplyConstantInPlace_F64, MultiplyConstantInPlace,
               (double constant, double* vector, int32_t count), (constant, vector, count))
YSIGNAL_LEVELS(YSignal_Square_F32, Square, (const float* source, float* destination, int32_t count),
               (source, destination, count))
YSIGNAL_LEVELS_OF(YSignal_SquareInPlace_F32, (float* vector, int32_t count), (vector, count), Square,
                  (vector, vector, count))
YSIGNAL_LEVELS(YSignal_Abs_F32, Abs, (const float* source, float* destination, int32_t count),
               (source, destination, count))
YSIGNAL_LEVELS_OF(YSignal_AbsInPlace_F32, (float* vector, int32_t count), (vector, count), Abs, (vector, vector, count))
YSIGNAL_LEVELS(YSignal_MaxElementwiseInPlace_F32, MaxElementwiseInPlace,
               (const float* source, float* vector, int32_t count), (source, vector, count))
YSIGNAL_LEVELS(YSignal_ThresholdBelowInPlace_F32, ThresholdBelowInPlace, (float* vector, int32_t count, float level),
               (vector, count, level))
YSIGNAL_LEVELS(YSignal_ThresholdBelowInPlace_F64, ThresholdBelowInPlace, (double* vector, int32_t count, double level),
               (vector, count, level))
