#include "ui/graphics/line_clip.h"

#include <cmath>
#include <utility>

namespace {

// Moves an end along the line until its coordinate `along` is at the edge. Wide holds a product of two differences.
template <typename Wide, typename Point, typename Number>
void MoveToEdge(Point& end, Point other, Number Point::*along, Number Point::*across, Number edge) {
    const Wide rise = Wide(other.*across) - end.*across, run = Wide(other.*along) - end.*along;
    end.*across = static_cast<Number>(end.*across + rise * (Wide(edge) - end.*along) / run);
    end.*along = edge;
}

template <typename Wide, typename Point>
bool Clip(Point low, Point high, Point& a, Point& b) {
    const auto misses = [&] {
        return std::max(a.x, b.x) < low.x || std::min(a.x, b.x) > high.x || std::max(a.y, b.y) < low.y ||
               std::min(a.y, b.y) > high.y;
    };
    if (a.x > b.x) std::swap(a, b);

    // After the cuts at the sides, those at top and bottom can't push an end out sideways again.
    for (const auto& [along, across] : {std::pair{&Point::x, &Point::y}, std::pair{&Point::y, &Point::x}}) {
        if (misses()) return false;
        if (a.*along < low.*along) MoveToEdge<Wide>(a, b, along, across, low.*along);
        if (b.*along < low.*along) MoveToEdge<Wide>(b, a, along, across, low.*along);
        if (a.*along > high.*along) MoveToEdge<Wide>(a, b, along, across, high.*along);
        if (b.*along > high.*along) MoveToEdge<Wide>(b, a, along, across, high.*along);
    }
    return true;
}

bool IsFinite(YPointF point) { return std::isfinite(point.x) && std::isfinite(point.y); }

}  // namespace

bool YClipLine(const YRect& clip, YPoint& a, YPoint& b) {
    return !clip.IsEmpty() && Clip<__int128>(clip.TopLeft(), clip.BottomRight(), a, b);
}

bool YClipLineD(const YRect& clip, YPointF& a, YPointF& b) {
    if (clip.right <= clip.left || clip.bottom <= clip.top || !IsFinite(a) || !IsFinite(b)) return false;
    const YPointF low = YPointF::From(clip.TopLeft()), high = YPointF::From(clip.BottomRight());
    if (!Clip<double>(low, high, a, b) || !IsFinite(a) || !IsFinite(b)) return false;
    for (YPointF* end : {&a, &b}) end->x = std::clamp(end->x, low.x, high.x);  // huge numbers round far off
    if (a.x > b.x) std::swap(a, b);  // rounding can turn them round at a corner
    return true;
}
