/*
 * Places the points of a logarithmic axis among the bins of a transform once, and then brings
 * spectra to those points with the same table: interpolated at the low end, the largest bin higher
 * up, zeros past the end.
 */
#include "audio/analyzer/spectrum.h"

#include <algorithm>
#include <cmath>

YLogFrequencyAxis::YLogFrequencyAxis(double minimum, double maximum, int32_t count)
    : frequencies_(static_cast<size_t>(count)) {
    const double low = std::log10(minimum), high = std::log10(maximum);
    for (int32_t i = 0; i < count; ++i) {
        frequencies_[i] = static_cast<float>(std::pow(10, low + (i + 0.5) * (high - low) / count));
    }
}

BinMap::BinMap(int32_t size, double sample_rate, const YLogFrequencyAxis& axis)
    : positions_(static_cast<size_t>(axis.Count())) {
    for (int32_t i = 0; i < axis.Count(); ++i) {
        // Staying 1 Hz under half the sample rate keeps positions below size / 2. Points beyond
        // that share one position, by which Map knows the end.
        positions_[i] = static_cast<float>(std::min<double>(axis[i], sample_rate / 2 - 1) * size / sample_rate);
    }
}

void BinMap::Map(const float* magnitudes, float* points) const {
    const auto count = static_cast<int32_t>(positions_.size());
    int32_t i = 0;
    for (; i < count && (i == 0 || positions_[i] - 1 <= positions_[i - 1]); ++i) {
        const auto bin = static_cast<int32_t>(positions_[i]);
        const double fraction = positions_[i] - static_cast<float>(bin);
        const float below = magnitudes[bin], above = magnitudes[bin + 1];
        if (below == 0 || below == above) {  // silence is flat, and shouldn't cost two powers a point
            points[i] = below;
        } else {
            // Interpolates evenly in decibels: halfway between 0.01 and 0.0001 lies 0.001.
            points[i] = static_cast<float>(std::pow(above, fraction) * std::pow(below, 1 - fraction));
        }
    }
    for (; i < count; ++i) {
        // Positions 100.7 and 102.2 take bins 100 and 101.
        const auto first = static_cast<int32_t>(positions_[i - 1]), end = static_cast<int32_t>(positions_[i]);
        if (first == end) break;
        points[i] = *std::max_element(magnitudes + first, magnitudes + end);
    }
    std::fill(points + i, points + count, 0.0f);
}
