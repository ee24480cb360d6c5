/*
 * Runs a cosine at levels from -60 to 40 dB through the saturation and compares its peak before
 * and after.
 */
#include "audio/equalizer/soft_saturation.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

TEST(SoftSaturation, RaisesWhatIsQuietAndMakesNoPeakLouder) {
    for (double level = -60; level <= 40; ++level) {
        for (const float amount : {0.01f, 0.3f, 0.5f, 1.0f}) {
            const double peak = std::pow(10, level / 20);
            std::vector<float> samples(1000);
            for (int i = 0; i < 1000; ++i) samples[i] = static_cast<float>(peak * std::cos(0.0123 * i));
            YSaturateSoftly(samples, amount, amount);
            const auto [low, high] = std::ranges::minmax(samples);
            const double loudest = std::max(-low, high);
            EXPECT_LE(loudest, std::max(peak, 1.0) * 1.000001) << level << " dB, " << amount;
            if (level > -40) continue;
            // Only quiet sound is raised by a constant factor: an amount of 0.5 gives 1.285, about
            // 2.2 dB. Above -40 dB just the upper limit is checked.
            EXPECT_NEAR(loudest / peak, 1 + amount * (M_PI / 2 - 1), 0.01) << level << " dB, " << amount;
        }
    }
}

}  // namespace
