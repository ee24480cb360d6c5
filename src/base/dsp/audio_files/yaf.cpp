/*
 * Loads a file that has a 60-byte header followed by one channel after the other, each as 32-bit
 * integers. The size that the header promises is checked against what the stream still holds
 * before samples are allocated; then each channel is read in blocks and converted to float.
 */
#include <cmath>
#include <cstring>

#include "base/dsp/audio_files/audio_file.h"

namespace {

struct Header {  // little-endian
    char magic[4];
    char reserved[32];
    int32_t sample_rate, channels, length;
    float scale;  // of the full range of 32 bits
    char reserved_too[8];
};
static_assert(sizeof(Header) == 60);

}  // namespace

void YAudioSampleBuffer::LoadYAF(YStream& stream) {
    Header header;
    if (stream.Read(&header, sizeof header) < static_cast<int32_t>(sizeof header)) {
        YThrowInvalidAudioFile("No YAF header found.");
    }
    const bool is_valid = std::memcmp(header.magic, "YAF1", 4) == 0 && YIsSampleRate(header.sample_rate) &&
                          header.channels > 0 && header.length > 0 && std::isfinite(header.scale);
    if (!is_valid) YThrowInvalidAudioFile("Invalid YAF header.");

    static constexpr YString kNoSamples = "Could not load samples.";
    // Starts in 64 bits, as 2 channels of 1,000,000,000 samples are 8,000,000,000 bytes. Channels
    // beyond kMaxChannels aren't counted, since they are not read.
    const int64_t size = int64_t{std::min(header.channels, kMaxChannels)} * header.length * 4;
    if (stream.GetSize() - stream.GetPosition() < size) YThrowInvalidAudioFile(kNoSamples);

    sample_rate = header.sample_rate;
    scale = header.scale;
    bits_per_sample = 32;
    source_is_float = false;
    Allocate(header.channels, header.length);
    for (auto& channel : channels_) {
        int32_t block[1024];
        for (int32_t position = 0; position < header.length; position += std::size(block)) {
            const auto count = std::min<int32_t>(header.length - position, std::size(block));
            if (stream.Read(block, count * 4) < count * 4) YThrowInvalidAudioFile(kNoSamples);
            // Index 0 is the zero before the first sample. INT32_MAX becomes the header's scale,
            // so a scale of 1 gives full scale at 1.
            std::transform(block, block + count, channel.data() + 1 + position, [&](int32_t value) {
                return static_cast<float>(value * (double{header.scale} / INT32_MAX));
            });
        }
    }
}
