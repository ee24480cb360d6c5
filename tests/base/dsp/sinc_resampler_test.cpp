/*
 * Checks sample rate conversion against tones computed directly at the new rate. Each tone starts
 * with phase 0 at either rate, so a delay or a wrong ratio in the resampler shows up as an error,
 * not just a wrong level.
 */
#include "base/dsp/sinc_resampler.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace {

std::vector<float> Tone(double frequency, double rate, size_t length) {
    std::vector<float> samples(length);
    for (size_t i = 0; i < samples.size(); ++i) {
        samples[i] = static_cast<float>(std::sin(2 * M_PI * frequency / rate * static_cast<double>(i)));
    }
    return samples;
}

TEST(SincResampler, KeepsWhatBothRatesCanHoldAndNothingElse) {
    const struct {
        // Level 1 marks tones below half of both rates. Level 0 marks those the new rate cannot
        // hold, such as 25000 Hz at 44100, which must vanish instead of folding back to 19100 Hz.
        double recorded, rate, frequency, level;
    } cases[] = {{44100, 48000, 19000, 1}, {44100, 96000, 19000, 1}, {96000, 44100, 19000, 1}, {48000, 48000, 23000, 1},
                 {96000, 44100, 25000, 0}, {96000, 8000, 3000, 1},   {96000, 8000, 5000, 0}};
    for (const auto& [recorded, rate, frequency, level] : cases) {
        const YSincResampler resampler(recorded, rate);
        const auto recording = Tone(frequency, recorded, 10000);
        const auto length = static_cast<size_t>(resampler.Length(10000));
        const auto expected = Tone(frequency, rate, length);
        EXPECT_NEAR(static_cast<double>(length), 10000 * rate / recorded, 1);
        std::vector<float> result(length);
        for (size_t i = 0; i < length; i += 100) {
            const size_t count = std::min<size_t>(100, length - i);
            // Reading in pieces by output position also shows that neighbouring pieces join
            // without a break.
            resampler.Read(recording, static_cast<int64_t>(i), {&result[i], count});
        }
        for (size_t i = length / 4; i < length * 3 / 4; ++i) {  // far from the ends
            ASSERT_NEAR(result[i], level * expected[i], 1e-3) << recorded << " to " << rate << ", " << frequency;
        }
    }
}

TEST(SincResampler, IsSilentBeyondTheRecording) {
    for (const double rate : {44100, 48000}) {
        const std::vector<float> recording(1000, 1.0f);
        // Filled with ones, so that silence has to be written and not merely left in place.
        std::vector<float> result(100, 1.0f);
        // Position 5000 is far past the end, as 1000 samples become about 1088 at 48 kHz.
        YSincResampler(44100, rate).Read(recording, 5000, result);
        EXPECT_EQ(result, std::vector<float>(100));
    }
}

}  // namespace
