/*
 * Keeps controls in rows of cells and works out column widths and row heights in two passes:
 * ComputeSize asks for room, Arrange hands it out. Both begin with MeasureRows, since a plastic
 * control in a mixed row takes its width from the row's height, while rows of plastic controls
 * alone wait until the columns have widths. The row and column figures are scratch values that
 * MeasureRows resets, so none carries over from one pass to the next. The fill position moves on
 * as controls are added and is corrected when rows or columns go.
 */
#include "ui/gui/layout/grid_layout.h"

#include <algorithm>

#include "ui/gui/xml_attributes.h"

namespace {

constexpr int32_t kMaxCells = 4096;  // in either direction, where a description asks for them

// Adds up in 64 bits, since thousands of sizes or ratios could pass 32. The field may be a member
// pointer or a callable.
template <typename Items, typename Field>
int64_t Sum(const Items& items, Field field) {
    int64_t sum = 0;
    for (const auto& item : items) sum += std::invoke(field, item);
    return sum;
}

// A control that spans rows would otherwise force its full height on the first of them. A span of
// 0 or less counts as one row, as it does in PlaceCells.
bool SetsRowHeight(const YControl& control) { return control.HasVisibleFlag() && control.layout_span.height < 2; }

YSize BorderedSize(const YControl& control) {
    return control.GetShownSize() + control.layout_border + control.layout_border;
}

void Raise(int32_t& value, int32_t at_least) { value = std::max(value, at_least); }

}  // namespace

// --- filling ---

void YLayoutGrid::SetColumnCount(int32_t count) {
    column_count_ = std::clamp(count, 0, kMaxCells);
    for (Row& row : rows_) {
        for (; std::ssize(row.cells) > column_count_; row.cells.pop_back()) {
            // The base Remove is enough, as the cell is popped next. The override would find the
            // control in its cell and could erase the very row that is being walked.
            if (row.cells.back()) YLayout::Remove(*row.cells.back());
        }
    }
    // Going from 4 columns to 2 with the position at {3, 1} moves it to {0, 2}, which may lie
    // behind the last row.
    if (fill_.x > 0 && fill_.x >= column_count_) fill_ = {0, fill_.y + 1};
}

void YLayoutGrid::SetRowCount(int32_t count) {
    rows_.resize(static_cast<size_t>(std::clamp(count, 0, kMaxCells)));
    if (fill_.y >= GetRowCount()) fill_ = {0, GetRowCount()};
}

void YLayoutGrid::NewRow() {
    fill_ = {0, GetRowCount()};
    rows_.emplace_back();
}

// Creates a row when the position moves through it, not when it arrives there, so an exactly
// filled grid ends without an empty row. With 3 columns, {2, 0} becomes {0, 1} although row 1 may
// not exist yet.
void YLayoutGrid::AdvanceCell() {
    if (fill_.y == GetRowCount()) NewRow();
    if (++fill_.x >= column_count_) fill_ = {0, fill_.y + 1};
}

void YLayoutGrid::SetCell(int32_t column, int32_t row, YControl& control) {
    // Comes first: it can take the control out of this very grid and so erase a row, which is why
    // the row count is read afterwards.
    AddControl(control);
    if (row >= GetRowCount()) rows_.resize(static_cast<size_t>(row) + 1);
    std::vector<YControl*>& cells = rows_[row].cells;
    if (column >= std::ssize(cells)) cells.resize(static_cast<size_t>(column) + 1);
    // The cell already holds the new control, so the former one just has to leave the base's list.
    if (YControl* former = std::exchange(cells[column], &control)) YLayout::Remove(*former);
}

void YLayoutGrid::Append(YControl& control) {
    SetCell(fill_.x, fill_.y, control);
    AdvanceCell();
}

// To skip the right cells, this has to follow the adding of the control, when its first cell is
// already passed. Added at column 0 of 4 with a span of 3, it moves the position from 1 to 3.
void YLayoutGrid::SetSpan(YControl& control, int32_t columns, bool advance) {
    control.layout_span.width = std::clamp(columns, 1, kMaxCells);
    for (int32_t i = 1; advance && i < control.layout_span.width; ++i) AdvanceCell();
}

void YLayoutGrid::Remove(YControl& control) {
    // Throws for a control of another layout before a cell is touched.
    YLayout::Remove(control);
    for (int32_t y = 0; y < GetRowCount(); ++y) {
        std::vector<YControl*>& cells = rows_[y].cells;
        const auto cell = std::ranges::find(cells, &control);
        if (cell == cells.end()) continue;
        *cell = nullptr;
        // A row left without controls is erased, and the position follows: {1, 2} becomes {1, 1}
        // when row 0 goes. If it stood in the erased row, it returns to column 0.
        if (std::ranges::count(cells, nullptr) < std::ssize(cells)) return;
        rows_.erase(rows_.begin() + y);
        if (y == fill_.y) fill_.x = 0;
        if (y < fill_.y) --fill_.y;
        return;
    }
}

void YLayoutGrid::LoadFromXml(YXMLItem& element) {
    YLayout::LoadFromXml(element);
    if (const auto columns = YIntegerAttribute(element, "columns")) SetColumnCount(*columns);
    if (const auto rows = YIntegerAttribute(element, "rows")) SetRowCount(*rows);
    YReadAttribute(element, "verticalfill", vertical_fill);
    YReadAttribute(element, "columnspancount", column_span_count);
}

void YLayoutGrid::LoadControlAttributes(YControl& control, YXMLItem& its_element) {
    if (const auto span = YIntegerAttribute(its_element, "hspan")) SetSpan(control, *span);
    YReadAttribute(its_element, "vspan", control.layout_span.height);
}

// --- what both passes do ---

// Column by column, since a span takes what the columns before it have come to.
template <typename Visit>
void YLayoutGrid::ForEachCell(Visit visit) {
    // The cells handed out refer into columns_ and rows_, so a visitor must not resize either.
    columns_.resize(static_cast<size_t>(column_count_));
    for (int32_t x = 0; x < column_count_; ++x) {
        for (Row& row : rows_) {
            if (x >= std::ssize(row.cells) || !row.cells[x]) continue;
            // A span is cut at the last column: 5 from column 2 of 4 becomes 2. At least one
            // column remains, so visitors may use columns[0].
            const int32_t span = std::clamp(row.cells[x]->layout_span.width, 1, column_count_ - x);
            visit(Cell{*row.cells[x], row, std::span(columns_).subspan(x, span)});
        }
    }
}

template <typename Height>
void YLayoutGrid::MeasureRows(Height height_of) {
    std::ranges::fill(columns_, Column{});
    for (Row& row : rows_) {
        row.height = row.ratio = 0;
        // Stays true in a row where no visible control sets the height; such a row keeps height 0
        // and takes neither room nor spacing.
        row.all_plastic = true;
    }
    ForEachCell([&](const Cell& cell) {
        if (!SetsRowHeight(cell.control)) return;
        if (!cell.control.flags.plastic) cell.row.all_plastic = false;
        Raise(cell.row.height, height_of(cell.control));
        Raise(cell.row.ratio, Ratio(cell.control).height);
    });
}

// Runs once the columns have widths. The earlier heights are dropped first, because Raise could
// not lower them.
void YLayoutGrid::MeasurePlasticRows() {
    for (Row& row : rows_) {
        if (row.all_plastic) row.height = 0;
    }
    ForEachCell([&](const Cell& cell) {
        if (!cell.row.all_plastic || !SetsRowHeight(cell.control)) return;
        Raise(cell.row.height, cell.control.ComputeOuterPlasticSize(YPlastic::HeightForWidth, cell.columns[0].width));
    });
}

// What a spanning control needs beyond its fixed columns goes to those that stretch. False when none does.
bool YLayoutGrid::GrowStretchingColumns(std::span<Column> columns, int32_t width) {
    const auto first = std::ranges::find_if(columns, &Column::ratio);
    if (first == columns.end()) return false;
    if (Sum(std::span(columns.begin(), first + 1), &Column::width) >= width) return true;
    // Widths 40, 10, 10 with ratios 0, 100, 300 and a need of 240: the fixed column leaves 200, so
    // the others are raised to 50 and 150. Fixed columns have a share of 0 and stay as they are.
    const int64_t ratio_sum = Sum(columns, &Column::ratio);
    for (const Column& column : columns) width -= column.ratio ? 0 : column.width;
    for (Column& column : columns) Raise(column.width, Scale(width, column.ratio, ratio_sum));
    return true;
}

// With 4 columns repeating after 2, columns 0 and 2 correspond. If 0 is fixed at 80 and 2
// stretches from 50, 2 becomes fixed at 80. A column that is already fixed keeps its width, even
// below the widest.
void YLayoutGrid::EqualizeRepeatedColumns() {
    if (column_span_count <= 0 || column_span_count >= column_count_) return;
    for (int32_t first = 0; first < column_span_count; ++first) {
        int32_t widest = 0;
        bool one_is_fixed = false;
        for (int32_t x = first; x < column_count_; x += column_span_count) {
            Raise(widest, columns_[x].width);
            one_is_fixed |= columns_[x].ratio == 0;
        }
        for (int32_t x = first; one_is_fixed && x < column_count_; x += column_span_count) {
            if (columns_[x].ratio) columns_[x] = {.width = widest};
        }
    }
}

// With the spacing behind each row; rows without a height take none.
int32_t YLayoutGrid::SpacedHeight() const {
    // Heights 20, 0 and 30 with a spacing of 5 come to 25 + 0 + 35 = 60.
    const int32_t spacing = Spacing();
    return static_cast<int32_t>(Sum(rows_, [&](const Row& row) { return row.height > 0 ? row.height + spacing : 0; }));
}

// --- measuring ---

// False when no control counts.
bool YLayoutGrid::MeasureColumns(YSizeComputer computer) {
    // Rows of plastic controls alone have no say in the widths, since their heights are derived
    // from them.
    const auto counts = [](const Cell& cell) { return !cell.row.all_plastic && cell.control.HasVisibleFlag(); };
    bool any = false;
    ForEachCell([&](const Cell& cell) {
        any |= counts(cell);
        if (!counts(cell) || cell.columns.size() > 1) return;
        Column& column = cell.columns[0];
        if (cell.control.flags.plastic) {
            Raise(column.width, cell.control.ComputeOuterPlasticSize(YPlastic::WidthForHeight, cell.row.height));
        } else {
            Raise(column.width, Measure(cell.control, computer).width);
            Raise(column.ratio, Ratio(cell.control).width);
        }
    });
    // Spanning controls come second, when the columns have what single cells need and just the
    // lack has to be spread.
    ForEachCell([&](const Cell& cell) {
        if (!counts(cell) || cell.columns.size() < 2) return;
        const int32_t width = Measure(cell.control, computer).width;
        const int64_t total = Sum(cell.columns, &Column::width);
        if (GrowStretchingColumns(cell.columns, width) || total >= width) return;
        // Sharing in proportion to widths of 0 would give nothing, so the first column takes the
        // whole need.
        if (total == 0) {
            cell.columns[0] = {width, Ratio(cell.control).width};
        } else {
            // Columns of 30 and 60 under a control of 120 lack 30 and get 10 and 20 more.
            YShares lacking(width - static_cast<int32_t>(total), total);
            for (Column& column : cell.columns) column.width += lacking.Next(column.width);
        }
    });
    return any;
}

void YLayoutGrid::ComputeSize(YControl&, YLayoutNeeds& needs, YSizeComputer computer) {
    // As they are placed: only rows that share the height can be lower than their controls, which a zoom makes higher
    // than they must be.
    const YSizeComputer of_rows = vertical_fill ? computer : YSizeComputer::Current;
    MeasureRows([&](const YControl& control) { return Measure(control, of_rows).height; });
    if (!MeasureColumns(computer)) return;

    // Stretching columns keep their proportions, and none is below its need.
    const int64_t ratio_sum = Sum(columns_, &Column::ratio);
    // Widths 30 and 50 with ratios 100 and 300: the first calls for 30 * 400 / 100 = 120 in total,
    // the second for 66, so 120 is shared as 30 and 90. Fixed columns yield 0 through the zero
    // denominator.
    int32_t shared = 0;
    for (const Column& column : columns_) Raise(shared, Scale(column.width, ratio_sum, column.ratio));
    for (Column& column : columns_) {
        if (column.ratio) column.width = Scale(shared, column.ratio, ratio_sum);
    }
    MeasurePlasticRows();
    EqualizeRepeatedColumns();

    const int32_t spacing = Spacing(), height = std::max(SpacedHeight(), spacing);
    const auto width = Sum(columns_, &Column::width) + (column_count_ - 1) * Spacing(YStdMetric::DefGridLayoutSpace);
    // Just the part of the spacing that enlarges the total need can be given back: with a spacing
    // of 6, a height of 46 and 43 already needed by the client, that is 3. It has to precede Take,
    // which lowers the client's need.
    needs.gap_before = {0, std::max(std::min(spacing, height - needs.client.height), 0)};
    needs.gap_after.width = 0;
    needs.Take({0, height});
    Raise(needs.client.width, static_cast<int32_t>(width));
}

YAdaptSizeFlags YLayoutGrid::GetAdaptSizeFlags() {
    YAdaptSizeFlags all = kYAdaptNone;
    ForEachCell([&](const Cell& cell) { all = all | StretchFlags(cell.control); });
    // Without vertical_fill the rows keep their own heights, so extra height isn't asked for.
    return YAdaptSizeFlags(all & (vertical_fill ? kYAdaptBoth : kYAdaptWidth));
}

// --- placing ---

void YLayoutGrid::ShareHeight(int32_t height) {
    const int32_t spacing = Spacing();
    // One spacing more, because the loop takes one off for the last row too. In a height of 100
    // with a spacing of 5, a fixed row of 20 and two of equal ratio, 105 - 25 - 5 - 5 leaves 70,
    // so 35 for each.
    height += spacing;
    for (const Row& row : rows_) {
        if (row.ratio || row.height > 0) height -= spacing + (row.ratio ? 0 : row.height);
    }
    YShares shares(std::max(height, 0), Sum(rows_, &Row::ratio));
    for (Row& row : rows_) {
        if (row.ratio) row.height = shares.Next(row.ratio);
    }
}

// Unlike measuring, this counts hidden controls too, so that columns don't jump when one is hidden.
void YLayoutGrid::MeasureColumnsToPlace() {
    const auto fixed_width = [](const Cell& cell) {
        if (!cell.control.flags.plastic) return BorderedSize(cell.control).width;
        return cell.control.ComputeOuterPlasticSize(YPlastic::WidthForHeight, cell.row.height);
    };
    std::vector<bool> spanned(static_cast<size_t>(column_count_));
    ForEachCell([&](const Cell& cell) {
        if (cell.row.all_plastic) return;
        Column& column = cell.columns[0];
        if (cell.columns.size() > 1) {
            spanned[&column - columns_.data()] = true;
        } else if (cell.control.flags.plastic || Ratio(cell.control).width == 0) {
            Raise(column.width, fixed_width(cell));
        } else {
            // Adds no width: that comes from the share, and a fixed control in the same column
            // sets its lower bound.
            Raise(column.ratio, Ratio(cell.control).width);
        }
    });
    for (int32_t x = 0; x < column_count_; ++x) {
        const bool empty = columns_[x].width == 0 && columns_[x].ratio == 0;
        // Such a column takes up spare room. Widths 50, 0, 0 without spans: column 1 stretches,
        // but column 2 doesn't, since its neighbour's width is 0.
        if (empty && (spanned[x] || (x > 0 && columns_[x - 1].width > 0))) columns_[x].ratio = 100;
    }
    ForEachCell([&](const Cell& cell) {
        if (cell.columns.size() < 2 || Ratio(cell.control).width != 0) return;
        const int32_t width = fixed_width(cell), span = static_cast<int32_t>(cell.columns.size());
        const auto lacking = static_cast<int32_t>(width - Sum(cell.columns, &Column::width));
        if (GrowStretchingColumns(cell.columns, width) || lacking <= 0) return;
        // A lack of 10 over 3 columns adds 4, 3 and 3, whereas measuring spreads it by width.
        for (Column& column : cell.columns) column.width += lacking / span;
        cell.columns[0].width += lacking % span;
    });
}

void YLayoutGrid::PlaceCells(const YRect& area) {
    const int32_t row_spacing = Spacing(), column_spacing = Spacing(YStdMetric::DefGridLayoutSpace);
    const auto extent = [](auto items, auto field, int32_t first, int32_t span, int32_t spacing) {
        // The span is cut at the grid's edge, and the spacing inside it belongs to the cell:
        // columns of 40 and 60 with a spacing of 5 make 105.
        span = std::clamp(span, 1, static_cast<int32_t>(items.size()) - first);
        return static_cast<int32_t>(Sum(items.subspan(first, span), field)) + (span - 1) * spacing;
    };
    YPoint corner = area.TopLeft();
    for (int32_t y = 0; y < GetRowCount(); ++y) {
        const Row& row = rows_[y];
        if (row.height <= 0) continue;
        corner.x = area.left;
        for (int32_t x = 0; x < column_count_ && x < std::ssize(row.cells); ++x) {
            if (YControl* control = row.cells[x]) {
                const YSize span = control->layout_span;
                control->PlaceInCell(
                    YRect::At(corner, {extent(std::span(columns_), &Column::width, x, span.width, column_spacing),
                                       extent(std::span(rows_), &Row::height, y, span.height, row_spacing)}));
            }
            // Empty cells move the corner too, which keeps the columns aligned.
            corner.x += columns_[x].width + column_spacing;
        }
        corner.y += row.height + row_spacing;
    }
}

YRect YLayoutGrid::Arrange(YControl&, const YRect& area) {
    MeasureRows([](const YControl& control) { return BorderedSize(control).height; });
    if (vertical_fill) ShareHeight(area.Height());
    MeasureColumnsToPlace();
    // Precedes the reckoning of room, because a column that becomes fixed here must come off the
    // room and out of the ratio sum.
    EqualizeRepeatedColumns();

    int32_t room = area.Width() - (column_count_ - 1) * Spacing(YStdMetric::DefGridLayoutSpace);
    for (const Column& column : columns_) room -= column.ratio ? 0 : column.width;
    YShares shares(room, Sum(columns_, &Column::ratio));
    for (Column& column : columns_) {
        // The width found so far is the lower bound, so in a narrow area the columns can run past
        // its right edge.
        if (column.ratio) column.width = shares.Next(column.ratio, column.width);
    }
    MeasurePlasticRows();
    PlaceCells(area);
    // Includes the spacing behind the last row, so the next layout starts beyond it.
    return {area.left, area.top + SpacedHeight(), area.right, area.bottom};
}
