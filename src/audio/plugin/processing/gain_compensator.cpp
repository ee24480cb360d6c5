#include "audio/plugin/processing/gain_compensator.h"

#include <algorithm>
#include <cmath>

#include "base/dsp/vector_block.h"
#include "base/primitives/vector/vector.h"

namespace {

// Mean squares. The dither of a 16-bit recording counts as silent; in a quiet output nobody hears the gain jump.
constexpr float kSilent = 1e-9f, kQuiet = 1e-8f;

bool IsBelow(float level, const float* squares, int32_t count) {
    return YVectorSum(squares, count) < level * static_cast<float>(count);
}

double GainBetween(const YMovingSum& input, const YMovingSum& output) {
    constexpr double kSilence = 1e-10;
    const auto level = [](const YMovingSum& energy) { return std::max(energy.Sum() / energy.Length(), 0.0); };
    if (level(output) < kSilence) return 1;
    return std::clamp(std::sqrt(level(input) / level(output)), 0.01, 100.0);
}

}  // namespace

YGainCompensator::YGainCompensator(int32_t channels, double sample_rate, double window_seconds, int32_t longest_block)
    : channels_(std::min(channels, kChannels)), sample_rate_(sample_rate) {
    const auto window = static_cast<int32_t>(window_seconds * sample_rate);
    DesignKWeighting(weighting_, sample_rate);
    for (Side* side : {&input_, &output_}) {
        side->squares.reserve(static_cast<size_t>(longest_block));
        side->energy.SetLength(window);
        side->energy_without_pauses.SetLength(window);
        for (int32_t c = 0; c < channels_; ++c) {
            for (size_t i = 0; i < side->states[c].size(); ++i) side->states[c][i].Update(weighting_.sections[i]);
        }
    }
    channel_.reserve(static_cast<size_t>(longest_block));
}

// The squares are those that the samples have without the factor `gain`.
void YGainCompensator::Weigh(Side& side, const float* const* channels, int32_t count, double gain) {
    side.squares.assign(static_cast<size_t>(count), 0);
    channel_.resize(static_cast<size_t>(count));
    for (int32_t c = 0; c < channels_; ++c) {
        weighting_.Process(side.states[c], channels[c], channel_.data(), count);
        YSignal_MultiplyAccumulate_F32(channel_.data(), channel_.data(), side.squares.data(), count);
    }
    YVectorScale(side.squares.data(), count, static_cast<float>(1 / (channels_ * gain * gain)));
    constexpr float kLoudest = 1e6f;  // the rounding errors of more would be larger than what follows an overload
    for (float& square : side.squares) square = std::min(square, kLoudest);
}

// Whether anything is heard in this block, from `start` on. It is looked at in short runs, since a long block may begin
// or end a pause.
bool YGainCompensator::Compare(int32_t start, int32_t count) {
    constexpr int32_t kRun = 64;
    bool heard = false;
    for (; start < count; start += kRun) {
        const int32_t length = std::min(kRun, count - start);
        const float *input = &input_.squares[start], *output = &output_.squares[start];
        const bool paused = IsBelow(kSilent, input, length) || IsBelow(kSilent, output, length);
        heard = heard || !paused;
        if (!paused) seconds_heard_ += length / sample_rate_;
        may_jump_ = paused && IsBelow(kQuiet, output, length);  // linear-phase filters ring before a note already
        for (Side* side : {&input_, &output_}) {
            float* squares = &side->squares[start];
            if (paused) {
                std::fill_n(squares, length, 0.0f);  // what one side has while the other is silent
            } else {
                side->energy_without_pauses.Feed(squares, length);
            }
            side->energy.Feed(squares, length);
        }
    }
    return heard;
}

void YGainCompensator::MeasureInput(const float* const* inputs, int32_t count) {
    has_input_ = true;
    Weigh(input_, inputs, count, 1);
}

void YGainCompensator::Ignore(int32_t samples, double limit) {
    ignored_ = std::max(ignored_, samples);
    limit_ = limit;
}

void YGainCompensator::HandOver(double factor) {
    handed_over_ *= factor;
    gain_ /= static_cast<float>(factor);
    measured_ /= factor;
}

void YGainCompensator::ApplyToOutput(float* const* outputs, int32_t count) {
    constexpr float kWithoutInput = 0.05f;
    constexpr float kGlide = 128;  // samples for a whole way, since what is faster clicks
    if (!has_input_) input_.squares.assign(static_cast<size_t>(count), kWithoutInput);
    Weigh(output_, outputs, count, handed_over_);
    const bool may_jump = may_jump_;
    const int32_t ignored = std::min(ignored_, count);
    ignored_ -= ignored;
    const bool heard = Compare(ignored, count);
    const double gain = std::min(GainBetween(input_.energy, output_.energy),
                                 GainBetween(input_.energy_without_pauses, output_.energy_without_pauses)) /
                        handed_over_;
    float start = gain_;
    float end = start;  // what rings on in a pause keeps its gain
    if (heard) {
        end = static_cast<float>(gain);
    } else if (ignored > 0) {
        end = static_cast<float>(std::min(gain, limit_));
    }
    if (seconds_heard_ < kWarmUp) end = std::min(end, 1.0f);
    if (may_jump) {
        start = std::min(start, end);  // the first note is no louder than others
    } else {
        end = start + (end - start) * std::min(1.0f, static_cast<float>(count) / kGlide);
    }
    const float step = (end - start) / static_cast<float>(count);
    for (int32_t c = 0; c < channels_; ++c) YApplyGainRamp(outputs[c], outputs[c], count, start, step);
    gain_ = end;
    if (heard) measured_ = gain;
}
