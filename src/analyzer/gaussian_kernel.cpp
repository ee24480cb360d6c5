/*
 * Smooths a spectrum by a weighted mean over neighbouring places. The constructor works out
 * bell-shaped weights once, and Smooth applies them to any number of spectra. A single weight
 * stands for no smoothing.
 */
#include "analyzer/gaussian_kernel.h"

#include <algorithm>
#include <cmath>

#include "dsp/vector_block.h"

YGaussianKernel::YGaussianKernel(double smoothness) {
    const double width = std::floor(std::clamp(smoothness, 0.0, 1.0) * kYSpectrumPoints + 0.5);
    if (width <= 2) {
        weights_ = {1};
        return;
    }
    const auto half = static_cast<int32_t>(width);
    weights_.resize(static_cast<size_t>(2 * half + 1));
    // The weight is 1 in the middle and falls to exp(-4), about 0.018, at both ends. A width of 3
    // gives 7 weights.
    for (int32_t i = -half; i <= half; ++i) weights_[i + half] = static_cast<float>(std::exp(-4 * i * i / (width * width)));
    // With the sum 1, a flat spectrum keeps its level.
    YVectorScale(weights_.data(), 2 * half + 1, 1 / YVectorSum(weights_.data(), 2 * half + 1));
}

void YGaussianKernel::Smooth(YSpectrum& spectrum) const {
    const auto count = static_cast<int32_t>(weights_.size());
    if (count == 1) return;
    // Half a kernel is added on each side: the back value fills the whole vector, then the front
    // value overwrites the first half-width.
    std::vector<float> padded(static_cast<size_t>(count - 1) + spectrum.size(), spectrum.back());
    std::fill_n(padded.begin(), count / 2, spectrum.front());
    std::copy(spectrum.begin(), spectrum.end(), padded.begin() + count / 2);
    spectrum.fill(0);
    // Adds one shifted and weighted copy of the spectrum for each weight, instead of summing place
    // by place.
    for (int32_t i = 0; i < count; ++i) YVectorMultiplyAdd(spectrum.data(), &padded[i], kYSpectrumPoints, weights_[i]);
}
