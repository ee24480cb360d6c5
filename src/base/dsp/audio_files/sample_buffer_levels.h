#pragma once

#include <cmath>

#include "base/core/decibels.h"

// How a waveform's samples become heights in its picture.

inline double YLevelIdentity(double sample) { return sample; }
inline double YLevelAbs(double sample) { return std::fabs(sample); }
inline double YLevelSquare(double sample) { return sample * sample; }

// 0 dB at 1, and the given range below it down to 0
inline double YLevelDecibels80(double sample) {
    const double level = std::fabs(sample);
    return level < 1e-4 ? 0 : YGainToDecibels(level) / 80 + 1;
}
inline double YLevelDecibels120(double sample) {
    const double level = std::fabs(sample);
    return level < 1e-6 ? 0 : YGainToDecibels(level) / 120 + 1;
}
