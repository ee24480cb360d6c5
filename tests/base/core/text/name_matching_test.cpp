#include "base/core/text/name_matching.h"

#include <gtest/gtest.h>

TEST(NameMatching, LongerRunsOfTheSameWordsScoreMore) {
    struct {
        YString first, second;
        int32_t score;
    } const cases[] = {
        {"Band 3 Gain", "Band 3 Gain", INT32_MAX}, {"", "Gain", INT32_MAX},
        {"High Gain 2", "High Gain 3", 1},  // "Gain 2" is one word
        {"Mid Band Gain", "Mid Band Freq", 5},     {"Mid/Band (Gain)", "freq of the band", 0},
        {"Output gain", "Input Gain", 1},
    };
    for (const auto& [first, second, score] : cases) {
        EXPECT_EQ(YSimilarity(first, second), score) << first.UTF8() << " / " << second.UTF8();
    }
}

TEST(NameMatching, NamesAreShortenedAsLittleAsPossible) {
    struct {
        YString name;
        int32_t length;
        const char* result;
    } const cases[] = {
        {"Gain", 8, "Gain"},
        {"low cut", 6, "LowCut"},
        {"Frequency Band", 8, "FrequencBand"},
        {"A B C D", 2, "AB"},
    };
    for (const auto& [name, length, result] : cases) EXPECT_EQ(YAbbreviate(name, length).UTF8(), result);
}
