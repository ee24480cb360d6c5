// What the gestures do to the points.

#include <cmath>

#include "ui/graphs/envelope/envelope_graph.h"
#include "ui/graphs/graph_editor.h"

namespace {

constexpr int kBrushReach = 3;           // pixels ahead of a stroke
constexpr double kStraightEnough = 0.5;  // pixels
constexpr double kFineStep = 0.0001;     // of the range, for each pixel
constexpr double kCurvatureStep = 0.005;
constexpr YGraphRange kCurvatures{-1, 1}, kSmoothings{0, 1};

struct Columns {
    bool Contains(int x) const { return x >= first && x <= last; }

    int first, last;
};

// From beside the last position to a little ahead of this one.
Columns SweptColumns(int x, int previous_x) {
    return {previous_x < x ? previous_x + 1 : x - kBrushReach, previous_x > x ? previous_x - 1 : x + kBrushReach};
}

// How far the value has come on the way from one to the other; none when they are the same.
std::optional<double> Progress(double from, double to, double value) {
    const double share = (value - from) / (to - from);
    return std::isfinite(share) ? std::optional(share) : std::nullopt;
}

}  // namespace

YPointF YEnvelopeGraph::Snapped(YPointF value) const {
    if (!Editor()) return value;
    if (envelope_->SnapToGridX) value.x = ranges.x.At(Editor()->SnapX(ranges.x.FractionOf(value.x)));
    if (envelope_->SnapToGridY) value.y = ranges.y.At(Editor()->SnapY(ranges.y.FractionOf(value.y)));
    return value;
}

// --- adding and removing ---

// Answers the new point's index, or -1 when there is no room for it. It takes after its left neighbour.
int YEnvelopeGraph::InsertPoint(YPoint pixel) {
    if (Count() >= max_point_count) return -1;
    const YPointF value = SnappedValue(pixel);
    int index = CountPointsUpTo(value.x);
    Point point{.x = value.x, .y = value.y};
    if (Count() > 0) {
        const Point& model = Points()[std::max(index - 1, 0)];
        point.type = model.type;
        point.faster_smoothing = model.faster_smoothing;
        point.flags &= model.flags;
    }
    Points().insert(Points().begin() + index, point);
    envelope_->Normalize({&index, 1});
    NotifyChange();
    return index;
}

void YEnvelopeGraph::AddPointAt(YPoint pixel) {
    InsertPoint(pixel);
    FinishGesture();
}

bool YEnvelopeGraph::RemovePointAt(YPoint pixel) {
    const int index = HitTestPoint(pixel);
    if (index < 0 || Count() <= min_point_count || !IsFree(Points()[index])) return false;
    Points().erase(Points().begin() + index);
    envelope_->Normalize();
    NotifyChange();
    return true;
}

// --- freehand strokes ---

void YEnvelopeGraph::DrawAt(YPoint pixel, int previous_x) {
    Columns swept = SweptColumns(pixel.x, previous_x);
    if (envelope_->SnapToGridX) {
        swept = {static_cast<int>(SnapPixelX(swept.first)) - 1, static_cast<int>(SnapPixelX(swept.last)) + 1};
    }
    // A stroke that runs off an end still meets the point there.
    swept.first = std::min(swept.first, Mapping().X().ToPixelTruncated(ranges.x.max));
    swept.last = std::max(swept.last, Mapping().X().ToPixelTruncated(ranges.x.min));

    const auto is_swept = [&](const Point& point) { return swept.Contains(PixelOf(point).x); };
    if (!envelope_->SnapToGridX) {
        std::erase_if(Points(), [&](const Point& point) { return IsFree(point) && is_swept(point); });
    }
    bool kept_one = false;
    for (Point& point : Points()) {
        if (!is_swept(point)) continue;
        if (!point.Has(Point::kFixedY)) point.y = SnappedValue(pixel).y;
        kept_one = true;
    }
    envelope_->Normalize();
    envelope_->RemoveDuplicatePoints();
    NotifyChange();
    if (kept_one) return;
    const int index = InsertPoint(pixel);
    if (index >= 0 && pixel.x != previous_x) ThinOutStroke(index, pixel, pixel.x > previous_x ? 1 : -1);
}

// The point behind the new one goes when it lies on the line from the one behind it to the pointer.
void YEnvelopeGraph::ThinOutStroke(int index, YPoint pixel, int direction) {
    const int middle = index - direction, start = middle - direction;
    if (start < 0 || start >= Count()) return;
    const auto place = [this](int i) { return Mapping().ToPixelF({Points()[i].x, Points()[i].y}); };
    const auto share = Progress(place(start).x, pixel.x, place(middle).x);
    if (share && std::abs(std::lerp(place(start).y, pixel.y, *share) - place(middle).y) <= kStraightEnough) {
        Points().erase(Points().begin() + middle);
    }
}

void YEnvelopeGraph::EraseAt(int x, int previous_x) {
    const Columns swept = x == previous_x ? Columns{x, x + kBrushReach} : SweptColumns(x, previous_x);
    if (std::erase_if(Points(),
                      [&](const Point& point) { return IsFree(point) && swept.Contains(PixelOf(point).x); })) {
        envelope_->Normalize();
        NotifyChange();
    }
}

// --- drags ---

void YEnvelopeGraph::ContinueDrag(const YSystemEvent& event) {
    switch (drag_->part) {
        case Part::Nothing: band_end_ = Mapping().ToValue(event.position); return RequestPaint();
        case Part::Pen: return DrawAt(event.position, last_pixel_.x);
        case Part::Eraser: return EraseAt(event.position.x, last_pixel_.x);
        case Part::Point:
        case Part::Selection: DragPoints(event); break;
        case Part::Curvature: DragCurvature(event.position); break;
        case Part::Segment: DragSegment(event); break;
        case Part::LeftSmoothing:
        case Part::RightSmoothing: DragSmoothing(event.position); break;
    }
    NotifyChange();
}

bool YEnvelopeGraph::GoesAlong(const Point& point, uint8_t fixed) const {
    return drag_->part == Part::Selection && point.Has(Point::kSelected) && !point.Has(fixed | Point::kLocked);
}

// How far the dragged points can go: to each side up to the ends and the neighbours that stay, up and down as far as
// all of them keep their shape.
YGraphRanges YEnvelopeGraph::RoomToDrag() const {
    const auto stays = [this](int i, uint8_t fixed) { return i != drag_->index && !GoesAlong(Points()[i], fixed); };
    YGraphRanges room{{-ranges.x.Span(), ranges.x.Span()}, {-ranges.y.Span(), ranges.y.Span()}};
    for (int i = 0, last = Count() - 1; i <= last; ++i) {
        const Point& point = Points()[i];
        if (!stays(i, Point::kFixedY)) {
            const double y = ranges.y.Clamp(point.y);  // drawn in a larger range, it comes to the edge first
            room.y = {std::max(room.y.min, ranges.y.min - y), std::min(room.y.max, ranges.y.max - y)};
        }
        if (stays(i, Point::kFixedX)) continue;
        const double left = i > 0 ? Points()[i - 1].x + YEnvelope::kGap : ranges.x.min;
        const double right = i < last ? Points()[i + 1].x - YEnvelope::kGap : ranges.x.max;
        if (i == 0 || stays(i - 1, Point::kFixedX)) room.x.min = std::max(room.x.min, left - point.x);
        if (i == last || stays(i + 1, Point::kFixedX)) room.x.max = std::min(room.x.max, right - point.x);
    }
    return room;
}

// The held point goes as far as the pointer, wherever it was grabbed. Fine steps begin where it is, off the grid too.
void YEnvelopeGraph::DragPoints(const YSystemEvent& event) {
    Point& held = Points()[drag_->index];
    if (event.Shift()) dragged_to_ = {held.x, held.y};
    dragged_to_ = dragged_to_ + DragWay(last_pixel_, event.position, event.Shift() ? kFineStep : 0);
    const YPointF wanted = event.Shift() ? dragged_to_ : Snapped(dragged_to_);
    const auto move = [&](double Point::*coordinate, uint8_t fixed, double to) {
        if (held.Has(fixed)) return;
        const double distance = to - held.*coordinate;
        for (Point& point : Points()) {
            if (GoesAlong(point, fixed)) point.*coordinate += distance;
        }
        held.*coordinate = to;
    };
    const YGraphRanges room = RoomToDrag();
    move(&Point::x, Point::kFixedX, held.x + room.x.Clamp(wanted.x - held.x));
    move(&Point::y, Point::kFixedY, held.y + room.y.Clamp(wanted.y - held.y));
    envelope_->Normalize({&drag_->index, 1});
}

// A handle off the curve follows the pointer. One on the curve can't, and counts the pixels of its way.
void YEnvelopeGraph::DragCurvature(YPoint pixel) {
    Point &from = Points()[drag_->index], &to = Points()[drag_->index + 1];
    const YEnvelope::SegmentInfo& info = YEnvelope::GetInfo(from.type);
    if (info.handle_on_curve) {
        const int down = pixel.y - last_pixel_.y;
        from.c = kCurvatures.Clamp(from.c + (from.y < to.y ? down : -down) * kCurvatureStep);
        return;
    }
    const auto follow = [](double& curvature, std::optional<double> share) {
        if (share) curvature = kCurvatures.Clamp(kCurvatures.At(*share));
    };
    const YPointF value = Mapping().ToValue(pixel);
    if (info.has_cx) follow(from.cx, Progress(from.x, to.x, value.x));
    follow(from.c, Progress(from.y, to.y, value.y));
}

// Up and down as far as the pointer, and back from beyond the graph as it went.
void YEnvelopeGraph::DragSegment(const YSystemEvent& event) {
    dragged_to_ = dragged_to_ + DragWay(last_pixel_, event.position, event.Ctrl() ? kFineStep : 0);
    const double rise = (event.Ctrl() ? dragged_to_ : Snapped(dragged_to_)).y - before_[drag_->index].y;
    for (const int i : {drag_->index, drag_->index + 1}) {
        Point& end = Points()[i];
        if (!end.Has(Point::kFixedY | Point::kLocked)) end.y = ranges.y.Clamp(before_[i].y + rise);
    }
}

void YEnvelopeGraph::DragSmoothing(YPoint pixel) {
    Point& point = Points()[drag_->index];
    const bool left_side = drag_->part == Part::LeftSmoothing;
    double left, right;
    envelope_->GetSmoothingLimits(drag_->index, left, right);
    const auto share = Progress(point.x, left_side ? left : right, Mapping().X().ToValue(pixel.x));
    if (!share) return;
    if (left_side || point.Has(Point::kLockSides)) point.SmoothX1 = kSmoothings.Clamp(*share);
    if (!left_side || point.Has(Point::kLockSides)) point.SmoothX2 = kSmoothings.Clamp(*share);
}
