#include "audio/plugin/processing/gain_compensator.h"

#include <cmath>
#include <utility>

#include "base/dsp/vector_block.h"
#include "base/primitives/one_pole.h"
#include "base/primitives/vector/vector.h"

namespace {

constexpr double kLongestWindow = 6;  // seconds
constexpr double kNothing = 1e-13;

double GainBetween(double input, double output) { return std::sqrt(input / std::max(output, kNothing)); }

}  // namespace

YGainCompensator::YGainCompensator(const Format& format)
    : format_(format),
      spectrum_(format.channels, format.split, format.sample_rate),
      powers_(spectrum_.Frequencies().size()),
      unmeasured_(format.latency) {
    DesignKWeighting(weighting_, format.sample_rate);
    for (Side* side : {&input_, &output_}) {
        side->energy.window.SetLength(SamplesIn(kLongestWindow) / kRun);  // no other one allocates
        for (auto& states : side->states) {
            for (size_t i = 0; i < states.size(); ++i) states[i].Update(weighting_.sections[i]);
        }
    }
    ListenAnew(format_.window);
}

void YGainCompensator::Start() {
    for (Side* side : {&input_, &output_}) {
        for (auto& states : side->states) std::ranges::for_each(states, &YAudioFilters::FilterState::Reset);
    }
    ListenAnew(format_.window);
    spectrum_.Clear();
    has_started_ = false;
    unmeasured_ = 0;
    excess_ = heard_excess_ = 1;
    last_fade_ = fade_ = {};
}

void YGainCompensator::ListenAnew(double window) {
    format_.window = window;
    gain_before_ = needed_;
    for (Side* side : {&input_, &output_}) {
        side->energy.window.SetLength(SamplesIn(window) / kRun);
        side->energy.since_pause = 0;
    }
    seconds_heard_ = seconds_since_pause_ = 0;
}

double YGainCompensator::NeededGain() const {
    constexpr double kEnough = 0.1;  // seconds
    return seconds_heard_ < kEnough ? 0 : MeasuredGain();
}

void YGainCompensator::Process(YProcessedEffect& effect, const YSoundReport& sound, const float* const* inputs,
                               float* const* outputs, int32_t count, const YShareFade& share) {
    constexpr double kLeastGain = 1e-6;
    const double gain_before = std::exchange(effect_gain_, std::max(effect.GetOutputGain(), kLeastGain));
    const bool starts = !std::exchange(has_started_, true), fades = sound.fade_length > 0;
    if (fades) BeginFade(sound);
    if (starts || (fades && sound.whole)) Expect(effect);
    if (starts && !fades) heard_excess_ = std::lerp(1, answered_gain_ / needed_, share.At(0));

    for (int32_t start = 0, length; start < count; start += length) {
        length = std::min(kRun - run_position_, count - start);
        const double way = (start + 0.5 * length) / count;
        const double gain = starts || fades ? effect_gain_ : std::lerp(gain_before, effect_gain_, way);
        if (inputs) Weigh(input_, inputs, start, length);
        Weigh(output_, outputs, start, length);
        run_position_ = (run_position_ + length) % kRun;
        if (run_position_ == 0 && unmeasured_ == 0 && sound.whole) Measure(inputs != nullptr, gain);
        unmeasured_ = std::max(unmeasured_ - length, 0);
        Follow(outputs, start, length, gain, share.At(start + length));
    }
    for (SoundFade* fade : {&last_fade_, &fade_}) fade->position = std::min(fade->position + count, fade->length);
}

// --- what the sound needs ---

void YGainCompensator::BeginFade(const YSoundReport& sound) {
    constexpr double kRingOut = 0.02;                 // seconds in which the weighting filters still hold the old sound
    if (fade_.position + format_.effect_lead >= 0) {  // else the new sound takes the place of one that hasn't begun
        last_fade_ = fade_;
        fade_.from = excess_;
    }
    fade_.position = -(sound.fade_wait / format_.effect_factor + format_.effect_lead);
    fade_.length = std::max(sound.fade_length / format_.effect_factor, 1);
    unmeasured_ = std::max(unmeasured_, fade_.length - fade_.position + SamplesIn(kRingOut));
}

void YGainCompensator::Expect(YProcessedEffect& effect) {
    effect.GetPowers(spectrum_.Frequencies(), powers_);
    const double change = spectrum_.ChangeThrough(powers_, 1 / (effect_gain_ * effect_gain_));
    output_.energy = input_.energy;
    output_.energy.window.Scale(static_cast<float>(change));
    output_.energy.since_pause *= change;
    gain_before_ = GainBetween(1, change);
    answered_gain_ = effect_gain_;
    needed_ = LimitedGain();
}

void YGainCompensator::Weigh(Side& side, const float* const* channels, int32_t start, int32_t count) {
    for (int32_t c = 0; c < format_.channels; ++c) {
        weighting_.Process(side.states[c], channels[c] + start, &side.run[c][run_position_], count);
    }
}

double YGainCompensator::MeanSquare(const Side& side) const {
    double sum = 0;
    for (int32_t c = 0; c < format_.channels; ++c) {
        const float* samples = side.run[c].data();
        float energy = 0;
        YSignal_DotProduct_F32(samples, samples, kRun, &energy);
        sum += energy;
    }
    return sum / (kRun * format_.channels);
}

void YGainCompensator::Measure(bool has_input, double effect_gain) {
    constexpr double kWithoutInput = 0.05, kSoftest = 1e-7, kLoudest = 1e4;
    constexpr double kPause = 0.0025;        // seconds; a low soft note has shorter ones between its waves
    constexpr double kOverloadRings = 0.05;  // seconds, in the weighting filters and the effect's
    const double input = has_input ? MeanSquare(input_) : kWithoutInput;
    const double output = std::min(MeanSquare(output_) / (effect_gain * effect_gain), kLoudest);
    // What lies beyond these isn't heard, or is no sound: a pause, a broken sample, an effect that lets nothing through.
    const bool is_heard = input > kSoftest && input < kLoudest && output > kNothing;
    const double seconds = kRun / format_.sample_rate;
    if (input > kLoudest) unmeasured_ = SamplesIn(kOverloadRings);
    if (!is_heard) {
        silence_ += seconds;
        return;
    }
    if (std::exchange(silence_, 0) >= kPause) {
        gain_before_ = MeasuredGain();
        seconds_since_pause_ = input_.energy.since_pause = output_.energy.since_pause = 0;
    }
    seconds_heard_ += seconds;
    seconds_since_pause_ += seconds;
    input_.energy.Feed(input);
    output_.energy.Feed(output);

    if (!has_input) return;
    std::array<const float*, kYGroupSize> run;
    for (int32_t c = 0; c < format_.channels; ++c) run[c] = input_.run[c].data();
    spectrum_.Feed(run.data(), kRun);
}

// --- what it gets ---

double YGainCompensator::MeasuredGain() const {
    const double input = input_.energy.window.Sum();
    return input > 0 ? GainBetween(input, output_.energy.window.Sum()) : gain_before_;
}

// What the new sound alone needs, as far as it is known. A drum begins with its click, which may need much more gain than the
// rest, so the way up takes longer; but what is too loud shall not startle anybody.
double YGainCompensator::GainSincePause() const {
    constexpr double kTimeUp = 0.05, kTimeDown = 0.006;  // seconds
    if (seconds_since_pause_ >= format_.window) return MeasuredGain();
    const double change = GainBetween(input_.energy.since_pause, output_.energy.since_pause) / gain_before_;
    const double known = std::min(seconds_since_pause_ / (change > 1 ? kTimeUp : kTimeDown), 1.0);
    return gain_before_ * std::pow(change, known);
}

double YGainCompensator::LimitedGain() const {
    constexpr double kLeast = 0.01, kMost = 100;
    return std::clamp(GainSincePause(), kLeast * answered_gain_, kMost * answered_gain_);
}

// The mix of the old and the new sound is too loud by a mix of what both are.
void YGainCompensator::Follow(float* const* outputs, int32_t start, int32_t count, double effect_gain, float share) {
    constexpr double kGlide = 128;        // samples for a whole way, since what is faster clicks
    constexpr double kAnswerTime = 0.07;  // seconds, for 63 % of the way
    const double kept = std::pow(YOnePoleCoefficient(kAnswerTime * format_.sample_rate), count);
    answered_gain_ = effect_gain * std::pow(answered_gain_ / effect_gain, kept);
    // The reciprocals glide: so the high gain of a hum is gone as soon as something loud begins.
    needed_ = 1 / std::lerp(1 / needed_, 1 / LimitedGain(), std::min(count / kGlide, 1.0));
    excess_ = std::lerp(1, answered_gain_ / needed_, share);
    const int32_t end = start + count;
    const double old = std::lerp(last_fade_.from, fade_.from, last_fade_.Way(end));
    const double before = std::exchange(heard_excess_, std::lerp(old, excess_, fade_.Way(end)));
    const auto first = static_cast<float>(before), step = static_cast<float>((heard_excess_ - before) / count);
    for (int32_t c = 0; c < format_.channels; ++c) {
        for (int32_t i = 0; i < count; ++i) outputs[c][start + i] /= first + static_cast<float>(i) * step;
    }
}

float YGainCompensator::SoundFade::Way(int32_t sample) const {
    return YSmoothStep(std::clamp(static_cast<float>(position + sample) / static_cast<float>(length), 0.0f, 1.0f));
}
