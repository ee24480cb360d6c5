#pragma once

#include <cmath>

// The share c of its old value that a one-pole smoother, y = c y + (1 - c) x, keeps at each sample to cover 63 % of a
// step in `samples`. 0 samples: no smoothing.
inline double YOnePoleCoefficient(double samples) {
    constexpr double kNoTime = 1e-20;
    return std::fabs(samples) < kNoTime ? 0 : std::exp(-1 / samples);
}
