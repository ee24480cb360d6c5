/*
 * Checks the stream base class, the memory stream and the hexadecimal stream. BareStream supplies
 * only Read and Write over a string, which forces line reading, seeking, copying and hex
 * conversion through the base class code. The same line checks run on the memory stream with its
 * own table, because the two differ in a few edge cases. Failures are compared by their message,
 * which FailureOf returns.
 */
#include "base/streams/stream.h"

#include <gtest/gtest.h>

#include "base/streams/codecs/hexa_stream.h"
#include "base/streams/failure.h"
#include "base/streams/memory_stream.h"

namespace {

using namespace std::string_literals;

// Provides nothing but the bytes, so that everything else comes from the base class.
class BareStream : public YStream {
public:
    explicit BareStream(std::string bytes = {}) : bytes(std::move(bytes)) {}

    // Writing appends wherever the read position stands, so the two do not disturb each other.
    void Write(const void* data, int32_t count) override { bytes.append(static_cast<const char*>(data), count); }
    int32_t Read(void* buffer, int32_t count) override {
        // The position grows only by what was copied and thus never passes the end, where
        // std::string::copy would throw. At the end it copies 0 bytes, which is how the end is
        // reported.
        const size_t copied = bytes.copy(static_cast<char*>(buffer), count, position);
        position += copied;
        return static_cast<int32_t>(copied);
    }

    std::string bytes;
    size_t position = 0;
};

struct LineCase {
    std::string bytes;
    // Room in the caller's buffer including the closing zero: 5 allows four characters. It must
    // not exceed the 300 bytes of the array in ExpectLines.
    int32_t size;
    std::vector<std::pair<std::string, int32_t>> lines;  // text and status
};

void ExpectLines(YStream& stream, const LineCase& expected) {
    for (const auto& [text, status] : expected.lines) {
        // Filled anew for each call, so a call that writes nothing is told apart from one that
        // stores an empty line.
        char line[300] = "untouched";
        EXPECT_EQ(stream.ReadLine(line, expected.size), status) << testing::PrintToString(expected.bytes);
        EXPECT_EQ(line, text);
    }
}

TEST(Stream, ReadsLinesWhateverEndsThem) {
    // Status 0 is a finished line, also when the stream simply ends after it; 1 is a full buffer
    // with the rest left for the next call; 2 means that nothing was left. With size 1 there is
    // room for the closing zero alone, so the reader makes no progress and reports 1 again.
    const LineCase cases[] = {
        {"ab\r\ncd", 300, {{"ab", 0}, {"cd", 0}, {"", 2}}},
        {"a\0b"s, 300, {{"a", 0}, {"b", 0}, {"", 2}}},
        {"\r", 300, {{"", 2}}},
        {"\n", 300, {{"", 0}, {"", 2}}},
        {"abcdef\n", 5, {{"abcd", 1}, {"ef", 0}, {"", 2}}},
        {"abc", 1, {{"", 1}, {"", 1}}},
    };
    for (const LineCase& expected : cases) {
        BareStream stream(expected.bytes);
        ExpectLines(stream, expected);
    }
}

TEST(MemoryStream, ReadsLinesWhateverEndsThem) {
    // Two results differ from the base class: a zero byte does not end a line, and a lone carriage
    // return counts as an empty line before the end. Since the text is compared as a C string, c
    // is seen although d was consumed with it. Size 0 leaves the buffer alone.
    const LineCase cases[] = {
        {"ab\r\nc\0d"s, 300, {{"ab", 0}, {"c", 0}, {"", 2}}},  // the zero byte belongs to the second line
        {"\r", 300, {{"", 0}, {"", 2}}},
        {"abcdef\n", 5, {{"abcd", 1}, {"ef", 0}, {"", 2}}},
        {"abc", 0, {{"untouched", 0}}},
    };
    for (const LineCase& expected : cases) {
        YMemoryStream stream(expected.bytes);
        ExpectLines(stream, expected);
    }
}

TEST(Stream, KeepsLongLinesWhole) {
    const std::string long_line(600, 'x');
    BareStream stream(long_line + "\n\xE9\n\n");
    EXPECT_EQ(stream.ReadLineRequired().UTF8(), long_line);
    // As a signed char 0xE9 is -23, which widens to 0xFFE9.
    EXPECT_EQ(stream.ReadLineRequired(), YString(u"\uFFE9"));  // bytes keep their sign
    EXPECT_EQ(stream.ReadLineRequired(), YString());
    EXPECT_EQ(FailureOf([&] { stream.ReadLineRequired(); }), "Could not load a line from stream.");
}

TEST(Stream, ReadsTextWithoutControlCharacters) {
    BareStream stream("a\0b\r\n\t\x01\x1F\x7F"s);
    // The zero byte turns into a line break, the carriage return and the codes 0x01 and 0x1F
    // vanish, while tab, line feed and 0x7F stay.
    EXPECT_EQ(stream.ReadText(), YString("a\nb\n\t\x7F"));
}

TEST(Stream, WritesTextsAsUTF8) {
    BareStream stream;
    stream.WriteLine(u"a\u20ACb");
    // The literal is split because a b right after the escape would be read as another hexadecimal
    // digit.
    EXPECT_EQ(stream.bytes, "a\xE2\x82\xAC"
                            "b\n");
    stream.bytes.clear();
    // A negative count writes nothing, so exactly 2500 zeros are expected.
    stream.WriteFiller(-5);
    stream.WriteFiller(2500);
    EXPECT_EQ(stream.bytes, std::string(2500, '\0'));
}

TEST(Stream, SkipsForwardByReading) {
    BareStream stream(std::string(3000, 'x') + "yz");
    stream.Seek(3001, YStream::kFromCurrent);
    char next = 0;
    stream.Read(&next, 1);
    EXPECT_EQ(next, 'z');
    stream.Seek(10, YStream::kFromCurrent);  // beyond the end
    EXPECT_EQ(FailureOf([&] { stream.Seek(-1, YStream::kFromCurrent); }),
              "Service \"backward seek in a stream\" is not implemented.");
    EXPECT_EQ(FailureOf([&] { stream.Seek(0, 3); }), "Invalid seek origin.");
    EXPECT_EQ(FailureOf([&] { stream.Seek(0); }), "Service \"get stream position\" is not implemented.");
}

TEST(Stream, CopiesWholePiecesAndTheRest) {
    // Sizes at, just below and at multiples of 4096 show that a last full piece is neither lost
    // nor repeated.
    for (const int size : {0, 1, 4095, 4096, 8192, 10000}) {
        BareStream source(std::string(size, 'x'));
        BareStream target;
        source.CopyTo(target);
        EXPECT_EQ(target.bytes, source.bytes);
    }
}

TEST(Stream, ConvertsToHexadecimalAndBack) {
    std::string bytes;
    for (int i = 0; i < 3000; ++i) bytes += static_cast<char>(i * 7);
    YMemoryStream source(bytes);
    source.Seek(100);
    const YString digits = source.ReadHex();  // from the start all the same
    EXPECT_EQ(digits.Mid(0, 8).UTF8(), "00070E15");

    BareStream target;
    target.WriteHex(digits.ToLower() + "A");  // an odd last digit is dropped
    EXPECT_EQ(target.bytes, bytes);
    // U+0141 has the low byte 0x41, the letter A, so a conversion that cut characters to bytes
    // would accept it.
    for (const YString& wrong : {YString("0g"), YString(u"\u0141\u0141")}) {
        EXPECT_EQ(FailureOf([&] { target.WriteHex(wrong); }), "Invalid character to be converted to a number.");
    }
}

TEST(HexaStream, DeliversWhatItsTargetHolds) {
    // Seven digits of mixed case make three bytes, and the odd last digit is not counted in the
    // size.
    YMemoryStream digits(std::string_view("00aBFF1"));
    YHexaStream stream(&digits);
    EXPECT_EQ(stream.GetSize(), 3);
    uint8_t bytes[4096];
    ASSERT_EQ(stream.Read(bytes, sizeof bytes), 3);
    EXPECT_EQ(bytes[1], 0xAB);
    EXPECT_EQ(stream.Read(bytes, sizeof bytes), 0);
    EXPECT_TRUE(stream.IsEnd());
}

TEST(MemoryStream, CopiesSharedBytesBeforeItWrites) {
    YMemoryStream first;
    first.Write("abc", 3);
    YMemoryStream second;
    second.SetBuffer(first.GetBuffer());
    // Overwrites the first byte at position 0, which must detach the buffer from the first stream.
    second.Write("X", 1);
    EXPECT_EQ(first.Bytes(), "abc");
    EXPECT_EQ(second.Bytes(), "Xbc");

    const std::string attached = "read only";
    YMemoryStream third(attached);
    third.Seek(0, YStream::kFromEnd);
    third.Write("!", 1);
    EXPECT_EQ(attached, "read only");
    EXPECT_EQ(third.Bytes(), "read only!");
}

TEST(MemoryStream, StaysInsideItsContents) {
    YMemoryStream stream(std::string_view("0123456789"));
    // The seeks run in sequence on one stream: from 4, three forward gives 7, and nine back from
    // there is held at 0. The extreme offsets must end at 10 and 0 without overflowing on the way.
    const struct {
        int64_t offset;
        int32_t origin;
        int64_t position;
    } seeks[] = {{-5, 0, 0}, {4, 0, 4},  {3, 1, 7},          {-9, 1, 0},
                 {5, 2, 10}, {-2, 2, 8}, {INT64_MAX, 1, 10}, {INT64_MIN, 2, 0}};
    for (const auto& seek : seeks) {
        stream.Seek(seek.offset, seek.origin);
        EXPECT_EQ(stream.GetPosition(), seek.position) << seek.offset << " from " << seek.origin;
    }
    stream.Seek(10);
    // Reserving less than the contents cuts them and pulls the position from 10 back to 2;
    // reserving more does not lengthen them.
    stream.Reserve(2);
    EXPECT_EQ(stream.Bytes(), "01");
    EXPECT_EQ(stream.GetPosition(), 2);
    stream.Reserve(100);
    EXPECT_EQ(stream.GetSize(), 2);
    char byte;
    EXPECT_EQ(stream.Read(&byte, 1), 0);
    EXPECT_EQ(FailureOf([&] { stream.Read(&byte, -1); }), "Trying to read a block of negative size.");
    EXPECT_EQ(FailureOf([&] { stream.Write(&byte, -1); }), "Trying to write a block of negative size.");
}

}  // namespace
