/*
 * Zeroes, copies, moves, fills and reverses vectors. The work is done by a few local bodies that
 * check their pointers first and the count second, and return a status; a refused call has written
 * nothing. The macros at the end tie the public names to these bodies. The zeroing and copying
 * functions share one body each and differ only in the element size they hand over.
 */
#include <emmintrin.h>

#include <cstddef>
#include <cstring>

#include "base/primitives/status.h"
#include "base/primitives/vector/vector_levels.h"

// Sizes in bytes are size_t: 2^29 floats and more are fine.
namespace {

YSIGNAL_BODY int32_t Zero(void* destination, int32_t count, size_t size) {
    if (!destination) return kYSignalNullPointer;
    // Has to come before the multiplication: a negative count would turn into a huge size_t there.
    if (count < 1) return kYSignalBadLength;
    std::memset(destination, 0, count * size);
    return kYSignalOk;
}

YSIGNAL_BODY int32_t Copy(const void* source, void* destination, int32_t count, size_t size) {
    if (!source || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    std::memcpy(destination, source, count * size);
    return kYSignalOk;
}

YSIGNAL_BODY int32_t Move(const float* source, float* destination, int32_t count) {
    if (!source || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    // memmove allows the ranges to overlap, as when a buffer's content is shifted along by a few
    // samples.
    std::memmove(destination, source, count * sizeof(float));
    return kYSignalOk;
}

// T is deduced from the value and from the pointer, so both must have the same type.
template <int Level, typename T>
YSIGNAL_INLINE int32_t Set(T value, T* destination, int32_t count) {
    if (!destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    YLoose<T>* out = destination;
    YSIGNAL_UNROLLED
    for (int32_t i = 0; i < count; ++i) out[i] = value;
    return kYSignalOk;
}

// Swaps blocks of four from both ends, then single elements. With 11 elements one pass exchanges
// 0..3 with 7..10; of the remaining 4..6 the outer two change places and element 5 stays.
YSIGNAL_BODY int32_t Reverse(float* vector, int32_t count) {
    if (!vector) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    float *first = vector, *last = vector + count;
    // With at least 8 elements left the two blocks cannot overlap. Both are loaded before either
    // is stored, since each store overwrites what the other one needs.
    for (; last - first >= 8; first += 4) {
        last -= 4;
        const __m128 front = _mm_loadu_ps(first), back = _mm_loadu_ps(last);
        // This shuffle turns the lanes a b c d into d c b a.
        _mm_storeu_ps(first, _mm_shuffle_ps(back, back, _MM_SHUFFLE(0, 1, 2, 3)));
        _mm_storeu_ps(last, _mm_shuffle_ps(front, front, _MM_SHUFFLE(0, 1, 2, 3)));
    }
    YLoose<float>* rest = first;
    // Up to 7 elements are left. With none, as after a count of 8, end starts at -1 and the loop
    // does not run, which is why the index is signed.
    for (std::ptrdiff_t i = 0, end = last - first - 1; i < end; ++i, --end) {
        const float front = rest[i];
        rest[i] = rest[end];
        rest[end] = front;
    }
    return kYSignalOk;
}

}  // namespace

YSIGNAL_LEVELS_OF(YSignal_ZeroBytes, (void* destination, int32_t bytes), (destination, bytes), Zero,
                  (destination, bytes, 1))
YSIGNAL_LEVELS_OF(YSignal_Zero_F32, (float* destination, int32_t count), (destination, count), Zero,
                  (destination, count, sizeof(float)))
YSIGNAL_LEVELS_OF(YSignal_Zero_F64, (double* destination, int32_t count), (destination, count), Zero,
                  (destination, count, sizeof(double)))
YSIGNAL_LEVELS_OF(YSignal_CopyBytes, (const void* source, void* destination, int32_t bytes),
                  (source, destination, bytes), Copy, (source, destination, bytes, 1))
YSIGNAL_LEVELS_OF(YSignal_Copy_F32, (const float* source, float* destination, int32_t count),
                  (source, destination, count), Copy, (source, destination, count, sizeof(float)))
YSIGNAL_LEVELS_OF(YSignal_Copy_F64, (const double* source, double* destination, int32_t count),
                  (source, destination, count), Copy, (source, destination, count, sizeof(double)))
YSIGNAL_LEVELS(YSignal_Move_F32, Move, (const float* source, float* destination, int32_t count),
               (source, destination, count))
YSIGNAL_LEVELS(YSignal_Set_F32, Set, (float value, float* destination, int32_t count), (value, destination, count))
YSIGNAL_LEVELS(YSignal_Set_F64, Set, (double value, double* destination, int32_t count), (value, destination, count))
YSIGNAL_LEVELS(YSignal_ReverseInPlace_F32, Reverse, (float* vector, int32_t count), (vector, count))
