#pragma once

#include <optional>
#include <vector>

#include "ui/gui/control/control.h"

// A grid of switches, each bound to a variable of the owner's. The left button paints cells on, the right one or Ctrl
// off; every edit posts OnNotify. A cell is a YPoint of column and row.
//
//     auto& steps = panel.Add<YCheckGrid>("Steps", YSize{16, 1});
//     for (int i = 0; i < 16; ++i) steps.Bind({i, 0}, &pattern[i]);
class YCheckGrid : public YControlContainer {
public:
    YCheckGrid(YControl* parent, const YString& id, YSize cells, bool no_background = false);

    // Actualise the grid after changing these.
    YRect active_range;  // the cells that can be edited; the others are faint
    std::vector<YString> row_labels, column_labels;
    std::vector<int> marked_rows, marked_columns;
    // Linked grids give their labels equal room, so that their cells line up. Each names the next, the last the first.
    YWeak<YCheckGrid> linked_grid;
    bool allow_off = true;
    bool square_cells = true;  // else circles
    bool compact = false;
    bool toggle_mode = false;                          // the left button flips a cell, and a stroke goes on with that
    bool one_per_row = false, one_per_column = false;  // both: one in the whole grid

    void Resize(YSize cells);                // at least one each way; labels and active range stay
    void Bind(YPoint cell, bool* variable);  // null: the cell is off and stays so
    void MarkColumnZero();                   // adds it to the marked ones, which stay sorted
    virtual void SetCell(YPoint cell, bool on);
    std::optional<YPoint> CellFromPoint(YPoint point);  // within the active range

    YSize GetMinimalSize() override;
    YAdaptSizeFlags GetAdaptSizeFlags() override { return kYAdaptBoth; }
    void Paint(YDrawer& drawer) override;
    bool OnMessage(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, YCursor*& own) override;
    bool HasHelpContent() const override { return true; }
    void GenerateDoc(YXMLItem& doc) override;

private:
    struct Sizes {
        YSize labels;  // the width of the rows', the height of the columns'
        YSize cell;
    };
    struct Geometry;

    Sizes ComputeSizes() const;
    Sizes ComputeLinkedSizes() const;
    Geometry ComputeGeometry() const;
    void PaintLabels(YDrawer& drawer, const Geometry& geometry) const;
    void PaintRuling(YDrawer& drawer, const Geometry& geometry) const;
    void PaintCells(YDrawer& drawer, const Geometry& geometry) const;

    YSize count_;
    std::vector<std::vector<bool*>> cells_;  // row by row
    bool flips_off_ = false;                 // what the last press did in toggle mode
};
