#pragma once

#include <chrono>
#include <thread>

// Waits for other threads and programs until the condition holds. The minute only ends what would hang, and is never
// part of a test: a busy machine may take seconds for anything.
template <typename Condition>
bool Eventually(Condition condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}
