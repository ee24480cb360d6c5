#pragma once

#include "base/core/color.h"

// How bright a colour looks, from 0 to 255: the eye sees green as brighter than red, and red as brighter than blue.
constexpr uint8_t YLuminance(YColor color) {
    return static_cast<uint8_t>((color.r * 19595 + color.g * 38469 + color.b * 7471) >> 16);
}
constexpr bool YIsLight(YColor color) { return YLuminance(color) >= 128; }
constexpr YColor YBlackOrWhiteAgainst(YColor color) { return YIsLight(color) ? kYBlack : kYWhite; }
