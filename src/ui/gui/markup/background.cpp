/*
 * Paints the ground of a block and reports through Paint's result whether contents must stand out
 * against the text colour. Each border line shrinks the rectangle, and the fill takes what
 * remains.
 */
#include "ui/gui/markup/background.h"

#include "ui/graphics/frame_painter.h"

bool YSTMLBackground::Paint(YDrawer& drawer, YRect rect, bool inverted) const {
    const YColor text = drawer.GetColor(YStdColor::Text);
    const YColor ink = inverted ? text.Inverted() : text;
    if (invert) {
        YShadeRectangle(drawer, rect, ink);
        // Two inversions cancel out: on an inverted ground the ink is already the opposite colour,
        // so the contents return to normal.
        return !inverted;
    }
    for (int line = 0; line < border && !rect.IsEmpty(); ++line) {
        drawer.Rectangle(rect, ink.Faded(border_alpha), YColorOp::Alphablend);
        rect = rect.Deflated(1);
    }
    if (fill_alpha > 0) {
        YShadeRectangle(drawer, rect, ink.Faded(fill_alpha));
    } else if (fill.a > 0) {
        YShadeRectangle(drawer, rect, YContrastIf(inverted, fill));
        return false;
    }
    return inverted;
}

void YShadeRectangle(YDrawer& drawer, const YRect& rect, YColor color) {
    constexpr int kShade = 16;
    const int brightness = color.Brightness();
    YColor middle = color;
    // Moves towards the middle, so the byte can't wrap: 100 becomes 116, 200 becomes 184.
    middle.SetBrightness(static_cast<uint8_t>(brightness < 128 ? brightness + kShade : brightness - kShade));
    YFillGradientLayout(drawer, rect, color, middle, YColorOp::Alphablend, YGradientType::VerticalDouble);
}

YColor YContrastIf(bool contrast, YColor color) {
    if (contrast) color.ToContrastColor();
    return color;
}
