#include <FLAC/stream_decoder.h>

#include <cmath>
#include <memory>

#include "base/core/boundary.h"
#include "base/core/exception.h"
#include "base/core/threads/thread.h"
#include "base/dsp/audio_files/audio_file.h"
#include "base/dsp/audio_files/sample_buffer.h"
#include "base/streams/stream.h"

namespace {

// Decodes a stream into a buffer. The callbacks run inside of libFLAC, which no exception may cross.
class Decoder {
public:
    Decoder(YStream& stream, YAudioSampleBuffer& buffer) : stream_(stream), buffer_(buffer) {
        if (!decoder_) throw YException("Error allocating flac decoder.");
        FLAC__stream_decoder_set_md5_checking(decoder_.get(), true);
        const auto status = FLAC__stream_decoder_init_stream(decoder_.get(), Read, Seek, Tell, GetLength, IsEnd, Write,
                                                             ReadMetadata, IgnoreError, this);
        if (status != FLAC__STREAM_DECODER_INIT_STATUS_OK) throw YException("Error initializing flac decoder.");
    }

    // False when the stream is damaged or of a kind that is not accepted.
    bool Decode() {
        if (!FLAC__stream_decoder_process_until_end_of_metadata(decoder_.get())) return false;
        if (info_.bits_per_sample < 8 || info_.sample_rate < 11000 || info_.total_samples < 1) return false;
        const auto channels = static_cast<int32_t>(info_.channels);
        YAudioSampleBuffer::RequireRoom(channels, static_cast<int64_t>(info_.total_samples));
        buffer_.Allocate(channels, 0);
        buffer_.sample_rate = info_.sample_rate;
        buffer_.bits_per_sample = static_cast<int32_t>(info_.bits_per_sample);
        buffer_.source_is_float = false;
        // finish() compares the samples with the file's check sum
        return FLAC__stream_decoder_process_until_end_of_stream(decoder_.get()) &&
               FLAC__stream_decoder_finish(decoder_.get());
    }

private:
    struct Deleter {
        void operator()(FLAC__StreamDecoder* decoder) const { FLAC__stream_decoder_delete(decoder); }
    };

    static Decoder& Self(void* self) { return *static_cast<Decoder*>(self); }

    static FLAC__StreamDecoderReadStatus Read(const FLAC__StreamDecoder*, FLAC__byte* buffer, size_t* size,
                                              void* self) {
        return YGuardBoundary(FLAC__STREAM_DECODER_READ_STATUS_ABORT, [&] {
            *size = static_cast<size_t>(
                Self(self).stream_.Read(buffer, static_cast<int32_t>(std::min<size_t>(*size, INT32_MAX))));
            return *size > 0 ? FLAC__STREAM_DECODER_READ_STATUS_CONTINUE
                             : FLAC__STREAM_DECODER_READ_STATUS_END_OF_STREAM;
        });
    }
    static FLAC__StreamDecoderSeekStatus Seek(const FLAC__StreamDecoder*, FLAC__uint64 offset, void* self) {
        return YGuardBoundary(FLAC__STREAM_DECODER_SEEK_STATUS_ERROR, [&] {
            Self(self).stream_.Seek(static_cast<int64_t>(offset));
            return FLAC__STREAM_DECODER_SEEK_STATUS_OK;
        });
    }
    static FLAC__StreamDecoderTellStatus Tell(const FLAC__StreamDecoder*, FLAC__uint64* offset, void* self) {
        return YGuardBoundary(FLAC__STREAM_DECODER_TELL_STATUS_ERROR, [&] {
            *offset = static_cast<FLAC__uint64>(Self(self).stream_.GetPosition());
            return FLAC__STREAM_DECODER_TELL_STATUS_OK;
        });
    }
    static FLAC__StreamDecoderLengthStatus GetLength(const FLAC__StreamDecoder*, FLAC__uint64* length, void* self) {
        return YGuardBoundary(FLAC__STREAM_DECODER_LENGTH_STATUS_ERROR, [&] {
            *length = static_cast<FLAC__uint64>(Self(self).stream_.GetSize());
            return FLAC__STREAM_DECODER_LENGTH_STATUS_OK;
        });
    }
    static FLAC__bool IsEnd(const FLAC__StreamDecoder*, void* self) {
        return YGuardBoundary(true, [&] { return Self(self).stream_.IsEnd(); });
    }
    static void ReadMetadata(const FLAC__StreamDecoder*, const FLAC__StreamMetadata* metadata, void* self) {
        if (metadata->type == FLAC__METADATA_TYPE_STREAMINFO) Self(self).info_ = metadata->data.stream_info;
    }
    static void IgnoreError(const FLAC__StreamDecoder*, FLAC__StreamDecoderErrorStatus, void*) {}

    // The buffer grows with what was decoded: the length in the header may be a lie.
    static FLAC__StreamDecoderWriteStatus Write(const FLAC__StreamDecoder*, const FLAC__Frame* frame,
                                                const FLAC__int32* const samples[], void* self) {
        return YGuardBoundary(FLAC__STREAM_DECODER_WRITE_STATUS_ABORT, [&] {
            YThread::EndIfAskedToStop();
            YAudioSampleBuffer& buffer = Self(self).buffer_;
            const auto count = static_cast<int32_t>(frame->header.blocksize);
            const int32_t position = buffer.Length();
            if (static_cast<int32_t>(frame->header.channels) != buffer.Channels()) {
                return FLAC__STREAM_DECODER_WRITE_STATUS_ABORT;
            }
            buffer.SetLength(position + count);
            const float scale = std::ldexp(1.0f, 1 - static_cast<int>(frame->header.bits_per_sample));
            for (int32_t c = 0; c < buffer.Channels(); ++c) {
                std::transform(samples[c], samples[c] + count, buffer.Channel(c) + position,
                               [=](int32_t value) { return static_cast<float>(value) * scale; });
            }
            return FLAC__STREAM_DECODER_WRITE_STATUS_CONTINUE;
        });
    }

    YStream& stream_;
    YAudioSampleBuffer& buffer_;
    FLAC__StreamMetadata_StreamInfo info_{};
    std::unique_ptr<FLAC__StreamDecoder, Deleter> decoder_{FLAC__stream_decoder_new()};
};

}  // namespace

void YAudioSampleBuffer::LoadFLAC(YStream& stream) {
    if (!Decoder(stream, *this).Decode()) throw YException("Could not load flac file.");
}
