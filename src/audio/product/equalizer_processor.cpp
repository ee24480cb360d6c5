#include "audio/product/equalizer_processor.h"

#include <algorithm>
#include <cmath>

#include "base/core/decibels.h"

using YAudioFilters::FilterType;

void YEqualizerProcessor::SetProcessingSettings(const Settings& settings) {
    const YLockGuard lock(DesignLock());
    if (settings == settings_) return;
    const bool mode_changed = settings.mode != settings_.mode;
    settings_ = settings;
    response_.sample_rate = settings.sample_rate;
    Rebuild();
    if (mode_changed) EnterMode();
}

void YEqualizerProcessor::PrepareChannels(int32_t channels) {
    const YLockGuard lock(DesignLock());
    channels_ = channels;
    runner_.Prepare(channels, response_.bands.Capacity());
    cut_runner_.Prepare(channels, response_.cuts.Capacity());
    if constexpr (kLinearPhaseEdition) {
        delays_.assign(static_cast<size_t>(channels), {});
        for (auto& delay : delays_) delay.SetLength(YZeroPhaseFilter::kLatency);
        zero_phase_.Prepare(channels, response_.bands.Capacity());
        mix_ = {};
        magnitude_filters_ = std::vector<YMagnitudeFilter>(static_cast<size_t>(channels));
        for (auto& filter : magnitude_filters_) filter.Prepare();
        magnitudes_.Prepare(response_.bands.Capacity());
    }
}

// What a mode still held when it was left would be heard now.
void YEqualizerProcessor::EnterMode() {
    runner_.Reset();
    zero_phase_.Reset();
    mix_ = {};
    for (auto& delay : delays_) delay.Clear();
    for (auto& filter : magnitude_filters_) filter.Reset();
    samples_until_whole_ = Latency();
}

// --- design ---

void YEqualizerProcessor::Design() {
    if (!kLinearPhaseEdition && settings_.dry_wet <= 0 && !listening.ListenAtFrequency) {
        response_.bands.Clear();
        return;
    }
    DesignBands([this](const BandPoint& band) { return DesignOf(band); });
    if (settings_.mode == YPhaseMode::LinearPhase && settings_.upsampling > 1) {
        constexpr double kAudibleShare = 20000.0 / 44100;
        const double rate = settings_.sample_rate;
        response_.bands.SkipTo(LastSlot());
        response_.bands.Append(FilterType::LowPass, 0, kAudibleShare * rate / settings_.upsampling, rate, 0.73);
    }
    const bool in_gains = settings_.mode == YPhaseMode::Normal;  // the other modes mix the dry signal in
    response_.bands.variant = in_gains ? settings_.dry_wet : 1;
    response_.mix = in_gains ? 1 : settings_.dry_wet;
    response_.passes = settings_.mode == YPhaseMode::LinearPhase ? 2 : 1;
    magnitudes_.Set(response_.bands, response_.mix);
}

// In the linear-phase edition every mode has the magnitude of sections that run in both directions, with half the gain
// each. The modes that run only forwards hold the sections twice instead, or a peak once with its whole gain.
YBandDesign YEqualizerProcessor::DesignOf(const BandPoint& band) const {
    const double wet = settings_.dry_wet;
    if constexpr (!kLinearPhaseEdition) return {band.Y * wet};

    if (settings_.mode == YPhaseMode::LinearPhase) return {band.Y / 2};
    const bool doubled = band.type != FilterType::Peak;
    const double gain = doubled ? band.Y / 2 : band.Y;
    if (settings_.mode == YPhaseMode::LinearPhaseFFT) return {gain, doubled};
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

void YEqualizerProcessor::ProcessChannels(float** inputs, float** outputs, int32_t count) {
    DesignChanges();
    switch (settings_.mode) {
        case YPhaseMode::Normal: ProcessNormal(inputs, outputs, count); break;
        case YPhaseMode::LinearPhase:
            zero_phase_.Process(HeardSections(), inputs, outputs, count);
            MixDelayedInput(inputs, outputs, count);
            break;
        case YPhaseMode::LinearPhaseFFT:
            for (int32_t c = 0; c < channels_; ++c) {
                magnitude_filters_[c].Process(inputs[c], outputs[c], count, Active ? &magnitudes_ : nullptr);
            }
            break;
    }
    ProcessCutFilters(outputs, count);
    CountUntilWhole(count);
}

void YEqualizerProcessor::CountUntilWhole(int32_t count) {
    constexpr int32_t kFades = 2 * YSectionFader::kSwitchFade;  // one may wait for another
    samples_until_whole_ = std::max(samples_until_whole_ - count, 0);
    if (Active && !listening.ToPart()) return;
    const int32_t until_filtered = settings_.mode == YPhaseMode::Normal ? 0 : Latency();
    samples_until_whole_ = std::max(samples_until_whole_, until_filtered + kFades);
}

void YEqualizerProcessor::ProcessNormal(float** inputs, float** outputs, int32_t count) {
    if constexpr (kLinearPhaseEdition) {
        for (int32_t c = 0; c < channels_; ++c) delays_[c].Process(inputs[c], outputs[c], count);
        inputs = outputs;
    }
    runner_.Follow(HeardSections(), inputs, outputs, count);
}

void YEqualizerProcessor::MixDelayedInput(float** inputs, float** outputs, int32_t count) {
    mix_.Follow(static_cast<float>(settings_.dry_wet), YSectionFader::kSwitchFade, count);
    const YShareFade mix = mix_;  // a copy: no loop is vectorised whose samples might overwrite what it reads
    for (int32_t c = 0; c < channels_; ++c) {
        if (!mix.IsFading() && settings_.dry_wet >= 1) {
            delays_[c].Write(inputs[c], count);
            continue;
        }
        float dry[256];
        for (int32_t done = 0; done < count;) {
            const int32_t run = std::min(count - done, static_cast<int32_t>(std::size(dry)));
            delays_[c].Process(inputs[c] + done, dry, run);
            for (int32_t i = 0; i < run; ++i) {
                const float wet = mix.At(done + i);
                outputs[c][done + i] = outputs[c][done + i] * wet + dry[i] * (1 - wet);
            }
            done += run;
        }
    }
}

void YEqualizerProcessor::ProcessCutFilters(float** channels, int32_t count) {
    if (LowCut || HighCut) cut_runner_.Follow(response_.cuts, channels, channels, count);
}
