/*
 * Runs the effect on the host's blocks with everything that surrounds it. Prepare builds the
 * channels, delays and buffers from the settings, and has to come before the first Process. A
 * block is copied and cleaned, upsampled if asked, split by the channel mode, given to the effect
 * in pieces, and then goes through downsampling, gain compensation, limiter and bypass fade to the
 * host. A copy of the input, delayed by the total latency, runs alongside for bypass, compensation
 * and channels that the effect doesn't get. The tables hold one pointer per slot into the buffers
 * of the channels.
 */
#include "audio/plugin/processing/audio_plugin_processing.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/dsp/denormal_guard.h"
#include "base/dsp/vector_block.h"
#include "base/primitives/vector/vector.h"

namespace {

constexpr float kBrokenInput = 100000;  // a sample beyond this is no audio, nor is a block that begins with one
constexpr float kBrokenOutput = 1e15f;  // its square is still a float

}  // namespace

// A slot is the group times kYGroupSize plus the channel, so narrower groups leave gaps between
// their slots. The larger number of groups counts, which covers plug-ins with more outputs than
// inputs and the reverse.
template <typename Work>
void YAudioPluginProcessing::ForEachChannel(int32_t first, int32_t end, Work&& work) {
    for (int32_t group = 0; group < std::max(input_groups_, output_groups_); ++group) {
        for (int32_t channel = first; channel < end; ++channel) work(group * kYGroupSize + channel);
    }
}

// --- configuration ---

int32_t YAudioPluginProcessing::GetChannelCount() const {
    // A negative number means that the host forces none.
    const int32_t channels = host_.forced_channels >= 0 ? host_.forced_channels.Get() : description_.channels_per_group;
    return std::min(channels, kYGroupSize);
}

int32_t YAudioPluginProcessing::GetCoreOutputChannelCount() const {
    // Outside surround mode the effect gets two channels at most. Process fills the others of a
    // wider track.
    return settings_.channel_mode == YChannelMode::Surround ? GetChannelCount() : std::min(GetChannelCount(), 2);
}

int32_t YAudioPluginProcessing::GetEffectOutputChannelCount() const {
    const int32_t channels = GetCoreOutputChannelCount();
    if (settings_.channel_mode == YChannelMode::Surround) {
        const auto& enabled = settings_.surround_enabled;
        // Has to agree with ProcessSurround, which packs just as many channels for the effect.
        return static_cast<int32_t>(std::count(enabled.begin(), enabled.begin() + channels, true));
    }
    const bool pair = channels == 2 && !description_.input_names.IsEmpty();  // the modes do nothing to other layouts
    return pair && YGetChannelModeSteps(settings_.channel_mode).first_only ? 1 : channels;
}

void YAudioPluginProcessing::Prepare() {
    // The member stays empty until everything is built. If a step below throws, Process refuses to
    // run instead of using half of a configuration.
    const auto old_channels = std::exchange(channels_, {});
    bypass_fade_ = {};
    effect_.PrepareEffect(GetEffectOutputChannelCount(), transport_.sample_rate);
    input_groups_ = std::min(description_.GetInputGroupCount(), kYMaxGroups);
    output_groups_ = std::min(description_.GetOutputGroupCount(), kYMaxGroups);
    width_ = GetChannelCount();
    processed_ = GetCoreOutputChannelCount();
    // The audio code takes the channel mode and the difference output from this copy, so they keep
    // matching the delays and buffers made here even when the settings change before the next
    // Prepare.
    prepared_ = settings_;
    const double rate = host_.sample_rate;
    const int32_t longest_block = std::max(host_.longest_block.Get(), 1);
    oversampler_ = YOversampler(rate, settings_.upsampling, settings_.high_quality_upsampling);
    // Modes other than surround need a pair. Any other layout is compensated as plain left and
    // right.
    const bool has_mode = prepared_.channel_mode == YChannelMode::Surround || processed_ == 2;
    gain_compensator_.emplace(YGainCompensator::Format{
        .window = settings_.GainWindow(),
        .channels = processed_,
        .sample_rate = rate,
        .effect_factor = oversampler_.Factor(),
        .effect_lead = oversampler_.Latency() / 2,
        .latency = TotalLatency(),
        .split = {has_mode ? prepared_.channel_mode : YChannelMode::LeftRight, prepared_.surround_enabled}});
    EndCompensationFade();
    limiter_fade_ = downsampling_fade_ = {};

    std::vector<std::unique_ptr<Channel>> channels(kYMaxChannels);
    ForEachChannel(0, width_, [&](int32_t slot) {
        channels[slot] = std::make_unique<Channel>(rate);
        if (!old_channels.empty() && old_channels[slot]) {  // in bypass the sound goes on
            channels[slot]->latency = std::move(old_channels[slot]->latency);
        }
        channels[slot]->latency.SetLength(TotalLatency());
    });
    ForEachChannel([&](int32_t slot) {
        // These delays run at the processing rate, so they take the effect's latency undivided,
        // unlike TotalLatency.
        channels[slot]->pass.SetLength(effect_.GetEffectLatency());
        if (prepared_.difference_output) channels[slot]->unprocessed_latency.SetLength(effect_.GetEffectLatency());
        oversampler_.Prepare(channels[slot]->fast, longest_block);
    });
    channels_ = std::move(channels);
    // Has to come after the channels are in place, as it resizes their buffers.
    SetBufferSize(longest_block);
}

void YAudioPluginProcessing::EndCompensationFade() {
    compensation_fade_ = {};
    compensation_fade_.Follow(Compensates() ? 1 : 0, 0, 0);
}

void YAudioPluginProcessing::SetBufferSize(int32_t samples) {
    // If an allocation throws, the size stays 0 and the next block tries again.
    buffer_size_ = 0;  // until all are there
    const auto resize = [samples](std::vector<float>& buffer) {
        buffer.resize(static_cast<size_t>(samples));
        return buffer.data();
    };
    ForEachChannel(0, width_, [&](int32_t slot) {
        // Resizing may move a buffer, so its pointer is fetched anew each time.
        input_table_[slot] = resize(channels_[slot]->input);
        output_table_[slot] = resize(channels_[slot]->output);
        delayed_table_[slot] = resize(channels_[slot]->delayed);
        if (prepared_.difference_output) {
            channels_[slot]->unprocessed.resize(static_cast<size_t>(samples) * oversampler_.Factor());
        }
    });
    buffer_size_ = samples;
}

int32_t YAudioPluginProcessing::TotalLatency() {
    // In samples of the host: an effect latency of 512 at factor 4 counts as 128, and the
    // oversampler adds its own.
    return effect_.GetEffectLatency() / oversampler_.Factor() + oversampler_.Latency();
}

void YAudioPluginProcessing::FollowSettings() {
    if (gain_compensator_->Window() != settings_.GainWindow()) gain_compensator_->ListenAnew(settings_.GainWindow());
}

void YAudioPluginProcessing::FadeToNewEffect() {
    // The next block takes the new values at once, since a glide from the old ones would cross
    // settings that belong to neither sound.
    interpolation_.Restart();
    effect_.FadeToNewSettings();
}

int32_t YAudioPluginProcessing::TailLength() {
    const int32_t tail = effect_.GetEffectTailLength();
    // Any negative tail is passed on as -1. Divided by 4, for example, -1 would become 0 and mean
    // no tail.
    return tail < 0 ? -1 : tail / oversampler_.Factor() + oversampler_.TailLength();
}

// --- a block ---

void YAudioPluginProcessing::Process(float** inputs, float** outputs, int32_t count, bool replacing, bool bypass) {
    if (!outputs[0] || count < 1) return;
    if (channels_.empty()) throw YException("Processing is not prepared.");
    if (count > buffer_size_) SetBufferSize(count);
    ReadInputs(inputs, count);
    if (Compensates() && !IsCompensating()) gain_compensator_->Start();
    compensation_fade_.Follow(Compensates() ? 1 : 0, SamplesIn(0.1), count);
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
        // The fade is counted in samples of the host, because Downsample delivers its output at
        // that rate.
        downsampling_fade_.Follow(effect_.NeedsDownsamplingFilter() ? 1 : 0, SamplesIn(0.01), count);
        ForEachChannel([&](int32_t slot) {
            oversampler_.Downsample(channels_[slot]->fast, output_table_[slot], count, downsampling_fade_);
        });
    }
    const YSoundReport sound = effect_.ReportSound();  // in any case, or an old fade would be told later
    if (IsCompensating()) {
        if (sound.fade_length > 0) EndCompensationFade();  // the new sound has its share from the start
        gain_compensator_->Process(effect_, sound, input_groups_ > 0 ? delayed_table_.data() : nullptr,
                                   output_table_.data(), count, compensation_fade_);
    }
    limiter_fade_.Follow(settings_.limiter ? 1 : 0, SamplesIn(0.01), count);
    // The limiter goes on after it is switched off until its fade has ended.
    if (settings_.limiter || limiter_fade_.IsFading()) {
        ForEachChannel(
            [&](int32_t slot) { channels_[slot]->limiter.Process(output_table_[slot], count, limiter_fade_); });
    }
    ForEachChannel(processed_, width_, [&](int32_t slot) {  // of a surround track in a stereo mode
        // These channels are unchanged, so their difference is silence.
        if (prepared_.difference_output) {
            YSignal_Zero_F32(output_table_[slot], count);
        } else {
            std::copy_n(delayed_table_[slot], count, output_table_[slot]);
        }
    });
    // Bypass is decided only here. The effect runs in bypass too, so its state is up to date when
    // the sound fades back.
    WriteOutputs(FadeBypass(bypass, count), outputs, count, replacing);
}

// Copies of the host's channels. One that is missing among them is like the one before it, and so is the second of a
// pair when the track is mono; what lies beyond them is silent.
void YAudioPluginProcessing::ReadInputs(float** inputs, int32_t count) {
    const int32_t host_inputs = host_.inputs;
    // Without a count from the host a whole group is assumed, and the null pointers tell which
    // channels are missing.
    const int32_t given = host_inputs > 0 ? host_inputs : kYGroupSize;
    // For a mono track in stereo processing this is 2: channel 1 isn't read from the host but
    // keeps the source of channel 0.
    const int32_t filled = given == 1 && processed_ == 2 ? 2 : given;
    const float* source = nullptr;
    ForEachChannel(0, width_, [&](int32_t slot) {
        const int32_t group = slot / kYGroupSize, channel = slot % kYGroupSize;
        // The source is carried from channel to channel. Clearing it at the start of a group keeps
        // a missing channel from copying the group before.
        if (channel == 0 || channel >= filled) source = nullptr;
        if (group < input_groups_ && channel < given && inputs[slot]) source = inputs[slot];
        if (!source || std::fabs(source[0]) > kBrokenInput) {
            YSignal_Set_F32(kYDenormalGuard, input_table_[slot], count);
        } else {
            YVectorDropBroken(input_table_[slot], source, count, kBrokenInput, kYDenormalGuard);
        }
        // Runs for silent channels as well, so the delay stays in step with the processed signal.
        channels_[slot]->latency.Process(input_table_[slot], delayed_table_[slot], count);
    });
}

// The signal to be heard. While it changes between the processed one and the delayed input, a mix of both.
const YAudioPluginProcessing::Table& YAudioPluginProcessing::FadeBypass(bool bypass, int32_t count) {
    constexpr double kFadeSeconds = 0.01;
    // At 48000 samples a second the fade takes 480.
    bypass_fade_.Follow(bypass ? 1 : 0, static_cast<int32_t>(kFadeSeconds * host_.sample_rate), count);
    if (!bypass_fade_.IsFading()) return bypass ? delayed_table_ : output_table_;
    ForEachChannel(0, width_, [&](int32_t slot) {
        const float* input = delayed_table_[slot];
        float* samples = output_table_[slot];
        // At 0 the processed sample stays, at 1 the input replaces it. With 0.25, a sample of 0.8
        // and an input of 0.4 give 0.7.
        for (int32_t i = 0; i < count; ++i) samples[i] += bypass_fade_.At(i) * (input[i] - samples[i]);
    });
    return output_table_;
}

// No infinity leaves the plug-in: a host's mixer would keep it.
void YAudioPluginProcessing::WriteOutputs(const Table& results, float** outputs, int32_t count, bool replacing) {
    for (int32_t slot = 0; slot < output_groups_ * kYGroupSize; ++slot) {
        float* destination = outputs[slot];
        if (!destination) continue;
        const bool has_result = slot % kYGroupSize < width_;
        if (has_result && replacing) {
            YVectorDropBroken(destination, results[slot], count, kBrokenOutput, 0);
        } else if (has_result) {
            // Cleaned in the plug-in's own buffer before adding, because the destination already
            // holds sound from others.
            YVectorDropBroken(results[slot], results[slot], count, kBrokenOutput, 0);
            YSignal_AddInPlace_F32(results[slot], destination, count);
        } else if (replacing) {
            YSignal_Zero_F32(destination, count);
        }
    }
}

// --- around the effect, at the processing rate ---

void YAudioPluginProcessing::ProcessChannelMode(Table& inputs, Table& outputs, int32_t count) {
    // The copy is taken first, since ProcessPairs changes the inputs in place. It is delayed by
    // the effect's latency to line up with the output it is subtracted from.
    if (prepared_.difference_output) {
        ForEachChannel([&](int32_t slot) {
            Channel& channel = *channels_[slot];
            channel.unprocessed_latency.Process(inputs[slot], channel.unprocessed.data(), count);
        });
    }
    if (prepared_.channel_mode == YChannelMode::Surround) {
        ProcessSurround(inputs, outputs, count);
    } else if (prepared_.channel_mode != YChannelMode::LeftRight && input_groups_ > 0 && processed_ == 2) {
        ProcessPairs(inputs, outputs, count);
    } else {
        RunEffect(inputs, outputs, count);
    }
    effect_.FeedFinalOutputMeters(outputs.data(), processed_, count);
    // The memory of what follows would keep an overflow for good.
    if (oversampler_.Factor() > 1 || IsCompensating() || settings_.limiter) {
        ForEachChannel([&](int32_t slot) { YVectorDropBroken(outputs[slot], outputs[slot], count, kBrokenOutput, 0); });
    }
    if (prepared_.difference_output) {
        ForEachChannel([&](int32_t slot) {
            YSignal_SubtractInPlace_F32(channels_[slot]->unprocessed.data(), outputs[slot], count);
        });
    }
}

// The effect sees only the enabled channels, packed together.
void YAudioPluginProcessing::ProcessSurround(Table inputs, Table outputs, int32_t count) {
    // Both tables are copies, so the caller's order stays. The packed slot is never ahead of the
    // current one, so no pointer is overwritten before it is read. With channels 0 and 2 of a
    // group enabled, the effect gets them as 0 and 1, and channel 1 is only delayed.
    int32_t packed = 0;
    ForEachChannel([&](int32_t slot) {
        const int32_t channel = slot % kYGroupSize;
        if (channel == 0) packed = slot;
        if (prepared_.surround_enabled[channel]) {
            inputs[packed] = inputs[slot];
            outputs[packed++] = outputs[slot];
        } else {
            channels_[slot]->pass.Process(inputs[slot], outputs[slot], count);
        }
    });
    RunEffect(inputs, outputs, count);
}

void YAudioPluginProcessing::ProcessPairs(Table inputs, Table outputs, int32_t count) {
    const YChannelModeSteps& steps = YGetChannelModeSteps(prepared_.channel_mode);
    const auto for_each_pair = [&](auto&& work) {
        for (int32_t first = 0; first < std::max(input_groups_, output_groups_) * kYGroupSize; first += kYGroupSize) {
            work(first, first + 1);
        }
    };
    for_each_pair([&](int32_t a, int32_t b) {
        steps.Take(inputs[a], inputs[b], count);
        // Only the pointers in the local tables change places, so the effect writes its first
        // channel straight into the buffer of the second.
        if (steps.exchange) std::swap(outputs[a], outputs[b]);
    });
    RunEffect(inputs, outputs, count);
    for_each_pair([&](int32_t a, int32_t b) {
        // Comes before the swap back, while this entry still points to the buffer that the effect
        // left unfilled. The delay keeps both channels in time.
        if (steps.first_only) channels_[b]->pass.Process(inputs[b], outputs[b], count);
        if (steps.exchange) std::swap(outputs[a], outputs[b]);
        // Decoding needs both channels complete and in their original order, so it comes last.
        if (steps.mid_side) YMidSideDecode(outputs[a], outputs[b], count);
    });
}

void YAudioPluginProcessing::RunEffect(Table& inputs, Table& outputs, int32_t count) {
    const auto run = [this](Table& in, Table& out, int32_t length) {
        effect_.Process(input_groups_ > 0 ? in.data() : nullptr, out.data(), length);
    };
    effect_.PrepareForProcessingOnce(count);
    // A block no longer than one gliding piece doesn't glide but takes the new value at once.
    const bool gliding = interpolation_.Prepare(count, count > settings_.gliding_block_size);
    int32_t longest = settings_.longest_effect_block;
    // A block of 1000 samples with pieces of 64 becomes 15 full pieces and one of 40.
    if (gliding || effect_.MovesParameters()) longest = std::min(longest, settings_.gliding_block_size);
    // Never taken during a glide, because a gliding block is longer than a piece. So no glide is
    // left without Finish.
    if (count <= longest) {
        run(inputs, outputs, count);
        return;
    }
    const double position = transport_.position;
    const auto finish = [&] {
        transport_.position = position;
        if (!gliding) return;
        interpolation_.Finish();
        effect_.OnParameterUpdate();
    };
    try {
        // The pointers advance with each piece. The caller's tables must stay at the beginning, as
        // the steps after the effect read them again.
        Table in = inputs, out = outputs;
        for (int32_t done = 0, length; done < count; done += length) {
            length = std::min(longest, count - done);
            if (gliding) {
                interpolation_.MoveTo(done);
                effect_.OnParameterUpdate();
            }
            if (description_.wants_transport) {
                // Computed from the start of the block each time, so rounding errors don't add up
                // over the pieces.
                transport_.position = position + done * transport_.QuarterNotesPerSample();
            }
            run(in, out, length);
            ForEachChannel([&](int32_t slot) {
                in[slot] += length;
                out[slot] += length;
            });
        }
    } catch (...) {
        // Without this an exception would leave parameters in their glide and the transport in the
        // middle of the block.
        finish();
        throw;
    }
    finish();
}
