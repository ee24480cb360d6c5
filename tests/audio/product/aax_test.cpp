/*
 * Runs the AAX and the VST 3 plug-in side by side in two hosts with the same settings. A project
 * changed in AAX goes to VST 3 and back, and must then save the same bytes, report the same
 * latency and render identical samples.
 */
#include <gtest/gtest.h>

#include "audio/formats/vst3/factory.h"
#include "recordings/noise.h"
#include "support/host/aax_host.h"
#include "support/host/vst3_host.h"

TEST(AAX, GivesTheSamplesAndTheProjectOfVST3) {
    Vst3::PluginFactory factory(kYProductName, kYProductCode, CreatePluginObject);
    VST3Host vst3(factory);
    AAXHost aax;
    for (Host* host : std::initializer_list<Host*>{&vst3, &aax}) {
        host->transport = Transport{};
        host->Start(48000, 1024);
    }
    ASSERT_EQ(aax.ParameterCount(), vst3.ParameterCount());
    const std::vector<uint8_t> neutral = vst3.Save();
    EXPECT_EQ(aax.Save(), neutral);

    for (int index = 0; index < aax.ParameterCount(); ++index) {
        const std::string name = aax.ParameterName(index);
        // Every parameter of the band leaves its neutral place; its switch has to be on for the
        // others to be heard.
        if (name.starts_with("Equalizer band 3")) aax.SetParameter(index, name.ends_with("Enable 3") ? 1 : 0.7);
    }
    const std::vector<uint8_t> project = aax.Save();
    ASSERT_NE(project, neutral);
    ASSERT_TRUE(vst3.Load(project));
    ASSERT_TRUE(aax.Load(vst3.Save()));
    EXPECT_EQ(aax.Save(), vst3.Save());

    aax.Idle();
    EXPECT_EQ(aax.Latency(), vst3.Latency());
    // The last sample lies 20000 beyond the delay, so it carries filtered sound.
    const int32_t length = aax.Latency() + 20000;
    const Audio input = {PinkNoise(length, 1), PinkNoise(length, 2)};
    const Audio shaped = aax.Render(input, {512, 37});
    EXPECT_TRUE(shaped == vst3.Render(input, {512, 37}));
    ASSERT_TRUE(aax.Load(neutral));
    // Shows that the project is audible. Otherwise the equal renderings above could both be the
    // plain input.
    EXPECT_GT(std::fabs(aax.Render(input)[0].back() - shaped[0].back()), 1e-4);
}
