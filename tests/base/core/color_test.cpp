#include "base/core/color.h"

#include <gtest/gtest.h>

namespace {

constexpr auto RGB = [](uint8_t r, uint8_t g, uint8_t b) { return YColor::FromRGB(r, g, b); };

TEST(Color, OnlyATextOfEightCharactersHasAnOpacity) {
    const std::pair<const char*, uint32_t> cases[] = {
        {"FF0000", 0xFFFF0000},  {"11aa33Cc", 0xCC11AA33}, {"1234567", 0xFF234567}, {"12345678 ", 0xFF345678},
        {"-000001", 0xFFFFFFFF}, {"F0", 0xFF0000F0},       {"", 0xFF000000},        {"nonsense", 0x00000000},
    };
    for (const auto& [text, argb] : cases) EXPECT_EQ(YColor::FromText(YString::Widen(text)).ToARGB(), argb) << text;
    EXPECT_EQ(RGB(0x12, 0xAB, 0x05).ToText(), YString("12AB05FF"));
}

TEST(Color, HuesGoRoundTheCircle) {
    EXPECT_EQ(RGB(255, 0, 0).GetHSV(), (YHSV{0, 255, 255}));
    EXPECT_EQ(RGB(255, 128, 0).GetHSV().hue, 21);
    EXPECT_EQ(RGB(0, 255, 0).GetHSV().hue, 85);
    EXPECT_EQ(RGB(100, 100, 200).GetHSV(), (YHSV{170, 127, 200}));
    EXPECT_EQ(RGB(255, 0, 255).GetHSV().hue, 214);
    EXPECT_EQ(YColor::Grey(77).GetHSV(), (YHSV{0, 0, 77}));

    const std::pair<uint8_t, YColor> pure[] = {
        {0, RGB(255, 0, 0)}, {85, RGB(1, 255, 0)}, {170, RGB(0, 3, 255)}, {255, RGB(255, 0, 5)}};
    for (const auto& [hue, expected] : pure) {
        YColor color = kYTransparent;
        color.SetHSV({hue, 255, 255});
        EXPECT_EQ(color, expected.WithAlpha(0)) << +hue;
    }
}

TEST(Color, FractionalHSVIsRoundedExceptForGreys) {
    YColor color;
    color.SetHSV(0.8f, 1, 0.5f);
    EXPECT_EQ(color, RGB(102, 0, 128));
    color.SetHSV(0.3f, 0, 0.5f);
    EXPECT_EQ(color, YColor::Grey(127));
    color.SetHSV(1, 1, 1);
    EXPECT_EQ(color, YColor::Grey(127));
}

TEST(Color, ContrastingColoursKeepTheHue) {
    const auto after = [](YColor color, auto change, auto... arguments) {
        (color.*change)(arguments...);
        return color;
    };
    EXPECT_EQ(after(YColor::Grey(127), &YColor::ShiftBrightnessToContrast, 40), YColor::Grey(167));
    EXPECT_EQ(after(YColor::Grey(128), &YColor::ShiftBrightnessToContrast, 40), YColor::Grey(88));
    EXPECT_EQ(after(RGB(10, 20, 30), &YColor::ToContrastColor), RGB(85, 170, 255));
    EXPECT_EQ(after(kYWhite, &YColor::ToContrastColor), kYBlack);
    EXPECT_EQ(after(kYBlack, &YColor::ToContrastColor), kYWhite);
    EXPECT_EQ(after(RGB(100, 50, 0), &YColor::InvertBrightness), RGB(155, 77, 0));
}

}  // namespace
