#pragma once

#include <functional>
#include <vector>

#include "base/core/weak.h"
#include "ui/graphics/geometry.h"

class YControl;

// A control whose PrepareForDocumentation changes something of its own.
class YPosingControl {
public:
    virtual std::function<void()> RememberPose() = 0;  // the answer puts it back as it is now

protected:
    ~YPosingControl() = default;
};

// While it lives, a control is ready for its photograph. In documentation mode that means unfolded and enabled, and
// with time for meters and graphs to fill; afterwards its panels and its size are as the user had them.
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
        std::function<void()> restore_own{};
    };

    void Remember(YControl& control);
    void Restore();

    std::vector<Former> former_;
    YSize window_size_;
};

void YRequireAlive(const YWeak<YControl>& control);  // throws "Window has been unexpectedly closed."
