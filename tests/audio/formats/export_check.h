#pragma once

#include <gmock/gmock.h>

#include <future>

#include "support/host/host.h"
#include "support/plugins/test_plugin.h"

// A host that exports faster than real time finds the settings locked, as when the user saves meanwhile.
inline void ExpectNoHoleInAnExport(Host& host, TestPlugin& plugin) {
    host.Start(48000, 64);
    host.offline = true;
    std::future<Audio> exported;
    {
        const YAudioPlugin::ConfigurationGuard loading(plugin);
        exported = std::async(std::launch::async, [&] { return host.Render({std::vector<float>(64, 0.5f)}); });
        EXPECT_EQ(exported.wait_for(std::chrono::milliseconds(100)), std::future_status::timeout);
    }
    EXPECT_THAT(exported.get()[0], testing::Each(0.5f));
}
