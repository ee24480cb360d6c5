#include "ui/graphics/raster/paint.h"

#include "ui/graphics/alpha_mask.h"

void YPaint::Mask(YRect destination, const YAlphaMask& mask, YPoint from) const {
    if (YClipBlit(clip_, destination, mask.Size(), from)) return;
    const YRect part = destination.MovedTo(from);
    const YPoint shift = destination.TopLeft() - from;
    const auto paint = [&](int y, int first, int last) {
        if (first > last) return;
        rows_->masked(At(first + shift.x, y + shift.y), last - first + 1, color_, mask.Row(y) + first);
    };

    if (!mask.Spans()) {
        for (int y = part.top; y <= part.bottom; ++y) paint(y, part.left, part.right);
        return;
    }
    for (const YAlphaMask::Span& span : *mask.Spans()) {
        if (span.y > part.bottom) break;
        if (span.y >= part.top) paint(span.y, std::max(span.first, part.left), std::min(span.last, part.right));
    }
}
