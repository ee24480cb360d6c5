#pragma once

#include <vector>

#include "base/dsp/filters/fir_low_pass.h"

// The largest magnitude of the wave that runs through the samples, found by oversampling to at least 192 kHz. What
// lies between the samples is reported a few milliseconds late. SetFormat allocates, Measure doesn't.
class YTruePeakDetector {
public:
    void SetFormat(int channels, double sample_rate, int longest_block);
    float Measure(int channel, const float* samples, int count);

private:
    using Filter = YAudioFilters::FIRLowPass<512>;

    int factor_ = 1;
    Filter filter_;
    std::vector<Filter::ChannelState> states_;
    std::vector<float> oversampled_;
};
