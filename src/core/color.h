#pragma once

#include "core/text/string.h"

// A colour with its opacity. Stored as eight hexadecimal digits: red, green, blue, opacity.
struct YColor {
    uint8_t b = 0, g = 0, r = 0, a = 255;  // in this order in pixels

    static constexpr YColor FromRGB(uint8_t r, uint8_t g, uint8_t b, uint8_t a = 255) { return {b, g, r, a}; }
    static YColor Parse(const YString& text);  // without opacity it is opaque
    YString ToText() const;

    bool operator==(const YColor&) const = default;
};
