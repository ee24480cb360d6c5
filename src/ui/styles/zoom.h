#pragma once

#include <cmath>

#include "ui/graphics/geometry.h"

// How much larger than described a style is shown.
struct YZoom {
    double x = 1, y = 1;

    int X(int size) const { return Scale(size, x); }
    int Y(int size) const { return Scale(size, y); }
    YSize Of(YSize size) const { return {X(size.width), Y(size.height)}; }

private:
    static int Scale(int size, double factor) {
        return std::abs(factor - 1) < 0.01 ? size : YPointF::Truncate(size * factor);
    }
};
