/*
 * Brings the output to the loudness of the input. For each block MeasureInput comes first;
 * ApplyToOutput then measures the output, derives one gain from both energies and ramps to it. The
 * input is measured through a delay of the latency given to Prepare, so that both windows cover
 * the same stretch of sound.
 */
#include "plugin/gain_compensator.h"

#include <algorithm>
#include <cmath>

#include "dsp/vector_block.h"
#include "primitives/vector.h"

void YGainCompensator::Prepare(int32_t channels, double sample_rate, int32_t latency, int32_t longest_block) {
    channels_ = std::min(channels, kChannels);
    DesignKWeighting(weighting_, sample_rate);
    for (int32_t c = 0; c < channels_; ++c) {
        delays_[c].SetLength(latency);
        delays_[c].Clear();
        for (auto* states : {&input_states_[c], &output_states_[c]}) {
            for (size_t i = 0; i < states->size(); ++i) {
                (*states)[i].Release();
                (*states)[i].Update(weighting_.sections[i]);
            }
        }
    }
    // At 48000 Hz the window is 19200 samples and the warm-up 96000.
    window_ = static_cast<int32_t>(0.4 * sample_rate);
    input_energy_.SetLength(window_);
    output_energy_.SetLength(window_);
    warm_up_ = static_cast<int32_t>(2 * sample_rate);
    // Starting from zero makes the first block after Prepare fade in.
    gain_ = 0;
    sum_.reserve(static_cast<size_t>(longest_block));
    channel_.reserve(static_cast<size_t>(longest_block));
}

void YGainCompensator::MeasureInput(const float* const* inputs, int32_t count) {
    has_inputs_ = inputs != nullptr;
    if (has_inputs_) Measure(inputs, count, input_states_, true, input_energy_);
}

void YGainCompensator::Measure(const float* const* channels, int32_t count, States& states, bool delayed,
                               YMovingSum& energy) {
    sum_.assign(static_cast<size_t>(count), 0);
    channel_.resize(static_cast<size_t>(count));
    for (int32_t c = 0; c < channels_; ++c) {
        const float* source = channels[c];
        if (delayed) {
            delays_[c].Process(source, channel_.data(), count);
            source = channel_.data();
        }
        weighting_.Process(states[c], source, channel_.data(), count);
        // Multiplying the buffer by itself adds up squares, so sum_ gathers the energy of the
        // channels, which is then averaged over them.
        YSignal_MultiplyAccumulate_F32(channel_.data(), channel_.data(), sum_.data(), count);
    }
    YVectorScale(sum_.data(), count, 1 / static_cast<float>(channels_));
    energy.Feed(sum_.data(), count);
}

void YGainCompensator::ApplyToOutput(float* const* outputs, int32_t count) {
    Measure(outputs, count, output_states_, false, output_energy_);
    constexpr double generator_level = 0.05;  // what a plug-in without inputs is brought to
    // The limit at zero keeps the square root below defined if the sum comes out slightly
    // negative.
    const double input = has_inputs_ ? std::max(input_energy_.Sum() / window_, 0.0) : generator_level;
    const double output = output_energy_.Sum() / window_;
    // Energies are squares, hence the root: input 0.04 and output 0.01 give a gain of 2, or 1
    // during the warm-up. A nearly silent output gets 1 instead of being raised up to a
    // hundredfold.
    double gain = output < 1e-10 ? 1 : std::clamp(std::sqrt(input / output), 0.01, 100.0);
    if (warm_up_ > 0) {
        gain = std::min(gain, 1.0);
        warm_up_ -= count;
    }
    // The ramp starts at the last block's gain, so the level does not jump at the block border.
    const float step = (static_cast<float>(gain) - gain_) / static_cast<float>(count);
    for (int32_t c = 0; c < channels_; ++c) YApplyGainRamp(outputs[c], outputs[c], count, gain_, step);
    gain_ = static_cast<float>(gain);
}
