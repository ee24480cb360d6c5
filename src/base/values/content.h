#pragma once

#include "base/core/text/string.h"

class YBitmap;

// What a control, a menu item or a label shows: a text, an image, or both.
struct YValueContent {
    YString text;
    uint8_t text_flags = 8;           // of the text layout: vertically centred
    int32_t font = -1;                // of the style; -1: that of the control
    int32_t icon = -1;                // of the style; -1: none
    const YBitmap* bitmap = nullptr;  // in place of an icon; not owned
};
