/*
 * Computes the dot product of two float vectors. DotProduct() refuses bad arguments, then picks a
 * summation by level and count: SumInTwo() at level 0, otherwise SumFew() below 16 elements and
 * SumInFour() from there on. The alignment of the vectors decides how products are spread over the
 * sums, so it affects the rounding too.
 */
#include <emmintrin.h>

#include "base/primitives/status.h"
#include "base/primitives/vector/vector_levels.h"

// Sums in single precision depend on their order, and matching compares such sums. So the order below is fixed for each
// level: which elements a lane adds up, and in what order the lanes are added in the end.
namespace {

// Adds lanes as (0 + 2) + (1 + 3), not from left to right; another grouping may round differently.
YSIGNAL_INLINE float AddLanes(__m128 sums) {
    const __m128 pairs = _mm_add_ps(sums, _mm_movehl_ps(sums, sums));
    return _mm_cvtss_f32(pairs) + _mm_cvtss_f32(_mm_shuffle_ps(pairs, pairs, 1));
}

// Borrows the two vectors and forms products by index. Nothing checks the bounds, so callers must
// keep i, or i + 3 for Four(), below the count.
struct Products {
    const float *a, *b;

    YSIGNAL_LAMBDA float One(int32_t i) const {
        const YLoose<float>*x = a + i, *y = b + i;
        return *x * *y;
    }
    YSIGNAL_LAMBDA __m128 Four(int32_t i) const { return _mm_mul_ps(_mm_loadu_ps(a + i), _mm_loadu_ps(b + i)); }
};

// Level 0: two vector sums from where `b` is aligned, the ends one by one.
YSIGNAL_INLINE float SumInTwo(Products products, int32_t count) {
    // Elements before `b` reaches a 16-byte boundary: an offset of 4 gives 12 / 4 = 3, an offset
    // of 0 gives 0.
    const auto head = static_cast<int32_t>((16 - YOffset(products.b, 16)) % 16 / sizeof(float));
    float sum = 0;
    int32_t i = 0;
    if (YOffset(products.b, sizeof(float)) == 0 && count >= head + 8) {
        for (; i < head; ++i) sum += products.One(i);
        // The sum of the head starts in lane 0 and is rounded along with that lane.
        __m128 first = _mm_set_ss(sum), second = _mm_setzero_ps();
        for (; count - i >= 8; i += 8) {
            first = _mm_add_ps(first, products.Four(i));
            second = _mm_add_ps(second, products.Four(i + 4));
        }
        sum = AddLanes(_mm_add_ps(first, second));
    }
    for (; i < count; ++i) sum += products.One(i);
    return sum;
}

YSIGNAL_INLINE float SumFew(Products products, int32_t count) {
    float even = 0, odd = 0;
    int32_t i = 0;
    for (; i < count - 1; i += 2) {
        even += products.One(i);
        odd += products.One(i + 1);
    }
    // An odd last product joins `odd`: three elements give (p1 + p2) + p0.
    if (i < count) odd += products.One(i);
    return odd + even;
}

// Levels 1 to 4: up to four vector sums. They differ in what they do when the two vectors aren't aligned alike.
YSIGNAL_BODY float SumInFour(Products products, int32_t count) {
    const auto [a, b] = products;
    __m128 first = _mm_setzero_ps(), second = first, third = first, fourth = first;
    int32_t i = 0;
    const auto add_until_aligned = [&](const float* vector) YSIGNAL_LAMBDA {
        for (; i < count && YOffset(vector + i, 16); ++i) first = _mm_add_ss(first, _mm_set_ss(products.One(i)));
    };
    const bool loose_a = YOffset(a, sizeof(float)), loose_b = YOffset(b, sizeof(float));
    bool by_sixteen = true, by_twelve = false;
    if constexpr (Level == 1) {
        // A vector off the float grid never reaches a 16-byte boundary. If both are, the walk
        // along `b` takes every element and leaves nothing for the loops below.
        add_until_aligned(loose_b && !loose_a ? a : b);
    } else if (loose_a || loose_b) {
        by_sixteen = false;
    } else {
        if (YOffset(a, 16) && YOffset(b, 16)) add_until_aligned(b);
        by_twelve = YOffset(a + i, 16) || YOffset(b + i, 16);
    }
    if (by_twelve) {
        // At least 13 elements remain here, since the count is 16 or more and alignment took at
        // most 3. With 40 and none taken, the steps are 4, then 12 twice, and the last 12 go in
        // pairs.
        first = _mm_add_ps(first, products.Four(i));
        for (i += 4; count - i >= 16; i += 12) {
            first = _mm_add_ps(first, products.Four(i));
            second = _mm_add_ps(second, products.Four(i + 4));
            third = _mm_add_ps(third, products.Four(i + 8));
        }
    } else if (by_sixteen) {
        for (; count - i >= 16; i += 16) {
            first = _mm_add_ps(first, products.Four(i));
            second = _mm_add_ps(second, products.Four(i + 4));
            third = _mm_add_ps(third, products.Four(i + 8));
            fourth = _mm_add_ps(fourth, products.Four(i + 12));
        }
    }
    for (; i < count - 1; i += 2) {
        first = _mm_add_ps(first, _mm_setr_ps(products.One(i), products.One(i + 1), 0, 0));
    }
    if (i < count) first = _mm_add_ss(first, _mm_set_ss(products.One(i)));
    return AddLanes(_mm_add_ps(_mm_add_ps(first, second), _mm_add_ps(third, fourth)));
}

YSIGNAL_BODY int32_t DotProduct(const float* a, const float* b, int32_t count, float* result) {
    if (!a || !b || !result) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    const Products products{a, b};
    if constexpr (Level == 0) {
        *result = SumInTwo(products, count);
    } else {
        *result = count < 16 ? SumFew(products, count) : SumInFour<Level>(products, count);
    }
    return kYSignalOk;
}

}  // namespace

YSIGNAL_LEVELS(YSignal_DotProduct_F32, DotProduct, (const float* a, const float* b, int32_t count, float* result),
               (a, b, count, result))
