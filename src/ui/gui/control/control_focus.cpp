// The keyboard focus.

#include <algorithm>

#include "ui/gui/window_data.h"

namespace {

void CollectInTabOrder(YControl& control, std::vector<YControl*>& ring) {
    ring.push_back(&control);
    for (YControl* child : control.Children()) CollectInTabOrder(*child, ring);
}

// The whole tree of the control's window, beginning with the control.
std::vector<YControl*> RingFrom(YControl& control) {
    std::vector<YControl*> ring;
    CollectInTabOrder(control.Window(), ring);
    std::rotate(ring.begin(), std::ranges::find(ring, &control), ring.end());
    return ring;
}

}  // namespace

YControl* YControl::GetFocusedControl() const { return WindowData().focused_; }

bool YControl::WindowHasFocus() const { return WindowData().has_focus; }

bool YControl::HasFocus() const { return GetFocusedControl() == this; }

bool YControl::ContainsFocus() const { return HasFocus() || FocusPathChild(); }

YControl* YControl::FocusPathChild() const {
    YControl* child = GetFocusedControl();
    while (child && child->parent_ != this) child = child->parent_;
    return child;
}

// Before its window is seen a control has no size, and may take the focus all the same.
bool YControl::CanTakeFocus() const {
    return flags.tab_stop && flags.takes_input && IsEnabled() && (IsVisible() || !IsOSWindowVisible());
}

void YControl::SetFocus() {
    const YWeak alive(this);
    if (IsWindow()) ActivateWindow();
    if (!alive || HasFocus() || !CanTakeFocus()) return;
    if (YControl* former = std::exchange(WindowData().focused_, alive)) {
        former->ProcessMessage({.kind = YSystemEvent::FocusLost});
    }
    if (alive && HasFocus()) ProcessMessage({.kind = YSystemEvent::FocusGained});
}

YControl* YControl::NextFocusable() {
    const std::vector<YControl*> ring = RingFrom(*this);
    const auto next = std::find_if(ring.begin() + 1, ring.end(), std::mem_fn(&YControl::CanTakeFocus));
    return next == ring.end() ? this : *next;
}

YControl* YControl::PreviousFocusable() {
    const std::vector<YControl*> ring = RingFrom(*this);
    const auto previous = std::find_if(ring.rbegin(), ring.rend(), std::mem_fn(&YControl::CanTakeFocus));
    return previous == ring.rend() ? this : *previous;
}

void YControl::FocusNext() { NextFocusable()->SetFocus(); }

void YControl::FocusPrevious() { PreviousFocusable()->SetFocus(); }

void YControl::SetInitialFocus() {
    for (YControl* control : RingFrom(*this)) {
        if (control->CanTakeFocus() && control->IsVisible()) return control->SetFocus();
    }
}

// For a control that was hidden or disabled. Where no other can take the focus, none has it.
void YControl::GiveUpFocus() {
    if (!ContainsFocus()) return;
    YControl* next = NextFocusable();
    if (next != this && !window_->flags.focus_by_user_only) return next->SetFocus();
    YControl* former = std::exchange(WindowData().focused_, nullptr);
    former->ProcessMessage({.kind = YSystemEvent::FocusLost});
}
