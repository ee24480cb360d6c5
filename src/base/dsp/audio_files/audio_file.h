#pragma once

#include <cstdint>

#include "base/dsp/audio_files/sample_buffer.h"
#include "base/streams/stream.h"

// What the readers of audio file formats share.

// How a file stores its frames: a sample of each channel after the other.
struct YSampleFormat {
    int32_t FrameSize() const { return channels * bits / 8; }

    int32_t channels = 0;
    int32_t bits = 0;         // 8, 16, 24, 32 or 64
    bool is_float = false;    // when there are 32 or 64 bits
    bool big_endian = false;  // as in AIFF, where 8-bit samples are signed, too
};

// Throws "Invalid file contents. " followed by the reason.
[[noreturn]] void YThrowInvalidAudioFile(const YString& reason);

// Throws "Could not read required data from stream." at the end.
template <typename Number>
Number YReadBigEndian(YStream& stream) {
    uint8_t bytes[sizeof(Number)];
    stream.ReadRequired(bytes, sizeof bytes);
    Number number = 0;
    for (const uint8_t byte : bytes) number = static_cast<Number>(number << 8 | byte);
    return number;
}

// A rate that a header may claim. Anything else would turn a small file into gigabytes when it is resampled.
constexpr bool YIsSampleRate(double rate) { return rate >= 1000 && rate < 10'000'000; }

// Converts frames to the buffer's samples from `position` on; channels that the buffer lacks are left out. Throws
// "Invalid source bitrate.".
void YConvertInterleaved(const uint8_t* frames, int32_t count, const YSampleFormat& format, YAudioSampleBuffer& buffer,
                         int32_t position);

// Sizes the buffer and fills it with the frames in the stream's next `size` bytes. `failure` is the reason to throw
// when the stream is shorter than that.
void YLoadInterleaved(YStream& stream, int64_t size, const YSampleFormat& format, YAudioSampleBuffer& buffer,
                      const YString& failure);
