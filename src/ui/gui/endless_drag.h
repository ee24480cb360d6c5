#pragma once

#include "ui/gui/control/control.h"

// The way of the hidden pointer during a drag. Before it leaves the window it goes on from the opposite corner, so that
// it never meets the screen's edge, and after the drag it is back where that began. Pens, fingers and remote desktops
// report places on the screen: their pointer comes straight back from that corner, and is then left alone.
class YEndlessDrag {
public:
    explicit YEndlessDrag(YControl& control);  // from where the pointer is
    ~YEndlessDrag();
    YEndlessDrag(const YEndlessDrag&) = delete;
    YEndlessDrag& operator=(const YEndlessDrag&) = delete;

    YPoint Follow();  // how far the pointer has gone since the last call

private:
    const YWeak<YControl> window_;
    const YPoint start_;
    const YRect area_;  // the part of the window that is on the screen
    YPoint last_ = start_;
    YPoint jump_;  // by which the pointer was moved since then
    bool may_jump_ = true;
};
