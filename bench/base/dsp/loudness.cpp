/*
 * Feeds the same noise to one of our loudness meters and to libebur128 and reports the time each
 * needs for one second of it. Each benchmark passes its own meter with the library mode that
 * measures the same quantity. Neither meter is reset between repetitions, so both keep gathering
 * history while the clock runs.
 */
#include "base/dsp/meters/loudness.h"

#include <ebur128.h>

#include <random>

#include "bench.h"

namespace {

// One second of stereo, in blocks as hosts send them.
void CompareLoudness(const std::string& name, YAudioBlockProcessor& ours, int mode) {
    constexpr int kRate = 48000, kBlock = 480;
    std::minstd_rand random(1);
    std::uniform_real_distribution<float> level(-0.5, 0.5);
    std::vector<float> left(kBlock), right(kBlock), frames(2 * kBlock);
    for (int i = 0; i < kBlock; ++i) {
        // The library takes left and right in turn in one array, ours takes a pointer for each
        // channel. Both get identical samples.
        frames[2 * i] = left[i] = level(random);
        frames[2 * i + 1] = right[i] = level(random);
    }
    const float* const channels[] = {left.data(), right.data()};
    ours.SetFormat(2, kRate);
    ebur128_state* reference = ebur128_init(2, kRate, mode);

    const SecondsPair seconds = BestSeconds(
        [&] {
            // 48000 / 480 makes 100 blocks, all with the same content.
            for (int i = 0; i < kRate / kBlock; ++i) ours.Feed(channels, kBlock);
        },
        [&] {
            for (int i = 0; i < kRate / kBlock; ++i) ebur128_add_frames_float(reference, frames.data(), kBlock);
        });
    Report(name, seconds, "libebur128");
    ebur128_destroy(&reference);
}

const Benchmark integrated("integrated loudness of 1 s of stereo", [](const std::string& name) {
    YAudioIntegratedLoudnessComputer computer;
    CompareLoudness(name, computer, EBUR128_MODE_I);
});
const Benchmark range("loudness range of 1 s of stereo", [](const std::string& name) {
    YAudioLoudnessRangeComputer computer;
    CompareLoudness(name, computer, EBUR128_MODE_LRA);
});

}  // namespace
