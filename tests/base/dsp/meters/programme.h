/*
 * Renders sine test signals and pairs some of them with the loudness a meter should show. A
 * programme is a list of passages; PlayProgramme plays them in order and hands each block to a
 * callback that passes it on to the meter. Sample rate and block size are the caller's choice, so
 * one programme can be fed in many ways.
 */
#pragma once

#include <cmath>
#include <functional>
#include <numbers>
#include <vector>

// 1 kHz on all channels for some seconds, at a level in dBFS for each channel.
struct Passage {
    std::vector<double> levels;
    double seconds;
};
inline Passage Stereo(double level, double seconds) { return {{level, level}, seconds}; }

inline void PlayProgramme(const std::vector<Passage>& programme, double sample_rate, int block,
                          const std::function<void(const float* const* channels, int count)>& feed) {
    // Runs on across passages, so the sine keeps its phase and only the level jumps.
    int64_t time = 0;
    for (const auto& passage : programme) {
        std::vector<std::vector<float>> channels(passage.levels.size(), std::vector<float>(block));
        std::vector<const float*> pointers;
        std::vector<double> gains;
        for (const auto& channel : channels) pointers.push_back(channel.data());
        for (const double level : passage.levels) gains.push_back(std::pow(10, level / 20));
        // A block never spans two passages: 20.1 s at 48 kHz are 964800 samples, so with blocks of
        // 512 the last one holds 192. The block size must be positive, or this loop would not end.
        for (auto left = std::llround(passage.seconds * sample_rate); left > 0; left -= block) {
            const auto count = static_cast<int>(std::min<long long>(left, block));
            for (int i = 0; i < count; ++i, ++time) {
                const double sine = std::sin(2 * std::numbers::pi * 1000 / sample_rate * static_cast<double>(time));
                for (size_t c = 0; c < channels.size(); ++c) channels[c][i] = static_cast<float>(sine * gains[c]);
            }
            // The buffers are overwritten by the next block, so the callback must use or copy them
            // before it returns.
            feed(pointers.data(), count);
        }
    }
}

// The synthetic signals of EBU Tech 3341 with their integrated loudness, for which it allows an error of 0.1 LU.
inline std::vector<std::pair<std::vector<Passage>, double>> PublishedIntegratedCases() {
    return {
        {{Stereo(-23, 20)}, -23},
        {{Stereo(-33, 20)}, -33},
        {{Stereo(-36, 10), Stereo(-23, 60), Stereo(-36, 10)}, -23},
        {{Stereo(-72, 10), Stereo(-36, 10), Stereo(-23, 60), Stereo(-36, 10), Stereo(-72, 10)}, -23},
        {{Stereo(-26, 20), Stereo(-20, 20.1), Stereo(-26, 20)}, -23},
        {{{{-28, -28, -24, -30, -30}, 20}}, -23},
    };
}
