#include "audio/plugin/processing/gain_compensator.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/dsp/vector_block.h"
#include "base/primitives/vector/vector.h"

namespace {

double GainBetween(double input_level, double output_level) {
    constexpr double kSilence = 1e-10;
    return output_level < kSilence ? 1 : std::clamp(std::sqrt(input_level / output_level), 0.01, 100.0);
}

}  // namespace

YGainCompensator::YGainCompensator(int32_t channels, double sample_rate, double window_seconds, int32_t longest_block)
    : channels_(std::min(channels, kChannels)),
      window_(static_cast<int32_t>(window_seconds * sample_rate)),
      warm_up_(static_cast<int32_t>(2 * sample_rate)) {
    DesignKWeighting(weighting_, sample_rate);
    for (Side* side : {&input_, &output_}) {
        side->energy.SetLength(window_);
        side->energy_without_pauses.SetLength(window_);
        for (int32_t c = 0; c < channels_; ++c) {
            for (size_t i = 0; i < side->states[c].size(); ++i) side->states[c][i].Update(weighting_.sections[i]);
        }
    }
    squares_.reserve(static_cast<size_t>(longest_block));
    channel_.reserve(static_cast<size_t>(longest_block));
}

void YGainCompensator::Weigh(Side& side, const float* const* channels, int32_t count) {
    squares_.assign(static_cast<size_t>(count), 0);
    channel_.resize(static_cast<size_t>(count));
    for (int32_t c = 0; c < channels_; ++c) {
        weighting_.Process(side.states[c], channels[c], channel_.data(), count);
        YSignal_MultiplyAccumulate_F32(channel_.data(), channel_.data(), squares_.data(), count);
    }
    YVectorScale(squares_.data(), count, 1 / static_cast<float>(channels_));
}

YGainCompensator::Levels YGainCompensator::Measure(Side& side, int32_t count) {
    if (paused_) {
        std::ranges::fill(squares_, 0.0f);  // without what rings on in the output
    } else {
        side.energy_without_pauses.Feed(squares_.data(), count);
    }
    side.energy.Feed(squares_.data(), count);
    const auto level = [this](const YMovingSum& energy) { return std::max(energy.Sum() / window_, 0.0); };
    return {level(side.energy), level(side.energy_without_pauses)};
}

void YGainCompensator::MeasureInput(const float* const* inputs, int32_t count) {
    constexpr float kSilence = 1e-9f;  // the dither of a 16-bit recording stays below
    Weigh(input_, inputs, count);
    paused_ = YVectorSum(squares_.data(), count) < kSilence * static_cast<float>(count);
    input_levels_ = Measure(input_, count);
}

void YGainCompensator::ApplyToOutput(float* const* outputs, int32_t count) {
    Weigh(output_, outputs, count);
    const Levels levels = Measure(output_, count);
    double gain = std::min(GainBetween(input_levels_.level, levels.level),
                           GainBetween(input_levels_.level_without_pauses, levels.level_without_pauses));
    if (warm_up_ > 0) {
        gain = std::min(gain, 1.0);
        warm_up_ -= count;
    }
    const auto end = static_cast<float>(gain);
    float start = gain_.value_or(1);
    if (std::exchange(after_pause_, paused_)) start = std::min(start, end);  // the first note is no louder than others
    const float step = (end - start) / static_cast<float>(count);
    for (int32_t c = 0; c < channels_; ++c) YApplyGainRamp(outputs[c], outputs[c], count, start, step);
    gain_ = end;
}
