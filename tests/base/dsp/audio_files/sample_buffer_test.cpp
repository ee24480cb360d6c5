#include "base/dsp/audio_files/sample_buffer.h"

#include <gtest/gtest.h>

#include <cmath>

#include "base/core/exception.h"
#include "base/dsp/audio_files/sample_buffer_levels.h"

namespace {

YAudioSampleBuffer Buffer(const std::vector<std::vector<float>>& channels) {
    YAudioSampleBuffer buffer;
    buffer.Allocate(static_cast<int32_t>(channels.size()), static_cast<int32_t>(channels[0].size()));
    for (int32_t c = 0; c < buffer.Channels(); ++c) std::ranges::copy(channels[c], buffer.Channel(c));
    return buffer;
}

std::vector<float> Channel(const YAudioSampleBuffer& buffer, int index) {
    return {buffer.Channel(index), buffer.Channel(index) + buffer.Length()};
}

TEST(SampleBuffer, ResamplesATone) {
    const struct {
        double from, to;
        int length;
    } cases[] = {{44100, 48000, 48000}, {48000, 44100, 44099}, {48000, 96000, 96000}};
    for (const auto& rates : cases) {
        YAudioSampleBuffer buffer;
        buffer.Allocate(3, static_cast<int32_t>(rates.from));
        buffer.sample_rate = rates.from;
        const auto tone = [](double seconds) { return std::sin(2 * M_PI * 300 * seconds); };
        for (int i = 0; i < buffer.Length(); ++i) buffer.Channel(2)[i] = static_cast<float>(tone(i / rates.from));
        buffer.Resample(rates.to);
        EXPECT_EQ(buffer.sample_rate, rates.to);
        ASSERT_EQ(buffer.Length(), rates.length);
        for (int i = 3; i < buffer.Length() - 3; ++i) ASSERT_NEAR(buffer.Channel(2)[i], tone(i / rates.to), 1e-5) << i;
    }
}

// A cubic through four places passes through the middle two and follows any parabola between them.
TEST(SampleBuffer, InterpolatesACurve) {
    std::vector<float> curve;
    for (int i = 0; i < 12; ++i) curve.push_back(static_cast<float>((i - 4) * (i - 7)));
    YAudioSampleBuffer rendered;
    rendered.Allocate(1, 60);
    Buffer({curve}).RenderResampled(rendered, 60, 1, 0.125);
    for (int i = 0; i < 60; ++i) {
        const double place = 1 + i * 0.125;
        ASSERT_NEAR(rendered.Channel(0)[i], (place - 4) * (place - 7), 1e-5);
    }
}

TEST(SampleBuffer, RendersSilenceAroundItself) {
    auto rendered = Buffer({{9, 9, 9, 9, 9, 9, 9, 9}});
    Buffer({{1, 1, 1, 1}}).RenderResampled(rendered, 8, -2.5, 1);
    const auto samples = Channel(rendered, 0);
    EXPECT_EQ(samples[0], 0);
    EXPECT_EQ(samples[2], 0);
    EXPECT_GT(samples[3], 0.9);
    EXPECT_GT(samples[4], 0.9);
    EXPECT_EQ(samples[6], 0);
    EXPECT_EQ(samples[7], 0);
    Buffer({{1, 1}}).RenderResampled(rendered, 8, -1000, 1);
    EXPECT_EQ(Channel(rendered, 0), std::vector<float>(8));
}

TEST(SampleBuffer, PansByFoldingOneSideIntoTheOther) {
    const auto stereo = Buffer({{1, 1}, {10, 10}});
    const auto mono = Buffer({{1, 1}});
    const auto first = [](const YAudioSampleBuffer& source, float pan) {
        auto rendered = Buffer({{0}, {0}});
        source.RenderResampled(rendered, 1, 0, 1, 2, pan);
        return std::pair(rendered.Channel(0)[0], rendered.Channel(1)[0]);
    };
    EXPECT_EQ(first(stereo, 0), std::pair(2.0f, 20.0f));
    EXPECT_EQ(first(stereo, -0.5), std::pair(12.0f, 10.0f));
    EXPECT_EQ(first(stereo, 0.5), std::pair(1.0f, 21.0f));
    EXPECT_EQ(first(stereo, 1), std::pair(0.0f, 22.0f));
    EXPECT_EQ(first(mono, 0), std::pair(2.0f, 2.0f));
    EXPECT_EQ(first(mono, -1), std::pair(4.0f, 0.0f));
}

TEST(SampleBuffer, RefusesToGrowBeyondReason) {
    YAudioSampleBuffer buffer;
    buffer.Allocate(1, 1000000);
    buffer.sample_rate = 10;
    EXPECT_THROW(buffer.Resample(192000), YException);
    buffer.Allocate(8, 0);
    EXPECT_THROW(buffer.SetLength(100'000'000), YException);
    EXPECT_THROW(buffer.Allocate(2, int64_t{1} << 40), YException);
}

TEST(SampleLevels, RunFromZeroToOne) {
    EXPECT_EQ(YLevelAbs(-0.5), 0.5);
    EXPECT_EQ(YLevelSquare(-0.5), 0.25);
    EXPECT_NEAR(YLevelDecibels80(-0.01), 0.5, 1e-12);
    EXPECT_NEAR(YLevelDecibels120(0.001), 0.5, 1e-12);
    EXPECT_EQ(YLevelDecibels80(0), 0);
    EXPECT_EQ(YLevelDecibels120(1), 1);
}

}  // namespace
