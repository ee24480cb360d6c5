#include "ui/windowing/opengl/gl_frame_buffer.h"

#include <utility>

#include "ui/windowing/opengl/gl_functions.h"

namespace {

constexpr YSize kSmallestOnOldCards{64, 64};

}  // namespace

YGlFrameBuffer::YGlFrameBuffer(YGlDevice& device) : device_(device), texture_(device) {
    YGl().GenFramebuffers(1, &name_);
}

YGlFrameBuffer::~YGlFrameBuffer() {
    YGlDevice::Litter& litter = *device_.GetLitter();
    const YLockGuard lock(litter.lock);
    litter.frame_buffers.push_back(name_);
}

bool YGlFrameBuffer::Bind(YSize frame) {
    const YGlFunctions& gl = YGl();
    if (name_ == 0) return false;
    gl.BindFramebuffer(GL_FRAMEBUFFER, name_);
    if (frame == frame_) return true;
    frame_ = frame;

    const YSize size =
        device_.TextureSizeFor(device_.non_power_of_two_textures ? frame : frame.Max(kSmallestOnOldCards));
    if (size == texture_.Size()) return true;
    texture_.Allocate(size);
    gl.FramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture_.Name(), 0);
    if (gl.CheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE) return true;
    Unbind();
    return false;
}

void YGlFrameBuffer::Unbind() { YGl().BindFramebuffer(GL_FRAMEBUFFER, 0); }
