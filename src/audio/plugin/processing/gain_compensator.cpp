#include "audio/plugin/processing/gain_compensator.h"

#include <cmath>
#include <utility>

#include "base/dsp/vector_block.h"
#include "base/primitives/one_pole.h"
#include "base/primitives/vector/vector.h"

namespace {

constexpr double kEnough = 0.4, kWarmUp = 2;  // seconds of sound

double FadingOver(double window, double sample_rate) {
    constexpr double kLeft = 0.05;
    return std::pow(kLeft, 1 / (window * sample_rate));
}

}  // namespace

YGainCompensator::YGainCompensator(const Format& format)
    : format_(format),
      fading_(FadingOver(format.window, format.sample_rate)),
      spectrum_(format.channels, format.split, format.sample_rate, fading_),
      powers_(spectrum_.Frequencies().size()),
      unmeasured_(format.latency) {
    DesignKWeighting(weighting_, format.sample_rate);
    for (Side* side : {&input_, &output_}) {
        for (int32_t c = 0; c < format_.channels; ++c) {
            side->weighted[c].reserve(static_cast<size_t>(format.longest_block));
            for (size_t i = 0; i < side->states[c].size(); ++i) side->states[c][i].Update(weighting_.sections[i]);
        }
    }
}

// `needed_` stays, so that it may be as loud at once as it was when it was on last.
void YGainCompensator::Start() {
    for (Side* side : {&input_, &output_}) {
        side->energy = kSoftest;
        for (auto& states : side->states) std::ranges::for_each(states, &YAudioFilters::FilterState::Reset);
    }
    spectrum_.Clear();
    has_started_ = false;
    unmeasured_ = 0;
    seconds_heard_ = 0;
    excess_ = heard_excess_ = 1;
    last_fade_ = fade_ = {};
}

void YGainCompensator::ListenAnew(double window) {
    format_.window = window;
    fading_ = FadingOver(window, format_.sample_rate);
    output_.energy *= kSoftest / input_.energy;
    input_.energy = kSoftest;
    seconds_heard_ = 0;
}

double YGainCompensator::NeededGain() const { return seconds_heard_ < kEnough ? 0 : MeasuredGain(); }

void YGainCompensator::Process(YProcessedEffect& effect, const YSoundReport& sound, const float* const* inputs,
                               float* const* outputs, int32_t count, const YShareFade& share) {
    constexpr int32_t kRun = 64;  // samples that are followed at a time, so that long blocks sound like short ones
    constexpr double kLeastGain = 1e-6;
    const double gain_before = std::exchange(effect_gain_, std::max(effect.GetOutputGain(), kLeastGain));
    const bool starts = !std::exchange(has_started_, true), fades = sound.fade_length > 0;
    if (fades) BeginFade(sound);
    if (starts || (fades && sound.whole)) Expect(effect);
    if (starts && !fades) heard_excess_ = std::lerp(1, answered_gain_ / needed_, share.At(0));

    if (inputs) Weigh(input_, inputs, count);
    Weigh(output_, outputs, count);
    for (int32_t start = 0, run; start < count; start += run) {
        run = std::min(kRun, count - start);
        const double way = (start + 0.5 * run) / count;
        const double gain = starts || fades ? effect_gain_ : std::lerp(gain_before, effect_gain_, way);
        Fade(run);
        if (unmeasured_ == 0 && sound.whole) Measure(start, run, gain);
        unmeasured_ = std::max(unmeasured_ - run, 0);
        Follow(outputs, start, run, gain, share.At(start + run));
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
    output_.energy = input_.energy * spectrum_.ChangeThrough(powers_, 1 / (effect_gain_ * effect_gain_));
    answered_gain_ = effect_gain_;
    needed_ = LimitedGain();
}

void YGainCompensator::Weigh(Side& side, const float* const* channels, int32_t count) {
    for (int32_t c = 0; c < format_.channels; ++c) {
        side.weighted[c].resize(static_cast<size_t>(count));
        weighting_.Process(side.states[c], channels[c], side.weighted[c].data(), count);
    }
}

void YGainCompensator::Fade(int32_t count) {
    const double left = std::max(std::pow(fading_, count), kSoftest / input_.energy);
    input_.energy *= left;
    output_.energy *= left;
}

void YGainCompensator::Measure(int32_t start, int32_t count, double effect_gain) {
    constexpr double kWithoutInput = 0.05, kLoudest = 1e4, kNothing = 1e-13;
    const auto mean_square = [&](const Side& side) {
        double sum = 0;
        for (int32_t c = 0; c < format_.channels; ++c) {
            const float* samples = &side.weighted[c][start];
            float energy = 0;
            YSignal_DotProduct_F32(samples, samples, count, &energy);
            sum += energy;
        }
        return sum / (count * format_.channels);
    };
    const bool has_input = !input_.weighted[0].empty();
    const double input = has_input ? mean_square(input_) : kWithoutInput;
    const double output = std::min(mean_square(output_) / (effect_gain * effect_gain), kLoudest);
    if (output < kNothing && input > kNothing) return;  // no gain makes up for that

    const double weight = 1 - std::pow(fading_, count);
    input_.energy += weight * input;
    output_.energy += weight * output;
    if (input_.energy > 2 * kSoftest) seconds_heard_ += count / format_.sample_rate;

    if (!has_input) return;
    std::array<const float*, kYGroupSize> weighted;
    for (int32_t c = 0; c < format_.channels; ++c) weighted[c] = &input_.weighted[c][start];
    spectrum_.Feed(weighted.data(), count);
}

// --- what it gets ---

// Within limits, and nothing louder at first
double YGainCompensator::LimitedGain() const {
    constexpr double kLeast = 0.01, kMost = 100;
    constexpr double kSteepestRise = 20;  // factors of two in a second
    const double most_now = std::exp2(kSteepestRise * std::max(seconds_heard_ - kWarmUp, 0.0));
    const double factor = std::clamp(MeasuredGain() / answered_gain_, kLeast, kMost);
    return answered_gain_ * std::min(factor, std::max(most_now, needed_ / answered_gain_));
}

// The mix of the old and the new sound is too loud by a mix of what both are.
void YGainCompensator::Follow(float* const* outputs, int32_t start, int32_t count, double effect_gain, float share) {
    constexpr double kGlide = 128;        // samples for a whole way, since what is faster clicks
    constexpr double kAnswerTime = 0.07;  // seconds, for 63 % of the way
    const double kept = std::pow(YOnePoleCoefficient(kAnswerTime * format_.sample_rate), count);
    answered_gain_ = effect_gain * std::pow(answered_gain_ / effect_gain, kept);
    needed_ += (LimitedGain() - needed_) * std::min(count / kGlide, 1.0);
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
