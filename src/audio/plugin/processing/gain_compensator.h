#pragma once

#include <array>
#include <optional>
#include <vector>

#include "base/dsp/filters/filter_cascade.h"
#include "base/dsp/filters/smoothing.h"

// Makes the output as loud as the input: compares the K-weighted energy of both over a window. During the first
// two seconds it only lowers.
//
// A second window stands still while the input is silent, so that a note after a pause is no louder than one before it.
// What somebody has changed in the pause is only in the first, so the lower of their two gains counts.
class YGainCompensator {
public:
    static constexpr int32_t kChannels = 8;

    YGainCompensator(int32_t channels, double sample_rate, double window_seconds, int32_t longest_block);

    void MeasureInput(const float* const* inputs, int32_t count);  // of the same moment as the output
    void ApplyToOutput(float* const* outputs, int32_t count);
    double Gain() const { return gain_.value_or(0); }  // of the last block; 0 before the first

private:
    struct Side {
        std::array<YAudioFilters::FilterCascade<2>::States, kChannels> states;
        YMovingSum energy, energy_without_pauses;
    };
    struct Levels {  // mean squares
        double level, level_without_pauses;
    };
    void Weigh(Side& side, const float* const* channels, int32_t count);
    Levels Measure(Side& side, int32_t count);

    int32_t channels_;
    int32_t window_, warm_up_;  // samples
    YAudioFilters::FilterCascade<2> weighting_;
    Side input_, output_;
    Levels input_levels_ = {0.05, 0.05};  // what a plug-in without inputs is brought to
    bool paused_ = false;                 // the input is silent
    bool after_pause_ = true;             // or at the start
    std::optional<float> gain_;           // where the last block has ended
    std::vector<float> squares_, channel_;
};
