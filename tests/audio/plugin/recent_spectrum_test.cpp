/*
 * Feeds one second of a 100.3 Hz sine sample by sample and compares what the spectrum holds above
 * 1 kHz with what it holds around the note. The ratio of 1e-9 is 90 dB.
 */
#include "audio/plugin/processing/recent_spectrum.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

TEST(RecentSpectrum, ALoudNoteIsSeenOnlyWhereItIs) {
    constexpr double kRate = 44100, kNote = 100.3;
    YRecentSpectrum spectrum(1, {}, kRate, 0.4);
    for (int32_t i = 0; i < kRate; ++i) {
        const auto sample = static_cast<float>(std::sin(2 * M_PI * kNote * i / kRate));
        const float* channel = &sample;
        spectrum.Feed(&channel, 1);
    }
    spectrum.Update(true);
    const auto energy_between = [&](double low, double high) {
        std::vector<double> powers;
        // The comparison gives 1 inside the band and 0 outside, which cuts it out.
        for (const double frequency : spectrum.Frequencies()) powers.push_back(frequency > low && frequency < high);
        return spectrum.Through(powers, 1).whole;
    };
    EXPECT_LT(energy_between(1000, kRate), 1e-9 * energy_between(50, 200));
}

}  // namespace
