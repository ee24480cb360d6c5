#include "ui/windowing/opengl/gl_device.h"

#include <bit>
#include <string_view>

#include "ui/windowing/opengl/gl_functions.h"

namespace {

// A card's texture limit tells its age, and the old ones promise more than they keep.
constexpr int kLimitOfCardsWithoutFreeSizes = 2048, kLimitOfCardsWithoutFrameBuffers = 4096;

constexpr const char* kEmulators[] = {"llvmpipe", "softpipe", "swrast", "Software Rasterizer"};

bool Mentions(GLenum property, std::string_view word) {
    const auto* text = reinterpret_cast<const char*>(YGl().GetString(property));
    return text && std::string_view(text).find(word) != std::string_view::npos;
}

}  // namespace

YGlDevice::YGlDevice(const YNativeSurface& window) : context_(YGlContext::Create(window)) {
    const auto target = Attach(window);
    target->MakeCurrent();
    YGl().GetIntegerv(GL_MAX_TEXTURE_SIZE, &max_texture_size);
    non_power_of_two_textures = max_texture_size > kLimitOfCardsWithoutFreeSizes;
    frame_buffers =
        max_texture_size > kLimitOfCardsWithoutFrameBuffers && Mentions(GL_EXTENSIONS, "GL_ARB_framebuffer_object");
    emulated = std::ranges::any_of(kEmulators, [](const char* name) { return Mentions(GL_RENDERER, name); });
    Release();
}

YSize YGlDevice::TextureSizeFor(YSize image) const { return non_power_of_two_textures ? image : PowerOfTwoSize(image); }

YSize YGlDevice::PowerOfTwoSize(YSize size) {
    const auto raised = [](int side) { return static_cast<int>(std::bit_ceil(static_cast<unsigned>(side))); };
    return {raised(size.width), raised(size.height)};
}

void YGlDevice::DeleteLitter() {
    const YLockGuard lock(litter_->lock);
    for (const GLuint name : litter_->frame_buffers) YGl().DeleteFramebuffers(1, &name);
    for (const GLuint name : litter_->textures) YGl().DeleteTextures(1, &name);
    litter_->frame_buffers.clear();
    litter_->textures.clear();
}
