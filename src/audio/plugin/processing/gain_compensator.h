#pragma once

#include <array>
#include <vector>

#include "base/dsp/filters/filter_cascade.h"
#include "base/dsp/filters/smoothing.h"

// Makes the output as loud as the input: compares the K-weighted energy of both over a window. During the first
// two seconds it only lowers.
//
// A second window stands still in pauses: while the input is silent, or the output, as it is for its latency after a
// change of mode. So a note after a pause is no louder than one before it. What somebody has changed in the pause is
// only in the first window, so the lower of their two gains counts.
class YGainCompensator {
public:
    static constexpr int32_t kChannels = 8;

    YGainCompensator(int32_t channels, double sample_rate, double window_seconds, int32_t longest_block);

    void MeasureInput(const float* const* inputs, int32_t count);  // of the same moment as the output
    void ApplyToOutput(float* const* outputs, int32_t count);
    double Gain() const { return measured_; }  // for what was last heard; 0 before anything was

private:
    struct Side {
        std::array<YAudioFilters::FilterCascade<2>::States, kChannels> states;
        std::vector<float> squares;  // of this block
        YMovingSum energy, energy_without_pauses;
    };
    void Weigh(Side& side, const float* const* channels, int32_t count);
    bool Compare(int32_t count);

    int32_t channels_;
    int32_t warm_up_;  // samples
    YAudioFilters::FilterCascade<2> weighting_;
    Side input_, output_;
    bool has_input_ = false;
    bool may_jump_ = true;  // the last block has ended in a pause, and the output was quiet
    float gain_ = 1;        // where the last block with sound in it has ended
    double measured_ = 0;   // the same without warm-up and glide
    std::vector<float> channel_;
};
