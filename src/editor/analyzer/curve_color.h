#pragma once

#include "ui/graphics/contrast.h"

// A pure blue or a dark green can hardly be seen on a dark face, and is as good as black on a light one. Some of the
// colour of the style's shapes on that face mends the first, and a light grey the second. Both keep the hue.
constexpr YColor YSoftenCurveColor(YColor color, YColor shapes) {
    const YColor softener = YIsLight(shapes) ? shapes : YColor::Grey(160);
    return YMixColors(color, softener, 80).WithAlpha(color.a);
}

// What is compared is as bright as its hue can be, in every scheme, like the dots on the buttons that speak of it.
inline YColor YBrightCurveColor(YColor color) {
    color.SetBrightness(255);
    return YSoftenCurveColor(color, kYBlack);  // as on a light face
}
