#pragma once

#include "base/platform/linux/x11/connection.h"

namespace X11 {

// One window's side of XDND: it takes lists of files.
class DropTarget {
public:
    DropTarget(const Connection& x, xcb_window_t window);
    ~DropTarget() { StandInFor(XCB_NONE); }
    DropTarget(const DropTarget&) = delete;
    DropTarget& operator=(const DropTarget&) = delete;

    // Sources look no deeper than a top-level window. When the host's takes no drops itself, it is made to point to us.
    void StandInFor(xcb_window_t top_level);
    bool StandsInFor(xcb_window_t window) const { return window == top_level_ && window != XCB_NONE; }

    void OnMessage(const xcb_client_message_event_t& message, YPixelRect window_rect);

    struct Drop {
        YPixelPoint on_screen;
        std::vector<std::string> files;
    };
    Drop OnData(const xcb_selection_notify_event_t& event);  // the source is free to go afterwards

private:
    bool TakesDrops(xcb_window_t top_level) const;
    bool IsFragile(xcb_window_t source) const;
    void Finish(bool taken);

    const Connection& x_;
    const xcb_window_t window_;
    xcb_window_t top_level_ = XCB_NONE;
    xcb_window_t source_ = XCB_NONE;
    xcb_window_t addressed_ = XCB_NONE;  // whom the source believes it talks to
    bool offers_files_ = false;
    bool accepted_ = false;
    YPixelPoint on_screen_;
};

}  // namespace X11
