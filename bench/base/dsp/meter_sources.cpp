/*
 * Times one block of 64 stereo samples through a set of our meter sources and through libebur128
 * in a single mode. CompareSources prepares both sides with the same noise before the clock
 * starts, then repeats the block without resetting them. The benchmarks differ just in which
 * sources they pass and which library mode stands against them.
 */
#include <ebur128.h>

#include <random>

#include "base/dsp/meters/level_source.h"
#include "base/dsp/meters/loudness_source.h"
#include "base/dsp/meters/waveform_source.h"
#include "base/dsp/meters/width_source.h"
#include "bench.h"

namespace {

using namespace YMeters;

// One block of stereo, as our sources and the reference's meter of that mode take it.
void CompareSources(const std::string& name, std::initializer_list<YSource*> sources, int mode) {
    constexpr int kRate = 48000, kBlock = 64;
    // A fixed seed gives each benchmark and each run the same noise.
    std::minstd_rand random(1);
    std::uniform_real_distribution<float> level(-0.5, 0.5);
    float left[kBlock], right[kBlock], frames[2 * kBlock];
    for (int i = 0; i < kBlock; ++i) {
        frames[2 * i] = left[i] = level(random);
        frames[2 * i + 1] = right[i] = level(random);
    }
    const float* const channels[] = {left, right};
    // The sources learn the rate and the block length here, outside the measured time.
    for (YSource* source : sources) source->Initialize(2, kRate, kBlock);
    ebur128_state* reference = ebur128_init(2, kRate, mode);

    const SecondsPair seconds = BestSeconds(
        [&] {
            // The sources run one after another on the same block, so their times add up against a
            // single call of the library.
            for (YSource* source : sources) source->ProcessChannels(channels, kBlock, 2);
        },
        [&] { ebur128_add_frames_float(reference, frames, kBlock); });
    Report(name, seconds, "libebur128");
    ebur128_destroy(&reference);
}

const Benchmark product("meters: the product's five sources, 64 samples", [](const std::string& name) {
    YLevelSource input(kPeak), output(kPeak);
    YWaveformSource input_waveform, output_waveform;
    YWidthSource width;
    // The five together stand against one peak meter of the library, so the ratio doesn't compare
    // equal work.
    CompareSources(name, {&input, &output, &input_waveform, &output_waveform, &width}, EBUR128_MODE_SAMPLE_PEAK);
});
const Benchmark true_peak("meters: true peak, 64 samples", [](const std::string& name) {
    YLevelSource source(kTruePeak);
    CompareSources(name, {&source}, EBUR128_MODE_TRUE_PEAK);
});
const Benchmark momentary("meters: momentary loudness, 64 samples", [](const std::string& name) {
    YLoudnessSource source;
    CompareSources(name, {&source}, EBUR128_MODE_M);
});

}  // namespace
