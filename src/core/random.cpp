/*
 * Advances a linear congruential state that all threads share, seeded from the clock at the first
 * call, and returns its upper 16 bits, so results lie within 0 to 65535.
 */
#include "core/random.h"

#include <atomic>

#include "platform/clock.h"

uint32_t YRandomGenerator::Next() {
    static std::atomic<uint32_t> state = static_cast<uint32_t>(YSystemClock::Milliseconds());
    uint32_t before = state.load(std::memory_order_relaxed);
    uint32_t after;
    // A failed exchange reloads `before`, so the step is computed anew from the state that another
    // thread left.
    do {
        after = before * 214013 + 2531011;
    } while (!state.compare_exchange_weak(before, after, std::memory_order_relaxed));
    return after >> 16;
}
