/*
 * Plays a plug-in block after block in a plain loop, with noise at its inputs, to find either its
 * loudest moment or the time that it takes. Both measurements go through one host object, which
 * holds the configuration guard as long as it lives and prepares processing at both ends. They
 * differ in what they play: the level needs notes and rests, the time a steady load.
 */
#include "audio/plugin/processing/offline_runs.h"

#include <chrono>
#include <cmath>

#include "audio/plugin/audio_plugin.h"
#include "base/core/random.h"
#include "base/dsp/filters/smoothing.h"
#include "base/dsp/meters/k_weighting.h"

namespace {

constexpr int32_t kBlock = 256;
constexpr uint8_t kLowestNote = 40, kNoteStep = 19;

// Stands in for the host while it lives.
class OfflineHost {
public:
    // The guard is a member, so it is taken before processing is prepared here, and given back
    // only after the destructor has prepared it again.
    explicit OfflineHost(YAudioPlugin& plugin) : plugin_(plugin), guard_(plugin) {
        plugin.InitProcessing();
        for (size_t slot = 0; slot < kYMaxChannels; ++slot) {
            for (float& sample : noise_[slot]) sample = static_cast<float>(2 * YRandomGenerator::NextFraction() - 1);
            inputs_[slot] = noise_[slot].data();
            outputs_[slot] = results_[slot].data();
        }
    }
    ~OfflineHost() { plugin_.InitProcessing(); }

    int32_t BlocksIn(int32_t seconds) const {
        // Rounded down to whole blocks: 15 seconds at 44100 Hz are 661500 samples, which makes
        // 2583 blocks.
        return static_cast<int32_t>(std::lround(plugin_.HostSetup().sample_rate) * seconds / kBlock);
    }
    void PlayNote(int32_t note, bool on) {
        const uint8_t message[] = {on ? uint8_t{0x90} : uint8_t{0x80}, static_cast<uint8_t>(note), 127};
        plugin_.ProcessMIDIEvent(0, message);
    }
    float* const* ProcessBlock() {
        plugin_.ProcessBlock(inputs_.data(), outputs_.data(), kBlock, true);
        return outputs_.data();
    }

private:
    using Buffers = std::vector<std::array<float, kBlock>>;

    YAudioPlugin& plugin_;
    const YPluginLocks::ConfigurationGuard guard_;
    Buffers noise_ = Buffers(kYMaxChannels), results_ = Buffers(kYMaxChannels);
    std::array<float*, kYMaxChannels> inputs_, outputs_;
};

}  // namespace

double YMeasureInstrumentLevel(YAudioPlugin& plugin) {
    constexpr int32_t kSeconds = 15, kNotesAndRests = 6;
    OfflineHost host(plugin);
    const double rate = plugin.HostSetup().sample_rate;
    const bool surround = plugin.ProcessingSettings().channel_mode == YChannelMode::Surround;
    const int32_t channels = std::min(plugin.Description().channels_per_group, surround ? kYGroupSize : 2);
    YKWeighting weighting;
    weighting.SetFormat(channels, rate);
    // At 44100 Hz, 50 ms are 2205 samples.
    const int32_t window = std::max(static_cast<int32_t>(0.05 * rate), 1);
    YMovingSum energy(window);

    const int32_t blocks = host.BlocksIn(kSeconds), segment = std::max(blocks / kNotesAndRests, 1);
    double loudest = 0;
    for (int32_t block = 0; block < blocks; ++block) {
        // Even steps start a note and odd ones end it: 40, 59 and 78. Of 2583 blocks each step
        // gets 430, and block 2580 would begin a seventh step, which the second condition keeps
        // out.
        if (const int32_t step = block / segment; block % segment == 0 && step < kNotesAndRests) {
            host.PlayNote(kLowestNote + kNoteStep * (step / 2), step % 2 == 0);
        }
        float* const* outputs = host.ProcessBlock();
        weighting.Process(outputs, outputs, kBlock);
        std::array<float, kBlock> squares{};
        for (int32_t c = 0; c < channels; ++c) {
            for (int32_t i = 0; i < kBlock; ++i) squares[i] += outputs[c][i] * outputs[c][i];
        }
        energy.Feed(squares.data(), kBlock);
        loudest = std::max(loudest, energy.Sum());
    }
    // The squares of all measured channels were added up, so the sum is divided by their number as
    // well as by the window.
    return std::sqrt(loudest / window / channels);
}

double YMeasureProcessingTime(YAudioPlugin& plugin, const std::function<void(double)>& progress) {
    using Clock = std::chrono::steady_clock;
    OfflineHost host(plugin);
    // Noise can't reach a plug-in without inputs, so a note that is held to the end gives it work.
    if (plugin.Description().input_names.IsEmpty()) host.PlayNote(kLowestNote, true);
    const int32_t blocks = host.BlocksIn(kYBenchmarkSeconds);
    const auto start = Clock::now();
    for (int32_t block = 0; block < blocks; ++block) {
        host.ProcessBlock();
        // Goes from 0 to just below 1, and its own time counts in the result. If it throws, the
        // host's destructor still prepares processing anew.
        progress(static_cast<double>(block) / blocks);
    }
    return std::chrono::duration<double>(Clock::now() - start).count();
}
