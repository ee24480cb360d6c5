#pragma once

#include <array>

#include "ui/gui/layout/stack_layouts.h"

enum class YCorner { TopLeft, TopRight, BottomLeft, BottomRight };

// A frame around what follows: a column on either side, a row above and below, and a control in each corner. Scroll
// bars and zoomers lie in one. Controls join one of its four parts, or SetCorner; Add does nothing.
class YLayoutCorner : public YLayout {
public:
    YLayoutVertical left, right;
    YLayoutHorizontal top, bottom;

    void SetCorner(YCorner corner, YControl* control);
    void Remove(YControl& control) override;

    void LoadControlAttributes(YControl& control, YXMLItem& its_element) override;
    void ComputeSize(YControl& owner, YLayoutNeeds& needs, YSizeComputer computer) override;
    YRect Arrange(YControl& owner, const YRect& area) override;
    YAdaptSizeFlags GetAdaptSizeFlags() override;

private:
    struct Parts {
        YSize before, after;  // the thickness of left and top, of right and bottom
        YSize needed;         // the length of the rows and of the columns
    };

    void Append(YControl&) override {}
    YControl*& At(YCorner corner) { return corners_[static_cast<size_t>(corner)]; }
    Parts ComputeParts(YControl& owner);

    std::array<YControl*, 4> corners_{};
};
