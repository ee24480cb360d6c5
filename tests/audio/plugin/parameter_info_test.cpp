/*
 * Checks how a parameter translates between the host's scale from 0 to 1, its own value and its
 * text, and how it is randomised and copied. The first test sends a table of parameters through
 * all the conversions in both directions. The others look at replaced texts, at the limits of
 * random values, and at which fields AssignFrom takes over compared with a plain assignment.
 */
#include "audio/plugin/parameters/parameter_info.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

TEST(ParameterInfo, MapsTheHostsScaleToValuesAndTexts) {
    YParameterInfo gain, square, fourth, count, steps, choice, on_off, group;
    gain.SetFloat("", "", "", -24, 24, 0, "{+0.2} dB");
    square.SetFloat("", "", "", 0, 1, 0.25);
    square.curve = YParameterCurve::Square;
    fourth.SetFloat("", "", "", 0, 16, 1);
    fourth.curve = YParameterCurve::FourthPower;
    count.SetInt("", "", "", 0, 10);
    steps.SetInt("", "", "", -5, 5);
    choice.SetEnum("", "", "", {"Sine", "Square", "Noise"}, 2);
    on_off.SetBool("", "", "");
    std::atomic<bool> group_switch = false;
    group.SetGroup("", "");
    group.group_switch = &group_switch;

    const struct {
        YParameterInfo& info;
        // A number is rounded, so 0.55 of 0 to 10 is 5.5, becomes 6 and goes back as 0.6. A choice
        // of three has equal thirds instead: 0.33 * 3 is still index 0, 0.34 * 3 is index 1, which
        // goes back as 1 / 2.
        double normalised, value, back;
        const char* text;
        double default_value;  // on the host's scale
    } cases[] = {
        {gain, 0.75, 12, 0.75, "+12.00 dB", 0.5},
        {square, 0.5, 0.25, 0.5, "0.250000", 0.5},
        {fourth, 0.5, 1, 0.5, "1.000000", 0.5},
        {count, 0.55, 6, 0.6, "6", 0},
        {count, 0.54, 5, 0.5, "5", 0},
        {steps, 0.25, -2, 0.3, "-2", 0.5},
        {choice, 0.33, 0, 0, "Sine", 1},
        {choice, 0.34, 1, 0.5, "Square", 1},
        {choice, 1.5, 2, 1, "Noise", 1},
        {on_off, 0.49, 0, 0, "Off", 0},
        {on_off, 0.5, 1, 1, "On", 0},
        {group, 0.3, 0, 0, "Off", 0},
        {group, 1, 1, 1, "On", 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.text);
        EXPECT_DOUBLE_EQ(c.info.FromNormalised(c.normalised), c.value);
        EXPECT_DOUBLE_EQ(c.info.ToNormalised(c.value), c.back);
        EXPECT_EQ(c.info.GetValueText(c.value).UTF8(), c.text);
        EXPECT_DOUBLE_EQ(c.info.ParseValueText(YString::FromUTF8(c.text)), c.value);
        EXPECT_DOUBLE_EQ(c.info.ToNormalised(c.info.default_value), c.default_value);
        c.info.SetValue(c.value);
        EXPECT_EQ(c.info.GetValue(), c.value);
    }
    // The last row set the group to 1, and SetValue has to pass that on to the atomic behind it.
    EXPECT_TRUE(group_switch);
    EXPECT_EQ(choice.ParseValueText("NOISE"), 2);
    EXPECT_EQ(choice.ParseValueText("Triangle"), 0);
    // Undoing these curves takes a root, and the root of a negative number is NaN, which would not
    // compare equal to 0.
    for (const YParameterInfo* curved : {&square, &fourth}) {
        EXPECT_EQ(curved->ToNormalised(curved->ParseValueText("-5")), 0);
    }
}

TEST(ParameterInfo, AnEnumerationMayHaveTextsOfItsOwn) {
    constexpr YValueText kSlope = {[](double index) { return YString::FromInt(6 * static_cast<int>(index)) + " dB"; },
                                   [](const YString& text) { return text.ToDouble() / 6; }};
    YParameterInfo order;
    order.SetEnum("", "", "", {"Off", "First", "Second"}, 0);
    // Takes precedence over the names given to SetEnum: index 2 reads "12 dB", not "Second". The
    // parameter holds a pointer, so the pair of functions has to outlive it.
    order.value_text = &kSlope;
    EXPECT_EQ(order.GetValueText(2).UTF8(), "12 dB");
    EXPECT_EQ(order.ParseValueText("6 dB"), 1);
}

TEST(ParameterInfo, RandomValuesStayInRangeAndNearTheOldOne) {
    YParameterInfo level, choice;
    level.SetFloat("", "", "", 10, 20, 15);
    choice.SetEnum("", "", "", {"a", "b", "c", "d"}, 0);
    std::array<int, 4> chosen = {};
    double lowest = 20, highest = 10;
    for (int i = 0; i < 1000; ++i) {
        level.Randomize(1);
        lowest = std::min(lowest, level.GetValue());
        highest = std::max(highest, level.GetValue());
        const double old = level.GetValue();
        level.Randomize(0.1);
        // A tenth of the range of 10 is a step of at most 1; the rest is for rounding.
        ASSERT_LE(std::fabs(level.GetValue() - old), 1.0001);
        choice.Randomize(1);
        // An index outside the four choices makes at() throw, which fails the test. About 250 hits
        // are expected for each.
        ++chosen.at(static_cast<size_t>(choice.GetValue()));
    }
    EXPECT_GE(lowest, 10);
    EXPECT_LE(highest, 20);
    EXPECT_GT(highest - lowest, 9);
    for (const int times : chosen) EXPECT_GT(times, 150);
    level.flags &= ~kYParameterRandomisable;
    const double old = level.GetValue();
    level.Randomize(1);
    EXPECT_EQ(level.GetValue(), old);
    // The second argument overrides the missing flag.
    level.Randomize(1, true);
    EXPECT_NE(level.GetValue(), old);
}

TEST(ParameterInfo, TakesOverValuesButNoForeignSwitch) {
    YParameterInfo level, copy, group, other_group;
    level.SetFloat("Level", "level", "", 0, 10, 5, "{0.1} dB");
    level.value = 7;
    level.order_key = 3;
    copy.AssignFrom(level);
    EXPECT_EQ(copy.GetValueText(copy.value).UTF8(), "7.0 dB");
    // The place in the order belongs to the parameter itself and is not taken over.
    EXPECT_EQ(copy.order_key, 0);

    std::atomic<bool> on = true;
    group.SetGroup("", "");
    group.group_switch = &on;
    other_group.AssignFrom(group);
    // The switch is on, but the copy has no pointer to it and so reads its own value.
    EXPECT_EQ(other_group.GetValue(), 0);
    other_group = group;  // with its switch
    other_group.SetValue(0);
    EXPECT_FALSE(on);
}

}  // namespace
