#pragma once

#include <cstdint>
#include <cstdlib>
#include <memory>
#include <optional>

#include "base/platform/display.h"

class YSystemWindow;

// Tells double clicks from single ones. A third press is a single one again.
class YClickCounter {
public:
    // `reach` is how far away a second press may be, in pixels.
    bool IsDoubleClick(const YDisplayEvent& press, const std::weak_ptr<YSystemWindow>& window, int32_t reach) {
        const bool second = IsSecondPress(press);
        first_.reset();
        if (!second) first_ = {window, press.button, press.time, press.on_screen, reach};
        return second;
    }
    // The second press of a double click whose first one went to another window than the one that is now in front.
    bool IsLeftOver(const YDisplayEvent& press, const YSystemWindow& front) const {
        return IsSecondPress(press) && first_->window.lock().get() != &front;
    }

private:
    bool IsSecondPress(const YDisplayEvent& press) const {
        return first_ && first_->button == press.button && press.time - first_->time <= kLongestPause &&
               std::abs(press.on_screen.x - first_->on_screen.x) <= first_->reach &&
               std::abs(press.on_screen.y - first_->on_screen.y) <= first_->reach;
    }

    static constexpr uint32_t kLongestPause = 400;  // ms

    struct Press {
        std::weak_ptr<YSystemWindow> window;
        YKeyFlags button;
        uint32_t time;
        YPixelPoint on_screen;
        int32_t reach;
    };
    std::optional<Press> first_;
};
