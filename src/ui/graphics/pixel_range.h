#pragma once

#include <algorithm>

#include "ui/graphics/geometry.h"

// The columns or the rows of a rectangle: from the first pixel to the last, both included.
struct YPixelRange {
    int first, last;

    bool IsEmpty() const { return last < first; }
    int Length() const { return last - first + 1; }
    YPixelRange Within(YPixelRange other) const { return {std::max(first, other.first), std::min(last, other.last)}; }
};

inline YPixelRange YColumnsOf(const YRect& rect) { return {rect.left, rect.right}; }
inline YPixelRange YRowsOf(const YRect& rect) { return {rect.top, rect.bottom}; }
