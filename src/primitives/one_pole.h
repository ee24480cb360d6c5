#pragma once

#include <cmath>

// The share of its old value that a one-pole smoother keeps at each sample, y = c y + (1 - c) x, to cover 63 % of a step
// in `samples`. 0 samples: no smoothing.
inline double YOnePoleCoefficient(double samples) {
    return std::fabs(samples) < 1e-20 ? 0 : std::exp(-1 / samples);
}
