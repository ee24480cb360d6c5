/*
 * Writes colours, points, sizes and rectangles as short text in messages. GoogleTest finds these
 * overloads by argument-dependent lookup, so they have to stay in the namespace of the types.
 * Editor and pixel types are converted to the plain ones and read the same.
 */
#pragma once

#include <gtest/gtest-printers.h>

#include "audio/plugin/editor_size.h"
#include "base/core/color.h"
#include "base/platform/display.h"
#include "ui/graphics/geometry.h"

// How a failed test shows our values. The build includes this header into every test file.

inline void PrintTo(const YString& text, std::ostream* out) { *out << testing::PrintToString(text.UTF8()); }
inline void PrintTo(YColor color, std::ostream* out) { *out << color.ToText().UTF8(); }
inline void PrintTo(YPoint point, std::ostream* out) { *out << point.x << "," << point.y; }
inline void PrintTo(YSize size, std::ostream* out) { *out << size.width << " x " << size.height; }
inline void PrintTo(YEditorSize size, std::ostream* out) { PrintTo(YSize{size.width, size.height}, out); }
inline void PrintTo(const YRect& rect, std::ostream* out) {
    PrintTo(rect.Size(), out);
    // The output operator returns the stream, whose address is passed on: "40 x 20 at 5,6".
    PrintTo(rect.TopLeft(), &(*out << " at "));
}
inline void PrintTo(YPixelPoint point, std::ostream* out) { PrintTo(YPoint{point.x, point.y}, out); }
inline void PrintTo(const YPixelRect& rect, std::ostream* out) {
    PrintTo(YRect::At({rect.x, rect.y}, {rect.width, rect.height}), out);
}
