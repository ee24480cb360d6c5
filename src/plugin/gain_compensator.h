#pragma once

#include <array>
#include <vector>

#include "dsp/delay.h"
#include "dsp/filter_cascade.h"
#include "dsp/smoothing.h"

// Makes the output as loud as the input: compares the K-weighted energy of the last 0.4 seconds of both. During the
// first two seconds it only lowers.
class YGainCompensator {
public:
    static constexpr int32_t kChannels = 8;

    void Prepare(int32_t channels, double sample_rate, int32_t latency, int32_t longest_block);
    void MeasureInput(const float* const* inputs, int32_t count);  // null: a plug-in without inputs
    void ApplyToOutput(float* const* outputs, int32_t count);

private:
    using States = std::array<YAudioFilters::FilterCascade<2>::States, kChannels>;

    void Measure(const float* const* channels, int32_t count, States& states, bool delayed, YMovingSum& energy);

    int32_t channels_ = 0;
    YAudioFilters::FilterCascade<2> weighting_;
    States input_states_, output_states_;
    std::array<YAudioFilters::Delay, kChannels> delays_;
    YMovingSum input_energy_, output_energy_;
    bool has_inputs_ = true;
    int32_t window_ = 1;   // samples
    int32_t warm_up_ = 0;  // samples
    float gain_ = 0;
    std::vector<float> sum_, channel_;
};
