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
        phase_modes_.Prepare(channels, response_.bands.Capacity());
        direct_sections_ = YSectionSet(response_.bands.Capacity());
    }
    started_ = false;
}

void YEqualizerProcessor::FadeToNewSettings() {
    fade_wait_ = runner_.WaitForSwitch();
    fade_length_ = runner_.switch_times.fade;
    phase_modes_.FallBehind();
    ++switches_;
    NoteBandChange();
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
    phase_modes_.NoteNewDesign();
    if (settings_.mode != YPhaseMode::Normal && phase_modes_.IsBehind()) DesignStandIn();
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
        phase_modes_.Begin(settings_.mode);
    }
    DesignChanges();
    if constexpr (kLinearPhaseEdition) {
        phase_modes_.Process({settings_.mode, DirectSections(), HeardSections(), response_.mix}, inputs, outputs, count,
                             stage);
    } else {
        runner_.Follow(DirectSections(), inputs, outputs, count, stage);
    }
    ProcessCutFilters(outputs, count);
}

void YEqualizerProcessor::ProcessCutFilters(float** channels, int32_t count) {
    if (LowCut || HighCut) cut_runner_.Follow(response_.cuts, channels, channels, count);
}
