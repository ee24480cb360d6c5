#include "audio/plugin/processing/gain_compensator.h"

#include <algorithm>
#include <cmath>

#include "base/dsp/vector_block.h"
#include "base/primitives/vector/vector.h"

YGainCompensator::YGainCompensator(int32_t channels, double sample_rate, double window_seconds, int32_t longest_block)
    : channels_(std::min(channels, kChannels)),
      window_(static_cast<int32_t>(window_seconds * sample_rate)),
      warm_up_(static_cast<int32_t>(2 * sample_rate)) {
    DesignKWeighting(weighting_, sample_rate);
    for (Side* side : {&input_, &output_}) {
        side->energy.SetLength(window_);
        for (int32_t c = 0; c < channels_; ++c) {
            for (size_t i = 0; i < side->states[c].size(); ++i) side->states[c][i].Update(weighting_.sections[i]);
        }
    }
    sum_.reserve(static_cast<size_t>(longest_block));
    channel_.reserve(static_cast<size_t>(longest_block));
}

double YGainCompensator::Measure(Side& side, const float* const* channels, int32_t count) {
    sum_.assign(static_cast<size_t>(count), 0);
    channel_.resize(static_cast<size_t>(count));
    for (int32_t c = 0; c < channels_; ++c) {
        weighting_.Process(side.states[c], channels[c], channel_.data(), count);
        YSignal_MultiplyAccumulate_F32(channel_.data(), channel_.data(), sum_.data(), count);
    }
    YVectorScale(sum_.data(), count, 1 / static_cast<float>(channels_));
    side.energy.Feed(sum_.data(), count);
    return std::max(side.energy.Sum() / window_, 0.0);
}

void YGainCompensator::MeasureInput(const float* const* inputs, int32_t count) {
    input_level_ = Measure(input_, inputs, count);
}

void YGainCompensator::ApplyToOutput(float* const* outputs, int32_t count) {
    constexpr double kSilence = 1e-10;
    const double output_level = Measure(output_, outputs, count);
    double gain = output_level < kSilence ? 1 : std::clamp(std::sqrt(input_level_ / output_level), 0.01, 100.0);
    if (warm_up_ > 0) {
        gain = std::min(gain, 1.0);
        warm_up_ -= count;
    }
    const float step = (static_cast<float>(gain) - gain_) / static_cast<float>(count);
    for (int32_t c = 0; c < channels_; ++c) YApplyGainRamp(outputs[c], outputs[c], count, gain_, step);
    gain_ = static_cast<float>(gain);
}
