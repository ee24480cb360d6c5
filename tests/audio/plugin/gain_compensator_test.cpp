#include "audio/plugin/processing/gain_compensator.h"

#include <gtest/gtest.h>

#include <random>

namespace {

constexpr int kRate = 44100, kBlock = 64;

// A plug-in that only has a gain, with its AGC behind it.
class Compensated {
public:
    // The largest sample of the result, as a part of the input's, in blocks of noise or silence.
    std::vector<double> Play(double gain, double seconds, float level = 0.5f) {
        std::vector<double> peaks;
        for (int i = 0; i < static_cast<int>(seconds * kRate / kBlock); ++i) {
            std::array<float, kBlock> input, output;
            for (float& sample : input) sample = level * (random_() % 2 ? 1.0f : -1.0f);
            std::ranges::transform(input, output.begin(),
                                   [&](float x) { return static_cast<float>(gain * x + ringing); });
            const float* in = input.data();
            float* out = output.data();
            compensator_.MeasureInput(&in, kBlock);
            compensator_.ApplyToOutput(&out, kBlock);
            peaks.push_back(std::ranges::max(output) / level);
        }
        return peaks;
    }

    double Gain() const { return compensator_.Gain(); }

    double ringing = 0;  // what is still in the output of a silent input

private:
    std::mt19937 random_;
    YGainCompensator compensator_{1, kRate, 0.4, kBlock};
};

TEST(GainCompensator, TheFirstBlockIsNotFadedIn) { EXPECT_NEAR(Compensated().Play(4, 0.01).front(), 1, 0.01); }

TEST(GainCompensator, InTheFirstTwoSecondsOfSoundNothingGetsLouder) {
    for (const double silence : {0, 3}) {
        Compensated plugin;
        plugin.Play(1, silence, 0);
        EXPECT_LT(std::ranges::max(plugin.Play(0.25, 1.9)), 0.26) << silence;
        EXPECT_NEAR(plugin.Play(0.25, 1).back(), 1, 0.01) << silence;
    }
}

TEST(GainCompensator, TheGainOfAFirstNoteAloneIsNotTold) {
    Compensated plugin;
    plugin.Play(0.01, 0.1);
    plugin.Play(1, 1, 0);
    EXPECT_EQ(plugin.Gain(), 0);
    plugin.Play(4, 1);
    EXPECT_NEAR(plugin.Gain(), 0.25, 0.01);
}

TEST(GainCompensator, WhatRingsOnInAPauseKeepsItsGain) {
    constexpr float kNearSilence = 1e-6f;
    Compensated plugin;
    plugin.Play(4, 3);
    plugin.ringing = 0.4;
    const auto [low, high] = std::ranges::minmax(plugin.Play(4, 1, kNearSilence));
    EXPECT_NEAR(low * kNearSilence, 0.1, 0.01);
    EXPECT_NEAR(high * kNearSilence, 0.1, 0.01);
}

TEST(GainCompensator, AGapInTheOutputMakesNothingLouder) {  // as after a change of its latency or mode
    for (const int block : {64, 8192}) {
        YGainCompensator compensator(1, kRate, 0.4, block);
        std::mt19937 random;
        std::vector<float> input(5 * kRate);
        for (float& sample : input) sample = random() % 2 ? 0.5f : -0.5f;
        std::vector<float> output = input;
        std::fill_n(&output[3 * kRate], 20000, 0.0f);
        for (int start = 0; start + block <= std::ssize(input); start += block) {
            const float* in = &input[start];
            float* out = &output[start];
            compensator.MeasureInput(&in, block);
            compensator.ApplyToOutput(&out, block);
        }
        EXPECT_LT(std::ranges::max(output), 0.55) << block;
    }
}

TEST(GainCompensator, ANoteAfterANoisyPauseIsSoonAsLoudAsOthers) {
    Compensated plugin;
    plugin.Play(1, 3, 1e-4f);
    EXPECT_LT(plugin.Play(8, 0.1)[8], 1.2);
}

TEST(GainCompensator, CompensatesAgainAfterAnOverload) {
    for (const double overload : {1e7, 3e7, 1e10}) {
        Compensated plugin;
        plugin.Play(4, 3);
        plugin.Play(overload, 0.2);
        const auto peaks = plugin.Play(4, 2);
        EXPECT_LT(std::ranges::max(peaks), 1.01) << overload;
        EXPECT_NEAR(peaks.back(), 1, 0.01) << overload;
    }
}

TEST(GainCompensator, APauseMakesNothingLouder) {
    for (const double pause : {0.1, 1.0}) {
        for (const float noise : {0.0f, 1.5e-5f}) {  // the second is the dither of 16 bits
            for (const double before : {0.25, 1.0, 4.0}) {
                for (const double after : {0.25, 1.0, 4.0}) {
                    const bool unchanged = before == after;
                    if (!unchanged && pause < 0.4) continue;  // sounds like a change in the music
                    Compensated plugin;
                    EXPECT_NEAR(plugin.Play(before, 3).back(), 1, 0.01);
                    plugin.Play(before, pause / 2, noise);
                    plugin.Play(after, pause / 2, noise);
                    const auto peaks = plugin.Play(after, 1);
                    const auto place = testing::Message() << before << " to " << after << " in " << pause << " s";
                    EXPECT_LT(std::ranges::max(peaks), 1.01) << place;
                    EXPECT_GT(unchanged ? std::ranges::min(peaks) : peaks.back(), 0.95) << place;
                }
            }
        }
    }
}

}  // namespace
