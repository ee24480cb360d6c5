#include "ui/gui/endless_drag.h"

#include <cmath>

namespace {

double Length(YPoint way) { return std::hypot(way.x, way.y); }

YPoint OppositeCorner(YPoint place, YSize size) {
    const auto across = [](int from, int length) { return from < length / 2 ? length * 7 / 8 : length / 8; };
    return {across(place.x, size.width), across(place.y, size.height)};
}

}  // namespace

YEndlessDrag::YEndlessDrag(YControl& control) : window_(&control.Window()), start_(control.GetMousePosition()) {}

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
    const YSize size = window_->GetShownSize();
    if (may_jump_ && !YRect::Of(size).Contains(ahead)) {
        last_ = window_->SetMousePosition(OppositeCorner(place, size));
        jump_ = last_ - place;
    }
    return way;
}
