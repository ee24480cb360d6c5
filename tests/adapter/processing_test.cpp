#include <gtest/gtest.h>

#include <cmath>
#include <thread>
#include <vector>

#include "adapter/gain_effect.h"
#include "libraries/allocations.h"

// A whole plug-in around a small effect, driven as a host does.

namespace {

std::vector<float> Sine(int count, double level = 0.5) {
    std::vector<float> samples(static_cast<size_t>(count));
    for (int i = 0; i < count; ++i) samples[i] = static_cast<float>(level * std::sin(0.05 * i));
    return samples;
}

class Processing : public testing::Test {
protected:
    ~Processing() override { GainEffect::latency = 0; }
};

TEST_F(Processing, GivesTheSameStreamForAnyBlockSize) {
    GainEffect::latency = 100;
    const auto input = Sine(10000);
    for (const int block : {1, 64, 1000, 4097}) {
        GainPlugin plugin;
        plugin.SetParameter(0, 0.5, false);
        EXPECT_EQ(plugin.ReportedLatency(), 100);
        const auto output = plugin.Play(input, block);
        for (int i = 0; i < 10000; ++i) ASSERT_NEAR(output[i], i < 100 ? 0 : 0.5f * input[i - 100], 1e-6) << block;
    }
}

TEST_F(Processing, IsSilentAtOnceWhileTheSettingsChange) {
    GainPlugin plugin;
    const auto input = Sine(64);
    std::thread([&] {
        plugin.StateLock().Lock(-1);
    }).join();  // the lock stays with a thread that is gone
    const auto output = plugin.Play(input, 64);
    for (const float sample : output) ASSERT_EQ(sample, 0);
    EXPECT_TRUE(plugin.Gain().seen.empty());
}

TEST_F(Processing, AddsToTheOutputsWhenTheHostAsksForIt) {
    GainPlugin plugin;
    const auto input = Sine(256);
    const auto output = plugin.Play(input, 64, false);
    for (int i = 0; i < 256; ++i) ASSERT_NEAR(output[i], 0.25f + input[i], 1e-6);
}

TEST_F(Processing, MovesAParameterInAStraightLineThroughALongBlock) {
    GainPlugin plugin;
    plugin.SetParameter(0, 0.2, false);
    plugin.Play(Sine(1024), 1024);
    plugin.Gain().seen.clear();
    plugin.SetParameter(0, 0.6, false);
    plugin.Play(Sine(1024), 1024);
    const auto& seen = plugin.Gain().seen;
    ASSERT_EQ(seen.size(), 32u);
    EXPECT_NEAR(seen[0], 0.2, 1e-6);
    EXPECT_NEAR(seen[16], 0.4, 1e-6);
    EXPECT_NEAR(seen[31], 0.6 - 0.4 / 32, 1e-6);
    EXPECT_NEAR(plugin.GetParameter(0), 0.6, 1e-9);
    plugin.Play(Sine(1024), 1024);
    EXPECT_NEAR(plugin.Gain().seen.back(), 0.6, 1e-6);
}

TEST_F(Processing, BypassDelaysTheInputAndStaysInStepWithTheEffect) {
    GainEffect::latency = 500;
    GainPlugin plugin;
    plugin.SetParameter(0, 0.5, false);
    const auto input = Sine(3000);
    auto played = input;
    for (int i = 0; i < 3000; i += 100) {
        plugin.SetBypass(i >= 1000 && i < 2000);
        std::vector<float> block(input.begin() + i, input.begin() + i + 100);
        block = plugin.Play(block, 100);
        std::copy(block.begin(), block.end(), played.begin() + i);
    }
    for (int i = 500; i < 3000; ++i) {
        ASSERT_NEAR(played[i], (i >= 1000 && i < 2000 ? 1 : 0.5f) * input[i - 500], 1e-6) << i;
    }
}

TEST_F(Processing, ChannelModesTouchOnlyTheirPart) {
    const struct {
        YChannelMode mode;
        float left, right;  // of a signal with 1 on the left and 0.5 on the right, at half gain
    } cases[] = {
        {YChannelMode::LeftRight, 0.5f, 0.25f},       {YChannelMode::Left, 0.5f, 0.5f},
        {YChannelMode::Right, 1, 0.25f},              {YChannelMode::Mono, 0.625f, 0.125f},
        {YChannelMode::Stereo, 0.875f, 0.625f},       {YChannelMode::MonoStereo, 0.5f, 0.25f},
        {YChannelMode::LeftRightNegative, 0.5f, -0.25f}, {YChannelMode::LeftZeroRight, 0.5f, 0},
        {YChannelMode::RightZeroLeft, 0, 0.25f},      {YChannelMode::MonoZeroStereo, 0.375f, 0.375f},
        {YChannelMode::StereoZeroMono, 0.125f, -0.125f},
    };
    for (const auto& c : cases) {
        GainPlugin plugin;
        plugin.SetParameter(0, 0.5, false);
        plugin.channel_mode_ = c.mode;
        plugin.InitProcessing();
        std::vector<float> left(64, 1), right(64, 0.5f);
        float* inputs[kYMaxChannels] = {left.data(), right.data()};
        plugin.ProcessBlock(inputs, inputs, 64, true);
        EXPECT_NEAR(left[63], c.left, 1e-6) << static_cast<int>(c.mode);
        EXPECT_NEAR(right[63], c.right, 1e-6) << static_cast<int>(c.mode);
    }
}

TEST_F(Processing, OversamplingKeepsTheSignalAndTellsItsLatency) {
    for (const bool high_quality : {false, true}) {
        for (const int factor : {2, 4}) {
            GainPlugin plugin(44100);
            plugin.high_quality_upsampling_ = high_quality;
            plugin.SetUpsampling(factor);
            EXPECT_EQ(plugin.ReportedLatency(), high_quality ? 1536 / factor : 0);
            const auto input = Sine(20000);
            const auto output = plugin.Play(input, 480);
            double largest = 0;
            for (int i = 15000; i < 20000; ++i) largest = std::max(largest, std::fabs(double(output[i])));
            EXPECT_NEAR(largest, 0.5, 0.01);
            if (!high_quality) continue;
            for (int i = 15000; i < 20000; ++i) ASSERT_NEAR(output[i], input[i - 1536 / factor], 0.003) << factor;
        }
    }
}

TEST_F(Processing, GainCompensationAndLimiterHoldTheLevel) {
    GainPlugin plugin(44100);
    plugin.gain_compensation_ = plugin.limiter_ = true;
    plugin.SetParameter(0, 0.25, false);
    plugin.InitProcessing();
    const auto input = Sine(44100 * 4);
    const auto output = plugin.Play(input, 512);
    double largest = 0;
    for (int i = 44100 * 3; i < 44100 * 4; ++i) largest = std::max(largest, std::fabs(double(output[i])));
    EXPECT_NEAR(largest, 0.5, 0.02);
    GainPlugin loud;
    loud.limiter_ = true;
    loud.InitProcessing();
    for (const float sample : loud.Play(Sine(10000, 4), 64)) ASSERT_LE(std::fabs(sample), 0.9943f);
}

TEST_F(Processing, ABlockAllocatesNothing) {
    GainEffect::latency = 100;
    GainPlugin plugin;
    const auto input = Sine(512);
    for (int i = 0; i < 2; ++i) plugin.Play(input, 512);
    std::vector<float> left = input, right = input;
    float* channels[kYMaxChannels] = {left.data(), right.data()};
    plugin.SetParameter(0, 0.1, false);
    allocations = 0;
    const uint8_t note[] = {0x90, 60, 100};
    plugin.ProcessMIDIEvent(0, note);
    plugin.ProcessBlock(channels, channels, 512, true);
    plugin.SetParameter(0, 0.9, false);
    plugin.ProcessBlock(channels, channels, 512, true);
    EXPECT_EQ(allocations, 0);
}

TEST_F(Processing, ProjectsComeBackAndForeignOnesChangeNothing) {
    GainPlugin saved, loaded;
    saved.SetParameter(0, 0.3, false);
    saved.SetBypass(true);
    std::vector<uint8_t> chunk;
    ASSERT_TRUE(saved.StoreToChunk(chunk));
    ASSERT_TRUE(loaded.LoadFromChunk(chunk.data(), chunk.size()));
    EXPECT_NEAR(loaded.GetParameter(0), 0.3, 1e-12);
    EXPECT_TRUE(loaded.IsBypassed());
    EXPECT_EQ(loaded.ReportedLatency(), saved.ReportedLatency());

    loaded.SetParameter(0, 0.7, false);
    const std::string broken[] = {"", "no mark-up", "<html a='1'/>", "<settings parametergain='0.1'",
                                  std::string(chunk.begin(), chunk.begin() + static_cast<long>(chunk.size()) / 2)};
    for (const auto& bytes : broken) {
        EXPECT_FALSE(loaded.LoadFromChunk(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size())) << bytes;
        EXPECT_NEAR(loaded.GetParameter(0), 0.7, 1e-12);
    }
}

}  // namespace
