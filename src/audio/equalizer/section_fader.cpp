#include "audio/equalizer/section_fader.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <numeric>

#include "base/dsp/share_fade.h"

using Change = YSectionRunner::Change;

namespace {

// While a new design settles, the past comes to it in phases of equal length: at 64, 16 and 4 times its speed, and in
// the last one, which is 0, the sound as it is. So four phases are enough for a past that is 85 of them long.
constexpr int32_t kPhases = 4;
constexpr int32_t SpeedIn(int32_t phase) { return 1 << 2 * phase; }
constexpr int32_t PastAfter(int32_t phase) { return (SpeedIn(phase) - 1) / 3; }  // what is left for the later ones

constexpr int32_t kPast = PastAfter(kPhases) * 1024;  // samples that it remembers: half a second at 192 kHz

// The same filter for the lower sample rate that sound has when it comes so much faster. It is stretched as an analogue
// one, so that its frequency stays exact.
YSectionSet::Section AtLowerRate(YSectionSet::Section section, int32_t phase) {
    constexpr double kHighest = YAudioFilters::kHighestDesign * std::numbers::pi;
    const double half_w = std::numbers::pi * section.frequency / section.sample_rate;
    const double factor = std::tan(std::min(SpeedIn(phase) * half_w, kHighest)) / std::tan(std::min(half_w, kHighest));
    const auto stretch = [factor](double z0, double z1, double z2) {
        const double low = (z0 + z1 + z2) * factor, middle = 2 * (z0 - z2), high = (z0 - z1 + z2) / factor;
        return std::array{low + middle + high, 2 * (low - high), low - middle + high};
    };
    const auto b = stretch(section.b0, section.b1, section.b2);
    const auto a = stretch(1, -section.minus_a1, -section.minus_a2);
    section.b0 = b[0] / a[0];
    section.b1 = b[1] / a[0];
    section.b2 = b[2] / a[0];
    section.minus_a1 = -a[1] / a[0];
    section.minus_a2 = -a[2] / a[0];
    section.RenewVersion();
    return section;
}

}  // namespace

YSectionFader::SwitchTimes YSectionFader::SwitchTimes::At(double sample_rate) {
    constexpr double kUsualRate = 44100;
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
    for (auto& channel : past_) channel.SetLength(kPast);
    past_samples_.resize(past_.size() * kChunk);
    newest_ = YSectionSet(capacity);
    Reset();
}

void YSectionFader::Reset() {
    current_.Reset();
    started_ = false;
    settling_ = remaining_ = phase_ = 0;
}

void YSectionFader::Rest(const float* const* sources, int32_t count) {
    Reset();
    settling_ = switch_times.settling;
    for (size_t c = 0; c < past_.size(); ++c) past_[c].Write(sources[c], count);
}

void YSectionFader::Follow(const YSectionSet& set, const float* const* sources, float* const* destinations,
                           int32_t count, const YOutputStage& stage) {
    int32_t done = 0;
    if (const Change change = current_.Compare(set); change == Change::Coefficients && phase_ == 0) {
        current_.Load(set);
    } else if (change == Change::Sections) {
        if (IsHeard()) done = std::min(remaining_, count);
        ProcessPart(sources, destinations, 0, done, stage_);
        if (done < count) FadeTo(set, SettlingOf(set), switch_times.fade);
    }
    started_ = true;
    for (int32_t run; done < count; done += run) {
        if (phase_ != PhaseNow()) Load(set);
        run = count - done;
        if (phase_ > 0) run = std::min(run, settling_ - phase_ * phase_length_);
        ProcessPart(sources, destinations, done, run, stage.From(done));
    }
}

// Sections that come alone need time to ring in, too, if that takes longer than a fade. While a value glides there is
// none.
int32_t YSectionFader::SettlingOf(const YSectionSet& set) const {
    if (current_.WasSwitched(set)) return switch_times.settling;
    if (past_.empty() || set.variant != newest_.variant) return 0;
    double ringing = 0;  // samples
    for (int32_t i = 0, k = 0; i < set.Count(); ++i) {
        while (k < newest_.Count() && newest_.SlotOf(k) < set.SlotOf(i)) ++k;
        const bool goes_on =
            k < newest_.Count() && newest_.SlotOf(k) == set.SlotOf(i) && newest_[k].type == set[i].type;
        if (!goes_on) ringing += 2 / (1 + set[i].minus_a2);
    }
    return ringing > switch_times.fade ? switch_times.settling : 0;
}

void YSectionFader::FadeTo(const YSectionSet& set, int32_t wait, int32_t length) {
    if (started_ && IsHeard() && current_.Compare(set) != Change::None) {
        leaving_.Imitate(current_);
        leaving_stage_ = stage_;
        settling_ = wait;
        remaining_ = length_ = length;
    }
    started_ = true;
    phase_length_ = past_.empty() ? 0 : settling_ / kPhases;
    Load(set);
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
        const int32_t left = IsHeard() ? remaining_ : settling_;  // 0: the old design is gone
        const int32_t run = left > 0 ? std::min({end - start, left, kChunk}) : end - start;
        for (size_t c = 0; c < past_.size(); ++c) past_[c].Write(in[c], run);
        if (left == 0) return process_current(in.data(), out.data(), run);

        leaving_.Process(in.data(), old.data(), run);
        for (int32_t c = 0; c < channels_; ++c) leaving_stage_.Apply(old[c], run);
        if (phase_ > 0) HurryPast(in.data(), run);
        process_current(in.data(), out.data(), run);
        MixLeaving(out.data(), run);
        start += run;
    }
}

int32_t YSectionFader::PhaseNow() const {
    return IsHeard() || phase_length_ == 0 ? 0 : std::min((settling_ - 1) / phase_length_, kPhases - 1);
}

// From one phase to the next, sections go on as they do after any change of their coefficients.
void YSectionFader::Load(const YSectionSet& set) {
    phase_ = PhaseNow();
    newest_ = set;
    if (phase_ > 0) {
        newest_.Clear();
        for (int32_t i = 0; i < set.Count(); ++i) {
            const YSectionSet::Section& section = set[i];
            newest_.SkipTo(set.SlotOf(i));
            // Append gives a place in the set; its own design is replaced.
            *newest_.Append(section.type, section.gain_db, section.frequency, section.sample_rate, section.q) =
                AtLowerRate(section, phase_);
        }
    }
    current_.Load(newest_);
}

// Puts the past in place of the sources. It begins so far back that the last phase meets the sound as it comes.
void YSectionFader::HurryPast(const float** sources, int32_t count) {
    const int32_t speed = SpeedIn(phase_), left = settling_ - phase_ * phase_length_;
    const int32_t ago = left * speed + PastAfter(phase_) * phase_length_ - (settling_ - count);
    std::array<float, SpeedIn(kPhases - 1)> heard;
    for (size_t c = 0; c < past_.size(); ++c) {
        float* samples = &past_samples_[c * kChunk];
        sources[c] = samples;
        for (int32_t i = 0; i < count; ++i) {
            // At very high sample rates it may not go back so far: then its oldest part comes again and again.
            past_[c].PeekFrom(std::min(ago - i * speed, kPast), heard.data(), speed);
            samples[i] = std::reduce(heard.begin(), heard.begin() + speed) / static_cast<float>(speed);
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
            const float left = static_cast<float>(remaining_ - i) * step;
            samples[i] += YSmoothStep(left) * (old[i] - samples[i]);
        }
    }
    remaining_ -= count;
}
