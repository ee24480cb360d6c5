/*
 * Sizes, places and draws the items that aren't text. YSTMLObject::Paint takes the larger of the
 * given and the natural size, aligns it and cuts it to the rectangle; the PaintObject of each
 * class then draws into the result. Images look up their source again for each measuring and
 * painting, from the drawer or from the document.
 */
#include "ui/gui/markup/objects.h"

#include <cmath>

#include "ui/graphics/alpha_mask.h"
#include "ui/graphics/fitted_image.h"
#include "ui/gui/markup/background.h"
#include "ui/gui/markup/stml.h"

namespace {

// Where something of that length begins between `first` and `last`; `side` is 0, 1 or 2 from first to last.
int Start(int first, int last, int length, int side) {
    // Both ends are inclusive, so 10 to 19 holds ten. A length of ten or more starts at 10, and
    // Paint cuts off what hangs over at the far end.
    if (side == 0 || length > last - first) return first;
    // From 10 to 19, a length of 4 starts at 13 when centred and at 16 when last.
    return side == 1 ? (first + last + 1 - length) / 2 : last + 1 - length;
}

}  // namespace

int YSTMLObject::GetHeight(const YSTMLContext& context, YSize) const {
    // A percentage counts as 0 here; it takes effect only in Paint, against the rectangle handed
    // over.
    return std::max(height.FixedHeight(context.drawer), GetNaturalSize(context).height);
}

void YSTMLObject::Paint(const YSTMLContext& context, const YRect& rect, bool inverted) const {
    const YSize given{width.WidthIn(context.drawer, rect.Width()), height.HeightIn(context.drawer, rect.Height())};
    const YSize size = given.Max(GetNaturalSize(context));
    const YPoint corner{Start(rect.left, rect.right, size.width, align),
                        Start(rect.top, rect.bottom, size.height, static_cast<int>(valign))};
    const YRect placed = YRect::At(corner, size).Intersected(rect);
    if (!placed.IsEmpty()) PaintObject(context, placed, inverted);
}

const YAlphaMask* YSTMLImage::Icon(const YSTMLContext& context) const {
    const auto* icon = std::get_if<YStdIcon>(&source);
    return icon ? context.drawer.GetIcon(*icon) : nullptr;
}

const YBitmap* YSTMLImage::Bitmap(const YSTMLContext& context) const {
    // An image without any source attribute holds key 0, as a variant starts out with its first
    // alternative.
    if (const auto* key = std::get_if<uint32_t>(&source)) return context.document.FindBitmap(*key);
    const auto* standard = std::get_if<YStdBitmap>(&source);
    return standard ? context.drawer.GetBitmap(*standard) : nullptr;
}

YSize YSTMLImage::GetNaturalSize(const YSTMLContext& context) const {
    if (const YAlphaMask* icon = Icon(context)) return icon->Size();
    const YBitmap* bitmap = Bitmap(context);
    return bitmap ? bitmap->Size() : YSize{};
}

void YSTMLImage::PaintObject(const YSTMLContext& context, const YRect& rect, bool inverted) const {
    YDrawer& drawer = context.drawer;
    const YColor shape = drawer.GetColor(YStdColor::Shape);
    if (const YAlphaMask* icon = Icon(context)) {
        YDrawBitmapFitted(drawer, rect, *icon, YRect::Of(icon->Size()), ImageCenter, YContrastIf(inverted, shape));
    } else if (const YBitmap* bitmap = Bitmap(context)) {
        // A bitmap keeps its own colours, inverted or not, and takes only the alpha of the shape
        // colour; an icon is a mask and takes the colour itself.
        drawer.StretchBlt(rect, *bitmap, YRect::Of(bitmap->Size()), shape.a, YColorOp::Alphablend);
    }
}

void YSTMLLine::PaintObject(const YSTMLContext& context, const YRect& rect, bool inverted) const {
    const YColor ink = context.drawer.GetColor(color).Faded(alpha);
    if (ink.a == 0) return;
    // In rows 0 to 12 a line of size 1 lies in row 6.
    const int top = (rect.top + rect.bottom - size + 1) / 2;
    context.drawer.FillRectangle({rect.left + hspace, top, rect.right - hspace, top + size - 1},
                                 inverted ? ink.Inverted() : ink, YColorOp::Alphablend);
}

void YSTMLRectangle::PaintObject(const YSTMLContext& context, const YRect& rect, bool) const {
    YDrawer& drawer = context.drawer;
    const bool has_border = border_color.a != 0;
    if (has_border) drawer.Rectangle(rect, drawer.AdaptColor(border_color), YColorOp::Alphablend);
    // Inside the border, so that two translucent colours don't blend on the same pixels.
    if (color.a != 0) drawer.FillRectangle(rect.Deflated(has_border ? 1 : 0), color, YColorOp::Alphablend);
}

void YSTMLIndicator::PaintObject(const YSTMLContext& context, const YRect& rect, bool) const {
    YDrawer& drawer = context.drawer;
    const auto offset_of = [&](double number) { return (number - min) * (rect.right - rect.left) / (max - min); };
    const auto x_of = [&](double offset) { return rect.left + YSTMLBounded(YPointF::Truncate(offset)); };
    // Nested min and max, because std::clamp is undefined when min exceeds max, which mark-up can
    // ask for. On a scale from 0 to 10 with right - left at 100, a value of 12 is held at 10 and
    // ends at offset 100; a middle of 5 lies at 50.
    const double mark = offset_of(middle), end = offset_of(std::max(std::min(value, max), min));
    // With min equal to max the division gives NaN or infinity, which has no pixel position. The
    // border is still drawn.
    const bool has_scale = std::isfinite(mark) && std::isfinite(end);

    if (color.a != 0 && has_scale) {
        const YRect bar = YRect::Between({x_of(mark), rect.top + 1}, {x_of(end), rect.bottom - 1});
        YShadeRectangle(drawer, bar, drawer.AdaptColor(color));
    }
    if (border_color.a == 0) return;
    const YColor ink = drawer.AdaptColor(border_color);
    drawer.Rectangle(rect.Deflated(1), ink, YColorOp::Alphablend);
    if (has_scale) {
        // Three pixels wide around the start of the bar, and drawn after it so that it stays
        // visible.
        drawer.FillRectangle({x_of(mark) - 1, rect.top + 2, x_of(mark) + 1, rect.bottom - 2}, ink,
                             YColorOp::Alphablend);
    }
}
