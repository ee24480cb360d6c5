#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "base/platform/keys.h"

// The screen, its windows, the pointer and the keyboard, in pixels and plain events. One thread uses a display and all
// that belongs to it. Nothing here throws or ends the process: what the system refuses is left undone.

struct YPixelPoint {
    int32_t x = 0, y = 0;

    bool operator==(const YPixelPoint&) const = default;
};

struct YPixelRect {
    int32_t x = 0, y = 0, width = 0, height = 0;

    bool Contains(YPixelPoint p) const { return p.x >= x && p.y >= y && p.x - x < width && p.y - y < height; }
    int64_t DistanceTo(YPixelPoint p) const {  // along the two axes
        const auto outside = [](int64_t at, int64_t size) { return std::max({int64_t{0}, -at, at - size + 1}); };
        return outside(int64_t{p.x} - x, width) + outside(int64_t{p.y} - y, height);
    }
    bool operator==(const YPixelRect&) const = default;
};

// Pixels 0xAARRGGBB that somebody else owns, top row first.
struct YPixelView {
    const uint32_t* pixels = nullptr;
    int32_t width = 0, height = 0;
    int32_t stride = 0;  // pixels from one row to the next
};

struct YCursorImage {
    uint64_t id = 0;     // equal ids are equal images
    YPixelView picture;  // without pixels, the desktop's own cursor of the `standard` kind stands in
    int32_t standard = 0;
    YPixelPoint hot_spot;
    uint8_t threshold = 0;  // a pixel is opaque from this alpha on, else it isn't there
};

class YNativeWindow;

struct YDisplayEvent {
    enum class Kind {
        ButtonDown,    // position, key_flags, button, time
        ButtonUp,      // position, key_flags, button
        Motion,        // position, key_flags
        Wheel,         // position, key_flags, wheel_delta
        PointerLeft,   //
        KeyDown,       // position, key_flags, key_code (0: the key has none), text
        KeyUp,         // position, key_flags, key_code
        FocusIn,       // given from outside; never the answer to TakeFocus
        FocusOut,      // taken from outside
        Exposed,       // rect must be presented again
        Configured,    // moved or sized from outside, an embedded window by its host: ask Rect
        CloseRequest,  //
        FilesDropped,  // position, files
        HostChanged,   // the host's top-level window around an embedded one has moved or was hidden
        HostResized,   // rect: the size that follows from its parent's, which once fitted around it
        Destroyed,     // from outside, with the host's window
    };

    Kind kind = Kind::Motion;
    YNativeWindow* window = nullptr;
    YPixelPoint position{};  // in the window
    YPixelPoint on_screen{};
    YKeyFlags key_flags = 0;  // as they are after the event
    YKeyFlags button = 0;
    uint32_t time = 0;  // ms; wraps around
    int32_t wheel_delta = 0;
    int32_t key_code = 0;
    std::u32string text{};
    uint32_t scan_code = 0, scan_state = 0;  // the key in the system's own terms
    bool forwarded = false;                  // the host has passed the key on to us
    YPixelRect rect{};
    std::vector<std::string> files{};  // absolute paths, in the system's bytes
};

// What the desktop has to know of a window before it is shown.
struct YWindowRole {
    bool menu = false;                     // unmanaged and above everything
    bool application = false;              // has an entry in the task bar when nothing owns it
    const YNativeWindow* owner = nullptr;  // stays above that
    int32_t min_width = 1, min_height = 1, max_width = 16384, max_height = 16384;
};

// What an OpenGL context needs to draw into a window.
struct YNativeSurface {
    void* connection = nullptr;  // xcb_connection_t; null: there is no such thing on this display
    int32_t screen = 0;
    uint32_t window = 0;
    uint32_t visual = 0;
};

// A window without a frame, hidden at first. It must go before its display.
class YNativeWindow {
public:
    virtual ~YNativeWindow() = default;

    virtual uintptr_t Handle() const = 0;
    virtual YNativeSurface Surface() const { return {}; }

    virtual void Embed(uintptr_t parent) = 0;  // into a window of the host's; 0: out of it
    virtual void SetTitle(const std::string& utf8) = 0;
    virtual void SetRole(const YWindowRole& role) = 0;  // `menu` counts only while the window is hidden
    virtual void SetShape(std::span<const YPixelRect> parts) = 0;
    virtual void SetCursor(const YCursorImage& image) = 0;

    virtual YPixelRect Rect() const = 0;        // on the screen; what was last asked for, until the system answers
    virtual void SetRect(YPixelRect rect) = 0;  // an embedded window takes only the size

    virtual void Show() = 0;  // also brings a minimized window back
    virtual void Hide() = 0;
    virtual void Minimize() = 0;
    virtual bool IsMinimized() const = 0;
    virtual bool IsClosedByHost() const = 0;  // some hosts close an editor by hiding it

    virtual void TakeFocus() = 0;  // and comes to the front
    // While a window has the grab, presses outside all our windows come to it too.
    virtual void GrabPointer() = 0;
    // From where the pointer is now, which may be further than the last motion that was reported. Answers the way that it
    // went: some desktops refuse. No motion from before is reported afterwards.
    virtual YPixelPoint MovePointer(YPixelPoint way) = 0;

    virtual void Present(YPixelView picture, YPixelRect part) = 0;  // copies that part to the same place
    virtual void PassKeyToHost(const YDisplayEvent& key) = 0;
};

class YDisplay {
public:
    struct Pointer {
        YPixelPoint on_screen;
        YKeyFlags key_flags = 0;
    };

    static std::unique_ptr<YDisplay> Connect();  // the system's; null when there is none
    virtual ~YDisplay() = default;

    virtual std::unique_ptr<YNativeWindow> CreateWindow(YPixelRect rect) = 0;  // null when refused

    // Never waits. When it has no event, all requests are on their way, and the descriptor tells of the next one.
    virtual std::optional<YDisplayEvent> NextEvent() = 0;
    virtual int Descriptor() const = 0;  // -1: none
    virtual bool IsBroken() const = 0;   // for good
    // Over a slow line. What is painted meanwhile would only wait behind it.
    virtual bool IsSendingPicture() const { return false; }

    // Of the monitor nearest to the point, else of the primary one: the part that panels leave free.
    virtual YPixelRect WorkArea(std::optional<YPixelPoint> near) = 0;
    virtual Pointer QueryPointer() = 0;
    virtual void ReleasePointer() = 0;              // ends a grab, once no button is held
    virtual std::string TitleUnderPointer() = 0;    // of the top-level window there, whoever's it is
    virtual void InvertFrame(YPixelRect rect) = 0;  // an outline of one pixel, over all windows
};
