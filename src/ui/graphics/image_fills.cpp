// The ways in which a drawer covers a rectangle with an image of another size.

#include "base/core/exception.h"
#include "ui/graphics/bitmap.h"
#include "ui/graphics/drawer.h"

namespace {

enum Band { kNear, kMiddle, kFar };

// One of the nine patches.
YRect Patch(const YRect& rect, YSize border, Band column, Band row) {
    const int x[] = {rect.left, rect.left + border.width, rect.right - border.width + 1, rect.right + 1};
    const int y[] = {rect.top, rect.top + border.height, rect.bottom - border.height + 1, rect.bottom + 1};
    return {x[column], y[row], x[column + 1] - 1, y[row + 1] - 1};
}

}  // namespace

void YDrawer::BitBltCentered(YPoint center, const YBitmap& bitmap, uint8_t opacity) {
    const YSize size = bitmap.Size();
    BitBlt(YRect::At(center - YPoint{size.width / 2, size.height / 2}, size), bitmap, {}, opacity,
           YColorOp::Alphablend);
}

void YDrawer::BlitWithFill(YRect dest, const YBitmap& bitmap, YRect source, YBitmapFill fill, uint8_t opacity,
                           YColorOp op) {
    const bool disabled = (static_cast<int>(fill) & static_cast<int>(YBitmapFill::Disabled)) != 0;
    if (disabled || bitmap.Size().IsEmpty()) return;
    switch (fill) {
        case YBitmapFill::Stretch: return StretchBlt(dest, bitmap, source, opacity, op);
        case YBitmapFill::HPattern: return StretchBltV(dest, bitmap, source, opacity, op);
        case YBitmapFill::VPattern: return StretchBltH(dest, bitmap, source, opacity, op);
        case YBitmapFill::Pattern: return PatBlt(dest, bitmap, source, opacity, op);
        default: throw YException("Invalid bitmap layout flags specified for processing.");
    }
}

void YDrawer::BlitNinePatch(YRect dest, const YBitmap& bitmap, YRect source, YSize border, YBitmapFill center_fill,
                            YBitmapFill top_bottom_fill, YBitmapFill left_right_fill, uint8_t opacity, YColorOp op) {
    if (bitmap.Size().IsEmpty()) return;
    if (dest.Size() == source.Size()) return BitBlt(dest, bitmap, source.TopLeft(), opacity, op);

    const auto fill = [&](Band column, Band row, YBitmapFill how) {
        BlitWithFill(Patch(dest, border, column, row), bitmap, Patch(source, border, column, row), how, opacity, op);
    };
    const auto copy = [&](Band column, Band row) {
        BitBlt(Patch(dest, border, column, row), bitmap, Patch(source, border, column, row).TopLeft(), opacity, op);
    };
    if (border.height > 0) {
        for (const Band row : {kNear, kFar}) fill(kMiddle, row, top_bottom_fill);
    }
    if (!border.IsEmpty()) {
        for (const Band column : {kNear, kFar}) {
            for (const Band row : {kNear, kFar}) copy(column, row);
        }
    }
    if (border.width > 0) {
        for (const Band column : {kNear, kFar}) fill(column, kMiddle, left_right_fill);
    }
    fill(kMiddle, kMiddle, center_fill);
}
