#include "ui/graphics/raster/polygon.h"

#include <tuple>

#include "ui/graphics/raster/paint.h"

namespace {

constexpr int kOne = 1 << 16;
constexpr YRect kReach = YRect::Around({}, 16383);  // differences of crossings fit 32 bits

}  // namespace

void YPolygonFiller::Add(YPointF vertex) { vertices_.push_back(kReach.Clamp(vertex.Truncated())); }

void YPolygonFiller::Fill(const YPaint& paint) {
    const YRect& clip = paint.Clip();
    BuildEdges(clip);
    active_.clear();
    if (edges_.empty()) return;

    auto next = edges_.begin();
    for (int y = std::max(next->top.y, clip.top); y <= clip.bottom; ++y) {
        for (; next != edges_.end() && next->top.y <= y; ++next) active_.push_back(*next);
        MoveActiveEdgesTo(y);
        if (active_.empty()) break;
        PaintRow(paint, y);
    }
}

// Level edges are left out: their neighbours paint their rows.
void YPolygonFiller::BuildEdges(const YRect& clip) {
    edges_.clear();
    edges_.reserve(vertices_.size());
    for (size_t i = 0; i < vertices_.size(); ++i) {
        const YPoint from = i > 0 ? vertices_[i - 1] : vertices_.back(), to = vertices_[i];
        const Edge edge = from.y < to.y ? Edge{0, from, to, 1} : Edge{0, to, from, -1};
        if (from.y != to.y && edge.bottom.y >= clip.top && edge.top.y <= clip.bottom) edges_.push_back(edge);
    }
    std::ranges::sort(edges_, {}, [](const Edge& edge) {
        return std::tuple(edge.top.y, edge.top.x, edge.bottom.x, edge.bottom.y, edge.direction);
    });
}

// Crossings are worked out afresh, so that long edges don't drift. Their order hardly changes from row to row, which
// suits sorting by insertion; those that meet keep it.
void YPolygonFiller::MoveActiveEdgesTo(int y) {
    size_t kept = 0;
    for (Edge edge : active_) {
        if (y > edge.bottom.y) continue;
        const YPoint way = edge.bottom - edge.top;
        edge.x = edge.top.x * kOne + static_cast<int>(int64_t{way.x} * (y - edge.top.y) * kOne / way.y);
        size_t place = kept++;
        for (; place > 0 && active_[place - 1].x > edge.x; --place) active_[place] = active_[place - 1];
        active_[place] = edge;
    }
    active_.resize(kept);
}

// An edge counts half in its first and last row: where two meet, they make one crossing, or cancel at a tip. Every
// span paints a pixel at least, so that thin shapes don't fall apart.
void YPolygonFiller::PaintRow(const YPaint& paint, int y) const {
    const YRect& clip = paint.Clip();
    int first = clip.left, winding = 0;
    for (const Edge& edge : active_) {
        if (winding == 0) first = std::max(first, (edge.x + kOne - 1) >> 16);
        winding += y == edge.top.y || y == edge.bottom.y ? edge.direction : 2 * edge.direction;
        if (winding != 0 || edge.x >> 16 < clip.left) continue;
        const int last = std::max(first, edge.x >> 16);
        paint.Row(first, last, y);
        first = last + 1;
    }
}
