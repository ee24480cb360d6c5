#pragma once

#include <memory>
#include <vector>

#include "base/core/threads/lock.h"
#include "base/platform/gl_context.h"
#include "ui/graphics/geometry.h"

// The graphics card: the one context that draws all windows of a display, so that one texture of an image serves them
// all. GUI thread.
class YGlDevice {
public:
    // Names of what was freed outside a frame, when no context is current. Any thread.
    struct Litter {
        YLock lock;
        std::vector<uint32_t> textures, frame_buffers;
    };

    explicit YGlDevice(const YNativeSurface& window);  // throws a YGlFailure

    int max_texture_size = 0;
    bool non_power_of_two_textures = true;  // off for good once such a texture is refused
    bool frame_buffers = false;
    bool emulated = false;  // by the processor, far slower than our software drawer

    std::unique_ptr<YGlContext::Target> Attach(const YNativeSurface& window) { return context_->Attach(window); }
    void Release() { context_->Release(); }

    YSize TextureSizeFor(YSize image) const;
    static YSize PowerOfTwoSize(YSize size);

    // It ends with the device, by which a texture knows that its name is void.
    const std::shared_ptr<Litter>& GetLitter() const { return litter_; }
    void DeleteLitter();  // within a frame

private:
    std::unique_ptr<YGlContext> context_;
    std::shared_ptr<Litter> litter_ = std::make_shared<Litter>();
};
