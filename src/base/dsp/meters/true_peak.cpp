/*
 * Finds peaks between the samples by spreading them out, low-passing the result and taking the
 * larger of its peak and that of the samples themselves. SetFormat must come first; after it no
 * count may exceed its longest_block, which sizes the buffer.
 */
#include "base/dsp/meters/true_peak.h"

#include <algorithm>
#include <cmath>

#include "base/dsp/denormal_guard.h"
#include "base/dsp/vector_block.h"

void YTruePeakDetector::SetFormat(int channels, double sample_rate, int longest_block) {
    // 44100 Hz gives ceil(4.35) = 5 and 48000 Hz gives 4; from 192000 Hz on it is 1, and Measure
    // skips the filter.
    factor_ = static_cast<int>(std::ceil(192000 / std::max(std::round(sample_rate), 1000.0)));
    filter_.Design(sample_rate * 20000 / 44100, sample_rate * factor_);
    oversampled_.resize(longest_block * factor_);
    states_.clear();
    states_.resize(channels);
    for (auto& state : states_) state.Reserve(longest_block * factor_);
}

float YTruePeakDetector::Measure(int channel, const float* samples, int count) {
    const float sample_peak = YVectorMaxAbs(samples, count);  // the filter lowers clicks and the highest tones
    if (factor_ == 1) return sample_peak;

    const int length = count * factor_;
    std::fill_n(oversampled_.begin(), length, kYDenormalGuard);
    // The factor makes up for the level lost to the near-zeros in between.
    for (int i = 0; i < count; ++i) oversampled_[i * factor_] = static_cast<float>(factor_) * samples[i];
    filter_.Process(states_[channel], oversampled_.data(), oversampled_.data(), length);
    return std::max(sample_peak, YVectorMaxAbs(oversampled_.data(), length));
}
