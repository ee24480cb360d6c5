/*
 * Compares the filtering of one repeating period with a direct sum whose index wraps round both
 * ends, for kernels from a single tap to more than a period.
 */
#include "base/dsp/filters/periodic_fir.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

TEST(PeriodicFIR, FiltersRoundTheEnds) {
    constexpr int kPeriod = YAudioFilters::PeriodicFIR::kPeriod;
    std::vector<float> period(kPeriod), filtered(kPeriod);
    for (int i = 0; i < kPeriod; ++i) period[i] = static_cast<float>(i % 1000) / 1000 - 0.3f;
    for (const int half : {0, 1, 40, 5000}) {  // the last is longer than the period
        std::vector<float> taps(2 * half + 1);
        for (int i = -half; i <= half; ++i) taps[i + half] = 1 / static_cast<float>(1 + i * i);
        YAudioFilters::PeriodicFIR(taps).Process(filtered.data(), period.data());
        for (int i = 0; i < kPeriod; i += 97) {
            double sum = 0;
            // In C++ the remainder of a negative number is negative, and i + k goes down to -5000,
            // so two periods are added first.
            for (int k = -half; k <= half; ++k) sum += taps[k + half] * period[(i + k + 2 * kPeriod) % kPeriod];
            ASSERT_NEAR(filtered[i], sum, 2e-6) << half;
        }
    }
}

}  // namespace
