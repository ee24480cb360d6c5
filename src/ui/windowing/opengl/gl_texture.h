#pragma once

#include <array>
#include <map>

#include "base/core/object.h"
#include "ui/windowing/opengl/gl_device.h"

class YAlphaMask;
class YBaseBitmap;
class YBitmap;

// The copy of an image on the graphics card. The image owns it, and it is uploaded again at the first use after a
// change. It is made and used within a frame; it may be destroyed at any time and on any thread.
class YOpenGLTexture final : public YObject {
public:
    explicit YOpenGLTexture(YGlDevice& device);
    ~YOpenGLTexture() override;
    YOpenGLTexture(const YOpenGLTexture&) = delete;
    YOpenGLTexture& operator=(const YOpenGLTexture&) = delete;

    // A texture that holds `part`, which lies inside the bitmap; with `exact` nothing beside it, so that it can repeat.
    // Both throw when the card refuses the image, and answer null from then on until it changes.
    static const YOpenGLTexture* Get(YGlDevice& device, const YBitmap& bitmap, const YRect& part, bool exact);
    static const YOpenGLTexture* GetMask(YGlDevice& device, const YAlphaMask& mask);

    uint32_t Name() const { return name_; }
    const YRect& Source() const { return source_; }  // the image's pixels that it holds, from its top left corner on
    YSize Size() const { return size_; }             // beyond the source its last column and row repeat

    void Allocate(YSize size);  // without contents, to be drawn into

private:
    enum class State { Empty, Uploaded, Refused };

    static YOpenGLTexture& Of(YGlDevice& device, const YBaseBitmap& image);
    YOpenGLTexture& PartOf(YGlDevice& device, const YRect& part);
    void Upload(YGlDevice& device, const YBitmap& bitmap);
    void UploadMask(const YAlphaMask& mask);
    uint32_t Store(YSize size, uint32_t kept_as, uint32_t format, const void* pixels, uint32_t filter);
    void FinishUpload(uint32_t error);

    std::weak_ptr<YGlDevice::Litter> litter_;
    uint32_t name_ = 0;
    State state_ = State::Empty;
    YRect source_;
    YSize size_;
    std::map<std::array<int, 4>, std::unique_ptr<YOpenGLTexture>> parts_;  // by their edges
};
