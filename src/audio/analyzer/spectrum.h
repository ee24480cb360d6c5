#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <vector>

// The currency of analyses, graphs, files and matching: linear magnitudes at 1024 points of a logarithmic frequency
// axis, as a rule from 20 Hz to 20 kHz. A full-scale sine reads about 0.5.
inline constexpr int32_t kYSpectrumPoints = 1024;
using YSpectrum = std::array<float, kYSpectrumPoints>;

// The analyzer reads nothing lower, so that levels stay finite: -200 dB.
inline constexpr float kYMinMagnitude = 1e-10f;

// The width in points of the kernel that smooths over a part (0 to 1) of the whole spectrum.
inline double YSmoothingWidth(double smoothness) {
    return std::floor(std::clamp(smoothness, 0.0, 1.0) * kYSpectrumPoints + 0.5);
}

// The ends of that axis, as curves over it are stored: logarithms of the frequency to the base of 10.
inline constexpr double kYLog20Hz = 1.3010299956639813, kYLog20kHz = 4.301029995663981;

// Where the spectra of a signal end, in Hz.
inline double YSpectrumTop(double sample_rate) { return std::clamp(std::floor(sample_rate / 2), 40.0, 20000.0); }

// The points: the centres of `count` bands of equal width on the logarithmic axis.
class YLogFrequencyAxis {
public:
    YLogFrequencyAxis() = default;
    YLogFrequencyAxis(double minimum, double maximum, int32_t count);

    int32_t Count() const { return static_cast<int32_t>(frequencies_.size()); }
    float operator[](int32_t index) const { return frequencies_[index]; }

private:
    std::vector<float> frequencies_;
};

// Brings the bins of a Fourier transform to the points of an axis.
class BinMap {
public:
    BinMap() = default;
    // `size` is the transform's, twice the number of bins.
    BinMap(int32_t size, double sample_rate, const YLogFrequencyAxis& axis);

    // Where points lie closer together than bins, a point is interpolated between its two bins; where they lie further
    // apart, it is the largest bin since the point before. Points beyond the last bin are 0.
    void Map(const float* magnitudes, float* points) const;

private:
    std::vector<float> positions_;  // of the points, in bins
};
