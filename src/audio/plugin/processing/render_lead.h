#pragma once

#include <algorithm>

#include "base/core/threads/shared.h"
#include "base/platform/clock.h"

// How far a host's blocks run ahead of real time. Not every host says that it exports, but its blocks then come faster
// than they last.
class YRenderLead {
public:
    static constexpr int32_t kMaxLead = 2000;  // ms

    // How many milliseconds a block may wait: none in real time.
    int32_t Patience() const {
        return static_cast<int32_t>(std::max(LeadAt(YSystemClock::Milliseconds()) - kMaxLeadInRealTime, 0.0f));
    }

    float BlockLength() const { return last_block_; }  // of the last one, in ms

    // On the audio thread. After an export the lead is forgotten with some twenty blocks that come in real time.
    void CountBlock(double milliseconds) {
        const int64_t now = YSystemClock::Milliseconds();
        const bool in_real_time = static_cast<float>(now - time_) >= last_block_;
        const float lead = LeadAt(now) * (in_real_time ? 0.9f : 1);
        last_block_ = static_cast<float>(milliseconds);
        lead_ = std::min<float>(lead + last_block_, kMaxLead);
        time_ = now;
    }

private:
    // In real time, too, a host may cut its buffer into many blocks, which then come all at once. The largest buffers
    // last some 190 ms.
    static constexpr float kMaxLeadInRealTime = 250;  // ms

    float LeadAt(int64_t time) const { return std::max(lead_ - static_cast<float>(time - time_), 0.0f); }

    YShared<float> lead_ = 0, last_block_ = 0;  // ms, at that time
    YShared<int64_t> time_ = 0;
};
