#pragma once

#include "dsp/delay.h"
#include "equalizer/equalizer_base.h"
#include "equalizer/section_runner.h"
#include "product/edition.h"
#include "product/magnitude_filter.h"
#include "product/zero_phase.h"

enum class YPhaseMode : int32_t { Normal, LinearPhase, LinearPhaseFFT };

// The sound of the ten bands. The minimum-phase edition runs their sections over every block, without latency. The
// linear-phase edition has three modes, and delays by the same 32768 samples in each, so that a change of mode never
// moves the latency.
//
// Bands, settings and processing are guarded by the design lock.
class YEqualizerProcessor : public YEqualizerBase {
public:
    static constexpr int32_t kBands = 10;

    YEqualizerProcessor() : YEqualizerBase(kBands, kProductQScale) {}

    struct Settings {
        double sample_rate = 0;
        double dry_wet = 1;
        YPhaseMode mode = YPhaseMode::Normal;  // always Normal in the minimum-phase edition
    };
    void SetProcessingSettings(const Settings& settings);

    void PrepareChannels(int32_t channels);  // allocates; starts from silence
    void ProcessChannels(float** inputs, float** outputs, int32_t count);  // separate buffers

    void Rebuild() override;

    int32_t Latency() const { return kLinearPhaseEdition && channels_ > 0 ? YZeroPhaseChannel::kLatency : 0; }
    int32_t SectionCount() const { return forward_.Count(); }

    // What is heard between the bands at a frequency, in dB.
    double ResponseDb(double frequency) const;

    // Off while an analysis is taken: the signal only passes, with its latency.
    bool Active = true;

private:
    struct LinearPhaseChannel {
        YAudioFilters::Delay delay;  // the unfiltered signal
        YZeroPhaseChannel zero_phase;
        YMagnitudeFilter magnitude;
    };

    void DesignBands(YSectionSet& set, bool zero_phase);
    double SectionGain(const BandPoint& band, bool zero_phase) const;
    void EnterMode();
    void ProcessLinearPhase(float** inputs, float** outputs, int32_t count);
    void MixDelayedInput(float** inputs, float** outputs, int32_t count);

    Settings settings_;
    int32_t channels_ = 0;
    YSectionSet forward_;
    YSectionRunner runner_;

    // The linear-phase edition's
    YSectionSet zero_phase_;  // runs once in each direction
    std::vector<LinearPhaseChannel> linear_phase_;
    YBackwardFilter backward_;
    YMagnitudeTable magnitude_;
};
