#pragma once

#include "graphics/geometry.h"

class YBitmap;
class YDrawer;
class YNativeWindow;

// What a window is painted into, and how that gets to the screen. It keeps the picture between two paints.
class YWindowSurface {
public:
    virtual ~YWindowSurface() = default;

    virtual bool Resize(YSize size) = 0;  // true: the picture is lost
    virtual YDrawer& Drawer() = 0;
    virtual void Present(YNativeWindow& window, const YRect& part) = 0;
    virtual void CopyTo(YBitmap& picture) = 0;  // opaque
};
