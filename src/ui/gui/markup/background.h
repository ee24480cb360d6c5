#pragma once

#include "ui/gui/markup/item.h"

// What lies behind a paragraph, a table's row or a cell.
struct YSTMLBackground {
    // Returns whether the contents are to be painted inverted.
    bool Paint(YDrawer& drawer, YRect rect, bool inverted) const;

    // The first of these three that is set fills the background.
    bool invert = false;     // with the text colour, and no border is drawn
    uint8_t fill_alpha = 0;  // with a tint of the text colour
    YColor fill = kYTransparent;

    int border = 0;  // pixels, in the text colour
    uint8_t border_alpha = 255;
};

// Fills with a colour that turns a little towards grey in the middle rows.
void YShadeRectangle(YDrawer& drawer, const YRect& rect, YColor color);

// The colour itself, or what stands out against it.
YColor YContrastIf(bool contrast, YColor color);
