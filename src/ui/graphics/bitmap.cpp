/*
 * Creates, fills, copies and turns images of 32-bit pixels. Writers reach the pixels through
 * EditRow or EditPixels, which mark the bitmap as modified, and block operations are cut to the
 * clip first. A new size is set by assigning a fresh bitmap, which replaces the pixels and all
 * other state.
 */
#include "ui/graphics/bitmap.h"

#include "base/primitives/pixel_blocks.h"
#include "ui/graphics/alpha_mask.h"

namespace {

int32_t RowBytes(const YBitmap& bitmap) { return bitmap.Width() * static_cast<int32_t>(sizeof(YColor)); }

}  // namespace

YBitmap::YBitmap(YSize size, YColor color) {
    Reshape(size);
    pixels_.assign(Area(), color);
}

void YBitmap::SetSize(YSize size) {
    if (size != Size()) *this = YBitmap(size);
}

void YBitmap::SetSizeWithSystemBitmap(YSize size) {
    if (size != Size()) *this = YBitmap(size, kYTransparent);
    // Comes after the assignment, which would set the flag back to false.
    system_ = true;
}

void YBitmap::Fill(YColor color) { std::ranges::fill(EditPixels(), color); }

void YBitmap::FillRect(const YRect& rect, YColor color) {
    const YRect block = rect.Intersected(Clip());
    // Leaves before EditRow, so a fill outside the clip does not mark the bitmap as modified.
    if (block.IsEmpty()) return;
    YSignal_Set2D_Pixel32(&color, EditRow(block.top) + block.left, RowBytes(*this), {block.Width(), block.Height()});
}

void YBitmap::CopyRect(YRect destination, const YBitmap& source, YPoint from) {
    if (&source == this) return CopyRect(destination, YBitmap(source), from);  // the blocks may overlap
    if (YClipBlit(Clip(), destination, source.Size(), from)) return;
    YSignal_Copy2D_Pixel32(source.Row(from.y) + from.x, RowBytes(source), EditRow(destination.top) + destination.left,
                           RowBytes(*this), {destination.Width(), destination.Height()});
}

void YBitmap::ExtractAlpha(YAlphaMask& mask) const {
    mask.SetSize(Size());
    std::ranges::transform(pixels_, mask.EditCoverage().begin(), &YColor::a);
}

void YBitmap::FlipVertical() {
    // With 5 rows, 0 swaps with 4 and 1 with 3, while the middle row stays.
    for (int y = 0; y < Height() / 2; ++y) std::swap_ranges(EditRow(y), EditRow(y + 1), EditRow(Height() - 1 - y));
}

void YBitmap::RotateClockwiseInto(YBitmap& target) const {
    YBitmap turned(Size().Transposed());
    for (int y = 0; y < Height(); ++y) {
        for (int x = 0; x < Width(); ++x) turned.EditRow(x)[Height() - 1 - y] = Row(y)[x];
    }
    // The result is built apart, so `target` may be this bitmap.
    target = std::move(turned);
}

void YBitmap::RotateCounterClockwiseInto(YBitmap& target) const {
    RotateClockwiseInto(target);
    std::ranges::reverse(target.EditPixels());  // half a turn more
}
