#pragma once

#include <array>
#include <memory>
#include <vector>

#include "dsp/delay.h"
#include "plugin/audio_plugin.h"
#include "plugin/gain_compensator.h"
#include "plugin/output_limiter.h"
#include "plugin/oversampler.h"
#include "plugin/parameter_interpolation.h"

// What happens to a block of audio around the effect. The host's buffers are copied first and written last, so that the
// effect may do what it likes with its buffers, whatever the host hands over: one buffer for input and output, missing
// channels, outputs to add to.
//
// Prepare allocates, under the plug-in's three locks. Process runs under the processing lock and allocates only when a
// block is longer than any before.
class YAudioPluginProcessing {
public:
    explicit YAudioPluginProcessing(YAudioPlugin& plugin) : plugin_(plugin) {}

    void Prepare();
    void SetMaxBlockSize(int32_t samples) { longest_block_ = samples; }
    void Process(float** inputs, float** outputs, int32_t count, bool replacing);

    int32_t TotalLatency();  // of effect and oversampler, in samples of the host
    int32_t TailLength();    // likewise; -1 without end or unknown

    YParameterInterpolation interpolation;
    YOversampler oversampler;

private:
    struct Channel {
        std::vector<float> input, output;
        std::vector<float> delayed;  // the input, as late as the output
        YAudioFilters::Delay latency;
        YAudioFilters::Delay pass;  // for what passes the effect by, at the processing rate
        YOversampler::ChannelState oversampling;
        YOutputLimiter limiter;
    };
    using Table = std::array<float*, kYMaxChannels>;

    // Calls work(slot) for the channels in use of the first `groups` groups.
    template <typename Work>
    void ForEach(int32_t groups, int32_t channels, Work&& work);

    void ReadInputs(float** inputs, int32_t count);
    void WriteOutputs(float** outputs, int32_t count, bool replacing);
    void ProcessSubBlocks(Table& inputs, Table& outputs, int32_t count);
    void RunEffect(Table& inputs, Table& outputs, int32_t count);
    void EnterChannelMode(Table& inputs, Table& outputs, int32_t count);
    void LeaveChannelMode(Table& inputs, Table& outputs, int32_t count);
    void PassChannel(int32_t slot, const float* input, float* output, int32_t count);

    YAudioPlugin& plugin_;
    int32_t longest_block_ = 1024;

    // The configuration that was prepared
    int32_t input_groups_ = 0, output_groups_ = 0;
    int32_t inputs_ = 0, outputs_ = 0;  // channels a group
    YChannelMode mode_ = YChannelMode::LeftRight;
    std::array<bool, kYGroupSize> surround_enabled_ = {};
    bool compensate_gain_ = false, limit_ = false;

    std::vector<std::unique_ptr<Channel>> channels_;  // by slot; null where nothing is processed
    Table input_table_ = {}, output_table_ = {};
    YGainCompensator gain_compensator_;
};
