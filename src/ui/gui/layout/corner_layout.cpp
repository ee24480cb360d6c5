/*
 * Arranges up to four corner controls and four inner layouts, one along each edge, around a free
 * middle. ComputeParts finds how thick the edge strips must be, for both measuring and arranging.
 * Arrange then puts each corner control where two strips cross, gives the inner layouts what
 * remains of the strips, and returns the middle.
 */
#include "ui/gui/layout/corner_layout.h"

#include <algorithm>

#include "base/core/exception.h"
#include "base/streams/xml/xml_item.h"
#include "ui/gui/style.h"

namespace {

using enum YCorner;

// The order is fixed by the XML: "corner0" to "corner3" are indices into this table.
constexpr YCorner kCorners[] = {TopLeft, TopRight, BottomLeft, BottomRight};
constexpr bool IsLeft(YCorner corner) { return corner == TopLeft || corner == BottomLeft; }
constexpr bool IsTop(YCorner corner) { return corner == TopLeft || corner == TopRight; }

}  // namespace

void YLayoutCorner::SetCorner(YCorner corner, YControl* control) {
    // Whoever holds the corner leaves the layout first. Null therefore just empties the corner.
    if (At(corner)) Remove(*At(corner));
    if (!control) return;
    AddControl(*control);
    control->layout_placement = YAlignment::Center;
    At(corner) = control;
}

void YLayoutCorner::Remove(YControl& control) {
    YLayout::Remove(control);
    // Without this the corner would still point to a control that the layout no longer has.
    // SetCorner relies on it, too.
    std::ranges::replace(corners_, &control, nullptr);
}

void YLayoutCorner::LoadControlAttributes(YControl& control, YXMLItem& its_element) {
    static constexpr YEnumNameIndex kTargets("corner0", "corner1", "corner2", "corner3", "left", "top", "right",
                                             "bottom");
    const YString& name = its_element.GetRequiredAttribute("target");
    const int target = name.IsEmpty() ? -1 : kTargets.Find(name);
    if (target < 0) throw YException("Invalid target for corner layout.");
    // The first four names are corners. The others count from 4, so "top", number 5, is the second
    // of the parts, and that layout reads the remaining attributes itself.
    if (target < 4) return SetCorner(kCorners[target], &control);
    YLayout* const parts[] = {&left, &top, &right, &bottom};
    parts[target - 4]->Add(control);
    parts[target - 4]->LoadControlAttributes(control, its_element);
}

YLayoutCorner::Parts YLayoutCorner::ComputeParts(YControl& owner) {
    const auto needs_of = [&](YLayout& part) {
        YLayoutNeeds needs;
        part.ComputeSize(owner, needs, YSizeComputer::Minimal);
        return needs;
    };
    const YLayoutNeeds l = needs_of(left), t = needs_of(top), r = needs_of(right), b = needs_of(bottom);
    // What the left and right layouts take sideways becomes the width of their strips, and what
    // the top and bottom ones take becomes the height. What they need along the edge is asked of
    // the middle.
    Parts parts{.before = {l.taken.width, t.taken.height},
                .after = {r.taken.width, b.taken.height},
                .needed = {std::max(t.client.width, b.client.width), std::max(l.client.height, r.client.height)}};
    for (const YCorner corner : kCorners) {
        if (!At(corner)) continue;
        int32_t& width = (IsLeft(corner) ? parts.before : parts.after).width;
        int32_t& height = (IsTop(corner) ? parts.before : parts.after).height;
        // A corner control belongs to two strips and can widen both. If the left layout takes 20
        // and the top left control is 30 wide, the left strip becomes 30.
        width = std::max(width, At(corner)->minimal_size.width);
        height = std::max(height, At(corner)->minimal_size.height);
    }
    return parts;
}

void YLayoutCorner::ComputeSize(YControl& owner, YLayoutNeeds& needs, YSizeComputer) {
    const Parts parts = ComputeParts(owner);
    const auto count = [&](YCorner first, YCorner second) { return (At(first) ? 1 : 0) + (At(second) ? 1 : 0); };
    const YSize spacing{Spacing() * std::max(count(TopLeft, BottomLeft), count(TopRight, BottomRight)),
                        Spacing() * std::max(count(TopLeft, TopRight), count(BottomLeft, BottomRight))};
    needs.Take(parts.before + parts.after + spacing);
    needs.client = needs.client.Max(parts.needed);
    needs.ClearGaps();
}

YRect YLayoutCorner::Arrange(YControl& owner, const YRect& area) {
    const int32_t spacing = layout_space + owner.GetStyle().GetMetric(YStdMetric::DefLayoutSpace);
    const Parts parts = ComputeParts(owner);
    // The strips get just their computed thickness; the middle gets all the rest.
    const YRect inner{area.left + parts.before.width, area.top + parts.before.height, area.right - parts.after.width,
                      area.bottom - parts.after.height};
    YRect left_column{area.left, inner.top, inner.left - 1, inner.bottom};
    YRect right_column{inner.right + 1, inner.top, area.right, inner.bottom};
    YRect top_row{inner.left, area.top, inner.right, inner.top - 1};
    YRect bottom_row{inner.left, inner.bottom + 1, inner.right, area.bottom};

    // For an area of 200 by 100 at the origin, strips of 30 at the left and 20 at the top, a
    // spacing of 4 and only a top left control, its cell is {0, 0, 29, 19}. After it the left
    // column begins at 24 and the top row at 34.
    for (const YCorner corner : kCorners) {
        if (!At(corner)) continue;
        YRect& column = IsLeft(corner) ? left_column : right_column;
        YRect& row = IsTop(corner) ? top_row : bottom_row;
        // The spacing below changes only the ends of the strips, not the four sides used here, so
        // the order of the corners doesn't matter.
        At(corner)->PlaceInCell({column.left, row.top, column.right, row.bottom});
        if (IsLeft(corner)) {
            row.left += spacing;
        } else {
            row.right -= spacing;
        }
        if (IsTop(corner)) {
            column.top += spacing;
        } else {
            column.bottom -= spacing;
        }
    }
    // This must wait until the corners have shortened the strips. What the inner layouts leave
    // free isn't used.
    left.Arrange(owner, left_column);
    top.Arrange(owner, top_row);
    right.Arrange(owner, right_column);
    bottom.Arrange(owner, bottom_row);

    // The middle keeps its distance only from strips that exist. In the example above it is {34,
    // 24, 200, 100}.
    const auto gap = [&](int32_t thickness) { return thickness > 0 ? spacing : 0; };
    return {inner.left + gap(parts.before.width), inner.top + gap(parts.before.height),
            inner.right - gap(parts.after.width), inner.bottom - gap(parts.after.height)};
}

YAdaptSizeFlags YLayoutCorner::GetAdaptSizeFlags() {
    // Only the edge layouts are asked; corner controls add no flags.
    return left.GetAdaptSizeFlags() | top.GetAdaptSizeFlags() | right.GetAdaptSizeFlags() | bottom.GetAdaptSizeFlags();
}
