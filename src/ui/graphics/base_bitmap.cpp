/*
 * Manages the size, clip and texture that images share, and cuts blits to what both sides have.
 * Reshape drops the texture and resets the clip, so assignments call it first.
 */
#include "ui/graphics/base_bitmap.h"

namespace {

// One axis of a blit. In 64 bits, since the caller's numbers may lie anywhere.
bool ClipAxis(int clip_first, int clip_last, int& first, int& last, int source_length, int& from) {
    // For a destination from 10 and a source from 3, pixel 0 would land at 7; if the clip starts
    // at 12, `from` becomes 5.
    const int64_t source_start = int64_t{first} - from;  // where the source's first pixel lands
    const auto begin = std::max<int64_t>({first, clip_first, source_start});
    const auto end = std::min<int64_t>({last, clip_last, source_start + source_length - 1});
    if (end < begin) return false;
    first = static_cast<int>(begin);
    last = static_cast<int>(end);
    from = static_cast<int>(begin - source_start);
    return true;
}

}  // namespace

YBaseBitmap& YBaseBitmap::operator=(const YBaseBitmap& other) {
    Reshape(other.size_);
    return *this;
}

YBaseBitmap& YBaseBitmap::operator=(YBaseBitmap&& other) noexcept {
    Reshape(other.size_);
    // Has to follow Reshape, which would drop the texture just taken over.
    texture_ = std::move(other.texture_);
    modified_ = other.modified_;
    other.Reshape({});
    return *this;
}

void YBaseBitmap::Reshape(YSize size) {
    size_ = size.IsEmpty() ? YSize{} : size;
    texture_.reset();
    ResetClip();
}

bool YClipBlit(const YRect& clip, YRect& destination, YSize source, YPoint& from) {
    return !ClipAxis(clip.left, clip.right, destination.left, destination.right, source.width, from.x) ||
           !ClipAxis(clip.top, clip.bottom, destination.top, destination.bottom, source.height, from.y);
}
