#include "audio/product/matching.h"

#include <gtest/gtest.h>

#include <cmath>

// What the settings of the automatic equalization make of two recordings that differ by a step of 2.5 dB at 632 Hz.

namespace {

constexpr float kStep = 2.4988f;

// One point more lies below the step than above it, so what is below stays where it is.
YSpectrum Step(float below, float above) {
    YSpectrum spectrum;
    for (int i = 0; i < kYSpectrumPoints; ++i) spectrum[i] = i <= kYSpectrumPoints / 2 ? below : above;
    return spectrum;
}

float At(double frequency, const YSpectrum& curve) {
    return curve[static_cast<size_t>(std::log10(frequency / 20) / 3 * kYSpectrumPoints)];
}

TEST(Matching, WantsWhatItsSettingsAllow) {
    const YSpectrum flat = Step(0.2f, 0.2f), dull = Step(1, 0.75f);
    const auto all = [](double amount) { return amount; };
    const auto half = [](double amount) { return amount / 2; };
    const struct {
        const char* name;
        YSpectrum target, source;
        YMatchingGoal goal;
        YMatchingSettings settings;
        std::function<double(double)> transformation;
        float at_50_hz, at_500_hz, at_900_hz, at_5_khz;
    } cases[] = {
        {"boost", dull, flat, YMatchingGoal::Equalize, {}, all, 0, 0, kStep, kStep},
        {"cut", flat, dull, YMatchingGoal::Equalize, {}, all, 0, 0, -kStep, -kStep},
        {"no boost", dull, flat, YMatchingGoal::Equalize, {.NeverAmplify = true}, all, -kStep, -kStep, 0, 0},
        {"range",  // either way round
         dull,
         flat,
         YMatchingGoal::Equalize,
         {.AdaptionFrequencyMin = 1000, .AdaptionFrequencyMax = 700},
         all,
         0,
         0,
         kStep,
         0},
        {"no boost in a range",
         dull,
         flat,
         YMatchingGoal::Equalize,
         {.AdaptionFrequencyMin = 700, .AdaptionFrequencyMax = 1000, .NeverAmplify = true},
         all,
         -kStep,
         -kStep,
         0,
         -kStep},
        {"half", flat, dull, YMatchingGoal::Equalize, {}, half, 0, 0, -kStep / 2, -kStep / 2},
        {"room", flat, dull, YMatchingGoal::Separate, {.SpaceInMixLimit = -30}, all, -30, -30, kStep - 30, kStep - 30},
    };
    for (const auto& c : cases) {
        const auto curve =
            YComputeMatchingCurve(c.target, c.source, c.goal, c.settings, YGaussianKernel(0), 44100, c.transformation);
        ASSERT_TRUE(curve) << c.name;
        EXPECT_NEAR(At(50, *curve), c.at_50_hz, 0.001) << c.name;
        EXPECT_NEAR(At(500, *curve), c.at_500_hz, 0.001) << c.name;
        EXPECT_NEAR(At(900, *curve), c.at_900_hz, 0.001) << c.name;
        EXPECT_NEAR(At(5000, *curve), c.at_5_khz, 0.001) << c.name;
    }
    EXPECT_FALSE(YComputeMatchingCurve(dull, dull, YMatchingGoal::Equalize, {}, YGaussianKernel(0), 44100, all));
}

TEST(Matching, NeitherOneNoteNorWhatIsMissingDecidesHowLoudTheResultIs) {
    const YSpectrum even = Step(0.1f, 0.1f);
    YSpectrum note = even, telephone = Step(1e-5f, 1e-5f);
    note[300] = 1;
    std::fill_n(telephone.begin() + 400, 350, 0.1f);  // 300 Hz to 3 kHz
    const auto wanted_at_1_khz = [](const YSpectrum& target, const YSpectrum& source) {
        const auto all = [](double amount) { return amount; };
        return At(1000,
                  *YComputeMatchingCurve(target, source, YMatchingGoal::Equalize, {}, YGaussianKernel(0), 44100, all));
    };
    EXPECT_NEAR(wanted_at_1_khz(note, even), 0, 0.001);
    EXPECT_LT(wanted_at_1_khz(even, telephone), 15);  // it holds a quarter of the amplitude, which is 11 dB
}

}  // namespace
