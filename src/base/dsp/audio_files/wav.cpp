/*
 * Loads a RIFF stream by walking its chunks until "data" turns up. A format chunk on the way is
 * checked and remembered, and others are skipped. The samples then go through YLoadInterleaved
 * with the remembered format, which therefore has to come before the data. Records are read
 * straight into structs, so the layouts of these must match the bytes in the file.
 */
#include <algorithm>
#include <string_view>

#include "base/dsp/audio_files/audio_file.h"

namespace {

// RIFF files are little-endian, like the processors that this runs on.
template <typename Record>
Record Read(YStream& stream, const YString& failure) {
    Record record;
    if (stream.Read(&record, sizeof record) < static_cast<int32_t>(sizeof record)) YThrowInvalidAudioFile(failure);
    return record;
}

struct Identifier {
    char letters[4];
    bool operator==(std::string_view text) const { return std::string_view(letters, sizeof letters) == text; }
};

struct FileHeader {
    Identifier riff;
    uint32_t size;
    Identifier type;
};

struct FormatChunk {
    int32_t size;
    uint16_t tag, channels;
    uint32_t sample_rate, byte_rate;
    uint16_t frame_size, bits;
};

// Follows the format when its tag is kExtensible.
struct FormatExtension {
    uint16_t size, valid_bits;
    uint32_t speakers;
    uint16_t tag;  // the first bytes of a GUID
    uint8_t family[14];
};
constexpr uint8_t kPlainFormats[] = {0, 0, 0, 0, 0x10, 0, 0x80, 0, 0, 0xAA, 0, 0x38, 0x9B, 0x71};

enum FormatTag : uint16_t { kInteger = 1, kFloat = 3, kExtensible = 0xFFFE };

}  // namespace

void YAudioSampleBuffer::LoadWave(YStream& stream) {
    const auto header = Read<FileHeader>(stream, "No WAVe header found.");
    if (header.riff != "RIFF") YThrowInvalidAudioFile("The stream is not a RIFF standard file.");
    if (header.type != "WAVE") YThrowInvalidAudioFile("Note a WAVe file.");

    YSampleFormat format;
    for (;;) {
        const auto identifier = Read<Identifier>(stream, "No chunk identifier found.");
        if (identifier == "data") break;
        if (identifier == "fmt ") {
            auto chunk = Read<FormatChunk>(stream, "No format chunk found.");
            // 40 bytes are the 16 of the plain format and the 24 of the extension.
            if (chunk.tag == kExtensible && chunk.size >= 40) {
                const auto extension = Read<FormatExtension>(stream, "No format chunk found.");
                // With another family the tag stays kExtensible, and the check below rejects the
                // file.
                if (std::ranges::equal(extension.family, kPlainFormats)) chunk.tag = extension.tag;
                // The seek below then skips just what neither record has read: 40 becomes 16,
                // which leaves 0 bytes to skip.
                chunk.size -= static_cast<int32_t>(sizeof extension);
            }
            // A length under 16 would make the seek go backwards. One above INT32_MAX reads as
            // negative and fails here, too.
            const bool is_valid = (chunk.tag == kInteger || chunk.tag == kFloat) && chunk.size >= 16 &&
                                  chunk.channels > 0 && YIsSampleRate(chunk.sample_rate);
            if (!is_valid) YThrowInvalidAudioFile("Invalid WAVe file format tag contents.");
            format = {.channels = chunk.channels, .bits = chunk.bits, .is_float = chunk.tag == kFloat};
            // Each sample has bytes that aren't used, and nothing says which.
            if (chunk.frame_size > format.FrameSize()) YThrowInvalidAudioFile("Invalid WAVe file format tag contents.");
            sample_rate = chunk.sample_rate;
            stream.Seek(chunk.size - 16, YStream::kFromCurrent);
        } else {
            const int64_t size = Read<uint32_t>(stream, "No unknown chunk length found.");
            // A chunk of odd length is followed by a filler byte, so 5 becomes 6. 64 bits keep the
            // largest length from wrapping round to 0.
            const int64_t padded_size = size + size % 2;
            if (padded_size > INT32_MAX) YThrowInvalidAudioFile("Invalid unknown chunk length.");
            stream.Seek(padded_size, YStream::kFromCurrent);
        }
    }
    const auto size = Read<uint32_t>(stream, "No data chunk length found.");
    if (size == 0) YThrowInvalidAudioFile("Invalid data chunk length.");
    // The check above accepts no format with 0 channels, so 0 means that no format chunk came
    // before the data.
    if (format.channels == 0) YThrowInvalidAudioFile("No format chunk found.");

    bits_per_sample = format.bits;
    source_is_float = format.is_float;
    YLoadInterleaved(stream, size, format, *this, "Could not load WAV samples.");
}
