// Hovering, the capture and the cursor. Both hover and capture are chains of children from the window down.

#include "ui/gui/style.h"
#include "ui/gui/window_data.h"
#include "ui/gui/windows.h"
#include "ui/windowing/window_system.h"

namespace {

YStdCursor ResizeCursor(YEdges edges) {
    const bool sideways = edges & (kYLeftEdge | kYRightEdge), upright = edges & (kYTopEdge | kYBottomEdge);
    if (sideways) return upright ? YStdCursor::Size : YStdCursor::ArrowLR;
    return upright ? YStdCursor::ArrowUD : YStdCursor::Arrow;
}

}  // namespace

// --- hovering ---

void YControl::TrackMouse(YPoint point) {
    if (capture_child_ || HasMouseCapture() || (IsWindow() && WindowData().drag_)) return;
    const YWeak alive(this);
    SetHoverChild(GetChildAt(point));
    if (alive && !mouse.inside && ContainsPoint(point)) OnMouseEnter();
}

void YControl::SetHoverChild(YControl* child) {
    YControl* former = std::exchange(hover_child_, child);
    if (former && former != child) former->OnMouseLeave();
}

void YControl::OnMouseEnter() {
    mouse.inside = true;
    if (parent_) {
        parent_->hover_child_ = this;
    } else if (HasOSWindow()) {
        WindowData().system_window->TrackMouseLeave();
    }
    SendMouseNotice(YSystemEvent::MouseEnter);
}

void YControl::OnMouseLeave() {
    const YWeak alive(this);
    SetHoverChild(nullptr);
    if (!alive) return;
    mouse.inside = false;
    capture_child_ = nullptr;
    if (parent_ && parent_->hover_child_ == this) parent_->hover_child_ = nullptr;
    SendMouseNotice(YSystemEvent::MouseLeave);
}

// These are about this control alone: the child under the pointer gets its own.
void YControl::SendMouseNotice(YSystemEvent::Kind kind) {
    const YWeak alive(this);
    const YSystemEvent event{.kind = kind, .position = GetMousePosition(), .key_flags = GetKeyState()};
    if (GetStyle().PreviewMessage(*this, event) || !alive) return;
    if (!PreviewMessage(nullptr, event) && alive) Deliver(event);
}

// --- the capture ---

void YControl::CaptureMouse() {
    capture_child_ = nullptr;
    for (YControl* child = this; child->parent_; child = child->parent_) {
        child->parent_->capture_child_ = child;
        child->parent_->ForgetPresses();  // the release will pass them by
    }
    WindowData().SetCapture(true);
    YWeak hovered(this);
    while (hovered && hovered->parent_) {
        hovered->parent_->SetHoverChild(hovered);
        if (hovered) hovered = hovered->parent_;
    }
}

void YControl::ReleaseMouse() { (parent_ ? parent_ : this)->ClearCaptureChain(); }

void YControl::ClearCaptureChain() {
    for (YControl* control = this; control; control = control->parent_) control->capture_child_ = nullptr;
    WindowData().SetCapture(false);
}

bool YControl::HasMouseCapture() const { return parent_ && parent_->capture_child_ == this && !capture_child_; }

bool YControl::WindowHasMouseCapture() const { return WindowData().captured_; }

void YControl::OnCaptureLost() {
    const YWeak alive(this);
    if (YControl* child = std::exchange(capture_child_, nullptr)) child->OnCaptureLost();
    if (alive) OnMouseLeave();
    if (alive) UpdateMouseCursor();  // a drag may have hidden it
}

// For a control that was hidden or disabled: what it was dragging ends.
void YControl::GiveUpMouse() {
    const bool has_capture = parent_ ? parent_->capture_child_ == this : WindowData().captured_;
    if (!has_capture) return;
    if (parent_) {
        ReleaseMouse();
    } else {
        WindowData().SetCapture(false);
        WindowData().DropDrag();
    }
    OnCaptureLost();
}

// --- the cursor ---

YStdCursor YControl::GetCursorAt(YPoint point, YCursor*& own) {
    if (!parent_) return ResizeCursor(GetResizeEdges(point));
    if (flags.link_cursor) return YStdCursor::Link;
    return flags.passive ? parent_->GetCursorAt(point + GetRect().TopLeft(), own) : YStdCursor::Arrow;
}

void YControl::ChooseCursor(YPoint point) {
    if (!HasOSWindow()) return;
    YCursor* own = nullptr;
    YStdCursor id = YStdCursor::Arrow;
    if (const auto override_cursor = YWindows::Get().GetOverrideCursor()) {
        id = *override_cursor;
    } else if (const auto& drag = WindowData().drag_) {
        id = ResizeCursor(drag->edges);
    } else if (WindowHasFocus()) {
        id = GetCursorAt(point, own);
    }
    WindowData().system_window->SetCursor(own ? *own : GetStyle().GetCursor(id, this, GetDrawState()));
}

// During a drag the cursor is that of the dragged control, wherever the pointer is.
void YControl::UpdateMouseCursor() {
    if (!IsOSWindowVisible()) return;
    const YPoint point = GetMousePosition();
    YControl* control = window_;
    while (control->capture_child_) control = control->capture_child_;
    if (!WindowData().captured_) control = &window_->GetDeepestChildAt(point);
    control->ChooseCursor(control->ToControl(point));
}

// --- where the pointer is ---

YKeyFlags YControl::GetKeyState() const { return HasOSWindow() ? YWindows::Get().WindowSystem().GetKeyState() : 0; }

YPoint YControl::GetMousePosition() const {
    return HasOSWindow() ? WindowData().system_window->GetCursorPosInWindow() : YPoint{};
}

YPoint YControl::SetMousePosition(YPoint point) {
    if (HasOSWindow() && !YWindows::TabletMode) {
        WindowData().system_window->SetCursorPosInWindow(point + window_origin_);
    }
    return GetMousePositionInControl();
}

YPoint YControl::GetScreenOrigin() const {
    return (HasOSWindow() ? WindowData().system_window->GetRect().TopLeft() : window_->position) + window_origin_;
}
