/*
 * Carries out the drawing operations on the pixels of the target bitmap. Images go to the blitter,
 * single shapes to the raster functions, and triangles, polygons and graphs through FillOutline to
 * the polygon filler. Poly lines are cut into single lines by LineTo, which remembers where the
 * last one ended. Gradients are computed here, row by row.
 */
#include "ui/graphics/drawer_to_bitmap.h"

#include <cmath>

#include "base/core/boundary.h"
#include "ui/graphics/raster/shapes.h"

thread_local YBlitter YDrawerToYBitmap::blitter_;
thread_local YPolygonFiller YDrawerToYBitmap::polygon_;

namespace {

// Pixels. Points closer than this on both axes count as one, so LineTo draws no line between them.
constexpr double kSamePlace = 1e-20;

YPointF Moved(YPointF point, YPoint by) { return point + YPointF::From(by); }
YPointF Moved(YPoint point, YPoint by) { return Moved(YPointF::From(point), by); }  // can't overflow

}  // namespace

void YDrawerToYBitmap::BitBlt(YRect dest, const YBitmap& bitmap, YPoint source, uint8_t opacity, YColorOp op) {
    YGuardBoundary([&] { YBlitter::Blit({*target_, dest, bitmap, opacity, op}, source); });
}

void YDrawerToYBitmap::PatBlt(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) {
    YBlitter::Tile({*target_, dest, bitmap, opacity, op}, source);
}

void YDrawerToYBitmap::StretchBlt(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) {
    Stretch({*target_, dest, bitmap, opacity, op}, source, YBitmapFill::Stretch);
}

void YDrawerToYBitmap::StretchBltH(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) {
    // The two names look at different axes: StretchBltH is named after the stretched one, VPattern
    // after the repeated one. Both mean stretched horizontally and tiled vertically.
    Stretch({*target_, dest, bitmap, opacity, op}, source, YBitmapFill::VPattern);
}

void YDrawerToYBitmap::StretchBltV(YRect dest, const YBitmap& bitmap, YRect source, uint8_t opacity, YColorOp op) {
    Stretch({*target_, dest, bitmap, opacity, op}, source, YBitmapFill::HPattern);
}

void YDrawerToYBitmap::Stretch(const YBlitter::Job& job, const YRect& source, YBitmapFill fill) {
    // Stretching needs the thread's blitter object, while Blit and Tile are static and do without
    // it.
    YGuardBoundary([&] { blitter_.Stretch(job, source, fill); });
}

void YDrawerToYBitmap::AlphaMask(YRect dest, const YAlphaMask& mask, YPoint source, YColor color, YColorOp op) {
    YPaint(*target_, color, op).Mask(dest, mask, source);
}

void YDrawerToYBitmap::Line(YPoint from, YPoint to, YLineStyle style) {
    // The style's width is not passed on, as lines here are one pixel wide.
    YPaintLine({*target_, style.color, style.op}, from, to);
}

void YDrawerToYBitmap::LineF(YPointF from, YPointF to, YLineStyle style) {
    YPaintLineF({*target_, style.color, style.op}, from, to);
}

void YDrawerToYBitmap::LineTo(YPoint point, YLineStyle style) {
    // A repeated point draws nothing, which is also how the first point of a line passes through.
    // An operation without pixel rows leaves current_ where it was.
    if (point == current_ || !YGetPixelRows(style.op)) return;
    // The exchange stores the new end and yields the old one as the start.
    Line(std::exchange(current_, point), point, style);
}

void YDrawerToYBitmap::LineTo(YPointF point, YLineStyle style) {
    const YPointF way = point - current_f_;
    if ((std::abs(way.x) < kSamePlace && std::abs(way.y) < kSamePlace) || !YGetPixelRows(style.op)) return;
    LineF(std::exchange(current_f_, point), point, style);
}

void YDrawerToYBitmap::PolyLinePoint(YPoint point, YLineStyle style) {
    // The first point becomes its own start, so LineTo finds no distance and draws nothing. Points
    // (1,1), (5,1), (5,4) thus give two lines. The flag is shared with PolyLinePointF but the last
    // place is not, so one line must keep to one kind of point.
    if (!std::exchange(in_poly_line_, true)) current_ = point;
    LineTo(point, style);
}

void YDrawerToYBitmap::PolyLinePointF(YPointF point, YLineStyle style) {
    if (!std::exchange(in_poly_line_, true)) current_f_ = point;
    LineTo(point, style);
}

void YDrawerToYBitmap::PolyLine(std::span<const YPoint> points, YLineStyle style, YPoint origin) {
    if (points.empty()) return;
    // Overwrites the place that PolyLinePoint goes on from, so don't call this in the middle of
    // such a line.
    current_ = Moved(points[0], origin).Truncated();
    for (const YPoint point : points) LineTo(Moved(point, origin).Truncated(), style);
}

void YDrawerToYBitmap::PolyLineF(std::span<const YPointF> points, YLineStyle style, YPoint origin) {
    if (points.empty()) return;
    current_f_ = Moved(points[0], origin);
    for (const YPointF point : points) LineTo(Moved(point, origin), style);
}

void YDrawerToYBitmap::SetPixel(YPoint point, YColor color) {
    YPaint(*target_, color, YColorOp::Copy).Pixel(point.x, point.y);
}

void YDrawerToYBitmap::Rectangle(YRect rect, YColor color, YColorOp op) {
    YPaintRectangle({*target_, color, op}, rect);
}

void YDrawerToYBitmap::FillRectangle(YRect rect, YColor color, YColorOp op) {
    // In both cases the result is the colour itself whatever the pixel was, so the block can be
    // filled without blending. An alpha of 254 already takes the other way.
    const bool replaces = op == YColorOp::Copy || (op == YColorOp::Alphablend && color.a == 255);
    if (replaces) {
        target_->FillRect(rect, color);
    } else {
        YPaint(*target_, color, op).Block(rect);
    }
}

void YDrawerToYBitmap::FillRectangleGradient(YRect rect, YColor first, YColor second, YGradientDirection direction,
                                             YColorOp op) {
    const YRect block = rect.Intersected(target_->Clip());
    const YPixelRows* rows = YGetPixelRows(op);
    if (block.IsEmpty() || !rows) return;
    // The weight runs from 0 to 255 over the whole rectangle, not the clipped block, so a partial
    // repaint gets the same colours. Place 50 between 0 and 100 gives 50 * 255 / 100 = 127. In int
    // the product would overflow beyond some 8.4 million pixels, and a rectangle one pixel long
    // would divide by zero without the max.
    const auto color_at = [&](int64_t place, int64_t begin, int64_t end) {
        return YMixColors(first, second, static_cast<int>((place - begin) * 255 / std::max<int64_t>(end - begin, 1)));
    };

    if (direction != YGradientDirection::Horizontal) {
        for (int y = block.top; y <= block.bottom; ++y) {
            rows->solid(target_->EditRow(y) + block.left, block.Width(), color_at(y, rect.top, rect.bottom));
        }
        return;
    }
    // In strips of columns: rows are far faster to draw than columns.
    constexpr int kStripWidth = 256;
    // One strip's colours are worked out once and serve all its rows. A block 600 wide is drawn in
    // strips of 256, 256 and 88.
    YColor colors[kStripWidth];
    for (int left = block.left; left <= block.right; left += kStripWidth) {
        const int width = std::min(kStripWidth, block.right - left + 1);
        for (int i = 0; i < width; ++i) colors[i] = color_at(left + i, rect.left, rect.right);
        for (int y = block.top; y <= block.bottom; ++y) rows->source(target_->EditRow(y) + left, width, colors, 255);
    }
}

void YDrawerToYBitmap::RoundRectangle(YRect rect, int radius, YColor color, YColorOp op) {
    YPaintRoundRectangle({*target_, color, op}, rect, radius);
}

void YDrawerToYBitmap::FillRoundRectangle(YRect rect, int radius, YColor color, YColorOp op) {
    YFillRoundRectangle({*target_, color, op}, rect, radius);
}

void YDrawerToYBitmap::Circle(YPoint center, int radius, YColor color, YColorOp op) {
    YPaintCircle({*target_, color, op}, center, radius);
}

void YDrawerToYBitmap::FillCircle(YPoint center, int radius, YColor color, YColorOp op) {
    YFillCircle({*target_, color, op}, center, radius);
}

// Joins two curves into one closed outline. Both run left to right, so the second is added in
// reverse; otherwise the sides would cross. Upper A, B and lower C, D give A, B, D, C.
template <typename Point>
void YDrawerToYBitmap::FillOutline(std::span<const Point> forwards, std::span<const Point> backwards, YColor color,
                                   YColorOp op, YPoint origin) {
    YGuardBoundary([&] {
        polygon_.Begin();
        for (const Point& point : forwards) polygon_.Add(Moved(point, origin));
        // Tests before it counts down, so the unsigned index neither wraps at 0 nor enters the
        // loop for an empty list.
        for (size_t i = backwards.size(); i-- > 0;) polygon_.Add(Moved(backwards[i], origin));
        polygon_.Fill({*target_, color, op});
    });
}

void YDrawerToYBitmap::FillTriangle(YPoint a, YPoint b, YPoint c, YColor color, YColorOp op) {
    // The point type is spelled out because it can't be deduced from an array.
    FillOutline<YPoint>(std::array{a, b, c}, {}, color, op, {});
}

void YDrawerToYBitmap::FillPolygon(std::span<const YPoint> points, YColor color, YColorOp op, YPoint origin) {
    FillOutline(points, {}, color, op, origin);
}

void YDrawerToYBitmap::FillPolygonF(std::span<const YPointF> points, YColor color, YColorOp op, YPoint origin) {
    FillOutline(points, {}, color, op, origin);
}

void YDrawerToYBitmap::PaintHorizontalPolyLine(std::span<const YPointF> points, YLineStyle style, YPoint origin) {
    PolyLineF(points, style, origin);
}

void YDrawerToYBitmap::PaintHorizontalGraph(std::span<const YPointF> points, int baseline, YColor color, YColorOp op,
                                            YPoint origin) {
    if (points.empty()) return;
    const double y = baseline;
    // The baseline as a lower curve of two points. For (0,5), (10,2) and a baseline of 20 the
    // outline is (0,5), (10,2), (10,20), (0,20).
    const YPointF base[] = {{points.front().x, y}, {points.back().x, y}};
    PaintHorizontalGraph(points, base, color, op, origin);
}

void YDrawerToYBitmap::PaintHorizontalGraph(std::span<const YPointF> upper, std::span<const YPointF> lower,
                                            YColor color, YColorOp op, YPoint origin) {
    // One upper point encloses no area. The lower curve may have a different number of points.
    if (upper.size() >= 2) FillOutline(upper, lower, color, op, origin);
}
