/*
 * Turns bytes into text and back, with a codec object for ASCII, UTF-8, UTF-16 and the code pages.
 * GetCodec picks one by name; its ReadLine pulls buffered bytes from a LineSource through a
 * decoder into the line, and its WriteText puts encoded bytes into a LineWriter, which passes them
 * on when it is full or flushed. A decoder is made anew for every line and what was read ahead
 * stays in the LineSource, so the codecs themselves can be shared constants.
 */
#include "base/streams/codecs/encoding.h"

#include <algorithm>
#include <cstring>

#include "base/core/memory/buffer.h"
#include "base/core/text/case_folding.h"
#include "base/core/text/format.h"
#include "base/core/text/utf8.h"
#include "base/streams/codecs/code_page.h"

namespace YEncoding {

// Refills the buffer only when all of it was taken; until then a further call hands out the same
// bytes again.
std::string_view LineSource::Waiting() {
    if (position_ >= fill_) {
        position_ = 0;
        fill_ = 0;
        try {
            // A negative count becomes 0 here, before it would turn into a huge unsigned fill_.
            fill_ = std::max(stream_->Read(buffer_.data(), static_cast<int32_t>(buffer_.size())), 0);
        } catch (const YException&) {
            // what was read before the stream failed still counts
        }
    }
    return {buffer_.data() + position_, fill_ - position_};
}

void LineWriter::Write(std::string_view bytes) {
    while (!bytes.empty()) {
        if (fill_ == buffer_.size()) Flush();
        // With room for 1024 bytes and 1000 waiting, 50 new ones are split into 24 and, after a
        // Flush, 26.
        const size_t count = std::min(bytes.size(), buffer_.size() - fill_);
        std::memcpy(buffer_.data() + fill_, bytes.data(), count);
        fill_ += count;
        bytes.remove_prefix(count);
    }
}

void LineWriter::Flush() {
    if (fill_ > 0) stream_->Write(buffer_.data(), static_cast<int32_t>(fill_));
    // Comes after the write, so the bytes still wait if the stream throws.
    fill_ = 0;
}

void Codec::WriteLine(LineWriter& writer, const YString& text) const {
    WriteText(writer, text);
    WriteText(writer, "\n");
}

namespace {

constexpr char32_t kNone = YUTF8Decoder::kNone;  // no character is complete yet

// Copies whole groups of eight printable ASCII bytes, of which most texts consist; returns their number.
size_t WidenPlain(std::string_view bytes, char16_t* out) {
    size_t count = 0;
    // Up to seven bytes at the end do not fill a group and are left to the decoder.
    for (uint64_t group; count + sizeof group <= bytes.size(); count += sizeof group) {
        // Copied, because the bytes may lie at an address that does not suit a uint64_t.
        std::memcpy(&group, &bytes[count], sizeof group);
        // the highest bit of a byte is set when it is 0x80 or more, or when taking 0x20 off borrows
        if (((group | (group - 0x2020202020202020)) & 0x8080808080808080) != 0) break;
        for (size_t i = 0; i < sizeof group; ++i) out[count + i] = static_cast<unsigned char>(bytes[count + i]);
    }
    return count;
}

// Reads a line with a decoder, which takes a byte and returns the character that it completes.
template <bool kASCIIBytes, typename Decoder>
bool ReadLineWith(Decoder decode, LineSource& source, YString& line) {
    constexpr size_t kPiece = 256;
    char16_t characters[kPiece + 2];  // the last one may be a pair
    char16_t* end = characters;
    const auto append = [&] {
        line.Append(std::u16string_view(characters, end));
        end = characters;
    };
    line.Clear();
    // Plain runs may bypass the decoder only between characters; within a sequence it would not
    // notice the bytes that were copied past it.
    bool is_complete = true;  // the last character; false within a sequence of several bytes
    for (std::string_view bytes = source.Waiting(); !bytes.empty(); bytes = source.Waiting()) {
        for (size_t i = 0; i < bytes.size(); ++i) {
            if (kASCIIBytes && is_complete) {
                // The room left limits the run. It may end at kPiece exactly: the character
                // decoded next still fits into the two places behind.
                const size_t plain = WidenPlain(bytes.substr(i, characters + kPiece - end), end);
                end += plain;
                i += plain;
                if (i == bytes.size()) break;
            }
            const char32_t character = decode(static_cast<uint8_t>(bytes[i]));
            is_complete = character != kNone;
            if (!is_complete || character == U'\r') continue;
            if (character == U'\n' || character == 0) {
                // Takes the line end too; the bytes behind it wait for the next call.
                source.Take(i + 1);
                append();
                return true;
            }
            end = YPutUTF16(character, end);
            if (end >= characters + kPiece) append();
        }
        source.Take(bytes.size());
    }
    // Reached only when the source has no more bytes. A last line without a line feed still
    // counts, while a sequence cut in the middle is dropped. The blank line in "a\n\nb" has
    // returned true above, because its line feed was met.
    append();
    return !line.IsEmpty();
}

class ASCIICodec final : public Codec {
public:
    YString GetName() const override { return "ascii"; }
    YString Decode(std::string_view bytes) const override { return YString::Widen(bytes.substr(0, bytes.find('\0'))); }
    std::string Encode(const YString& text, bool terminate) const override {  // letters lose their diacritics
        return std::string(YCHARBuffer(text, terminate).Bytes());
    }
    bool ReadLine(LineSource& source, YString& line) const override {
        // Bytes from 0x80 on are sign-extended: 0xE9 becomes U+FFE9, whose low byte is 0xE9 again.
        return ReadLineWith<true>([](uint8_t byte) -> char16_t { return static_cast<int8_t>(byte); }, source, line);
    }
    // The low byte of every character, unless that would be another character's.
    void WriteText(LineWriter& writer, const YString& text) const override {
        std::string bytes = text.Narrow();
        for (size_t i = 0; i < bytes.size(); ++i) {
            const bool is_ascii = static_cast<uint8_t>(bytes[i]) < 0x80;
            // U+0141 has the low byte 0x41 and would read as "A", so "?" replaces it; U+00E9 keeps
            // its byte 0xE9.
            if (is_ascii && text[static_cast<int32_t>(i)] >= 0x80) bytes[i] = '?';
        }
        writer.Write(bytes);
    }
};

class UTF8Codec final : public Codec {
public:
    YString GetName() const override { return "utf8"; }
    YString Decode(std::string_view bytes) const override { return YString::FromUTF8(bytes); }
    std::string Encode(const YString& text, bool terminate) const override {
        return std::string(text.ToUTF8(terminate).Bytes());
    }
    bool ReadLine(LineSource& source, YString& line) const override {
        // The lambda owns the decoder and is mutable because a sequence spans several calls.
        return ReadLineWith<true>([decoder = YUTF8Decoder()](uint8_t byte) mutable { return decoder.Take(byte); },
                                  source, line);
    }
    void WriteText(LineWriter& writer, const YString& text) const override { writer.Write(text.ToUTF8().Bytes()); }
};

// Joins two bytes to a UTF-16 unit, the low one first: 0x41 gives kNone, then 0x00 gives U+0041.
// The halves of a surrogate pair come out as two units.
class UTF16Decoder {
public:
    char32_t operator()(uint8_t byte) {
        half_ = !half_;
        if (half_) {
            low_ = byte;
            return kNone;
        }
        return byte << 8 | low_;
    }

private:
    bool half_ = false;
    uint8_t low_ = 0;
};

class UTF16Codec final : public Codec {
public:
    YString GetName() const override { return "utf16"; }
    YString Decode(std::string_view bytes) const override {
        std::u16string text;
        UTF16Decoder decode;
        for (const char byte : bytes) {
            const char32_t unit = decode(static_cast<uint8_t>(byte));
            if (unit == 0) break;
            // An odd byte at the end completes no unit and is dropped.
            if (unit != kNone) text += static_cast<char16_t>(unit);
        }
        return YString(text);
    }
    // Writes the low byte of a unit, then the high one; surrogates are copied like other units.
    std::string Encode(const YString& text, bool terminate) const override {
        std::string bytes;
        for (int32_t i = 0; i < text.Length(); ++i) {
            bytes += static_cast<char>(text[i]);
            bytes += static_cast<char>(text[i] >> 8);
        }
        if (terminate) bytes.append(2, '\0');
        return bytes;
    }
    // Reads from the stream directly, so it has to run before a LineSource reads ahead and
    // swallows the mark.
    void ReadHeader(YStream& stream) const override {
        char mark[2];
        stream.ReadRequired(mark, sizeof mark);
        if (std::memcmp(mark, kMark, sizeof mark) != 0) {
            throw YException(YTranslate("The text does not begin with a UTF-16 byte-order mark."));
        }
    }
    void WriteHeader(YStream& stream) const override { stream.Write(kMark, 2); }
    bool ReadLine(LineSource& source, YString& line) const override {
        // False, since a byte below 0x80 is just half a unit here. A fresh decoder starts on a
        // whole unit, because the line before was taken up to the second byte of its line feed.
        return ReadLineWith<false>(UTF16Decoder(), source, line);
    }

private:
    static constexpr char kMark[] = "\xFF\xFE";
};

class TableCodec final : public Codec {
public:
    explicit TableCodec(const YCodePage& page) : page_(page) {}

    YString GetName() const override { return page_.names[0]; }
    YString Decode(std::string_view bytes) const override {
        std::u16string text;
        for (const char byte : bytes.substr(0, bytes.find('\0'))) text += page_.Decode(static_cast<uint8_t>(byte));
        return YString(text);
    }
    std::string Encode(const YString& text, bool terminate) const override {
        std::string bytes;
        for (int32_t i = 0; i < text.Length(); ++i) {
            // Characters that the page lacks are left out, so the result can be shorter than the
            // text. A NUL within the text yields 0 as well and vanishes.
            if (const uint8_t byte = page_.Encode(text[i])) bytes += static_cast<char>(byte);
        }
        if (terminate) bytes += '\0';
        return bytes;
    }
    bool ReadLine(LineSource& source, YString& line) const override {
        return ReadLineWith<true>([this](uint8_t byte) { return page_.Decode(byte); }, source, line);
    }

private:
    // Refers to the constant table of code pages, which lasts as long as the program.
    const YCodePage& page_;
};

constinit const ASCIICodec kASCII;
constinit const UTF8Codec kUTF8;
constinit const UTF16Codec kUTF16;

// The codecs have the same order as YCodePages, so an index into one fits the other; GetCodec
// relies on it.
const std::vector<TableCodec>& TableCodecs() {
    // never destroyed: other threads may still save while the process ends
    static const auto& codecs = *new std::vector<TableCodec>(YCodePages().begin(), YCodePages().end());
    return codecs;
}

}  // namespace

const Codec& GetCodec(const YString& name) {
    const auto is = [&](const YString& other) { return YCompareNoCase(name, other) == 0; };
    // Has to precede the search below: unused names of a page are empty and would match an empty
    // name.
    if (name.IsEmpty()) return kASCII;
    if (is("utf-8") || is("utf8")) return kUTF8;
    if (is("utf-16") || is("utf16")) return kUTF16;

    for (size_t i = 0; i < YCodePages().size(); ++i) {
        if (std::ranges::any_of(YCodePages()[i].names, is)) return TableCodecs()[i];
    }
    throw YException(YFormat(YTranslate("No codec found for encoding {0}."), name));
}

}  // namespace YEncoding
