#pragma once

#include "base/core/list.h"
#include "ui/windowing/system_event.h"

class YSystemWindow;

enum class YGpuUse { Never, IfReal, EvenEmulated };

// What a window is like at the moment.
struct YWindowTraits {
    YSize shown_size{};            // of its picture: the collapsed size where it shows collapsed
    YSize min_size{}, max_size{};  // for the desktop's own ways of sizing; a maximum of 0 is none
    YSystemWindow* owner = nullptr;
    bool menu = false;
    bool closes_on_deactivate = false;  // a dialog that the loss of the focus would cancel
    int32_t double_click_reach = 4;     // pixels between the two presses
    YGpuUse gpu = YGpuUse::Never;       // counts when it is first painted on the screen
};

// All that the window system knows of the control that a window shows. It calls on the GUI thread, catches what is
// thrown, and allows every handler to destroy the window.
class YWindowClient {
public:
    virtual YControl* WindowControl() = 0;  // only handed on, in the Focus event of another window
    virtual YWindowTraits WindowTraits() = 0;

    // Gets buttons, moves and the wheel of the mouse, the keyboard's events and Focus. Not 0 when handled: an unhandled
    // double click comes again as a press, an unhandled key goes to the host.
    virtual int32_t HandleEvent(const YSystemEvent& event) = 0;
    virtual void HandleMouseLeft() = 0;    // once after each TrackMouseLeave
    virtual void HandleCaptureLost() = 0;  // not called after SetCapture(false)
    virtual void HandleDroppedFiles(const YStringList& paths, YPoint position) = 0;

    virtual void HandlePaint(bool everything) = 0;  // draws what is dirty, or everything, with the window's GetDrawer
    virtual void HandleNoGpu() {}                   // the graphics card was wished for, but can't draw the window
    virtual void HandlePlaced(const YRect& on_screen) = 0;  // moved or sized from outside, by Maximize or by Restore
    virtual void HandleCloseRequest() = 0;                  // of the desktop

    // Its modal run has ended below another one, and returns only when that has: the window should hide now.
    virtual void HandleEarlyModalEnd() = 0;

protected:
    ~YWindowClient() = default;
};
