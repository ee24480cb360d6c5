#pragma once

#include "base/core/text/name_index.h"
#include "ui/graphics/drawer.h"

// clang-format off

// How a fill runs from its first colour to its second. The double ones turn back in the middle.
enum class YGradientType : int32_t {
    Vertical, VerticalInverted, VerticalDouble, VerticalDoubleInverted,
    Horizontal, HorizontalInverted, HorizontalDouble, HorizontalDoubleInverted
};
inline constexpr YEnumNameIndex kYGradientTypeNames(
    "Vertical", "Vertical inverted", "Vertical double", "Vertical double inverted",
    "Horizontal", "Horizontal inverted", "Horizontal double", "Horizontal double inverted");

// The exterior kinds shape only the outside of a thick border, by its width.
enum class YCornerType : int32_t { Round, RoundExterior, Triangle, TriangleExterior };
inline constexpr YEnumNameIndex kYCornerTypeNames("Round", "Round exterior", "Triangle", "Triangle exterior");

// clang-format on

// A filled rectangle with a border and shaped corners, for YDrawer::PaintFrame. Round corners have a border of one
// pixel and no gradient.
struct YFrameDescription {
    YRect rect;
    YColorOp border_op = YColorOp::Alphablend;
    YColorOp fill_op = YColorOp::Alphablend;
    YColor border_color{0, 0, 0, 0};  // alpha 0: no border
    int line_width = 1;
    int corner_size = 0;
    YColor fill_color{0, 0, 0, 0};   // alpha 0: no fill
    YColor fill_color2{0, 0, 0, 0};  // the same as the first for a plain fill
    YGradientType gradient_type = YGradientType::Vertical;
    YCornerType corner_type = YCornerType::Round;
};

void YFillGradientLayout(YDrawer& drawer, const YRect& rect, YColor first, YColor second, YColorOp op,
                         YGradientType type);
