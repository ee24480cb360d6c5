#pragma once

#include <algorithm>
#include <cstdint>

#include "base/core/text/string.h"

// Hue, saturation and value. The hue goes once round the circle: 85 is green, 170 blue.
struct YHSV {
    uint8_t hue = 0, saturation = 0, value = 0;
    bool operator==(const YHSV&) const = default;
};

// A colour with its opacity. Stored as eight hexadecimal digits: red, green, blue, opacity.
struct YColor {
    uint8_t b = 0, g = 0, r = 0, a = 255;  // in this order in pixels

    static constexpr YColor FromRGB(uint8_t r, uint8_t g, uint8_t b, uint8_t a = 255) { return {b, g, r, a}; }
    static constexpr YColor FromARGB(uint32_t argb) {  // 0xAARRGGBB
        return FromRGB(uint8_t(argb >> 16), uint8_t(argb >> 8), uint8_t(argb), uint8_t(argb >> 24));
    }
    static constexpr YColor Grey(uint8_t level, uint8_t a = 255) { return {level, level, level, a}; }
    constexpr uint32_t ToARGB() const { return uint32_t{a} << 24 | uint32_t{r} << 16 | uint32_t{g} << 8 | b; }

    // A text of exactly eight characters is RRGGBBAA, any other an opaque RRGGBB.
    static YColor FromText(const YString& text);
    YString ToText() const;

    constexpr YColor WithAlpha(uint8_t alpha) const { return {b, g, r, alpha}; }
    // The same colour at a share of its opacity; 255 keeps it.
    constexpr YColor Faded(uint8_t share) const { return WithAlpha(uint8_t((a + 1) * share >> 8)); }

    constexpr YColor Inverted() const { return {uint8_t(255 - b), uint8_t(255 - g), uint8_t(255 - r), a}; }

    // The way there and back is not exact. Setting keeps the opacity.
    YHSV GetHSV() const;
    void SetHSV(YHSV hsv);
    void SetHSV(float hue, float saturation, float value);  // each 0 to 1; a hue of 1 changes nothing

    constexpr uint8_t Brightness() const { return std::max({b, g, r}); }
    void SetBrightness(uint8_t brightness);          // keeps the ratios of the channels; black turns grey
    void ShiftBrightnessToContrast(uint8_t amount);  // darkens a bright colour, brightens a dark one
    void ToContrastColor();                          // a dark colour at full brightness, a bright one black
    void InvertBrightness();

    bool operator==(const YColor&) const = default;
};

constexpr YColor kYBlack = YColor::Grey(0), kYWhite = YColor::Grey(255), kYTransparent = YColor::Grey(0, 0);

// A channel moved towards another by weight / 256. The two weights sum to 255, so white mixed with white is 254: skins
// are drawn for that.
constexpr uint8_t YMixChannel(int from, int to, int weight) {
    return static_cast<uint8_t>((to * weight + from * (255 - weight)) >> 8);
}

// The same for all four channels.
constexpr YColor YMixColors(YColor from, YColor to, int weight) {
    return {YMixChannel(from.b, to.b, weight), YMixChannel(from.g, to.g, weight), YMixChannel(from.r, to.r, weight),
            YMixChannel(from.a, to.a, weight)};
}
