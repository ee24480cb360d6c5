#include "audio/plugin/processing/gain_compensator.h"

#include <algorithm>
#include <cmath>

#include "base/dsp/vector_block.h"
#include "base/primitives/vector/vector.h"

namespace {

bool IsSilent(const std::vector<float>& squares) {
    constexpr float kSilence = 1e-9f;  // the dither of a 16-bit recording stays below
    const auto count = static_cast<int32_t>(squares.size());
    return YVectorSum(squares.data(), count) < kSilence * static_cast<float>(count);
}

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
        side->squares.reserve(static_cast<size_t>(longest_block));
        side->energy.SetLength(window_);
        side->energy_without_pauses.SetLength(window_);
        for (int32_t c = 0; c < channels_; ++c) {
            for (size_t i = 0; i < side->states[c].size(); ++i) side->states[c][i].Update(weighting_.sections[i]);
        }
    }
    channel_.reserve(static_cast<size_t>(longest_block));
}

void YGainCompensator::Weigh(Side& side, const float* const* channels, int32_t count) {
    side.squares.assign(static_cast<size_t>(count), 0);
    channel_.resize(static_cast<size_t>(count));
    for (int32_t c = 0; c < channels_; ++c) {
        weighting_.Process(side.states[c], channels[c], channel_.data(), count);
        YSignal_MultiplyAccumulate_F32(channel_.data(), channel_.data(), side.squares.data(), count);
    }
    YVectorScale(side.squares.data(), count, 1 / static_cast<float>(channels_));
}

YGainCompensator::Levels YGainCompensator::Measure(Side& side) {
    const auto count = static_cast<int32_t>(side.squares.size());
    if (paused_) {
        std::ranges::fill(side.squares, 0.0f);  // what one side has while the other is silent
    } else {
        side.energy_without_pauses.Feed(side.squares.data(), count);
    }
    side.energy.Feed(side.squares.data(), count);
    const auto level = [this](const YMovingSum& energy) { return std::max(energy.Sum() / window_, 0.0); };
    return {level(side.energy), level(side.energy_without_pauses)};
}

void YGainCompensator::MeasureInput(const float* const* inputs, int32_t count) {
    has_input_ = true;
    Weigh(input_, inputs, count);
}

void YGainCompensator::ApplyToOutput(float* const* outputs, int32_t count) {
    constexpr Levels kWithoutInput = {0.05, 0.05};
    Weigh(output_, outputs, count);
    const bool was_paused = paused_;
    paused_ = IsSilent(output_.squares) || (has_input_ && IsSilent(input_.squares));
    const Levels input = has_input_ ? Measure(input_) : kWithoutInput;
    const Levels output = Measure(output_);
    const double gain = std::min(GainBetween(input.level, output.level),
                                 GainBetween(input.level_without_pauses, output.level_without_pauses));
    float start = gain_.value_or(1);
    float end = paused_ ? start : static_cast<float>(gain);  // what rings on in a pause keeps its gain
    if (warm_up_ > 0) {
        end = std::min(end, 1.0f);
        warm_up_ -= count;
    }
    if (was_paused) start = std::min(start, end);  // the first note is no louder than others
    const float step = (end - start) / static_cast<float>(count);
    for (int32_t c = 0; c < channels_; ++c) YApplyGainRamp(outputs[c], outputs[c], count, start, step);
    gain_ = end;
}
