#include <mpg123.h>

#include <memory>

#include "base/core/boundary.h"
#include "base/dsp/audio_files/audio_file.h"
#include "base/dsp/audio_files/mpeg_input.h"

namespace {

struct Deleter {
    void operator()(mpg123_handle* decoder) const { mpg123_delete(decoder); }
};
using Decoder = std::unique_ptr<mpg123_handle, Deleter>;

mpg123_ssize_t Read(void* input, void* buffer, size_t size) {
    return YGuardBoundary(mpg123_ssize_t{-1}, [&]() -> mpg123_ssize_t {
        return static_cast<YMPEGInput*>(input)->Read(buffer, static_cast<int32_t>(std::min<size_t>(size, INT32_MAX)));
    });
}
off_t RefuseToSeek(void*, off_t, int) { return -1; }

// Channels and rate stay as they are in the file; null when there is no audio in it. Tags are skipped.
Decoder Open(YMPEGInput& input, YSampleFormat& format, double& sample_rate) {
    Decoder decoder(mpg123_new(nullptr, nullptr));
    if (!decoder) return nullptr;
    // With a buffer it can look ahead for the length of free-format frames.
    mpg123_param(decoder.get(), MPG123_ADD_FLAGS, MPG123_QUIET | MPG123_SKIP_ID3V2 | MPG123_SEEKBUFFER, 0);
    mpg123_format_none(decoder.get());
    const long* rates = nullptr;
    size_t count = 0;
    mpg123_rates(&rates, &count);
    for (size_t i = 0; i < count; ++i) {
        mpg123_format(decoder.get(), rates[i], MPG123_MONO | MPG123_STEREO, MPG123_ENC_SIGNED_16);
    }
    mpg123_replace_reader_handle(decoder.get(), Read, RefuseToSeek, nullptr);

    long rate = 0;
    int encoding = 0;
    if (mpg123_open_handle(decoder.get(), &input) != MPG123_OK ||
        mpg123_getformat(decoder.get(), &rate, &format.channels, &encoding) != MPG123_OK) {
        return nullptr;
    }
    format.bits = 16;
    sample_rate = static_cast<double>(rate);
    return decoder;
}

}  // namespace

void YAudioSampleBuffer::LoadMPEG(YStream& stream) {
    YMPEGInput input(stream);
    YSampleFormat format;
    const Decoder decoder = Open(input, format, sample_rate);
    if (!decoder) YThrowInvalidAudioFile("Error initializing MPEG decoder.");
    Allocate(format.channels, 0);
    bits_per_sample = format.bits;
    source_is_float = false;

    // To the end, or to the first damage that the decoder can't pass.
    int status;
    do {
        uint8_t block[16384];
        size_t size = 0;
        status = mpg123_read(decoder.get(), block, sizeof block, &size);
        const int32_t position = Length();
        const int32_t count = static_cast<int32_t>(size) / format.FrameSize();
        if (count > INT32_MAX - 2 - position) YThrowInvalidAudioFile("Error decompressing MPEG stream.");
        SetLength(position + count);
        YConvertInterleaved(block, count, format, *this, position);
    } while (status == MPG123_OK);
    if (Length() == 0 && status != MPG123_DONE) YThrowInvalidAudioFile("Error decompressing MPEG stream.");
}
