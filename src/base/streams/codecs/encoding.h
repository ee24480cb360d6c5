#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/core/text/string.h"
#include "base/streams/stream.h"

// Text and bytes: codecs for ASCII, UTF-8, UTF-16 (little-endian with its mark) and 28 single-byte code pages.
//
// Reading:  codec = &GetCodec(name); codec->ReadHeader(stream); LineSource source(stream);
//           while (codec->ReadLine(source, line)) ...
//           Another codec may take over between two lines.
// Writing:  codec.WriteHeader(stream); LineWriter writer(stream); codec.WriteLine(writer, text); ... writer.Flush();
//
// Line ends are written as a line feed; a line feed or a NUL ends a line that is read, carriage returns are dropped.
namespace YEncoding {

// Buffers what a codec reads from a stream. Reads ahead by up to `capacity` bytes.
class LineSource {
public:
    explicit LineSource(YStream& stream, int32_t capacity = 1024) : stream_(&stream), buffer_(capacity) {}

    std::string_view Waiting();  // the next bytes; none at the end of the stream, or when it fails
    void Take(size_t count) { position_ += count; }

private:
    YStream* stream_;
    std::vector<char> buffer_;
    size_t fill_ = 0;
    size_t position_ = 0;
};

// Buffers what a codec writes to a stream. Its owner calls Flush after the last text: destroying the writer drops what
// waits, because a stream that fails then could not be reported any more.
class LineWriter {
public:
    explicit LineWriter(YStream& stream, int32_t capacity = 1024) : stream_(&stream), buffer_(capacity) {}

    void Write(std::string_view bytes);
    void Flush();  // hands what waits to the stream

private:
    YStream* stream_;
    std::vector<char> buffer_;
    size_t fill_ = 0;
};

// Keeps no state between calls: any thread may use it at any time.
class Codec {
public:
    virtual YString GetName() const = 0;

    // Malformed input never fails. Decoding ends at a zero byte (UTF-16: unit). `terminate` adds one to the result.
    virtual YString Decode(std::string_view bytes) const = 0;
    virtual std::string Encode(const YString& text, bool terminate = false) const = 0;

    // What stands before the text; only UTF-16 has it, and throws when it is missing.
    virtual void ReadHeader(YStream&) const {}
    virtual void WriteHeader(YStream&) const {}

    // False when nothing is left. A stream that fails ends the last line, it does not throw.
    virtual bool ReadLine(LineSource& source, YString& line) const = 0;
    virtual void WriteText(LineWriter& writer, const YString& text) const { writer.Write(Encode(text)); }
    void WriteLine(LineWriter& writer, const YString& text) const;  // the text and a line feed

protected:
    ~Codec() = default;
};

// "" means ASCII; case and diacritics are ignored. Throws "No codec found for encoding ...".
const Codec& GetCodec(const YString& name);

}  // namespace YEncoding
