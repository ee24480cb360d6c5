/*
 * Paints each switched-on area as a translucent box with its name, spanning its frequencies across
 * and its rows upwards or downwards. A first pass finds the span of occupied rows, which the
 * second needs for stretching and inverting. Areas are drawn in list order, so later ones lie over
 * earlier ones.
 */
#include "editor/analyzer/areas_graph.h"

#include <cmath>

#include "ui/graphics/drawer.h"
#include "ui/graphics/text/font.h"
#include "ui/graphs/graph_editor.h"

namespace {

constexpr int kAboveStrips = 10;  // the analyzer's strips of colour lie along the bottom

// Near the bottom of a high box, clear of the bands' handles and of the peaks' labels. A name that is too long is cut.
void PaintName(YDrawer& drawer, const YRect& box, const YString& name, uint8_t opacity) {
    YFont& font = drawer.GetFont(YStdFont::Small);
    const YSize size = font.MeasureText(name);
    YRect line = box.Deflated(1);
    // Half the spare height, at most the scaled strip height: 20 pixels of line and 14 of text
    // raise it by 3. Text higher than the box gives 0.
    line.bottom -= std::clamp((line.Height() - size.height) / 2, 0, drawer.ScaleY(kAboveStrips));
    const YClipScope clip(drawer, line);
    const YTextFlags placement = size.width <= line.Width() ? TextCenter : TextLeft;
    drawer.AlignedTextOut(font, line, name, placement | TextBottom | TextSingleLine,
                          drawer.GetColor(YStdColor::Text).Faded(opacity));
}

}  // namespace

void YAreasGraph::Paint(YGraphEditor& editor, YDrawer& drawer) {
    // The end is exclusive. With no area switched on, the start stays at INT32_MAX and Paint
    // returns before dividing by the span.
    int32_t first_row = INT32_MAX, end_row = 0;
    for (const YFrequencyAreas::Area& area : areas_.areas) {
        if (area.state == 0) continue;
        first_row = std::min(first_row, area.row);
        end_row = std::max(end_row, area.row + area.height);
    }
    const YRect& plot = editor.Plot();
    const YClipScope clip(drawer, plot);
    if (end_row <= first_row || !clip) return;

    // Stretched, rows 2 to 4 in a plot 300 pixels high get 300 / (5 - 2) = 100 each.
    const double pitch = areas_.MaximizeRows ? static_cast<double>(plot.bottom - plot.top) / (end_row - first_row)
                                             : drawer.ScaleY(std::clamp(areas_.RowHeight, 2, 64));
    const auto y_of = [&](int32_t row) {
        // Rounding the product rather than the pitch lets adjoining rows share an edge and keeps
        // errors from adding up.
        const auto distance = static_cast<int>(std::lround(row * pitch));
        return areas_.FromTop ? plot.top + distance : plot.bottom - distance;
    };
    const auto alpha = static_cast<uint8_t>(YGraphRange{}.Clamp(areas_.Alpha) * 255);

    for (const YFrequencyAreas::Area& area : areas_.areas) {
        if (area.state == 0) continue;
        // Mirrors within the occupied span: with rows 2 to 4 in use, an area in row 2 of height 1
        // moves to 5 - 2 - 1 + 2 = 4.
        int32_t row = areas_.InvertRows ? end_row - area.row - area.height + first_row : area.row;
        if (areas_.MaximizeRows) row -= first_row;
        // Sorted, since a minimum above the maximum is possible; the rows below need it because y
        // falls when counting from the bottom.
        const auto [left, right] =
            std::minmax({Mapping().X().ToPixelTruncated(area.minimum), Mapping().X().ToPixelTruncated(area.maximum)});
        const auto [top, bottom] = std::minmax({y_of(row), y_of(row + area.height)});
        const YRect box{left, top, right, bottom};

        YColor outline = area.color.WithAlpha(alpha);
        outline.ShiftBrightnessToContrast(180);
        drawer.FillRectangle(box, area.color.Faded(alpha), YColorOp::Alphablend);
        drawer.Rectangle(box, outline, YColorOp::Alphablend);
        // Names are twice as opaque as their boxes, up to 255: an alpha of 127 gives 254.
        PaintName(drawer, box, area.name, static_cast<uint8_t>(std::min(2 * alpha, 255)));
    }
}
