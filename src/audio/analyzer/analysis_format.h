#pragma once

#include <algorithm>
#include <array>

#include "audio/analyzer/spectrum.h"
#include "base/dsp/filters/filter_state.h"
#include "base/dsp/spectral/signal_window.h"

// An eighth-order low-pass ahead of a lower sample rate. One design serves many signals; each has its own states.
class LowpassCascade {
public:
    using States = std::array<YAudioFilters::FilterState, 4>;

    LowpassCascade(double frequency, double sample_rate);
    void PrepareStates(States& states) const;
    void Process(States& states, const float* source, float* destination, int32_t count) const;

private:
    std::array<YAudioFilters::Filter<float>, 4> sections_;
};

// All that follows from the sample rate and the analyzer's resolution. Never changes once it is made: the audio thread
// and the display share it.
struct YAnalysisFormat {
    struct Settings {
        double sample_rate = 44100;
        int32_t size = 4096;         // of the transform
        double time_resolution = 0;  // 0: the window covers the frame; 1: 20 ms
        YSignalWindowShape window = YSignalWindowShape::Hann;

        bool operator==(const Settings&) const = default;
    };

    // In super-resolution five bands, each at half the rate of the one above, share the axis. A band reaches from its
    // edge down to the second next one, so that neighbours overlap.
    static constexpr int32_t kBands = 5;
    static constexpr int32_t FirstPoint(int32_t band) { return kBandEdges[std::min(band + 2, kBands)]; }
    static constexpr int32_t LastPoint(int32_t band) { return kBandEdges[band]; }
    static constexpr std::array<int32_t, 6> kBandEdges = {1023, 818, 613, 408, 203, 0};

    explicit YAnalysisFormat(const Settings& settings);

    int32_t Bins() const { return settings.size / 2; }
    double Rate() const { return settings.sample_rate / decimation; }  // what the transform sees: at most 100 kHz

    Settings settings;
    int32_t decimation;
    LowpassCascade decimation_filter{24900, settings.sample_rate};
    LowpassCascade half_band_filter{1, 4};  // at a quarter of any rate
    YSignalWindow window;
    YLogFrequencyAxis axis;
    BinMap map;
    std::array<BinMap, kBands> band_maps;
};
