#pragma once

#include "base/platform/linux/x11/connection.h"

namespace X11 {

// Copies pixels into windows: through memory that is shared with the server, else through the connection.
class Presenter {
public:
    explicit Presenter(const Connection& x);
    ~Presenter() { Unshare(); }
    Presenter(const Presenter&) = delete;
    Presenter& operator=(const Presenter&) = delete;

    void Present(xcb_window_t window, YPixelView picture, YPixelRect part);
    void Unshare();  // gives the memory back until it is needed again

    bool IsSending() const { return arrival_.sequence != 0; }  // through the connection
    void NoticeArrival();

private:
    bool Share(size_t pixels);
    void PutShared(xcb_window_t window, YPixelView picture, YPixelRect part);
    void PutInStrips(xcb_window_t window, YPixelView picture, YPixelRect part);

    const Connection& x_;
    xcb_gcontext_t context_ = XCB_NONE;
    bool can_share_;
    uint32_t segment_ = XCB_NONE;
    uint32_t* shared_ = nullptr;
    size_t capacity_ = 0;  // pixels
    size_t used_ = 0;      // the server may still be reading these
    // Answered when the server has what went through the connection.
    xcb_get_input_focus_cookie_t arrival_{};
};

}  // namespace X11
