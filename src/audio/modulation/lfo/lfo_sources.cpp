#include "audio/modulation/lfo/lfo_sources.h"

#include "audio/plugin/processing/channel_groups.h"
#include "base/core/decibels.h"
#include "base/dsp/catmull_rom.h"
#include "base/dsp/denormal_guard.h"

using V = YLFOValue;

namespace {

double Part(double value, double low, double high) { return std::clamp((value - low) / (high - low), 0.0, 1.0); }

// What isn't finite counts as silence: a detector would never forget it.
float SumOfSquares(std::span<const float* const> channels, int32_t sample) {
    float sum = 0;
    for (const float* channel : channels) sum += channel[sample] * channel[sample];
    return std::isfinite(sum) ? sum : 0;
}

}  // namespace

// --- follower ---

void YLFOFollower::Prepare(double sample_rate, int32_t channels) {
    follower.Prepare(sample_rate);
    side_chain.Prepare(sample_rate, channels);
}

double YLFOFollower::Process(const YLFOInput& input) {
    const double low_db = input.values[V::LevelMin], high_db = std::max(input.values[V::LevelMax], low_db + 1);
    const double low = YDecibelsToGain(low_db), high = YDecibelsToGain(high_db);
    const double measured = Measure(input);
    const auto scale = [&] {
        switch (input.options.FollowerMode) {
            case YLFOFollowerMode::Linear: return Part(measured, low, high);
            case YLFOFollowerMode::Squared: return std::sqrt(Part(measured, low, high));
            case YLFOFollowerMode::Logarithmic: return Part(YGainToDecibels(std::max(measured, low)), low_db, high_db);
            default: return Part(measured, -low, high);
        }
    };
    const double level_before = level_;
    level_ = std::isfinite(measured) ? scale() : 0;
    return level_before;
}

double YLFOFollower::Measure(const YLFOInput& input) {
    const YLFOValues& values = input.values;
    follower.SetTimes({values[V::Attack], values[V::Release], values[V::RMSLength], values[V::Hold]});
    side_chain.SetBand(std::pow(10, values[V::BandPassMin]), std::pow(10, values[V::BandPassMax]),
                       values[V::BandPassQ]);

    const bool direct = input.options.FollowerMode == YLFOFollowerMode::Direct;
    const double threshold = values[V::FollowerThreshold];
    const float share = 1.0f / static_cast<float>(input.channels.size());
    float lowest = INFINITY, highest = -INFINITY;
    std::array<float, YSideChainFilter::kLongestBlock> power;
    for (int32_t start = 0; start < input.samples; start += YSideChainFilter::kLongestBlock) {
        const int32_t count = std::min(input.samples - start, YSideChainFilter::kLongestBlock);
        std::array<const float*, kYGroupSize> piece;
        std::ranges::transform(input.channels, piece.begin(),
                               [start](const float* channel) { return channel + start; });
        const std::span channels(side_chain.FilterSideChain(piece.data(), count), input.channels.size());
        if (direct) {
            for (const float* channel : channels) {
                const auto [low, high] = std::minmax_element(channel, channel + count);
                lowest = std::min(lowest, *low);
                highest = std::max(highest, *high);
            }
        } else {
            for (int32_t i = 0; i < count; ++i) {
                const float sum = SumOfSquares(channels, i);
                power[i] = share * (input.options.Maximize ? sum >= threshold : sum);
            }
            follower.ProcessBlock(std::span(power).first(count));
        }
    }
    return direct ? (lowest + highest) / 2 : follower.Level();
}

// --- envelope ---

void YLFOEnvelope::Prepare(double sample_rate) {
    voice_ = {};
    power_.Set(0);
    gate_open_ = false;
    adsr.sample_rate = sample_rate;
    adsr.UpdateEnvelope();
}

void YLFOEnvelope::Act(YLFOEnvelopeAction action) {
    if (action == YLFOEnvelopeAction::StartSingle || action == YLFOEnvelopeAction::Start) {
        adsr.StartVoice(voice_, 0);
    } else {
        adsr.StopVoice(voice_);
    }
}

void YLFOEnvelope::ProcessNote(const YMIDIResetProcessor::Note& note, const YLFOOptions& options) {
    if (options.TriggerSource != YLFOEnvelopeMode::MIDI) return;
    const YLFOEnvelopeAction action = note.on ? options.ActionOn : options.ActionOff;
    const bool single = action == YLFOEnvelopeAction::StartSingle || action == YLFOEnvelopeAction::StopSingle;
    if (note.alone || !single) Act(action);
}

// The thresholds are shown as amplitudes and compared with a mean square; presets are tuned to that.
void YLFOEnvelope::RunGate(const YLFOInput& input) {
    const double opens = input.values[V::ThresholdOn], closes = input.values[V::ThresholdOff];
    power_.SetTime(input.values[V::GateRMSLength] * adsr.sample_rate);
    bool open = gate_open_;
    for (int32_t i = 0; i < input.samples; ++i) {
        const double power = power_.Step(SumOfSquares(input.channels, i) + kYDenormalGuard);
        open = open ? power >= closes : power > opens;
    }
    if (open == gate_open_) return;
    gate_open_ = open;
    Act(open ? input.options.ActionOn : input.options.ActionOff);
}

double YLFOEnvelope::Process(const YLFOInput& input) {
    if (input.options.TriggerSource == YLFOEnvelopeMode::Audio) RunGate(input);
    return std::clamp(adsr.Step(voice_, input.samples), 0.0, 1.0);
}

// --- random ---

namespace {

double RandomAt(uint64_t step) {
    const uint64_t hash = step * 0x7F902C850237D73D;
    return static_cast<double>(((((hash >> 18) ^ hash) >> 19) ^ hash) & 0xFFFF) / 0xFFFF;
}

}  // namespace

void YLFORandom::Prepare(double sample_rate) {
    sample_rate_ = sample_rate;
    clock_ = 0;
}

double YLFORandom::Process(const YLFOInput& input, double position) {
    if (position < 0) {
        position = clock_;
        clock_ += 2 * input.samples / sample_rate_;  // as at 120 bpm
    }
    const double time = position * std::exp2(input.values[V::RandomSpeed]);  // in steps
    const auto step = static_cast<uint64_t>(time);
    const double smoothness = input.values[V::RandomSmoothness];
    if (input.options.RandomMode == YLFORandomMode::Steps) {
        if (smoothness == 1) return RandomAt(step);
        const double gaps = std::max(std::round(smoothness * 100), 2.0) - 1;
        return std::round(RandomAt(step) * gaps) / gaps;
    }
    const double f = time - std::floor(time);
    const double a = RandomAt(step), b = RandomAt(step + 1), c = RandomAt(step + 2), d = RandomAt(step + 3);
    return std::max(std::lerp(std::lerp(b, c, f), YCatmullRom(a, b, c, d, f), smoothness), 0.0);
}

// --- pitch ---

void YLFOPitch::Prepare(double sample_rate) {
    sample_rate_ = sample_rate;
    detector_.SetFormat(sample_rate);
    snapper_ = {};
    value_ = 0.5;
}

double YLFOPitch::AutoTune(double frequency, const YLFOInput& input) {
    snapper_.rate = 1 / (sample_rate_ * std::pow(1 - input.values[V::AutoTuneSpeed], 4) + 1);
    snapper_.smoothing_time = sample_rate_ * std::pow(1 - input.values[V::AutoTuneDepth], 4);
    constexpr double kNoteOfA = 57;
    return 440 *
           std::exp2((snapper_.Process(12 * std::log2(frequency / 440) + kNoteOfA, input.samples) - kNoteOfA) / 12);
}

double YLFOPitch::Process(const YLFOInput& input) {
    const YLFOValues& values = input.values;
    detector_.threshold = std::pow(values[V::PitchThreshold], 2);
    detector_.min_frequency = std::pow(10, values[V::MinRecognized]);
    detector_.max_frequency = std::pow(10, values[V::MaxRecognized]);
    detector_.hold_time = values[V::Stabilization];
    detector_.speed = values[V::PitchSpeed];
    detector_.SetOverlap(0.995 - 0.295 * std::pow(1 - values[V::Accuracy], 2));
    detector_.Write(input.channels[0], input.samples);
    if (detector_.Pitch() < 20) return value_;

    const double frequency = input.options.AutoTuneEnable ? AutoTune(detector_.Pitch(), input) : detector_.Pitch();
    const double octaves = values[V::ShiftOctaves] + values[V::ShiftSemitones] / 12 + values[V::ShiftCents] / 1200;
    const double height = std::log10(frequency * std::exp2(octaves));
    const double low = values[V::MinFrequency], high = values[V::MaxFrequency];
    value_ = high > low ? Part(height, low, high) : Part(height, kYLog20Hz, kYLog20kHz);
    return value_;
}
