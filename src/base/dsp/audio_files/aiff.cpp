#include <cmath>
#include <string>

#include "base/dsp/audio_files/audio_file.h"

namespace {

std::string ReadIdentifier(YStream& stream) {
    std::string letters(4, 0);
    stream.ReadRequired(letters.data(), 4);
    return letters;
}

// An 80-bit floating-point number: sign and exponent, then a mantissa whose integer bit is stored.
double ReadExtended(YStream& stream) {
    const auto head = YReadBigEndian<uint16_t>(stream);
    const auto mantissa = static_cast<double>(YReadBigEndian<uint64_t>(stream));
    const int exponent = head & 0x7FFF;
    const double magnitude = exponent == 0x7FFF ? HUGE_VAL : std::ldexp(mantissa, exponent - 16383 - 63);
    return head & 0x8000 ? -magnitude : magnitude;
}

}  // namespace

void YAudioSampleBuffer::LoadAIFF(YStream& stream) {
    static constexpr YString kNoAIFF = "The stream is not an AIFF standard file.";
    static constexpr YString kNoSamples = "Could not load AIFF samples.";

    if (ReadIdentifier(stream) != "FORM") YThrowInvalidAudioFile(kNoAIFF);
    YReadBigEndian<uint32_t>(stream);  // the file's size
    if (ReadIdentifier(stream) != "AIFF") YThrowInvalidAudioFile(kNoAIFF);

    YSampleFormat format{.big_endian = true};
    for (;;) {
        const std::string identifier = ReadIdentifier(stream);
        int64_t size = YReadBigEndian<uint32_t>(stream);
        if (identifier == "SSND") {
            const int64_t offset = YReadBigEndian<uint32_t>(stream);
            YReadBigEndian<uint32_t>(stream);  // the size of blocks that the samples are aligned to
            size -= offset + 8;
            if (size < 0 || format.channels == 0) YThrowInvalidAudioFile(kNoSamples);
            stream.Seek(offset, YStream::kFromCurrent);
            return YLoadInterleaved(stream, size, format, *this, kNoSamples);
        }
        size += size % 2;
        if (identifier == "COMM") {
            format.channels = YReadBigEndian<uint16_t>(stream);
            YReadBigEndian<uint32_t>(stream);  // frames; the samples' own size tells as much
            format.bits = YReadBigEndian<uint16_t>(stream);
            sample_rate = std::floor(ReadExtended(stream) + 0.5);
            if (size < 18 || format.channels == 0 || !YIsSampleRate(sample_rate)) YThrowInvalidAudioFile(kNoAIFF);
            bits_per_sample = format.bits;
            source_is_float = false;
            size -= 18;
        }
        stream.Seek(size, YStream::kFromCurrent);
    }
}
