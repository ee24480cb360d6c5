// Input goes to the editor's gestures with Alt, then to the graphs; what they leave moves the view.

#include <cmath>

#include "ui/controls/scrolling/scroll_bar.h"
#include "ui/controls/scrolling/zoomer.h"
#include "ui/graphs/graph_editor.h"

namespace {

constexpr int kShake = 3;  // pixels that a hand moves the mouse by while it clicks

}  // namespace

bool YGraphEditor::AskGraphs(const std::function<bool(YGraph&)>& ask) {
    return VisitGraphs(
        [&](YGraph& graph) { return graph.enabled && graph.visible && UpdateMapping(graph) && ask(graph); });
}

bool YGraphEditor::OnMessage(const YSystemEvent& in_window) {
    const YWeak alive(this);
    YSystemEvent event = in_window;
    event.position = ToControl(event.position);

    if (event.EndsGestures()) EndGestures();
    if (!alive) return true;
    const bool pointer_moved = event.kind == YSystemEvent::MouseMove || event.kind == YSystemEvent::MouseLeave;
    if (pointer_moved && show_value_readout) RequestPaint();
    if (show_zoomer_x && show_zoomer_y && fractions_.IsValid() && HandleGesture(event)) return true;
    if (event.kind == YSystemEvent::MouseWheel) return HandleWheel(event);

    if (AskGraphs([&](YGraph& graph) { return graph.OnMessage(*this, event); })) {
        if (alive && !event.IsKeyboard()) YControl::OnMessage(in_window);
        return true;
    }
    return HandleViewInput(event) || YControl::OnMessage(in_window);
}

void YGraphEditor::EndGestures() {
    if (std::exchange(gesture_, Gesture::None) != Gesture::None) RequestPaint();
    VisitGraphs([this](YGraph& graph) {
        graph.EndGestures(*this);
        return false;
    });
}

bool YGraphEditor::HandleGesture(const YSystemEvent& event) {
    const bool alt_in_plot = event.Alt() && plot_.Contains(event.position);
    switch (event.kind) {
        case YSystemEvent::LeftButtonDown:
            if (!alt_in_plot) return false;
            gesture_ = event.Ctrl() ? Gesture::Pan : Gesture::ZoomRectangle;
            drag_start_ = drag_end_ = ToFractions(event.position);
            RequestPaint();
            return true;
        case YSystemEvent::MouseMove:
            if (gesture_ == Gesture::None) return false;
            if (gesture_ == Gesture::Pan) PanTo(event.position);
            drag_end_ = ToFractions(plot_.Clamp(event.position));
            RequestPaint();
            return true;
        case YSystemEvent::LeftButtonUp:
            if (std::exchange(gesture_, Gesture::None) != Gesture::ZoomRectangle) return false;
            ApplyZoomRectangle();
            return true;
        case YSystemEvent::LeftDoubleClick:
        case YSystemEvent::RightDoubleClick:
            if (alt_in_plot) ZoomAt(event.position, event.kind == YSystemEvent::RightDoubleClick);
            return alt_in_plot;
        case YSystemEvent::RightButtonDown:
        case YSystemEvent::RightButtonUp: return alt_in_plot;  // parts of a double click
        default: return false;
    }
}

void YGraphEditor::ApplyZoomRectangle() {
    const YPointF size = drag_end_ - drag_start_;
    const YPoint way = fractions_.ToPixel(drag_end_) - fractions_.ToPixel(drag_start_);
    if (std::min(std::abs(way.x), std::abs(way.y)) > kShake) {
        zoomer_x_.SetRange(0, 1, std::min(drag_start_.x, drag_end_.x), std::abs(size.x));
        zoomer_y_.SetRange(0, 1, 1 - std::max(drag_start_.y, drag_end_.y), std::abs(size.y));
    }
    OnZoomChanged();
}

void YGraphEditor::PanTo(YPoint point) {
    const YPointF way = ToFractions(point) - drag_start_;
    zoomer_x_.SetPosition(zoomer_x_.GetPosition() - way.x);
    zoomer_y_.SetPosition(zoomer_y_.GetPosition() + way.y);
    OnZoomChanged();
    drag_start_ = ToFractions(point);  // it has slipped if the view met an end
}

void YGraphEditor::ZoomAt(YPoint point, bool in) {
    if (!fractions_.IsValid()) return;
    const YPointF fixed = ToFractions(point);
    const auto zoom = in ? &YZoomer::ZoomInAt : &YZoomer::ZoomOutAt;
    if (show_zoomer_x) (zoomer_x_.*zoom)(fixed.x);
    if (show_zoomer_y) (zoomer_y_.*zoom)(1 - fixed.y);
    OnZoomChanged();
}

// The wheel goes on with what its first notch has begun: zooming slides handles under the pointer, and those that the
// wheel turns may shrink or be moved by the host.
bool YGraphEditor::HandleWheel(YSystemEvent event) {
    if (!event.repeated) wheel_place_ = event.position;
    if (wheel_place_) {
        event.position = *wheel_place_;
        const bool taken = AskGraphs([&](YGraph& graph) { return graph.OnMessage(*this, event); });
        if (taken || event.repeated) return true;
        wheel_place_.reset();
    }
    ZoomAt(event.position, event.wheel_delta >= 0);
    return true;
}

bool YGraphEditor::HandleViewInput(const YSystemEvent& event) {
    const int32_t key = event.key_code;
    const bool is_arrow = key >= YKey::Left && key <= YKey::Down;
    if (is_arrow && event.kind == YSystemEvent::KeyDown) {
        YScrollBar& bar = *(key == YKey::Left || key == YKey::Right ? zoomer_x_ : zoomer_y_).GetScrollBar();
        if (key == YKey::Left || key == YKey::Up) {
            bar.StepBack();
        } else {
            bar.StepForward();
        }
    }
    return is_arrow && (event.kind == YSystemEvent::KeyDown || event.kind == YSystemEvent::KeyUp);
}

YStdCursor YGraphEditor::GetCursorAt(YPoint point, YCursor*& own) {
    if (gesture_ != Gesture::None) return gesture_ == Gesture::Pan ? YStdCursor::Move : YStdCursor::Cross;

    std::optional<YStdCursor> of_graph;
    const bool answered = AskGraphs([&](YGraph& graph) {
        of_graph = graph.GetCursorAt(*this, point);
        return of_graph.has_value();
    });
    if (answered) return of_graph.value_or(YStdCursor::Arrow);
    const YKeyFlags keys = WindowHasFocus() && (show_zoomer_x || show_zoomer_y) ? GetKeyState() : 0;
    if (keys & YKeyFlag::Alt) return keys & YKeyFlag::Ctrl ? YStdCursor::Move : YStdCursor::Cross;
    return YControl::GetCursorAt(point, own);
}
