/*
 * Lines up visible controls in a row or a column, either as a strip along an edge or across the
 * whole area. The reckoning is written for a row, and AsRow turns sizes and rectangles on the way
 * in and out when it is a column. Thickness comes first, then MeasureRow, because a plastic
 * control's length depends on it; RowLength turns the totals into a need, PlaceRow into cells. A
 * strip hands on the rest of its area, so the order of the layouts decides who gets which part.
 */
#include "ui/gui/layout/stack_layouts.h"

#include <algorithm>

#include "ui/gui/style.h"
#include "ui/gui/xml_attributes.h"

void YLayoutSideBase::LoadControlAttributes(YControl& control, YXMLItem& its_element) {
    YReadAttribute(its_element, "space", control.layout_space);
}

bool YLayoutSideBase::HasVisibleControl() const { return std::ranges::any_of(Controls(), &YControl::HasVisibleFlag); }

// A share of 0 means that the control keeps its own length, as a collapsed one in a column does
// whatever its ratio.
int32_t YLayoutSideBase::ShareOf(const YControl& control) const {
    return column_ && control.IsShownCollapsed() ? 0 : AsRow(Ratio(control)).width;
}

int32_t YLayoutSideBase::Thickness(YSizeComputer computer) const {
    int32_t thickness = 0;
    for (const YControl* control : Controls()) {
        if (control->HasVisibleFlag()) thickness = std::max(thickness, AsRow(Measure(*control, computer)).height);
    }
    return thickness;
}

// Changes the controls as well: plastic ones get their new length stored. A spacing is counted
// behind the last control too, so lengths of 40 and 60 with a spacing of 5 give fixed = 110, and
// the callers make up for the surplus 5.
YLayoutSideBase::Totals YLayoutSideBase::MeasureRow(int32_t thickness, YSizeComputer computer) {
    const int32_t spacing = Spacing();
    Totals totals;
    for (YControl* control : Controls()) {
        if (!control->HasVisibleFlag()) continue;
        const int32_t share = ShareOf(*control);
        if (control->flags.plastic) {
            YSize size = AsRow(control->GetSize());
            size.width = control->ComputeOuterPlasticSize(column_ ? YPlastic::HeightForWidth : YPlastic::WidthForHeight,
                                                          thickness - 2 * AsRow(control->layout_border).height);
            control->StoreSize(AsRow(size));
            // Kept apart because PlaceRow gives such a control a share instead of this length,
            // while YLayoutClient still adds it to the length it asks for.
            if (share) {
                totals.plastic_with_ratio += size.width;
            } else {
                totals.fixed += size.width;
            }
        } else if (!share) {
            totals.fixed += AsRow(Measure(*control, computer)).width;
        }
        totals.ratio_sum += share;
        totals.fixed += control->layout_space + spacing;
    }
    return totals;
}

// Long enough that every control's share is at least its own size.
int32_t YLayoutSideBase::RowLength(int32_t fixed, int64_t ratio_sum, YSizeComputer computer) const {
    // Lengths 30 and 80 with shares 1 and 3 call for 30 * 4 / 1 = 120 and 80 * 4 / 3 = 106, so 120
    // is needed. Plastic controls are left out, as MeasureRow has totalled theirs.
    int32_t shared = 0;
    for (const YControl* control : Controls()) {
        if (!control->HasVisibleFlag() || control->flags.plastic) continue;
        shared = std::max(shared, Scale(AsRow(Measure(*control, computer)).width, ratio_sum, ShareOf(*control)));
    }
    return std::max(fixed - Spacing() + shared, 0);
}

void YLayoutSideBase::PlaceRow(const YRect& row, int32_t thickness) {
    const Totals totals = MeasureRow(thickness, YSizeComputer::Current);
    const int32_t spacing = Spacing();
    // A row of 205 with a spacing of 5, one fixed control of 40 and two equal shares: fixed is 45
    // + 5 + 5 = 55, the room 205 - 55 + 5 = 155, and the shares 77 and 78. Without enough room the
    // shares are 0 and fixed controls run past the end.
    YShares shares(std::max(row.Width() - totals.fixed + spacing, 0), totals.ratio_sum);
    int32_t x = row.left;
    for (YControl* control : Controls()) {
        if (!control->HasVisibleFlag()) continue;
        const int32_t share = ShareOf(*control);
        const YSize own = control->GetShownSize() + control->layout_border + control->layout_border;
        const int32_t width = share ? shares.Next(share) : AsRow(own).width;
        control->PlaceInCell(AsRow(YRect{x, row.top, x + width - 1, row.bottom}));
        x += width + control->layout_space + spacing;
    }
}

YAdaptSizeFlags YLayoutSideBase::AllStretchFlags() {
    YAdaptSizeFlags all = kYAdaptNone;
    for (YControl* control : Controls()) all = all | StretchFlags(*control);
    return all;
}

// --- a strip along an edge ---

YLayoutSide::YLayoutSide(YSide side)
    : YLayoutSideBase(side == YSide::Left || side == YSide::Right ? YDirection::Vertical : YDirection::Horizontal),
      far_(side == YSide::Right || side == YSide::Bottom) {}

// A text that is alone in its strip makes the strip as thick as it needs at that length.
void YLayoutSide::FitLonePlasticControl(int32_t length) {
    // A hidden second control counts as company too. The result goes into minimal_size, from which
    // Measure takes a plastic control's size, so this has to run before Thickness.
    if (Controls().size() != 1) return;
    YControl& control = *Controls().front();
    if (!control.flags.plastic || !control.HasVisibleFlag()) return;
    const int32_t thickness = control.ComputeOuterPlasticSize(PlasticThickness(), length);
    if (column_) {
        control.minimal_size.width = thickness;
    } else {
        control.minimal_size.height = thickness;
    }
}

void YLayoutSide::ComputeSize(YControl& owner, YLayoutNeeds& needs, YSizeComputer computer) {
    if (!HasVisibleControl()) return;
    if (computer == YSizeComputer::Minimal) FitLonePlasticControl(AsRow(owner.GetZoomedMinimalClientSize()).width);
    const int32_t thickness = Thickness(YSizeComputer::Current);  // as it will be placed
    const Totals totals = MeasureRow(thickness, computer);
    if (thickness < 1) return;

    const int32_t spacing = Spacing();
    // What can be given back is the part of the spacing that enlarges the total: thickness 20 and
    // spacing 5 against a client need of 22 give 3, against 40 they give 0. Take would lower that
    // need, so it comes later.
    const int32_t gap = std::max(std::min(spacing, thickness + spacing - AsRow(needs.client).height), 0);
    needs.Take(AsRow(YSize{0, thickness + spacing}));
    needs.client = needs.client.Max(AsRow(YSize{RowLength(totals.fixed, totals.ratio_sum, computer), 0}));
    YSize& own_gap = far_ ? needs.gap_after : needs.gap_before;
    YSize& other_gap = far_ ? needs.gap_before : needs.gap_after;
    own_gap = AsRow(YSize{0, gap});
    // Gaps along the strip are dropped on both sides, because the strip now lies next to them and
    // that spacing separates something.
    other_gap = AsRow(YSize{0, AsRow(other_gap).height});
}

YRect YLayoutSide::Arrange(YControl&, const YRect& area) {
    YRect rest = AsRow(area), strip = rest;
    FitLonePlasticControl(rest.Width());
    const int32_t thickness = Thickness(YSizeComputer::Current);
    if (thickness < 1) return area;
    if (far_) {
        // Edges are inclusive: in 0 to 99, a far strip of 20 covers 80 to 99, and with a spacing
        // of 5 the rest ends at 74.
        strip.top = strip.bottom - thickness + 1;
        rest.bottom -= thickness + Spacing();
    } else {
        strip.bottom = strip.top + thickness - 1;
        rest.top += thickness + Spacing();
    }
    PlaceRow(strip, thickness);
    return AsRow(rest);
}

YAdaptSizeFlags YLayoutSide::GetAdaptSizeFlags() {
    // More room across the strip would not be used, since its thickness comes from its controls.
    return YAdaptSizeFlags(AllStretchFlags() & (column_ ? kYAdaptHeight : kYAdaptWidth));
}

// --- the whole area ---

void YLayoutClient::ComputeSize(YControl&, YLayoutNeeds& needs, YSizeComputer computer) {
    if (Controls().empty()) return;
    // Happens even when the controls are all hidden, so showing one later doesn't change the gaps.
    needs.ClearGaps();
    if (!HasVisibleControl()) return;
    const int32_t thickness = Thickness(computer);
    const Totals totals = MeasureRow(thickness, computer);
    // Plastic controls with a ratio count at their own length here, so that they aren't asked to
    // fit into nothing.
    const int32_t length = RowLength(totals.fixed + totals.plastic_with_ratio, totals.ratio_sum, computer);
    needs.Take(AsRow(YSize{0, thickness + Spacing()}));
    needs.client = needs.client.Max(AsRow(YSize{length, 0}));
}

YRect YLayoutClient::Arrange(YControl&, const YRect& area) {
    // The controls get the full thickness of the area, not the measured one, and nothing is handed
    // on to later layouts.
    PlaceRow(AsRow(area), AsRow(area).Height());
    return {};
}
