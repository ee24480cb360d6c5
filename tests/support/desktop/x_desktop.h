#pragma once

#include <functional>
#include <string>

#include "base/platform/linux/x11/connection.h"

// A real desktop without a screen: one Xvfb with openbox for the whole test program, which DISPLAY names from the first
// use on. The user is xdotool. What depends on the server is waited for, never slept for.
class XDesktop {
public:
    static XDesktop& Get();
    // Another Xvfb, without a window manager. Returns its name for DISPLAY.
    static std::string StartServer(std::vector<const char*> options);

    const X11::Connection& Connection() const { return *x_; }

    static std::string Run(const std::string& command);  // what it prints; throws when it fails

    // Each returns when the window manager has let its presses through, so no key overtakes a click.
    static void User(const std::string& xdotool_commands);
    static std::string MoveTo(YPixelPoint point);  // such a command
    static void DoubleClick(int button = 1);       // in one write to the server: no busy machine makes two clicks of it

    // Until the window manager has seen all that has happened. A new connection gets the window numbers of the last one
    // that has ended, and a manager that lags behind would do to the new windows what was meant for the old.
    void Settle() const;

    std::vector<xcb_window_t> Children(xcb_window_t window) const;
    std::vector<xcb_window_t> Named(const std::string& title) const;  // of all windows, shown or not
    xcb_window_t Shown(const std::string& title) const;               // the top one of these; none when none is
    bool IsShown(xcb_window_t window) const;
    YPixelRect Rect(xcb_window_t window) const;  // on the screen
    YPixelPoint At(xcb_window_t window, int x, int y) const;
    uint32_t Pixel(YPixelPoint point) const;  // 0xRRGGBB
    xcb_window_t Focus() const;
    bool IsPointerGrabbed() const;
    static void Photograph(const std::string& png_path) { Run("import -window root '" + png_path + "'"); }

private:
    XDesktop();

    std::unique_ptr<X11::Connection> x_;
    xcb_window_t unmapped_ = XCB_NONE;  // what the manager is asked about
};
