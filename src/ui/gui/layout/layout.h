#pragma once

#include <span>
#include <vector>

#include "ui/graphics/geometry.h"
#include "ui/gui/control/control.h"

// Which of a control's sizes a layout reckons with.
enum class YSizeComputer { Minimal, Current };

// What the layouts of one control have asked for so far; each adds its own.
struct YLayoutNeeds {
    YSize taken;   // by strips, borders and spacing
    YSize client;  // what must fit into the area that remains
    // The spacing between the layouts and that area, to the left and top, and to the right and bottom. It is given
    // back when nothing lies there.
    YSize gap_before, gap_after;

    void Take(YSize size) {
        taken = taken + size;
        client = (client - size).Max({});
    }
    void ClearGaps() { gap_before = gap_after = {}; }
};

// Arranges some children of the control that owns it (YControl::AddLayout), in two passes: bottom-up it tells what it
// needs, top-down it gives each of them a cell. The kinds are in stack_layouts.h, grid_layout.h, corner_layout.h and
// area_layouts.h.
class YLayout : public YObject {
public:
    YLayout() = default;
    ~YLayout() override;
    YLayout(const YLayout&) = delete;
    YLayout& operator=(const YLayout&) = delete;

    int32_t layout_space = 0;      // between neighbours, on top of the style's
    YSize default_border{-1, -1};  // what isn't negative becomes the layout border of controls that are added

    // Gives the control the next place, and hands it back. A control leaves its layout when it is deleted.
    template <typename Control>
    Control& Add(Control& control) {
        Append(control);
        return control;
    }
    virtual void Remove(YControl& control);  // throws for one that isn't here
    virtual void SetSpan(YControl&, int32_t /*columns*/, bool /*advance*/ = true) {}
    std::span<YControl* const> Controls() const { return controls_; }
    void ShowOnly(YControl* control, bool actualise = true);  // null hides them all

    virtual void LoadFromXml(YXMLItem& element);
    virtual void LoadControlAttributes(YControl&, YXMLItem& /*its_element*/) {}

    virtual void ComputeSize(YControl& /*owner*/, YLayoutNeeds&, YSizeComputer) {}
    virtual YRect Arrange(YControl& /*owner*/, const YRect& area) { return area; }  // answers what is left
    virtual YAdaptSizeFlags GetAdaptSizeFlags() { return kYAdaptNone; }

protected:
    virtual void Append(YControl& control) { AddControl(control); }
    void AddControl(YControl& control);

    int32_t Spacing(YStdMetric metric = YStdMetric::DefLayoutSpace) const;  // 0 without a control
    static YSize Measure(const YControl& control, YSizeComputer computer);  // with its layout border
    static YSize Ratio(const YControl& control) { return control.layout_ratio.Max({}); }
    // The directions in which the control stretches and has a use for the room.
    static YAdaptSizeFlags StretchFlags(YControl& control);
    // size * numerator / denominator, without an overflow; 0 where the denominator is.
    static int32_t Scale(int32_t size, int64_t numerator, int64_t denominator);

private:
    std::vector<YControl*> controls_;
};

// Hands out room by ratios, one after another, so that the last share gets what rounding has left.
class YShares {
public:
    YShares(int32_t room, int64_t ratio_sum) : room_(room), ratio_sum_(ratio_sum) {}

    int32_t Next(int32_t ratio, int32_t at_least = 0);

private:
    int64_t room_, ratio_sum_;
};
