/*
 * Adds products of complex vectors to a third vector, and multiplies a real vector by a constant.
 * The checked functions test pointers, then the count, and then choose by processor level or by
 * the constant. The complex kernels split the range and hand each stretch to Accumulate with the
 * order of additions it needs, because the order decides the last bits.
 */
#include "base/primitives/extra/vector/elementwise.h"

#include "base/primitives/status.h"
#include "base/primitives/vector/vector_levels.h"

namespace {

// Three orders of the same sum, which round differently.
constexpr auto kSumFirst = []<typename T>(T a, T b, T sum) {
    return T{(a.re * b.re + sum.re) - a.im * b.im, (a.im * b.re + sum.im) + a.re * b.im};
};
constexpr auto kProductFirst = [](YCF32 a, YCF32 b, YCF32 sum) { return a * b + sum; };
// Swapping the factors changes only the imaginary part, where a.re * b.im is now added to the sum
// first.
constexpr auto kBaseline = [](YCF32 a, YCF32 b, YCF32 sum) { return kSumFirst(b, a, sum); };

template <typename T, typename Order>
void Accumulate(const T* a, const T* b, T* vector, int32_t begin, int32_t end, Order order) {
    for (int32_t i = begin; i < end; ++i) {
        YStoreElement(vector, i, order(YLoadElement(a, i), YLoadElement(b, i), YLoadElement(vector, i)));
    }
}

YSIGNAL_BODY int32_t MultiplyAccumulate(const YCF32* a, const YCF32* b, YCF32* vector, int32_t count) {
    if (!a || !b || !vector) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    if constexpr (Level == 0) {
        Accumulate(a, b, vector, 0, count, kBaseline);
    } else {
        YSignal_MultiplyAccumulate_Kernel(a, b, vector, count);
    }
    return kYSignalOk;
}

YSIGNAL_BODY int32_t MultiplyConstant(const float* source, float constant, float* destination, int32_t count) {
    if (!source || !destination) return kYSignalNullPointer;
    if (count < 1) return kYSignalBadLength;
    // Both shortcuts change results, not just speed: a multiplication by 0 would keep NaN, turn
    // infinity into NaN and give -0 for negative elements. A constant of -0 compares equal to 0
    // and lands there too.
    if (constant == 1) return YSIGNAL_AT(Level, YSignal_Move_F32)(source, destination, count);
    if (constant == 0) return YSIGNAL_AT(Level, YSignal_Zero_F32)(destination, count);
    YMapElements(source, destination, count, [constant](float x) { return x * constant; });
    return kYSignalOk;
}

}  // namespace

// Whole groups of four behind the head form the product first, unless all three vectors are aligned there.
void YSignal_MultiplyAccumulate_Kernel(const YCF32* a, const YCF32* b, YCF32* vector, int32_t count) {
    // The count must be at least 1, since the head isn't limited by it.
    const int32_t head = YOffset(vector, 16) == 8;
    const bool aligned = !YOffset(a + head, 16) && !YOffset(b + head, 16) && !YOffset(vector + head, 16);
    // With 10 elements and a head of 1, tail is 10 - 9 % 4 = 9: elements 1 to 8 form the product
    // first, 0 and 9 the sum. Where tail equals head, the middle stretch is empty.
    const int32_t tail = aligned || count < 5 ? head : count - (count - head) % 4;
    Accumulate(a, b, vector, 0, head, kSumFirst);
    Accumulate(a, b, vector, head, tail, kProductFirst);
    Accumulate(a, b, vector, tail, count, kSumFirst);
}

void YSignal_MultiplyAccumulate_Kernel(const YCF64* a, const YCF64* b, YCF64* vector, int32_t count) {
    Accumulate(a, b, vector, 0, count, kSumFirst);
}

YSIGNAL_LEVELS(YSignal_MultiplyAccumulate_CF32, MultiplyAccumulate,
               (const YCF32* a, const YCF32* b, YCF32* vector, int32_t count), (a, b, vector, count))
YSIGNAL_LEVELS(YSignal_MultiplyConstant_F32, MultiplyConstant,
               (const float* source, float constant, float* destination, int32_t count),
               (source, constant, destination, count))
