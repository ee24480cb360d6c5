#pragma once

#include "analyzer/spectrum.h"

// Smooths a spectrum over its neighbouring places; beyond the ends the first and last values go on.
class YGaussianKernel {
public:
    // `smoothness` is the width as a part of the whole spectrum: 0 to 1. Below 0.3 % nothing is smoothed.
    explicit YGaussianKernel(double smoothness);

    void Smooth(YSpectrum& spectrum) const;

private:
    std::vector<float> weights_;  // an odd number of them, with the sum 1
};
