#pragma once

#include <gmock/gmock.h>

#include <future>

#include "support/host/host.h"
#include "support/plugins/test_plugin.h"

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
