#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

#include "base/core/object.h"
#include "ui/graphics/geometry.h"

// What bitmaps and alpha masks share: a size, the part that drawing may change, and the copy on the graphics card.
// One thread at a time.
class YBaseBitmap : public YObject {
public:
    // Whether an image that a file or another process describes is small enough to be allocated.
    static constexpr bool IsAcceptableSize(int64_t width, int64_t height) {
        return width >= 0 && width <= 32767 && height >= 0 && height <= 32767 && width * height <= 1 << 25;
    }

    int Width() const { return size_.width; }
    int Height() const { return size_.height; }
    YSize Size() const { return size_; }
    YRect Bounds() const { return YRect::Of(size_); }
    bool IsEmpty() const { return size_.IsEmpty(); }

    const YRect& Clip() const { return clip_; }  // never beyond the bounds; a new size resets it
    void SetClip(const YRect& clip) { clip_ = clip.Intersected(Bounds()); }
    void ResetClip() { clip_ = Bounds(); }

    // For the drawer that keeps a texture of the image. Every writer sets the flag, only the upload clears it.
    std::unique_ptr<YObject>& Texture() const { return texture_; }
    bool IsModified() const { return modified_; }
    void ClearModified() const { modified_ = false; }

protected:
    YBaseBitmap() = default;
    // A copy has no texture; an image that was moved from is empty. Both reset the clip.
    YBaseBitmap(const YBaseBitmap& other) : YObject(other) { Reshape(other.size_); }
    YBaseBitmap(YBaseBitmap&& other) noexcept { *this = std::move(other); }
    YBaseBitmap& operator=(const YBaseBitmap& other);
    YBaseBitmap& operator=(YBaseBitmap&& other) noexcept;

    void Reshape(YSize size);  // a size without pixels becomes 0 x 0
    void MarkModified() { modified_ = true; }
    size_t Area() const { return RowStart(size_.height); }
    size_t RowStart(int y) const { return static_cast<size_t>(y) * static_cast<size_t>(size_.width); }

private:
    YSize size_;
    YRect clip_;
    mutable std::unique_ptr<YObject> texture_;
    mutable bool modified_ = false;
};

// Prepares the copy of a block that begins at `from` in a source of that size into `destination`: cuts it to the clip
// and to the source, and moves `from` along. True when nothing is left.
bool YClipBlit(const YRect& clip, YRect& destination, YSize source, YPoint& from);
