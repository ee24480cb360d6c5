#include "ui/windowing/opengl/gl_surface.h"

#include <utility>

#include "ui/graphics/bitmap.h"
#include "ui/windowing/opengl/gl_functions.h"

YGlSurface::YGlSurface(std::shared_ptr<YGlDevice> device, const YNativeSurface& window)
    : device_(std::move(device)),
      target_(device_->Attach(window)),
      wants_frame_buffer_(device_->frame_buffers),
      drawer_(*device_) {}

bool YGlSurface::Resize(YSize size) {
    if (size == drawer_.Bounds().Size()) return false;
    drawer_.SetSize(size);
    return true;
}

bool YGlSurface::BeginFrame() {
    if (!Activate()) return false;
    interrupted_ = std::exchange(in_frame_, this);
    device_->DeleteLitter();
    drawer_.SetClipRectangle(drawer_.Bounds());
    return true;
}

bool YGlSurface::Activate() {
    if (!target_->MakeCurrent()) return false;
    window_height_ = target_->Height();  // some drivers learn of a new size only now
    if (std::exchange(wants_frame_buffer_, false)) frame_buffer_.emplace(*device_);
    if (frame_buffer_ && !frame_buffer_->Bind(drawer_.Bounds().Size())) frame_buffer_.reset();
    if (!frame_buffer_ && device_->frame_buffers) YGlFrameBuffer::Unbind();
    drawer_.SetUp(frame_buffer_ ? drawer_.GetHeight() : window_height_);
    return true;
}

void YGlSurface::CopyTo(YBitmap& picture) {
    const YSize size = drawer_.Bounds().Size();
    picture.SetSize(size);
    const int bottom = frame_buffer_ ? 0 : window_height_ - size.height;
    YGl().ReadPixels(0, bottom, size.width, size.height, GL_BGRA, GL_UNSIGNED_BYTE, picture.EditRow(0));
    picture.SetOpaque();
    picture.FlipVertical();
}

// A swap leaves nothing of the back buffer, so all is presented, whichever part has changed.
void YGlSurface::Present(YNativeWindow&, const YRect&) {
    if (frame_buffer_) {
        YGlFrameBuffer::Unbind();
        drawer_.SetUp(window_height_);
        drawer_.CopyFrame(frame_buffer_->Texture());
    }
    target_->Swap();
}

void YGlSurface::EndFrame() {
    in_frame_ = std::exchange(interrupted_, nullptr);
    if (!in_frame_ || !in_frame_->Activate()) device_->Release();
}
