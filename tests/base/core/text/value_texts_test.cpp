#include "base/core/text/value_texts.h"

#include <gtest/gtest.h>

TEST(ValueTexts, ShowQuantitiesAsMusiciansReadThem) {
    struct {
        YString (*format)(double);
        double value;
        const char* text;
    } const cases[] = {
        {YFormatDecibel, 0, "silence"},        {YFormatDecibel, 1, "0.00 dB"},
        {YFormatDecibel, 0.5, "-6.02 dB"},     {YFormatDecibel, 0.1, "-20.0 dB"},
        {YFormatDecibelValue, 0.5, "-6.02"},   {YFormatFrequency, 1e-6, "0 Hz"},
        {YFormatFrequency, 0.5, "0.5000 Hz"},  {YFormatFrequency, 9.99, "9.99 Hz"},
        {YFormatFrequency, 99.9, "99.9 Hz"},   {YFormatFrequency, 440.4, "440 Hz"},
        {YFormatFrequency, 440.5, "441 Hz"},   {YFormatFrequency, 10000, "10.0 kHz"},
        {YFormatFrequencyLog, 3, "1000 Hz"},   {YFormatNoteName, 440, "A5"},
        {YFormatNoteName, 261.63, "C5"},       {YFormatNoteName, 0, ""},
        {YFormatNoteName, -440, ""},           {YFormatCents, 440, "A5 (0 cents)"},
        {YFormatCents, 445, "A5 (+20 cents)"}, {YFormatCents, 435, "A5 (-20 cents)"},
        {YFormatPan, -0.5, "50% left"},        {YFormatPan, 0, "center"},
        {YFormatPan, 0.999, "99% right"},      {YFormatPhase, 0.25, "90\xC2\xB0 (25.0%)"},
        {YFormatPhase, 0, "0\xC2\xB0 (0%)"},
    };
    for (const auto& [format, value, text] : cases) EXPECT_EQ(format(value).UTF8(), text);
    EXPECT_EQ(YFormatFrequencyWithSeparator(1000, "").UTF8(), "1000Hz");
}
