#include <gtest/gtest.h>

#include <atomic>
#include <set>
#include <thread>

#include "host/host.h"

// What every plug-in library must stand, in whichever format: loaded by its file, known only through its host.
class LoadedPlugin : public testing::TestWithParam<std::string> {
protected:
    static Audio Noise(int channels, int length) {
        uint32_t state = 1;
        Audio audio(static_cast<size_t>(channels), std::vector<float>(static_cast<size_t>(length)));
        for (auto& channel : audio) {
            for (float& sample : channel) {
                state = state * 1664525 + 1013904223;
                sample = static_cast<float>(static_cast<int32_t>(state)) * 0x1p-32f;
            }
        }
        return audio;
    }
};

TEST_P(LoadedPlugin, SoundsTheSameInBlocksOfAnySize) {
    const Audio input = Noise(2, 20000);
    Audio expected;
    for (const std::vector<int>& blocks : {std::vector{512}, {1}, {64, 1, 4097, 33}, {20000}}) {
        const auto plugin = LoadPlugin(GetParam());
        plugin->Start(48000, 512);
        const Audio output = plugin->Render(input, blocks);
        if (expected.empty()) expected = output;
        ASSERT_EQ(output.size(), expected.size());
        for (size_t channel = 0; channel < output.size(); ++channel) {
            for (size_t i = 0; i < output[channel].size(); ++i) {
                ASSERT_NEAR(output[channel][i], expected[channel][i], 1e-6) << channel << ", " << i << ", " << blocks[0];
            }
        }
    }
}

TEST_P(LoadedPlugin, RestoresAProjectInAnotherInstance) {
    const auto first = LoadPlugin(GetParam());
    for (int i = 0; i < first->ParameterCount(); ++i) first->SetParameter(i, (i % 7 + 1) / 8.0);
    const auto second = LoadPlugin(GetParam());
    ASSERT_TRUE(second->Load(first->Save()));
    for (int i = 0; i < first->ParameterCount(); ++i) {
        EXPECT_NEAR(second->GetParameter(i), first->GetParameter(i), 1e-6) << first->ParameterName(i);
    }
    const Audio input = Noise(2, 5000);
    first->Start(44100, 512);
    second->Start(44100, 512);
    EXPECT_EQ(first->Render(input), second->Render(input));
}

TEST_P(LoadedPlugin, RunsWhileOthersWorkOnIt) {
    const auto plugin = LoadPlugin(GetParam());
    plugin->Start(48000, 64);
    std::atomic<bool> done = false;
    std::atomic<int> instances = 0;
    std::thread audio([&] {
        const Audio input = Noise(2, 64);
        plugin->transport = Transport{.playing = true};
        while (!done) {
            plugin->midi_in = {{0, {0x90, 60, 100}}, {30, {0x80, 60, 0}}};
            plugin->Render(input, {64});
        }
    });
    std::thread others([&] {
        while (!done) {
            const auto first = LoadPlugin(GetParam());
            const auto second = LoadPlugin(GetParam());
            first->Start(44100, 512);
            instances += 2;
        }
    });
    for (int i = 0; i < 200 || instances < 40; ++i) {
        for (int parameter = 0; parameter < plugin->ParameterCount(); ++parameter) {
            plugin->SetParameter(parameter, i % 10 / 10.0);
            plugin->ParameterText(parameter);
        }
        EXPECT_TRUE(plugin->Load(plugin->Save()));
    }
    done = true;
    audio.join();
    others.join();
}

// Whatever else a library exports, two of them in one host share.
TEST(PluginLibrary, ExportsItsEntryPointsAlone) {
    const std::set<std::string> allowed = {"VSTPluginMain", "main",     "GetPluginFactory",
                                           "ModuleEntry",   "ModuleExit", "InitDll",
                                           "ExitDll",       "VeltrimAudioEffectPluginInterface", "YLibraryDLLInitialize"};
    const std::unique_ptr<FILE, int (*)(FILE*)> names(
        popen("nm -D --defined-only --format=just-symbols '" TEST_PLUGIN "'", "r"), pclose);
    int count = 0;
    for (char name[512]; fscanf(names.get(), "%511s", name) == 1; ++count) EXPECT_TRUE(allowed.contains(name)) << name;
    EXPECT_GE(count, 2);
}

INSTANTIATE_TEST_SUITE_P(VST2, LoadedPlugin, testing::Values(TEST_PLUGIN));
INSTANTIATE_TEST_SUITE_P(VST3, LoadedPlugin, testing::Values(TEST_PLUGIN_BUNDLE));
