#pragma once

#include "ui/graphics/drawer.h"

// Where an image lies in a rectangle: one horizontal placement | one vertical placement.
using YImageFlags = uint8_t;

inline constexpr YImageFlags ImageCenter = 0;
inline constexpr YImageFlags ImageLeft = 1;
inline constexpr YImageFlags ImageRight = 2;
inline constexpr YImageFlags ImageStretchX = 4;
inline constexpr YImageFlags ImageTop = 8;
inline constexpr YImageFlags ImageBottom = 16;
inline constexpr YImageFlags ImageStretchY = 32;

// An image that is larger than the target shrinks and keeps its proportions; a smaller one grows only along an axis
// that the flags stretch. Empty when either rectangle is less than two pixels wide or high.
YRect YFitImage(const YRect& target, const YRect& source, YImageFlags flags);

void YBlitBitmapFitted(YDrawer& drawer, const YRect& target, const YBitmap& bitmap, const YRect& source,
                       YImageFlags flags, uint8_t opacity, YColorOp op);
void YDrawBitmapFitted(YDrawer& drawer, const YRect& target, const YAlphaMask& mask, const YRect& source,
                       YImageFlags flags, YColor color);
