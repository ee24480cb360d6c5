/*
 * Cuts blocks of any length at the hop boundaries, plays the finished hop while the next one comes
 * in, and filters a new frame whenever a hop is full. Buffers hold the newest sample first, so
 * missing_ both counts the samples still wanted and tells where they go. Prepare must run first,
 * since it sizes the channels and makes the window.
 */
#include "audio/product/zero_phase.h"

#include <algorithm>
#include <array>

#include "base/primitives/vector/vector.h"

void YZeroPhaseFilter::Prepare(int32_t channels, int32_t capacity) {
    channels_.resize(static_cast<size_t>(channels));
    window_.Generate(2 * kTaper, YSignalWindowShape::Hann);
    backward_.Prepare(channels, capacity);
    forward_.Prepare(channels, capacity);
    Reset();
}

void YZeroPhaseFilter::Reset() {
    for (Channel& channel : channels_) {
        for (auto* buffer : {&channel.input, &channel.frame, &channel.output}) std::ranges::fill(*buffer, 0.0f);
    }
    missing_ = kHop;
    forward_.Reset();
}

void YZeroPhaseFilter::Process(const YSectionSet& set, const float* const* sources, float* const* destinations,
                               int32_t count) {
    for (int32_t done = 0; done < count;) {
        // A run ends at the hop boundary at the latest. With 16384 missing, a block of 512 fills
        // input from 15872 on and plays the same stretch of output, each reversed.
        const int32_t run = std::min(count - done, missing_);
        missing_ -= run;
        std::array<float*, YSectionFader::kMaxChannels> played;
        for (size_t c = 0; c < channels_.size(); ++c) {
            const float* output = &channels_[c].output[missing_];
            played[c] = destinations[c] + done;
            std::reverse_copy(sources[c] + done, sources[c] + done + run, &channels_[c].input[missing_]);
            std::reverse_copy(output, output + run, played[c]);
        }
        forward_.Process(played.data(), played.data(), run);
        // Comes after the forward pass, which must finish the old hop before it is told to fade.
        if (missing_ == 0) ProcessFrame(set);
        done += run;
    }
}

void YZeroPhaseFilter::ProcessFrame(const YSectionSet& set) {
    // Every frame is run from its newest sample backwards, so nothing may remain from the frame
    // before.
    backward_.Reset();
    backward_.Load(set);
    forward_.FadeTo(set, kTaper, kTaper);

    const float* from_silence = window_.Values();
    const float* to_silence = from_silence + kTaper;
    std::array<float*, YSectionFader::kMaxChannels> frames;
    for (size_t c = 0; c < channels_.size(); ++c) {
        float* input = channels_[c].input.data();
        float* frame = channels_[c].frame.data();
        frames[c] = frame;
        // Has to happen before the frame is overwritten below.
        std::copy_n(frame + kFalling, kHop, channels_[c].output.data());  // what the frame before gives to this hop

        YSignal_Multiply_F32(input + kFalling, from_silence, frame + kFalling, kTaper);
        std::copy_n(input + kFull, kTaper, frame + kFull);
        YSignal_Multiply_F32(input + kRising, to_silence, frame + kRising, kTaper);
        std::fill_n(frame + kRinging, kTaper, 0.0f);
        // Only now, since the old rising part has just been used.
        std::copy_n(input + kFalling, kTaper, input + kRising);  // the next frame rises where this one falls
    }

    backward_.Process(frames.data(), frames.data(), kFrame);

    for (Channel& channel : channels_) {
        float* frame = channel.frame.data();
        // Lets the ringing end in silence at the frame's oldest sample instead of breaking off.
        YSignal_Multiply_F32(frame + kRinging, to_silence, frame + kRinging, kTaper);
        YSignal_AddInPlace_F32(frame + kRising, channel.output.data(), kHop);
    }
    missing_ = kHop;
}
