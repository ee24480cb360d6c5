// Rectangles, round shapes and polygons. Fills reach to the edges of pixels, outlines run through their centres.

#include <cmath>
#include <numbers>

#include "ui/windowing/opengl/drawer_opengl.h"
#include "ui/windowing/opengl/gl_functions.h"

namespace {

constexpr int kLargestRadius = 32767;
constexpr YRect kReach = YRect::Around({}, 1 << 20);  // no difference of its coordinates overflows

int RadiusWithin(const YRect& rect, int radius) {
    return std::clamp(radius, 0, (std::min(rect.Width(), rect.Height()) - 1) / 2);
}

// Clockwise round four quarter circles, whose centres are the corners of `centers`. Each has as many points between its
// ends as the radius has pixels; `add` gets the centre and the unit vector from there.
template <typename AddPoint>
void TraceRounded(const YRect& centers, int radius, AddPoint add) {
    constexpr double kQuarterTurn = std::numbers::pi / 2;
    const YPoint corners[] = {centers.TopRight(), centers.BottomRight(), centers.BottomLeft(), centers.TopLeft()};
    for (int quarter = 0; quarter < 4; ++quarter) {
        const bool ends_where_next_begins = corners[quarter] == corners[(quarter + 1) % 4];
        const int last = ends_where_next_begins ? radius : radius + 1;
        for (int i = 0; i <= last; ++i) {
            const double angle = kQuarterTurn * (quarter + i / (radius + 1.0));
            add(YPointF::From(corners[quarter]), YPointF{std::sin(angle), -std::cos(angle)});
        }
    }
}

YPointF Direction(YPoint from, YPoint to) {
    const YPointF way = YPointF::From(to) - YPointF::From(from);
    return from == to ? way : way * (1 / std::hypot(way.x, way.y));
}

}  // namespace

void YDrawerOpenGL::SetPixel(YPoint point, YColor color) {
    FillRectangle(YRect::Between(point, point), color, YColorOp::Alphablend);
}

// Of fills, since a smooth line leaves the corners half drawn.
void YDrawerOpenGL::Rectangle(YRect rect, YColor color, YColorOp op) {
    const auto [left, top, right, bottom] = rect.Intersected(kReach);
    if (right < left || bottom < top) return;
    FillRectangle({left, top, right, top}, color, op);
    if (bottom > top) FillRectangle({left, bottom, right, bottom}, color, op);
    FillRectangle({left, top + 1, left, bottom - 1}, color, op);
    if (right > left) FillRectangle({right, top + 1, right, bottom - 1}, color, op);
}

void YDrawerOpenGL::FillRectangle(YRect rect, YColor color, YColorOp op) {
    FillRectangleGradient(rect.Intersected(clip_), color, color, YGradientDirection::Vertical, op);
}

// As in software, the first and the last pixel have the two colours. So the ramp runs from centre to centre, and half a
// pixel of plain colour lies on either side.
void YDrawerOpenGL::FillRectangleGradient(YRect rect, YColor first, YColor second, YGradientDirection direction,
                                          YColorOp op) {
    if (!rect.Intersects(clip_)) return;
    const bool horizontal = direction == YGradientDirection::Horizontal;
    const YRect upright = horizontal ? rect.Transposed() : rect;
    const auto add_row = [&](double y, YColor color) {
        for (const double x : {upright.left - 0.5, upright.right + 0.5}) {
            Add(horizontal ? YPointF{y, x} : YPointF{x, y}, color);
        }
    };
    if (upright.top == upright.bottom) second = first;
    add_row(upright.top - 0.5, first);
    if (first != second) {
        add_row(upright.top, first);
        add_row(upright.bottom, second);
    }
    add_row(upright.bottom + 0.5, second);
    Draw(GL_TRIANGLE_STRIP, op);
}

void YDrawerOpenGL::RoundRectangle(YRect rect, int radius, YColor color, YColorOp op) {
    rect = rect.Intersected(kReach);
    if (rect.IsEmpty()) return;
    radius = RadiusWithin(rect, radius);
    if (radius < 1) {
        Rectangle(rect, color, op);
    } else {
        DrawRounded(rect.Deflated(radius), radius, color, op);
    }
}

void YDrawerOpenGL::FillRoundRectangle(YRect rect, int radius, YColor color, YColorOp op) {
    rect = rect.Intersected(kReach);
    if (rect.IsEmpty()) return;
    radius = RadiusWithin(rect, radius);
    if (radius < 1) {
        FillRectangle(rect, color, op);
    } else {
        FillRounded(rect.Deflated(radius), radius, radius, color, op);
    }
}

void YDrawerOpenGL::Circle(YPoint center, int radius, YColor color, YColorOp op) {
    if (radius < 1) {
        SetPixel(center, color);
    } else {
        DrawRounded(YRect::Between(center, center), radius, color, op);
    }
}

void YDrawerOpenGL::FillCircle(YPoint center, int radius, YColor color, YColorOp op) {
    if (radius < 1) {
        SetPixel(center, color);
    } else {
        FillRounded(YRect::Between(center, center), radius, radius - 0.5, color, op);
    }
}

// A ring that fades over one pixel to either side. The card's own smooth lines bead where short ones meet.
void YDrawerOpenGL::DrawRounded(const YRect& centers, int radius, YColor color, YColorOp op) {
    if (radius > kLargestRadius) return;
    sections_.clear();
    TraceRounded(centers, radius, [&](YPointF center, YPointF outwards) {
        const YPointF rim = center + outwards * radius;
        sections_.push_back({rim, rim, outwards});
    });
    sections_.push_back(sections_.front());
    DrawSections({color, op});
}

// Solid up to `solid_radius`, and fading over the next pixel.
void YDrawerOpenGL::FillRounded(const YRect& centers, int radius, double solid_radius, YColor color, YColorOp op) {
    if (radius > kLargestRadius) return;
    sections_.clear();
    TraceRounded(centers, radius, [&](YPointF center, YPointF outwards) {
        sections_.push_back({center + outwards * solid_radius, center, outwards});
        Add(sections_.back().first, color);
    });
    Draw(GL_POLYGON, op);
    sections_.push_back(sections_.front());
    DrawFringe(&Section::first, 1, {color, op});
}

// The corners are pushed outwards, so that the pixels on the edges belong to it.
void YDrawerOpenGL::FillTriangle(YPoint a, YPoint b, YPoint c, YColor color, YColorOp op) {
    const YPointF ab = Direction(a, b), bc = Direction(b, c), ca = Direction(c, a);
    AddCorner(YPointF::From(a) + (ca - ab) * 0.5, color);
    AddCorner(YPointF::From(b) + (ab - bc) * 0.5, color);
    AddCorner(YPointF::From(c) + (bc - ca) * 0.5, color);
    Draw(GL_TRIANGLES, op);
}

void YDrawerOpenGL::FillPolygon(std::span<const YPoint> points, YColor color, YColorOp op, YPoint origin) {
    path_.clear();
    for (const YPoint point : points) path_.push_back(YPointF::From(point));
    FillPolygonF(path_, color, op, origin);
}

void YDrawerOpenGL::FillPolygonF(std::span<const YPointF> points, YColor color, YColorOp op, YPoint origin) {
    if (points.size() < 4) return;
    for (const YPointF point : points) AddCorner(point + YPointF::From(origin), color);
    Draw(GL_POLYGON, op);
}

void YDrawerOpenGL::PaintHorizontalGraph(std::span<const YPointF> points, int baseline, YColor color, YColorOp op,
                                         YPoint origin) {
    path_.clear();
    for (const YPointF point : points) path_.push_back({point.x, static_cast<double>(baseline)});
    PaintHorizontalGraph(points, path_, color, op, origin);
}

void YDrawerOpenGL::PaintHorizontalGraph(std::span<const YPointF> upper, std::span<const YPointF> lower, YColor color,
                                         YColorOp op, YPoint origin) {
    if (upper.size() < 3) return;
    for (size_t i = 0; i < std::min(upper.size(), lower.size()); ++i) {
        AddCorner(upper[i] + YPointF::From(origin), color);
        AddCorner(lower[i] + YPointF::From(origin), color);
    }
    Draw(GL_TRIANGLE_STRIP, op);
}
