#pragma once

#include <span>
#include <vector>

// Smooths a curve over its neighbouring places; beyond the ends the first and last values go on.
class YGaussianKernel {
public:
    // `width` is the number of places on either side. Up to two, nothing is smoothed.
    explicit YGaussianKernel(double width);

    void Smooth(std::span<float> curve) const;

private:
    std::vector<float> weights_;  // an odd number of them, with the sum 1
};
