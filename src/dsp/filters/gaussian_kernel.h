#pragma once

#include <span>
#include <vector>

// Smooths a curve over its neighbouring places; beyond the ends the first and last values go on.
class YGaussianKernel {
public:
    // `width` is the number of places on either side. Up to two, nothing is smoothed.
    explicit YGaussianKernel(double width) { Set(width); }
    void Set(double width);  // allocates only for one wider than all before

    void Smooth(std::span<float> curve) const;
    // For one period of an endless curve, which is longer than the kernel is wide. Allocates nothing.
    void ApplyCircular(std::span<const float> period, std::span<float> smoothed) const;

private:
    std::vector<float> weights_;  // an odd number of them, with the sum 1
};
