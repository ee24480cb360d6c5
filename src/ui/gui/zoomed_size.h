#pragma once

#include <cmath>

#include "ui/graphics/geometry.h"

// A size that follows the style's zoom. Zooms are told as what they make of 1000 pixels.
struct YZoomedSize {
    YSize size, zoom{1000, 1000};  // in which it had that size

    YSize In(YSize other_zoom) const {
        const auto rescale = [](int length, int from, int to) {
            return static_cast<int>(std::lround(static_cast<double>(length) * to / from));
        };
        return {rescale(size.width, zoom.width, other_zoom.width),
                rescale(size.height, zoom.height, other_zoom.height)};
    }
};
