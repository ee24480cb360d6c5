/*
 * Turns a table of samples into a small filled curve on a transparent bitmap, one column of pixels
 * per sample picked; the two public functions differ only in table, size, zero row and outline.
 */
#include "ui/generators/shape_pictures.h"

#include "base/dsp/generator/shapes.h"
#include "ui/graphics/drawer_to_bitmap.h"
#include "ui/gui/control/control.h"
#include "ui/gui/drawer_using_style.h"

namespace {

// Zero lies in `base_row` and 1 in the top row. A closed outline begins and ends at zero.
YBitmap Paint(const YControl& shown_in, std::span<const float> table, YSize size, int base_row, bool closed) {
    const YColor color = YMeasuringDrawer(shown_in).GetColor(YStdColor::Shape).WithAlpha(255);
    YColor fill = color;
    fill.ToContrastColor();

    YBitmap picture(size, color.WithAlpha(0));
    YDrawerToYBitmap drawer(picture);
    const auto at = [base_row](int x, double value) { return YPointF{1.0 * x, base_row * (1 - value)}; };
    std::vector<YPointF> outline;
    if (closed) outline.push_back(at(0, 0));
    for (int x = 0; x < size.width; ++x) {
        // Integer division keeps the index inside the table: 108 samples over 54 columns give
        // column 53 sample 106.
        const double value = table[x * table.size() / size.width];
        // The bar spans from zero to the value on either side: with `base_row` 12, 1 fills rows 0
        // to 12 and -0.5 rows 12 to 18.
        const auto [top, bottom] = std::minmax({base_row, base_row - static_cast<int>(base_row * value)});
        drawer.FillRectangle({x, top, x, bottom}, fill, YColorOp::Overlay);
        outline.push_back(at(x, value));
    }
    if (closed) outline.push_back(at(size.width - 1, 0));
    drawer.PolyLineF(outline, {color, YColorOp::Overlay}, {});
    return picture;
}

}  // namespace

YBitmap YPaintShapePreview(const YControl& shown_in, int32_t shape) {
    return Paint(shown_in, YGetShapeTable(shape), {54, 25}, 12, false);
}

YBitmap YPaintStepShapeIcon(const YControl& shown_in, int32_t step_shape) {
    return Paint(shown_in, YGetStepShapeTable(step_shape), {32, 32}, 31, true);
}
