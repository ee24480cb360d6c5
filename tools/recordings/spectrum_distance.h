/*
 * Compares two spectra point by point as level differences in dB, then measures how far these
 * stray from their own mean.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

#include "audio/product/filter_adaption.h"

// How far two spectra are apart between 40 Hz and 16 kHz, in dB, whatever their levels.
struct SpectrumDistance {
    SpectrumDistance(const YSpectrum& a, const YSpectrum& b) {
        std::vector<double> differences;
        double mean = 0;
        for (int i = 0; i < kYSpectrumPoints; ++i) {
            const double frequency = YFilterAdaption::MatchingAxis()[i];
            if (frequency < 40 || frequency > 16000) continue;
            // The floor keeps the logarithm finite where a spectrum is zero. If a is twice b at
            // each point, each difference and the mean are about 6.02, so both results are 0.
            differences.push_back(20 * std::log10(std::max(a[i], 1e-10f) / std::max(b[i], 1e-10f)));
            mean += differences.back();
        }
        const auto count = static_cast<double>(differences.size());
        mean /= count;
        for (const double difference : differences) {
            rms += (difference - mean) * (difference - mean) / count;
            largest = std::max(largest, std::fabs(difference - mean));
        }
        rms = std::sqrt(rms);
    }

    double rms = 0, largest = 0;
};
