#pragma once

#include <optional>
#include <vector>

#include "ui/controls/basic/panel.h"
#include "ui/controls/containers/splitter_axis.h"

// Children in a grid of cells (column, row), between bars that the user drags. Columns and rows keep their shares when
// the splitter is resized.
//
//     splitter.SetDimensions({2, 1});
//     splitter.SetControl({0, 0}, &splitter.Add<YTreeControl>("Folders"));
class YSplitter : public YPanel {
public:
    explicit YSplitter(YControl* parent, const YString& id = {});

    int bar_margin = 2;  // on either side of a bar: takes the mouse, but isn't painted

    void SetDimensions(YSize columns_and_rows);
    void SetControl(YPoint cell, YControl* child);  // its layout ratios become the shares of its column and row
    YControl* GetControl(YPoint cell) const { return cells_[cell.y][cell.x].control; }
    bool SetCellExpanded(YPoint cell, bool expanded);  // answers whether that is a change
    void FitCellToControl(const YControl& child);
    YSplitterAxis& Columns() { return columns_; }
    YSplitterAxis& Rows() { return rows_; }

    void LoadFromXml(YXMLItem& element) override;
    YSize GetMinimalSize() override;
    YAdaptSizeFlags GetAdaptSizeFlags() override;
    void RecalculateLayout() override;
    void Paint(YDrawer& drawer) override;
    bool OnMessage(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, YCursor*& own) override;
    bool HasHelpContent() const override { return true; }
    bool SaveState(YXMLItem& state) override;
    void LoadState(YXMLItem& state) override;

private:
    struct Cell {
        YWeak<YControl> control;
        bool expanded = true;
    };
    // Each bar by the column or row before it. At a crossing there are both.
    struct Bars {
        std::optional<int> column, row;

        explicit operator bool() const { return column || row; }
    };

    template <typename Visit>
    void ForEachCell(Visit visit);
    void ComputeMinimums();
    YPoint ToGrid(YPoint point) const { return point - GetRectangle().TopLeft(); }
    Bars GetBarsAt(YPoint point) const;
    void BeginDrag(YPoint point);
    void DragBars(YPoint point);

    std::vector<std::vector<Cell>> cells_;  // by row
    YSplitterAxis columns_, rows_;
    Bars dragged_;
    YPoint grab_offset_;  // of the pointer in these bars
};
