#pragma once

#include <atomic>
#include <functional>
#include <optional>

#include "audio/analyzer/analysis_state.h"
#include "audio/analyzer/analyzer_settings.h"
#include "audio/analyzer/sonogram_rows.h"
#include "audio/analyzer/spectrum_reader.h"
#include "base/dsp/spectral/real_fft.h"

// Cuts audio into overlapping frames, transforms them and accumulates their spectra in analysis states: two of its own
// and those that its owner adds.
//
// The owner's lock, which is held while audio is processed, guards what the audio thread uses. New settings are prepared
// without it and swapped in, so that audio never waits for an allocation. The display never takes that lock.
class YSpectralAnalyzer {
public:
    YSpectralAnalyzer() = default;
    YSpectralAnalyzer(const YSpectralAnalyzer&) = delete;
    YSpectralAnalyzer& operator=(const YSpectralAnalyzer&) = delete;

    void SetLock(YLock& lock) { lock_ = &lock; }
    // The state must outlive the analyzer. Without a kind it runs all four.
    void AddExternalState(AnalysisState& state, std::optional<ProcessorKind> kind);
    // One that another analyzer with the same lock feeds, and that is shown beside these: ResetAll means it, too.
    void AddShownState(AnalysisState& state) { shown_.push_back(&state); }

    // Never with the owner's lock held. Cheap unless the frames or the set of processors change.
    void UpdateDisplay(const YAnalyzerSettings& settings, double sample_rate);
    void ResetAll();

    // The two channels are middle and side, so that the first one is their mix. With the owner's lock held.
    void SetMiddleAndSide(bool is_so) { middle_and_side_ = is_so; }
    // Somebody looks at the spectra or collects one; without a viewer no input is analysed.
    void SetViewerAttached(bool attached) { viewer_attached_ = attached; }

    // On the audio thread, with the owner's lock held. The first feeds the analyzer's own states.
    void ProcessInputMain(const float* const* channels, int32_t frames, int32_t channel_count);
    void ProcessInput(const float* const* channels, int32_t frames, int32_t channel_count, AnalysisState& state);

    // What a state has accumulated, as YSpectrumReader gives it.
    void GetSpectrum(AnalysisState& state, YSpectrum& spectrum, ProcessorKind kind, double deharmonize = 0);
    // The frames of the main state since the last call, while the sonogram is on.
    void TakeSonogramRows(const std::function<void(const YSpectrum&)>& take);

    AnalysisState& MainState() { return own_states_[0]; }
    AnalysisState& RightState() { return own_states_[1]; }

private:
    // The settings that take memory.
    struct Layout {
        Layout(const YAnalyzerSettings& settings, double sample_rate);
        bool operator==(const Layout&) const = default;

        YAnalysisFormat::Settings format;
        AnalysisState::Settings main_state;
        bool two_channels, sonogram;
    };
    // What a layout needs in memory, beside that of the states.
    struct Workspace {
        explicit Workspace(const Layout& layout);

        const Layout layout;
        const YAnalysisFormat format;
        YRealFFT fft;
        std::vector<float> frame, magnitudes;
        YSpectrumReader display_reader;
        std::optional<YSpectrumReader> sonogram_reader;  // the audio thread's
        std::optional<YSonogramRows> sonogram_rows;
    };
    // The other settings that the audio thread reads.
    struct Switches {
        bool feeds_own_states = false, frozen = false;
        YSpectralAnalyzerChannelMode channel_mode = {};
        double peak_detection = 0, peak_threshold_db = 0, deharmonize = 0;
    };
    static constexpr int32_t kChunk = 1024;  // samples that are mixed or filtered at a time

    bool TakesInput() const { return viewer_attached_ && work_ && !switches_.frozen; }
    void ChangeLayout(const Layout& layout);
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
    std::vector<AnalysisState*> shown_;
    std::atomic<bool> viewer_attached_ = false;
    bool middle_and_side_ = false;

    // Changed under both locks, the display's taken first; read under either
    YLock display_lock_;
    std::unique_ptr<Workspace> work_;
    Switches switches_;

    std::array<float, kChunk> mixed_, filtered_;
};
