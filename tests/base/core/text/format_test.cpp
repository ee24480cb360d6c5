#include "base/core/text/format.h"

#include <gtest/gtest.h>

#include "base/core/exception.h"
#include "base/core/text/scanner.h"

TEST(FormatTest, PutsArgumentsWhereTheirPlaceholdersStand) {
    EXPECT_EQ(YFormat("{1}-{0}", "A", "B").UTF8(), "B-A");
    EXPECT_EQ(YFormat("{0}{1}", "A", "B").UTF8(), "AB");
    EXPECT_EQ(YFormat("{1}{0}{2}", "A", "B", "C").UTF8(), "BAC");
    EXPECT_EQ(YFormat("{0} of {1}", 3).UTF8(), "3 of ");
    EXPECT_EQ(YFormat("<{0}>", YString(u"\u20AC"), "dropped").UTF16(), u"<\u20AC>");
    EXPECT_EQ(YFormat("{0} {0}", "A").UTF8(), " A");
    EXPECT_EQ(YFormat("{{0}} }").UTF8(), "{0} ");
    EXPECT_EQ(YFormat("Service \"{0}\" is not implemented.", "{1}", "A").UTF8(), "Service \"{1}\" is not implemented.");
}

TEST(FormatTest, WritesNumbersAsTheirPlaceholdersAsk) {
    EXPECT_EQ(YFormat("{0:03} {1:03} {2:03}", 7, -7, "x").UTF8(), "007 -007 x");
    EXPECT_EQ(YFormat("{0x;02}{1x;02}{2x;04}", uint8_t{10}, uint8_t{255}, 255u).UTF8(), "0AFF00FF");
    EXPECT_EQ(YFormat("{0: 4}|{1:10}", 12, 5).UTF8(), "  12|5");
    EXPECT_EQ(YFormat("{0+} {1+} {2+} {3+}", 0, 5, -5, UINT64_MAX).UTF8(), "0 +5 -5 +18446744073709551615");
    EXPECT_EQ(YFormat("{0;.2} {1} {2.1}", 2.5, 2.5, 0.25f).UTF8(), "2.50 2.5000 0.3");
    EXPECT_EQ(YFormat("{+0.2} dB", 0.0).UTF8(), "0.00 dB");
    EXPECT_EQ(YFormat("{+0.2} dB", 6.0).UTF8(), "+6.00 dB");
    EXPECT_EQ(YFormat("{+0.2} {1+0.2} {2.1}%", -1e-15, 1e-15, -0.04).UTF8(), "0.00 0.00 0.0%");
    EXPECT_EQ(YFormat("{0}{1} ({2+} cents)", "A", 5, 20).UTF8(), "A5 (+20 cents)");
}

TEST(FormatTest, RefusesAPlaceholderWithoutEnd) {
    for (const YString& format : {YString("a {0"), YString("{"), YString(u"{0:0")}) {
        EXPECT_THROW(YFormat(format), YException);
        EXPECT_THROW(YStringScanner(format, "other text"), YException);
        EXPECT_THROW(YStringScanner(format, ""), YException);
    }
    EXPECT_NO_THROW(YFormat("{999}{-5}", 1));
}

TEST(ScannerTest, ReadsTheFieldsInTheOrderOfTheirNumbers) {
    const struct {
        YString pattern, text;
        int count;
        int first, second;  // -1: no field left
    } rows[] = {
        {"{0},{1}", "12,34", 2, 12, 34},
        {"{0},{1}", "12;34", 1, 12, -1},
        {"{0} {1}", "5 \t  7", 2, 5, 7},
        {"{1} {0}", "3 4", 2, 4, 3},
        {"{0:02}:{1:02}", "08:15:30", 2, 8, 15},
        {"{0x}", "-1a", 1, -26, -1},
        {"{0} dB", "6", 1, 6, -1},
        {"{{{0}}}", "{9}", 1, 9, -1},
        {"x{0}", "y1", 0, -1, -1},
        {"{0},{1}", "12,", 1, 12, -1},
        {"{0},{1}", "abc,5", 2, 0, -1},
        {"{5}", "8", 1, 0, -1},
    };
    for (const auto& row : rows) {
        YStringScanner scanner(row.pattern, row.text);
        EXPECT_EQ(scanner.GetFieldCount(), row.count) << row.text.UTF8();
        int first = -1, second = -1;
        scanner.GetInteger(first).GetInteger(second);
        EXPECT_EQ(first, row.first) << row.text.UTF8();
        EXPECT_EQ(second, row.second) << row.text.UTF8();
    }
}

TEST(ScannerTest, OnlyLongIntegersGoOnBehindAFieldWithoutNumber) {
    YStringScanner scanner("{0} {1} {2}", "abc 2.5 300");
    int64_t wide = -1;
    double real = 0;
    int8_t narrow = 0;
    scanner.GetInteger(wide).GetReal(real).GetInteger(narrow);
    EXPECT_EQ(wide, 0);
    EXPECT_EQ(real, 2.5);
    EXPECT_EQ(narrow, 300 - 256);
}
