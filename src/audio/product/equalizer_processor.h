#pragma once

#include "audio/equalizer/equalizer_base.h"
#include "audio/equalizer/section_fader.h"
#include "audio/plugin/effect/sound_report.h"
#include "audio/product/edition.h"
#include "audio/product/phase_modes.h"

// The sound of the ten bands. The minimum-phase edition runs their sections over every block, without latency; the
// linear-phase edition has YPhaseModes. Bands, settings and processing are guarded by the design lock.
class YEqualizerProcessor : public YEqualizerBase {
public:
    YEqualizerProcessor() : YEqualizerBase(kProductEqualizer) {}

    struct Settings {
        double sample_rate = 0;
        double dry_wet = 1;
        YPhaseMode mode = YPhaseMode::Normal;  // always Normal in the minimum-phase edition
        int32_t upsampling = 1;                // from 2 on, LinearPhase removes what the host's rate can't hold

        bool operator==(const Settings&) const = default;
    };
    void SetProcessingSettings(const Settings& settings);

    void PrepareChannels(int32_t channels);  // allocates; starts from silence
    // Separate buffers. The output stage belongs to the settings: the old sound keeps its own while it fades.
    void ProcessChannels(float** inputs, float** outputs, int32_t count, const YOutputStage& stage = {});

    // Under the lock: all settings may have been replaced. From the next block on the old sound fades into the new one.
    void FadeToNewSettings() override;

    int32_t Latency() const { return kLinearPhaseEdition && channels_ > 0 ? YZeroPhaseFilter::kLatency : 0; }

    YPhaseMode Mode() const { return settings_.mode; }
    int32_t SectionCount();  // in LinearPhase as many as the other modes would need

    // As YProcessedEffect has them
    YSoundReport ReportSound();
    void GetPowers(std::span<const double> frequencies, std::span<double> powers);

private:
    bool IsDry() const { return !kLinearPhaseEdition && settings_.dry_wet <= 0; }
    void Design() override;
    void OnBandMoved() override { phase_modes_.FallBehind(); }
    YBandDesign DesignOf(const BandPoint& band, YPhaseMode mode) const;
    void DesignStandIn();
    const YSectionSet& DirectSections() const;
    double Mix() const;
    void ProcessCutFilters(float** channels, int32_t count);

    Settings settings_;
    int32_t channels_ = 0;
    uint32_t switches_ = 0;  // that the sections fade over
    YSectionFader runner_, cut_runner_;
    int32_t fade_wait_ = 0, fade_length_ = 0;  // as YSoundReport has them
    bool started_ = false;

    // The linear-phase edition's
    YPhaseModes phase_modes_{runner_};
    YSectionSet direct_sections_;  // that stand in for a mode without phase shift
};
