#pragma once

#include <gtest/gtest.h>

#include "support/host/host.h"
#include "support/plugins/test_plugin.h"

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

// `unknown` is what a host says that doesn't know the position; `last` comes after what all formats do alike, which ends
// at the position 9.8 and doesn't play.
inline void ExpectTransport(Host& host, TestPlugin& plugin, const std::optional<Transport>& unknown,
                            const std::vector<TransportStep>& last) {
    std::vector<TransportStep> steps = {
        {"unknown", unknown, 120, 0, 0, 4, -1, false, false},
        {"still unknown", unknown, 120, kStepQuarterNotes, 0, 4, -1, false, false},
        {"starts", Transport{.tempo = 90, .position = 1.5, .playing = true}, 90, 1.5, 0, 4, -1, true, false},
        {"jumps", Transport{.position = 9.7, .signature = {{3, 4}}, .playing = true}, 120, 9.7, 9, 3, -1, true, true},
        {"goes on", Transport{.position = 9.8, .cycle = {{8, 12}}, .playing = true}, 120, 9.8, 8, 4, 12, true, false},
        {"bar a little off", Transport{.position = 9.8, .bar_start = 7.9999, .signature = {{7, 8}}}, 120, 9.8, 8, 7, -1,
         false, false},
    };
    steps.insert(steps.end(), last.begin(), last.end());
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
