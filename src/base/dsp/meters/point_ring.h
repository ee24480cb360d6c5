#pragma once

#include <array>
#include <atomic>
#include <cstdint>

namespace YMeters {

// What a source measured for one column of a time graph. Sources of an interval give its upper end in `second`.
struct alignas(8) YHistoryPoint {
    float value = 0, second = 0;
};

// Carries points from the audio thread to any number of readers. Nobody waits: the newest overwrite the oldest.
class YPointRing {
public:
    static constexpr uint64_t kCapacity = 8192;

    void Push(YHistoryPoint point) {
        const uint64_t count = count_.load(std::memory_order_relaxed);
        points_[count % kCapacity].store(point, std::memory_order_relaxed);
        count_.store(count + 1, std::memory_order_release);
    }

    uint64_t Count() const { return count_.load(std::memory_order_acquire); }  // of all points ever pushed
    YHistoryPoint At(uint64_t number) const { return points_[number % kCapacity].load(std::memory_order_relaxed); }

private:
    std::array<std::atomic<YHistoryPoint>, kCapacity> points_;
    std::atomic<uint64_t> count_ = 0;
};

}  // namespace YMeters
