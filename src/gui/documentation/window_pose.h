#pragma once

#include <vector>

#include "core/weak.h"

class YControl;

// While it lives, a control is ready for its photograph. In documentation mode that means unfolded and enabled, and
// with time for meters and graphs to fill; afterwards its panels are as the user had them.
class YWindowPose {
public:
    explicit YWindowPose(YControl& control);  // ticks run in here; throws unless the control is still shown
    ~YWindowPose() { Restore(); }
    YWindowPose(const YWindowPose&) = delete;
    YWindowPose& operator=(const YWindowPose&) = delete;

private:
    struct Former {
        YWeak<YControl> control;
        bool collapsed, enabled, switched_on, auto_save_state;
    };

    void Remember(YControl& control);
    void Restore();

    std::vector<Former> former_;
};

void YRequireAlive(const YWeak<YControl>& control);  // throws "Window has been unexpectedly closed."
