#include "ui/graphics/raster/shapes.h"

#include <cmath>
#include <optional>

#include "ui/graphics/raster/line_walk.h"

namespace {

constexpr int kMaxRadius = 32767;  // the sum of two squares stays within 31 bits

// Cut to where sums and differences of its coordinates can't overflow.
YRect WithinReach(const YRect& rect) {
    constexpr YRect kReach = YRect::Around({}, 1 << 29);
    return YRect::Between(kReach.Clamp(rect.TopLeft()), kReach.Clamp(rect.BottomRight()));
}

// Four quarter circles, whose centres are the corners of a rectangle. For a circle that is a single pixel.
struct Corners {
    YRect centers;
    int radius;
};

std::optional<Corners> CornersOf(const YRect& rect, int radius) {
    const YRect outline = WithinReach(rect);
    radius = std::clamp(radius, 0, (std::min(outline.Width(), outline.Height()) - 1) / 2);
    if (rect.IsEmpty() || radius > kMaxRadius) return std::nullopt;
    return Corners{outline.Deflated(radius), radius};
}

std::optional<Corners> CornersOf(YPoint center, int radius) {
    if (radius > kMaxRadius) return std::nullopt;
    return Corners{WithinReach(YRect::Between(center, center)), std::max(radius, 0)};
}

float Root(int square) { return std::sqrt(static_cast<float>(square)); }

// The arcs without their ends. In each column, and mirrored in each row, the two pixels beside the true circle share
// one pixel's coverage.
void PaintArcs(const YPaint& paint, const Corners& corners) {
    const auto in_each_corner = [&](int dx, int dy, int coverage) {
        for (const int x : {corners.centers.right + dx, corners.centers.left - dx}) {
            for (const int y : {corners.centers.bottom + dy, corners.centers.top - dy}) {
                paint.Pixel(x, y, static_cast<uint8_t>(coverage));
            }
        }
    };
    const auto in_each_octant = [&](int column, int row, int coverage) {
        if (row >= column) in_each_corner(column, row, coverage);
        if (row > column) in_each_corner(row, column, coverage);
    };
    for (int column = 1; column <= corners.radius; ++column) {
        const float height = Root(corners.radius * corners.radius - column * column);
        const int outer = static_cast<int>(height + 1);
        const int coverage = static_cast<int>(255 - (static_cast<float>(outer) - height) * 255);
        in_each_octant(column, outer, coverage);
        if (coverage < 255) in_each_octant(column, outer - 1, 255 - coverage);
        if (outer <= column + 1) return;  // the diagonal is reached
    }
}

// Full within the radius, falling to nothing one pixel further out.
uint8_t DiscCoverage(int radius, int dx, int dy) {
    const float inside = static_cast<float>(radius) - Root(dx * dx + dy * dy) + 1;
    return static_cast<uint8_t>(std::clamp(inside, 0.0f, 1.0f) * 255);
}

// The row y of a filled shape. Only its two ends are smooth, unless it runs along the rim.
void FillRoundRow(const YPaint& paint, const Corners& corners, int y, int first, int last, bool along_rim) {
    const auto smooth = [&](int x) {
        const YPoint offset = YPoint{x, y} - corners.centers.Clamp({x, y});
        paint.Pixel(x, y, DiscCoverage(corners.radius, offset.x, offset.y));
    };
    if (along_rim || last <= first) {
        for (int x = std::max(first, paint.Clip().left); x <= std::min(last, paint.Clip().right); ++x) smooth(x);
    } else {
        smooth(first);
        paint.Row(first + 1, last - 1, y);
        smooth(last);
    }
}

auto Plotter(const YPaint& paint) {
    return [&paint](int x, int y, uint8_t coverage) { paint.Pixel(x, y, coverage); };
}

}  // namespace

void YPaintLine(const YPaint& paint, YPoint from, YPoint to) { YWalkLine(paint.Clip(), from, to, Plotter(paint)); }

void YPaintLineF(const YPaint& paint, YPointF from, YPointF to) { YWalkLineF(paint.Clip(), from, to, Plotter(paint)); }

void YPaintRectangle(const YPaint& paint, const YRect& rect) {
    const YRect outline = WithinReach(rect);
    for (const int y : {outline.top, outline.bottom}) paint.Row(outline.left, outline.right, y);
    for (const int x : {outline.left, outline.right}) paint.Column(x, outline.top + 1, outline.bottom - 1);
}

void YPaintRoundRectangle(const YPaint& paint, const YRect& rect, int radius) {
    const std::optional<Corners> corners = CornersOf(rect, radius);
    if (!corners) return;
    const YRect &centers = corners->centers, outline = centers.Inflated(corners->radius);
    for (const int y : {outline.top, outline.bottom}) paint.Row(centers.left, centers.right, y);
    for (const int x : {outline.left, outline.right}) paint.Column(x, centers.top, centers.bottom);
    PaintArcs(paint, *corners);
}

void YPaintCircle(const YPaint& paint, YPoint center, int radius) {
    if (const std::optional<Corners> corners = CornersOf(center, radius)) {
        YPaintRoundRectangle(paint, corners->centers.Inflated(corners->radius), radius);
    }
}

void YFillRoundRectangle(const YPaint& paint, const YRect& rect, int radius) {
    const std::optional<Corners> corners = CornersOf(rect, radius);
    if (!corners) return;
    const YRect& centers = corners->centers;
    radius = corners->radius;
    paint.Block(centers.Inflated(radius, 0));
    for (int dy = 1; dy <= radius; ++dy) {
        const float edge = static_cast<float>(dy) - 0.5f;
        const int reach = static_cast<int>(std::sqrt(static_cast<float>(radius * radius) - edge * edge) + 0.99f);
        for (const int y : {centers.top - dy, centers.bottom + dy}) {
            FillRoundRow(paint, *corners, y, centers.left - reach, centers.right + reach, dy == radius);
        }
    }
}

void YFillCircle(const YPaint& paint, YPoint center, int radius) {
    const std::optional<Corners> corners = CornersOf(center, radius);
    if (!corners || radius < 1) return;
    center = corners->centers.TopLeft();
    const YRect visible = corners->centers.Inflated(radius).Intersected(paint.Clip());
    for (int y = visible.top; y <= visible.bottom; ++y) {
        const double edge = std::abs(y - center.y) - 0.5;
        const int reach = static_cast<int>(std::sqrt(static_cast<float>(radius * radius - edge * edge)) + 0.5f);
        const bool along_rim = y == visible.bottom || (y == visible.top && y < center.y);
        FillRoundRow(paint, *corners, y, std::max(center.x - reach, visible.left),
                     std::min(center.x + reach, visible.right), along_rim);
    }
}
