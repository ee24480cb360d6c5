#pragma once

#include "ui/gui/markup/background.h"

// <td>
class YSTMLTableCell : public YSTMLContainer {
public:
    int Inset() const { return background.border + padding; }

    YSize Measure(const YSTMLContext& context, int room) const override;
    int GetMinimalWidth(const YSTMLContext& context) const override;
    int GetMinimalHeight(const YSTMLContext& context) const override;
    void Paint(const YSTMLContext& context, const YRect& rect, bool inverted) const override;

    YSTMLSize width;        // not given: an equal share of what the others leave
    bool autosize = false;  // as wide as its contents, whatever `width` says
    int padding = 2;
    YVerticalObjectLayout valign = YVerticalObjectLayout::Top;
    YSTMLBackground background;

private:
    int GetHeight(const YSTMLContext& context, YSize room) const override;
};

// <tr>: cells side by side. Each row divides its width by itself; a table has no columns.
class YSTMLTableRow : public YSTMLItem {
public:
    YSTMLTableCell& AddCell() { return *cells_.emplace_back(std::make_unique<YSTMLTableCell>()); }
    YSTMLTableCell* LastCell() { return cells_.empty() ? nullptr : cells_.back().get(); }

    YSize Measure(const YSTMLContext& context, int width) const override;
    int GetMinimalWidth(const YSTMLContext& context) const override;
    int GetMinimalHeight(const YSTMLContext& context) const override;
    bool CanWrap() const override;
    void AppendPlainText(YString& text) const override;
    void Paint(const YSTMLContext& context, const YRect& rect, bool inverted) const override;

    YSTMLSize height;
    int padding = 0;
    int cell_spaces = 0;  // between neighbours
    YSTMLBackground background;

private:
    struct Column;

    int GetHeight(const YSTMLContext& context, YSize room) const override;
    int Inset() const { return background.border + padding; }
    int64_t WidthAroundCells() const;
    std::vector<Column> DivideWidth(const YSTMLContext& context, int width) const;

    std::vector<std::unique_ptr<YSTMLTableCell>> cells_;
};
