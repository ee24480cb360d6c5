/*
 * Builds normalised Gaussian weights and runs them over a curve as a sum, as a maximum or round a
 * period. The in-place methods read from a padded copy, since they overwrite the curve while they
 * still need its old values.
 */
#include "base/dsp/filters/gaussian_kernel.h"

#include <algorithm>
#include <cmath>

#include "base/dsp/vector_block.h"

void YGaussianKernel::Set(double width) {
    if (width <= 2) {
        weights_ = {1};
        return;
    }
    const auto half = static_cast<int32_t>(width);
    weights_.resize(static_cast<size_t>(2 * half + 1));
    for (int32_t i = -half; i <= half; ++i) {
        // At `width` points from the middle the weight has dropped to e^-4, about 0.018 of the
        // peak. A width of 3 gives 7 weights.
        weights_[i + half] = static_cast<float>(std::exp(-4 * i * i / (width * width)));
    }
    YVectorScale(weights_.data(), 2 * half + 1, 1 / YVectorSum(weights_.data(), 2 * half + 1));
}

// The curve must have at least one point. Index k of the curve lands at k + half, so &padded[i]
// lines up weight i with the point i - half away.
std::vector<float> YGaussianKernel::Pad(std::span<const float> curve) const {
    const auto half = std::ssize(weights_) / 2;
    std::vector<float> padded(weights_.size() - 1 + curve.size(), curve.back());
    std::fill_n(padded.begin(), half, curve.front());
    std::ranges::copy(curve, padded.begin() + half);
    return padded;
}

void YGaussianKernel::Smooth(std::span<float> curve) const {
    const std::vector<float> padded = Pad(curve);
    std::ranges::fill(curve, 0.0f);
    const auto points = static_cast<int32_t>(curve.size());
    for (size_t i = 0; i < weights_.size(); ++i) YVectorMultiplyAdd(curve.data(), &padded[i], points, weights_[i]);
}

void YGaussianKernel::SmoothAnalytical(std::span<float> curve) const {
    const std::vector<float> padded = Pad(curve);
    // Scales the middle weight to 1. The curve is not cleared first, so no point can fall below
    // its old value.
    const float gain = 1 / weights_[weights_.size() / 2];
    for (size_t i = 0; i < weights_.size(); ++i) {
        const float weight = weights_[i] * gain;
        for (size_t k = 0; k < curve.size(); ++k) curve[k] = std::max(curve[k], weight * padded[i + k]);
    }
}

void YGaussianKernel::ApplyCircular(std::span<const float> period, std::span<float> smoothed) const {
    const auto count = static_cast<int32_t>(weights_.size()), points = static_cast<int32_t>(period.size());
    std::ranges::fill(smoothed, 0.0f);
    for (int32_t i = 0; i < count; ++i) {
        // Adding `points` keeps the remainder from going negative. With 7 weights and 100 points,
        // i = 0 gives 97: outputs 0 to 2 read points 97 to 99, the others start again at point 0.
        // `smoothed` must not overlap `period`, as it is cleared first.
        const int32_t ahead = (i - count / 2 + points) % points;
        YVectorMultiplyAdd(smoothed.data(), period.data() + ahead, points - ahead, weights_[i]);
        YVectorMultiplyAdd(smoothed.data() + points - ahead, period.data(), ahead, weights_[i]);
    }
}
