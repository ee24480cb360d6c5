#include <gtest/gtest.h>

#include "audio/product/veltrim_effect.h"

namespace {

TEST(OutputGain, StartsWhereTheProjectHasItAndGlidesFromThereOn) {
    YAudioEffectPluginHost host(VeltrimAudioEffectPluginInterface);
    auto& parameters = host.Effect().Info().descriptions;
    parameters[kGain].value = -20;
    const double rate = 44100;
    host.Send(YOperation::Prepare, 1, &rate);

    if (host.Effect().GetLatency() > 0) GTEST_SKIP() << "The first block of this edition is silent.";

    constexpr int32_t count = 100;
    const auto process = [&] {
        std::vector<float> input(count, 1.0f), output(count);
        float *inputs[] = {input.data()}, *outputs[] = {output.data()};
        host.Send(YOperation::ProcessBlock, nullptr, inputs, outputs, count);
        return output;
    };
    const auto first = process();
    EXPECT_NEAR(first.front(), 0.1, 1e-6);
    EXPECT_NEAR(first.back(), 0.1, 1e-6);
    parameters[kGain].value = 0;
    const auto gliding = process();
    EXPECT_NEAR(gliding.front(), 0.1, 0.01);
    EXPECT_NEAR(gliding.back(), 1, 0.01);
}

}  // namespace
