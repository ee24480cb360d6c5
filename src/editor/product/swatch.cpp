#include "editor/product/swatch.h"

#include <cmath>

#include "editor/analyzer/curve_color.h"
#include "ui/gui/style.h"

YBitmap YMakeSwatch(YColor color, const YStyle& style) {
    const YColor shown = YBrightCurveColor(color);
    const int size = style.ScaleY(10);
    const double radius = size / 2.0;
    YBitmap swatch({size, size}, kYTransparent);
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            const double coverage = std::clamp(radius - std::hypot(x + 0.5 - radius, y + 0.5 - radius), 0.0, 1.0);
            swatch.EditRow(y)[x] = shown.WithAlpha(static_cast<uint8_t>(255 * coverage));
        }
    }
    return swatch;
}
