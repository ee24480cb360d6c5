#pragma once

#include <algorithm>
#include <cmath>
#include <span>

#include "ui/graphics/bitmap.h"

// By how many pixels, at most, the rim of a bright filled curve on a dark ground misses the rows where it should be.
// These and `base`, from where it is filled, count from the plot's `corner` in the picture. A column to either side
// counts too, or no steep edge could be right.
inline double RimDistance(const YBitmap& picture, YPoint corner, int height, int base, std::span<const double> rows) {
    constexpr int kGround = 80;  // brighter than a grid, darker than the filling
    double largest = 0;
    for (int x = 1; x + 1 < std::ssize(rows); ++x) {
        int rim = base;
        for (int y = 0; y < height; ++y) {
            const YColor color = picture.Pixels()[(corner.y + y) * picture.Size().width + corner.x + x];
            if (color.Brightness() > kGround && std::abs(y - base) > std::abs(rim - base)) rim = y;
        }
        const auto [top, bottom] = std::minmax({rows[x - 1], rows[x], rows[x + 1]});
        const double line = rim + 0.25 * std::clamp(base - rim, -1, 1);  // its middle lies further in
        largest = std::max({largest, top - line, line - bottom});
    }
    return largest;
}
