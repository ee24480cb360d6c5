#pragma once

#include <cmath>

// Between an amplitude and its level: 1 is 0 dB, 2 is 6 dB. Silence has no level, so the caller gives it a floor.
inline double YDecibelsToGain(double decibels) { return std::pow(10, decibels / 20); }
inline double YGainToDecibels(double gain) { return 20 * std::log10(gain); }
