#pragma once

#include <optional>

#include "audio/analyzer/analyzer_settings.h"
#include "base/dsp/filters/gaussian_kernel.h"

// What an analyzer's settings do to a spectrum on its way to the screen, worked out once for all curves.
class YSpectrumDisplay {
public:
    YSpectrumDisplay() = default;
    YSpectrumDisplay(const YAnalyzerSettings& settings, double sample_rate);

    void ApplyPrefilter(YSpectrum& spectrum) const;
    // Slope, gain, smoothing and bars. The level at 20 Hz stays.
    void PostProcess(YSpectrum& spectrum, bool smooth = true) const;
    // From magnitudes to heights: 0 at the floor of the display, 1 at 0 dB.
    void ToLevels(YSpectrum& spectrum) const;

    double FloorDb() const { return floor_db_; }
    int32_t BarCount() const { return bar_count_; }  // 0: a curve
    float Release() const { return release_; }       // what a curve keeps of its height from one update to the next
    bool Normalizes() const { return normalize_; }
    double TopLogFrequency() const { return top_; }  // where spectra end; they begin at 20 Hz

    bool operator==(const YSpectrumDisplay&) const = default;

private:
    double top_ = kYLog20kHz;
    std::optional<YSpectrum> prefilter_;  // gains
    double slope_ = 0, gain_db_ = 0;
    YGaussianKernel kernel_{0};
    bool analytical_smoothing_ = false;
    int32_t bar_count_ = 0;
    float release_ = 0;
    bool normalize_ = true;
    double floor_db_ = -60;
};

// Tilts a spectrum that ends at this log10 of Hz by so many dB an octave.
void YApplySlope(YSpectrum& spectrum, double slope, double top_log_frequency);
