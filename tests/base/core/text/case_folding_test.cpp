#include "base/core/text/case_folding.h"

#include <gtest/gtest.h>

TEST(CaseFoldingTest, FoldsTheWholeTableOfUnicode) {
    // over all characters, computed with Python's unicodedata from the canonical decompositions
    uint32_t hash = 0;
    for (int character = 0; character < 0x10000; ++character) {
        hash = hash * 31 + YFoldCharacter(static_cast<char16_t>(character));
    }
    EXPECT_EQ(hash, 0xE1CBA324u);
    EXPECT_EQ(YFoldCharacter(u'\u00E9'), u'e');
    EXPECT_EQ(YFoldCharacter(u'\u01D5'), u'U');
    EXPECT_EQ(YFoldCharacter(u'\u00DF'), u'\u00DF');
}

TEST(CaseFoldingTest, OrdersNamesAsStoredDocumentsNeedThem) {
    const auto sign = [](int value) { return (value > 0) - (value < 0); };
    const struct {
        YString first, second;
        int no_case, folded;
    } rows[] = {{"Gain", "GAIN", 0, 1},  {u"\u00C1", "a", 0, -1}, {"a", "b", -1, -1},    {"Gain", "Gains", -1, -1},
                {u"Gain", "Gain", 0, 0}, {"a", "_", 1, 1},        {"A", "_", 1, -1},     {"1", "_", -1, -1},
                {"", "", 0, 0},          {"z", u"\u00E9", 1, 1},  {u"\u0411", "z", 1, 1}};
    for (const auto& [first, second, no_case, folded] : rows) {
        EXPECT_EQ(sign(YCompareNoCase(first, second)), no_case) << first.UTF8() << ' ' << second.UTF8();
        EXPECT_EQ(sign(YCompareNoCase(second, first)), -no_case) << first.UTF8() << ' ' << second.UTF8();
        EXPECT_EQ(sign(YCompareFolded(first, second)), folded) << first.UTF8() << ' ' << second.UTF8();
    }
    EXPECT_EQ(YCompareNoCase("abc", "abd", 2), 0);
    EXPECT_EQ(YCompareNoCase("a", "b", 0), 0);
    EXPECT_EQ(YString("gain").CompareNoCaseAt("Mid Gain 2", 4, 4), 0);
    EXPECT_LT(YString("").CompareNoCaseAt("Mid", 0, 4), 0);
    EXPECT_EQ(YString("").CompareNoCaseAt("Mid", 100, 4), 0);
}

TEST(CaseFoldingTest, HashIgnoresCase) {
    EXPECT_EQ(YString("Band").HashNoCase(), YString(u"bAND").HashNoCase());
    EXPECT_EQ(YString("A long name of a parameter").HashNoCase(), YString("a LONG name of a parameter").HashNoCase());
    EXPECT_NE(YString("Band").HashNoCase(), YString("Gain").HashNoCase());
    EXPECT_EQ(YString().HashNoCase(), 0u);
}

TEST(CaseFoldingTest, ChangesOnlyAToZ) {
    const YString text(u"aZ\u00E9\u00C9[`{@");
    EXPECT_EQ(text.ToUpper().UTF16(), u"AZ\u00E9\u00C9[`{@");
    EXPECT_EQ(text.ToLower().UTF16(), u"az\u00E9\u00C9[`{@");
    EXPECT_EQ(text.WithoutDiacritics().UTF16(), u"aZeE[`{@");
}

TEST(TextSearcherTest, FindsNamesByTheirParts) {
    YTextSearcher searcher;
    EXPECT_EQ(searcher.Find("Gain"), 0) << "without a pattern everything matches";
    EXPECT_EQ(searcher.Find(""), 0);
    searcher.SetPattern(u"G\u00E0");
    EXPECT_EQ(searcher.Find("Mid Gain"), 4);
    EXPECT_EQ(searcher.Find(u"MID g\u00C4IN"), 4);
    EXPECT_EQ(searcher.Find("G"), -1);
    EXPECT_EQ(searcher.Find(""), -1);
}
