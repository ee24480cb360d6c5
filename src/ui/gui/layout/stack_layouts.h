#pragma once

#include "ui/gui/layout/layout.h"

enum class YDirection { Horizontal, Vertical };
enum class YSide { Left, Right, Top, Bottom };

// Controls in a row or in a column. Those with a layout ratio in that direction share what the others leave; in a
// column a collapsed one takes no share.
class YLayoutSideBase : public YLayout {
public:
    void LoadControlAttributes(YControl& control, YXMLItem& its_element) override;

protected:
    explicit YLayoutSideBase(YDirection direction) : column_(direction == YDirection::Vertical) {}

    // All that follows is written for a row. A column is the same with width and height exchanged, as AsRow does it.
    template <typename Shape>
    Shape AsRow(const Shape& shape) const {
        return column_ ? shape.Transposed() : shape;
    }
    struct Totals {
        int64_t ratio_sum = 0;
        int32_t fixed = 0;  // with all spacing, also that behind the last control
        int32_t plastic_with_ratio = 0;
    };
    bool HasVisibleControl() const;
    int32_t Thickness(YSizeComputer computer) const;
    Totals MeasureRow(int32_t thickness, YSizeComputer computer);
    int32_t RowLength(int32_t fixed, int64_t ratio_sum, YSizeComputer computer) const;
    void PlaceRow(const YRect& row, int32_t thickness);
    YPlastic PlasticThickness() const { return column_ ? YPlastic::WidthForHeight : YPlastic::HeightForWidth; }
    YAdaptSizeFlags AllStretchFlags();

    const bool column_;

private:
    int32_t ShareOf(const YControl& control) const;
};

// A strip along one edge of the area, as thick as its thickest control.
class YLayoutSide : public YLayoutSideBase {
public:
    explicit YLayoutSide(YSide side);

    void ComputeSize(YControl& owner, YLayoutNeeds& needs, YSizeComputer computer) override;
    YRect Arrange(YControl& owner, const YRect& area) override;
    YAdaptSizeFlags GetAdaptSizeFlags() override;

private:
    void FitLonePlasticControl(int32_t length);

    const bool far_;  // right or bottom
};

// Fills the whole area, and leaves nothing to later layouts.
class YLayoutClient : public YLayoutSideBase {
public:
    explicit YLayoutClient(YDirection direction) : YLayoutSideBase(direction) {}

    void ComputeSize(YControl& owner, YLayoutNeeds& needs, YSizeComputer computer) override;
    YRect Arrange(YControl& owner, const YRect& area) override;
    YAdaptSizeFlags GetAdaptSizeFlags() override { return AllStretchFlags(); }
};

template <typename Layout, auto kWhich>
struct YLayoutOfKind : Layout {
    YLayoutOfKind() : Layout(kWhich) {}
};
using YLayoutLeft = YLayoutOfKind<YLayoutSide, YSide::Left>;
using YLayoutRight = YLayoutOfKind<YLayoutSide, YSide::Right>;
using YLayoutTop = YLayoutOfKind<YLayoutSide, YSide::Top>;
using YLayoutBottom = YLayoutOfKind<YLayoutSide, YSide::Bottom>;
using YLayoutHorizontal = YLayoutOfKind<YLayoutClient, YDirection::Horizontal>;
using YLayoutVertical = YLayoutOfKind<YLayoutClient, YDirection::Vertical>;
