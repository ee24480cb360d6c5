#pragma once

#include <array>
#include <vector>

#include "base/dsp/filters/filter_cascade.h"
#include "base/dsp/filters/smoothing.h"

// Makes the output as loud as the input: compares the K-weighted energy of both over a window. During the first
// two seconds it only lowers.
class YGainCompensator {
public:
    static constexpr int32_t kChannels = 8;

    YGainCompensator(int32_t channels, double sample_rate, double window_seconds, int32_t longest_block);

    void MeasureInput(const float* const* inputs, int32_t count);  // of the same moment as the output
    void ApplyToOutput(float* const* outputs, int32_t count);
    double Gain() const { return gain_; }  // of the last block; 0 before the first

private:
    struct Side {
        std::array<YAudioFilters::FilterCascade<2>::States, kChannels> states;
        YMovingSum energy;
    };
    double Measure(Side& side, const float* const* channels, int32_t count);  // mean square

    int32_t channels_;
    int32_t window_, warm_up_;  // samples
    YAudioFilters::FilterCascade<2> weighting_;
    Side input_, output_;
    double input_level_ = 0.05;  // what a plug-in without inputs is brought to
    float gain_ = 0;
    std::vector<float> sum_, channel_;
};
