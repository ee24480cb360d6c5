/*
 * Checks the float dot product to the last bit by repeating, in scalar code, the order in which
 * each level adds its products. Expected sums directly for level 0 and for fewer than 16 elements;
 * otherwise LanesOf names the partial sum of each element and Expected folds the sixteen sums into
 * one. Rounding makes the result of a float sum depend on its order, so this model and the levels
 * can only change together.
 */
#include "base/primitives/level_harness.h"
#include "base/primitives/vector/vector_levels.h"

namespace {

// The sixteen partial sums of a level and which of them each element goes to, in the order of the elements.
std::vector<int> LanesOf(int level, int count, size_t a, size_t b) {
    std::vector<int> lanes;
    const auto left = [&] { return count - static_cast<int>(lanes.size()); };
    // Elements go singly to sum 0 until the next one lies on a multiple of 16: an address ending
    // in 4 takes three. An address that is no multiple of 4 never gets there, so all elements are
    // used up.
    const auto one_by_one_until_aligned = [&](size_t address) {
        while (left() && (address + 4 * lanes.size()) % 16) lanes.push_back(0);
    };
    const auto group = [&](int width) {
        for (int lane = 0; lane < width; ++lane) lanes.push_back(lane);
    };
    if (level == 1) {
        // The second operand decides, unless only the first one lies on a multiple of 4. If
        // neither does, the whole vector goes to sum 0.
        one_by_one_until_aligned(b % 4 && a % 4 == 0 ? a : b);
        while (left() >= 16) group(16);
    } else if (a % 4 == 0 && b % 4 == 0) {
        // Nothing is taken singly when one of the operands is aligned already. With remainders 4
        // and 8, two elements bring b to 0 and a to 12, and the unequal branch follows.
        if (a % 16 && b % 16) one_by_one_until_aligned(b);
        if (a % 16 == b % 16) {
            while (left() >= 16) group(16);
        } else {
            // There is no check of what is left, since Expected calls with at least 16 elements
            // and at most three were taken before. The groups of 12 then need 16 elements left,
            // not 12: of 35 elements without a head, 4 + 12 + 12 are grouped and 7 remain for the
            // pairs.
            group(4);
            while (left() >= 16) group(12);
        }
    }
    while (left() >= 2) group(2);
    // An odd last element joins sum 0. Above level 1, an address that is no multiple of 4 skips
    // the larger groups, and pairs cover the whole vector.
    if (left()) lanes.push_back(0);
    return lanes;
}

float Expected(int level, const std::vector<float>& a, const std::vector<float>& b, size_t a_address,
               size_t b_address) {
    const int count = static_cast<int>(a.size());
    const auto product = [&](int i) { return a[i] * b[i]; };
    const auto sum_lanes = [](const float* s) { return (s[0] + s[2]) + (s[1] + s[3]); };
    float lanes[16] = {};
    if (level == 0) {
        // Elements before b reaches a multiple of 16: a remainder of 4 gives (16 - 4) / 4 = 3, a
        // remainder of 0 gives none.
        const int head = b_address % 4 ? 0 : static_cast<int>((16 - b_address % 16) % 16 / 4);
        float sum = 0;
        int i = 0;
        // The head is only treated apart if a whole group of eight follows it. With a head of 3
        // and a count of 10, everything is added from left to right instead.
        if (b_address % 4 == 0 && count >= head + 8) {
            while (i < head) lanes[0] += product(i++);
            for (; count - i >= 8; i += 8) {
                for (int lane = 0; lane < 8; ++lane) lanes[lane] += product(i + lane);
            }
            for (int lane = 0; lane < 4; ++lane) lanes[lane] += lanes[lane + 4];
            sum = sum_lanes(lanes);
        }
        while (i < count) sum += product(i++);
        return sum;
    }
    if (count < 16) {
        // Odd places go to the second sum, and so does the last element wherever it lies: of five,
        // 0 and 2 form the first sum and 1, 3 and 4 the second.
        for (int i = 0; i < count; ++i) lanes[i % 2 || i == count - 1] += product(i);
        return lanes[0] + lanes[1];
    }
    const auto places = LanesOf(level, count, a_address, b_address);
    for (int i = 0; i < count; ++i) lanes[places[i]] += product(i);
    for (int lane = 0; lane < 4; ++lane) {
        lanes[lane] = (lanes[lane] + lanes[lane + 4]) + (lanes[lane + 8] + lanes[lane + 12]);
    }
    return sum_lanes(lanes);
}

// Matching compares dot products, so their last bits must not depend on the compiler.
TEST(VectorDotProduct, AddsInTheOrderOfItsLevelAndAddresses) {
    const auto a = RandomValues<float>(200, 10, 1), b = RandomValues<float>(200, 10, 2);
    for (int level = 0; level <= YSignal_ProcessorLevel; ++level) {
        const auto dot_product = LEVELS_OF(YSignal_DotProduct_F32)[level];
        // The two halves of this number run through every pair of gaps from 0 to 15, including
        // those that leave floats off their natural alignment.
        for (int gaps = 0; gaps < 256; ++gaps) {
            for (const int count : {1, 2, 3, 7, 8, 9, 11, 14, 15, 16, 17, 19, 20, 31, 32, 33, 35, 50, 67, 200}) {
                GuardedVector<float> x(Start(a, count), gaps % 16), y(Start(b, count), gaps / 16);
                float result;
                ASSERT_EQ(dot_product(x.data(), y.data(), count, &result), 0);
                const auto x_address = reinterpret_cast<size_t>(x.data());
                const auto y_address = reinterpret_cast<size_t>(y.data());
                ASSERT_EQ(result, Expected(level, x.Get(), y.Get(), x_address, y_address))
                    << "level " << level << ", count " << count << ", offsets " << x_address % 16 << " and "
                    << y_address % 16;
            }
        }
    }
}

TEST(VectorDotProduct, KnownSums) {
    // Floats near 1e8 are 8 apart, so 1e8 + 1 is 1e8 again. Level 0 has eight sums: 1e8 and -1e8
    // cancel in the first and the 1 survives in the fifth. The higher levels have sixteen and add
    // the 1 to 1e8 while folding, where it is lost.
    alignas(16) float a[16] = {1e8f, 0, 0, 0, 1, 0, 0, 0, -1e8f}, ones[16];
    std::fill(ones, ones + 16, 1.0f);
    for (int level = 0; level <= YSignal_ProcessorLevel; ++level) {
        float result;
        LEVELS_OF(YSignal_DotProduct_F32)[level](a, ones, 16, &result);
        EXPECT_EQ(result, level == 0 ? 1 : 0);
        const float two = 2, three = 3;
        LEVELS_OF(YSignal_DotProduct_F32)[level](&two, &three, 1, &result);
        EXPECT_EQ(result, 6);
    }
    ExpectRefusals(LEVELS_OF(YSignal_DotProduct_F32));
}

}  // namespace
