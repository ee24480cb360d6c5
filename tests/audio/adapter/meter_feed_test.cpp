/*
 * Checks the peaks that a plug-in's meter feed passes to two level sources, one at the input and
 * one at the output. The fixture halves the signal and delays it by 3000 samples, so the level
 * tells the two taps apart and the time shows whether they are aligned.
 */
#include <gtest/gtest.h>

#include "audio/adapter/gain_effect.h"
#include "base/dsp/meters/level_source.h"
#include "support/allocations.h"

namespace {

class MeterFeed : public testing::Test {
protected:
    static constexpr int32_t kLatency = 3000;

    MeterFeed() {
        // Must precede the construction of the plug-in, which is why that is an optional:
        // preparing sizes the delay lines by this.
        GainEffect::latency = kLatency;
        plugin.emplace();
        plugin->SetParameter(0, 0.5, false);
        plugin->MeterFeed().open = true;
        Connect(YMeterFeed::kInputPeak, input);
        Connect(YMeterFeed::kOutputPeak, output);
    }
    ~MeterFeed() override { GainEffect::latency = 0; }

    void Connect(YMeterFeed::Signal signal, YMeters::YSource& source) {
        source.Initialize(2, 48000, 1024);
        plugin->MeterFeed().Tap(signal).Connect(&source);
        plugin->MeterFeed().Tap(signal).live = true;
    }
    void PlayImpulse(int32_t length) {
        std::vector<float> samples(static_cast<size_t>(length));
        samples[0] = 0.5f;
        plugin->Play(samples, 2500);
    }

    // Declared before the plug-in, so that they outlive the feed that is connected to them.
    YMeters::YLevelSource input{YMeters::kPeak}, output{YMeters::kPeak};
    std::optional<GainPlugin> plugin;
};

TEST_F(MeterFeed, InAndOutShowAnImpulseAtTheSameSample) {
    // The impulse leaves at sample 3000, one past this run. The next single sample brings it out,
    // as 0.5 * 0.5 = 0.25.
    PlayImpulse(kLatency);
    EXPECT_LT(input.GetMaximum() + output.GetMaximum(), 1e-6);
    plugin->Play({0}, 1);
    EXPECT_NEAR(input.GetMaximum(), 0.5, 1e-6);
    EXPECT_NEAR(output.GetMaximum(), 0.25, 1e-6);
}

TEST_F(MeterFeed, InBypassOutShowsWhatIsHeard) {
    plugin->SetBypass(true);
    PlayImpulse(kLatency + 1);
    EXPECT_NEAR(output.GetMaximum(), 0.5, 1e-6);
}

TEST_F(MeterFeed, AClosedEditorsMetersHearNothingNeitherThenNorLater) {
    // The impulse is still in the delay when the editor closes, and its time passes during the
    // closed 6000 samples.
    PlayImpulse(10);
    plugin->MeterFeed().open = false;
    plugin->Play(std::vector<float>(2 * kLatency), 512);
    plugin->MeterFeed().open = true;
    plugin->Play(std::vector<float>(2 * kLatency), 512);
    EXPECT_LT(input.GetMaximum() + output.GetMaximum(), 1e-6);
}

TEST_F(MeterFeed, AllocatesNothing) {
    std::vector<float> left(1024, 0.1f), right = left;
    float* channels[kYMaxChannels] = {left.data(), right.data()};
    const int before = allocations;
    plugin->ProcessBlock(channels, channels, 1024, true);
    EXPECT_EQ(allocations, before);
}

}  // namespace
