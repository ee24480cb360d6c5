#define MPG123_ENUM_API  // else it needs functions that the older libraries of some hosts lack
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
    [[maybe_unused]] static const int initialized = mpg123_init();  // older libraries need it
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

// Whether the samples that follow have this format.
bool HasFormat(mpg123_handle* decoder, const YSampleFormat& format, double sample_rate) {
    long rate = 0;
    int channels = 0, encoding = 0;
    return mpg123_getformat(decoder, &rate, &channels, &encoding) == MPG123_OK && channels == format.channels &&
           static_cast<double>(rate) == sample_rate;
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

    // A quarter of a second shows that this is MPEG audio. The decoder finds some frames in everything.
    const auto is_certain = [&] { return Length() > sample_rate / 4; };
    // A damaged spot can look like the start of another format, whose samples are left out.
    bool same_format = true;
    int status;
    do {
        uint8_t block[16384];
        size_t size = 0;
        status = mpg123_read(decoder.get(), block, sizeof block, &size);
        if (same_format) {
            const int32_t position = Length();
            const int32_t count = static_cast<int32_t>(size) / format.FrameSize();
            SetLength(position + count);
            YConvertInterleaved(block, count, format, *this, position);
        }
        if (status == MPG123_NEW_FORMAT) same_format = HasFormat(decoder.get(), format, sample_rate);
        // From then on the decoder searches behind any damage for the next frame.
        if (is_certain()) mpg123_param(decoder.get(), MPG123_RESYNC_LIMIT, -1, 0);
    } while (status == MPG123_OK || status == MPG123_NEW_FORMAT);
    if (status != MPG123_DONE && !is_certain()) YThrowInvalidAudioFile("Error decompressing MPEG stream.");
}
