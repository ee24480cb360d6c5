#pragma once

#include <map>

#include "base/platform/linux/x11/connection.h"

namespace X11 {

// The pictures of the pointer, each made once.
class Cursors {
public:
    explicit Cursors(const Connection& x) : x_(x) {}

    xcb_cursor_t Get(const YCursorImage& image);  // none when the server refuses: the parent's then shows
    static bool IsBlank(const YCursorImage& image);

    // Beyond a blank picture: XWayland moves only a pointer that is hidden in this way.
    void HidePointer(bool hidden);

private:
    xcb_cursor_t Make(const YCursorImage& image);
    xcb_cursor_t FromPixels(std::vector<uint32_t> pixels, int32_t width, int32_t height, YPixelPoint hot_spot);
    xcb_cursor_t FromFont(uint16_t glyph);

    const Connection& x_;
    std::map<uint64_t, xcb_cursor_t> made_;
    bool hidden_ = false;
    std::optional<bool> can_hide_;
};

}  // namespace X11
