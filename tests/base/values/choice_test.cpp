/*
 * Checks values that pick one item from a list of names and keep its index in a variable of the
 * caller. The tests pass texts in through XML attributes and compare the index that results,
 * including for unknown, empty and missing texts. Enumerations and plain lists differ in what they
 * do with a name they don't know.
 */
#include "base/values/choice.h"

#include <gtest/gtest.h>

#include "base/core/list.h"

namespace {

// The order has to match the enumerators of Mode below, since a name's position is the number
// stored in the variable.
constexpr YEnumNameIndex kModes("Linear", "Squared", "Logarithmic", "Direct");

YXMLItem& Stored(YXMLItem& item, const YString& text) {
    item.SetAttribute("value", text);
    return item;
}

TEST(Choice, AnEnumerationIsStoredByName) {
    enum class Mode { Linear, Squared, Logarithmic, Direct } mode = Mode::Direct;
    YValueEnum value(&mode, kModes);
    YXMLItem item;
    value.Store(item);
    EXPECT_EQ(item.GetAttribute("value").UTF8(), "Direct");
    value.Load(Stored(item, "SQUARED"));
    EXPECT_EQ(mode, Mode::Squared);
    // An unknown name falls back to index 0, but a missing attribute restores the default, here
    // the Direct that mode held at construction.
    value.Load(Stored(item, "of a later version"));
    EXPECT_EQ(mode, Mode::Linear);
    item.RemoveAttribute("value");
    value.Load(item);
    EXPECT_EQ(mode, Mode::Direct);

    // The third argument replaces index 0 as the fallback for unknown and empty texts.
    YValueEnum other(&mode, kModes, 2);
    for (const YString& text : {YString("unknown"), YString()}) {
        mode = Mode::Direct;
        other.Load(Stored(item, text));
        EXPECT_EQ(mode, Mode::Logarithmic);
    }
}

TEST(Choice, ADescriptionNamesValueAndDefault) {
    YValueEnum value(0, kModes);
    YXMLItem item;
    // Without a default attribute the loaded value becomes the default as well.
    value.LoadDefinition(Stored(item, "Squared"));
    EXPECT_EQ(value.default_index, 1);
    item.SetAttribute("default", "Direct");
    value.LoadDefinition(item);
    EXPECT_EQ(value.GetValueText().UTF8(), "Squared");
    EXPECT_EQ(value.default_index, 3);
}

TEST(Choice, MovesAmongItsItems) {
    int32_t index = 7;
    YValueEnum value(&index, kModes);
    // 7 is beyond the four names, so construction writes the last index back to the variable.
    EXPECT_EQ(index, 3);
    EXPECT_EQ(value.default_index, 3);
    EXPECT_FALSE(value.StepBy(1));
    EXPECT_TRUE(value.StepWithAcceleration(-2, 5));
    EXPECT_EQ(value.GetItemIndex(), 1);
    EXPECT_TRUE(value.StepBy(-2147483647));
    EXPECT_EQ(index, 0);
    // 0.5 * 3 = 1.5 rounds to index 2, which reads back as 2/3.
    value.SetNormalized(0.5);
    EXPECT_EQ(index, 2);
    EXPECT_DOUBLE_EQ(value.GetNormalized(), 2.0 / 3);
    for (int item = 0; item < 4; ++item) {
        value.SetItem(item);
        EXPECT_EQ(index, item);
        EXPECT_EQ(value.GetItemContent(item).text, value.GetValueText());
    }
    value.SetItem(100);
    EXPECT_EQ(index, 3);
}

TEST(Choice, AListKeepsItsIndexWhenANameIsGone) {
    const YStringList names = {"Off", "", "High"};
    int32_t index = 0;
    YValueList value(&index, names);
    YXMLItem item;
    value.Load(Stored(item, "HIGH"));
    EXPECT_EQ(index, 2);
    value.Load(Stored(item, "Low"));
    EXPECT_EQ(index, 2);
    // The empty text is a real name in this list, at index 1, and so is found.
    value.Load(Stored(item, ""));
    EXPECT_EQ(index, 1);
}

TEST(Choice, AnEmptyListShowsNothing) {
    int32_t index = 5;
    YValueList value(&index, {});
    EXPECT_EQ(index, 0);
    EXPECT_EQ(value.GetValueText().UTF8(), "");
    EXPECT_EQ(value.GetNormalized(), 0);
    // With no items there is nothing to change to, so the setters report false.
    EXPECT_FALSE(value.SetNormalized(1));
    EXPECT_FALSE(value.SetValueText("x"));
}

TEST(Choice, AListCanShowContentsInPlaceOfItsNames) {
    const YStringList names = {"Peak", "Notch"};
    const YValueContent contents[] = {{.text = "A peak", .icon = 3}, {.text = "A notch", .icon = 4}};
    YValueContentList value(1, names, contents);
    EXPECT_EQ(value.GetContent().icon, 4);
    EXPECT_EQ(value.GetItemContent(0).text.UTF8(), "A peak");
    EXPECT_EQ(value.GetValueText().UTF8(), "Notch");
    // A name without a matching content yields an empty content.
    EXPECT_EQ(YValueContentList(1, names, {}).GetContent().text.UTF8(), "");
}

}  // namespace
