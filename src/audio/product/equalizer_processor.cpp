#include "audio/product/equalizer_processor.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/core/decibels.h"

using YAudioFilters::FilterType;

void YEqualizerProcessor::SetProcessingSettings(const Settings& settings) {
    const YLockGuard lock(DesignLock());
    if (settings == settings_) return;
    const bool mode_changes = settings.mode != settings_.mode;
    settings_ = settings;
    response_.sample_rate = settings.sample_rate;
    runner_.switch_times = cut_runner_.switch_times = YSectionFader::SwitchTimes::At(settings.sample_rate);
    Rebuild();
    if (mode_changes) FadeToNewSettings();
}

void YEqualizerProcessor::PrepareChannels(int32_t channels) {
    const YLockGuard lock(DesignLock());
    channels_ = channels;
    runner_.Prepare(channels, response_.bands.Capacity(), true);
    cut_runner_.Prepare(channels, response_.cuts.Capacity());
    if constexpr (kLinearPhaseEdition) {
        delays_.assign(static_cast<size_t>(channels), {});
        for (auto& delay : delays_) delay.SetLength(YLinearPhaseFilter::kLatency);
        linear_.Prepare(channels, response_.bands.Capacity());
        direct_sections_ = YSectionSet(response_.bands.Capacity());
        direct_share_ = {};
        linear_is_outdated_ = true;
    }
    started_ = false;
}

void YEqualizerProcessor::FadeToNewSettings() {
    fade_wait_ = runner_.WaitForSwitch();
    fade_length_ = runner_.switch_times.fade;
    linear_is_behind_ = TimeToCatchUp();
    ++switches_;
    NoteBandChange();
}

void YEqualizerProcessor::OnBandMoved() { linear_is_behind_ = TimeToCatchUp(); }

// It keeps the old design until nobody hears it any more, and may take the new one a frame later.
int32_t YEqualizerProcessor::TimeToCatchUp() const {
    constexpr int32_t kFrames = 2048;  // from one to the next
    const auto [settling, fade] = runner_.switch_times;
    return settling + 2 * fade + kFrames + YLinearPhaseFilter::kLatency;
}

YSoundReport YEqualizerProcessor::ReportSound() {
    return {.whole = !listening.ToPart(), .fade_wait = fade_wait_, .fade_length = std::exchange(fade_length_, 0)};
}

void YEqualizerProcessor::GetPowers(std::span<const double> frequencies, std::span<double> powers) {
    DesignChanges();
    std::ranges::transform(frequencies, powers.begin(),
                           [this](double frequency) { return Active ? std::pow(response_.Gain(frequency), 2) : 1; });
}

// --- design ---

void YEqualizerProcessor::Design() {
    response_.bands.variant = {settings_.dry_wet, switches_};
    if (IsDry() && !listening.ListenAtFrequency) {
        response_.bands.Clear();
        return;
    }
    DesignBands([this](const BandPoint& band) { return DesignOf(band, settings_.mode); });
    if (settings_.mode == YPhaseMode::LinearPhase && settings_.upsampling > 1) {
        constexpr double kAudibleShare = 20000.0 / 44100;
        const double rate = settings_.sample_rate;
        response_.bands.SkipTo(LastSlot());
        response_.bands.Append(FilterType::LowPass, 0, kAudibleShare * rate / settings_.upsampling, rate, 0.73);
    }
    response_.mix = Mix();
    response_.passes = settings_.mode == YPhaseMode::LinearPhase ? 2 : 1;
    linear_is_outdated_ = true;
    if (settings_.mode != YPhaseMode::Normal && linear_is_behind_ > 0) DesignStandIn();
}

// In Normal the gains depend on "Dry/wet". What somebody hears alone is mixed with nothing.
double YEqualizerProcessor::Mix() const {
    return settings_.mode == YPhaseMode::Normal || listening.ToPart() ? 1 : settings_.dry_wet;
}

const YSectionSet& YEqualizerProcessor::DirectSections() const {
    return IfActive(settings_.mode == YPhaseMode::Normal ? response_.bands : direct_sections_);
}

// As sections that run forwards. Only in LinearPhase a part that is heard alone goes twice through them.
void YEqualizerProcessor::DesignStandIn() {
    const bool part_twice = settings_.mode == YPhaseMode::LinearPhase && listening.ToPart();
    direct_sections_.variant = {.switches = switches_, .mix = Mix()};
    DesignBands(direct_sections_, [this, part_twice](const BandPoint& band) {
        YBandDesign design =
            part_twice ? YBandDesign{band.Y / 2, true, true} : DesignOf(band, YPhaseMode::LinearPhaseFFT);
        design.with_all_pass = settings_.dry_wet > 0;  // the dry signal alone stays as it is
        return design;
    });
    if (part_twice && listening.ListenAtFrequency) AppendRegion(direct_sections_);
}

// In the linear-phase edition every mode has the magnitude of sections that run in both directions, with half the gain
// each. The modes that run only forwards hold the sections twice instead, or a peak once with its whole gain.
YBandDesign YEqualizerProcessor::DesignOf(const BandPoint& band, YPhaseMode mode) const {
    const double wet = settings_.dry_wet;
    if constexpr (!kLinearPhaseEdition) return {band.Y * wet};

    if (mode == YPhaseMode::LinearPhase) return {band.Y / 2};
    const bool doubled = band.type != FilterType::Peak;
    const double gain = doubled ? band.Y / 2 : band.Y;
    if (mode == YPhaseMode::LinearPhaseFFT) return {gain, doubled};
    return {YGainToDecibels(wet * YDecibelsToGain(gain) + 1 - wet), doubled};
}

int32_t YEqualizerProcessor::SectionCount() {
    const YLockGuard lock(DesignLock());
    DesignChanges();
    const YSectionSet& set = response_.bands;
    if (settings_.mode != YPhaseMode::LinearPhase) return set.Count();
    const bool whole = !listening.ToPart();
    int32_t count = 0;
    for (int32_t i = 0; i < set.Count() && set.SlotOf(i) < LastSlot(); ++i) {
        count += whole && set[i].type != FilterType::Peak ? 2 : 1;
    }
    return count;
}

// --- a block ---

void YEqualizerProcessor::ProcessChannels(float** inputs, float** outputs, int32_t count, const YOutputStage& stage) {
    if (!std::exchange(started_, true)) {  // there is no old sound, whatever has changed before
        fade_length_ = 0;
        linear_.Enter(settings_.mode);
        linear_is_behind_ = 0;
    }
    DesignChanges();
    if constexpr (kLinearPhaseEdition) {
        std::array<float*, YSectionFader::kMaxChannels> in, out;
        for (int32_t done = 0, run; done < count; done += run) {
            run = std::min(count - done, kRun);
            if (const int32_t unready = runner_.UnreadyFor(); unready > 0) run = std::min(run, unready);
            for (int32_t c = 0; c < channels_; ++c) {
                in[c] = inputs[c] + done;
                out[c] = outputs[c] + done;
            }
            ProcessRun(in.data(), out.data(), run, stage.From(done));
        }
    } else {
        runner_.Follow(DirectSections(), inputs, outputs, count, stage);
    }
    ProcessCutFilters(outputs, count);
}

// The linear-phase filter is heard unless it is behind, or still in another mode. Then the sections are, as soon as they
// have rung in.
void YEqualizerProcessor::ProcessRun(float* const* inputs, float* const* outputs, int32_t count,
                                     const YOutputStage& stage) {
    const bool is_normal = settings_.mode == YPhaseMode::Normal;
    const bool wants_direct = is_normal || linear_.Mode() != settings_.mode || linear_is_behind_ > 0;
    direct_share_.Follow(wants_direct && runner_.UnreadyFor() == 0 ? 1 : 0, runner_.switch_times.fade, count);
    const bool hears_direct = direct_share_.IsFading() || direct_share_.At(0) > 0;
    const bool hears_linear = direct_share_.IsFading() || direct_share_.At(0) < 1;
    if (!hears_linear && linear_.Mode() != settings_.mode) {
        linear_.Enter(settings_.mode);
        linear_is_behind_ = TimeToCatchUp();
    }
    const bool leaves_linear = wants_direct && hears_linear;
    if (!leaves_linear && std::exchange(linear_is_outdated_, false)) {
        linear_.SetDesign(HeardSections(), response_.mix);
    }

    std::array<std::array<float, kRun>, YSectionFader::kMaxChannels> delayed_samples, direct_samples;
    std::array<float*, YSectionFader::kMaxChannels> delayed, direct;
    for (int32_t c = 0; c < channels_; ++c) {
        delayed[c] = delayed_samples[c].data();
        direct[c] = hears_linear ? direct_samples[c].data() : outputs[c];
        delays_[c].Process(inputs[c], delayed[c], count);
    }

    if (linear_.Mode() != YPhaseMode::Normal) {
        linear_.Process(inputs, delayed.data(), outputs, count);
        linear_is_behind_ = std::max(linear_is_behind_ - count, 0);
    }
    if (hears_linear) {
        if (!leaves_linear) linear_stage_ = stage;
        for (int32_t c = 0; c < channels_; ++c) linear_stage_.Apply(outputs[c], count);
        linear_stage_ = linear_stage_.StillAt(count);
    }

    if (!wants_direct && !hears_direct) return runner_.Rest(delayed.data(), count);
    runner_.Follow(DirectSections(), delayed.data(), direct.data(), count, stage);
    if (!direct_share_.IsFading()) return;
    for (int32_t c = 0; c < channels_; ++c) {
        for (int32_t i = 0; i < count; ++i) outputs[c][i] += direct_share_.At(i) * (direct[c][i] - outputs[c][i]);
    }
}

void YEqualizerProcessor::ProcessCutFilters(float** channels, int32_t count) {
    if (LowCut || HighCut) cut_runner_.Follow(response_.cuts, channels, channels, count);
}
