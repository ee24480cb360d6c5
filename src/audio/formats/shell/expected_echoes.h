#pragma once

#include <array>
#include <atomic>
#include <cstdint>

#include "base/core/threads/lock.h"
#include "base/core/threads/shared.h"

// Tells a value that the host only hands back from one of its own. Hosts return what they are told, often some blocks
// later, when the user has turned on: taken for the host's wish, it would undo that. They keep the order, but may merge
// several values of a parameter into the last one. Times are in milliseconds.
class YExpectedEchoes {
public:
    void Expect(uint32_t id, double value, int64_t now);  // before the host is told; any thread but the audio thread

    // Whether the host only hands back what it was told in the last half second; each value that was told is recognised
    // once. Any other value is the host's own. What the host was told before its own value and hands back after it is
    // newer than that, and counts, unless the parameter has got another value (`current`) meanwhile. Any thread; waits
    // for nobody.
    bool Recognise(uint32_t id, double value, double current, int64_t now);

    bool WasTold(uint32_t id, double value, int64_t now);  // in the last half second, whether or not it has come back

private:
    struct Told {
        YShared<uint64_t> packed;  // parameter and value in one word, so that nobody reads half of a change
        YShared<int64_t> time;
        YShared<bool> is_back;     // or a newer one is
        YShared<float> hosts_own;  // last one that came after it was told; NaN: none
    };
    static constexpr uint32_t kMaxTold = 1024;  // all parameters of two presets; what is older is forgotten

    Told& At(uint32_t index) { return told_[index % kMaxTold]; }
    template <typename Visit>
    void VisitTold(uint32_t id, int64_t now, Visit&& visit);  // from the newest to the oldest that still counts

    YLock telling_;
    std::array<Told, kMaxTold> told_;
    std::atomic<uint32_t> count_ = 0;  // of all that were ever told, which is the index of the next one
};
