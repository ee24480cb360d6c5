// Lines and curves. Thin ones are the card's smooth lines; thick ones are a solid band with a fading fringe.

#include <cmath>

#include "base/primitives/vector/unit_vectors.h"
#include "ui/windowing/opengl/drawer_opengl.h"
#include "ui/windowing/opengl/gl_functions.h"

namespace {

constexpr size_t kShortestList = 3;
constexpr int kWidestCurve = 256;  // bounds the passes that widen it

YPointF Exact(YPoint point) { return YPointF::From(point); }
YPointF Exact(YPointF point) { return point; }

// Far beyond any window, and still a float with fractions of a pixel.
YPointF WithinReach(YPointF point) {
    constexpr double kReach = 1 << 20;
    return {std::clamp(point.x, -kReach, kReach), std::clamp(point.y, -kReach, kReach)};
}

void Normalize(std::span<YPointF> vectors) {
    auto* pairs = reinterpret_cast<double*>(vectors.data());
    YNormalizeVectors2D(pairs, pairs, static_cast<int32_t>(vectors.size()));
}

double HalfCore(int width) { return width / 2.0 - 0.5; }  // each fringe counts as half a pixel

}  // namespace

// A point that isn't finite breaks the line. Each unbroken run is put into `path_`; `draw_run` gets its first index.
template <typename Point, typename DrawRun>
void YDrawerOpenGL::ForEachRun(std::span<const Point> points, YPoint origin, DrawRun draw_run) {
    for (size_t first = 0; first < points.size(); first += path_.size() + 1) {
        path_.clear();
        for (const Point& point : points.subspan(first)) {
            const YPointF place = Exact(point) + Exact(origin);
            if (!std::isfinite(place.x) || !std::isfinite(place.y)) break;
            path_.push_back(WithinReach(place));
        }
        if (path_.size() > 1) draw_run(first);
    }
}

void YDrawerOpenGL::DrawThinLine(YLineStyle style) {
    for (const YPointF point : path_) Add(point, style.color);
    DrawLines(GL_LINE_STRIP, style);
}

// A rule is a fill: as a smooth line it would have half-drawn ends, and look different on every card.
void YDrawerOpenGL::Line(YPoint from, YPoint to, YLineStyle style) {
    const bool is_rule = style.width <= 1 && (from.x == to.x || from.y == to.y);
    if (is_rule) {
        FillRectangle(YRect::Between(from, to), style.color, style.op);
    } else {
        LineF(Exact(from), Exact(to), style);
    }
}

void YDrawerOpenGL::LineF(YPointF from, YPointF to, YLineStyle style) {
    const YPointF ends[] = {from, to};
    ForEachRun<YPointF>(ends, {}, [&](size_t) { DrawThinLine(style); });
}

void YDrawerOpenGL::PolyLinePoint(YPoint point, YLineStyle style) { PolyLinePointF(Exact(point), style); }

void YDrawerOpenGL::PolyLinePointF(YPointF point, YLineStyle style) {
    if (open_line_.points.empty()) open_line_.style = style;
    open_line_.points.push_back(point);
    open_line_.colors.push_back(style.color);
}

void YDrawerOpenGL::PolyLineEnd() {
    ForEachRun<YPointF>(open_line_.points, {}, [&](size_t first) {
        for (size_t i = 0; i < path_.size(); ++i) Add(path_[i], open_line_.colors[first + i]);
        DrawLines(GL_LINE_STRIP, open_line_.style);
    });
    open_line_.points.clear();
    open_line_.colors.clear();
}

void YDrawerOpenGL::PolyLine(std::span<const YPoint> points, YLineStyle style, YPoint origin) {
    if (points.size() >= kShortestList) ForEachRun(points, origin, [&](size_t) { DrawThinLine(style); });
}

void YDrawerOpenGL::PolyLineF(std::span<const YPointF> points, YLineStyle style, YPoint origin) {
    if (points.size() < kShortestList) return;
    ForEachRun(points, origin, [&](size_t) {
        if (style.width < 2) return DrawThinLine(style);
        ComputeNormals();
        sections_.clear();
        for (size_t i = 0; i < path_.size(); ++i) {
            const YPointF half = normals_[i] * HalfCore(style.width);
            sections_.push_back({path_[i] + half, path_[i] - half, normals_[i]});
        }
        DrawSections(style);
    });
}

// The sections stand upright, so that they never cross however sharply the curve bends. To keep its steep parts thick,
// each grows over its neighbours, to the left and to the right by turns.
void YDrawerOpenGL::PaintHorizontalPolyLine(std::span<const YPointF> points, YLineStyle style, YPoint origin) {
    if (style.width < 2 || points.size() < kShortestList) return PolyLineF(points, style, origin);
    const auto cover = [](Section& section, const Section& other) {
        section.first.y = std::max(section.first.y, other.first.y);
        section.second.y = std::min(section.second.y, other.second.y);
    };
    ForEachRun(points, origin, [&](size_t) {
        const YPointF half{0, HalfCore(style.width)};
        ComputeNormals();
        sections_.clear();
        for (size_t i = 0; i < path_.size(); ++i) sections_.push_back({path_[i] + half, path_[i] - half, normals_[i]});
        for (int pass = 2; pass <= std::min(style.width, kWidestCurve); ++pass) {
            if (pass % 2 == 0) {
                for (size_t i = sections_.size() - 1; i > 0; --i) cover(sections_[i], sections_[i - 1]);
            } else {
                for (size_t i = 1; i < sections_.size(); ++i) cover(sections_[i - 1], sections_[i]);
            }
        }
        DrawSections(style);
    });
}

// A unit vector for each point of `path_`, downwards where that runs to the right. A corner gets the bisector.
void YDrawerOpenGL::ComputeNormals() {
    normals_.resize(path_.size());
    for (size_t i = 1; i < path_.size(); ++i) normals_[i] = {path_[i - 1].y - path_[i].y, path_[i].x - path_[i - 1].x};
    normals_[0] = normals_[1];
    Normalize(normals_);
    for (size_t i = 1; i + 1 < normals_.size(); ++i) {
        const YPointF sum = normals_[i] + normals_[i + 1];
        const bool turns_back = std::abs(sum.x) + std::abs(sum.y) <= 0.5;
        if (!turns_back) normals_[i] = sum;
    }
    Normalize(normals_);
}

void YDrawerOpenGL::DrawSections(YLineStyle style) {
    DrawFringe(&Section::first, 1, style);
    DrawFringe(&Section::second, -1, style);
    for (const Section& section : sections_) {
        Add(section.first, style.color);
        Add(section.second, style.color);
    }
    Draw(GL_TRIANGLE_STRIP, style.op);
}

// Copy knows no alpha, and would make the fringe solid.
void YDrawerOpenGL::DrawFringe(YPointF Section::*edge, double side, YLineStyle style) {
    const bool copies = style.op == YColorOp::Copy;
    for (const Section& section : sections_) {
        Add(section.*edge, copies ? style.color.WithAlpha(255) : style.color);
        Add(section.*edge + section.outwards * side, style.color.WithAlpha(0));
    }
    Draw(GL_TRIANGLE_STRIP, copies ? YColorOp::Alphablend : style.op);
}
