#pragma once

#include "base/core/color.h"

// A pure blue or a dark green can hardly be seen on a dark face. A little of the colour of the style's shapes, which
// always contrasts with the face, mends that and keeps the hue.
constexpr YColor YSoftenCurveColor(YColor color, YColor shapes) {
    return YMixColors(color, shapes, 80).WithAlpha(color.a);
}
