/*
 * Checks the search for the smallest and largest element, with and without its place. For random
 * values std::min_element and std::max_element are the reference; the other tests use small
 * made-up vectors for what depends on position, on the mode of the processor or on the sign of a
 * zero. Levels are called by their number up to YSignal_ProcessorLevel, as the tables also hold
 * levels beyond it when the processor is an older one.
 */
#include <xmmintrin.h>

#include <algorithm>
#include <limits>

#include "base/primitives/level_harness.h"
#include "base/primitives/vector/vector_levels.h"

namespace {

constexpr float kNaN = std::numeric_limits<float>::quiet_NaN();

TEST(VectorExtremes, ValuesAndFirstPlaces) {
    // Few different values, so that every extreme occurs several times.
    auto values = RandomValues<float>(5000, 3);
    for (float& value : values) value = std::round(value);
    // Lengths just below, at and just above 2048, and twice that, are where a level that works in
    // blocks of this size could go wrong.
    const std::vector<int> long_ones = {2047, 2048, 2049, 2100, 4096, 5000};
    // Both algorithms return the first of equal elements, which fixes the place expected below.
    // Rounding can leave zeros of either sign in the values; they compare equal, so the sign of a
    // zero is not checked here.
    const auto smallest = [&](int count) { return std::min_element(values.begin(), values.begin() + count); };
    const auto largest = [&](int count) { return std::max_element(values.begin(), values.begin() + count); };

    SweepLevels(
        LEVELS_OF(YSignal_Min_F32),
        [&](auto find, int count, int gap) {
            GuardedVector<float> source(Start(values, count), gap);
            float result;
            EXPECT_EQ(find(source.data(), count, &result), 0);
            EXPECT_EQ(result, *smallest(count));
        },
        long_ones);
    SweepLevels(
        LEVELS_OF(YSignal_Max_F32),
        [&](auto find, int count, int gap) {
            GuardedVector<float> source(Start(values, count), gap);
            float result;
            EXPECT_EQ(find(source.data(), count, &result), 0);
            EXPECT_EQ(result, *largest(count));
        },
        long_ones);
    SweepLevels(
        LEVELS_OF(YSignal_MinMax_F32),
        [&](auto find, int count, int gap) {
            GuardedVector<float> source(Start(values, count), gap);
            float min, max;
            EXPECT_EQ(find(source.data(), count, &min, &max), 0);
            EXPECT_EQ(min, *smallest(count));
            EXPECT_EQ(max, *largest(count));
        },
        long_ones);
    // Covers both functions that report a place. The place counts from the start of the source,
    // and of several equal extremes the first must be named.
    const auto check_index = [&](const auto& levels, const auto& extreme) {
        SweepLevels(
            levels,
            [&](auto find, int count, int gap) {
                GuardedVector<float> source(Start(values, count), gap);
                float result, alone;
                int32_t index;
                EXPECT_EQ(find(source.data(), count, &result, &index), 0);
                EXPECT_EQ(result, *extreme(count));
                EXPECT_EQ(index, extreme(count) - values.begin());
                // The place is optional: with a null pointer for it the call must succeed and find
                // the same value.
                EXPECT_EQ(find(source.data(), count, &alone, nullptr), 0);
                EXPECT_EQ(alone, result);
            },
            long_ones);
    };
    check_index(LEVELS_OF(YSignal_MinIndex_F32), smallest);
    check_index(LEVELS_OF(YSignal_MaxIndex_F32), largest);
}

TEST(VectorExtremes, ASinglePeakIsFoundWhereverItLies) {
    std::vector<float> values(2200, 1);
    // One vector serves all rounds. It holds a single 2 among ones at the time of each call, so
    // the reported place can only be the one just written.
    GuardedVector<float> source(values, 4);
    for (int level = 0; level <= YSignal_ProcessorLevel; ++level) {
        for (int place = 0; place < 2200; ++place) {
            source.data()[place] = 2;
            float value;
            int32_t index;
            LEVELS_OF(YSignal_MaxIndex_F32)[level](source.data(), 2200, &value, &index);
            ASSERT_EQ(index, place) << "level " << level;
            // Put back, or the peak of this round would be the first one found in the next.
            source.data()[place] = 1;
        }
    }
}

// As some hosts set the processor: 1e-40 is a zero then, though no element has a zero's bits.
TEST(VectorExtremes, ADenormalNumberIsFoundWhenTheProcessorTakesItForZero) {
    // Taken for zero, 1e-40 is still the smallest among ones and -1e-40 the largest among minus
    // ones. A level that finds the value first and then looks for its bits would search for a zero
    // that the vector doesn't contain.
    const struct {
        float others, denormal;
        std::array<decltype(&YSignal_MinIndex_F32), 5> levels;
    } cases[] = {{1, 1e-40f, LEVELS_OF(YSignal_MinIndex_F32)}, {-1, -1e-40f, LEVELS_OF(YSignal_MaxIndex_F32)}};
    for (const auto& [others, denormal, levels] : cases) {
        std::vector<float> values(64, others);
        values[42] = denormal;
        GuardedVector<float> source(values, 0);
        for (int level = 0; level <= YSignal_ProcessorLevel; ++level) {
            const unsigned mode = _mm_getcsr();
            _mm_setcsr(mode | 0x8040);  // denormals are zeros, as operands and as results
            float value;
            int32_t index;
            levels[level](source.data(), 64, &value, &index);
            // The caller's mode returns before the checks, so that these compare in the usual way
            // and later tests are not affected.
            _mm_setcsr(mode);
            EXPECT_EQ(index, 42) << "level " << level;
            // Wide enough for both answers, the denormal number itself and the zero it is taken
            // for.
            EXPECT_NEAR(value, 0, 1e-39);
        }
    }
}

// What callers on the common processors see: the later of two zeros, and a NaN only when it comes last.
TEST(VectorExtremes, EqualAndUnorderedElementsFollowThePlaceNotTheAddress) {
    const struct {
        // Level 0 keeps the first element unless a later one is really smaller, so an equal or
        // unordered second one never replaces it. The levels above give the second in these cases,
        // as the SSE minimum instruction does with its second operand.
        float first, second, level_0, above;
    } cases[] = {{0.0f, -0.0f, 0.0f, -0.0f}, {-0.0f, 0.0f, -0.0f, 0.0f}, {kNaN, 1, kNaN, 1}, {1, kNaN, 1, kNaN}};
    for (const auto& [first, second, level_0, above] : cases) {
        // Shifts the pair through 32 bytes in steps of one float. The answer may depend on which
        // element comes first but not on where the pair lies.
        for (int gap = 0; gap < 32; gap += 4) {
            GuardedVector<float> source(std::vector{first, second}, gap);
            for (int level = 0; level <= YSignal_ProcessorLevel; ++level) {
                // A vector of one element, because only its bits tell -0 from 0, and a NaN is not
                // equal to itself.
                std::vector<float> result(1);
                LEVELS_OF(YSignal_Min_F32)[level](source.data(), 2, result.data());
                ExpectSameBits(result, {level == 0 ? level_0 : above});
            }
        }
    }
}

TEST(VectorExtremes, RefusesNullAndEmptyVectors) {
    ExpectRefusals(LEVELS_OF(YSignal_Min_F32));
    ExpectRefusals(LEVELS_OF(YSignal_Max_F32));
    ExpectRefusals(LEVELS_OF(YSignal_MinMax_F32));
    ExpectRefusals(LEVELS_OF(YSignal_MinIndex_F32), 1);
    ExpectRefusals(LEVELS_OF(YSignal_MaxIndex_F32), 1);
}

}  // namespace
