#pragma once

#include <array>
#include <atomic>

#include "audio/plugin/audio_plugin.h"

// A small plug-in that uses all that a format offers: it multiplies the sound by "Gain", answers each note with the one
// an octave above, and follows the host's transport. Nothing of the product is behind it.
class TestPlugin final : public YAudioPlugin {
public:
    explicit TestPlugin(int32_t channels_per_group = 2, int32_t input_groups = 1, int32_t output_groups = 1);
    ~TestPlugin() override;

    bool StoreToChunk(std::vector<uint8_t>& chunk) override;
    bool LoadFromChunk(const uint8_t* data, size_t size) override;

    void PrepareEffect(int32_t channels, double sample_rate) override;
    int32_t GetEffectLatency() override { return latency; }
    void Process(float** inputs, float** outputs, int32_t count) override;
    void ProcessNote(const YMIDINoteEvent& event) override;

    // For tests in the same process
    void RoundValuesTo(double step);  // as a choice does
    int32_t latency = 0;
    bool broken = false;                // every block fails
    std::atomic<int32_t> prepared = 0;  // how often
    int32_t prepared_channels = 0;
    std::array<float, 2> side_chain = {};  // the first samples of its pair in the last block

private:
    class Parameters;
    Parameters* parameters_;  // the automation table's
};
