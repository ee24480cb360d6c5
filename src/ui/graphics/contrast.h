#pragma once

#include "base/core/color.h"

// As the eye weighs the channels.
constexpr bool YIsLight(YColor color) { return (color.r * 19595 + color.g * 38469 + color.b * 7471) >> 16 >= 128; }
constexpr YColor YBlackOrWhiteAgainst(YColor color) { return YIsLight(color) ? kYBlack : kYWhite; }
