#pragma once

#include "base/core/object.h"
#include "ui/graphics/geometry.h"

class YControl;
class YDrawer;

// Decides how a dirty control reaches the screen. Every window owns one; the paint dispatch hands it the controls
// parents first. Rectangles are in the control's coordinates. GUI thread only.
class YRenderer : public YObject {
public:
    // Marks the rectangle dirty, in the control and wherever else its pixels are kept. False: it was already.
    virtual bool Invalidate(YControl& control, const YRect& rect) = 0;
    // Lets the control paint its background and content, and puts that into the drawer of its window.
    virtual void Paint(YControl& control, const YRect& clip, YDrawer& window_drawer) = 0;

    virtual void ControlLaidOut(YControl&) {}
    virtual void ControlHidden(YControl& control) { ReleaseControl(control); }
    virtual void ReleaseControl(YControl&) {}  // drops what is kept for the control
};

// For the software drawer. Every control keeps a bitmap of its own, painted over a copy of what lies behind it, so
// that it can be repainted alone.
class YRenderer_YBitmap final : public YRenderer {
public:
    bool Invalidate(YControl& control, const YRect& rect) override;
    void Paint(YControl& control, const YRect& clip, YDrawer& window_drawer) override;
    void ReleaseControl(YControl& control) override;
};

// For OpenGL. Controls paint straight into the window, so whatever lies behind a dirty one is repainted with it.
class YRenderer_ToWindow final : public YRenderer {
public:
    bool Invalidate(YControl& control, const YRect& rect) override;
    void Paint(YControl& control, const YRect& clip, YDrawer& window_drawer) override;
};
