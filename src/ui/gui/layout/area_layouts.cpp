/*
 * Two layouts that deal with an area as a whole: one cuts a margin off and passes on the rest, the
 * other gives everything to one page. What Arrange returns is the area that is still free.
 */
#include "ui/gui/layout/area_layouts.h"

#include <algorithm>

#include "base/core/error.h"
#include "ui/gui/xml_attributes.h"

void YLayoutOccupyBorder::Append(YControl&) { YThrowNotImplemented("add control to occupy-space layout"); }

void YLayoutOccupyBorder::LoadFromXml(YXMLItem& element) {
    YLayout::LoadFromXml(element);
    YReadAttribute(element, "x1", before_.width);
    YReadAttribute(element, "y1", before_.height);
    YReadAttribute(element, "x2", after_.width);
    YReadAttribute(element, "y2", after_.height);
}

void YLayoutOccupyBorder::ComputeSize(YControl&, YLayoutNeeds& needs, YSizeComputer) {
    const YSize borders = before_ + after_;
    needs.Take(borders);
    needs.client.height = std::max(needs.client.height, borders.height);
    needs.ClearGaps();
}

YRect YLayoutOccupyBorder::Arrange(YControl&, const YRect& area) {
    const int32_t left = area.left + before_.width, top = area.top + before_.height;
    // Margins wider than the area leave nothing, but never a negative size: between 0 and 10,
    // margins of 8 and 6 give 8 for both sides.
    return {left, top, std::max(left, area.right - after_.width), std::max(top, area.bottom - after_.height)};
}

void YLayoutSwitch::ComputeSize(YControl&, YLayoutNeeds& needs, YSizeComputer computer) {
    const auto counts = [&](const YControl& control) { return include_hidden || control.HasVisibleFlag(); };
    YSize size;
    // The height has to be known first, because a plastic page's width depends on it. With pages
    // 100 and 160 high, each plastic one is asked for its width at 160.
    for (const YControl* control : Controls()) {
        if (counts(*control)) size.height = std::max(size.height, Measure(*control, computer).height);
    }
    for (YControl* control : Controls()) {
        if (!counts(*control)) continue;
        size.width = std::max(size.width, control->flags.plastic
                                              ? control->ComputeOuterPlasticSize(YPlastic::WidthForHeight, size.height)
                                              : Measure(*control, computer).width);
    }
    needs.client = needs.client.Max(size);
    needs.ClearGaps();
}

YRect YLayoutSwitch::Arrange(YControl&, const YRect& area) {
    const auto page = std::ranges::find_if(Controls(), &YControl::HasVisibleFlag);
    // With no visible page the area stays free; otherwise nothing is left of it.
    if (page == Controls().end()) return area;
    (*page)->PlaceInCell(area);
    return {};
}

YAdaptSizeFlags YLayoutSwitch::GetAdaptSizeFlags() {
    YAdaptSizeFlags all = kYAdaptNone;
    // Hidden pages count here whatever include_hidden says.
    for (YControl* control : Controls()) all = all | control->GetAdaptSizeFlags();
    return all;
}
