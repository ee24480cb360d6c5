#include "base/core/text/string.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

#include "base/core/list.h"
#include "base/core/text/char_filter.h"

namespace {

std::string Pieces(const YStringList& pieces) { return pieces.Join("|").UTF8(); }

}  // namespace

TEST(StringTest, ChangingATextLeavesItsCopiesAlone) {
    const YString literal("Gain");
    YString copy = literal;
    copy += " dB";
    YString second = copy;
    second += u"!";
    YString third = copy;
    third.Delete(0, 5);
    EXPECT_EQ(literal.UTF8(), "Gain");
    EXPECT_TRUE(literal.IsConstant());
    EXPECT_EQ(copy.UTF8(), "Gain dB");
    EXPECT_EQ(second.UTF8(), "Gain dB!");
    EXPECT_EQ(third.UTF8(), "dB");
    EXPECT_EQ(copy, YString(u"Gain dB"));
    EXPECT_NE(copy, second);
}

TEST(StringTest, TextsCanBeAppliedToThemselves) {
    YString text(u"ab");
    text = *&text;
    text += text;
    text.Insert(1, text);
    EXPECT_EQ(text.UTF8(), "aababbab");
    EXPECT_EQ(text.Replace(text, text + text), 1);
    EXPECT_EQ(text.UTF8(), "aababbabaababbab");
}

TEST(StringTest, EmptyTextsAreEqual) {
    YString cleared(u"abc");
    cleared.Clear();
    for (const YString& text : {YString(), YString(""), YString(static_cast<const char16_t*>(nullptr)), cleared,
                                YString(u'\0'), YString::Widen(""), YString::FromUTF8("")}) {
        EXPECT_TRUE(text.IsEmpty());
        EXPECT_EQ(text, YString());
        EXPECT_EQ(text[0], 0);
    }
}

TEST(StringTest, ReservingKeepsWhatFits) {
    YString text("Hello");
    text.Reserve(3);
    EXPECT_EQ(text.UTF8(), "He");
    EXPECT_FALSE(text.IsConstant());
    text.Reserve(2);  // private by now, so nothing is lost
    EXPECT_EQ(text.UTF8(), "He");
}

TEST(StringTest, BytesOfOldTextsComeBackUnchanged) {
    std::string bytes;
    for (int byte = 1; byte < 256; ++byte) bytes += static_cast<char>(byte);
    const YString text = YString::Widen(bytes);
    EXPECT_EQ(text[0xE9 - 1], 0xFFE9);
    EXPECT_EQ(text.Narrow(), bytes);
    EXPECT_EQ(YString("\xE9")[0], 0xFFE9);
    EXPECT_EQ(YString("\xE9"), YString(u"\xFFE9"));
}

TEST(StringTest, CopiesMayLiveInSeveralThreads) {
    const YString shared = YString(u"shared") + " text";
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&shared] {
            for (int round = 0; round < 20000; ++round) {
                YString copy = shared;
                const YString second = copy;
                copy.AppendRepeated(u'x', 1);
                ASSERT_EQ(second.Length() + 1, copy.Length());
            }
        });
    }
    for (auto& thread : threads) thread.join();
    EXPECT_EQ(shared.UTF8(), "shared text");
}

// Both forms of a text, the literal and the private one, go through every operation.
class StringEditTest : public testing::TestWithParam<bool> {
protected:
    YString Text(const YString& literal) const { return GetParam() ? literal : YString(literal.UTF16()); }
};
INSTANTIATE_TEST_SUITE_P(Forms, StringEditTest, testing::Bool());

TEST_P(StringEditTest, CutsAndInserts) {
    const YString text = Text("abcdef");
    EXPECT_EQ(text.Mid(2, 100).UTF8(), "cdef");
    EXPECT_EQ(text.Mid(0, 6), text);
    for (const YString& nothing : {text.Mid(6, 1), text.Mid(-1), text.Mid(1, 0)}) EXPECT_TRUE(nothing.IsEmpty());

    const auto inserted = [&](int32_t position) {
        YString copy = text;
        copy.Insert(position, "--");
        return copy.UTF8();
    };
    EXPECT_EQ(inserted(-5), "--abcdef");
    EXPECT_EQ(inserted(3), "abc--def");
    EXPECT_EQ(inserted(100), "abcdef--");

    const auto deleted = [&](int32_t position, int32_t count) {
        YString copy = text;
        copy.Delete(position, count);
        return copy.UTF8();
    };
    EXPECT_EQ(deleted(1, INT32_MAX), "a");
    EXPECT_EQ(deleted(2, 3), "abf");
    EXPECT_EQ(deleted(-1, 3), "abcdef");
    EXPECT_EQ(deleted(6, 1), "abcdef");
}

TEST_P(StringEditTest, FindsAndReplaces) {
    const YString text = Text("Mid Gain, mid gain");
    EXPECT_EQ(text.Find("mid"), 10);
    EXPECT_EQ(text.Find(""), -1);
    EXPECT_EQ(text.FindNoCase("GAIN", -3), 4);
    EXPECT_EQ(text.FindNoCase("GAIN", 5), 14);
    EXPECT_EQ(text.FindNoCase("GAIN", 15), -1);
    EXPECT_EQ(text.FindNoCase("GAIN", 1000), -1);

    YString copy = text;
    EXPECT_EQ(copy.Replace("MID", "High"), 2);
    EXPECT_EQ(copy.UTF8(), "High Gain, High gain");
    EXPECT_EQ(copy.ReplaceCharacter(u'G', ""), 1);
    EXPECT_EQ(copy.UTF8(), "High ain, High gain");

    YString growing = Text("aaa");
    EXPECT_EQ(growing.Replace("a", "aa"), 3);
    EXPECT_EQ(growing.UTF8(), "aaaaaa");
}

TEST_P(StringEditTest, SplitsAndJoins) {
    const auto split = [&](const YString& text, auto separator) {
        YStringList pieces;
        Text(text).Split(separator, pieces);
        return Pieces(pieces);
    };
    EXPECT_EQ(split(",a,,b,", u','), "a|b");
    EXPECT_EQ(split(",,,", u','), "");
    EXPECT_EQ(split("x and y AND z", YString("and")), "x | y | z");
    EXPECT_EQ(split("--a----b--", YString("--")), "|a||b");
    EXPECT_EQ(split("abc", YString()), "abc");

    YStringList words{"first"};
    Text(" \tmid  gain\n").SplitWords(words);
    EXPECT_EQ(Pieces(words), "first|mid|gain");
    EXPECT_EQ(YStringList().Join(", ").UTF8(), "");
    EXPECT_EQ(YStringList({"a"}).Join(", ").UTF8(), "a");
}

TEST_P(StringEditTest, TrimsAndFilters) {
    const auto changed = [&](const YString& literal, auto change) {
        YString text = Text(literal);
        change(text);
        return text.UTF8();
    };
    EXPECT_EQ(changed(" \t a b \n", [](YString& text) { text.TrimLeft(); }), "a b \n");
    EXPECT_EQ(changed(" \t a b \n", [](YString& text) { text.Trim(); }), "a b");
    EXPECT_EQ(changed(" \t\n", [](YString& text) { text.Trim(); }), "");
    EXPECT_EQ(changed("2 Band 3 b 41", [](YString& text) { text.TrimNumbers(); }), "Band 3 b");
    EXPECT_EQ(changed(" a b\tc ", [](YString& text) { text.RemoveWhiteSpace(); }), "abc");
    EXPECT_EQ(changed("-1.5e3", [](YString& text) { text.Filter(YCharFilter::FloatFilter); }), "-1.53");
}

TEST(CharFilterTest, AcceptsWhatItsFieldMayHold) {
    const struct {
        const YCharFilter& filter;
        const char* accepted;  // of the characters below
        int classes;
    } rows[] = {
        {YCharFilter::AllFilter, " +,-./09:@AFGZ[`afgz{", 23},
        {YCharFilter::LettersFilter, "AFGZafgz", 1},
        {YCharFilter::AlphaFilter, " -.09AFGZafgz", 7},
        {YCharFilter::AlphaStrictFilter, "09AFGZafgz", 3},
        {YCharFilter::IntegerFilter, "-09", 2},
        {YCharFilter::IntegerHexaFilter, "09AFaf", 10},
        {YCharFilter::FloatFilter, "-.09", 6},
    };
    for (const auto& [filter, accepted, classes] : rows) {
        YString text(" +,-./09:@AFGZ[`afgz{");
        text.Filter(filter);
        EXPECT_EQ(text.UTF8(), accepted);
        EXPECT_EQ(filter.GetClasses(), classes);
        EXPECT_EQ(filter.Accept(u'\u0141'), &filter == &YCharFilter::AllFilter) << "its low byte is an A";
    }
}
