/*
 * Multiplies two vectors element by element and adds up the products in a fixed pattern of partial
 * sums. Each kernel describes its pattern as an Order, some of them by the addresses; Dot follows
 * it through head, groups and rest and folds the eight sums into one. ScaledDot puts a factor and
 * a saturating rounding behind Dot. Floating-point addition isn't associative, so a changed digit
 * can change the last bits of a result.
 */
#include "base/primitives/extra/vector/dot_product.h"

#include <array>
#include <string_view>

#include "base/primitives/extra/float_control.h"
#include "base/primitives/extra/rounding.h"
#include "base/primitives/levels.h"

namespace {

// Which of eight partial sums takes each product, one digit an element. They are folded as
// ((0 + 1) + (2 + 3)) + ((4 + 5) + (6 + 7)).
struct Order {
    int32_t head = 0;              // so many elements go to sum 0 first
    std::string_view group = "0";  // then whole groups,
    int32_t spare = 0;             // as long as so many elements lie behind the group
    std::string_view rest = "0";   // and this over and over for what is left
};

// The elements before a 16-byte boundary; all of them where none lies on one.
template <typename T>
int32_t UntilAligned(const T* vector, int32_t count) {
    // An int16_t vector 6 bytes behind a boundary has (16 - 6) / 2 = 5 elements before the next
    // one. The modulo turns the 16 of an aligned vector into 0.
    return YOffset(vector, sizeof(T)) ? count : (16 - YOffset(vector, 16)) % 16 / sizeof(T);
}

template <typename Sum, typename A, typename B>
Sum Dot(const A* a, const B* b, int32_t count, const Order& order = {}) {
    std::array<Sum, 8> by_real{}, by_imaginary{};  // b times the two parts of a
    int32_t i = 0;
    const auto add_next_to = [&](char digit) {
        const auto x = YWithParts<YPartOf<Sum>>(YLoadElement(a, i));
        // The index moves on here, so `a` has to be loaded first.
        const Sum y = YWithParts<YPartOf<Sum>>(YLoadElement(b, i++));
        const int slot = digit - '0';
        if constexpr (kYIsComplex<A>) {
            by_real[slot] = by_real[slot] + x.re * y;
            by_imaginary[slot] = by_imaginary[slot] + x.im * y;
        } else {
            by_real[slot] = by_real[slot] + x * y;
        }
    };
    while (i < std::min(order.head, count)) add_next_to('0');
    // An empty group would keep this loop going forever. With six digits and 6 to spare, 20
    // elements make two groups and leave 8 for `rest`.
    while (count - i >= std::ssize(order.group) + order.spare) {
        for (const char digit : order.group) add_next_to(digit);
    }
    for (int32_t k = 0, left = count - i; k < left; ++k) add_next_to(order.rest[k % order.rest.size()]);

    std::array<Sum, 8> s = by_real;
    if constexpr (kYIsComplex<A>) {
        // Adds i times the second sum to the first: its imaginary part is subtracted from the real
        // one, its real part added to the imaginary one.
        for (size_t k = 0; k < s.size(); ++k) s[k] = {s[k].re - by_imaginary[k].im, s[k].im + by_imaginary[k].re};
    }
    return ((s[0] + s[1]) + (s[2] + s[3])) + ((s[4] + s[5]) + (s[6] + s[7]));
}

template <typename A, typename B>
void ScaledDot(const A* a, const B* b, int32_t count, B* result, double factor, const Order& order = {}) {
    // Set before the sum, not just before the last rounding: the product of two 32-bit integers
    // can need more than the 53 bits of a double.
    const uint32_t caller = YSignal_SetMXCSRRounding(kYMXCSRToNearest);
    const auto sum = Dot<std::conditional_t<kYIsComplex<B>, YCF64, double>>(a, b, count, order);
    *result =
        YEachPart(factor * sum, [](double part) { return part == part ? YRoundSaturated<int32_t>(part) : INT32_MIN; });
    // To nearest is 0 in these bits, so a caller already in that mode needs nothing restored.
    if (caller & kYMXCSRRounding) YSignal_SetMXCSR(caller);
}

}  // namespace

void YSignal_DotProduct_Kernel(const float* a, const float* b, int32_t count, double* result) {
    *result = Dot<double>(a, b, count, {.group = "021302", .rest = "1"});
}

void YSignal_DotProduct_Kernel(const float* a, const YCF32* b, int32_t count, YCF64* result) {
    *result = Dot<YCF64>(a, b, count, {.head = YOffset(a, 8) >= 4, .group = "0101", .rest = "1"});
}

void YSignal_DotProduct_Kernel(const YCF32* a, const YCF32* b, int32_t count, YCF64* result) {
    *result = Dot<YCF64>(a, b, count);
}

void YSignal_DotProduct_Kernel(const float* a, const YCF32* b, int32_t count, YCF32* result) {
    const bool head = YOffset(b, 16) == 8;
    const bool loose = YOffset(b, 8) || (head && YOffset(a, 4));
    *result = Dot<YCF32>(a, b, count, {.head = head, .group = loose ? "021302" : "021302130213"});
}

void YSignal_DotProduct_Kernel(const YCF32* a, const YCF32* b, int32_t count, YCF32* result) {
    // One element goes ahead if neither vector is on a 16-byte boundary but at least one is on an
    // 8-byte boundary.
    const bool head = YOffset(a, 16) && YOffset(b, 16) && !(YOffset(a, 8) && YOffset(b, 8));
    *result = Dot<YCF32>(a, b, count, {.head = head, .group = "01"});
}

void YSignal_DotProduct_Kernel(const double* a, const double* b, int32_t count, double* result) {
    // The head aligns b, or `a` where b is off the 8-byte grid. If both are off it, all elements
    // go to sum 0.
    const int32_t head = UntilAligned(YOffset(b, 8) ? a : b, count);
    const Order alike{.head = head, .group = "04152637", .rest = "04"}, unlike{.head = head, .group = "041526"};
    *result = Dot<double>(a, b, count, YOffset(a, 16) == YOffset(b, 16) ? alike : unlike);
}

void YSignal_DotProduct_Kernel(const double* a, const YCF64* b, int32_t count, YCF64* result) {
    *result = Dot<YCF64>(a, b, count, {.group = YOffset(b, 16) ? "232" : "0123"});
}

void YSignal_DotProduct_Kernel(const YCF64* a, const YCF64* b, int32_t count, YCF64* result) {
    *result = Dot<YCF64>(a, b, count);
}

// A product is at most 2^30 and count below 2^31, so the sum stays below 2^61 and the order can't
// matter.
void YSignal_DotProduct_Kernel(const int16_t* a, const int16_t* b, int32_t count, int64_t* result) {
    *result = Dot<int64_t>(a, b, count);
}

void YSignal_DotProduct_Kernel(const int16_t* a, const YCI16* b, int32_t count, YCI64* result) {
    *result = Dot<YCI64>(a, b, count);
}

void YSignal_DotProduct_Kernel(const YCI16* a, const YCI16* b, int32_t count, YCI64* result) {
    *result = Dot<YCI64>(a, b, count);
}

void YSignal_DotProductScaled_Kernel(const int32_t* a, const int32_t* b, int32_t count, int32_t* result,
                                     double factor) {
    ScaledDot(a, b, count, result, factor, {.group = "021302", .spare = 6});
}

void YSignal_DotProductScaled_Kernel(const int32_t* a, const YCI32* b, int32_t count, YCI32* result, double factor) {
    ScaledDot(a, b, count, result, factor, {.group = "0101", .spare = 4});
}

void YSignal_DotProductScaled_Kernel(const YCI32* a, const YCI32* b, int32_t count, YCI32* result, double factor) {
    ScaledDot(a, b, count, result, factor);
}

void YSignal_DotProductScaled_Kernel(const int16_t* a, const int32_t* b, int32_t count, int32_t* result,
                                     double factor) {
    // A group of eight 16-bit elements is 16 bytes long, so `a` stays aligned from group to group.
    ScaledDot(a, b, count, result, factor, {.head = UntilAligned(a, count), .group = "02130213"});
}
