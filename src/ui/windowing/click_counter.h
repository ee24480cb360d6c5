#pragma once

#include <cstdint>
#include <cstdlib>
#include <optional>

#include "base/platform/display.h"

// Tells double clicks from single ones. A third press is a single one again.
class YClickCounter {
public:
    bool IsDoubleClick(const YDisplayEvent& press) {
        const bool second = WouldBeDoubleClick(press);
        first_.reset();
        if (!second) first_ = {press.window, press.button, press.time, press.on_screen};
        return second;
    }
    bool WouldBeDoubleClick(const YDisplayEvent& press) const {
        return first_ && first_->window == press.window && first_->button == press.button &&
               press.time - first_->time <= kLongestPause &&
               std::abs(press.on_screen.x - first_->on_screen.x) <= kFarthest &&
               std::abs(press.on_screen.y - first_->on_screen.y) <= kFarthest;
    }

private:
    static constexpr uint32_t kLongestPause = 400;  // ms
    static constexpr int32_t kFarthest = 4;         // pixels

    struct Press {
        const YNativeWindow* window;
        YKeyFlags button;
        uint32_t time;
        YPixelPoint on_screen;
    };
    std::optional<Press> first_;
};
