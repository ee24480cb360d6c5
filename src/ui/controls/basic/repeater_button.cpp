#include "ui/controls/basic/repeater_button.h"

void YRepeaterButton::OnHold(YPoint position) {
    if (IsHeldTwice()) return;
    interval_ = first_interval;
    timer_.Start(interval_);
    Click(position);
}

void YRepeaterButton::Repeat() {
    if (!IsEnabled()) return timer_.Stop();  // switching a panel off sends no message
    interval_ = std::max(interval_ * 9 / 10, least_interval);
    timer_.Start(interval_);
    Click(GetMousePosition());
}
