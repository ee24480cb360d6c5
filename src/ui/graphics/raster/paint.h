#pragma once

#include "ui/graphics/bitmap.h"
#include "ui/graphics/raster/pixel_rows.h"

// One colour, laid onto a bitmap with one operation, for the length of one drawing call. Shapes decide where; this
// clips and does the rest. With an operation that draws nothing the clip is empty.
class YPaint {
public:
    YPaint(YBitmap& target, YColor color, YColorOp op)
        : rows_(YGetPixelRows(op)),
          clip_(rows_ ? target.Clip() : YRect{}),
          color_(color),
          pixels_(target.EditRow(0)),
          stride_(target.Width()) {}

    const YRect& Clip() const { return clip_; }

    void Pixel(int x, int y, uint8_t coverage = 255) const {
        if (clip_.Contains(YPoint{x, y})) rows_->pixel(*At(x, y), color_, coverage);
    }

    void Block(const YRect& rect) const {
        const YRect block = rect.Intersected(clip_);
        if (block.IsEmpty()) return;
        for (int y = block.top; y <= block.bottom; ++y) rows_->solid(At(block.left, y), block.Width(), color_);
    }

    // Both ends belong to them; when last < first they are empty.
    void Row(int first_x, int last_x, int y) const { Block({first_x, y, last_x, y}); }
    void Column(int x, int first_y, int last_y) const { Block({x, first_y, x, last_y}); }

    // The mask's pixel `from` lands on the destination's top left.
    void Mask(YRect destination, const YAlphaMask& mask, YPoint from) const;

private:
    YColor* At(int x, int y) const { return pixels_ + y * stride_ + x; }

    const YPixelRows* rows_;
    YRect clip_;
    YColor color_;
    YColor* pixels_;
    ptrdiff_t stride_;
};
