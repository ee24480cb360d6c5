/*
 * Checks a linear convolution low pass in two ways: the gain of its designed taps at chosen
 * frequencies, and the stream it produces for an impulse. The taps are read back after the design
 * and serve as the expected output of the streaming test.
 */
#include "base/dsp/filters/fir_low_pass.h"

#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <numbers>

namespace {

using Filter = YAudioFilters::FIRLowPass<512>;

// Sums the taps against a rotating phasor, a Fourier transform at one frequency. The 1e-12 keeps
// the logarithm finite where the sum is zero, so the lowest result is -240 dB.
double GainDb(const std::vector<float>& taps, double cycles_per_sample) {
    std::complex<double> sum = 0;
    for (size_t i = 0; i < taps.size(); ++i) {
        sum += static_cast<double>(taps[i]) * std::polar(1.0, -2 * std::numbers::pi * cycles_per_sample * i);
    }
    return 20 * std::log10(std::abs(sum) + 1e-12);
}

TEST(FIRLowPass, PassesWhatIsHeardAndNothingElse) {
    Filter filter;
    filter.Design(20000, 88200);
    ASSERT_EQ(filter.ImpulseResponse().size(), 513u);
    for (const double hertz : {0.0, 1000.0, 18000.0}) {
        EXPECT_NEAR(GainDb(filter.ImpulseResponse(), hertz / 88200), 0, 1e-3) << hertz;
    }
    // At the cutoff the amplitude is one half, 20 * log10(0.5) = -6.02 dB.
    EXPECT_NEAR(GainDb(filter.ImpulseResponse(), 20000 / 88200.0), -6.02, 0.01);
    for (const double hertz : {22050.0, 30000.0, 44100.0}) {
        EXPECT_LT(GainDb(filter.ImpulseResponse(), hertz / 88200), -140) << hertz;
    }
}

TEST(FIRLowPass, TakesFewerTapsForAWideTransition) {
    YAudioFilters::FIRLowPass<2048> filter;
    filter.Design(10000, 44100);
    filter.Design(10000, 44100, 1000);
    const auto& taps = filter.ImpulseResponse();
    // The narrower filter has 553 taps, 276 on either side of the centre at 1024. The rest must be
    // exactly zero, although the first design had filled the array.
    for (int i = 0; i <= 2048; ++i) ASSERT_EQ(taps[i] != 0, std::abs(i - 1024) <= 553 / 2) << i;
    EXPECT_NEAR(GainDb(taps, 9500 / 44100.0), 0, 1e-3);
    EXPECT_LT(GainDb(taps, 10500 / 44100.0), -120);
}

TEST(FIRLowPass, GivesTheSameStreamForAnyBlocks) {
    Filter filter;
    filter.Design(20000, 88200);
    const auto& taps = filter.ImpulseResponse();
    for (const int block : {1, 100, 1000, 2000}) {
        Filter::ChannelState state;
        std::vector<float> samples(2000);
        samples[10] = 1;
        for (int i = 0; i < 2000; i += block) {
            filter.Process(state, samples.data() + i, samples.data() + i, std::min(block, 2000 - i));
        }
        for (int i = 0; i < 2000; ++i) {
            // The response begins 512 samples after the impulse, so tap 0 is expected at place 522
            // and tap 512 at 1034.
            const int tap = i - 10 - 512;
            ASSERT_NEAR(samples[i], tap >= 0 && tap <= 512 ? taps[tap] : 0, 1e-7) << block;
        }
    }
}

}  // namespace
