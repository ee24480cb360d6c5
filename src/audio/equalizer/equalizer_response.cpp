/*
 * Works out the level of a frequency from the power responses of both section sets.
 */
#include "audio/equalizer/equalizer_response.h"

#include <algorithm>
#include <cmath>

#include "base/core/decibels.h"

double YEqualizerResponse::Gain(double frequency) const {
    if (sample_rate <= 0) return 1;
    const double power = bands.Power(frequency, sample_rate);
    // Power is the squared gain: 0.25 means 0.5 after one pass and 0.25 after two.
    const double filtered = passes == 2 ? power : std::sqrt(power);
    return (1 - mix + mix * filtered) * std::sqrt(cuts.Power(frequency, sample_rate));
}

double YEqualizerResponse::Db(double frequency) const {
    constexpr double kMin = 1e-20, kMax = 1e20;  // keep the level finite
    return YGainToDecibels(std::clamp(Gain(frequency), kMin, kMax));
}
