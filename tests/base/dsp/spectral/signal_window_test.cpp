/*
 * Checks window shapes value by value, along with their sums, and the Bessel function that the
 * Kaiser window is built on. Very short windows are enough, since a few points tell the shapes
 * apart and reveal whether the ends are placed symmetrically.
 */
#include "base/dsp/spectral/signal_window.h"

#include <gtest/gtest.h>

#include "base/dsp/filters/bessel.h"

namespace {

using Shape = YSignalWindowShape;

TEST(SignalWindow, HasThePublishedShapes) {
    const struct {
        Shape shape;
        std::vector<float> values;
    } cases[] = {
        {Shape::Rectangular, {1, 1, 1}},
        {Shape::Hamming, {0.07672f, 1, 0.07672f}},
        {Shape::Hann, {0, 0.75f, 0.75f, 0}},
        {Shape::Blackman, {0, 0.34f, 1, 0.34f, 0}},
        {Shape::Cosine, {0, 0.7071068f, 1, 0.7071068f, 0}},
        {Shape::Lanczos, {0.8414710f, 1, 0.8414710f}},
        {Shape::Bartlett, {0, 0.5f, 1, 0.5f, 0}},
        {Shape::Gauss, {0.0439369f, 0.4578334f, 1, 0.4578334f, 0.0439369f}},
        {Shape::Kaiser, {0, 0.0994254f, 1, 0.0994254f}},  // periodic; the first is 1 / I0(17.8)
    };
    for (const auto& [shape, values] : cases) {
        YSignalWindow window;
        window.Generate(static_cast<int32_t>(values.size()), shape);
        // Added up from the expected values, so the window's own sums are checked independently of
        // what it generated.
        float sum = 0, squares = 0;
        for (size_t i = 0; i < values.size(); ++i) {
            EXPECT_NEAR(window.Values()[i], values[i], 1e-6) << static_cast<int>(shape) << " at " << i;
            sum += values[i];
            squares += values[i] * values[i];
        }
        EXPECT_NEAR(window.Sum(), sum, 1e-5);
        EXPECT_NEAR(window.SumOfSquares(), squares, 1e-5);
    }
}

TEST(SignalWindow, TheHalvesOfAComplementAddUpToOne) {
    YSignalWindow window;
    window.Generate(1024, Shape::Hann, true);
    // Holds only if the period is the full 1024: half a period apart the cosines cancel. Frames
    // overlapping by half then add up to a constant level.
    for (int i = 0; i < 512; ++i) ASSERT_FLOAT_EQ(window.Values()[i] + window.Values()[i + 512], 1);
}

TEST(Bessel, AgreesWithTheTables) {
    EXPECT_EQ(YBesselI0(0), 1);
    EXPECT_NEAR(YBesselI0(1), 1.2660658777520084, 1e-8);
    // The tolerance is wider because the value is: 1e-4 of 2816 is still a relative error below
    // 1e-7.
    EXPECT_NEAR(YBesselI0(10), 2815.716628466254, 1e-4);
}

}  // namespace
