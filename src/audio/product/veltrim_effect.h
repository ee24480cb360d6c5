#pragma once

#include "audio/analyzer/spectral_analyzer.h"
#include "audio/equalizer/band_automation.h"
#include "audio/plugin/effect/effect_protocol.h"
#include "audio/plugin/effect/gain_ramp.h"
#include "audio/product/effect_parameters.h"
#include "audio/product/equalizer_processor.h"
#include "audio/product/product_settings.h"

// The automatic equalizer: ten bands, the analyses of two recordings, and the matching that makes one sound like the
// other. It needs no window; an editor shows the results.
//
// The effect's lock, which is the plug-in's processing lock, guards all that the audio thread reads. The settings, which
// it doesn't read, have a lock of their own.
class VeltrimAudioEffectPlugin final : public YAudioEffectPlugin {
public:
    enum class Recording : uint8_t { Target, Source };

    VeltrimAudioEffectPlugin();
    ~VeltrimAudioEffectPlugin() override { StopEvents(); }

    // --- the settings, of which an editor keeps a copy ---
    struct SettingsCopy : YProductSettings {
        int64_t revision = -1;  // counts all changes
        int64_t loads = 0;      // counts those that replaced everything
    };
    SettingsCopy CopySettings();
    bool Refresh(SettingsCopy& copy);  // false: it was up to date
    int64_t Loads();                   // so far
    // Takes over what differs between the two, unless a project has been loaded since `before` was copied.
    void ChangeSettings(const SettingsCopy& before, const YEditedSettings& after);

    // --- the analyzer ---
    // Whether an editor shows the analyzer. Without one, only a recording that is being collected is analysed.
    void SetViewerAttached(bool attached);
    // Gives the analyzer its parameters, and switches its input curves on unless a recording is being collected.
    // Allocates: never on the audio thread, nor with a lock held.
    void UpdateAnalysisState();
    YSpectralAnalyzer& Analyzer() { return analyzer_; }
    AnalysisState& OutputAnalysis() { return output_analysis_; }
    // Of analyses and matching, which work before the host has started the audio, too.
    double AnalysisRate() const { return sample_rate_ > 0 ? std::round(sample_rate_) : 44100; }

    // --- analyses ---
    // Starts collecting what runs through the plug-in, which bypasses the equalizer; called again, it ends that and
    // keeps the result. False when there was nothing to hear: the old analysis then stays.
    bool ToggleAnalysis(Recording recording);
    void AbandonAnalysis();                  // the old one stays
    void GetCollected(YSpectrum& spectrum);  // so far
    std::optional<Recording> Collecting() const {
        return analysing_ ? std::optional(collected_recording_.load()) : std::nullopt;
    }

    // The source is being drawn by hand in the editor, which may be rebuilt meanwhile. Another source ends that.
    std::atomic<bool> drawing_source = false;
    void StartDrawing();
    void UseDrawnSource();  // the drawn curve becomes the source analysis, but one that hasn't changed replaces none
    YAnalysis GetAnalysis(Recording recording);
    void SetAnalysis(Recording recording, const YSpectrum& spectrum);  // see analysis_files.h
    std::shared_ptr<const YXMLItem> StoreSourceAnalysis();  // the document of its file; throws when there is none

    // --- matching ---
    // Places new bands. False when there is nothing to do; throws when an analysis is broken, or there is none of
    // the target. Without one of the source, the target is made flat.
    bool RunMatching(YMatchingGoal goal);
    void ResetBands();
    void InvertBands();

    YEqualizerProcessor& Equalizer() { return equalizer_; }

    // --- the effect protocol ---
    void SetLock(YLock& processing_lock) override;
    int32_t Prepare(int32_t channels, double sample_rate) override;
    void ProcessBlock(const YTimingRecord* timing, float** inputs, float** outputs, int32_t count) override;
    void ParameterChanged(int32_t index) override;
    void FullUpdate() override;
    void SetUpsamplingFactor(int32_t factor) override { upsampling_ = factor; }
    bool NeedsDownsamplingFilter() override { return equalizer_.Mode() == YPhaseMode::Normal; }
    int32_t GetLatency() override { return equalizer_.Latency(); }
    void FadeToNewSettings() override;
    YSoundReport ReportSound() override { return equalizer_.ReportSound(); }
    void GetPowers(std::span<const double> frequencies, std::span<double> powers) override;
    int32_t GetTailLength() override { return (equalizer_.SectionCount() + 1) * 1024; }
    void StoreSettings(const YStoreContext& context) override;
    void ForgetSong(YXMLItem& settings) override { YForgetAnalyses(settings); }
    YString WhyNotHeard() override;

private:
    YAnalysis& AnalysisOf(Recording recording) {
        return recording == Recording::Target ? settings_.target : settings_.source;
    }
    void SetCollecting(std::optional<Recording> recording);
    void TakeAnalyzerParameters(YAnalyzerSettings& analyzer) const;
    void UpdateAnalyzer();
    void RequestAnalyzerUpdate();

    YEffectParameters parameters_;
    YEqualizerProcessor equalizer_;
    YBandAutomation band_automation_{equalizer_};
    YGainRamp output_gain_{parameters_[kGain]};
    std::optional<float> saturation_;  // where the last block has ended
    YLock settings_lock_;              // never held while another lock is taken
    SettingsCopy settings_;
    YEnvelope curve_before_;  // the drawn source when the drawing began
    YFilterAdaption matcher_;

    YSpectralAnalyzer analyzer_;
    AnalysisState output_analysis_;     // of what is heard
    YSpectralAnalyzer collector_;       // fed only while a recording is being collected
    AnalysisState collected_analysis_;  // of that recording
    std::atomic<bool> analysing_ = false;
    std::atomic<Recording> collected_recording_ = Recording::Target;
    std::atomic<bool> viewer_attached_ = false, analyse_when_hidden_ = true;
    YLock analyzer_update_lock_;                      // keeps updates in order; taken before all but the editor lock
    std::vector<YAudioFilters::Delay> input_delays_;  // so that the analyzer sees input and output of one moment

    int32_t channels_ = 0;
    int32_t upsampling_ = 1;
    std::atomic<double> sample_rate_ = 0;
    YEvent<YOnNotifyParams> analyzer_outdated_;
};

// The one function through which the plug-in reaches the effect.
extern "C" __attribute__((visibility("default"))) int64_t VeltrimAudioEffectPluginInterface(void* effect,
                                                                                            int64_t operation,
                                                                                            YArgumentSet* arguments);
