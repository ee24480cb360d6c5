#pragma once

#include <gtest/gtest.h>
#include <sys/mman.h>

#include <array>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <new>
#include <random>
#include <span>
#include <string>
#include <tuple>
#include <type_traits>
#include <vector>

#include "base/primitives/levels.h"

// Runs every processor level of a primitive in one process, at all the lengths and addresses that change its path:
//
//   SweepLevels(LEVELS_OF(YSignal_Square_F32), [&](auto square, int count, int gap) {
//       GuardedVector<float> source(Start(values, count), gap), destination(count, 0);
//       EXPECT_EQ(square(source.data(), destination.data(), count), 0);
//       ExpectSameBits(destination.Get(), Start(expected, count));
//   });
//
// The sweep stops at the first failure and tells level, length and gap. It skips levels this processor lacks.

#define LEVELS_OF(name) \
    std::array { &name##_L0, &name##_L1, &name##_L2, &name##_L3, &name##_L4 }

template <typename Function, typename Check>
void SweepLevels(const std::array<Function, 5>& levels, Check check, std::vector<int> more_lengths = {}) {
    std::vector<int> lengths(70);
    for (int i = 0; i < 70; ++i) lengths[i] = i + 1;
    lengths.insert(lengths.end(), more_lengths.begin(), more_lengths.end());
    for (int level = 0; level <= YSignal_ProcessorLevel; ++level) {
        for (const int count : lengths) {
            for (int gap = 0; gap < 16; ++gap) {
                SCOPED_TRACE("level " + std::to_string(level) + ", length " + std::to_string(count) + ", gap " +
                             std::to_string(gap));
                check(levels[level], count, gap);
                if (testing::Test::HasFailure()) return;
            }
        }
    }
}

// A vector that ends `gap` bytes before an unreadable page. Over all lengths and gaps 0 to 15 it starts at every
// offset from a 16-byte boundary, multiples of the element size or not. Fails when anything around it was written.
template <typename T>
class GuardedVector {
public:
    explicit GuardedVector(std::span<const T> values, int gap = 0) : bytes_(values.size_bytes()), gap_(gap) {
        room_ = (bytes_ + gap_ + kFront + kPage - 1) / kPage * kPage;
        if (room_ == kPage && !Spare().empty()) {  // mapping anew for each of 100,000 vectors takes minutes
            memory_ = Spare().back();
            Spare().pop_back();
        } else {
            memory_ = static_cast<std::byte*>(
                mmap(nullptr, room_ + kPage, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0));
            if (memory_ == MAP_FAILED) throw std::bad_alloc();
            mprotect(memory_ + room_, kPage, PROT_NONE);
        }
        std::memset(Begin() - kFront, kMark, kFront);
        std::memset(Begin() + bytes_, kMark, gap_);
        if (bytes_) std::memcpy(Begin(), values.data(), bytes_);
    }
    explicit GuardedVector(int count, int gap = 0) : GuardedVector(std::vector<T>(count, T(77)), gap) {}
    GuardedVector(const GuardedVector&) = delete;
    GuardedVector& operator=(const GuardedVector&) = delete;

    ~GuardedVector() {
        for (size_t i = 0; i < kFront; ++i) EXPECT_EQ(Begin()[-1 - ptrdiff_t(i)], std::byte{kMark}) << "before: " << i;
        for (size_t i = 0; i < gap_; ++i) EXPECT_EQ(Begin()[bytes_ + i], std::byte{kMark}) << "behind: " << i;
        if (room_ == kPage) {
            Spare().push_back(memory_);
        } else {
            munmap(memory_, room_ + kPage);
        }
    }

    T* data() { return reinterpret_cast<T*>(Begin()); }

    std::vector<T> Get() const {
        std::vector<T> values(bytes_ / sizeof(T));
        std::memcpy(values.data(), Begin(), bytes_);
        return values;
    }

private:
    static constexpr size_t kPage = 4096, kFront = 32;
    static constexpr unsigned char kMark = 0xB7;
    static std::vector<std::byte*>& Spare() {
        static std::vector<std::byte*> spare;
        return spare;
    }
    std::byte* Begin() const { return memory_ + room_ - gap_ - bytes_; }

    size_t bytes_, gap_, room_;
    std::byte* memory_;
};

// Null pointers are refused first (-8), then a count below 1 (-6), at every level, and nothing is written. The last
// `optional` pointers may be null.
template <typename... Arguments>
void ExpectRefusals(const std::array<int32_t (*)(Arguments...), 5>& levels, size_t optional = 0) {
    alignas(16) std::array<std::byte, 64> memory{}, before{};
    const auto valid = [&]<typename T>(T*) {
        if constexpr (std::is_pointer_v<T>) {
            return reinterpret_cast<T>(memory.data());
        } else {
            return T(2);
        }
    };
    const auto call_with = [&](auto level, size_t changed, int32_t count) {
        std::tuple<Arguments...> arguments{valid(static_cast<Arguments*>(nullptr))...};
        size_t place = 0;
        std::apply(
            [&](auto&... argument) {
                const auto set = [&]<typename T>(T& value) {
                    if constexpr (std::is_same_v<T, int32_t>) value = count;
                    if constexpr (std::is_pointer_v<T>) {
                        if (place == changed) value = nullptr;
                    }
                    ++place;
                };
                (set(argument), ...);
            },
            arguments);
        return std::apply(level, arguments);
    };
    constexpr bool is_pointer[] = {std::is_pointer_v<Arguments>...};
    for (int level = 0; level <= YSignal_ProcessorLevel; ++level) {
        SCOPED_TRACE("level " + std::to_string(level));
        for (size_t i = 0; i < sizeof...(Arguments) - optional; ++i) {
            if (!is_pointer[i]) continue;
            EXPECT_EQ(call_with(levels[level], i, 0), -8) << "argument " << i;
        }
        constexpr size_t kNone = sizeof...(Arguments);
        EXPECT_EQ(call_with(levels[level], kNone, 0), -6);
        EXPECT_EQ(call_with(levels[level], kNone, -3), -6);
    }
    EXPECT_EQ(memory, before);
}

template <typename T>
std::vector<T> Start(const std::vector<T>& values, size_t count) {
    return {values.begin(), values.begin() + static_cast<ptrdiff_t>(count)};
}

// Equal to the last bit: NaN payloads and the sign of zero too.
template <typename T>
void ExpectSameBits(const std::vector<T>& actual, const std::vector<T>& expected) {
    ASSERT_EQ(actual.size(), expected.size());
    for (size_t i = 0; i < actual.size(); ++i) {
        ASSERT_EQ(std::memcmp(&actual[i], &expected[i], sizeof(T)), 0)
            << "element " << i << ": " << actual[i] << " instead of " << expected[i];
    }
}

// Signed values of all sizes between 2^-exponents and 2^exponents, the same on every run.
template <typename T>
std::vector<T> RandomValues(size_t count, int exponents = 10, unsigned seed = 1) {
    std::mt19937 random(seed);
    std::uniform_real_distribution<double> exponent(-exponents, exponents);
    std::vector<T> values(count);
    for (auto& value : values) value = static_cast<T>(std::exp2(exponent(random)) * (random() & 1 ? 1 : -1));
    return values;
}
