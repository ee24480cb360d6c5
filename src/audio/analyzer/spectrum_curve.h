#pragma once

#include <vector>

#include "audio/analyzer/spectrum_display.h"

// Reads heights off a spectrum of levels for the columns of a screen. Where a column spans several points it shows the
// highest, so that no peak falls between two.
class YSpectrumSampler {
public:
    YSpectrumSampler(const YSpectrum& levels, double points_per_column)
        : levels_(levels), density_(points_per_column) {}

    float operator()(double position) const;  // 0 to 1 along the spectrum

private:
    const YSpectrum& levels_;
    double density_;
};

// One curve of an analyzer, from the spectrum that was fetched to the heights that are drawn. Once a tick: Update for
// all curves, then Scale with the largest result of those that share a maximum.
class YSpectrumCurve {
public:
    struct Peak {
        double frequency;  // Hz
        float level;
    };

    float Update(YSpectrum fetched, const YSpectrumDisplay& display);  // the largest magnitude
    void Scale(float maximum, const YSpectrumDisplay& display);

    const YSpectrum& Levels() const { return levels_; }  // 0 at the floor, 1 at 0 dB
    // The four highest within 20 dB of the top, the highest first.
    std::vector<Peak> FindPeaks(const YSpectrumDisplay& display) const;

private:
    YSpectrum held_ = {};  // before all shaping; falls with the release
    YSpectrum magnitudes_ = {}, levels_ = {};
};
