#pragma once

#include <algorithm>
#include <atomic>

#include "base/platform/clock.h"

// How far a host's blocks run ahead of real time. Not every host says that it exports, but its blocks then come faster
// than they last.
class YRenderLead {
public:
    static constexpr int32_t kLongest = 2000;  // ms

    int32_t Milliseconds() const { return static_cast<int32_t>(Now()); }

    // On the audio thread. In real time again, the lead is forgotten within seconds.
    void CountBlock(double milliseconds) {
        const double lead = Now();
        lead_ = lead + milliseconds * (1 - lead / kLongest);
        time_ = YSystemClock::Milliseconds();
    }

private:
    double Now() const {
        const int64_t passed = YSystemClock::Milliseconds() - time_;
        return std::max(lead_ - static_cast<double>(passed), 0.0);
    }

    std::atomic<double> lead_ = 0;  // at that time
    std::atomic<int64_t> time_ = 0;
};
