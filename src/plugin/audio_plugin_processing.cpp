/*
 * Takes a block from the host to the effect and back, after Prepare has set everything up. Process
 * copies the inputs, raises the rate if wanted, applies the channel mode around the effect, lowers
 * the rate, then compensates the gain, limits and writes. Its tables hold one pointer for each
 * slot, so channels are exchanged or packed by moving pointers instead of samples. Delay lines
 * beside the effect keep untouched signals in step with its output, for the bypass, the difference
 * and the channels that it doesn't get.
 */
#include "plugin/audio_plugin_processing.h"

#include <algorithm>
#include <cmath>

#include "primitives/vector/vector.h"

namespace {

// Added to the inputs so that decaying signals don't sink into denormal numbers, which many
// processors handle slowly. It is far below the precision of a float near 1, so audible samples
// stay the same.
constexpr float kDenormalGuard = 1e-15f;
constexpr float kBrokenInput = 100000;  // a first sample beyond this is no audio

}  // namespace

template <typename Work>
void YAudioPluginProcessing::ForEachChannel(Work&& work) {
    // Visits slots in ascending order, which ReadInputs and ProcessSurround rely on. Two groups of
    // width 2 give 0, 1, 8 and 9; the slots between have no Channel and must not be touched.
    for (int32_t group = 0; group < std::max(input_groups_, output_groups_); ++group) {
        for (int32_t channel = 0; channel < width_; ++channel) work(group * kYGroupSize + channel);
    }
}

// --- configuration ---

void YAudioPluginProcessing::Prepare() {
    // Stays empty until the new channels are complete. If something throws on the way, Process
    // refuses to run instead of using a mixture of old and new.
    channels_.clear();
    input_groups_ = std::min(plugin_.GetInputGroupCount(), kYMaxGroups);
    output_groups_ = std::min(plugin_.GetOutputGroupCount(), kYMaxGroups);
    width_ = plugin_.GetCoreOutputChannelCount();
    mode_ = plugin_.channel_mode_;
    surround_enabled_ = plugin_.surround_enabled_;
    limit_ = plugin_.limiter_;
    difference_ = plugin_.difference_output_;
    const double rate = plugin_.host_sample_rate_;
    const int32_t longest_block = plugin_.longest_block_;
    // Has to exist before the channels are made, as TotalLatency and the fast buffers depend on
    // its factor.
    oversampler_ =
        YOversampler(rate, plugin_.upsampling_, plugin_.high_quality_upsampling_, plugin_.filter_downsampling_);
    gain_compensator_.reset();
    if (plugin_.gain_compensation_) gain_compensator_.emplace(width_, rate, longest_block);
    BindParameters();

    std::vector<std::unique_ptr<Channel>> channels(kYMaxChannels);
    ForEachChannel([&](int32_t slot) {
        channels[slot] = std::make_unique<Channel>(rate);
        // This delay runs at the host's rate and includes the oversampler's share; the two below
        // run at the processing rate, beside the effect alone.
        channels[slot]->latency.SetLength(TotalLatency());
        channels[slot]->pass.SetLength(plugin_.GetEffectLatency());
        if (difference_) channels[slot]->unprocessed_latency.SetLength(plugin_.GetEffectLatency());
        oversampler_.Prepare(channels[slot]->fast, longest_block);
    });
    channels_ = std::move(channels);
    SetBufferSize(longest_block);
}

void YAudioPluginProcessing::SetBufferSize(int32_t samples) {
    // If an allocation throws, the next block is longer than 0 and so resizes again, rather than
    // using a set that is half done.
    buffer_size_ = 0;  // until all are there
    const auto resize = [samples](std::vector<float>& buffer) {
        buffer.resize(static_cast<size_t>(samples));
        return buffer.data();
    };
    ForEachChannel([&](int32_t slot) {
        // Resizing may move a buffer, so the tables must take the pointers anew each time.
        input_table_[slot] = resize(channels_[slot]->input);
        output_table_[slot] = resize(channels_[slot]->output);
        delayed_table_[slot] = resize(channels_[slot]->delayed);
        // Holds samples at the processing rate: 1024 of the host's at factor 4 need 4096.
        if (difference_) channels_[slot]->unprocessed.resize(static_cast<size_t>(samples) * oversampler_.Factor());
    });
    buffer_size_ = samples;
}

int32_t YAudioPluginProcessing::TotalLatency() {
    // The effect counts at the processing rate, the host at its own: 100 samples of the effect at
    // factor 4 and 20 of the oversampler make 45.
    return plugin_.GetEffectLatency() / oversampler_.Factor() + oversampler_.Latency();
}

int32_t YAudioPluginProcessing::TailLength() {
    const int32_t tail = plugin_.GetEffectTailLength();
    return tail < 0 ? -1 : tail / oversampler_.Factor() + oversampler_.TailLength();
}

// --- a block ---

void YAudioPluginProcessing::Process(float** inputs, float** outputs, int32_t count, bool replacing) {
    if (!outputs[0] || count < 1) return;
    if (channels_.empty()) throw YException("Processing is not prepared.");
    if (count > buffer_size_) SetBufferSize(count);
    // All inputs are copied before anything is written, so the host may pass the same buffers for
    // input and output.
    ReadInputs(inputs, count);
    if (oversampler_.Factor() == 1) {
        ProcessChannelMode(input_table_, output_table_, count);
    } else {
        Table fast_inputs = {}, fast_outputs = {};
        ForEachChannel([&](int32_t slot) {
            YOversampler::Channel& channel = channels_[slot]->fast;
            oversampler_.Upsample(channel, input_table_[slot], count);
            fast_inputs[slot] = channel.Input();
            fast_outputs[slot] = channel.Output();
        });
        ProcessChannelMode(fast_inputs, fast_outputs, count * oversampler_.Factor());
        ForEachChannel([&](int32_t slot) { oversampler_.Downsample(channels_[slot]->fast, output_table_[slot], count); });
    }
    if (gain_compensator_) {
        // Measures the delayed input, because that is the one in step with the output that the
        // gain is applied to.
        if (input_groups_ > 0) gain_compensator_->MeasureInput(delayed_table_.data(), count);
        gain_compensator_->ApplyToOutput(output_table_.data(), count);
    }
    // Comes after the gain compensation, so that a gain which raises the level is still limited.
    if (limit_) ForEachChannel([&](int32_t slot) { channels_[slot]->limiter.Process(output_table_[slot], count); });
    WriteOutputs(outputs, count, replacing);
}

// Copies of the host's channels. One that is missing among them is like the one before it, and so is the second of a
// pair when the track is mono; what lies beyond them is silent.
void YAudioPluginProcessing::ReadInputs(float** inputs, int32_t count) {
    const int32_t host_inputs = plugin_.host_inputs_;
    // Without a known number all 8 channels of a group count as possible, and the null entries
    // decide.
    const int32_t given = host_inputs > 0 ? host_inputs : kYGroupSize;
    const int32_t filled = given == 1 && plugin_.channels_per_group_ == 2 ? 2 : given;
    const float* source = nullptr;
    ForEachChannel([&](int32_t slot) {
        const int32_t group = slot / kYGroupSize, channel = slot % kYGroupSize;
        // Forgets the source at the start of a group, so a side-chain without channels doesn't
        // inherit the main signal. With 2 given, a missing channel 1 repeats channel 0, while
        // channel 2 is silent.
        if (channel == 0 || channel >= filled) source = nullptr;
        // The group is tested first, so `inputs` isn't read at all for a plug-in without inputs.
        if (group < input_groups_ && channel < given && inputs[slot]) source = inputs[slot];
        if (!source || std::fabs(source[0]) > kBrokenInput) {
            YSignal_Set_F32(kDenormalGuard, input_table_[slot], count);
        } else {
            YSignal_AddConstant_F32(source, kDenormalGuard, input_table_[slot], count);
        }
        // Runs in each block, bypassed or not, so the delayed signal is ready whenever the bypass
        // is switched on.
        channels_[slot]->latency.Process(input_table_[slot], delayed_table_[slot], count);
    });
}

void YAudioPluginProcessing::WriteOutputs(float** outputs, int32_t count, bool replacing) {
    // The bypass only chooses another source here. The effect has run all the same, and the delay
    // gives both sources the same latency.
    const Table& results = plugin_.bypass_ ? delayed_table_ : output_table_;
    for (int32_t slot = 0; slot < output_groups_ * kYGroupSize; ++slot) {
        float* destination = outputs[slot];
        if (!destination) continue;
        // Channels from width_ upwards have no result: they become silent when replacing and stay
        // as they are when adding.
        const bool processed = slot % kYGroupSize < width_;
        if (processed && replacing)
            YSignal_Copy_F32(results[slot], destination, count);
        else if (processed)
            YSignal_AddInPlace_F32(results[slot], destination, count);
        else if (replacing)
            YSignal_Zero_F32(destination, count);
    }
}

// --- around the effect, at the processing rate ---

void YAudioPluginProcessing::ProcessChannelMode(Table& inputs, Table& outputs, int32_t count) {
    if (difference_) {
        ForEachChannel([&](int32_t slot) {
            Channel& channel = *channels_[slot];
            // Taken before the channel mode, because ProcessPairs and the effect may change the
            // input buffers in place.
            channel.unprocessed_latency.Process(inputs[slot], channel.unprocessed.data(), count);
        });
    }
    // The conditions for pairs match those in GetEffectOutputChannelCount; if they differed, the
    // effect would be prepared for another number of channels than it gets.
    if (mode_ == YChannelMode::Surround)
        ProcessSurround(inputs, outputs, count);
    else if (mode_ != YChannelMode::LeftRight && input_groups_ > 0 && width_ == 2)
        ProcessPairs(inputs, outputs, count);
    else
        RunEffect(inputs, outputs, count);
    // By now the channel mode has been undone, so both signals are in the host's channel layout,
    // and what remains is the effect's change.
    if (difference_) {
        ForEachChannel([&](int32_t slot) {
            YSignal_SubtractInPlace_F32(channels_[slot]->unprocessed.data(), outputs[slot], count);
        });
    }
}

// The effect sees only the enabled channels, packed together.
void YAudioPluginProcessing::ProcessSurround(Table inputs, Table outputs, int32_t count) {
    int32_t packed = 0;
    ForEachChannel([&](int32_t slot) {
        const int32_t channel = slot % kYGroupSize;
        if (channel == 0) packed = slot;
        // With channels 0, 2 and 3 enabled, entries 0, 1 and 2 point to their buffers. An entry is
        // overwritten only once its own slot has been reached, so no pointer is lost. The tables
        // are copies, and the caller's keep their order.
        if (surround_enabled_[channel]) {
            inputs[packed] = inputs[slot];
            outputs[packed++] = outputs[slot];
        } else {
            channels_[slot]->pass.Process(inputs[slot], outputs[slot], count);
        }
    });
    RunEffect(inputs, outputs, count);
}

void YAudioPluginProcessing::ProcessPairs(Table inputs, Table outputs, int32_t count) {
    const YChannelModeSteps& steps = YGetChannelModeSteps(mode_);
    const auto for_each_pair = [&](auto&& work) {
        for (int32_t first = 0; first < std::max(input_groups_, output_groups_) * kYGroupSize; first += kYGroupSize) {
            work(first, first + 1);
        }
    };
    // The outputs are exchanged along with the inputs, so that the effect writes each result into
    // the buffer of the channel it came from.
    for_each_pair([&](int32_t a, int32_t b) {
        if (steps.mid_side) YMidSideEncode(inputs[a], inputs[b], count);
        if (steps.exchange) {
            std::swap(inputs[a], inputs[b]);
            std::swap(outputs[a], outputs[b]);
        }
        if (steps.silence_second) YSignal_Zero_F32(inputs[b], count);
        if (steps.invert_second) YSignal_MultiplyConstantInPlace_F32(-1, inputs[b], count);
    });
    RunEffect(inputs, outputs, count);
    // Undoes the steps in reverse order. The second channel is passed on first, while inputs[b]
    // and outputs[b] still belong together; decoding needs the outputs back in their places. The
    // inputs stay exchanged, as this table is a copy.
    for_each_pair([&](int32_t a, int32_t b) {
        if (steps.first_only) channels_[b]->pass.Process(inputs[b], outputs[b], count);
        if (steps.exchange) std::swap(outputs[a], outputs[b]);
        if (steps.mid_side) YMidSideDecode(outputs[a], outputs[b], count);
    });
}

void YAudioPluginProcessing::RunEffect(Table& inputs, Table& outputs, int32_t count) {
    const auto run = [this](Table& in, Table& out, int32_t length) {
        plugin_.Process(input_groups_ > 0 ? in.data() : nullptr, out.data(), length);
    };
    // Both lengths count samples at the processing rate, so pieces of 32 at factor 4 last 8
    // samples of the host's.
    const bool gliding = interpolation_.Prepare(count, count > plugin_.gliding_block_size_);
    const int32_t longest =
        gliding ? std::min(plugin_.gliding_block_size_, plugin_.longest_effect_block_) : plugin_.longest_effect_block_;
    if (count <= longest) {
        run(inputs, outputs, count);
        return;
    }
    const double position = plugin_.position;
    // Runs on both ways out, so the song position is back at the start of the block even when the
    // effect throws.
    const auto finish = [&] {
        plugin_.position = position;
        if (!gliding) return;
        interpolation_.Finish();
        plugin_.OnParameterUpdate();
    };
    try {
        // Copies, because the pointers move on with each piece and the caller still needs the
        // starts of its buffers.
        Table in = inputs, out = outputs;
        for (int32_t done = 0; done < count;) {
            // While gliding in pieces of 32, a block of 100 is done as 32, 32, 32 and 4, with the
            // parameters moved to 0, 32, 64 and 96.
            const int32_t length = std::min(longest, count - done);
            if (gliding) {
                interpolation_.MoveTo(done);
                plugin_.OnParameterUpdate();
            }
            // Computed from the start of the block each time, so rounding errors don't add up over
            // the pieces.
            if (plugin_.advance_song_position_) plugin_.position = position + done * plugin_.QuarterNotesPerSample();
            run(in, out, length);
            ForEachChannel([&](int32_t slot) {
                in[slot] += length;
                out[slot] += length;
            });
            done += length;
        }
    } catch (...) {
        finish();
        throw;
    }
    finish();
}
