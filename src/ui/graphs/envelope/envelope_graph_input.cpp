// Which gesture a message is.

#include <algorithm>

#include "ui/graphs/envelope/envelope_graph.h"
#include "ui/graphs/envelope/envelope_menu.h"
#include "ui/graphs/graph_editor.h"

bool YEnvelopeGraph::OnMessage(YGraphEditor& editor, const YSystemEvent& event) {
    if (!IsDragValid()) drag_.reset();
    if (event.IsButtonDown()) before_ = Points();
    const YPoint pixel = event.position;
    const bool inside = editor.GetRectangle().Contains(pixel);
    switch (event.kind) {
        case YSystemEvent::LeftButtonDown:
            FinishGesture();
            NotifyChange(false);
            if (!inside) return false;
            OnLeftPress(event);
            break;
        case YSystemEvent::LeftDoubleClick:
            if (!inside || Draws(event)) return false;  // then it comes again as a press
            if (!before_.empty()) Points() = before_;   // its first press may have moved something
            before_ = Points();
            OnDoubleClick(pixel);
            break;
        case YSystemEvent::MiddleButtonDown:
            drag_ = {Part::Pen};
            DrawAt(pixel, pixel.x);
            break;
        case YSystemEvent::RightButtonDown:
            if (!event.Ctrl()) return false;
            drag_ = {Part::Eraser};
            EraseAt(pixel.x, pixel.x);
            break;
        case YSystemEvent::MouseMove:
            if (drag_) ContinueDrag(event);
            break;
        case YSystemEvent::LeftButtonUp: return OnLeftRelease();
        case YSystemEvent::MiddleButtonUp: return FinishGesture();
        case YSystemEvent::RightButtonUp:
            if ((drag_ && drag_->part == Part::Eraser) || event.Shift() || event.Ctrl()) return FinishGesture();
            ShowMenu(editor, pixel);
            return true;
        case YSystemEvent::MouseWheel: return OnWheel(event);
        case YSystemEvent::KeyDown: return OnKeyDown(event);
        default: return false;
    }
    last_pixel_ = pixel;
    return true;
}

void YEnvelopeGraph::EndGestures(YGraphEditor&) {
    FinishGesture();
    before_.clear();
}

// The point that it holds may have been dropped.
bool YEnvelopeGraph::IsDragValid() const {
    if (!drag_ || drag_->part < Part::Point) return drag_.has_value();
    const bool needs_next = drag_->part == Part::Curvature || drag_->part == Part::Segment;
    return drag_->index >= 0 && drag_->index + needs_next < Count();
}

void YEnvelopeGraph::OnLeftPress(const YSystemEvent& event) {
    if (Draws(event)) {
        drag_ = {Part::Pen};
        return DrawAt(event.position, event.position.x);
    }
    drag_ = FindGrip(event.position);
    if (drag_->part != Part::Nothing) {
        dragged_to_ = {Points()[drag_->index].x, Points()[drag_->index].y};
        return;
    }
    band_start_ = band_end_ = Mapping().ToValue(event.position);
    if (!event.Shift()) SelectAll(false);
}

bool YEnvelopeGraph::OnLeftRelease() {
    if (drag_ && drag_->part == Part::Nothing) {
        for (Point& point : Points()) {
            if (IsInRubberBand(point)) point.Set(Point::kSelected, true);
        }
        NotifyChange(modified_);  // the selection is part of the envelope, and its owner's copy must not undo it
    }
    return FinishGesture();
}

bool YEnvelopeGraph::IsInRubberBand(const Point& point) const {
    const auto between = [](double a, double b, double value) {
        return std::min(a, b) <= value && value <= std::max(a, b);
    };
    return drag_ && drag_->part == Part::Nothing && between(band_start_.x, band_end_.x, point.x) &&
           between(band_start_.y, band_end_.y, point.y);
}

void YEnvelopeGraph::SelectAll(bool selected) {
    for (Point& point : Points()) point.Set(Point::kSelected, selected);
    RequestPaint();
}

void YEnvelopeGraph::OnDoubleClick(YPoint pixel) {
    drag_.reset();
    if (RemovePointAt(pixel)) return;
    const auto unlocked = [this](int i) { return i >= 0 && !Points()[i].Has(Point::kLocked) ? &Points()[i] : nullptr; };
    if (Point* curved = unlocked(HitTestCurvatureHandle(pixel))) {
        curved->cx = curved->c = 0;
        PostChange();
    } else if (Point* smoothed = unlocked(HitTestSmoothingHandle(pixel))) {
        smoothed->SmoothX1 = smoothed->SmoothX2 = 0;
        PostChange();
    } else {
        SelectAll(false);
        dragged_to_ = Mapping().ToValue(pixel);
        if (const int index = InsertPoint(pixel); index >= 0) drag_ = {Part::Point, index};
    }
}

bool YEnvelopeGraph::OnWheel(const YSystemEvent& event) {
    const int index = envelope_->DrawingMode ? -1 : HitTestSmoothingHandle(event.position);
    if (index < 0) return false;
    const auto turned = [&](double smoothing) {
        return std::clamp(smoothing + 0.05 * event.GetWheelSteps(), 0.0, 1.0);
    };
    for (const int i : Points()[index].Has(Point::kSelected) ? GetSelection() : Indices{index}) {
        Point& point = Points()[i];
        point.SmoothX1 = turned(point.SmoothX1);
        point.SmoothX2 = point.Has(Point::kLockSides) ? point.SmoothX1 : turned(point.SmoothX2);
    }
    PostChange();
    return true;
}

// A press that isn't taken goes to the host, where Delete and Ctrl+A have a meaning of their own.
bool YEnvelopeGraph::OnKeyDown(const YSystemEvent& event) {
    if (event.key_code == 'A' && event.Ctrl()) {
        SelectAll(true);
    } else if (event.key_code == YKey::Delete && envelope_->CountSelectedPoints() > 0) {
        drag_.reset();
        envelope_->DeleteSelectedPoints();
        PostChange();
    } else if (event.key_code == YKey::Escape && drag_) {
        drag_.reset();
        Points() = before_;
        PostChange();
    } else {
        return false;
    }
    return true;
}

void YEnvelopeGraph::ShowMenu(YGraphEditor& editor, YPoint pixel) {
    EndGestures(editor);
    const bool on_point = !envelope_->DrawingMode && HitTestPoint(pixel) >= 0;
    YEnvelopeGraphMenu(editor, *this, pixel, FindMenuPoints(pixel), !on_point).ExecuteMenu();
}

std::optional<YStdCursor> YEnvelopeGraph::GetCursorAt(YGraphEditor& editor, YPoint pixel) {
    const YKeyFlags keys = drag_ ? 0 : editor.GetKeyState();
    if (keys & YKeyFlag::Alt) return std::nullopt;
    if (!drag_ && envelope_->DrawingMode) return YStdCursor::Pen;
    switch ((drag_ ? *drag_ : FindGrip(pixel)).part) {
        case Part::Point:
        case Part::Selection: return YStdCursor::Move;
        case Part::Curvature: return YStdCursor::Link;
        case Part::Segment: return YStdCursor::ArrowUD;
        case Part::LeftSmoothing:
        case Part::RightSmoothing: return YStdCursor::ArrowLR;
        case Part::Pen:
        case Part::Eraser: return YStdCursor::Pen;
        default: return keys & YKeyFlag::Ctrl ? YStdCursor::Pen : YStdCursor::Arrow;
    }
}
