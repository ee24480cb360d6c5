#pragma once

#include <cstdint>

// sin(2 pi i / 2^order) for the first quarter of the circle, both ends included. Every factor in every table is one of
// these values or 0 minus it: symmetric factors are exactly equal, and none is a negative zero.
struct FftSines {
    const float* quarter;
    int order;

    float Sine(int64_t i) const;  // for i from 0 to 1.25 * 2^order
    float Cosine(int64_t i) const { return Sine(i + (int64_t{1} << (order - 2))); }
};

FftSines FftFillSines(float* quarter, int order);

// Those of all orders up to this one, made once.
constexpr int kFftSharedSines = 10;
FftSines FftSharedSines();

// Writes the factors that the kernels multiply by, in the order in which they read them, in groups as described at
// YSignal_FFTSpec. Each function returns the end of its table.
class FftTableWriter {
public:
    FftTableWriter(const FftSines& sines, int width) : sines_(sines), width_(width) {}

    // For all passes of order m but the first.
    float* Passes(float* to, int plan, int m) const;

    // For the columns that join 2^split rows of order `row`, one piece of 2^piece points after another.
    float* Columns(float* to, int split, int piece, int row) const;

    // For the recombination of 2^order samples, from bin 1 to the middle.
    float* Recombination(float* to, int order, bool inverse) const;

private:
    // e^(-2 pi i f p / 2^order) for the factors f = 1 to 2^stages - 1 and the group of points p from `first` on
    float* Twiddles(float* to, int64_t first, int stages, int order) const;

    FftSines sines_;
    int width_;
};
