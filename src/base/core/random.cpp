#include "base/core/random.h"

#include <atomic>

#include "base/core/date_time.h"
#include "base/platform/clock.h"

namespace {

template <typename Number>
Number Advance(std::atomic<Number>& state) {
    Number before = state.load(std::memory_order_relaxed);
    Number after;
    do {
        after = before * 214013 + 2531011;
    } while (!state.compare_exchange_weak(before, after, std::memory_order_relaxed));
    return after;
}

}  // namespace

uint32_t YRandomGenerator::Next() {
    static std::atomic<uint32_t> state = static_cast<uint32_t>(YSystemClock::Milliseconds());
    return Advance(state) >> 16;
}

uint64_t YRandomGenerator::NextSeed() {
    static std::atomic<uint64_t> state = [] {
        const uint64_t now = YDateTime::Now().ToMicroseconds();
        return (now + 1) * (now * 0x9E3779B1);  // spreads a difference of milliseconds over all bits
    }();
    return Advance(state);
}
