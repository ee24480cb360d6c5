#pragma once

#include <gtest/gtest.h>

#include "formats/test_plugin.h"
#include "host/host.h"

// What a host says about the song before one block, and what the plug-in has to know then.
struct TransportStep {
    const char* name;
    std::optional<Transport> transport;
    double tempo, position, bar_start;
    int32_t numerator;
    double cycle_end;
    bool playing, jumped;
};
constexpr int32_t kStepSamples = 480;
constexpr double kStepQuarterNotes = kStepSamples * 120 / (48000.0 * 60);  // when the host tells no tempo

inline void ExpectTransport(Host& host, TestPlugin& plugin, const std::vector<TransportStep>& steps) {
    host.Start(48000, kStepSamples);
    for (const auto& step : steps) {
        SCOPED_TRACE(step.name);
        const bool was_playing = plugin.Transport().playing;
        host.transport = step.transport;
        host.Render({std::vector<float>(kStepSamples)});
        const YMIDIState& seen = plugin.Transport();
        EXPECT_DOUBLE_EQ(seen.tempo, step.tempo);
        EXPECT_DOUBLE_EQ(seen.position, step.position);
        EXPECT_DOUBLE_EQ(seen.bar_start, step.bar_start);
        EXPECT_EQ(seen.numerator, step.numerator);
        EXPECT_EQ(seen.cycle_end, step.cycle_end);
        EXPECT_EQ(seen.playing, step.playing);
        EXPECT_EQ(seen.jumped, step.jumped);
        EXPECT_EQ(seen.play_state_changed, step.playing != was_playing);
    }
}
