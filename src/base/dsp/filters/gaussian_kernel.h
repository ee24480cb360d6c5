#pragma once

#include <span>
#include <vector>

// Smooths a curve over its neighbouring points; beyond the ends the first and last values go on.
class YGaussianKernel {
public:
    // `width` is the number of points on either side. Up to two, nothing is smoothed.
    explicit YGaussianKernel(double width) { Set(width); }
    void Set(double width);  // allocates only for one wider than all before

    void Smooth(std::span<float> curve) const;            // by the weighted sum
    void SmoothAnalytical(std::span<float> curve) const;  // by the weighted maximum: peaks keep their height
    // For one period of an endless curve, which is longer than the kernel is wide. Allocates nothing.
    void ApplyCircular(std::span<const float> period, std::span<float> smoothed) const;

    bool operator==(const YGaussianKernel&) const = default;

private:
    std::vector<float> Pad(std::span<const float> curve) const;

    std::vector<float> weights_;  // an odd number of them, with the sum 1
};
