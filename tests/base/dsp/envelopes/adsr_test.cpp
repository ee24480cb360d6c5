#include "base/dsp/envelopes/adsr.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "support/allocations.h"

namespace {

using Voice = YADSR::Voice;

// The level after so many samples.
double LevelAfter(const YADSR& adsr, Voice& voice, int samples) {
    for (int i = 0; i < samples; ++i) adsr.Step(voice, 1);
    Voice ahead = voice;
    return adsr.Step(ahead, 1);
}

class ADSR : public testing::Test {
protected:
    ADSR() { adsr.StartVoice(voice, 0); }

    void Change(YADSR::Setting setting, double value) {
        adsr.settings[setting] = value;
        adsr.UpdateEnvelope();
    }

    YADSR adsr;
    Voice voice;
};

TEST_F(ADSR, TheCurveHasACornerForEachStage) {
    struct Corner {
        double x, y;
    };
    const auto expect = [&](const std::vector<Corner>& corners) {
        const auto& points = adsr.Curve().points;
        ASSERT_EQ(points.size(), corners.size());
        for (size_t i = 0; i < corners.size(); ++i) {
            EXPECT_NEAR(points[i].x, corners[i].x, 1e-9) << i;
            EXPECT_EQ(points[i].y, corners[i].y) << i;
        }
    };
    expect({{0, 0}, {441, 1}, {882, 0.5}, {3087, 0.5}, {5292, 0}});
    Change(YADSR::kSustain, 0);
    expect({{0, 0}, {441, 1}, {882, 0}, {3087, 0}, {3087, 0.5}, {5292, 0}});
    Change(YADSR::kSustain, 1);
    expect({{0, 0}, {441, 1}, {3087, 1}, {5292, 0}});
    Change(YADSR::kHoldLevel, 0.8);
    Change(YADSR::kHold, 0.1);
    Change(YADSR::kDelay, 0.1);
    expect({{0, 0}, {4410, 0}, {4851, 1}, {9261, 0.8}, {9702, 1}, {11907, 1}, {14112, 0}});
}

TEST_F(ADSR, ANotePlaysItsStages) {
    EXPECT_NEAR(LevelAfter(adsr, voice, 220), 220 / 441.0, 1e-9);
    EXPECT_NEAR(LevelAfter(adsr, voice, 441), 1 - 0.5 * 220 / 441, 1e-9);
    EXPECT_EQ(LevelAfter(adsr, voice, 100'000), 0.5);
    adsr.StopVoice(voice);
    EXPECT_NEAR(LevelAfter(adsr, voice, 1 + 1102), 0.25, 1e-3);
    EXPECT_EQ(LevelAfter(adsr, voice, 1103), 0);
}

TEST_F(ADSR, TheReleaseBeginsAtTheLevelReached) {
    for (const double sustain : {0.6, 0.0}) {
        Change(YADSR::kSustain, sustain);
        voice = {};
        adsr.StartVoice(voice, 0);
        EXPECT_NEAR(LevelAfter(adsr, voice, 132), 0.3, 1e-3);
        adsr.StopVoice(voice);
        EXPECT_NEAR(LevelAfter(adsr, voice, 1), 0.3, 1e-3);
        EXPECT_NEAR(LevelAfter(adsr, voice, 1102), 0.15, 1e-3);
    }
}

TEST_F(ADSR, AStoppedNoteMayPlayToTheEndOfItsSustainStage) {
    adsr.immediate_release = false;
    LevelAfter(adsr, voice, 100);
    adsr.StopVoice(voice);
    EXPECT_EQ(LevelAfter(adsr, voice, 2900), 0.5);
    EXPECT_LT(LevelAfter(adsr, voice, 100), 0.5);
}

TEST_F(ADSR, ANoteStartedAgainGoesOnFromItsLevel) {
    for (const double shape : {0.0, 0.7, -0.7}) {
        Change(YADSR::kAttackShape, shape);
        for (const bool stopped : {false, true}) {
            voice = {};
            adsr.StartVoice(voice, 0);
            double level = LevelAfter(adsr, voice, 600);
            if (stopped) {
                adsr.StopVoice(voice);
                level = LevelAfter(adsr, voice, 700);
            }
            adsr.StartVoice(voice, 0);
            EXPECT_NEAR(LevelAfter(adsr, voice, 0), level, 1e-4) << shape << stopped;
            EXPECT_GT(LevelAfter(adsr, voice, 20), level) << shape << stopped;
        }
    }
    LevelAfter(adsr, voice, 1000);
    adsr.StopVoice(voice);
    LevelAfter(adsr, voice, 10'000);
    adsr.StartVoice(voice, 100);  // that one was over
    EXPECT_EQ(LevelAfter(adsr, voice, 100), 0);
    EXPECT_GT(LevelAfter(adsr, voice, 1), 0);
}

TEST_F(ADSR, TheTremoloLowersTheSustainedLevel) {
    Change(YADSR::kTremolo, 0.2);
    LevelAfter(adsr, voice, 882);
    for (const int time : {0, 1000, 3000}) {
        Voice later = voice;
        EXPECT_NEAR(LevelAfter(adsr, later, time), 0.5 - 0.2 * std::sin(2 * std::numbers::pi * 6 * time / 44100), 1e-9);
    }
}

TEST_F(ADSR, DrawnPartsJoinAtTheSameLevel) {
    adsr.custom_shape = true;
    adsr.UpdateEnvelope();
    voice = {};
    adsr.StartVoice(voice, 0);
    EXPECT_NEAR(LevelAfter(adsr, voice, 220), 1, 0.01);
    EXPECT_NEAR(LevelAfter(adsr, voice, 10'000), 0.5, 1e-9);
    adsr.StopVoice(voice);
    EXPECT_NEAR(LevelAfter(adsr, voice, 1 + 1102), 0.25, 1e-3);
}

TEST_F(ADSR, ComesBackFromTheProject) {
    for (const bool custom : {false, true}) {
        adsr.custom_shape = custom;
        adsr.immediate_release = false;
        adsr.settings[YADSR::kAttack] = 0.2;
        adsr.settings[YADSR::kTremoloRate] = 1;
        if (!custom) adsr.settings[YADSR::kSmoothing] = 0.3;
        adsr.attack_envelope.points[1].y = 0.9;
        adsr.current_preset.id = "Pads~Slow";
        adsr.UpdateEnvelope();
        YXMLItem item("envelope");
        adsr.Store({true, &item});
        adsr.Store({true, &item});  // over the last time's

        YADSR loaded;
        loaded.Store({false, &item});
        EXPECT_FALSE(loaded.immediate_release);
        EXPECT_EQ(loaded.settings[YADSR::kTremoloRate], 1);
        EXPECT_EQ(loaded.current_preset.name, YString("Slow"));
        ASSERT_EQ(loaded.Curve().points.size(), adsr.Curve().points.size());
        for (double x = 0; x < 20'000; x += 500) EXPECT_EQ(loaded.Curve().GetValueAt(x), adsr.Curve().GetValueAt(x));
    }
}

TEST_F(ADSR, WhatAProjectLacksStaysAndWhatItExaggeratesIsLimited) {
    YXMLItem item("envelope");
    item.SetAttribute("Decay", "1e300");
    item.SetAttribute("Sustain", "-4");
    Change(YADSR::kAttack, 0.2);
    Change(YADSR::kHoldLevel, 0.2);
    adsr.Store({false, &item});
    EXPECT_EQ(adsr.settings[YADSR::kAttack], 0.2);
    EXPECT_EQ(adsr.settings[YADSR::kHoldLevel], 1);
    EXPECT_EQ(adsr.settings[YADSR::kDecay], 10);
    EXPECT_EQ(adsr.settings[YADSR::kSustain], 0);
}

// Notes begin and automation turns the settings on the audio thread.
TEST_F(ADSR, AllocatesNothingWhileItPlays) {
    allocations = 0;
    for (const bool custom : {false, true}) {
        adsr.custom_shape = custom;
        for (int note = 0; note < 5; ++note) {
            adsr.settings[YADSR::kDelay] = adsr.settings[YADSR::kSmoothing] = 0.1 * note;
            adsr.UpdateEnvelope();
            adsr.StartVoice(voice, 0);
            LevelAfter(adsr, voice, 1000);
            adsr.UpdateEnvelope();
        }
    }
    EXPECT_EQ(allocations, 0);
}

}  // namespace
