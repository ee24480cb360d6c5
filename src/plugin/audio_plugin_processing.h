#pragma once

#include <array>
#include <memory>
#include <optional>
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
// Prepare allocates, under the plug-in's three locks. The rest runs under the processing lock; Process allocates only
// when a block is longer than any before.
class YAudioPluginProcessing {
public:
    explicit YAudioPluginProcessing(YAudioPlugin& plugin) : plugin_(plugin) {}

    void Prepare();
    void BindParameters() { interpolation_.Bind(plugin_.automation_); }  // after changes of the automation table
    void Process(float** inputs, float** outputs, int32_t count, bool replacing);

    int32_t TotalLatency();  // of effect and oversampler, in samples of the host
    int32_t TailLength();    // likewise; -1: without end or unknown

private:
    struct Channel {
        explicit Channel(double sample_rate) : limiter(sample_rate) {}

        std::vector<float> input, output;
        std::vector<float> delayed;  // the input, as late as the output
        YAudioFilters::Delay latency;
        YAudioFilters::Delay pass;  // for what passes the effect by, at the processing rate
        YAudioFilters::Delay unprocessed_latency;  // likewise, for the difference output
        std::vector<float> unprocessed;
        YOversampler::Channel fast;
        YOutputLimiter limiter;
    };
    using Table = std::array<float*, kYMaxChannels>;

    // Calls work(slot) for each channel in use.
    template <typename Work>
    void ForEachChannel(Work&& work);

    void SetBufferSize(int32_t samples);
    void ReadInputs(float** inputs, int32_t count);
    void WriteOutputs(float** outputs, int32_t count, bool replacing);
    void ProcessChannelMode(Table& inputs, Table& outputs, int32_t count);
    void ProcessSurround(Table inputs, Table outputs, int32_t count);
    void ProcessPairs(Table inputs, Table outputs, int32_t count);
    void RunEffect(Table& inputs, Table& outputs, int32_t count);

    YAudioPlugin& plugin_;
    YParameterInterpolation interpolation_;
    YOversampler oversampler_;

    // The configuration that was prepared. Inputs and outputs have as many channels a group.
    int32_t input_groups_ = 0, output_groups_ = 0;
    int32_t width_ = 0;
    YChannelMode mode_ = YChannelMode::LeftRight;
    std::array<bool, kYGroupSize> surround_enabled_ = {};
    bool limit_ = false;
    bool difference_ = false;

    std::vector<std::unique_ptr<Channel>> channels_;  // by slot; none until all is prepared
    int32_t buffer_size_ = 0;
    Table input_table_ = {}, output_table_ = {}, delayed_table_ = {};
    std::optional<YGainCompensator> gain_compensator_;
};
