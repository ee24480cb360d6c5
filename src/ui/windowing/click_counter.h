#pragma once

#include <cstdint>
#include <cstdlib>
#include <memory>
#include <optional>

#include "base/platform/display.h"

class YSystemWindow;

// Tells double clicks from single ones. A third press is a single one again, and so is one that follows a drag, which
// may have ended where it began.
class YClickCounter {
public:
    // `reach` is how far away a second press may be, in pixels.
    bool IsDoubleClick(const YDisplayEvent& press, const std::weak_ptr<YSystemWindow>& window, int32_t reach) {
        const bool second = IsSecondPress(press);
        first_.reset();
        if (!second) first_ = {window, press.button, press.time, press.on_screen, reach};
        return second;
    }
    void OnDrag(const YDisplayEvent& motion) {
        if (first_ && !first_->IsNear(motion)) first_.reset();
    }
    void DropSecondPress() {
        if (first_) first_->window.reset();  // the second is left over then
    }
    // The second press of a double click whose first one went to another window than the one that is now in front.
    bool IsLeftOver(const YDisplayEvent& press, const YSystemWindow& front) const {
        return IsSecondPress(press) && first_->window.lock().get() != &front;
    }

private:
    bool IsSecondPress(const YDisplayEvent& press) const {
        return first_ && first_->button == press.button && press.time - first_->time <= kLongestPause &&
               first_->IsNear(press);
    }

    static constexpr uint32_t kLongestPause = 400;  // ms

    struct Press {
        bool IsNear(const YDisplayEvent& event) const {
            return std::abs(event.on_screen.x - on_screen.x) <= reach &&
                   std::abs(event.on_screen.y - on_screen.y) <= reach;
        }

        std::weak_ptr<YSystemWindow> window;
        YKeyFlags button;
        uint32_t time;
        YPixelPoint on_screen;
        int32_t reach;
    };
    std::optional<Press> first_;
};
