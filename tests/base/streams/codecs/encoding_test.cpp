#include "base/streams/codecs/encoding.h"

#include <gtest/gtest.h>
#include <iconv.h>

#include <map>

#include "base/streams/codecs/code_page.h"
#include "base/streams/failure.h"
#include "base/streams/memory_stream.h"

namespace {

using namespace std::string_literals;
using Lines = std::vector<std::u16string>;

Lines ReadLines(const char* encoding, std::string_view bytes, int32_t capacity) {
    const YEncoding::Codec& codec = YEncoding::GetCodec(YString::Widen(encoding));
    YMemoryStream stream(bytes);
    codec.ReadHeader(stream);
    YEncoding::LineSource source(stream, capacity);
    Lines lines;
    for (YString line; codec.ReadLine(source, line);) lines.push_back(line.UTF16());
    return lines;
}

TEST(Encoding, ReadsLines) {
    const struct {
        const char* encoding;
        std::string bytes;
        Lines lines;
    } cases[] = {
        {"utf-8", "a\r\nb\n", {u"a", u"b"}},
        {"utf-8", "", {}},
        {"utf-8", "\n", {u""}},
        {"utf-8", "x\0y"s, {u"x", u"y"}},
        {"utf-8", std::string(700, 'z'), {std::u16string(700, u'z')}},
        {"utf-8",
         "\xEF\xBB\xBF"
         "A",
         {u"A"}},  // byte-order mark
        {"utf-8", "\xF0\x9F\x98\x80\xE2\x82\xAC", {u"\U0001F600\u20AC"}},
        {"utf-8",
         "\xC3\n"
         "b\x80\xFF\nc",
         {u"\u0001b", u"c"}},  // a broken sequence eats the line feed
        {"utf-16",
         "\xFF\xFE"
         "\x0A\x01\x0A\x00"
         "a\0\r\0b"s,
         {u"\u010A", u"a"}},
        {"", "\xE9\n", {u"\uFFE9"}},
        {"latin2", "\xA1\r\n\xE9", {u"\u0104", u"\u00E9"}},
    };
    for (const auto& expected : cases) {
        for (const int32_t capacity : {2, 1024}) {
            EXPECT_EQ(ReadLines(expected.encoding, expected.bytes, capacity), expected.lines)
                << testing::PrintToString(expected.bytes);
        }
    }
}

TEST(Encoding, WritesWhatItReads) {
    std::u16string text;
    for (char16_t unit = 0x20; unit < 0xD7FF; ++unit) text += unit;
    text += u"\U0001F600\U0010FFFF";
    for (const char* encoding : {"utf-8", "utf-16"}) {
        const YEncoding::Codec& codec = YEncoding::GetCodec(YString::Widen(encoding));
        YMemoryStream stream;
        codec.WriteHeader(stream);
        YEncoding::LineWriter writer(stream, 10);
        codec.WriteLine(writer, YString(text));
        codec.WriteText(writer, "end");
        writer.Flush();
        EXPECT_EQ(ReadLines(encoding, stream.Bytes(), 1024), (Lines{text, u"end"})) << encoding;
        EXPECT_EQ(codec.Decode(codec.Encode(YString(text), true)), YString(text)) << encoding;
    }
}

// A failing stream ends the text; it must not take the part that arrived with it.
TEST(Encoding, KeepsTheLineThatAFailureInterrupts) {
    class FailingStream : public YStream {
        int32_t Read(void* buffer, int32_t) override {
            if (std::exchange(failing_, true)) throw YException("The connection is gone.");
            *static_cast<char*>(buffer) = 'a';
            return 1;
        }
        bool failing_ = false;
    } stream;
    YEncoding::LineSource source(stream);
    YString line;
    EXPECT_TRUE(YEncoding::GetCodec("utf-8").ReadLine(source, line));
    EXPECT_EQ(line, YString("a"));
    EXPECT_FALSE(YEncoding::GetCodec("utf-8").ReadLine(source, line));
}

TEST(Encoding, ASCIIFoldsLettersOnlyWhenEncoding) {
    const YEncoding::Codec& ascii = YEncoding::GetCodec("");
    EXPECT_EQ(ascii.Encode(u"caf\u00E9", true), "cafe\0"s);
    YMemoryStream stream;
    YEncoding::LineWriter writer(stream);
    ascii.WriteText(writer, u"caf\u00E9");
    writer.Flush();
    EXPECT_EQ(stream.Bytes(), "caf\xE9");
}

TEST(Encoding, FindsCodecsByAnyName) {
    const struct {
        YString name, own;
    } names[] = {{"", "ascii"},
                 {"UTF8", "utf8"},
                 {"Utf-16", "utf16"},
                 {"latin2", "ISO-8859-2"},
                 {"koi8-r", "KOI8-R"},
                 {"iso-8859-1", "windows-1252"},
                 {"apple roman", "Apple Roman"},
                 {"hp-roman8", "roman8"}};
    for (const auto& [name, own] : names) EXPECT_EQ(YEncoding::GetCodec(name).GetName(), own);
    EXPECT_EQ(FailureOf([] { YEncoding::GetCodec("ebcdic"); }), "No codec found for encoding ebcdic.");
    YMemoryStream stream(std::string_view("\xFE\xFF"));
    EXPECT_NE(FailureOf([&] { YEncoding::GetCodec("utf-16").ReadHeader(stream); }), "");
}

// The C library's own conversion tables are the reference.
TEST(CodePage, AgreesWithIconv) {
    const std::map<std::string, std::string> other_names = {
        {"IBM874", "CP874"}, {"Apple Roman", "MACINTOSH"}, {"roman8", "HP-ROMAN8"}, {"windows-1252", "CP1252"}};
    const std::map<std::string, std::map<int, char16_t>> differences = {
        {"ISO-8859-7", {{0xA4, 0xFFFD}, {0xA5, 0xFFFD}, {0xAA, 0xFFFD}}},
        {"ISO-8859-8", {{0xAF, 0x203E}, {0xFD, 0xFFFD}, {0xFE, 0xFFFD}}},
        {"Apple Roman", {{0xC6, 0x2206}, {0xF0, 0xF8FF}}},
    };
    ASSERT_EQ(YCodePages().size(), 28u);
    for (const YCodePage& page : YCodePages()) {
        const std::string name = page.names[0].UTF8();
        const auto known = other_names.find(name);
        const iconv_t converter = iconv_open("UTF-16LE", (known == other_names.end() ? name : known->second).c_str());
        ASSERT_NE(converter, reinterpret_cast<iconv_t>(-1)) << name;
        const YEncoding::Codec& codec = YEncoding::GetCodec(page.names[0]);
        for (int byte = 0x80; byte < 0x100; ++byte) {
            char in = static_cast<char>(byte);
            char16_t expected = 0;
            char* from = &in;
            char* to = reinterpret_cast<char*>(&expected);
            size_t from_left = 1;
            size_t to_left = 2;
            iconv(converter, nullptr, nullptr, nullptr, nullptr);
            const bool known_byte = iconv(converter, &from, &from_left, &to, &to_left) != static_cast<size_t>(-1) &&
                                    iconv(converter, nullptr, nullptr, &to, &to_left) != static_cast<size_t>(-1);
            if (!known_byte) expected = 0xFFFD;
            if (name == "roman8" && byte < 0xA0) expected = 0xFFFD;
            if (const auto page_differs = differences.find(name); page_differs != differences.end()) {
                if (const auto found = page_differs->second.find(byte); found != page_differs->second.end()) {
                    expected = found->second;
                }
            }
            const YString character = codec.Decode({&in, 1});
            ASSERT_EQ(character, YString(expected)) << name << " " << std::hex << byte;
            if (expected != 0xFFFD) {
                EXPECT_EQ(codec.Encode(character), std::string(1, in)) << name;
            }
        }
        iconv_close(converter);
    }
}

TEST(CodePage, LeavesOutWhatItLacks) {
    EXPECT_EQ(YEncoding::GetCodec("latin2").Encode(u"A\u4E2DB"), "AB");
    EXPECT_EQ(YEncoding::GetCodec("KOI8-R").Encode(u"\uFFFD"), "");
    EXPECT_EQ(YEncoding::GetCodec("windows-1252").Encode(u"\u20AC\uFFFD", true), "\x80\x8F\0"s);
}

}  // namespace
