/*
 * Checks a pitch detector that is fed samples and asked for its current pitch. The tests cover
 * accuracy, what happens during silence or out-of-range tones, and the two settings that slow a
 * change down. Most depend on history: a first tone sets a pitch, then a second one must or must
 * not replace it.
 */
#include "base/dsp/spectral/pitch_detector.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

constexpr int kHop = 2048;

// Frames of a tone; each call goes on where the last one ended.
class Tone {
public:
    Tone(double frequency, double level = 0.5, bool sawtooth = false, double sample_rate = 44100)
        : step_(frequency / sample_rate), level_(level), sawtooth_(sawtooth) {}

    void Feed(YPitchDetectorFFT& detector, int hops) {
        std::vector<float> samples(static_cast<size_t>(hops) * kHop);
        for (float& sample : samples) {
            // The partials that the sampling rate can carry; less sharp than a real sawtooth
            double value = std::sin(2 * M_PI * phase_);
            // Ten partials of the highest tone tested, 1960 Hz, end at 19600 Hz, still below half
            // of 44100.
            for (int k = 2; sawtooth_ && k <= 10; ++k) value += std::sin(2 * M_PI * k * phase_) / k;
            sample = static_cast<float>(level_ * value);
            // Kept within one period so that precision does not fade, and kept between calls so
            // that the tone goes on without a click.
            phase_ = std::fmod(phase_ + step_, 1);
        }
        detector.Write(samples.data(), static_cast<int32_t>(samples.size()));
    }

private:
    double step_, level_, phase_ = 0;
    bool sawtooth_;
};

TEST(PitchDetector, HearsTones) {
    for (const bool sawtooth : {false, true}) {
        for (const double frequency : {55.0, 82.41, 100.0, 220.0, 440.0, 1000.0, 1900.0, 1960.0}) {
            YPitchDetectorFFT detector;
            Tone(frequency, 0.3, sawtooth).Feed(detector, 8);
            EXPECT_NEAR(detector.Pitch(), frequency, sawtooth ? 0.005 : 0.002);
        }
    }
}

TEST(PitchDetector, KeepsItsPitchWhileThereIsNone) {
    for (const double rate : {44100, 176400, 192000}) {
        YPitchDetectorFFT detector;
        detector.SetFormat(rate);
        const auto feed = [&](double tone, double level) { Tone(tone, level, false, rate).Feed(detector, 8); };
        feed(440, 0);
        // Before anything has been heard the pitch is 0.
        EXPECT_EQ(detector.Pitch(), 0) << rate;
        feed(440, 0.5);
        EXPECT_NEAR(detector.Pitch(), 440, 0.1) << rate;
        feed(440, 0);
        detector.threshold = 0.01;
        // This tone lies below the threshold just set, so its 700 Hz must not replace the 440 Hz
        // found before.
        feed(700, 0.001);
        EXPECT_NEAR(detector.Pitch(), 440, 10) << rate;  // the frame in which the tone ends is less exact
    }
}

TEST(PitchDetector, IgnoresTonesOutOfItsRange) {
    // 45 Hz lies under the detector's own lower limit, the others above the maximum of 500 set
    // below.
    for (const double frequency : {45.0, 510.0, 2500.0, 10000.0, 22000.0}) {
        YPitchDetectorFFT detector;
        detector.max_frequency = 500;
        Tone(440).Feed(detector, 4);
        Tone(frequency).Feed(detector, 8);
        EXPECT_NEAR(detector.Pitch(), 440, 30) << frequency;  // the frame in which the tone changes is less exact
    }
}

TEST(PitchDetector, WaitsUntilAPitchLasts) {
    YPitchDetectorFFT detector;
    // 0.2 s are 8820 samples or 4.3 hops, so three hops of a new tone are too few to change the
    // pitch and eleven are enough.
    detector.hold_time = 0.2;  // 4 frames
    Tone(440).Feed(detector, 12);
    EXPECT_NEAR(detector.Pitch(), 440, 0.1);
    Tone other(880);
    other.Feed(detector, 3);
    EXPECT_NEAR(detector.Pitch(), 440, 0.1);
    other.Feed(detector, 8);
    EXPECT_NEAR(detector.Pitch(), 880, 0.1);
}

TEST(PitchDetector, GlidesAtItsSpeed) {
    YPitchDetectorFFT detector;
    Tone(200).Feed(detector, 4);
    // Set after the first tone, so that the glide starts from a settled 200 Hz.
    detector.speed = 0.5;
    Tone other(1600);
    other.Feed(detector, 2);
    const double first = detector.Pitch();
    other.Feed(detector, 1);
    // The glide is even in the logarithm: one hop multiplies the pitch by about 1.144.
    EXPECT_NEAR(std::log10(detector.Pitch() / first), 0.0585, 0.0001);
    // At that rate twenty hops could cover 1.17, more than the log10(8) = 0.90 between the tones,
    // so the glide must stop at its target.
    other.Feed(detector, 20);
    EXPECT_NEAR(detector.Pitch(), 1600, 0.1);
}

}  // namespace
