#pragma once

#include <atomic>
#include <optional>

#include "analyzer/analysis_state.h"
#include "analyzer/analyzer_settings.h"
#include "dsp/spectral/real_fft.h"

// Cuts audio into overlapping frames, transforms them and accumulates their spectra in analysis states: two of its own
// and those that its owner adds.
//
// The owner's lock, which is held while audio is processed, guards what the audio thread uses. New settings are prepared
// without it and swapped in, so that audio never waits for an allocation. GetSpectrum is called from one thread at a
// time.
class YSpectralAnalyzer {
public:
    YSpectralAnalyzer() = default;
    YSpectralAnalyzer(const YSpectralAnalyzer&) = delete;
    YSpectralAnalyzer& operator=(const YSpectralAnalyzer&) = delete;

    void SetLock(YLock& lock) { lock_ = &lock; }
    // The state must outlive the analyzer. Without a kind it runs all four.
    void AddExternalState(AnalysisState& state, std::optional<ProcessorKind> kind);

    void UpdateDisplay(const YAnalyzerSettings& settings, double sample_rate);
    void ResetAll();

    // Somebody looks at the spectra or collects one; without a viewer no input is analysed.
    void SetViewerAttached(bool attached) { viewer_attached_ = attached; }

    // On the audio thread, with the owner's lock held. The first feeds the analyzer's own states.
    void ProcessInputMain(const float* const* channels, int32_t frames, int32_t channel_count);
    void ProcessInput(const float* const* channels, int32_t frames, int32_t channel_count, AnalysisState& state);

    // What a state has accumulated; zeros for a kind that it doesn't run. `deharmonize` (0 to 1) favours bins whose
    // harmonics sound too.
    void GetSpectrum(AnalysisState& state, YSpectrum& spectrum, ProcessorKind kind, double deharmonize = 0);

    AnalysisState& MainState() { return own_states_[0]; }
    AnalysisState& RightState() { return own_states_[1]; }

private:
    // Where the audio thread transforms a frame.
    struct Workspace {
        explicit Workspace(int32_t size)
            : frame(static_cast<size_t>(size)), magnitudes(static_cast<size_t>(size / 2)) {
            fft.SetSize(size);
        }
        YRealFFT fft;
        std::vector<float> frame, magnitudes;
    };
    static constexpr int32_t kChunk = 1024;  // samples that are mixed or filtered at a time

    bool TakesInput() const { return viewer_attached_ && work_ && !applied_.Freeze; }
    void FeedMix(AnalysisState& state, const float* const* channels, int32_t frames, int32_t channel_count);
    void FeedState(AnalysisState& state, const float* samples, int32_t count);
    void ProcessFrame(AnalysisState& state, size_t band);
    void FeedNextBand(AnalysisState& state, size_t band);
    void KeepPeaks();

    YLock own_lock_;
    YLock* lock_ = &own_lock_;
    std::array<AnalysisState, 2> own_states_;
    struct External {
        AnalysisState* state;
        std::optional<ProcessorKind> kind;
    };
    std::vector<External> external_;
    std::atomic<bool> viewer_attached_ = false;

    // Under the lock
    YAnalyzerSettings applied_;
    std::shared_ptr<const YAnalysisFormat> format_;
    std::unique_ptr<Workspace> work_;
    std::array<float, kChunk> mixed_, filtered_;
};
