#include <gtest/gtest.h>

#include <cfloat>
#include <cmath>
#include <cstdio>
#include <random>

#include "base/core/exception.h"
#include "base/core/text/string.h"
#include "base/core/text/unit_texts.h"

TEST(NumberTextTest, Integers) {
    EXPECT_EQ(YString::FromInt(0).UTF8(), "0");
    EXPECT_EQ(YString::FromInt(INT64_MIN).UTF8(), "-9223372036854775808");
    EXPECT_EQ(YString::FromUInt(UINT64_MAX, 2).UTF8(), std::string(64, '1'));
    EXPECT_EQ(YString::FromInt(255, 16, 4, u'0').UTF8(), "00FF");
    EXPECT_EQ(YString::FromInt(-7, 10, 3, u'0').UTF8(), "-007");
    EXPECT_EQ(YString::FromInt(-7, 10, 3).UTF8(), "-  7");
    EXPECT_EQ(YString::ToHex(0xABCDEF).UTF8(), "0000000000ABCDEF");
}

TEST(NumberTextTest, RealsAreWrittenLikePrintfWrites) {
    std::mt19937_64 random(1);
    std::uniform_real_distribution<double> mantissa(-10, 10);
    char expected[400];
    for (int i = 0; i < 50000; ++i) {
        const double value = mantissa(random) * std::pow(10, static_cast<int>(random() % 30) - 20);
        const int decimals = static_cast<int>(random() % 25);
        std::snprintf(expected, sizeof expected, decimals < 10 ? "%.*f" : "%.*g", decimals, value);
        ASSERT_EQ(YString::FromDouble(value, decimals).UTF8(), expected) << decimals;
    }
    EXPECT_EQ(YString::FromDouble(1.0 / 3, 12).UTF8(), "0.333333333333");
    EXPECT_EQ(YString::FromDouble(-DBL_MAX, 9).Length(), 320);
    EXPECT_EQ(YString::FromDouble(0, 12).UTF8(), "0");
}

// printf would round them to the even neighbour.
TEST(NumberTextTest, HalvesRoundAwayFromZero) {
    std::mt19937_64 random(2);
    for (int i = 0; i < 20000; ++i) {
        const int decimals = static_cast<int>(random() % 6);
        const auto odd = static_cast<int64_t>(random() % 1000000 * 2 + 1);
        const double value = std::ldexp(static_cast<double>(odd), -decimals - 1);
        const auto rounded = (odd * static_cast<int64_t>(std::pow(5, decimals)) + 1) / 2;  // value * 10^decimals
        std::string expected = YString::FromInt(rounded, 10, decimals + 1, u'0').UTF8();
        if (decimals > 0) expected.insert(expected.size() - decimals, ".");
        ASSERT_EQ(YString::FromDouble(value, decimals).UTF8(), expected);
        ASSERT_EQ(YString::FromDouble(-value, decimals).UTF8(), "-" + expected);
    }
    EXPECT_EQ(YString::FromDouble(0.0001220703125, 12).UTF8(), "0.0001220703125");
    EXPECT_EQ(YString::FromDouble(0.0001220703125, 9).UTF8(), "0.000122070");
    EXPECT_EQ(YString::FromDouble(99999999999.25, 12).UTF8(), "99999999999.3");
    EXPECT_EQ(YString::FromDouble(99999999998.5, 11).UTF8(), "99999999999");
}

TEST(NumberTextTest, ReadsIntegersUpToTheFirstOtherCharacter) {
    const struct {
        YString text;
        int radix;
        int64_t value;
        int used;
    } rows[] = {{"12ab", 10, 12, 2}, {"12ab", 16, 4779, 4}, {"-7", 10, -7, 2},
                {"+7", 10, 0, 0},    {"", 10, 0, 0},        {"-", 10, 0, 1},
                {" 7", 10, 0, 0},    {"1012", 2, 5, 3},     {"-9223372036854775808", 10, INT64_MIN, 20}};
    for (const auto& row : rows) {
        int32_t used = -1;
        EXPECT_EQ(row.text.ToInteger(row.radix, &used), row.value) << row.text.UTF8();
        EXPECT_EQ(used, row.used) << row.text.UTF8();
    }
}

TEST(NumberTextTest, ReadsOnlyFiniteReals) {
    const struct {
        YString text;
        double value;
    } rows[] = {{" 2.5e3abc", 2500}, {"", 0},       {"-6.5 dB", -6.5}, {"+5", 5},       {"+-5", 0},   {".5", 0.5},
                {"1,5", 1},          {"nan", 0},    {"-inf", 0},       {"infinity", 0}, {"1e999", 0}, {"0x10", 0},
                {"3e", 3},           {"\t\n 1", 1}, {"1e-5", 1e-5},    {"e5", 0}};
    for (const auto& row : rows) EXPECT_EQ(row.text.ToDouble(), row.value) << row.text.UTF8();
    EXPECT_EQ(YString(u"\u0131").ToDouble(), 0) << "its low byte is a 1";
}

TEST(NumberTextTest, AMinusFromAWebPageIsAMinus) {
    for (const YString& text : {YString(u"\u22126.5 dB"), YString(u"\u20136.5 dB")}) {
        EXPECT_EQ(text.ToDouble(), -6.5);
        EXPECT_EQ(text.ToInteger(), -6);
    }
}

TEST(NumberTextTest, HexadecimalDigits) {
    EXPECT_EQ(YHexDigitValue(u'9'), 9);
    EXPECT_EQ(YHexDigitValue(u'a'), 10);
    EXPECT_EQ(YHexDigitValue(u'F'), 15);
    for (const char16_t other : {u'g', u'/', u':', u'@', u'\0'}) EXPECT_THROW(YHexDigitValue(other), YException);
}

TEST(NumberTextTest, TextsWithUnits) {
    EXPECT_EQ(YFormatDuration(90061).UTF8(), "1 days, 1 hours");
    EXPECT_EQ(YFormatDuration(7322).UTF8(), "2 hours, 2 min");
    EXPECT_EQ(YFormatDuration(3599).UTF8(), "59 min, 59 sec");
    EXPECT_EQ(YFormatDuration(0).UTF8(), "0 min, 0 sec");
    EXPECT_EQ(YFormatTimeMs(0).UTF8(), "0 ms");
    EXPECT_EQ(YFormatTimeMs(0.00005).UTF8(), "0.050 ms");
    EXPECT_EQ(YFormatTimeMs(0.0005).UTF8(), "0.50 ms");
    EXPECT_EQ(YFormatTimeMs(0.0025).UTF8(), "2.5 ms");
    EXPECT_EQ(YFormatTimeMs(0.0125).UTF8(), "13 ms");
    EXPECT_EQ(YFormatPercent(0.005).UTF8(), "0.50%");
    EXPECT_EQ(YFormatPercent(-1e-17).UTF8(), "0.00%");
    EXPECT_EQ(YFormatPercent(0.25).UTF8(), "25.0%");
    for (const double one_percent : {0.01, double{0.01f}}) EXPECT_EQ(YFormatPercent(one_percent).UTF8(), "1.0%");
}
