/*
 * Morphs a plug-in between its four preset slots, which lie at the corners of a square, and checks
 * both the parameter values and the sound. A test wires multiparameters to targets with Drive,
 * lets FillCorners give each slot its settings, and builds the YPresetMorph after that. Play runs
 * blocks of silence through the plug-in so that glides can settle, and gathers the peak of "A" in
 * `loudest`, which a test resets before the stretch it judges.
 */
#include "audio/formats/shell/preset_morph.h"

#include <gmock/gmock.h>

#include "audio/formats/shell/korvane_plugin.h"
#include "audio/modulation/modulation.h"
#include "support/plugins/probe_effect.h"

namespace {

using Place = YPresetMorph::Place;

// Around the probe, which plays the values of its parameters "A" and "B".
class PresetMorph : public testing::Test {
protected:
    static constexpr int32_t kA = 0, kB = 1;

    PresetMorph() { plugin.InitProcessing(); }

    YMultiParameter& Multi(int32_t index) { return plugin.Modulation().MultiParameters()[index]; }
    // The plug-in parameter that holds the multiparameter's value. Set() turns it, and Drive()
    // takes it as a target where one multiparameter drives another.
    int32_t ValueOf(int32_t multi) { return Multi(multi).ValueInfo.parameter->FirstIndex(); }
    void Set(int32_t parameter, double value) { plugin.SetParameter(parameter, value, false); }
    void Drive(int32_t multi, int32_t parameter, YTargetRange range = {.Value = 0, .MaxValue = 1}) {
        Multi(multi).targets.Rebind(0, parameter);
        Multi(multi).targets.Edit(0, [&](YMultiParameterTarget& target) {
            // Replaces only the range part of the target; its other settings stay as they were.
            static_cast<YTargetRange&>(target) = range;
            target.ParameterEnabled = true;
        });
    }
    void SetMode(int32_t multi, YMultiParameterMode mode) {
        YMultiParameterOptions options = Multi(multi).GetOptions();
        options.Mode = mode;
        Multi(multi).SetOptions(options);
    }
    // `fill` changes the settings of now for each of the slots A to D. Then A is the current one.
    void FillCorners(const std::function<void(int32_t slot)>& fill) {
        for (int32_t slot = 0; slot < YPresetMorph::kCorners; ++slot) {
            // Slot 0 is filled as it stands. For the others the slot is made current first, so
            // that what `fill` changes lands there.
            if (slot > 0) {
                plugin.BeginTrial();
                plugin.KeepTrialIn(slot);
            }
            fill(slot);
        }
        plugin.SelectSlot(0);
    }
    std::vector<double> Values() {
        std::vector<double> values;
        for (int32_t i = 0; i < plugin.GetTotalParameterCount(); ++i) values.push_back(plugin.GetParameter(i));
        return values;
    }
    // The last sample of both channels, and in `loudest` the highest of "A".
    std::array<float, 2> Play(int32_t samples) {
        std::array<float, 2> last{};
        for (int32_t i = 0; i < samples; i += 480) {
            std::array<float, 480> silence{}, a, b;
            float* inputs[kYMaxChannels] = {silence.data(), silence.data()};
            float* outputs[kYMaxChannels] = {a.data(), b.data()};
            plugin.ProcessBlock(inputs, outputs, 480, true);
            loudest = std::max(loudest, std::ranges::max(a));
            last = {a.back(), b.back()};
        }
        return last;
    }

    float loudest = 0;
    YKorvaneAudioEffectPlugin plugin{ProbeEffect::Interface, "Probe"};
};

TEST_F(PresetMorph, IsNeverLouderThanTheLoudestCornerWhereAMultiparametersTargetWasTurnedDownByHand) {
    Drive(0, kA);
    FillCorners([&](int32_t slot) {
        Set(ValueOf(0), slot == 0 ? 0.75 : 0);
        Play(48000);
        // Turned by hand once the glide has settled: A is 0.125 in each slot, though the
        // multiparameter was set to 0.75 in slot 0 and to 0 in the others. If A followed it during
        // the morph, more than 0.125 would be heard.
        Set(kA, 0.125);
    });
    YPresetMorph morph(plugin);
    for (const Place place : {Place{0.1, 0}, {0.5, 0.5}, {1, 0}, {0, 1}}) {
        morph.MoveTo(place);
        loudest = 0;
        Play(48000);
        EXPECT_FLOAT_EQ(loudest, 0.125f) << place.x << ", " << place.y;
    }
}

// Some of them drive others, which come before or after them in the list.
TEST_F(PresetMorph, IsAtEachCornerAsThatSlotWithWhateverMultiparameters) {
    using enum YMultiParameterMode;
    Drive(0, kA);
    Drive(1, ValueOf(0));
    Drive(2, ValueOf(3));
    Drive(3, kB);
    SetMode(1, Switch);
    SetMode(3, Banks);
    FillCorners([&](int32_t slot) {
        for (int32_t multi = 0; multi < 4; ++multi) Set(ValueOf(multi), ((slot + multi) % 4) / 3.0);
        Play(2 * 48000);
        // Comes after the glides, which would otherwise overwrite it. Slot 1 gets 0.2 for A and
        // 0.6 for B, whatever its multiparameters lead to.
        Set(kA, 0.2 * slot);
        Set(kB, 0.8 - 0.2 * slot);
    });
    std::vector<std::vector<double>> slots;
    for (int32_t slot = 0; slot < 4; ++slot) {
        plugin.SelectSlot(slot);
        slots.push_back(Values());
    }
    YPresetMorph morph(plugin);
    for (const int32_t slot : {0, 3, 1, 2, 0}) {
        morph.MoveTo({0.4, 0.7});
        Play(960);
        morph.MoveTo(YPresetMorph::CornerOf(slot));
        // Compared before a block is played, so the slot's values have to be there at once and not
        // only after a glide.
        EXPECT_THAT(Values(), testing::Pointwise(testing::DoubleNear(1e-5), slots[slot])) << slot;
        Play(48000);
        EXPECT_THAT(Values(), testing::Pointwise(testing::DoubleNear(1e-5), slots[slot])) << slot << ", later";
    }
}

TEST_F(PresetMorph, FiresNoTrigger) {
    Drive(0, kA);
    FillCorners([&](int32_t slot) {
        SetMode(0, slot == 0 ? YMultiParameterMode::Trigger : YMultiParameterMode::Normal);
        if (slot > 0) Set(ValueOf(0), 1);
        Play(48000);
        Set(kA, 0.25);
    });
    Multi(0).ToggleSwitch();  // one that is on its way
    Play(480);
    YPresetMorph morph(plugin);
    loudest = 0;
    morph.MoveTo({1, 1});
    Play(2 * 48000);
    // A is 0.25 in each slot, so a higher peak would mean that the trigger or the multiparameter's
    // 1 had reached it.
    EXPECT_EQ(loudest, 0.25);
}

TEST_F(PresetMorph, HoldsWhileTheHostAutomatesOneMultiparameterAndAnotherGlides) {
    Drive(0, kB, {.Value = 0.25, .MaxValue = 0.75});
    Drive(1, kA);
    Set(Multi(1).SpeedInfo.parameter->FirstIndex(), 0.5);
    FillCorners([&](int32_t slot) {
        Set(ValueOf(0), slot / 3.0);
        Set(ValueOf(1), 0);
        Play(5 * 48000);
        Set(kA, 0.05 * slot);
    });
    Set(ValueOf(1), 0.125);
    Play(480);
    const std::vector<double> before = Values();
    {
        YPresetMorph morph(plugin);
        for (int32_t step = 0; step < 200; ++step) {
            // Both axes run from about -0.2 to 1.2, so places outside the square occur too. They
            // must not carry A or B beyond their bounds either.
            const Place place{0.5 + 0.7 * std::sin(step), 0.5 + 0.7 * std::cos(step)};
            if (step == 1) loudest = 0;
            morph.MoveTo(place);
            plugin.SetParameterIfChanged(ValueOf(0), step % 10 / 9.0, false);
            const auto [a, b] = Play(960);
            EXPECT_GE(b, 0.25);
            EXPECT_LE(b, 0.75);
        }
        morph.MoveTo(YPresetMorph::CornerOf(0));
        EXPECT_EQ(plugin.GetParameter(kA), 0.125) << "where the slot's own glide leads";
    }
    // The highest A of a corner is 0.05 * 3 = 0.15, in slot 3; the glide's goal of 0.125 lies
    // below it.
    EXPECT_LE(loudest, 0.15f);
    // The morph is destroyed by now. What it changed was a trial, so cancelling brings back the
    // values from before.
    plugin.CancelTrial();
    EXPECT_THAT(Values(), testing::Pointwise(testing::DoubleNear(1e-9), before));
    EXPECT_NEAR(Play(5 * 48000)[0], 0.125, 1e-6) << "the glide goes on";
}

}  // namespace
