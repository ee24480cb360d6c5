#pragma once

#include "base/platform/display.h"
#include "ui/graphics/bitmap.h"

// Between the display's rectangles, which have a size, and ours, which include their edges.

constexpr YPixelPoint YToPixels(YPoint point) { return {point.x, point.y}; }
constexpr YPixelRect YToPixels(const YRect& rect) { return {rect.left, rect.top, rect.Width(), rect.Height()}; }
constexpr YPoint YFromPixels(YPixelPoint point) { return {point.x, point.y}; }
constexpr YRect YFromPixels(const YPixelRect& rect) { return YRect::At({rect.x, rect.y}, {rect.width, rect.height}); }

inline YPixelView YToPixels(const YBitmap& bitmap) {
    return {reinterpret_cast<const uint32_t*>(bitmap.Pixels().data()), bitmap.Width(), bitmap.Height(), bitmap.Width()};
}
