#pragma once

#include "ui/graphics/bitmap.h"
#include "ui/graphics/drawer_to_bitmap.h"
#include "ui/windowing/pixel_geometry.h"
#include "ui/windowing/window_surface.h"

// A back buffer with the software drawer.
class YSoftwareSurface final : public YWindowSurface {
public:
    bool Resize(YSize size) override {
        if (size == buffer_.Size()) return false;
        buffer_.SetSizeWithSystemBitmap(size);
        drawer_.emplace(buffer_);
        return true;
    }
    YDrawer& Drawer() override { return *drawer_; }
    void Present(YNativeWindow& window, const YRect& part) override {
        window.Present(YToPixels(buffer_), YToPixels(part.Intersected(YRect::Of(buffer_.Size()))));
    }
    void CopyTo(YBitmap& picture) override {
        picture = buffer_;
        picture.SetOpaque();
    }

private:
    YBitmap buffer_;
    std::optional<YDrawerToYBitmap> drawer_;  // from the first Resize on
};
