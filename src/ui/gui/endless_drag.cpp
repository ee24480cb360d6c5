#include "ui/gui/endless_drag.h"

#include <cmath>

#include "ui/gui/windows.h"
#include "ui/windowing/window_system.h"

namespace {

double Length(YPoint way) { return std::hypot(way.x, way.y); }

YPoint OppositeCorner(YPoint place, const YRect& area) {
    const YPoint centre = area.Center();
    const YRect corners = area.Deflated(area.Width() / 8, area.Height() / 8);
    return {place.x < centre.x ? corners.right : corners.left, place.y < centre.y ? corners.bottom : corners.top};
}

// Where the window hangs over the screen's edge, the pointer stops there.
YRect PartOnScreen(const YControl& window, YPoint pointer) {
    const YPoint origin = window.GetScreenOrigin();
    const YRect screen = YWindows::Get().WindowSystem().GetWorkArea(origin + pointer);
    return YRect::Of(window.GetShownSize()).Intersected(screen.Moved(-origin));
}

}  // namespace

YEndlessDrag::YEndlessDrag(YControl& control)
    : window_(&control.Window()), start_(control.GetMousePosition()), area_(PartOnScreen(control.Window(), start_)) {}

YEndlessDrag::~YEndlessDrag() {
    if (window_ && window_->GetMousePosition() != start_) window_->SetMousePosition(start_);
}

YPoint YEndlessDrag::Follow() {
    const YPoint place = window_->GetMousePosition();
    YPoint way = place - std::exchange(last_, place);
    if (way == YPoint{}) return way;  // the display reports the jump itself, too
    const bool came_straight_back = Length(way + jump_) < Length(way);
    if (came_straight_back) {
        way += jump_;
        may_jump_ = false;
    }
    jump_ = {};
    // Well before the edge: XWayland moves no pointer that has left the window, and a hand speeds up.
    constexpr int kStepsAhead = 8;
    const YPoint ahead = place + YPoint{way.x * kStepsAhead, way.y * kStepsAhead};
    if (may_jump_ && !area_.Contains(ahead)) {
        last_ = window_->SetMousePosition(OppositeCorner(ahead, area_));
        jump_ = last_ - place;
    }
    return way;
}
