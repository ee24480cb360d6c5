#pragma once

#include "ui/graphics/geometry.h"

class YBitmap;
class YDrawer;
class YNativeWindow;

// What a window is painted into, and how that gets to the screen.
class YWindowSurface {
public:
    virtual ~YWindowSurface() = default;

    virtual bool Resize(YSize size) = 0;                  // true: the picture is lost
    virtual bool KeepsPicture() const { return true; }    // from one frame to the next
    virtual bool IsAccelerated() const { return false; }  // the graphics card draws
    virtual YDrawer& Drawer() = 0;

    // Drawing, copying and presenting happen in this order, within a frame.
    virtual bool BeginFrame() { return true; }  // false: the frame can't begin, and mustn't be ended
    virtual void CopyTo(YBitmap& picture) = 0;  // opaque
    virtual void Present(YNativeWindow& window, const YRect& part) = 0;
    virtual void EndFrame() {}
};
