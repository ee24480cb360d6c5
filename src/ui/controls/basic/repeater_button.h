#pragma once

#include "base/core/threads/timer.h"
#include "ui/controls/basic/button.h"

// Clicks when it is pressed, and ever faster while it is held.
class YRepeaterButton : public YButton {
public:
    using YButton::YButton;

    int32_t first_interval = 200;  // ms
    int32_t least_interval = 40;

private:
    void OnHold(YPoint position) override;
    void OnRelease(YPoint, bool) override { timer_.Stop(); }
    void Repeat();

    int32_t interval_ = 0;
    YTimer timer_{[this] { Repeat(); }};
};
