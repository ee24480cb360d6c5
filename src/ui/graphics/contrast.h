#pragma once

#include "base/core/color.h"

// How bright a colour looks, from 0 to 255: the eye sees green as brighter than red, and red as brighter than blue.
constexpr uint8_t YLuminance(YColor color) {
    return static_cast<uint8_t>((color.r * 19595 + color.g * 38469 + color.b * 7471) >> 16);
}
constexpr bool YIsLight(YColor color) { return YLuminance(color) >= 128; }
constexpr YColor YBlackOrWhiteAgainst(YColor color) { return YIsLight(color) ? kYBlack : kYWhite; }

// Whether black text can be read better on it than white: from 18 % of white's light on. The light of a screen grows
// with about the square of a level.
constexpr bool YSuitsBlackText(YColor ground) {
    const double light = 0.2126 * ground.r * ground.r + 0.7152 * ground.g * ground.g + 0.0722 * ground.b * ground.b;
    return light > 0.18 * 255 * 255;
}
