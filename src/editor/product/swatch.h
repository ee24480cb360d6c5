#pragma once

#include "graphics/bitmap.h"
#include "graphics/contrast.h"
#include "gui/style.h"

// A small outlined square in the colour of a curve, for the captions that speak of it.
inline YBitmap YMakeSwatch(YColor color, const YStyle& style) {
    const YSize size{style.ScaleX(10), style.ScaleY(10)};
    YBitmap swatch(size, YBlackOrWhiteAgainst(color));
    swatch.FillRect(YRect::Of(size).Deflated(1), color);
    return swatch;
}
