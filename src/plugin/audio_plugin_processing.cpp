#include "plugin/audio_plugin_processing.h"

#include <algorithm>
#include <cmath>

#include "dsp/vector_block.h"
#include "primitives/vector.h"

namespace {

constexpr float kDenormalGuard = 1e-15f;
constexpr float kBrokenInput = 100000;  // a first sample beyond this is no audio

}  // namespace

template <typename Work>
void YAudioPluginProcessing::ForEach(int32_t groups, int32_t channels, Work&& work) {
    for (int32_t group = 0; group < groups; ++group) {
        for (int32_t channel = 0; channel < channels; ++channel) work(group * kYGroupSize + channel);
    }
}

void YAudioPluginProcessing::Prepare() {
    input_groups_ = std::min(plugin_.GetInputGroupCount(), kYMaxGroups);
    output_groups_ = std::min(plugin_.GetOutputGroupCount(), kYMaxGroups);
    inputs_ = std::min(plugin_.GetCoreInputChannelCount(), kYGroupSize);
    outputs_ = std::min(plugin_.GetCoreOutputChannelCount(), kYGroupSize);
    mode_ = plugin_.channel_mode_;
    surround_enabled_ = plugin_.surround_enabled_;
    compensate_gain_ = plugin_.gain_compensation_;
    limit_ = plugin_.limiter_;
    const int32_t factor = std::max(plugin_.upsampling_, 1);
    oversampler.Configure(plugin_.host_sample_rate_, factor, plugin_.high_quality_upsampling_);

    const int32_t latency = TotalLatency();
    channels_.clear();
    channels_.resize(kYMaxChannels);
    input_table_ = output_table_ = {};
    ForEach(std::max(input_groups_, output_groups_), std::max(inputs_, outputs_), [&](int32_t slot) {
        auto channel = std::make_unique<Channel>();
        for (auto* buffer : {&channel->input, &channel->output, &channel->delayed}) {
            buffer->resize(static_cast<size_t>(longest_block_));
        }
        channel->latency.SetLength(latency);
        channel->pass.SetLength(plugin_.GetEffectLatency());
        channel->limiter.Prepare(plugin_.host_sample_rate_);
        if (factor > 1) oversampler.Prepare(channel->oversampling, longest_block_);
        channels_[slot] = std::move(channel);
    });
    if (compensate_gain_) {
        gain_compensator_.Prepare(outputs_, plugin_.host_sample_rate_, latency, longest_block_);
    }
    interpolation.Restart();
}

int32_t YAudioPluginProcessing::TotalLatency() {
    return plugin_.GetEffectLatency() / oversampler.Factor() + oversampler.Latency();
}

int32_t YAudioPluginProcessing::TailLength() {
    const int32_t tail = plugin_.GetEffectTailLength();
    return tail < 0 ? -1 : tail / oversampler.Factor() + oversampler.TailLength();
}

void YAudioPluginProcessing::Process(float** inputs, float** outputs, int32_t count, bool replacing) {
    if (!outputs[0] || count < 1) return;
    if (channels_.empty()) throw YException("Processing is not prepared.");
    ReadInputs(inputs, count);
    plugin_.ComputeSubBlockSize(input_table_.data(), output_table_.data(), count, replacing);
    const bool has_inputs = input_groups_ > 0 && inputs_ > 0;
    if (compensate_gain_) gain_compensator_.MeasureInput(has_inputs ? input_table_.data() : nullptr, count);

    const int32_t factor = oversampler.Factor();
    if (factor <= 1) {
        ProcessSubBlocks(input_table_, output_table_, count);
    } else {
        Table fast_inputs = {}, fast_outputs = {};
        ForEach(std::max(input_groups_, output_groups_), std::max(inputs_, outputs_), [&](int32_t slot) {
            auto& state = channels_[slot]->oversampling;
            oversampler.Upsample(state, slot / kYGroupSize < input_groups_ ? input_table_[slot] : nullptr, count);
            fast_inputs[slot] = state.Input();
            fast_outputs[slot] = state.Output();
        });
        ProcessSubBlocks(fast_inputs, fast_outputs, count * factor);
        const auto clip = static_cast<float>(plugin_.GetOutputClipLevel());
        ForEach(1, outputs_, [&](int32_t slot) {
            oversampler.Downsample(channels_[slot]->oversampling, output_table_[slot], count, false);
            if (clip >= 0) YVectorClamp(output_table_[slot], count, -clip, clip);
        });
    }

    if (plugin_.difference_output_) {
        ForEach(std::min(input_groups_, output_groups_), std::min(inputs_, outputs_), [&](int32_t slot) {
            YSignal_SubtractInPlace_F32(channels_[slot]->delayed.data(), output_table_[slot], count);
        });
    }
    if (compensate_gain_) gain_compensator_.ApplyToOutput(output_table_.data(), count);
    if (limit_) {
        ForEach(1, outputs_, [&](int32_t slot) { channels_[slot]->limiter.Process(output_table_[slot], count); });
    }
    WriteOutputs(outputs, count, replacing);
}

// Copies of the host's channels: a mono input feeds both channels of a pair, a missing channel is silent.
void YAudioPluginProcessing::ReadInputs(float** inputs, int32_t count) {
    const int32_t present = plugin_.host_inputs_ > 0 ? plugin_.host_inputs_ : kYGroupSize;
    const bool mono = present == 1 && plugin_.channels_per_group_ == 2;
    ForEach(std::max(input_groups_, output_groups_), std::max(inputs_, outputs_), [&](int32_t slot) {
        Channel& channel = *channels_[slot];
        if (channel.input.size() < static_cast<size_t>(count)) {
            for (auto* buffer : {&channel.input, &channel.output, &channel.delayed}) {
                buffer->resize(static_cast<size_t>(count));
            }
        }
        input_table_[slot] = channel.input.data();
        output_table_[slot] = channel.output.data();

        const int32_t group = slot / kYGroupSize, index = slot % kYGroupSize;
        const float* source = nullptr;
        if (group < input_groups_ && index < inputs_) {
            if (index < present) source = inputs[slot];
            if (mono || (!source && index < present)) source = inputs[group * kYGroupSize];
        }
        if (!source || std::fabs(source[0]) > kBrokenInput) {
            YSignal_Set_F32(kDenormalGuard, channel.input.data(), count);
        } else {
            YSignal_AddConstant_F32(source, kDenormalGuard, channel.input.data(), count);
        }
        channel.latency.Process(channel.input.data(), channel.delayed.data(), count);
    });
}

void YAudioPluginProcessing::WriteOutputs(float** outputs, int32_t count, bool replacing) {
    const bool bypass = plugin_.bypass_;
    ForEach(output_groups_, kYGroupSize, [&](int32_t slot) {
        float* destination = outputs[slot];
        if (!destination) return;
        const bool processed = slot % kYGroupSize < outputs_;
        const float* result = !processed ? nullptr : bypass ? channels_[slot]->delayed.data() : output_table_[slot];
        if (replacing && result)
            YSignal_Copy_F32(result, destination, count);
        else if (replacing)
            YSignal_Zero_F32(destination, count);
        else if (result)
            YSignal_AddInPlace_F32(result, destination, count);
    });
}

void YAudioPluginProcessing::ProcessSubBlocks(Table& inputs, Table& outputs, int32_t count) {
    plugin_.PrepareForProcessingOnce(inputs.data(), outputs.data(), count);
    if (mode_ == YChannelMode::LeftRight) {
        RunEffect(inputs, outputs, count);
    } else {
        Table mode_inputs = inputs, mode_outputs = outputs;
        EnterChannelMode(mode_inputs, mode_outputs, count);
        RunEffect(mode_inputs, mode_outputs, count);
        LeaveChannelMode(mode_inputs, mode_outputs, count);
    }
    plugin_.UpdateMeters(inputs.data(), outputs.data(), count);
}

void YAudioPluginProcessing::RunEffect(Table& inputs, Table& outputs, int32_t count) {
    const auto run = [&](Table& in, Table& out, int32_t length) {
        plugin_.Process(input_groups_ > 0 ? in.data() : nullptr, out.data(), length);
    };
    int32_t longest = plugin_.sub_block_size_ > 0 ? plugin_.sub_block_size_ : 256;
    const bool gliding = plugin_.interpolation_block_size_ < count && interpolation.Prepare(count);
    if (gliding) {
        longest = std::min(longest, std::max(plugin_.interpolation_block_size_, 1));
        plugin_.OnParameterUpdate();
    }
    if (count <= longest) {
        run(inputs, outputs, count);
    } else {
        const double start = plugin_.position;
        Table in = inputs, out = outputs;
        for (int32_t done = 0; done < count;) {
            const int32_t length = std::min(longest, count - done);
            if (plugin_.advance_song_position_) plugin_.position = start + done * plugin_.QuarterNotesPerSample();
            run(in, out, length);
            done += length;
            if (done == count) break;
            if (gliding) {
                interpolation.Process(length);
                plugin_.OnParameterUpdate();
            }
            for (Table* table : {&in, &out}) {
                for (float*& channel : *table) {
                    if (channel) channel += length;
                }
            }
        }
        plugin_.position = start;
    }
    if (gliding) {
        interpolation.Finish();
        plugin_.OnParameterUpdate();
    }
}

void YAudioPluginProcessing::PassChannel(int32_t slot, const float* input, float* output, int32_t count) {
    channels_[slot]->pass.Process(input, output, count);
}

void YAudioPluginProcessing::EnterChannelMode(Table& inputs, Table& outputs, int32_t count) {
    const YChannelModeInfo& mode = YGetChannelModeInfo(mode_);
    if (mode_ == YChannelMode::Surround) {
        // The effect sees only the enabled channels, packed together.
        for (int32_t group = 0; group < std::max(input_groups_, output_groups_); ++group) {
            const int32_t first = group * kYGroupSize;
            int32_t packed = first;
            for (int32_t slot = first; slot < first + std::max(inputs_, outputs_); ++slot) {
                if (surround_enabled_[slot - first]) {
                    inputs[packed] = inputs[slot];
                    outputs[packed++] = outputs[slot];
                } else if (group < output_groups_) {
                    PassChannel(slot, inputs[slot], outputs[slot], count);
                }
            }
        }
        return;
    }
    if (inputs_ != 2) return;
    for (int32_t first = 0; first < input_groups_ * kYGroupSize; first += kYGroupSize) {
        float*& a = inputs[first];
        float*& b = inputs[first + 1];
        if (mode.mid_side) YMidSideEncode(a, b, count);
        if (mode.exchange) {
            std::swap(a, b);
            std::swap(outputs[first], outputs[first + 1]);
        }
        if (mode.silence_second) YSignal_Zero_F32(b, count);
        if (mode.invert_second) YSignal_MultiplyConstantInPlace_F32(-1, b, count);
    }
}

void YAudioPluginProcessing::LeaveChannelMode(Table& inputs, Table& outputs, int32_t count) {
    const YChannelModeInfo& mode = YGetChannelModeInfo(mode_);
    if (inputs_ != 2 || mode_ == YChannelMode::Surround) return;
    for (int32_t first = 0; first < output_groups_ * kYGroupSize; first += kYGroupSize) {
        float*& a = outputs[first];
        float*& b = outputs[first + 1];
        if (mode.pass_second) {
            PassChannel(first + 1, inputs[first + 1], b, count);
            plugin_.OnPassThroughChannel(b, count, mode.mid_side);
        }
        if (mode.exchange) std::swap(a, b);
        if (mode.mid_side) YMidSideDecode(a, b, count);
    }
}
