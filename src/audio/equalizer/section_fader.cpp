/*
 * Runs an equalizer's sections and softens the change to another design. New coefficients for the
 * same sections are loaded at once; when the sections themselves change, a copy of the old design
 * stays audible while the new one settles, then the two are crossfaded. Follow chooses between
 * these, FadeTo sets the switch up and ProcessPart runs each stretch. If the past is remembered,
 * the new design rings in on it meanwhile.
 */
#include "audio/equalizer/section_fader.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/dsp/share_fade.h"

using Change = YSectionRunner::Change;

namespace {

constexpr int32_t kPast = 32768;     // samples that it remembers
constexpr int32_t kMostPasses = 16;  // with two channels; a block must not take too long

}  // namespace

YSectionFader::SwitchTimes YSectionFader::SwitchTimes::At(double sample_rate) {
    constexpr double kUsualRate = 44100;
    // Only whole multiples: 48000 Hz gives 1, 96000 Hz gives 2, and low rates never go below 1.
    const auto factor = static_cast<int32_t>(std::max(std::round(sample_rate / kUsualRate), 1.0));
    constexpr SwitchTimes kUsual;
    return {kUsual.settling * factor, kUsual.fade * factor};
}

void YSectionFader::Prepare(int32_t channels, int32_t capacity, bool remembers) {
    channels_ = channels;
    current_.Prepare(channels, capacity);
    leaving_.Prepare(channels, capacity);
    leaving_samples_.resize(static_cast<size_t>(channels * kChunk));
    past_.assign(remembers ? static_cast<size_t>(channels) : 0, {});
    // The extra chunk holds the run just written, which comes on top of the furthest look back.
    for (auto& channel : past_) channel.SetLength(kPast + kChunk);
    past_samples_.resize(past_.size() * kChunk);
    Reset();
}

void YSectionFader::Reset() {
    current_.Reset();
    started_ = false;
    settling_ = remaining_ = 0;
}

void YSectionFader::Rest(const float* const* sources, int32_t count) {
    Reset();
    Settle(switch_times.settling);
    for (size_t c = 0; c < past_.size(); ++c) past_[c].Write(sources[c], count);
}

void YSectionFader::Follow(const YSectionSet& set, const float* const* sources, float* const* destinations,
                           int32_t count, const YOutputStage& stage) {
    int32_t done = 0;
    if (const Change change = current_.Compare(set); change == Change::Coefficients) {
        current_.Load(set);
    } else if (change == Change::Sections) {
        // There is room for one leaving design, so a running fade ends first: with 300 samples
        // left and blocks of 256, the new set waits until sample 44 of the next block, where
        // Compare reports it again.
        if (IsHeard()) done = std::min(remaining_, count);
        ProcessPart(sources, destinations, 0, done, stage_);
        const int32_t settling = current_.WasSwitched(set) ? switch_times.settling : 0;
        if (done < count) FadeTo(set, settling, switch_times.fade);
    }
    started_ = true;
    ProcessPart(sources, destinations, done, count - done, stage.From(done));
}

void YSectionFader::FadeTo(const YSectionSet& set, int32_t wait, int32_t length) {
    // The copy has to be made before Load replaces the design. One that is still settling,
    // unheard, is simply replaced while the old one plays on.
    if (started_ && IsHeard() && current_.Compare(set) != Change::None) {
        leaving_.Imitate(current_);
        leaving_stage_ = stage_;
        Settle(wait);
        remaining_ = length_ = length;
    }
    started_ = true;
    current_.Load(set);
}

void YSectionFader::Process(const float* const* sources, float* const* destinations, int32_t count) {
    ProcessPart(sources, destinations, 0, count);
}

void YSectionFader::ProcessPart(const float* const* sources, float* const* destinations, int32_t start, int32_t count,
                                YOutputStage stage) {
    const auto process_current = [&](const float* const* in, float* const* out, int32_t run) {
        current_.Process(in, out, run);
        for (int32_t c = 0; c < channels_; ++c) stage.Apply(out[c], run);
        stage = stage.From(run);
        stage_ = stage.StillAt(0);
    };
    for (const int32_t end = start + count; start < end;) {
        std::array<const float*, kMaxChannels> in;
        std::array<float*, kMaxChannels> out, old;
        for (int32_t c = 0; c < channels_; ++c) {
            in[c] = sources[c] + start;
            out[c] = destinations[c] + start;
            old[c] = &leaving_samples_[c * kChunk];
        }
        const int32_t phase = IsHeard() ? remaining_ : settling_;  // 0: the old design is gone
        // A run never crosses from settling into the fade, nor goes past the fade's end, so one
        // phase holds for all of it.
        const int32_t run = phase > 0 ? std::min({end - start, phase, kChunk}) : end - start;
        for (size_t c = 0; c < past_.size(); ++c) past_[c].Write(in[c], run);
        if (phase == 0) return process_current(in.data(), out.data(), run);

        // The old design reads the input before anything is written to `out`, which matters if
        // both are the same buffer.
        leaving_.Process(in.data(), old.data(), run);
        for (int32_t c = 0; c < channels_; ++c) leaving_stage_.Apply(old[c], run);
        if (!IsHeard() && !past_.empty()) RingInOnPast(in.data(), out.data(), run);
        process_current(in.data(), out.data(), run);
        MixLeaving(out.data(), run);
        start += run;
    }
}

void YSectionFader::Settle(int32_t wait) {
    settling_ = wait;
    // With two channels, a wait of 1000 would leave room for 32 passes, but the limit makes it 16;
    // a wait of 4096 gives 8.
    passes_ = std::min(kPast / std::max(wait, 1), 2 * kMostPasses / std::max(channels_, 2));
}

// Until the new design is heard, several passes over the past come with each run of the sound, each going on from the one
// before. They begin so far back that the last one ends with the sound. That one is left to the caller, in `sources`.
void YSectionFader::RingInOnPast(const float** sources, float* const* unheard, int32_t count) {
    // With 1000 samples to settle and 16 passes, reading begins 16000 samples before the first
    // run. Each run gets through 17 times its own length, so reading has caught up with the sound
    // when settling ends.
    int32_t ago = settling_ * passes_ + count;
    for (int32_t pass = 0; pass <= passes_; ++pass, ago -= count) {
        if (pass > 0) current_.Process(sources, unheard, count);
        for (size_t c = 0; c < past_.size(); ++c) {
            float* samples = &past_samples_[c * kChunk];
            past_[c].PeekFrom(ago, samples, count);
            sources[c] = samples;
        }
    }
}

void YSectionFader::MixLeaving(float* const* destinations, int32_t count) {
    if (!IsHeard()) {
        for (int32_t c = 0; c < channels_; ++c) std::copy_n(&leaving_samples_[c * kChunk], count, destinations[c]);
        settling_ -= count;
        return;
    }
    const float step = 1 / static_cast<float>(length_);
    for (int32_t c = 0; c < channels_; ++c) {
        const float* old = &leaving_samples_[c * kChunk];
        float* samples = destinations[c];
        for (int32_t i = 0; i < count; ++i) {
            // The old design's share starts at 1 and stops one step above 0: a length of 4 gives
            // 1, 0.75, 0.5 and 0.25 before smoothing.
            const float left = static_cast<float>(remaining_ - i) * step;
            samples[i] += YSmoothStep(left) * (old[i] - samples[i]);
        }
    }
    remaining_ -= count;
}
