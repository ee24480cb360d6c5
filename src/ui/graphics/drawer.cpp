/*
 * Hands drawing calls from a window on to the drawer behind it, adding the window's origin to the
 * places on the way. Windows can be nested: a call passes through Inner() level by level until it
 * reaches a drawer that overrides the operation. Text travels to the innermost drawer as a whole
 * and is laid out there into glyph masks. Attach has to come before any call that is handed on.
 */
#include "ui/graphics/drawer.h"

#include "base/core/boundary.h"
#include "base/core/error.h"
#include "ui/graphics/text/aligned_text.h"
#include "ui/graphics/text/font.h"

namespace {

constexpr int kLargestLineWithoutShadow = 10;  // pixels; a shadow would only blur such text

// What lies far outside stays there, instead of coming round from the other side.
int Saturated(int64_t place) { return static_cast<int>(std::clamp<int64_t>(place, INT32_MIN, INT32_MAX)); }

// Adds in 64 bits, where two ints can't overflow, and then clamps: x = 2147483000 moved by 1000
// gives 2147483647, not a negative place.
YPoint Moved(YPoint point, YPoint by) {
    return {Saturated(int64_t{point.x} + by.x), Saturated(int64_t{point.y} + by.y)};
}

// Each corner is clamped by itself, so a rectangle pushed past the limit of int gets smaller but
// doesn't turn inside out.
YRect Moved(const YRect& rect, YPoint by) {
    const YPoint first = Moved(rect.TopLeft(), by), last = Moved(rect.BottomRight(), by);
    return {first.x, first.y, last.x, last.y};
}

}  // namespace

// Keeps only a pointer, so the inner drawer must live as long as this one is used.
void YDrawer::Attach(YDrawer& inner, YPoint origin, YSize size) {
    inner_ = &inner;
    origin_ = origin;
    size_ = size;
}

// Reached without an inner drawer when a drawer that does the drawing itself is asked for
// something it doesn't override.
YDrawer& YDrawer::Inner() const {
    if (!inner_) YThrowNotImplemented("YDrawer");
    return *inner_;
}

YPoint YDrawer::ToInner(YPoint point) const { return Moved(point, origin_); }
YPointF YDrawer::ToInner(YPointF point) const { return point + YPointF::From(origin_); }
YRect YDrawer::ToInner(const YRect& rect) const { return Moved(rect, origin_); }

// Without a width of its own, the window takes what is left to the right of its origin: an inner
// width of 200 and an origin at x = 30 give 170. The size only answers this question; drawing
// isn't cut to it.
int YDrawer::GetWidth() const { return size_.width != 0 ? size_.width : Inner().GetWidth() - origin_.x; }
int YDrawer::GetHeight() const { return size_.height != 0 ? size_.height : Inner().GetHeight() - origin_.y; }

const YAlphaMask* YDrawer::GetIcon(YStdIcon icon) { return Inner().GetIcon(icon); }
const YBitmap* YDrawer::GetBitmap(YStdBitmap bitmap) { return Inner().GetBitmap(bitmap); }
YFont& YDrawer::GetFont(YStdFont font) { return Inner().GetFont(font); }
YColor YDrawer::GetColor(YStdColor color) { return Inner().GetColor(color); }
YColor YDrawer::AdaptColor(YColor color) { return Inner().AdaptColor(color); }
int YDrawer::GetMetric(YStdMetric metric) { return Inner().GetMetric(metric); }
int YDrawer::ScaleX(int size) { return Inner().ScaleX(size); }
int YDrawer::ScaleY(int size) { return Inner().ScaleY(size); }
YDrawState YDrawer::GetState() const { return Inner().GetState(); }
void YDrawer::SetState(YDrawState state) { Inner().SetState(state); }

// Undoes the move that SetClipRectangle makes: with an origin at x = 30, an inner left edge of 50
// reads as 20. The two must cancel out, because YClipScope sets again what it has read.
YRect YDrawer::GetClipRectangle() const { return Moved(Inner().GetClipRectangle(), -origin_); }
void YDrawer::SetClipRectangle(YRect clip) { Inner().SetClipRectangle(ToInner(clip)); }

void YDrawer::BitBlt(YRect dest, const YBitmap& bitmap, YPoint source, uint8_t opacity, YColorOp op) {
    Inner().BitBlt(ToInner(dest), bitmap, source, opacity, op);
}

void YDrawer::PatBlt(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) {
    Inner().PatBlt(ToInner(dest), bitmap, source, opacity, op);
}

void YDrawer::StretchBlt(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) {
    Inner().StretchBlt(ToInner(dest), bitmap, source, opacity, op);
}

void YDrawer::StretchBltH(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) {
    Inner().StretchBltH(ToInner(dest), bitmap, source, opacity, op);
}

void YDrawer::StretchBltV(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) {
    Inner().StretchBltV(ToInner(dest), bitmap, source, opacity, op);
}

void YDrawer::AlphaMask(YRect dest, const YAlphaMask& mask, YPoint source, YColor color, YColorOp op) {
    Inner().AlphaMask(ToInner(dest), mask, source, color, op);
}

void YDrawer::AlignedTextOut(YFont& font, YRect rect, const YString& text, YTextFlags flags, YColor color,
                             YColorOp op) {
    // Layout waits for the innermost drawer, so the glyph boxes come out in its coordinates and
    // need no further move.
    if (inner_) return inner_->AlignedTextOut(font, ToInner(rect), text, flags, color, op);
    YGuardBoundary([&] {
        YAlignedText(font, text, rect, flags).ForEachGlyph([&](const YRect& box, const YAlphaMask& mask) {
            AlphaMask(box, mask, {}, color, op);
        });
    });
}

void YDrawer::AlignedTextOut(YFont& font, YRect rect, const YString& text, YTextFlags flags, YColor color) {
    if (color.a == 0) return;
    // This overload isn't handed on, so the shadow alpha of the drawer it is called on counts, not
    // an inner one's. A line height of 10 gets no shadow, 11 does.
    const YColor shadow = color.Inverted().Faded(text_shadow_alpha_);
    if (shadow.a != 0 && font.LineHeight() > kLargestLineWithoutShadow) {
        // The shadow goes first, one pixel right and down, so that the text covers it.
        AlignedTextOut(font, Moved(rect, {1, 1}), text, flags, shadow, YColorOp::Alphablend);
    }
    AlignedTextOut(font, rect, text, flags, color, YColorOp::Alphablend);
}

void YDrawer::Line(YPoint from, YPoint to, YLineStyle style) { Inner().Line(ToInner(from), ToInner(to), style); }
void YDrawer::LineF(YPointF from, YPointF to, YLineStyle style) { Inner().LineF(ToInner(from), ToInner(to), style); }
// No progress is kept here: windows onto the same drawer share its one poly line, so end one with
// PolyLineEnd before another begins.
void YDrawer::PolyLinePoint(YPoint point, YLineStyle style) { Inner().PolyLinePoint(ToInner(point), style); }
void YDrawer::PolyLinePointF(YPointF point, YLineStyle style) { Inner().PolyLinePointF(ToInner(point), style); }
void YDrawer::PolyLineEnd() { Inner().PolyLineEnd(); }

void YDrawer::SetPixel(YPoint point, YColor color) { Inner().SetPixel(ToInner(point), color); }
void YDrawer::Rectangle(YRect rect, YColor color, YColorOp op) { Inner().Rectangle(ToInner(rect), color, op); }
void YDrawer::FillRectangle(YRect rect, YColor color, YColorOp op) { Inner().FillRectangle(ToInner(rect), color, op); }

void YDrawer::FillRectangleGradient(YRect rect, YColor first, YColor second, YGradientDirection direction,
                                    YColorOp op) {
    Inner().FillRectangleGradient(ToInner(rect), first, second, direction, op);
}

void YDrawer::RoundRectangle(YRect rect, int radius, YColor color, YColorOp op) {
    Inner().RoundRectangle(ToInner(rect), radius, color, op);
}

void YDrawer::FillRoundRectangle(YRect rect, int radius, YColor color, YColorOp op) {
    Inner().FillRoundRectangle(ToInner(rect), radius, color, op);
}

void YDrawer::Circle(YPoint center, int radius, YColor color, YColorOp op) {
    Inner().Circle(ToInner(center), radius, color, op);
}

void YDrawer::FillCircle(YPoint center, int radius, YColor color, YColorOp op) {
    Inner().FillCircle(ToInner(center), radius, color, op);
}

void YDrawer::FillTriangle(YPoint a, YPoint b, YPoint c, YColor color, YColorOp op) {
    Inner().FillTriangle(ToInner(a), ToInner(b), ToInner(c), color, op);
}

// Only the origin is moved, which saves copying the list.
void YDrawer::PolyLine(std::span<const YPoint> points, YLineStyle style, YPoint origin) {
    Inner().PolyLine(points, style, ToInner(origin));
}

void YDrawer::PolyLineF(std::span<const YPointF> points, YLineStyle style, YPoint origin) {
    Inner().PolyLineF(points, style, ToInner(origin));
}

void YDrawer::FillPolygon(std::span<const YPoint> points, YColor color, YColorOp op, YPoint origin) {
    Inner().FillPolygon(points, color, op, ToInner(origin));
}

void YDrawer::FillPolygonF(std::span<const YPointF> points, YColor color, YColorOp op, YPoint origin) {
    Inner().FillPolygonF(points, color, op, ToInner(origin));
}

void YDrawer::PaintHorizontalPolyLine(std::span<const YPointF> points, YLineStyle style, YPoint origin) {
    Inner().PaintHorizontalPolyLine(points, style, ToInner(origin));
}

// The baseline goes on unmoved because it counts from the origin, as the points do.
void YDrawer::PaintHorizontalGraph(std::span<const YPointF> points, int baseline, YColor color, YColorOp op,
                                   YPoint origin) {
    Inner().PaintHorizontalGraph(points, baseline, color, op, ToInner(origin));
}

void YDrawer::PaintHorizontalGraph(std::span<const YPointF> upper, std::span<const YPointF> lower, YColor color,
                                   YColorOp op, YPoint origin) {
    Inner().PaintHorizontalGraph(upper, lower, color, op, ToInner(origin));
}

// FillRectangle adds this window's origin, so the places must not be moved here as well.
void YDrawer::HorizontalLine(int x1, int y, int x2, YColor color, YColorOp op) {
    FillRectangle(YRect::Between({x1, y}, {x2, y}), color, op);
}

void YDrawer::FillVerticalLine(int x, int y1, int y2, YColor color, YColorOp op) {
    FillRectangle(YRect::Between({x, y1}, {x, y2}), color, op);
}

// visible_ is worked out from previous_, so previous_ must stay declared before it.
YClipScope::YClipScope(YDrawer& drawer, const YRect& rect)
    : drawer_(drawer), previous_(drawer.GetClipRectangle()), visible_(previous_.Intersects(rect)) {
    // Intersecting with the old clip keeps a nested scope from widening it. When nothing is
    // visible the old clip stays in force, so the caller has to test the scope before drawing.
    if (visible_) drawer_.SetClipRectangle(previous_.Intersected(rect));
}

YClipScope::~YClipScope() {
    // Scopes on one drawer must end in reverse order, and the drawer must keep its origin
    // meanwhile, since previous_ is in its coordinates.
    if (visible_) drawer_.SetClipRectangle(previous_);
}
