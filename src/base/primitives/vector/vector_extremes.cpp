/*
 * Finds the smallest or largest element of float vectors, with its index on request. Smaller and
 * Larger give the shared templates their direction, each as a vector step and as a scalar test.
 * Extreme() keeps running extremes in the lanes of registers and folds them into one. Above level
 * 0, MinMax() does both directions in one pass, and Locate() splits long vectors into runs, taking
 * the extreme of a run first and its position second.
 */
#include <emmintrin.h>

#include <algorithm>

#include "base/primitives/status.h"
#include "base/primitives/vector/vector_levels.h"

// The processor's minimum and maximum give their second operand when the two are equal or one is NaN. So the order of
// the steps below decides which of two zeros, or whether a NaN, comes out of a vector. Level 0 keeps the earlier one.
namespace {

// Beats() is strict, so a tie or a NaN on either side leaves the current best, while the vector
// form takes `b` in those cases. The two can therefore disagree on NaN and on the sign of zero.
struct Smaller {
    YSIGNAL_LAMBDA __m128 operator()(__m128 a, __m128 b) const { return _mm_min_ps(a, b); }
    YSIGNAL_LAMBDA bool Beats(float a, float b) const { return a < b; }
};

struct Larger {
    YSIGNAL_LAMBDA __m128 operator()(__m128 a, __m128 b) const { return _mm_max_ps(a, b); }
    YSIGNAL_LAMBDA bool Beats(float a, float b) const { return a > b; }
};

// Into the first lane alone.
template <typename Pick>
YSIGNAL_INLINE __m128 PickOne(__m128 best, float next, Pick pick) {
    // The other lanes of _mm_set_ss are 0 and would win a minimum over positive elements; moving
    // lane 0 alone keeps them out.
    return _mm_move_ss(best, pick(best, _mm_set_ss(next)));
}

template <typename Pick>
YSIGNAL_INLINE __m128 Fold(__m128 lanes, Pick pick) {
    // Pairs lane 0 with 2 and 1 with 3, then the two winners. Swapping operands here would change
    // which zero or NaN comes out.
    const __m128 pairs = pick(lanes, _mm_movehl_ps(lanes, lanes));
    return pick(pairs, _mm_shuffle_ps(pairs, pairs, 1));
}

template <int Level, typename Pick>
YSIGNAL_INLINE float Extreme(const float* source, int32_t count, Pick pick) {
    const YLoose<float>* x = source;
    int32_t i = 0;
    if constexpr (Level == 0) {
        // A NaN in x[0] is beaten by nothing and comes out; a later NaN beats nothing and is
        // passed over.
        float best = x[0];
        for (; i < count; ++i) best = pick.Beats(x[i], best) ? x[i] : best;
        return best;
    }
    // With x[0] in every lane, a lane that gets no further element still holds a real one.
    __m128 best = _mm_set1_ps(x[0]);
    if (YOffset(x, sizeof(float)) == 0) {
        for (; i < count && YOffset(x + i, 16); ++i) best = PickOne(best, x[i], pick);
        const bool halfway = YOffset(x + i, 32);
        // Lane 0 started from x[0] and has taken every element so far, so it can be returned
        // without a fold.
        if (i == count || (halfway && count - i < 4)) {  // one by one to the end
            for (; i < count; ++i) best = PickOne(best, x[i], pick);
            return _mm_cvtss_f32(best);
        }
        if (halfway) {
            best = pick(best, _mm_loadu_ps(source + i));
            i += 4;
        }
        if (count - i >= 16) {
            // Each of the four starts from what was found so far. They are merged first with third
            // and second with fourth, and that order settles ties and NaN.
            __m128 second = best, third = best, fourth = best;
            for (; count - i >= 16; i += 16) {
                best = pick(best, _mm_loadu_ps(source + i));
                second = pick(second, _mm_loadu_ps(source + i + 4));
                third = pick(third, _mm_loadu_ps(source + i + 8));
                fourth = pick(fourth, _mm_loadu_ps(source + i + 12));
            }
            best = pick(pick(best, third), pick(second, fourth));
        }
    }
    for (; count - i >= 4; i += 4) best = pick(best, _mm_loadu_ps(source + i));
    best = Fold(best, pick);
    for (; i < count; ++i) best = PickOne(best, x[i], pick);
    return _mm_cvtss_f32(best);
}

template <int Level, typename Pick>
YSIGNAL_INLINE int32_t FindExtreme(const float* source, int32_t count, float* result, Pick pick) {
    if (!source || !result) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    *result = Extreme<Level>(source, count, pick);
    return kYSignalOk;
}

YSIGNAL_BODY int32_t Max(const float* source, int32_t count, float* result) {
    return FindExtreme<Level>(source, count, result, Larger{});
}

YSIGNAL_BODY int32_t Min(const float* source, int32_t count, float* result) {
    return FindExtreme<Level>(source, count, result, Smaller{});
}

YSIGNAL_BODY int32_t MinMax(const float* source, int32_t count, float* min, float* max) {
    if (!source || !min || !max) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    if constexpr (Level == 0) {
        *min = Extreme<0>(source, count, Smaller{});
        *max = Extreme<0>(source, count, Larger{});
        return kYSignalOk;
    }
    const YLoose<float>* x = source;
    __m128 smallest = _mm_set1_ps(x[0]), largest = smallest;
    int32_t i = 0;
    for (; count - i >= 8; i += 8) {
        const __m128 first = _mm_loadu_ps(source + i), second = _mm_loadu_ps(source + i + 4);
        smallest = _mm_min_ps(_mm_min_ps(smallest, first), second);
        largest = _mm_max_ps(_mm_max_ps(largest, first), second);
    }
    // The tail goes into lane 0 before the folds, not after as in Extreme(). The folds get their
    // operands swapped, so a tie or a NaN resolves to the lower lane and lane 0 has the last word.
    for (; i < count; ++i) {
        smallest = PickOne(smallest, x[i], Smaller{});
        largest = PickOne(largest, x[i], Larger{});
    }
    *min = _mm_cvtss_f32(Fold(smallest, [](__m128 a, __m128 b) YSIGNAL_LAMBDA { return _mm_min_ps(b, a); }));
    *max = _mm_cvtss_f32(Fold(largest, [](__m128 a, __m128 b) YSIGNAL_LAMBDA { return _mm_max_ps(b, a); }));
    return kYSignalOk;
}

// Of a whole number of 8 elements.
template <typename Pick>
YSIGNAL_INLINE float RunExtreme(const float* source, int32_t count, Pick pick) {
    // Needs at least 8 elements, since both registers are filled before the loop looks at the
    // count.
    __m128 first = _mm_loadu_ps(source), second = _mm_loadu_ps(source + 4);
    for (int32_t i = 8; i < count; i += 8) {
        first = pick(first, _mm_loadu_ps(source + i));
        second = pick(second, _mm_loadu_ps(source + i + 4));
    }
    return _mm_cvtss_f32(Fold(pick(first, second), pick));
}

// The first element, of a whole number of 4, with the bits of their extreme. When the host lets the processor take
// denormal numbers for zeros, the extreme may be such a zero, which has no element's bits but equals one.
YSIGNAL_INLINE int32_t FindExtremeInRun(const float* source, int32_t count, float extreme) {
    const __m128 wanted = _mm_set1_ps(extreme);
    for (int32_t i = 0; i < count; i += 4) {
        // Comparing as integers matches whole bit patterns and tells -0.0 from +0.0. The lowest
        // set lane is the first match: lanes 2 and 3 give a mask of 12 and the index i + 2.
        const __m128i equal = _mm_cmpeq_epi32(_mm_castps_si128(_mm_loadu_ps(source + i)), _mm_castps_si128(wanted));
        if (const int lanes = _mm_movemask_ps(_mm_castsi128_ps(equal))) return i + __builtin_ctz(lanes);
    }
    for (int32_t i = 0; i < count; i += 4) {
        if (const int lanes = _mm_movemask_ps(_mm_cmpeq_ps(_mm_loadu_ps(source + i), wanted))) {
            return i + __builtin_ctz(lanes);
        }
    }
    return 0;
}

template <int Level, typename Pick>
YSIGNAL_INLINE int32_t Locate(const float* source, int32_t count, float* value, int32_t* index, Pick pick) {
    if (!index) return FindExtreme<Level>(source, count, value, pick);
    if (!source || !value) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    const YLoose<float>* x = source;
    float best = x[0];
    int32_t best_index = 0, i = 0;
    const auto scan_to = [&](int32_t end) YSIGNAL_LAMBDA {
        for (; i < end; ++i) {
            if (!pick.Beats(x[i], best)) continue;
            best = x[i];
            best_index = i;
        }
    };
    if (Level > 0 && count >= 34 && YOffset(x, sizeof(float)) == 0) {
        scan_to(static_cast<int32_t>((16 - YOffset(x, 16)) % 16 / sizeof(float)));
        while (count - i >= 8) {  // only a run that beats the best so far is searched
            // A multiple of 8, at most 2048: 5003 remaining elements give runs of 2048, 2048 and
            // 904 and leave 3 for the last scan.
            const int32_t run = std::min(2048, (count - i) & ~7);
            const float extreme = RunExtreme(source + i, run, pick);
            // Being equal is not enough, or a later run would take the index from an earlier
            // element.
            if (pick.Beats(extreme, best)) {
                best = extreme;
                best_index = i + FindExtremeInRun(source + i, run, extreme);
            }
            i += run;
        }
    }
    // Takes the few elements after the runs, or the whole vector where no runs were made.
    scan_to(count);
    *value = best;
    *index = best_index;
    return kYSignalOk;
}

YSIGNAL_BODY int32_t MaxIndex(const float* source, int32_t count, float* value, int32_t* index) {
    return Locate<Level>(source, count, value, index, Larger{});
}

YSIGNAL_BODY int32_t MinIndex(const float* source, int32_t count, float* value, int32_t* index) {
    return Locate<Level>(source, count, value, index, Smaller{});
}

}  // namespace

// Above level 0 these entries may differ on NaN: for seven ones and then a NaN, starting on a
// 32-byte boundary, YSignal_Min_F32 gives NaN and YSignal_MinMax_F32 a minimum of 1.
YSIGNAL_LEVELS(YSignal_Max_F32, Max, (const float* source, int32_t count, float* result), (source, count, result))
YSIGNAL_LEVELS(YSignal_Min_F32, Min, (const float* source, int32_t count, float* result), (source, count, result))
YSIGNAL_LEVELS(YSignal_MinMax_F32, MinMax, (const float* source, int32_t count, float* min, float* max),
               (source, count, min, max))
YSIGNAL_LEVELS(YSignal_MaxIndex_F32, MaxIndex, (const float* source, int32_t count, float* value, int32_t* index),
               (source, count, value, index))
YSIGNAL_LEVELS(YSignal_MinIndex_F32, MinIndex, (const float* source, int32_t count, float* value, int32_t* index),
               (source, count, value, index))
