/*
 * Keeps the padded channel storage and renders it at other speeds by cubic interpolation. Allocate
 * and SetLength check the size through RequireRoom before they touch channels_. Resample renders
 * into a temporary buffer and takes over its channels. Rendering counts on the zeros around each
 * channel and limits its positions so that no read goes past them.
 */
#include "base/dsp/audio_files/sample_buffer.h"

#include <cmath>

#include "base/core/exception.h"
#include "base/dsp/catmull_rom.h"
#include "base/dsp/vector_block.h"

namespace {

// The samples at position, position + step, ... Reads one sample before and two behind each of these positions.
void InterpolateCubic(float* destination, int32_t count, const float* samples, double position, double step) {
    for (int32_t i = 0; i < count; ++i) {
        const double exact = position + i * step;
        // Truncating rounds down only because the caller passes no negative position. 2.25 gives
        // index 2 and a fraction of 0.25, and samples 1 to 4 are read.
        const auto index = static_cast<int32_t>(exact);
        const float* around = samples + index;
        destination[i] = static_cast<float>(YCatmullRom(around[-1], around[0], around[1], around[2], exact - index));
    }
}

}  // namespace

void YAudioSampleBuffer::RequireRoom(int32_t channels, int64_t length) {
    if (channels * length <= kMaxSamples) return;
    throw YException(YTranslate("The audio file is too long."), YErrorCategory::InvalidArgument);
}

void YAudioSampleBuffer::Allocate(int32_t channels, int64_t length) {
    source_channels = channels;
    channels = std::clamp(channels, 1, kMaxChannels);
    RequireRoom(channels, length);
    channels_.clear();  // never holds the old and the new samples at once
    channels_.resize(static_cast<size_t>(channels));
    for (auto& channel : channels_) channel.resize(static_cast<size_t>(length) + 2);
}

void YAudioSampleBuffer::SetLength(int64_t length) {
    RequireRoom(Channels(), length);
    for (auto& channel : channels_) {
        channel.resize(static_cast<size_t>(length) + 2);
        // Shortening from 3 samples to 1 leaves an old sample in the last slot, which has to be
        // zero again for interpolation.
        channel.back() = 0;
    }
}

void YAudioSampleBuffer::Resample(double new_rate) {
    const double ratio = sample_rate / new_rate;
    YAudioSampleBuffer resampled;
    resampled.Allocate(Channels(), static_cast<int64_t>(Length() / ratio));
    RenderResampled(resampled, resampled.Length(), 0, ratio);
    // The details about the source file stay those of this buffer; the temporary one gives just
    // its samples.
    channels_ = std::move(resampled.channels_);
    sample_rate = new_rate;
}

void YAudioSampleBuffer::RenderResampled(YAudioSampleBuffer& destination, int32_t count, double position, double step,
                                         float gain, float pan) const {
    // Samples before the start of this buffer, and how many of the others lie before its end
    const auto lead = position < 0 ? static_cast<int32_t>(std::min<double>(count, std::ceil(-position / step))) : 0;
    // Position -3 with step 2 gives a lead of 2 and continues at 1. The maximum catches a sum that
    // rounding leaves just below 0.
    position = std::max(position + lead * step, 0.0);
    // With 10 samples, from position 0 in steps of 1, this gives 9: the last one, at 8, reads up
    // to the zero behind the samples.
    const auto rendered = static_cast<int32_t>(std::clamp<double>((Length() - position - 1) / step, 0, count - lead));

    constexpr float kCentred = 1e-20f;
    const bool panned = std::fabs(pan) >= kCentred && destination.Channels() == 2;
    for (int32_t c = 0; c < destination.Channels(); ++c) {
        float* output = destination.Channel(c);
        std::fill_n(output, lead, 0.0f);
        std::fill(output + lead + rendered, output + count, 0.0f);
        output += lead;

        InterpolateCubic(output, rendered, Channel(c % Channels()), position, step);
        // At pan 0.5 and gain 1 the left side drops to 0.5, while the right one keeps its own
        // level and gets half of the left added.
        const bool fades = panned && (c == 0) == (pan > 0);
        const float own_gain = fades ? gain * (1 - std::fabs(pan)) : gain;
        if (own_gain != 1) YVectorScale(output, rendered, own_gain);
        if (!panned || fades) continue;

        const float* other = Channel((1 - c) % Channels());
        float block[256];
        for (int32_t done = 0; done < rendered; done += std::size(block)) {
            const auto size = std::min<int32_t>(rendered - done, std::size(block));
            InterpolateCubic(block, size, other, position + done * step, step);
            YVectorMultiplyAdd(output + done, block, size, gain * std::fabs(pan));
        }
    }
}
