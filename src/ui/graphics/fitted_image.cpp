/*
 * Places a picture in a rectangle by its flags and draws it there. YFitImage works out the
 * destination; both drawing functions copy pixels one to one when it has the source's size, and
 * stretch otherwise. An empty destination draws nothing.
 */
#include "ui/graphics/fitted_image.h"

#include "ui/graphics/alpha_mask.h"

namespace {

// Here a length runs from the first pixel's centre to the last one's, as it does for stretching.
struct Extent {
    int start, length;
};

// Stretching wins over the start, the start over the end, and no flag means the centre. With 5
// left over, the centre moves by 3 and the end by 5.
Extent Place(int length, Extent room, bool stretched, bool at_start, bool at_end) {
    if (stretched) return room;
    if (at_start) return {room.start, length};
    const int free = room.length - length;
    return {room.start + (at_end ? free : (free + 1) / 2), length};
}

}  // namespace

YRect YFitImage(const YRect& target, const YRect& source, YImageFlags flags) {
    const YSize room = target.Size() - YSize{1, 1};
    YSize size = source.Size() - YSize{1, 1};
    if (room.IsEmpty() || size.IsEmpty()) return {};

    if (size.width > room.width || size.height > room.height) {
        // The smaller product shows which side is the tighter. A source of 200 x 100 in 101 x 101
        // has size 199 x 99 and room 100 x 100: 19900 against 9900, so the width is 100 and the
        // height 9900 / 199 = 49, which makes 101 x 50 pixels. The products may exceed 32 bits.
        const int64_t by_height = int64_t{room.height} * size.width, by_width = int64_t{room.width} * size.height;
        size = by_height < by_width ? YSize{static_cast<int>(by_height / size.height), room.height}
                                    : YSize{room.width, static_cast<int>(by_width / size.width)};
    }
    const Extent x =
        Place(size.width, {target.left, room.width}, flags & ImageStretchX, flags & ImageLeft, flags & ImageRight);
    const Extent y =
        Place(size.height, {target.top, room.height}, flags & ImageStretchY, flags & ImageTop, flags & ImageBottom);
    return {x.start, y.start, x.start + x.length, y.start + y.length};
}

void YBlitBitmapFitted(YDrawer& drawer, const YRect& target, const YBitmap& bitmap, const YRect& source,
                       YImageFlags flags, uint8_t opacity, YColorOp op) {
    const YRect dest = YFitImage(target, source, flags);
    if (dest.IsEmpty()) return;
    if (dest.Size() == source.Size()) {
        drawer.BitBlt(dest, bitmap, source.TopLeft(), opacity, op);
    } else {
        drawer.StretchBlt(dest, bitmap, source, opacity, op);
    }
}

void YDrawBitmapFitted(YDrawer& drawer, const YRect& target, const YAlphaMask& mask, const YRect& source,
                       YImageFlags flags, YColor color) {
    const YRect dest = YFitImage(target, source, flags);
    if (dest.IsEmpty()) return;
    if (dest.Size() == source.Size()) {
        drawer.AlphaMask(dest, mask, source.TopLeft(), color, YColorOp::Alphablend);
    } else {
        drawer.StretchBlt(dest, mask.GetColoredBitmap(color), source, 255, YColorOp::Alphablend);
    }
}
