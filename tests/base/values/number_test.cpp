/*
 * Checks numeric values that edit a variable of their owner and hold it within a range. Changes
 * arrive as normalized positions, steps, menu items, typed text or XML attributes, and the result
 * is read back from the value or the bound variable. Setters return whether the number changed,
 * with blank text as an exception shown below.
 */
#include "base/values/number.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cmath>

namespace {

struct Reading {
    YString text;
    double number;
};

struct Attribute {
    YString name, text;
};

// A description as it stands in an editor's document.
void Describe(YValue& value, std::initializer_list<Attribute> attributes) {
    YXMLItem item("value");
    for (const auto& [name, text] : attributes) item.SetAttribute(name, text);
    value.LoadDefinition(item);
}

TEST(Number, KeepsItsOwnersVariableInRange) {
    double variable = 150;
    YValueNumber<double> value(&variable, 0, 100);
    // Construction already clamps the variable, and the default is taken after that. The steps
    // follow from the range: 100 / 2000 = 0.05 and 100 / 200 = 0.5.
    EXPECT_EQ(variable, 100);
    EXPECT_EQ(value.default_value, 100);
    EXPECT_EQ(value.fine_step, 0.05);
    EXPECT_EQ(value.coarse_step, 0.5);

    for (const double wrong : std::initializer_list<double>{-3, 1e300, INFINITY, -INFINITY, NAN}) {
        variable = wrong;
        value.Validate();
        // NaN fails the comparison and so is expected at the minimum, like the negative numbers.
        EXPECT_EQ(variable, wrong > 0 ? 100 : 0) << wrong;
    }
    EXPECT_FALSE(value.SetNormalized(NAN));
    EXPECT_TRUE(value.SetNormalized(0.25));
    EXPECT_FALSE(value.SetNormalized(0.25));
    EXPECT_EQ(variable, 25);

    // A range of one number would divide by zero when normalized, so the position is 0 and the
    // step falls back to 1.
    YValueNumber<double> point(5, 7, 7);
    EXPECT_EQ(point.GetValue(), 7);
    EXPECT_EQ(point.GetNormalized(), 0);
    EXPECT_EQ(point.fine_step, 1);
}

TEST(Number, EditsVariablesOfOtherTypes) {
    std::atomic<double> shared = 3;
    YValueNumber<int32_t> integer(&shared, 0, 10);
    integer.SetValueText("7");
    EXPECT_EQ(shared, 7);

    enum class Mode { A, B, C } mode = Mode::B;
    // Binding takes over the number in the new variable and lets go of the old one, which keeps
    // its 7.
    integer.Bind(&mode);
    EXPECT_EQ(integer.GetValue(), 1);
    integer.SetItem(2);
    EXPECT_EQ(mode, Mode::C);
    EXPECT_EQ(shared, 7);
}

TEST(Number, StepsFasterTheLongerAButtonIsHeld) {
    YValueNumber<double> real(50, 0, 100);
    // A count of 3 gives eight fine steps: 50 + 8 * 0.05 = 50.4. Counts of 4 and 2000 add the
    // coarse step of 0.5 each, which is the limit, so the value reaches 51.4.
    EXPECT_TRUE(real.StepWithAcceleration(1, 3));
    EXPECT_DOUBLE_EQ(real.GetValue(), 50.4);
    real.StepWithAcceleration(1, 4);
    real.StepWithAcceleration(1, 2000);
    EXPECT_DOUBLE_EQ(real.GetValue(), 51.4);
    real.StepBy(-10);
    EXPECT_DOUBLE_EQ(real.GetValue(), 50.9);

    // Notches are divided by four and cut towards zero, but a turn moves by at least one: 3 gives
    // 1, 8 gives 2, -9 gives -2.
    const std::pair<int, int> wheel[] = {{0, 0}, {3, 1}, {4, 1}, {8, 2}, {-1, -1}, {-9, -2}};
    for (const auto& [notches, change] : wheel) {
        YValueNumber<int32_t> integer(5, 0, 10);
        EXPECT_EQ(integer.StepBy(notches), change != 0);
        EXPECT_EQ(integer.GetValue(), 5 + change) << notches;
    }
    YValueNumber<int16_t> last(32767, -32768, 32767);
    // At the top of the type's own range a step must stop, not wrap round to -32768.
    EXPECT_FALSE(last.StepBy(1));
    last.StepWithAcceleration(-2147483647, 30);
    EXPECT_EQ(last.GetValue(), -32768);
}

TEST(Number, IntegersAreItemsOfAMenu) {
    YValueNumber<int32_t> value(0, -2, 8);
    // Items count from the minimum: 8 - (-2) + 1 = 11 of them, and item 3 is -2 + 3 = 1.
    ASSERT_EQ(value.GetItemCount(), 11);
    EXPECT_TRUE(value.SetItem(3));
    EXPECT_EQ(value.GetValue(), 1);
    EXPECT_EQ(value.GetItemIndex(), 3);
    EXPECT_EQ(value.GetItemContent(10).text.UTF8(), "8");
    // -2 + 0.55 * 10 = 3.5 rounds up to 4, while 0.54 gives 3.4 and so 3.
    value.SetNormalized(0.55);
    EXPECT_EQ(value.GetValue(), 4);
    value.SetNormalized(0.54);
    EXPECT_EQ(value.GetValue(), 3);
    EXPECT_EQ(YValueNumber<double>(0, 0, 1).GetItemCount(), 0);
    // The true count of 2^32 does not fit the result and is capped.
    EXPECT_EQ(YValueNumber<int32_t>(0, INT32_MIN, INT32_MAX).GetItemCount(), INT32_MAX);
}

TEST(Number, ReadsWhatItShows) {
    YValueNumber<double> gain(0, -24, 24);
    gain.format = "{+0.2} dB";
    // The order matters: blank text keeps the number before it, so the last two rows rely on the
    // 2. Text without a number reads as 0, and a unit behind the number is ignored.
    const Reading typed[] = {{"7 dB", 7},  {"-3.5", -3.5}, {"+3.00 dB", 3}, {" 5", 5}, {"1e9", 24},
                             {"quiet", 0}, {"2", 2},       {"", 2},         {" ", 2}};
    for (const auto& [text, number] : typed) {
        gain.SetValueText(text);
        EXPECT_EQ(gain.GetValue(), number) << text.UTF8();
    }
    EXPECT_EQ(gain.GetValueText().UTF8(), "+2.00 dB");
    EXPECT_EQ(gain.GetContentAt(0).text.UTF8(), "-24.00 dB");

    YValueNumber<int64_t> integer(0, 0, 100);
    integer.SetValueText("99999999999");
    EXPECT_EQ(integer.GetValue(), 100);
}

TEST(Number, ItsOwnerCanGiveItOtherTexts) {
    YValueNumber<double> value(0.5, 0, 1);
    value.SetTextHook({[&] { return value.GetValue() > 0.5 ? YString("bright") : YString("dark"); },
                       [&](const YString& text) { value.SetNormalized(text == "bright" ? 1 : 0); }});
    // Blank text does not reach the hook, which would have set the value to 0.
    EXPECT_TRUE(value.SetValueText(""));
    EXPECT_EQ(value.GetValue(), 0.5);
    value.SetValueText("bright");
    EXPECT_EQ(value.GetContent().text.UTF8(), "bright");
}

TEST(Number, IsStoredAsAnAttributeAndNeverOutOfRange) {
    YValueNumber<double> value(0.1, 0, 100);
    value.SetName("Gain");
    YXMLItem item;
    EXPECT_TRUE(value.Store(item));
    EXPECT_EQ(item.GetAttribute("Gain").UTF8(), "0.1");
    EXPECT_EQ(value.GetText().UTF8(), "0.100000");

    // Trailing letters are ignored, and NaN and infinities end up inside the range like other
    // numbers.
    const Reading stored[] = {{"12abc", 12}, {"abc", 0}, {"1e300", 100}, {"nan", 0}, {"-inf", 0}};
    for (const auto& [text, number] : stored) {
        item.SetAttribute("gain", text);
        value.Load(item);
        EXPECT_EQ(value.GetValue(), number) << text.UTF8();
    }
    value.SetNormalized(1);
    item.RemoveAttribute("Gain");
    value.Load(item);
    EXPECT_EQ(value.GetValue(), 0.1);

    YValueNumber<float>(0.25f, 0, 1).Store(item);
    EXPECT_EQ(item.GetAttribute("value").UTF8(), "0.250000");
}

TEST(Number, TakesItsRangeFromADescription) {
    YValueNumber<double> value(0, 0, 100);
    // The new maximum has to apply before the value, or 250 would be clamped to 100. The value
    // also becomes the default, as none is given.
    Describe(value, {{"id", "Length"}, {"max", "1000"}, {"value", "250"}, {"format", "{0.1} s"}});
    EXPECT_EQ(value.GetName().UTF8(), "Length");
    EXPECT_EQ(value.GetValueText().UTF8(), "250.0 s");
    EXPECT_EQ(value.default_value, 250);
    EXPECT_EQ(value.fine_step, 0.05);  // of the range it was made for
    EXPECT_EQ(value.coarse_step, 0.5);

    Describe(value, {{"min", "10"}, {"default", "20"}, {"value", "30"}, {"inc", "2"}});
    EXPECT_EQ(value.GetValue(), 30);
    EXPECT_EQ(value.coarse_step, 2);
    EXPECT_TRUE(value.SetDefault());
    EXPECT_EQ(value.GetValue(), 20);
    EXPECT_FALSE(value.SetDefault());
}

}  // namespace
