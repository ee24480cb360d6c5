/*
 * Builds a Gaussian of odd length and convolves curves with it, one weight at a time over all
 * places.
 */
#include "dsp/filters/gaussian_kernel.h"

#include <algorithm>
#include <cmath>

#include "dsp/vector_block.h"

void YGaussianKernel::Set(double width) {
    if (width <= 2) {
        weights_ = {1};
        return;
    }
    // A width of 3.5 gives half = 3 and 7 weights, the outermost exp(-36 / 12.25), about 0.053,
    // before scaling.
    const auto half = static_cast<int32_t>(width);
    weights_.resize(static_cast<size_t>(2 * half + 1));
    for (int32_t i = -half; i <= half; ++i) weights_[i + half] = static_cast<float>(std::exp(-4 * i * i / (width * width)));
    YVectorScale(weights_.data(), 2 * half + 1, 1 / YVectorSum(weights_.data(), 2 * half + 1));
}

void YGaussianKernel::Smooth(std::span<float> curve) const {
    const auto count = static_cast<int32_t>(weights_.size());
    if (count == 1) return;
    // The curve must not be empty, as its ends are read here.
    std::vector<float> padded(static_cast<size_t>(count - 1) + curve.size(), curve.back());
    std::fill_n(padded.begin(), count / 2, curve.front());
    std::copy(curve.begin(), curve.end(), padded.begin() + count / 2);
    std::ranges::fill(curve, 0.0f);
    const auto places = static_cast<int32_t>(curve.size());
    for (int32_t i = 0; i < count; ++i) YVectorMultiplyAdd(curve.data(), &padded[i], places, weights_[i]);
}

void YGaussianKernel::ApplyCircular(std::span<const float> period, std::span<float> smoothed) const {
    const auto count = static_cast<int32_t>(weights_.size()), places = static_cast<int32_t>(period.size());
    std::ranges::fill(smoothed, 0.0f);
    for (int32_t i = 0; i < count; ++i) {
        // Adding places keeps the dividend from being negative: 7 weights and 100 places give 97
        // for i = 0, so the first 3 results read the period's end.
        const int32_t ahead = (i - count / 2 + places) % places;
        YVectorMultiplyAdd(smoothed.data(), period.data() + ahead, places - ahead, weights_[i]);
        YVectorMultiplyAdd(smoothed.data() + places - ahead, period.data(), ahead, weights_[i]);
    }
}
