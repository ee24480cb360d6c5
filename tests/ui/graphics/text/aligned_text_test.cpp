#include "ui/graphics/text/aligned_text.h"

#include <gtest/gtest.h>

#include "support/recording_drawer.h"

namespace {

TEST(AlignedText, BreaksAndPlacesLines) {
    const struct {
        YString text;
        YSize room;
        YTextFlags flags;
        const char* words;
    } cases[] = {
        {"one two three", {75, 50}, TextLeft, "one@0,0 two@40,0 three@0,10"},
        {"abcdefg", {35, 50}, TextLeft, "abc@0,0 def@0,10 g@0,20"},
        {"abcdefg", {35, 11}, TextLeft, "abc@0,0 def@0,10"},
        {"abcdefg", {35, 0}, TextVCenter, "abc@0,0"},
        {"abc", {9, 50}, TextLeft, ""},
        {"a\n\nb\n", {50, 37}, TextVCenter, "a@0,3 b@0,23"},
        {"ab\rcd", {30, 50}, TextBottom, "ab@0,30 cd@0,40"},
        {"ab  ", {100, 10}, TextRight, "ab@60,0"},
        {"abc", {101, 10}, TextCenter, "abc@36,0"},
        {"abcd", {30, 10}, TextCenter | TextSingleLine, "abcd@-5,0"},
        {"abcd", {35, 10}, TextCenter | TextSingleLine, "abcd@-2,0"},
        {"ab\ncd", {100, 50}, TextRight | TextSingleLine, "ab@80,0"},
        {"a bc defg h", {50, 50}, TextJustify, "a@0,0 b@26,0 c@38,0 d@0,10 e@12,10 f@24,10 g@36,10 h@0,20"},
        {"a b c dddd", {53, 50}, TextJustify, "a@0,0 b@21,0 c@43,0 dddd@0,10"},
        {"a b\ncccc dd", {70, 50}, TextJustify, "a@0,0 b@20,0 cccc@0,10 dd@50,10"},
    };
    FixedFont font;
    for (const auto& test : cases) {
        RecordingDrawer drawer;
        drawer.AlignedTextOut(font, YRect::Of(test.room), test.text, test.flags, kYBlack);
        EXPECT_EQ(drawer.Words(), test.words) << test.text.UTF8();
    }
}

TEST(AlignedText, FindsTheNarrowestWidthForAHeight) {
    FixedFont font;
    const YString text = "one two three four";
    EXPECT_EQ(font.MeasureText("ab\nabcd\n"), (YSize{40, 20}));
    EXPECT_EQ(YAlignedText::GetLongestWordWidth(font, text), 50);
    for (const auto& [height, width] : {std::pair{5, 180}, {10, 180}, {20, 100}, {30, 70}, {90, 50}}) {
        EXPECT_EQ(YAlignedText::GetWidthForHeight(font, text, height, TextLeft), width) << height;
    }
    EXPECT_EQ(YAlignedText::GetWidthForHeight(font, text, 90, TextSingleLine), 180);
}

TEST(AlignedText, WildRectanglesPutNothingIntoView) {
    FixedFont font;
    RecordingDrawer drawer;
    for (YTextFlags flags = 0; flags < 32; ++flags) {
        drawer.AlignedTextOut(font, {INT32_MAX - 50, INT32_MIN, INT32_MAX, INT32_MAX}, "ab cd ef", flags, kYBlack);
        drawer.AlignedTextOut(font, {INT32_MIN, INT32_MAX, INT32_MAX, INT32_MIN}, "ab cd ef", flags, kYBlack);
    }
    ASSERT_FALSE(drawer.glyphs.empty());
    for (const auto& glyph : drawer.glyphs) EXPECT_FALSE(drawer.clip.Contains(glyph.place));
}

}  // namespace
