#pragma once

#include "ui/graphics/bitmap.h"

// A picture for the mouse pointer.
struct YCursor {
    YBitmap bitmap;
    YPoint hot_spot;
    uint8_t minimal_alpha = 0;  // fainter pixels are not shown
    int index = 0;              // which of the standard cursors it is: the system's own stands in for an empty bitmap
    mutable std::unique_ptr<YObject> native;  // the window system's form of it, made at the first use
};
