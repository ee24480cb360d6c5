/*
 * Checks how a magnitude spectrum becomes the curve that is drawn. The fixture sets slope and
 * smoothness to zero, so a test switches on what it measures and then sends a flat or peaked
 * spectrum through the prefilter and the post-processing. The curve tests add state, as an update
 * there depends on the one before it.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "audio/analyzer/block_processor.h"
#include "audio/analyzer/spectrum_curve.h"

namespace {

double Db(float magnitude) { return 20 * std::log10(magnitude); }

YSpectrum Flat(float magnitude) {
    YSpectrum spectrum;
    spectrum.fill(magnitude);
    return spectrum;
}

class SpectrumDisplay : public testing::Test {
protected:
    SpectrumDisplay() { settings.Slope = settings.Smoothness = 0; }

    YSpectrum Shape(YSpectrum spectrum, double rate = 44100) const {
        const YSpectrumDisplay display(settings, rate);
        display.ApplyPrefilter(spectrum);
        display.PostProcess(spectrum);
        return spectrum;
    }

    YAnalyzerSettings settings;
};

TEST_F(SpectrumDisplay, TiltsByTrueOctavesAtAnyRate) {
    settings.Slope = 3;
    settings.Gain = -6;
    // The first point gets the gain alone. At 3 dB per octave, 29.87 dB are almost ten octaves; at
    // a rate of 20000 the axis ends one octave lower, which takes off 3 dB.
    EXPECT_NEAR(Db(Shape(Flat(1)).front()), -6, 1e-4);
    EXPECT_NEAR(Db(Shape(Flat(1)).back()), -6 + 29.87, 0.01);
    EXPECT_NEAR(Db(Shape(Flat(1), 20000).back()), -6 + 26.87, 0.01);
}

TEST_F(SpectrumDisplay, ThePrefilterLowersWhatItsEnvelopeRaises) {
    for (auto& point : settings.Prefiltering.points) point.y = 10;
    settings.Depth = 0.5;
    EXPECT_NEAR(Db(Shape(Flat(1))[500]), -5, 1e-4);
}

TEST_F(SpectrumDisplay, SmoothingAndBarsSpreadAPeak) {
    YSpectrum peak = {};
    peak[500] = 1;
    settings.Smoothness = 0.01;
    // Plain smoothing shares the peak out among its neighbours; the maximized kind keeps its
    // height and falls by a factor of e within 5 points.
    EXPECT_NEAR(Shape(peak)[500], 0.113, 0.001);
    settings.MaximizedSmoothing = true;
    EXPECT_NEAR(Shape(peak)[500], 1, 1e-6);
    EXPECT_NEAR(Shape(peak)[505], std::exp(-1), 1e-6);
    settings.ViewType = 2;
    const YSpectrum bars = Shape(peak);
    EXPECT_EQ(std::count(bars.begin(), bars.end(), bars[500]), 103);
}

TEST_F(SpectrumDisplay, ACurveFallsWithItsDecayAndIsScaledToTheSharedMaximum) {
    settings.Decay = 0.25;
    const YSpectrumDisplay display(settings, 44100);
    YSpectrumCurve curve;
    curve.Update(Flat(1), display);
    // With this decay the level halves at each update until the input is higher: after 0.25 would
    // come 0.125, so 0.2 holds.
    for (const float expected : {0.5f, 0.25f, 0.2f, 0.2f}) EXPECT_FLOAT_EQ(curve.Update(Flat(0.2f), display), expected);
    curve.Scale(2, display);
    // 0.2 is 20 dB below the shared maximum of 2, which leaves 40 of the 60 dB of the scale.
    EXPECT_NEAR(curve.Levels()[0], 40 / 60.0, 1e-5);
}

TEST_F(SpectrumDisplay, WhatTheAnalyzerReadsInSilenceIsNotProcessed) {
    const YSpectrumDisplay display(settings, 44100);
    YSpectrumCurve curve;
    EXPECT_EQ(curve.Update(Flat(std::exp(BlockProcessor::kEmpty)), display), 0);
    EXPECT_GT(curve.Update(Flat(1e-9f), display), 0);
}

TEST_F(SpectrumDisplay, TheFourHighestPeaksAreFound) {
    YSpectrum spectrum = Flat(0.001f);
    for (int i = 1; i <= 5; ++i) spectrum[100 * i] = 0.2f * static_cast<float>(i);
    // As high as the peak at 500, but not reported at this end of the axis; if it were, the fourth
    // peak would be point 300 and not point 200 at 77 Hz.
    spectrum[1] = 1;
    const YSpectrumDisplay display(settings, 44100);
    YSpectrumCurve curve;
    curve.Scale(curve.Update(spectrum, display), display);
    const auto peaks = curve.FindPeaks(display);
    ASSERT_EQ(peaks.size(), 4u);
    EXPECT_NEAR(peaks[0].frequency, 585, 5);
    EXPECT_NEAR(peaks[3].frequency, 77, 1);
}

}  // namespace
