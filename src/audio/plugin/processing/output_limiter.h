#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "base/dsp/denormal_guard.h"
#include "base/dsp/share_fade.h"
#include "base/primitives/one_pole.h"

// Keeps a channel below -0.05 dB: follows peaks at once and lets go within 10 ms.
class YOutputLimiter {
public:
    explicit YOutputLimiter(double sample_rate) : release_(YOnePoleCoefficient(0.01 * sample_rate)) {}

    // `share`: how much of it is heard
    void Process(float* samples, int32_t count, const YShareFade& share) {
        constexpr double kThreshold = 0.994260074;
        for (int32_t i = 0; i < count; ++i) {
            const double magnitude = std::fabs(samples[i]);
            level_ = std::max(magnitude, (1 - release_) * magnitude + release_ * level_) + kYDenormalGuard;
            if (level_ > kThreshold) samples[i] *= 1 + share.At(i) * static_cast<float>(kThreshold / level_ - 1);
        }
    }

private:
    double release_;
    double level_ = 0;
};
