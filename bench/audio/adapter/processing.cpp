/*
 * Times a plug-in object whose effect does nothing but copy, and sets that beside a direct call of
 * the same effect. The difference between the two is what the adapter costs for each block. Both
 * closures use the same four channel runs of one buffer, and the result is shown in nanoseconds.
 */
#include <algorithm>
#include <vector>

#include "audio/adapter/effect_adapter.h"
#include "bench.h"

// What the plug-in adds to its effect's work: a stereo block of 64 samples around an effect that only copies, beside
// that copy alone.

namespace {

constexpr int kBlock = 64;

class CopyingEffect : public YAudioEffectPlugin {
public:
    int32_t Prepare(int32_t, double) override { return 0; }
    // The timing record is never read, so the direct call below can pass null for it.
    void ProcessBlock(const YTimingRecord*, float** inputs, float** outputs, int32_t count) override {
        for (int channel = 0; channel < 2; ++channel) std::copy_n(inputs[channel], count, outputs[channel]);
    }
};

const Benchmark processing("plug-in around a copying effect, 64 samples in stereo", [](const std::string& name) {
    YAudioEffectPluginToAudioPluginAdapter plugin(YCallEffect<CopyingEffect>, "Copy", "Copy");
    plugin.InitProcessing();
    // One allocation holds four runs of 64 samples: the inputs start at 0 and 64, the outputs at
    // 128 and 192. No run overlaps another, as std::copy_n needs.
    std::vector<float> samples(4 * kBlock, 0.5f);
    float* inputs[kYMaxChannels] = {samples.data(), samples.data() + kBlock};
    float* outputs[kYMaxChannels] = {samples.data() + 2 * kBlock, samples.data() + 3 * kBlock};
    CopyingEffect effect;
    const auto plugin_block = [&] { plugin.ProcessBlock(inputs, outputs, kBlock, true); };
    const auto copy = [&] {
        effect.ProcessBlock(nullptr, inputs, outputs, kBlock);
        // Nothing else reads the copied samples, so without a use here the compiler could drop the
        // copy.
        Keep(samples);
    };
    Report(name, BestSeconds(plugin_block, copy), "the copy", "ns", 1e-9);
});

}  // namespace
