#pragma once

#include "audio/equalizer/equalizer_base.h"
#include "audio/equalizer/section_fader.h"
#include "audio/product/edition.h"
#include "audio/product/magnitude_filter.h"
#include "audio/product/zero_phase.h"
#include "base/dsp/delay.h"
#include "base/dsp/share_fade.h"

enum class YPhaseMode : int32_t { Normal, LinearPhase, LinearPhaseFFT };

// The sound of the ten bands. The minimum-phase edition runs their sections over every block, without latency. The
// linear-phase edition has three modes, and delays by the same 32768 samples in each, so that a change of mode never
// moves the latency.
//
// Bands, settings and processing are guarded by the design lock.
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

    void PrepareChannels(int32_t channels);                                // allocates; starts from silence
    void ProcessChannels(float** inputs, float** outputs, int32_t count);  // separate buffers

    int32_t Latency() const { return kLinearPhaseEdition && channels_ > 0 ? YZeroPhaseFilter::kLatency : 0; }
    // After a change of mode, and from when a part or the unfiltered sound is heard until the bands are back
    int32_t SamplesUntilWhole() const { return samples_until_whole_; }
    YPhaseMode Mode() const { return settings_.mode; }
    int32_t SectionCount();  // in LinearPhase as many as the other modes would need

private:
    void Design() override;
    YBandDesign DesignOf(const BandPoint& band) const;
    void EnterMode();
    void CountUntilWhole(int32_t count);
    void ProcessNormal(float** inputs, float** outputs, int32_t count);
    void MixDelayedInput(float** inputs, float** outputs, int32_t count);
    void ProcessCutFilters(float** channels, int32_t count);

    Settings settings_;
    int32_t channels_ = 0;
    int32_t samples_until_whole_ = 0;
    YSectionFader runner_, cut_runner_;

    // The linear-phase edition's
    std::vector<YAudioFilters::Delay> delays_;  // of the unfiltered signal
    YZeroPhaseFilter zero_phase_;
    YShareFade mix_;  // the share of what LinearPhase has filtered
    std::vector<YMagnitudeFilter> magnitude_filters_;
    YMagnitudeTable magnitudes_;
};
