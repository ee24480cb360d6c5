#include <gtest/gtest.h>

#include "audio/adapter/gain_effect.h"
#include "base/streams/temporary_folder.h"

// What a new instance takes from the user's configuration files.

namespace {

class NewInstance : public testing::Test {
protected:
    ~NewInstance() override { GainEffect::latency = 0; }

    TemporaryFolder home_;
    EnvironmentSetting user_{"XDG_DATA_HOME", home_.path};
};

TEST_F(NewInstance, StartsWithTheUsersDefaultSettings) {
    GainPlugin plugin;
    EXPECT_FALSE(plugin.LoadDefaultSettings());
    plugin.SetParameter(0, 0.25, false);
    plugin.SetBypass(true);
    ASSERT_TRUE(plugin.SetDefaultSettingsToCurrent());

    GainPlugin next;
    EXPECT_DOUBLE_EQ(next.GetParameter(0), 0.25);
    EXPECT_TRUE(next.IsBypassed());

    std::filesystem::remove_all(home_.path / "Korvane");
    home_.Store("Korvane");  // a file where the folder should be
    EXPECT_FALSE(next.SetDefaultSettingsToCurrent());
}

TEST_F(NewInstance, HasEightChannelsWhenSurroundIsOn) {
    EXPECT_EQ(GainPlugin().Description().output_names.Join(", ").UTF8(), "Out L, Out R");
    YPluginConfiguration().SetSurround(true);
    GainPlugin plugin;
    EXPECT_EQ(plugin.Description().channels_per_group, 8);
    EXPECT_EQ(plugin.Description().input_names.Join(", ").UTF8(), "In 0, In 1, In 2, In 3, In 4, In 5, In 6, In 7");

    plugin.HostSetup().inputs = 8;
    plugin.settings_.channel_mode = YChannelMode::Surround;
    plugin.settings_.surround_enabled[0] = plugin.settings_.surround_enabled[5] = false;
    plugin.SetParameter(0, 0.5, false);
    for (const int tracks : {8, 2}) {
        plugin.HostSetup().forced_channels = tracks;
        plugin.InitProcessing();
        std::vector<float> samples(8 * 64, 0.5f);
        float* channels[kYMaxChannels] = {};
        for (int i = 0; i < 8; ++i) channels[i] = &samples[static_cast<size_t>(i) * 64];
        plugin.ProcessBlock(channels, channels, 64, true);
        for (int i = 0; i < 8 * 64; ++i) {
            const int channel = i / 64;
            ASSERT_FLOAT_EQ(samples[i], channel >= tracks ? 0 : channel == 0 || channel == 5 ? 0.5f : 0.25f) << channel;
        }
    }
}

// A 5.1 track, of which the first two channels are processed. The others are as late as these, and go on while the user
// tries one mode after the other.
TEST_F(NewInstance, LeavesNoSurroundChannelSilentInAStereoMode) {
    YPluginConfiguration().SetSurround(true);
    GainEffect::latency = 100;
    const struct {
        const char* name;
        int upsampling;
        bool bypass, difference;
        float passing;  // of their level
    } cases[] = {{"usual", 1, false, false, 1},
                 {"upsampling", 4, false, false, 1},
                 {"bypass", 1, true, false, 1},
                 {"difference", 1, false, true, 0},
                 {"difference in bypass", 1, true, true, 1}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        GainPlugin plugin;
        plugin.HostSetup().inputs = plugin.HostSetup().forced_channels = 6;
        plugin.SetBypass(c.bypass);
        plugin.settings_.upsampling = c.upsampling;
        plugin.settings_.difference_output = c.difference;

        std::array<std::vector<float>, 6> tracks;
        for (size_t track = 0; track < tracks.size(); ++track) {
            const double frequency = 0.1 + 0.01 * static_cast<double>(track);
            for (int i = 0; i < 4096; ++i) tracks[track].push_back(static_cast<float>(std::sin(frequency * i)));
        }
        const auto inputs = tracks;
        for (int block = 0; block < 8; ++block) {
            const auto mode = static_cast<YChannelMode>(block);
            plugin.ChangeProcessing([=](YProcessingSettings& settings) { settings.channel_mode = mode; });
            float* channels[kYMaxChannels] = {};
            for (size_t track = 0; track < tracks.size(); ++track) channels[track] = &tracks[track][block * 512];
            plugin.ProcessBlock(channels, channels, 512, true);
        }
        const int latency = plugin.ReportedLatency();
        for (size_t track = 2; track < tracks.size(); ++track) {
            for (int i = latency; i < 4096; ++i) {
                ASSERT_NEAR(tracks[track][i], c.passing * inputs[track][i - latency], 1e-6) << track << ", " << i;
            }
        }
    }
}

}  // namespace
