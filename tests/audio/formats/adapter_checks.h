#pragma once

#include <gmock/gmock.h>

#include <future>

#include "support/host/host.h"
#include "support/plugins/test_plugin.h"

// What every format's adapter has to do in the same way.

// A host that exports faster than real time finds the settings locked, as when the user changes them meanwhile. Some
// hosts don't say that they export.
inline void ExpectNoHoleInAnExport(Host& host, TestPlugin& plugin) {
    host.Start(48000, 64);
    for (const bool host_says_so : {true, false}) {
        host.offline = host_says_so;
        host.Render({std::vector<float>(10 * 48000)});
        std::future<Audio> exported;
        {
            const YAudioPlugin::ConfigurationGuard loading(plugin);
            exported = std::async(std::launch::async, [&] { return host.Render({std::vector<float>(64, 0.5f)}); });
            EXPECT_EQ(exported.wait_for(std::chrono::milliseconds(100)), std::future_status::timeout);
        }
        EXPECT_THAT(exported.get()[0], testing::Each(0.5f)) << host_says_so;
    }
}

inline void ExpectSilenceWhenABlockFails(Host& host, TestPlugin& plugin) {
    host.Start(48000, 64);
    plugin.broken = true;
    float in[] = {0.25f}, left[] = {9}, right[] = {9};
    float* inputs[] = {in, in};
    float* outputs[] = {left, right};
    host.Process(inputs, outputs, 1);
    EXPECT_EQ(left[0], 0);
    EXPECT_EQ(right[0], 0);
}

inline void ExpectForeignStatesAreRefused(Host& host) {
    host.SetParameter(0, 0.75);
    const std::vector<uint8_t> state = host.Save();
    for (size_t size = 0; size < state.size(); ++size) EXPECT_FALSE(host.Load({state.data(), size})) << size;
    EXPECT_EQ(host.GetParameter(0), 0.75);
    host.SetParameter(0, 0.5);
    EXPECT_TRUE(host.Load(state));
    EXPECT_EQ(host.GetParameter(0), 0.75);
}
