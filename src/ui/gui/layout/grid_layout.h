#pragma once

#include "ui/gui/layout/layout.h"

// Rows and columns, filled row by row, from the top of the area. A column is as wide as its widest fixed control;
// columns with a layout ratio share the rest. A control may span several (SetSpan, YControl::layout_span); whoever lets
// one span rows leaves the cells below it empty.
class YLayoutGrid : public YLayout {
public:
    explicit YLayoutGrid(int32_t columns = 1) { SetColumnCount(columns); }

    bool vertical_fill = false;     // rows with a layout ratio share the area's height
    int32_t column_span_count = 0;  // the columns repeat after so many; those that correspond stretch all or none

    int32_t GetColumnCount() const { return column_count_; }
    int32_t GetRowCount() const { return static_cast<int32_t>(rows_.size()); }
    void SetColumnCount(int32_t count);
    void SetRowCount(int32_t count);
    void NewRow();
    void AdvanceCell();  // leaves it empty
    void SetCell(int32_t column, int32_t row, YControl& control);
    // With `advance` the cells that the control covers are skipped.
    void SetSpan(YControl& control, int32_t columns, bool advance = true) override;
    void Remove(YControl& control) override;

    void LoadFromXml(YXMLItem& element) override;
    void LoadControlAttributes(YControl& control, YXMLItem& its_element) override;
    void ComputeSize(YControl& owner, YLayoutNeeds& needs, YSizeComputer computer) override;
    YRect Arrange(YControl& owner, const YRect& area) override;
    YAdaptSizeFlags GetAdaptSizeFlags() override;

private:
    struct Row {
        std::vector<YControl*> cells;  // null: empty; there may be fewer than columns
        // Worked out by each pass.
        int32_t height = 0;
        int32_t ratio = 0;
        bool all_plastic = true;  // its height follows from the columns' widths
    };
    struct Column {
        int32_t width = 0;
        int32_t ratio = 0;
    };
    struct Cell {
        YControl& control;
        Row& row;
        std::span<Column> columns;  // those that it spans
    };

    void Append(YControl& control) override;
    template <typename Visit>
    void ForEachCell(Visit visit);
    template <typename Height>
    void MeasureRows(Height height_of);
    void MeasurePlasticRows();
    void ShareHeight(int32_t height);
    void MeasureColumnsToPlace();
    bool MeasureColumns(YSizeComputer computer);
    void EqualizeRepeatedColumns();
    void PlaceCells(const YRect& area);
    int32_t SpacedHeight() const;
    static bool GrowStretchingColumns(std::span<Column> columns, int32_t width);

    std::vector<Row> rows_;
    std::vector<Column> columns_;  // worked out by each pass
    int32_t column_count_ = 0;
    YPoint fill_;  // the cell that Add fills next; its row may be the one behind the last
};
