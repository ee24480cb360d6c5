/*
 * Checks the functions that clear, fill, copy, move, reverse and convert vectors, and the
 * allocator beside them. Results are compared as bits, on patterns that floating-point arithmetic
 * would alter. The Check templates take an array with one function for each of five levels and
 * hand it to SweepLevels, so one body serves several element types. Two tests change more than
 * their own vectors, namely the rounding mode and a large range of addresses, and put both back at
 * the end.
 */
#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cfenv>
#include <limits>
#include <numeric>

#include "base/primitives/level_harness.h"
#include "base/primitives/memory.h"
#include "base/primitives/vector/vector_levels.h"

namespace {

constexpr int kCount = 70;

// Patterns that a floating-point operation would change: signalling NaN among them.
template <typename T>
std::vector<T> Patterns() {
    std::vector<T> patterns(kCount);
    // The fixed seed gives the same patterns in each run, so a failure can be repeated.
    std::mt19937_64 random(3);
    for (T& pattern : patterns) {
        // For about half of the patterns all exponent bits of a float are set, which makes it a
        // NaN or an infinity. In a double the mask sets only the upper 8 of 11 exponent bits, so
        // there it takes three more random bits to make one.
        const uint64_t bits = random() | (random() & 1 ? uint64_t{0x7F800000'7F800000} : 0);
        // Copied as bytes, since passing the bits through a floating-point conversion could turn a
        // signalling NaN into a quiet one. A float takes the first four of the eight bytes.
        std::memcpy(&pattern, &bits, sizeof(T));
    }
    return patterns;
}

template <typename T>
void CheckZeroAndCopy(std::array<int32_t (*)(T*, int32_t), 5> zero,
                      std::array<int32_t (*)(const T*, T*, int32_t), 5> copy) {
    const auto patterns = Patterns<T>();
    SweepLevels(zero, [&](auto clear, int count, int gap) {
        // The vector starts full of patterns, so an element that was left out shows up in the
        // comparison with zeros.
        GuardedVector<T> vector(Start(patterns, count), gap);
        EXPECT_EQ(clear(vector.data(), count), 0);
        ExpectSameBits(vector.Get(), std::vector<T>(count, 0));
    });
    SweepLevels(copy, [&](auto duplicate, int count, int gap) {
        GuardedVector<T> source(Start(patterns, count), gap), destination(count);
        EXPECT_EQ(duplicate(source.data(), destination.data(), count), 0);
        ExpectSameBits(destination.Get(), Start(patterns, count));
    });
}

TEST(VectorMemory, ZeroAndCopy) {
    CheckZeroAndCopy<float>(LEVELS_OF(YSignal_Zero_F32), LEVELS_OF(YSignal_Copy_F32));
    CheckZeroAndCopy<double>(LEVELS_OF(YSignal_Zero_F64), LEVELS_OF(YSignal_Copy_F64));
}

template <typename T>
void CheckSet(std::array<int32_t (*)(T, T*, int32_t), 5> levels) {
    // A signalling NaN would be changed by arithmetic, and -0 would lose its sign if it were
    // treated as an ordinary zero.
    for (const T value : {std::numeric_limits<T>::signaling_NaN(), T(-0.0), T(0.7)}) {
        SweepLevels(levels, [&](auto set, int count, int gap) {
            GuardedVector<T> vector(count, gap);
            EXPECT_EQ(set(value, vector.data(), count), 0);
            ExpectSameBits(vector.Get(), std::vector<T>(count, value));
        });
    }
}

TEST(VectorMemory, SetWritesTheExactPattern) {
    CheckSet<float>(LEVELS_OF(YSignal_Set_F32));
    CheckSet<double>(LEVELS_OF(YSignal_Set_F64));
}

TEST(VectorMemory, MoveAllowsAnyOverlap) {
    const auto patterns = Patterns<float>();
    SweepLevels(LEVELS_OF(YSignal_Move_F32), [&](auto move, int count, int gap) {
        for (const int distance : {-9, -1, 0, 1, 4}) {
            // A negative distance moves towards the start: -9 gives from 9 and to 0, while 4 gives
            // from 0 and to 4. With a count of 20, 11 elements are moved, so even a distance of 9
            // fits exactly. Short vectors move one element and skip the distances that would leave
            // the vector.
            const int from = std::max(0, -distance), to = from + distance, moved = std::max(1, count - 9);
            if (std::max(from, to) + moved > count) continue;
            GuardedVector<float> vector(Start(patterns, count), gap);
            auto expected = Start(patterns, count);
            // Built from the untouched patterns, so the overlap can't affect the expected result.
            // Elements outside the target range must keep their old values.
            std::copy_n(patterns.begin() + from, moved, expected.begin() + to);
            EXPECT_EQ(move(vector.data() + from, vector.data() + to, moved), 0);
            ExpectSameBits(vector.Get(), expected);
        }
    });
}

TEST(VectorMemory, ReverseInPlace) {
    const auto patterns = Patterns<float>();
    SweepLevels(LEVELS_OF(YSignal_ReverseInPlace_F32), [&](auto reverse, int count, int gap) {
        GuardedVector<float> vector(Start(patterns, count), gap);
        auto expected = Start(patterns, count);
        std::ranges::reverse(expected);
        EXPECT_EQ(reverse(vector.data(), count), 0);
        ExpectSameBits(vector.Get(), expected);
    });
}

template <typename Integer>
void CheckConversion(std::array<int32_t (*)(const Integer*, float*, int32_t), 5> levels, std::vector<Integer> integers,
                     std::vector<float> floats) {
    // Repeats both lists in step until there are kCount elements, so that each special value meets
    // several positions. The lists must have the same length and must not be empty.
    for (size_t i = 0; integers.size() < kCount; ++i) {
        integers.push_back(integers[i]);
        floats.push_back(floats[i]);
    }
    SweepLevels(levels, [&](auto convert, int count, int gap) {
        GuardedVector<Integer> source(Start(integers, count), gap);
        GuardedVector<float> destination(count);
        EXPECT_EQ(convert(source.data(), destination.data(), count), 0);
        ExpectSameBits(destination.Get(), Start(floats, count));
    });
}

TEST(VectorMemory, IntegersBecomeFloatsInTheRoundingModeOfTheCaller) {
    CheckConversion<int16_t>(LEVELS_OF(YSignal_Convert_I16ToF32), {-32768, -1, 0, 32767}, {-32768, -1, 0, 32767});
    // Above 2^24 a float can't hold each integer. 16777217 and 16777219 lie halfway between two
    // floats and go to the even one, 16777216 and 16777220. Just below 2^31 the floats are 128
    // apart: 2147483584 is the midpoint and goes up to 2^31, while 2147483583 goes down to
    // 2147483520.
    const std::vector<int32_t> integers = {
        16777217, 16777219, 2147483583, 2147483584, 2147483647, std::numeric_limits<int32_t>::min(), -5};
    CheckConversion<int32_t>(LEVELS_OF(YSignal_Convert_I32ToF32), integers,
                             {16777216, 16777220, 2147483520, 2147483648.0f, 2147483648.0f, -2147483648.0f, -5});
    // The same integers now lose their excess instead: 16777219 becomes 16777218, and even
    // 2147483647 becomes 2147483520.
    std::fesetround(FE_TOWARDZERO);
    CheckConversion<int32_t>(LEVELS_OF(YSignal_Convert_I32ToF32), integers,
                             {16777216, 16777218, 2147483520, 2147483520, 2147483520, -2147483648.0f, -5});
    // The mode belongs to the thread and would otherwise change the arithmetic of the tests that
    // follow.
    std::fesetround(FE_TONEAREST);
}

// Two GiB of addresses that all show the same megabyte.
TEST(VectorMemory, ZeroReachesBeyondTwoGiB) {
    // 2^31 bytes are 2^29 floats. That count fits an int32_t, but the number of bytes is one more
    // than its largest value.
    constexpr size_t kWindow = 1 << 20, kBytes = size_t{1} << 31;
    const int file = memfd_create("window", 0);
    ASSERT_EQ(ftruncate(file, kWindow), 0);
    // Reserves the whole range first, without access or memory. The fixed mappings below replace
    // whatever lies at their addresses, so these must already belong to the test.
    auto* vector =
        static_cast<char*>(mmap(nullptr, kBytes, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0));
    ASSERT_NE(vector, MAP_FAILED);
    for (size_t at = 0; at < kBytes; at += kWindow) {
        ASSERT_NE(mmap(vector + at, kWindow, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_FIXED, file, 0), MAP_FAILED);
    }
    // The byte appears at the same offset in all 2048 windows, and a zero written through any of
    // them clears it.
    vector[12345] = 1;
    EXPECT_EQ(YSignal_Zero_F32(reinterpret_cast<float*>(vector), kBytes / sizeof(float)), 0);
    EXPECT_EQ(vector[12345], 0);
    munmap(vector, kBytes);
    close(file);
}

TEST(VectorMemory, RefusesNullAndEmptyVectors) {
    ExpectRefusals(LEVELS_OF(YSignal_Zero_F32));
    ExpectRefusals(LEVELS_OF(YSignal_Zero_F64));
    ExpectRefusals(LEVELS_OF(YSignal_ZeroBytes));
    ExpectRefusals(LEVELS_OF(YSignal_Set_F32));
    ExpectRefusals(LEVELS_OF(YSignal_Set_F64));
    ExpectRefusals(LEVELS_OF(YSignal_Copy_F32));
    ExpectRefusals(LEVELS_OF(YSignal_Copy_F64));
    ExpectRefusals(LEVELS_OF(YSignal_CopyBytes));
    ExpectRefusals(LEVELS_OF(YSignal_Move_F32));
    ExpectRefusals(LEVELS_OF(YSignal_ReverseInPlace_F32));
    ExpectRefusals(LEVELS_OF(YSignal_Convert_I16ToF32));
    ExpectRefusals(LEVELS_OF(YSignal_Convert_I32ToF32));
}

TEST(VectorMemory, AllocatedBlocksAreAlignedForEveryLevel) {
    // Sizes of zero and below give null, and freeing null has to be harmless.
    EXPECT_EQ(YSignal_Malloc(0), nullptr);
    EXPECT_EQ(YSignal_Malloc(-1), nullptr);
    YSignal_Free(nullptr);
    for (int bytes = 1; bytes < 100; ++bytes) {
        void* block = YSignal_Malloc(bytes);
        // 32 bytes is the width of a 256-bit register, so aligned loads and stores of that size
        // work on the block.
        EXPECT_EQ(reinterpret_cast<uintptr_t>(block) % 32, 0u);
        std::memset(block, 1, bytes);
        YSignal_Free(block);
    }
}

}  // namespace
