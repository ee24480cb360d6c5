/*
 * Runs zlib over another stream, in the direction that Open chose. A Coder holds the zlib state
 * and a buffer of compressed bytes: Write feeds it and passes its output to the target, Read
 * refills the buffer from there when it is used up. Finish writes the rest and drops the Coder,
 * after which Write throws and Close succeeds.
 */
#include "base/streams/codecs/zlib_stream.h"

#define ZLIB_CONST  // input is const
#include <zlib.h>

struct YZLibStream::Coder {
    explicit Coder(bool compress) : compress(compress) {
        const int result = compress ? deflateInit(&state, Z_BEST_COMPRESSION) : inflateInit(&state);
        if (result == Z_OK) return;
        const YString message =
            compress ? YString("Could not initialize deflating.") : YString("Could not initialize inflating.");
        throw YException(YTranslate(message), YErrorCategory::StreamOpen);
    }
    // The state points into the buffer and zlib keeps a pointer back to the state, so a copy would
    // refer to the wrong object.
    Coder(const Coder&) = delete;
    Coder& operator=(const Coder&) = delete;
    ~Coder() {
        if (compress) {
            deflateEnd(&state);
        } else {
            inflateEnd(&state);
        }
    }

    void Deflate(YStream& target, const void* data, int32_t count, int flush) {
        state.next_in = static_cast<const Bytef*>(data);
        state.avail_in = count;
        // A full buffer may mean that more output waits, so this repeats until deflate leaves some
        // room.
        do {
            state.next_out = buffer;
            state.avail_out = sizeof buffer;
            deflate(&state, flush);
            const auto produced = static_cast<int32_t>(sizeof buffer - state.avail_out);
            if (produced > 0) target.Write(buffer, produced);
        } while (state.avail_out == 0);
    }

    // Returns fewer bytes than asked only at the end of the data.
    int32_t Inflate(YStream& source, void* data, int32_t count) {
        const auto damaged = [](YErrorCategory category) {
            return YException(YTranslate("Source compressed stream has invalid content."), category);
        };
        state.next_out = static_cast<Bytef*>(data);
        state.avail_out = count;
        while (state.avail_out > 0 && !ended) {
            // Input left over from the last call is used up before more is fetched.
            if (state.avail_in == 0) {
                const int32_t fetched = source.Read(buffer, sizeof buffer);
                // The source ran out before the end mark: the data is cut.
                if (fetched < 1) throw damaged(YErrorCategory::General);
                state.next_in = buffer;
                state.avail_in = fetched;
            }
            const int result = inflate(&state, Z_SYNC_FLUSH);
            // Kept for later calls, which then return 0 instead of reading on behind the data.
            ended = result == Z_STREAM_END;
            if (result == Z_DATA_ERROR || result == Z_MEM_ERROR || result == Z_NEED_DICT) {
                throw damaged(YErrorCategory::StreamData);
            }
        }
        return count - static_cast<int32_t>(state.avail_out);
    }

    const bool compress;
    bool ended = false;  // inflating met the end mark
    z_stream state{};
    Bytef buffer[4096];  // compressed bytes on their way
};

YZLibStream::YZLibStream() = default;
YZLibStream::YZLibStream(YStream* target, bool compress) { Open(target, compress); }
// Defined here because unique_ptr needs the complete Coder to delete it.
YZLibStream::~YZLibStream() = default;

void YZLibStream::Open(YStream* target, bool compress) {
    Close();
    if (target) coder_ = std::make_unique<Coder>(compress);
    target_ = target;
    position_ = 0;
}

void YZLibStream::Close() {
    // Throws before anything is reset, so Finish can still be called. Open passes through here as
    // well.
    if (coder_ && coder_->compress) {
        throw YException(YTranslate("ZLIB stream has not been terminated."), YErrorCategory::StreamData);
    }
    coder_.reset();
    target_ = nullptr;
}

void YZLibStream::Finish() {
    if (!coder_ || !coder_->compress) ThrowNotProvided("write to stream");
    coder_->Deflate(*target_, nullptr, 0, Z_FINISH);
    // The target stays set, so Flush and GetSubstream still work.
    coder_.reset();
}

void YZLibStream::Write(const void* data, int32_t count) {
    if (!coder_ || !coder_->compress) ThrowNotProvided("write to stream");
    if (count <= 0) return;
    coder_->Deflate(*target_, data, count, Z_NO_FLUSH);
    position_ += count;
}

int32_t YZLibStream::Read(void* buffer, int32_t count) {
    if (!coder_ || coder_->compress) ThrowNotProvided("read from stream");
    if (count <= 0) return 0;
    const int32_t read = coder_->Inflate(*target_, buffer, count);
    position_ += read;
    return read;
}
