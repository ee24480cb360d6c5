/*
 * Mixes, scales, sums and resamples blocks of audio samples. The mixing loops read their inputs
 * for an index before they write it, which lets a destination be a source. Both resamplers share
 * one template that calculates in double and applies the gain before narrowing to float.
 */
#include "base/primitives/extra/vector/mixing.h"

#include <algorithm>
#include <cmath>

#include "base/primitives/levels.h"

namespace {

template <typename Sample>
void Resample(double position, double step, int32_t count, const Sample* source, float* destination, int32_t last,
              double gain) {
    for (int32_t i = 0; i < count; ++i, position += step) {
        // Held at `last`, so that no sample further than k + 2 is read; t then grows past 1 and
        // the cubic extrapolates.
        const auto k = static_cast<ptrdiff_t>(std::min<double>(position, last));
        const double t = position - static_cast<double>(k);
        const double before = source[k - 1], y0 = source[k], y1 = source[k + 1], y2 = source[k + 2];
        const double c = (y1 - before) * 0.5, v = y0 - y1, w = c + v;
        // The curve meets y0 at t = 0 and y1 at t = 1, with half the difference of the neighbours
        // as slope. For samples 0, 1, 2, 3, both a and b are 0 and t = 0.5 gives 1.5.
        const double a = ((y2 - y0) * 0.5 + w) + v, b = a + w;
        destination[i] = static_cast<float>((((a * t - b) * t + c) * t + y0) * gain);
    }
}

}  // namespace

float YVectorSumAbs(const float* samples, int32_t count) {
    float lanes[4] = {};
    int32_t i = 0;
    // Samples off the 4-byte grid never reach a boundary, so lane 0 takes them all.
    for (; i < count && YOffset(samples + i, 16); ++i) lanes[0] += std::fabs(samples[i]);
    while (count - i >= 4) {
        for (float& lane : lanes) lane += std::fabs(samples[i++]);
    }
    for (; i < count; ++i) lanes[0] += std::fabs(samples[i]);
    return (lanes[0] + lanes[2]) + (lanes[1] + lanes[3]);
}

void YVectorScaleCopy2(float* first, float* second, const float* source, int32_t count, float gain) {
    for (int32_t i = 0; i < count; ++i) first[i] = second[i] = source[i] * gain;
}

void YVectorMix2(float* destination, const float* a, float gain_a, const float* b, float gain_b, int32_t count) {
    for (int32_t i = 0; i < count; ++i) destination[i] = a[i] * gain_a + b[i] * gain_b;
}

void YVectorMix2x2(float* first, float* second, const float* a, const float* b, int32_t count, float a_to_first,
                   float b_to_first, float a_to_second, float b_to_second) {
    for (int32_t i = 0; i < count; ++i) {
        // Both are read before `first` is written, as it may be `a` or `b`.
        const float x = a[i], y = b[i];
        first[i] = x * a_to_first + y * b_to_first;
        second[i] = x * a_to_second + y * b_to_second;
    }
}

void YVectorResampleHermite(double position, double step, int32_t count, const float* source, float* destination,
                            int32_t last) {
    Resample(position, step, count, source, destination, last, 1);
}

void YVectorResampleHermite(double position, double step, int32_t count, const int16_t* source, float* destination,
                            int32_t last) {
    Resample(position, step, count, source, destination, last, 0x1p-15);
}
