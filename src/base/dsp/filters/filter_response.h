#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/dsp/filters/filter.h"

namespace YAudioFilters {

// |b0 + b1 z + b2 z^2|^2 on the unit circle as a polynomial of sin^2(w / 2), which keeps its precision at the lowest
// frequencies.
class SquaredMagnitude {
public:
    SquaredMagnitude(double b0, double b1, double b2)
        : constant_((b0 + b1 + b2) * (b0 + b1 + b2)),
          linear_(-4 * (b0 * b1 + 4 * b0 * b2 + b1 * b2)),
          square_(16 * b0 * b2) {}

    bool operator==(const SquaredMagnitude&) const = default;
    double operator()(double sine_square) const { return constant_ + sine_square * (linear_ + sine_square * square_); }

    // sin^2(w / 2) of a frequency; above half the sample rate it stays 1.
    static double SineSquareOf(double frequency, double sample_rate) {
        return std::pow(std::sin(std::numbers::pi * std::min(frequency / sample_rate, 0.5)), 2);
    }

private:
    double constant_, linear_, square_;
};

template <typename T>
SquaredMagnitude NumeratorOf(const Filter<T>& filter) {
    return {filter.b0, filter.b1, filter.b2};
}
template <typename T>
SquaredMagnitude DenominatorOf(const Filter<T>& filter) {
    return {1, -filter.minus_a1, -filter.minus_a2};
}

}  // namespace YAudioFilters
