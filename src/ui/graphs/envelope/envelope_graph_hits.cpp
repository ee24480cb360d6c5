// What lies under the pointer.

#include <algorithm>
#include <cmath>

#include "ui/graphs/envelope/envelope_graph.h"
#include "ui/graphs/graph_editor.h"
#include "ui/gui/style.h"

namespace {

constexpr int kPointReach = 5, kHandleReach = 4, kCurveReach = 2, kShortestRod = 8;  // pixels

// Below 100 % a hand is no steadier.
int Zoomed(const YGraphEditor* editor, int reach) {
    return editor ? std::max(editor->GetStyle().ScaleX(reach), reach) : reach;
}

}  // namespace

// One that lies on the curve needs the computer built.
YPointF YEnvelopeGraph::GetCurvatureHandlePosition(int segment) {
    constexpr double kUpright = 1e-5;
    const Point &from = Points()[segment], &to = Points()[segment + 1];
    if (!YEnvelope::GetInfo(from.type).handle_on_curve) {
        return {std::lerp(from.x, to.x, (1 + from.cx) / 2), std::lerp(from.y, to.y, (1 + from.c) / 2)};
    }
    if (std::abs(from.x - to.x) < kUpright) return {from.x, (from.y + to.y) / 2};
    const double middle = (from.x + to.x) / 2;
    return {middle, computer_.GetValue(middle)};
}

int YEnvelopeGraph::HitTestPoint(YPoint pixel) const {
    for (int i = 0; i < Count(); ++i) {
        const Point& point = Points()[i];
        const YRect handle = YRect::Around(PixelOf(point), Zoomed(Editor(), kPointReach));
        if (IsInPlot({point.x, point.y}) && handle.Contains(pixel)) return i;
    }
    return -1;
}

int YEnvelopeGraph::HitTestCurvatureHandle(YPoint pixel) {
    computer_.Build(*envelope_);
    for (int i = 0; i + 1 < Count(); ++i) {
        if (!HasCurvatureHandle(Points()[i])) continue;
        const YPointF place = GetCurvatureHandlePosition(i);
        const YRect handle = YRect::Around(Mapping().ToPixelTruncated(place), Zoomed(Editor(), kHandleReach));
        if (IsInPlot(place) && handle.Contains(pixel)) return i;
    }
    return -1;
}

int YEnvelopeGraph::HitTestSmoothingHandle(YPoint pixel) const {
    if (Count() < 2) return -1;
    for (int i = 0; i < Count(); ++i) {
        const Point& point = Points()[i];
        double left, right;
        envelope_->GetSmoothingHandles(i, left, right);
        const YRect rod =
            RodRect(PixelOf(point), Mapping().X().ToPixelTruncated(left), Mapping().X().ToPixelTruncated(right));
        if (IsInPlot({point.x, point.y}) && rod.Contains(pixel)) return i;
    }
    return -1;
}

YRect YEnvelopeGraph::RodRect(YPoint center, int left, int right) const {
    const int length = Zoomed(Editor(), kShortestRod), reach = Zoomed(Editor(), kPointReach);
    return {std::min(left, center.x - length), center.y - reach, std::max(right, center.x + length), center.y + reach};
}

int YEnvelopeGraph::HitTestCurve(YPoint pixel) {
    const double x = Mapping().X().ToValue(pixel.x);
    const int next = CountPointsUpTo(x);
    if (next == 0 || next == Count()) return -1;
    computer_.Build(*envelope_);
    const YPointF on_curve{x, computer_.GetValue(x)};
    const int distance = std::abs(Mapping().Y().ToPixelTruncated(on_curve.y) - pixel.y);
    return distance <= Zoomed(Editor(), kCurveReach) && IsInPlot(on_curve) ? next - 1 : -1;
}

int YEnvelopeGraph::CountPointsUpTo(double x) const {
    return static_cast<int>(std::ranges::upper_bound(Points(), x, {}, &Point::x) - Points().begin());
}

bool YEnvelopeGraph::IsInMultipleSelection(int index) const {
    return Points()[index].Has(Point::kSelected) && envelope_->CountSelectedPoints() > 1;
}

YEnvelopeGraph::Grip YEnvelopeGraph::FindGrip(YPoint pixel) {
    const auto is_unlocked = [this](int i) { return i >= 0 && !Points()[i].Has(Point::kLocked); };
    if (const int i = HitTestPoint(pixel);
        is_unlocked(i) && !(Points()[i].Has(Point::kFixedX) && Points()[i].Has(Point::kFixedY))) {
        return {IsInMultipleSelection(i) ? Part::Selection : Part::Point, i};
    }
    if (const int i = HitTestCurvatureHandle(pixel); is_unlocked(i)) return {Part::Curvature, i};
    if (const int i = HitTestSmoothingHandle(pixel); is_unlocked(i)) {
        return {pixel.x < PixelOf(Points()[i]).x ? Part::LeftSmoothing : Part::RightSmoothing, i};
    }
    if (const int i = HitTestCurve(pixel); is_unlocked(i) && is_unlocked(i + 1)) return {Part::Segment, i};
    return {};
}

YEnvelopeGraph::Indices YEnvelopeGraph::FindMenuPoints(YPoint pixel) {
    if (envelope_->DrawingMode) return GetSelection();
    if (const int i = HitTestPoint(pixel); i >= 0) return IsInMultipleSelection(i) ? GetSelection() : Indices{i};
    if (const int i = HitTestCurvatureHandle(pixel); i >= 0) return {i};
    if (const int i = HitTestSmoothingHandle(pixel); i >= 0) return {i};
    if (const int i = HitTestCurve(pixel); i >= 0) return {i, i + 1};
    return GetSelection();
}
