#include "base/dsp/audio_files/mpeg_input.h"

#include <algorithm>
#include <string_view>

#include "base/dsp/audio_files/audio_file.h"

namespace {

// The decoder finds frames in these files, too, and the analysis would be one of noise.
[[noreturn]] void ThrowOtherFormat() { YThrowInvalidAudioFile("This is not an MP3 file, whatever its name says."); }

// An MP4 or M4A file, plain AAC, whose frames are marked as MPEG audio without a layer, or AIFF.
bool IsOtherFormat(std::string_view head) {
    const bool is_aac = head[0] == '\xFF' && (head[1] & 0xF6) == 0xF0;
    return is_aac || head.substr(4) == "ftyp" || head.starts_with("FORM");
}

}  // namespace

YMPEGInput::YMPEGInput(YStream& stream) : stream_(stream) {
    const int64_t start = stream.GetPosition();
    char letters[8] = {};
    stream.Read(letters, 8);
    if (IsOtherFormat({letters, 8})) ThrowOtherFormat();
    const std::string_view head(letters, 4);
    stream.Seek(start + 4);
    if (head == std::string_view("\0\0\1\xBA", 4)) {
        is_program_stream_ = true;
        if (!FindAudioPacket()) YThrowInvalidAudioFile("MPEG stream header error.");
        return;
    }
    if (head == "RIFF") {
        FindWaveData();
        return;
    }
    if (head == "INFO") {
        stream.Seek(YReadBigEndian<uint32_t>(stream), YStream::kFromCurrent);
    } else {
        stream.Seek(start);
    }
    left_ = stream.GetSize() - stream.GetPosition();
}

void YMPEGInput::FindWaveData() {
    stream_.Seek(8, YStream::kFromCurrent);
    for (;;) {
        struct {
            char identifier[4];
            int32_t size;
        } chunk;
        if (stream_.Read(&chunk, sizeof chunk) < static_cast<int32_t>(sizeof chunk) || chunk.size < 0) {
            YThrowInvalidAudioFile("Invalid MPEG header in WAVe file.");
        }
        left_ = chunk.size;
        const std::string_view identifier(chunk.identifier, 4);
        if (identifier == "data") return;
        if (identifier == "fmt " && left_ >= 2) {
            constexpr uint16_t kLayersOneAndTwo = 0x50, kLayerThree = 0x55;
            uint16_t format = 0;
            left_ -= stream_.Read(&format, sizeof format);
            if (format != kLayersOneAndTwo && format != kLayerThree) ThrowOtherFormat();
        }
        stream_.Seek(left_ + left_ % 2, YStream::kFromCurrent);
    }
}

int32_t YMPEGInput::Read(void* buffer, int32_t count) {
    if (left_ <= 0 && !(is_program_stream_ && FindAudioPacket())) return 0;
    count = stream_.Read(buffer, static_cast<int32_t>(std::min<int64_t>(count, left_)));
    left_ = count > 0 ? left_ - count : 0;
    return count;
}

bool YMPEGInput::FindAudioPacket() {
    uint32_t code = 0xFFFFFFFF;  // the last four bytes; packets begin with 00 00 01 and their identifier
    for (uint8_t byte; stream_.Read(&byte, 1) == 1;) {
        code = code << 8 | byte;
        const bool is_packet = code >> 8 == 1 && byte >= 0xBB;
        if (!is_packet) continue;
        left_ = YReadBigEndian<uint16_t>(stream_);
        const bool is_audio = (byte & 0xE0) == 0xC0;
        if (is_audio && (packets_ == 0 || packets_ == byte)) {
            packets_ = byte;
            left_ -= SkipPacketHeader();
            if (left_ > 0) return true;
        }
        // A damaged packet may be shorter than its header: never go back, or the search has no end.
        stream_.Seek(std::max<int64_t>(left_, 0), YStream::kFromCurrent);
    }
    return false;
}

// Returns its length. Each bit pattern tells which of the fields follows.
int32_t YMPEGInput::SkipPacketHeader() {
    int32_t length = 1;
    uint8_t byte = YReadBigEndian<uint8_t>(stream_);
    const auto skip = [&](int32_t count) {
        stream_.Seek(count, YStream::kFromCurrent);
        length += count;
    };
    if (byte >> 6 == 2) {  // MPEG-2: two bytes of flags, of which this is the first, and the length of the rest
        YReadBigEndian<uint8_t>(stream_);
        length += 2;
        skip(YReadBigEndian<uint8_t>(stream_));
        return length;
    }
    const auto next = [&] {
        ++length;
        return YReadBigEndian<uint8_t>(stream_);
    };
    while (byte == 0xFF) byte = next();  // stuffing
    if (byte >> 6 == 1) {                // buffer size
        skip(1);
        byte = next();
    }
    if (byte >> 4 == 2) skip(4);  // one time stamp
    if (byte >> 4 == 3) skip(9);  // two
    return length;
}
