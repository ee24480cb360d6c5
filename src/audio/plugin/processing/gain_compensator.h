#pragma once

#include <array>
#include <vector>

#include "base/dsp/filters/filter_cascade.h"
#include "base/dsp/filters/smoothing.h"

// Makes the output as loud as the input: compares the K-weighted energy of both over a window. During the first
// two seconds of sound it only lowers.
//
// It listens only while the output has the whole sound: not before the latency has passed, and not while a part is heard
// alone. An effect with a new way to do either tells it in YProcessedEffect::GetSamplesUntilWhole.
//
// A second window stands still in pauses: while the input or the output is silent. So a note after a pause is no louder
// than one before it. What somebody has changed in the pause is only in the first window, so the lower of their two
// gains counts.
class YGainCompensator {
public:
    static constexpr int32_t kChannels = 8;

    YGainCompensator(int32_t channels, double sample_rate, double window_seconds, int32_t longest_block);

    void MeasureInput(const float* const* inputs, int32_t count);  // of the same moment as the output
    void ApplyToOutput(float* const* outputs, int32_t count);
    double Gain() const { return seconds_heard_ < kEnough ? 0 : measured_; }  // 0 until it has heard enough to be right

    // So many samples from now on lack a part of the sound. They get the gain of the whole, but none above `limit`.
    void Ignore(int32_t samples, double limit);
    void HandOver(double factor);  // to the effect, which gives it to the output from now on

private:
    static constexpr double kEnough = 0.4, kWarmUp = 2;  // seconds of sound

    struct Side {
        std::array<YAudioFilters::FilterCascade<2>::States, kChannels> states;
        std::vector<float> squares;  // of this block
        YMovingSum energy, energy_without_pauses;
    };
    void Weigh(Side& side, const float* const* channels, int32_t count, double gain);
    bool Compare(int32_t start, int32_t count);

    int32_t channels_;
    double sample_rate_;
    double seconds_heard_ = 0;  // of sound, without pauses
    YAudioFilters::FilterCascade<2> weighting_;
    Side input_, output_;
    int32_t ignored_ = 0;  // samples to come
    double limit_ = 1;     // of their gain
    bool has_input_ = false;
    bool may_jump_ = true;    // the last block has ended in a pause, and the output was quiet
    float gain_ = 1;          // where the last block has ended
    double measured_ = 0;     // what it aims at, without regard to the warm-up
    double handed_over_ = 1;  // the output's energy is kept as it would be without this factor
    std::vector<float> channel_;
};
