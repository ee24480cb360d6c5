#include "audio/plugin/processing/gain_compensator.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <random>
#include <span>

#include "base/dsp/share_fade.h"
#include "support/allocations.h"

namespace {

constexpr int kRate = 44100, kRun = 64;

// A plug-in that makes everything louder by a factor, with its AGC behind it.
class Compensated : public YProcessedEffect {
public:
    explicit Compensated(int block = kRun) : block_(block), compensator_(NewCompensator(kRate)) {
        share_.Follow(1, 0, 1);
    }
    void RestartAt(double sample_rate) {
        const YGainCompensator old = std::exchange(compensator_, NewCompensator(sample_rate));
        compensator_.Recall(old);
    }

    // The largest of each 64 samples of the result, as a part of the input's, in noise or silence
    std::vector<double> Play(double factor, double seconds, float level = 0.5f) {
        if (tells_changes && factor != factor_) {
            has_told_ = false;
            faded_ = -change_begins;
            old_factor_ = std::exchange(factor_, factor);
        }
        std::vector<double> peaks;
        for (int i = 0; i < static_cast<int>(seconds * kRate / block_); ++i) {
            std::vector<float> input(block_), output(block_);
            for (float& sample : input) sample = level * (random_() % 2 ? 1.0f : -1.0f);
            for (int k = 0; k < block_; ++k) {
                const double gain = std::lerp(last_gain_, output_gain, static_cast<double>(k) / block_);
                output[k] = static_cast<float>(NextFactor(factor) * gain * input[k] + ringing);
            }
            const double gain_before = std::exchange(last_gain_, output_gain);
            const float* in = input.data();
            float* out = output.data();
            constexpr int kPiece = 32;
            for (int end = kPiece; end <= block_; end += kPiece) {
                if (end > change_begins && !std::exchange(has_told_, !glides || end == block_)) {
                    ++sound_.response;
                    sound_.fade_length = glides ? 0 : kFade;
                }
                compensator_.NotePart(end, std::lerp(gain_before, output_gain, static_cast<double>(end) / block_),
                                      ReportSound());
            }
            compensator_.Process(*this, &in, &out, block_, share_);
            for (int k = 0; k < block_; k += kRun) {
                peaks.push_back(std::ranges::max(std::span(output).subspan(k, kRun)) / level);
            }
        }
        return peaks;
    }

    double NeededGain() const { return compensator_.NeededGain(); }
    void ListenAnew() { compensator_.ListenAnew(0.4); }
    void Set() {
        output_gain = NeededGain();
        compensator_.HandOver();
    }

    double output_gain = 1;
    double ringing = 0;          // what is still in the output of a silent input
    bool tells_changes = false;  // else the factor is a surprise
    bool glides = false;         // through the block in which it changes, instead of a fade
    int change_begins = 0;       // in that block

private:
    YGainCompensator NewCompensator(double sample_rate) const {
        YGainCompensator compensator({.channels = 1, .sample_rate = sample_rate, .longest_block = block_});
        compensator.ListenAnew(0.4);
        compensator.Start(1, true);
        return compensator;
    }
    double NextFactor(double factor) {
        const auto length = static_cast<float>(glides ? block_ : kFade);
        const float way = std::clamp(static_cast<float>(faded_++) / length, 0.0f, 1.0f);
        return glides ? old_factor_ * std::pow(factor / old_factor_, way)
                      : std::lerp(old_factor_, factor, YSmoothStep(way));
    }
    void Process(float**, float**, int32_t) override {}
    YSoundReport ReportSound() override {
        YSoundReport report = sound_;
        sound_.fade_length = 0;
        return report;
    }
    void GetPowers(double, std::span<const double>, std::span<double> powers) override {
        std::ranges::fill(powers, factor_ * factor_);
    }
    void Preview(float* const* channels, int32_t count, bool) override {
        for (int32_t i = 0; i < count; ++i) channels[0][i] *= static_cast<float>(factor_);
    }

    int block_;
    YSoundReport sound_;
    static constexpr int kFade = 512;
    int faded_ = kFade;
    bool has_told_ = true;
    double factor_ = 1, old_factor_ = 1, last_gain_ = 1;
    std::mt19937 random_;
    YGainCompensator compensator_;
    YShareFade share_;
};

// Makes high notes louder until it is flat.
class TrebleBoost : public YProcessedEffect {
public:
    TrebleBoost() {
        compensator_.ListenAnew(0.4);
        compensator_.Start(1, true);
        share_.Follow(1, 0, 1);
    }
    // The largest sample of the result
    float Play(double frequency, double seconds) {
        float largest = 0;
        for (int i = 0; i < static_cast<int>(seconds * kRate / kRun); ++i) {
            std::array<float, kRun> input, output;
            for (int k = 0; k < kRun; ++k) {
                input[k] = static_cast<float>(std::sin(2 * M_PI * frequency * (i * kRun + k) / kRate));
                output[k] = input[k] * static_cast<float>(FactorAt(frequency));
            }
            const float* in = input.data();
            float* out = output.data();
            compensator_.NotePart(kRun, 1, std::exchange(sound_, {.response = sound_.response}));
            compensator_.Process(*this, &in, &out, kRun, share_);
            largest = std::max(largest, std::ranges::max(output));
        }
        return largest;
    }
    void Flatten() {
        factor_ = 1;
        sound_ = {.response = 1, .fade_length = kRun};
    }

private:
    double FactorAt(double frequency) const { return frequency > 1000 ? factor_ : 1; }
    void Process(float**, float**, int32_t) override {}
    void GetPowers(double, std::span<const double> frequencies, std::span<double> powers) override {
        std::ranges::transform(frequencies, powers.begin(), [this](double f) { return std::pow(FactorAt(f), 2); });
    }

    double factor_ = 8;
    YSoundReport sound_;
    YGainCompensator compensator_{{.channels = 1, .longest_block = kRun}};
    YShareFade share_;
};

TEST(GainCompensator, WhatOldBandsHaveDoneToOldNotesIsForgotten) {
    TrebleBoost plugin;
    plugin.Play(100, 3);
    plugin.Play(5000, 0.02);
    plugin.Play(100, 0.2);
    plugin.Flatten();
    EXPECT_LT(plugin.Play(100, 1), 1.2);
}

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
    EXPECT_EQ(plugin.NeededGain(), 0);
    plugin.Play(4, 1);
    EXPECT_NEAR(plugin.NeededGain(), 0.25, 0.01);
}

TEST(GainCompensator, DryPercussionIsSoonAsLoudAsItCame) {  // hits of 50 ms, one a second
    Compensated plugin;
    const auto play_beat = [&] {
        const double peak = std::ranges::max(plugin.Play(0.25, 0.05));
        plugin.Play(0.25, 0.95, 0);
        return peak;
    };
    for (int beat = 0; beat < 3; ++beat) play_beat();
    EXPECT_NEAR(plugin.NeededGain(), 4, 0.1);
    EXPECT_NEAR(play_beat(), 1, 0.05);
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

TEST(GainCompensator, AGapInTheOutputMakesNothingLouder) {
    for (const int block : {64, 8192}) {
        Compensated plugin(block);
        plugin.Play(1, 3);
        plugin.Play(0, 0.4);
        EXPECT_LT(std::ranges::max(plugin.Play(1, 1)), 1.1) << block;
    }
}

TEST(GainCompensator, ANoteAfterANoisyPauseIsSoonAsLoudAsOthers) {
    for (const int block : {64, 2048}) {
        Compensated plugin(block);
        plugin.Play(1, 3, 1e-4f);
        EXPECT_LT(plugin.Play(8, 0.1)[8], 1.2) << block;
    }
}

TEST(GainCompensator, TheFirstBeatAfterARestartIsNoLouderThanOthers) {
    for (const double sample_rate : {44100, 96000}) {
        Compensated plugin;
        plugin.Play(8, 3);
        plugin.RestartAt(sample_rate);
        plugin.Play(1, 0.01, 1e-3f);
        EXPECT_LT(std::ranges::max(plugin.Play(8, 0.1)), 1.2) << sample_rate;
    }
}

TEST(GainCompensator, WhatIsNearlyCutAwaySoundsTheSameWhateverWasHeardBefore) {
    for (const double before : {1.0, 1e-5}) {
        Compensated plugin;
        plugin.Play(before, 3);
        EXPECT_NEAR(plugin.Play(1e-5, 3).back(), 1e-3, 1e-5) << before;
    }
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

TEST(GainCompensator, NobodyHearsAChangeOfTheResponseNorAPause) {
    for (const double pause : {0.0, 0.1, 3.0}) {
        for (const float noise : {0.0f, 1.5e-5f}) {  // the second is the dither of 16 bits
            for (const double before : {0.25, 1.0, 4.0}) {
                for (const double after : {0.25, 1.0, 4.0}) {
                    Compensated plugin;
                    plugin.tells_changes = true;
                    EXPECT_NEAR(plugin.Play(before, 3).back(), 1, 0.01);
                    plugin.Play(before, pause / 2, noise);
                    plugin.Play(after, pause / 2, noise);
                    const auto peaks = plugin.Play(after, 1);
                    const auto place = testing::Message() << before << " to " << after << " in " << pause << " s";
                    EXPECT_LT(std::ranges::max(peaks), 1.01) << place;
                    EXPECT_GT(std::ranges::min(peaks), 0.95) << place;
                }
            }
        }
    }
}

TEST(GainCompensator, NobodyHearsAFadeWithinALongBlock) {
    Compensated plugin(8192);
    plugin.tells_changes = true;
    plugin.change_begins = 4096;
    plugin.Play(1, 3);
    for (const double factor : {4.0, 0.25, 1.0}) {
        const auto [low, high] = std::ranges::minmax(plugin.Play(factor, 1));
        EXPECT_GT(low, 0.95) << factor;
        EXPECT_LT(high, 1.05) << factor;
    }
}

TEST(GainCompensator, NobodyHearsAnAutomatedBandInLongBlocks) {
    for (const int block : {1024, 8192}) {
        Compensated plugin(block);
        plugin.tells_changes = plugin.glides = true;
        plugin.Play(1, 3);
        for (const double factor : {4.0, 0.25, 1.0}) {
            const auto [low, high] = std::ranges::minmax(plugin.Play(factor, 1));
            EXPECT_GT(low, 0.6) << block << ", to " << factor;
            EXPECT_LT(high, 1.6) << block << ", to " << factor;
        }
    }
}

TEST(GainCompensator, NobodyHearsThatItListensAnew) {
    for (const double factor : {0.25, 4.0}) {
        Compensated plugin;
        plugin.Play(factor, 3);
        plugin.ListenAnew();
        const auto [low, high] = std::ranges::minmax(plugin.Play(factor, 1));
        EXPECT_NEAR(low, 1, 0.02) << factor;
        EXPECT_NEAR(high, 1, 0.02) << factor;
    }
}

// A block may be waiting for it.
TEST(GainCompensator, ListeningForLongerAllocatesNothing) {
    YGainCompensator compensator({.longest_window = 3});
    compensator.ListenAnew(0.4);
    const int before = allocations;
    compensator.ListenAnew(3);
    EXPECT_EQ(allocations, before);
}

TEST(GainCompensator, NobodyHearsSetHoweverOftenTheGainIsTurned) {
    Compensated plugin;
    plugin.Play(2, 3);
    for (const double turned : {10.0, 0.1, 15.0, 15.0, 0.07, 3.0, 0.07, 15.0}) {
        plugin.output_gain = turned;
        plugin.Play(2, 1);
        for (int clicks = 0; clicks < 2; ++clicks) {
            plugin.Set();
            EXPECT_NEAR(plugin.output_gain, 0.5, 0.01) << turned;
            const auto [low, high] = std::ranges::minmax(plugin.Play(2, 0.5));
            EXPECT_NEAR(low, 1, 0.02) << turned;
            EXPECT_NEAR(high, 1, 0.02) << turned;
        }
    }
}

}  // namespace
