/*
 * Takes square roots of floats and reciprocals of doubles. A bad element doesn't stop either loop:
 * its IEEE result is stored like the others, and a flag gathered on the way decides the status at
 * the end.
 */
#include <emmintrin.h>

#include "base/primitives/math/vector_math_frame.h"

namespace {

YSIGNAL_BODY int32_t Sqrt(const float* source, float* destination, int32_t count) {
    if (!source || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    const YDefaultFloatMode mode;
    __m128 negative = _mm_setzero_ps();
    int32_t i = 0;
    for (; i <= count - 4; i += 4) {
        const __m128 x = _mm_loadu_ps(source + i);
        // False for NaN and for -0, whose root is -0, so neither counts as a domain error.
        negative = _mm_or_ps(negative, _mm_cmplt_ps(x, _mm_setzero_ps()));
        _mm_storeu_ps(destination + i, _mm_sqrt_ps(x));
    }
    for (; i < count; ++i) {
        const __m128 x = _mm_load_ss(source + i);
        // _mm_load_ss clears the upper three lanes; they compare 0 < 0 and can't raise the flag.
        negative = _mm_or_ps(negative, _mm_cmplt_ps(x, _mm_setzero_ps()));
        _mm_store_ss(destination + i, _mm_sqrt_ss(x));
    }
    return _mm_movemask_ps(negative) ? kYSignalDomain : kYSignalOk;
}

YSIGNAL_BODY int32_t Reciprocal(const double* source, double* destination, int32_t count) {
    if (count < 1) return kYSignalBadLength;
    if (!source || !destination) return kYSignalNullPointer;
    const YDefaultFloatMode mode;
    // As wide as the doubles, so that flags and elements fill vector lanes of equal size.
    int64_t poles = 0;
    YSIGNAL_INDEPENDENT
    for (int32_t i = 0; i < count; ++i) {
        const double x = source[i];
        poles |= x == 0;
        destination[i] = 1 / x;
    }
    return poles ? kYSignalPole : kYSignalOk;
}

}  // namespace

YSIGNAL_LEVELS(YSignal_Sqrt_F32, Sqrt, (const float* source, float* destination, int32_t count),
               (source, destination, count))
YSIGNAL_LEVELS(YSignal_Reciprocal_F64, Reciprocal, (const double* source, double* destination, int32_t count),
               (source, destination, count))
