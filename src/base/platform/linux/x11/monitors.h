#pragma once

#include "base/platform/linux/x11/connection.h"

namespace X11 {

// Where windows may stand: each monitor without the desktop's panels. Asked once, and again after a change.
class Monitors {
public:
    explicit Monitors(const Connection& x);

    YPixelRect WorkArea(std::optional<YPixelPoint> near);
    void Notice(const xcb_generic_event_t& event);

private:
    struct Monitor {
        YPixelRect whole, free;
    };

    std::vector<YPixelRect> AskMonitors() const;
    std::optional<YPixelRect> AskDesktopArea() const;

    const Connection& x_;
    std::vector<Monitor> monitors_;  // the primary one first; empty: not known
};

}  // namespace X11
