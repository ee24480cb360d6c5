#include "audio/plugin/processing/gain_compensator.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/dsp/vector_block.h"
#include "base/primitives/vector/vector.h"

namespace {

constexpr double kEnough = 0.4, kWarmUp = 2;  // seconds of sound
constexpr double kLongestPause = 2;           // seconds between two beats of the same music
constexpr double kSpectrumLength = 0.4;
constexpr double kRingOut = 0.03;  // in which the weighting filters still hold the old sound

}  // namespace

YGainCompensator::YGainCompensator(const Format& format)
    : format_(format),
      gain_track_(format.sample_rate, format.longest_block, format.effect_lead, format.effect_factor),
      spectrum_(format.channels, format.split, format.sample_rate, kSpectrumLength) {
    for (int32_t c = 0; c < format.channels; ++c) takes_gain_out_ = takes_gain_out_ && !format.split.Passes(c);
    DesignKWeighting(weighting_, format.sample_rate);
    const auto block = static_cast<size_t>(format.longest_block);
    for (Side* side : {&input_, &output_}) {
        side->energy.SetLength(SamplesIn(format.longest_window));
        side->squares.reserve(block);
        for (int32_t c = 0; c < format_.channels; ++c) {
            side->weighted[c].reserve(block);
            for (size_t i = 0; i < side->states[c].size(); ++i) side->states[c][i].Update(weighting_.sections[i]);
        }
    }
    leaving_energy_ = output_.energy;
    leaving_squares_.reserve(block);
    gains_.reserve(block);
    powers_.resize(spectrum_.Frequencies().size());
}

void YGainCompensator::Start(double effect_gain, bool after_silence) {
    for (Side* side : {&input_, &output_}) {
        side->energy.Scale(0);
        for (auto& states : side->states) std::ranges::for_each(states, &YAudioFilters::FilterState::Reset);
    }
    seconds_heard_ = 0;
    pause_ = 0;
    is_quiet_ = after_silence;
    unheard_ = after_silence ? format_.latency : 0;
    excess_ = 1;
    last_fade_ = fade_ = {};
    leaving_weight_ = 0;
    is_handed_over_ = false;
    response_ = -1;
    output_gain_ = measured_gain_ = effect_gain;
    needed_ = takes_gain_out_ ? effect_gain : 1;
    gain_track_.Reset(needed_);
}

void YGainCompensator::ListenAnew(double window) {
    window_ = window;
    Remember(*this);
    seconds_heard_ = 0;
}

void YGainCompensator::Recall(const YGainCompensator& other) {
    if (other.format_.channels != format_.channels || !other.HasHeard()) return;
    Remember(other);
    if (takes_gain_out_ != other.takes_gain_out_) {
        output_.energy.Scale(std::pow(output_gain_, takes_gain_out_ ? -2 : 2));
    }
    needed_ = std::min(needed_, MeasuredGain());
    if (other.format_.sample_rate != format_.sample_rate || other.format_.split != format_.split) return;
    spectrum_.Recall(other.spectrum_);
    powers_ = other.powers_;
}

// Of all that was heard the mean stays, which is soon outweighed.
void YGainCompensator::Remember(const YGainCompensator& other) {
    constexpr double kRemembered = 0.03;  // seconds
    const std::array means{other.input_.energy.Mean(), other.output_.energy.Mean()};
    for (const auto& [side, mean] : {std::pair{&input_, means[0]}, {&output_, means[1]}}) {
        side->energy.SetLength(SamplesIn(window_));
        const auto sample = static_cast<float>(mean);
        for (int32_t left = SamplesIn(kRemembered); left > 0; --left) side->energy.Feed(&sample, 1);
    }
}

void YGainCompensator::NotePart(int32_t end, double gain, const YSoundReport& sound) {
    const int32_t start = std::exchange(noted_, end);
    const YSoundReport before = std::exchange(sound_, sound);
    if (sound.response != before.response) {
        change_ends_ = sound.fade_length > 0 ? 0 : start;  // a new sound counts before it is heard
    }
    if (is_handed_over_ && !takes_gain_out_ && gain != output_gain_ && sound.fade_length == 0) {
        sound_.fade_wait = 0;
        sound_.fade_length = end - start;
    }
    if (before.fade_length > 0) {  // the first one in a block counts, since others only go on from it
        sound_.fade_wait = before.fade_wait;
        sound_.fade_length = before.fade_length;
    } else {
        sound_.fade_wait += start;
    }
    output_gain_ = gain;
    gain_track_.Note(end, takes_gain_out_ ? gain : 1);
}

// --- what the sound needs ---

void YGainCompensator::Weigh(Side& side, int32_t count) {
    for (int32_t c = 0; c < format_.channels; ++c) {
        float* samples = side.weighted[c].data();
        weighting_.Process(side.states[c], samples, samples, count);
    }
    SumSquares(side, count);
}

void YGainCompensator::SumSquares(Side& side, int32_t count) {
    side.squares.assign(static_cast<size_t>(count), 0);
    for (int32_t c = 0; c < format_.channels; ++c) {
        const float* samples = side.weighted[c].data();
        YSignal_MultiplyAccumulate_F32(samples, samples, side.squares.data(), count);
    }
    YVectorScale(side.squares.data(), count, 1 / static_cast<float>(format_.channels));
    constexpr float kLoudest = 1e6f;  // the rounding errors of more would be larger than what follows an overload
    for (float& square : side.squares) square = std::min(square, kLoudest);
}

void YGainCompensator::WeighLeaving(int32_t count) {
    if (fade_.Left() == 0) leaving_weight_ = 0;
    if (leaving_weight_ == 0) return;
    leaving_squares_ = output_.squares;
    for (int32_t i = 0; i < count; ++i) {
        const float gain = gain_track_.Gains()[i];  // which it didn't have
        leaving_squares_[i] *= leaving_weight_ * gain * gain;
    }
}

// What the measured energy has to be converted by, or nothing.
std::optional<YGainCompensator::Conversion> YGainCompensator::FollowResponse(YProcessedEffect& effect, bool fades) {
    const double gain_before = takes_gain_out_ ? 1 : std::exchange(measured_gain_, output_gain_);
    const double gain = fades && !takes_gain_out_ ? output_gain_ : gain_before;
    if (sound_.response == response_ && gain == gain_before) return std::nullopt;
    response_ = sound_.response;
    spectrum_.Update(fades);
    const YRecentSpectrum::Energies before = spectrum_.Through(powers_, gain_before);
    effect.GetPowers(format_.sample_rate, spectrum_.Frequencies(), powers_);
    const YRecentSpectrum::Energies after = spectrum_.Through(powers_, gain);
    const YRecentSpectrum::Energies input = spectrum_.Input();
    if (before.whole <= 0 || after.whole <= 0) return std::nullopt;
    if (fades) {
        // What else the old sound had, such as a saturation, may go with it.
        output_.energy = input_.energy;
        Convert({before.whole / input.whole, spectrum_.ChangesOfMoments(input, before), spectrum_.StartOf(0)}, 1);
    }
    return Conversion{after.whole / before.whole, spectrum_.ChangesOfMoments(before, after), spectrum_.StartOf(0)};
}

// What was measured before a change then counts as if it had been heard after it. `way`: a part of it
void YGainCompensator::Convert(const Conversion& conversion, double way) {
    output_.energy.Scale(std::pow(conversion.whole, way));
    int32_t end = 0;
    for (int32_t i = 0; i < YRecentSpectrum::kMoments; ++i) {
        const int32_t age = conversion.newest + spectrum_.StartOf(i) - spectrum_.StartOf(0);
        const int32_t start = std::min(age, output_.energy.Length());
        output_.energy.Scale(std::pow(conversion.moments[i], way), start, start - std::exchange(end, start));
    }
}

// What the newest settings make of the input, in place of the output
void YGainCompensator::Preview(YProcessedEffect& effect, int32_t count, bool begins) {
    std::array<float*, kYGroupSize> parts, processed;
    for (int32_t c = 0; c < format_.channels; ++c) {
        output_.weighted[c] = input_.weighted[c];
        parts[c] = output_.weighted[c].data();
    }
    const YChannelModeSteps& steps = YGetChannelModeSteps(format_.split.mode);
    if (format_.channels == 2) steps.Take(parts[0], parts[1], count);
    int32_t processed_count = 0;
    for (int32_t c = 0; c < format_.channels; ++c) {
        if (!format_.split.Passes(c)) processed[processed_count++] = parts[c];
    }
    effect.Preview(processed.data(), count, begins);
    if (!takes_gain_out_) {
        for (int32_t c = 0; c < processed_count; ++c) {
            YSignal_MultiplyConstantInPlace_F32(static_cast<float>(output_gain_), processed[c], count);
        }
    }
    if (steps.mid_side) YMidSideDecode(parts[0], parts[1], count);
    SumSquares(output_, count);
}

void YGainCompensator::Hear(int32_t start, int32_t count) {
    constexpr float kSilent = 1e-9f, kQuiet = 1e-8f;  // mean squares: the dither of a 16-bit recording is no sound
    constexpr float kCutAway = 1e-13f;                // no gain that is given makes this audible
    const auto level_of = [&](const Side& side, float gain) {
        return YVectorSum(&side.squares[start], count) * gain * gain / static_cast<float>(count);
    };
    const float input = level_of(input_, 1), output = level_of(output_, gain_track_.Gains()[start]);
    is_quiet_ = output < kQuiet;  // linear-phase filters ring before a note already
    const double seconds = count / format_.sample_rate;
    if (input < kSilent || output < kCutAway) {
        pause_ += seconds;
        return;
    }
    if (seconds_heard_ > 0 && pause_ < kLongestPause) seconds_heard_ += pause_;
    seconds_heard_ += seconds;
    pause_ = 0;
    for (Side* side : {&input_, &output_}) side->energy.Feed(&side->squares[start], count);
    if (leaving_weight_ > 0) leaving_energy_.Feed(&leaving_squares_[start], count);
    std::array<const float*, kYGroupSize> weighted;
    for (int32_t c = 0; c < format_.channels; ++c) weighted[c] = &input_.weighted[c][start];
    spectrum_.Feed(weighted.data(), count);
}

double YGainCompensator::MeasuredGain() const {
    return std::sqrt(std::max(input_.energy.Sum(), 0.0) / output_.energy.Sum());
}

double YGainCompensator::NeededGain() const {
    if (seconds_heard_ < kEnough) return 0;
    return takes_gain_out_ ? MeasuredGain() : MeasuredGain() * output_gain_;
}

// --- what it gets ---

// Beside an output gain that is made up for: what the sound needs, within limits, and nothing louder at first.
double YGainCompensator::LimitedGain(double answered) const {
    constexpr double kLeast = 0.01, kMost = 100;
    constexpr double kSteepestRise = 20;  // factors of two in a second
    const double most_now = std::exp2(kSteepestRise * std::max(seconds_heard_ - kWarmUp, 0.0));
    const double factor = HasHeard() ? std::clamp(MeasuredGain() / answered, kLeast, kMost) : 1;
    return answered * std::min(factor, std::max(most_now, needed_ / answered));
}

void YGainCompensator::Process(YProcessedEffect& effect, const float* const* inputs, float* const* outputs,
                               int32_t count, const YShareFade& share) {
    constexpr float kWithoutInput = 0.05f;
    constexpr int32_t kRun = 64;  // samples that are followed at a time, so that long blocks sound like short ones
    const bool fades = sound_.fade_length > 0;
    if (fades) FadeWithEffect();
    std::optional<Conversion> conversion = FollowResponse(effect, fades);
    const double change_length = std::max(std::exchange(change_ends_, 0) / format_.effect_factor, 1);
    noted_ = 0;
    gain_track_.Finish(count, std::exchange(is_handed_over_, false));

    const float* effect_gains = gain_track_.Gains();
    for (int32_t c = 0; c < format_.channels; ++c) {
        if (inputs) input_.weighted[c].assign(inputs[c], inputs[c] + count);
        output_.weighted[c].resize(static_cast<size_t>(count));
        for (int32_t i = 0; i < count; ++i) output_.weighted[c][i] = outputs[c][i] / effect_gains[i];
    }
    if (inputs) {
        Weigh(input_, count);
    } else {
        input_.squares.assign(static_cast<size_t>(count), kWithoutInput);
    }
    Weigh(output_, count);
    WeighLeaving(count);
    const bool previews = inputs && (unheard_ > 0 || !sound_.whole);
    if (previews) Preview(effect, count, fades || !HasHeard());
    unheard_ = std::max(unheard_ - count, 0);

    gains_.resize(static_cast<size_t>(count));
    double changed = 0;  // a part of the way
    for (int32_t start = 0, run; start < count; start += run) {
        run = std::min(kRun, count - start);
        const double way = std::min((start + run) / change_length, 1.0);
        if (conversion && way > changed) Convert(*conversion, way - std::exchange(changed, way));
        if (conversion && previews) {  // which has gone the whole way already, and will be converted like the rest
            YVectorScale(&output_.squares[start], run,
                         static_cast<float>(std::pow(conversion->whole * conversion->moments[0], way - 1)));
        }
        if (fades && start == 0) needed_ = LimitedGain(gain_track_.Answers()[0]);
        Follow(start, run, share);
        if (conversion) conversion->newest += run;
    }
    for (int32_t c = 0; c < format_.channels; ++c) YSignal_Multiply_F32(gains_.data(), outputs[c], outputs[c], count);
    for (Fade* fade : {&last_fade_, &fade_}) fade->position = std::min(fade->position + count, fade->length);
}

// The mix of the old and the new sound is too loud by a mix of what both are.
void YGainCompensator::Follow(int32_t start, int32_t count, const YShareFade& share) {
    constexpr double kGlide = 128;       // samples for a whole way, since what is faster clicks
    constexpr double kBeginning = 0.01;  // seconds
    const bool begins = !HasHeard(), after_silence = is_quiet_;
    Hear(start, count);
    const double needed = LimitedGain(gain_track_.Answers()[start + count - 1]);
    if (begins) needed_ = needed;
    if (begins && HasHeard() && !after_silence && fade_.Left() == 0) {
        fade_ = {-start, SamplesIn(kBeginning), excess_};
    }
    const double step = (needed - needed_) / kGlide;
    const double leaving_step = std::max(LeavingExcess() - fade_.from, 0.0) / kGlide;
    for (int32_t i = start; i < start + count; ++i) {
        needed_ += step;
        excess_ = gain_track_.Answers()[i] / needed_;
        double heard = excess_;
        if (fade_.Left() > 0) {
            fade_.from += leaving_step;
            const double old = std::lerp(last_fade_.from, fade_.from, last_fade_.Way(i));
            heard = std::lerp(old, excess_, fade_.Way(i));
        }
        gains_[i] = static_cast<float>(1 / std::lerp(1, heard, share.At(i)));
    }
}

double YGainCompensator::LeavingExcess() const {
    const double input = input_.energy.Sum();
    return leaving_weight_ > 0 && input > 0 ? std::sqrt(std::max(leaving_energy_.Sum(), 0.0) / input) : 0;
}

void YGainCompensator::FadeWithEffect() {
    const int32_t position = -(sound_.fade_wait / format_.effect_factor + format_.effect_lead);
    // Else the new sound takes the place of one that was not heard yet, and begins when that would have (but for rounding).
    if (fade_.position >= 0 || position < fade_.position - 1) {
        last_fade_ = fade_;
        fade_.from = excess_;
        const double factor = HasHeard() ? excess_ * MeasuredGain() : 0;
        leaving_energy_ = output_.energy;
        leaving_energy_.Scale(factor * factor);
        leaving_weight_ = static_cast<float>(std::pow(factor / gain_track_.Gains()[0], 2));
    }
    fade_.position = position;
    fade_.length = std::max(std::exchange(sound_.fade_length, 0) / format_.effect_factor, 1);
    unheard_ = std::max(unheard_, fade_.Left() + SamplesIn(kRingOut));
    gain_track_.AnswerNow(is_handed_over_);
}

float YGainCompensator::Fade::Way(int32_t sample) const {
    return YSmoothStep(std::clamp(static_cast<float>(position + sample) / static_cast<float>(length), 0.0f, 1.0f));
}
