#pragma once

#include <optional>

#include "ui/windowing/opengl/drawer_opengl.h"
#include "ui/windowing/opengl/gl_frame_buffer.h"
#include "ui/windowing/window_surface.h"

// A window that the graphics card draws: into a frame buffer where the card has them, else straight into the window's
// back buffer. The context is current only within a frame.
class YGlSurface final : public YWindowSurface {
public:
    YGlSurface(std::shared_ptr<YGlDevice> device, const YNativeSurface& window);  // throws a YGlFailure

    bool Resize(YSize size) override;
    bool KeepsPicture() const override { return frame_buffer_.has_value(); }
    bool IsAccelerated() const override { return true; }
    YDrawer& Drawer() override { return drawer_; }

    bool BeginFrame() override;
    void CopyTo(YBitmap& picture) override;
    void Present(YNativeWindow& window, const YRect& part) override;
    void EndFrame() override;

private:
    bool Activate();

    static inline YGlSurface* in_frame_ = nullptr;
    YGlSurface* interrupted_ = nullptr;  // the window whose paint made this one paint

    std::shared_ptr<YGlDevice> device_;
    std::unique_ptr<YGlContext::Target> target_;
    std::optional<YGlFrameBuffer> frame_buffer_;
    bool wants_frame_buffer_;
    int window_height_ = 0;
    YDrawerOpenGL drawer_;
};
