#pragma once

#include "ui/graphics/bitmap.h"

class YStyle;

// A dot in the colour that a curve is shown in, for the captions that speak of it.
YBitmap YMakeSwatch(YColor color, const YStyle& style);
