#include "base/dsp/audio_files/audio_file.h"

#include <cmath>
#include <cstring>
#include <limits>

#include "base/core/path.h"
#include "base/core/text/case_folding.h"
#include "base/core/text/format.h"
#include "base/core/threads/thread.h"
#include "base/streams/files/file_stream.h"
#include "base/streams/files/file_system.h"

namespace {

using Reader = void (YAudioSampleBuffer::*)(YStream&);

// Null for an extension that says nothing about the format.
Reader FindReader(const YString& extension) {
    static constexpr struct {
        YString extension;
        int32_t compared;  // characters; aif, aiff and aifc are the same
        Reader reader;
    } kReaders[] = {
        {"mp3", INT32_MAX, &YAudioSampleBuffer::LoadMPEG}, {"flac", INT32_MAX, &YAudioSampleBuffer::LoadFLAC},
        {"wav", INT32_MAX, &YAudioSampleBuffer::LoadWave}, {"aif", 3, &YAudioSampleBuffer::LoadAIFF},
        {"yaf", INT32_MAX, &YAudioSampleBuffer::LoadYAF},
    };
    for (const auto& known : kReaders) {
        if (YCompareNoCase(extension, known.extension, known.compared) == 0) return known.reader;
    }
    return nullptr;
}

// Tries the formats one after the other. MPEG audio is found in almost anything, so its reader needs a hint.
bool LoadAnyFormat(YAudioSampleBuffer& buffer, YStream& file, const YString& extension) {
    const auto accepts = [&](Reader reader) {
        try {
            file.Seek(0);
            (buffer.*reader)(file);
            return true;
        } catch (const YException&) {
            return false;
        }
    };
    const bool may_be_mpeg = YCompareNoCase(extension, "mpg") == 0 || YCompareNoCase(extension, "mpeg") == 0;
    return accepts(&YAudioSampleBuffer::LoadWave) || accepts(&YAudioSampleBuffer::LoadAIFF) ||
           accepts(&YAudioSampleBuffer::LoadYAF) || accepts(&YAudioSampleBuffer::LoadFLAC) ||
           (may_be_mpeg && accepts(&YAudioSampleBuffer::LoadMPEG));
}

// Positive full scale becomes 1.
template <int Bytes, bool BigEndian>
void ConvertIntegers(const uint8_t* source, int32_t stride, float* destination, int32_t count) {
    using Integer = std::conditional_t<Bytes == 8, int64_t, int32_t>;
    using Bits = std::make_unsigned_t<Integer>;
    constexpr int kUnused = 8 * (static_cast<int>(sizeof(Integer)) - Bytes);
    constexpr Integer kFullScale = std::numeric_limits<Integer>::max() >> kUnused;
    constexpr float kScale = 1 / static_cast<float>(kFullScale);

    for (int32_t i = 0; i < count; ++i, source += stride) {
        Bits bits = 0;
        for (int k = 0; k < Bytes; ++k) bits |= static_cast<Bits>(source[BigEndian ? Bytes - 1 - k : k]) << (8 * k);
        if (Bytes == 1 && !BigEndian) bits ^= 0x80;  // unsigned, with silence at 128
        destination[i] = static_cast<float>(static_cast<Integer>(bits << kUnused) >> kUnused) * kScale;
    }
}

// What is no number, or far too large, becomes silence: a filter would never recover from it.
template <typename Float>
void ConvertFloats(const uint8_t* source, int32_t stride, float* destination, int32_t count) {
    constexpr Float kLargestSample = 1e10f;  // some programs write floats with full scale at 2^31
    for (int32_t i = 0; i < count; ++i, source += stride) {
        Float value;
        std::memcpy(&value, source, sizeof value);
        destination[i] = std::fabs(value) <= kLargestSample ? static_cast<float>(value) : 0;
    }
}

using Conversion = void (*)(const uint8_t* source, int32_t stride, float* destination, int32_t count);

template <bool BigEndian>
Conversion FindConversion(int32_t bits, bool is_float) {
    switch (bits) {
        case 8: return ConvertIntegers<1, BigEndian>;
        case 16: return ConvertIntegers<2, BigEndian>;
        case 24: return ConvertIntegers<3, BigEndian>;
        case 32: return is_float ? ConvertFloats<float> : ConvertIntegers<4, BigEndian>;
        case 64: return is_float ? ConvertFloats<double> : ConvertIntegers<8, BigEndian>;
        default: throw YException("Invalid source bitrate.");
    }
}
Conversion FindConversion(const YSampleFormat& format) {
    return (format.big_endian ? FindConversion<true> : FindConversion<false>)(format.bits, format.is_float);
}

}  // namespace

void YAudioSampleBuffer::LoadAudioFile(const YString& path) {
    if (YFile::Exists(path) && !YFile::IsRegularFile(path)) {  // a pipe or a device may keep its reader for ever
        throw YException(YFormat(YTranslate("{0} is not a file that can be read."), path), YErrorCategory::StreamOpen);
    }
    YStdFileStream file(path);
    const YString extension = YFile::GetExtension(path);
    if (const Reader reader = FindReader(extension)) {
        (this->*reader)(file);
    } else if (!LoadAnyFormat(*this, file, extension)) {
        throw YException(YFormat(YTranslate("Unknown audio format {0}."), path));
    }
    if (Length() < 1) throw YException("Empty audio file.");
}

void YThrowInvalidAudioFile(const YString& reason) {
    throw YException(YTranslate("Invalid file contents. ") + YTranslate(reason), YErrorCategory::StreamData);
}

void YConvertInterleaved(const uint8_t* frames, int32_t count, const YSampleFormat& format, YAudioSampleBuffer& buffer,
                         int32_t position) {
    YThread::EndIfAskedToStop();
    const auto convert = FindConversion(format);
    for (int32_t c = 0; c < buffer.Channels(); ++c) {
        convert(frames + c * format.bits / 8, format.FrameSize(), buffer.Channel(c) + position, count);
    }
}

void YLoadInterleaved(YStream& stream, int64_t size, const YSampleFormat& format, YAudioSampleBuffer& buffer,
                      const YString& failure) {
    FindConversion(format);  // before anything is allocated
    const int32_t frame_size = format.FrameSize();
    const int64_t length = size / frame_size;
    if (stream.GetSize() - stream.GetPosition() < length * frame_size) YThrowInvalidAudioFile(failure);
    buffer.Allocate(format.channels, length);

    const int32_t block_length = std::max(1, 65536 / frame_size);
    std::vector<uint8_t> block(static_cast<size_t>(block_length) * frame_size);
    for (int32_t position = 0; position < buffer.Length(); position += block_length) {
        const int32_t count = std::min(block_length, buffer.Length() - position);
        if (stream.Read(block.data(), count * frame_size) < count * frame_size) YThrowInvalidAudioFile(failure);
        YConvertInterleaved(block.data(), count, format, buffer, position);
    }
}
