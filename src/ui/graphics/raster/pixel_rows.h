#pragma once

#include "base/core/color.h"
#include "ui/graphics/color_op.h"

// All that shapes know of a colour operation: four ways of laying colour onto pixels. Nothing is clipped here.
struct YPixelRows {
    void (*pixel)(YColor& target, YColor color, uint8_t coverage);
    void (*solid)(YColor* target, int count, YColor color);
    void (*masked)(YColor* target, int count, YColor color, const uint8_t* coverage);
    void (*source)(YColor* target, int count, const YColor* source, uint8_t opacity);
};

// Null for None and for numbers that are no operation.
const YPixelRows* YGetPixelRows(YColorOp op);

// Alphablend's source row with exact rounding: a transparent pixel changes nothing, an opaque one arrives as it is.
void YBlendRowExactly(YColor* target, int count, const YColor* source, uint8_t opacity);
