#include <gtest/gtest.h>

#include <cmath>
#include <thread>

#include "audio/formats/shell/create_plugin.h"
#include "base/core/module.h"
#include "recordings/noise.h"

// What a host does at the same time. The thread sanitizer sees what this test alone can't.

namespace {

constexpr int kBlock = 128;

std::unique_ptr<YAudioPlugin> MakeInstance() {
    auto plugin = CreatePluginObject();
    plugin->HostSetup().inputs = 2;
    plugin->HostSetup().longest_block = kBlock;
    plugin->InitProcessing();
    return plugin;
}

TEST(Threads, PlayChangeSaveAndCreateAtOnce) {
    const auto module = YGetModule();  // with the tick that instances leave work to
    const auto plugin = MakeInstance();
    std::atomic<bool> done = false;
    std::atomic<int> instances = 0, blocks = 0;
    std::thread audio([&] {
        const auto noise = PinkNoise(kBlock, 1);
        while (!done) {
            std::vector<float> left = noise, right = noise;
            float* channels[kYMaxChannels] = {left.data(), right.data()};
            const uint8_t note[] = {0x90, 60, 100};
            plugin->ProcessMIDIEvent(0, note);
            plugin->ProcessBlock(channels, channels, kBlock, true);
            for (const float sample : left) ASSERT_TRUE(std::isfinite(sample));
            ++blocks;
        }
    });
    std::thread others([&] {
        for (; !done; ++instances) MakeInstance();
    });
    std::vector<uint8_t> project;
    for (int i = 0; i < 30 || instances < 5 || blocks < 100; ++i) {
        for (int32_t k = 0; k < plugin->GetParameterCount(); ++k) {
            plugin->SetParameter(k, (i + k) % 11 / 10.0, false);
            plugin->GetParameterValueName(k);
        }
        plugin->SetBypass(i % 5 == 0);
        ASSERT_TRUE(plugin->StoreToChunk(project));
        ASSERT_TRUE(i % 3 != 0 || plugin->LoadFromChunk(project.data(), project.size()));
        plugin->GetTailLength();
    }
    done = true;
    audio.join();
    others.join();
}

}  // namespace
