#include <gtest/gtest.h>
#include <iconv.h>

#include "base/core/memory/buffer.h"
#include "base/core/text/string.h"

using std::string_literals::operator""s;

TEST(BufferTest, ChangingABufferLeavesItsCopiesAlone) {
    char mine[] = "abc";
    YBuffer buffer = YBuffer::Refer(mine, 3);
    buffer.Resize(4)[3] = 'd';
    buffer.Resize(4)[0] = 'x';
    YBuffer copy = buffer;
    copy.Resize(2)[0] = 'y';
    EXPECT_EQ(buffer.Bytes(), "xbcd");
    EXPECT_EQ(copy.Bytes(), "yb");
    EXPECT_STREQ(mine, "abc");
    copy.Clear();
    EXPECT_TRUE(copy.IsEmpty());
    EXPECT_EQ(YBuffer("").Size(), 0);
}

TEST(BufferTest, CarriesTextsThereAndBack) {
    EXPECT_EQ(YCHARBuffer("", true).Bytes(), "\0"s);
    EXPECT_EQ(YCHARBuffer("").Size(), 0);
    EXPECT_EQ(YCHARBuffer(u"\u00DC\u00DF", true).Bytes(), "U\xDF\0"s);
    const YWCHARBuffer wide(YString("abc"));
    EXPECT_EQ(wide.Size(), 8);
    EXPECT_EQ(std::u16string(wide.Text()), u"abc");
    EXPECT_EQ(YString(wide), YString("abc"));
    EXPECT_EQ(YString::FromBuffer(YCHARBuffer(YBuffer("ab\0c"s))).UTF8(), "ab");
    EXPECT_EQ(YString::FromBuffer(YCHARBuffer()).Length(), 0);
    EXPECT_EQ(YString::FromBuffer(YWCHARBuffer(YBuffer("a"))).Length(), 0);
}

TEST(UTF8Test, AgreesWithTheCLibraryOnEveryCharacter) {
    std::u16string units;
    for (char32_t code = 1; code < 0x110000; ++code) {
        const bool is_byte_order_mark = code == 0xFEFF;
        if ((code >= 0xD800 && code < 0xE000) || is_byte_order_mark) continue;
        if (code > 0xFFFF) units += static_cast<char16_t>(0xD7C0 + (code >> 10));
        units += static_cast<char16_t>(code > 0xFFFF ? 0xDC00 + (code & 0x3FF) : code);
    }
    std::string expected(units.size() * 3, '\0');
    char* in = reinterpret_cast<char*>(units.data());
    char* out = expected.data();
    size_t in_left = units.size() * 2, out_left = expected.size();
    const iconv_t converter = iconv_open("UTF-8", "UTF-16LE");
    ASSERT_EQ(iconv(converter, &in, &in_left, &out, &out_left), 0u);
    iconv_close(converter);
    expected.resize(expected.size() - out_left);

    EXPECT_TRUE(YString(units).UTF8() == expected);
    EXPECT_TRUE(YString::FromUTF8(expected).UTF16() == units);
}

TEST(UTF8Test, BrokenTextsNeverFail) {
    const struct {
        std::string bytes;
        std::u16string units;
    } decoded[] = {{"\xEF\xBB\xBF"
                    "A",
                    u"A"},
                   {"\xC3"
                    "AB",
                    u"\u0001B"},
                   {"\x80\xFFz", u"z"},
                   {"ab\xE2\x82", u"ab"},
                   {"a\0b"s, u"a"},
                   {"a\xC0\x80"
                    "b",
                    u"a"}};
    for (const auto& [bytes, units] : decoded) EXPECT_EQ(YString::FromUTF8(bytes).UTF16(), units);

    const struct {
        std::u16string units;
        std::string bytes;
    } encoded[] = {{{0xD83D, 0xDE00, u'x'}, "\xF0\x9F\x98\x80x"},
                   {{0xDE00}, "\xEF\xBF\xBD"},
                   {{0xD83D, u'x'}, "\xEF\xBF\xBDx"},
                   {{0xD83D}, "\xEF\xBF\xBD"},
                   {{0xD83D, 0xD83D, 0xDE00}, "\xEF\xBF\xBD\xF0\x9F\x98\x80"},
                   {{0xDBFF, 0xDE22}, "\xF4\x8F\xB8\xA2"}};
    for (const auto& [units, bytes] : encoded) EXPECT_EQ(YString(units).UTF8(), bytes);

    EXPECT_EQ(YString(u"\u20AC").ToUTF8(true).Bytes(), "\xE2\x82\xAC\0"s);
    EXPECT_EQ(YString("a").ToUTF8(true).Bytes(), "a\0"s);
}
