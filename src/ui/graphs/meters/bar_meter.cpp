/*
 * Turns the active ranges into stretches of lit cells, split where the colour zones meet, and
 * paints them over a dim bar. Update compares the cells that should be lit with those of the last
 * Paint, and invalidates only on a difference. Paint finds them afresh, so its indices fit the
 * present zones and size. Cells count from the left or from the bottom; a step of 1 gives a
 * gradient in place of separate cells.
 */
#include "ui/graphs/meters/bar_meter.h"

#include <cmath>

#include "ui/graphics/drawer.h"

namespace {

constexpr uint8_t kUnlitAlpha = 18, kShading = 32;
constexpr double kFootAlpha = 90;  // of a seamless bar, which grows brighter along its scale
constexpr int kThinnestMark = 2;

}  // namespace

YBarMeter::YBarMeter(YControl* parent, const YString& id) : YControl(parent, id) {
    SetControlType(YControlType::NoBackground);
    flags.tab_stop = false;
    flags.passive = flags.use_parent_help = true;
    ApplyStyleDefaultSizes();
}

// With 100 pixels and a step of 3 this is 99 / 3 = 33. Cell 33 begins on the last pixel, and the
// clip in Paint cuts off the rest of it.
int YBarMeter::LastCell() const {
    const YRect& rect = GetContentRect();
    return ((IsHorizontal() ? rect.Width() : rect.Height()) - 1) / Step();
}

void YBarMeter::FindLitCells(std::vector<Cells>& lit) const {
    const auto cell_at = [this](double share) {
        return static_cast<int>(YGraphRange().Clamp(share) * LastCell() + 0.5);
    };
    lit.clear();
    lit.reserve(ranges.size() * zones.size());
    for (const Range& range : ranges) {
        // Written as a negation so that a NaN at either end skips the range too.
        if (!range.active || !(range.from <= range.to)) continue;
        // Cuts the range at the zone borders. With zones from 0 and 0.5, a range from 0.2 to 0.8
        // gives 0.2 to 0.5 in the first and 0.5 to 0.8 in the second.
        for (size_t i = 0; i < zones.size() && (i == 0 || range.to > zones[i].from); ++i) {
            const double from = scale.FractionOf(i == 0 ? range.from : std::max(range.from, zones[i].from));
            const double to =
                scale.FractionOf(i + 1 == zones.size() ? range.to : std::min(range.to, zones[i + 1].from));
            // cell_at clamps, so what lies off the scale must be dropped before it, or it would
            // light an end cell. The first test drops zones below the range, where the ends come
            // out reversed.
            if (from <= to && from <= 1 && to > 0) lit.push_back({cell_at(from), cell_at(to), i});
        }
    }
}

void YBarMeter::Update() {
    FindLitCells(wanted_);
    if (wanted_ != painted_) InvalidateRect(GetContentRect());
}

void YBarMeter::Paint(YDrawer& drawer) {
    FindLitCells(painted_);
    const YClipScope clip(drawer, GetContentRect());
    if (!clip) return;
    const YColor unlit = drawer.GetColor(YStdColor::Shape).Faded(kUnlitAlpha);
    if (Step() == 1) {
        PaintSeamless(drawer, 0, LastCell(), unlit, unlit);
    } else {
        PaintCells(drawer, 0, LastCell(), unlit);
    }
    for (const Cells& cells : painted_) {
        const Zone& zone = zones[cells.zone];
        const YColor color = zone.color.a != 0 ? zone.color : drawer.GetColor(zone.style_color);
        // The strength follows the place on the whole bar, not in the stretch, so neighbouring
        // zones join without a step. Cell 50 of 100 gets 90 + 165 * 0.5, cut to 172.
        const auto color_at = [&](int cell) {
            return color.Faded(static_cast<uint8_t>(std::lerp(kFootAlpha, 255.0, cell / (LastCell() + 1.0))));
        };
        if (Step() > 1) {
            PaintCells(drawer, cells.first, cells.last, color);
        } else if (cells.first == cells.last) {
            // A single cell is widened towards the foot to stay visible: unscaled, cell 40 fills
            // 39 and 40.
            PaintSeamless(drawer, cells.last - drawer.ScaleY(kThinnestMark) + 1, cells.last, color, color);
        } else {
            PaintSeamless(drawer, cells.first, cells.last, color_at(cells.first), color_at(cells.last));
        }
    }
}

void YBarMeter::PaintSeamless(YDrawer& drawer, int first, int last, YColor foot, YColor head) const {
    const YRect& bar = GetContentRect();
    if (IsHorizontal()) {
        drawer.FillRectangleGradient({bar.left + first, bar.top, bar.left + last, bar.bottom}, foot, head,
                                     YGradientDirection::Horizontal, YColorOp::Alphablend);
    } else {
        // Pixels grow downwards and cells upwards, so the last cell is the top edge and the head
        // colour comes first.
        drawer.FillRectangleGradient({bar.left, bar.bottom - last, bar.right, bar.bottom - first}, head, foot,
                                     YGradientDirection::Vertical, YColorOp::Alphablend);
    }
}

void YBarMeter::PaintCells(YDrawer& drawer, int first, int last, YColor color) const {
    YColor shade = color;
    shade.ShiftBrightnessToContrast(kShading);
    const YRect& bar = GetContentRect();
    // Paint comes here only with a step above 1, so at least one pixel is left beside the gap.
    const int length = Step() - 1;
    for (int i = first; i <= last; ++i) {
        const YRect cell = IsHorizontal()
                               ? YRect::At({bar.left + i * Step(), bar.top}, {length, bar.Height()})
                               : YRect::At({bar.left, bar.bottom - i * Step() - length + 1}, {bar.Width(), length});
        if (length == 1) {
            drawer.FillRectangle(cell, color, YColorOp::Alphablend);
        } else if (length == 3 && !IsHorizontal()) {  // rounded: lit in the middle
            for (int y = cell.top; y <= cell.bottom; ++y) {
                drawer.HorizontalLine(cell.left, y, cell.right, y == cell.top + 1 ? color : shade,
                                      YColorOp::Alphablend);
            }
        } else {
            drawer.FillRectangleGradient(cell, color, shade,
                                         IsHorizontal() ? YGradientDirection::Horizontal : YGradientDirection::Vertical,
                                         YColorOp::Alphablend);
        }
    }
}
