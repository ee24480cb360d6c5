/*
 * Checks values that show their number in a unit or as a name and read typed text back the same
 * way, along with scales that change how a position maps to a number. Most tests build a value,
 * compare its text, type another and compare the number. The variable behind a value may hold
 * something other than what is shown, such as a logarithm, an exponent or an amplitude.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <memory>

#include "base/values/frequency.h"
#include "base/values/scale.h"

namespace {

struct Reading {
    YString text;
    double number;
};

TEST(UnitValues, ShowAndReadTheirUnits) {
    struct Case {
        std::shared_ptr<YValueNumber<double>> value;
        YString shown;
        YString typed;
        double number;
    };
    // The type_identity argument carries just a type, so one lambda can build the different
    // classes and return them through their common base.
    const auto make = []<typename Value>(std::type_identity<Value>, double start, double from, double to) {
        return std::make_shared<Value>(start, from, to);
    };
    const std::type_identity<YValuePercents> percents;
    const std::type_identity<YValueFrequency> hertz;
    const std::type_identity<YValueFrequencyLinear> linear;
    const std::type_identity<YValueFrequencyLog> logarithm;
    const std::type_identity<YValueGain> decibels;
    const std::type_identity<YValueVolume> volume;
    const std::type_identity<YValuePan> pan;
    const std::type_identity<YValueTimeMS> time;
    const std::type_identity<YValuePitch> pitch;
    const std::type_identity<YValueDegreesFrom01> degrees;
    const std::type_identity<YValueSignalGeneratorShape> shape;
    // The logarithmic rows hold the base 10 logarithm of the frequency: 2 shows as 100 Hz, and
    // typing 1000 gives 3. Text with no usable frequency, such as -5, leaves the number alone.
    // Volume holds an amplitude, so -6 dB becomes 10^(-6/20), and 0 has no decibels and shows as
    // silence. A shape's fraction blends two neighbours: 5.25 is 75% of one and 25% of the next.
    const Case cases[] = {
        {make(percents, 0.5, 0, 1), "50.0%", "25", 0.25},
        {make(percents, 0.005, 0, 1), "0.50%", "nothing", 0},
        {make(hertz, 12500, 20, 20000), "12.5 kHz", "1.5 KHZ", 1500},
        {make(hertz, 1000, 20, 20000), "1000 Hz", "0", 20},
        {make(linear, 12500, 20, 20000), "12.5 kHz", "12.5 kHz", 12500},
        {make(logarithm, 2, 1.3, 4.3), "100 Hz", "1000", 3},
        {make(logarithm, 2, 1.3, 4.3), "100 Hz", "10 kHz", 4},
        {make(logarithm, 2, 1.3, 4.3), "100 Hz", "10 K", 4},
        {make(logarithm, 2, 1.3, 4.3), "100 Hz", "-5", 2},
        {make(logarithm, 2, 1.3, 4.3), "100 Hz", "", 2},
        {make(decibels, -6, -24, 24), "-6.00 dB", "+3.00 dB", 3},
        {make(volume, 1, 0, 1), "0.00 dB", "-6", std::pow(10, -0.3)},
        {make(volume, 0, 0, 1), "silence", "silence", 0},
        {make(volume, 0, 0, 1), "silence", "99999 dB", 1},
        {make(pan, -0.3, -1, 1), "30% left", "30% left", -0.3},
        {make(pan, 0, -1, 1), "center", "25% right", 0.25},
        {make(time, 0.25, 0, 1), "250 ms", "20", 0.02},
        {make(pitch, 0.5, 0.25, 4), "+0.50", "2", 2},
        {make(degrees, 0.25, 0, 1), u"90\u00B0 (25.0%)", "180", 0.5},
        {make(shape, 5.25, 0, 15), "75% Sine, 25% Harmonics", "14.999", 14.999},
        {make(shape, 14.999, 0, 15), "Mess", "-3", 0},
        {make(shape, 0, 0, 15), "Exponential", "2.5", 2.5},
    };
    for (const Case& test : cases) {
        EXPECT_EQ(test.value->GetValueText().UTF8(), test.shown.UTF8());
        test.value->SetValueText(test.typed);
        EXPECT_DOUBLE_EQ(test.value->GetValue(), test.number) << test.shown.UTF8() << " <- " << test.typed.UTF8();
    }
}

TEST(UnitValues, AFrequencyHasALogarithmicScale) {
    YValueFrequency value(200, 20, 20000);
    // 20 to 20000 spans three decades and 200 lies one above the start, hence 1/3. The middle is
    // the geometric mean, about 632 Hz.
    EXPECT_DOUBLE_EQ(value.GetNormalized(), 1.0 / 3);
    value.SetNormalized(0.5);
    EXPECT_DOUBLE_EQ(value.GetValue(), std::sqrt(20.0 * 20000));
    EXPECT_EQ(value.GetContentAt(1).text.UTF8(), "20.0 kHz");

    value.SetValueText("1000");
    // StepBy moves a thousandth of the scale, a factor of 1000^0.001, so 1000 becomes about
    // 1006.9. The button step below adds a plain 1 Hz instead.
    value.StepBy(1);
    EXPECT_NEAR(value.GetValue(), 1000 * std::pow(1000, 0.001), 1e-9);
    value.SetValueText("1000");
    value.StepWithAcceleration(1, 0);
    EXPECT_EQ(value.GetValue(), 1001);

    const YValueFrequency narrow(100, 100, 150);
    EXPECT_EQ(narrow.fine_step, 0.5);
    EXPECT_EQ(narrow.coarse_step, 5);
}

TEST(UnitValues, AudibleFrequenciesGetAPianoBesideTheirText) {
    // Static, so that the lambda below can count without a capture; reset because a repeated run
    // would find the old count.
    static int pianos;
    pianos = 0;
    YValueFrequency frequency(100, 20, 20000);
    auto& dialog = reinterpret_cast<YEditTextDialog&>(pianos);
    frequency.AddTextEditorControls(dialog);  // no user interface: nothing happens

    YAddPianoToDialog = [](YEditTextDialog&) { ++pianos; };
    frequency.AddTextEditorControls(dialog);
    YValueFrequencyLog(2, 1, 4).AddTextEditorControls(dialog);
    EXPECT_EQ(pianos, 2);
    // 0 to 20 Hz, and then 10^4.5 to 10^6 Hz, lie outside the audible range and add no piano, nor
    // does a percentage.
    YValueFrequencyLinear(1, 0, 20).AddTextEditorControls(dialog);
    YValueFrequencyLog(5, 4.5, 6).AddTextEditorControls(dialog);
    YValuePercents(0, 0, 1).AddTextEditorControls(dialog);
    EXPECT_EQ(pianos, 2);
    // The hook is global and would otherwise stay set for later tests.
    YAddPianoToDialog = nullptr;
}

TEST(UnitValues, IntegersCanStandForSomethingElse) {
    YValue2Pow factor(3, 0, 12);
    factor.format = "{0}x";
    EXPECT_EQ(factor.GetValueText().UTF8(), "8x");
    // The middle of 0 to 12 is exponent 6, and 2^6 = 64.
    EXPECT_EQ(factor.GetContentAt(0.5).text.UTF8(), "64x");
    // Typed numbers round down to a power of two: 1000 lies between 512 and 1024 and gives 9.
    // 99999 exceeds 2^12 and stops at the maximum exponent.
    const Reading powers[] = {{"1024", 10}, {"1000x", 9}, {"1", 0}, {"-8", 0}, {"", 0}, {"99999", 12}};
    for (const auto& [text, exponent] : powers) {
        factor.SetValueText(text);
        EXPECT_EQ(factor.GetValue(), exponent) << text.UTF8();
    }

    YValueMIDINote note(60, 0, 127);
    // The octave is the note divided by 12: 60 / 12 = 5, and 127 = 10 * 12 + 7 is G10. A plain
    // number is taken as the note itself.
    EXPECT_EQ(note.GetValueText().UTF8(), "C5");
    EXPECT_EQ(note.GetItemContent(0).text.UTF8(), "C0");
    EXPECT_EQ(note.GetItemContent(127).text.UTF8(), "G10");
    note.SetValueText("a5");
    EXPECT_EQ(note.GetValue(), 69);
    note.SetValueText("48");
    EXPECT_EQ(note.GetValue(), 48);

    YValueIntWithSpecialValue0 count(2, 1, 100, 1, "Off");
    EXPECT_EQ(count.GetValueText().UTF8(), "2");
    // Item 0 is the number 1, which is shown as Off and can be typed in either case.
    EXPECT_EQ(count.GetItemContent(0).text.UTF8(), "Off");
    count.SetValueText("off");
    EXPECT_EQ(count.GetValue(), 1);
}

TEST(UnitValues, AStepValueStaysOnItsGrid) {
    YValueStepDouble value(0, 0, 2);
    YXMLItem description;
    description.SetAttribute("step", "0.25");
    description.SetAttribute("value", "0.75");
    value.LoadDefinition(description);
    EXPECT_EQ(value.GetValue(), 0.75);
    // 1.37 / 0.25 = 5.48 rounds to 5 steps, or 1.25; 1.375 gives 5.5 and rounds up to 6, or 1.5.
    const Reading typed[] = {{"1.37", 1.25}, {"1.375", 1.5}, {"7", 2}};
    for (const auto& [text, number] : typed) {
        value.SetValueText(text);
        EXPECT_EQ(value.GetValue(), number);
    }
    description.SetAttribute("step", "0");  // no grid at all: the old one stays
    value.LoadDefinition(description);
    EXPECT_EQ(value.GetValue(), 0.75);
}

TEST(UnitValues, AScaleGivesTheLowEndMoreRoom) {
    double variable = 0;
    YValueScaleSqr square(std::make_unique<YValueNumber<double>>(&variable, 0, 100));
    // The position is squared before it reaches the number: 0.5 * 0.5 * 100 = 25.
    EXPECT_TRUE(square.SetNormalized(0.5));
    EXPECT_DOUBLE_EQ(variable, 25);
    EXPECT_DOUBLE_EQ(square.GetNormalized(), 0.5);
    EXPECT_EQ(square.GetContentAt(0.1).text.UTF8(), "1.0000");
    // A hundred steps move the position by 0.1, from 0.5 to 0.6, and 0.36 * 100 = 36. Typed text
    // skips the scale, so 49 stays 49.
    square.StepBy(100);
    EXPECT_DOUBLE_EQ(variable, 36);
    square.SetValueText("49");
    EXPECT_EQ(square.GetContent().text.UTF8(), "49.0000");

    YValueScalePower<4> fourth(std::make_unique<YValueTimeMS>(&variable, 0, 1));
    fourth.SetNormalized(0.5);
    EXPECT_DOUBLE_EQ(variable, 0.0625);
    EXPECT_EQ(fourth.GetValueText().UTF8(), "63 ms");
}

}  // namespace

TEST(ValueTexts, ReadWhatIsTypedInTheUnitThatIsShown) {
    EXPECT_DOUBLE_EQ(kYFrequencyText.parse("1.5 kHz"), 1500);
    // NaN is the parser's answer for text that gives no frequency above zero.
    for (const YString& nothing : {YString("0"), YString("-5"), YString("low")}) {
        EXPECT_TRUE(std::isnan(kYFrequencyText.parse(nothing))) << nothing.UTF8();
        EXPECT_TRUE(std::isnan(kYFrequencyLogText.parse(nothing))) << nothing.UTF8();
    }
    // Here a factor of ten counts as 40 dB: 40 * log10(0.5) is about -12, and -40 dB reads back as
    // 0.1.
    EXPECT_EQ(kYPowerGainText.format(0.5).UTF8(), "-12.0 dB");
    EXPECT_DOUBLE_EQ(kYPowerGainText.parse("-40"), 0.1);
}
