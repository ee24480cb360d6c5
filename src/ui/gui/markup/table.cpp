/*
 * Measures, arranges and paints rows of cells. A cell is a container with an inset around it,
 * which it takes off the room before it asks the container and adds to the answer. A row splits
 * its width in DivideWidth; arranging and painting both go through that, so cells are painted at
 * the widths they were arranged for. A different split in one of them would break this.
 */
#include "ui/gui/markup/table.h"

#include <optional>

YSize YSTMLTableCell::Measure(const YSTMLContext& context, int room) const {
    return YSTMLContainer::Measure(context, room - 2 * Inset()) + YSize{2 * Inset(), 2 * Inset()};
}

int YSTMLTableCell::GetMinimalWidth(const YSTMLContext& context) const {
    return std::max(YSTMLContainer::GetMinimalWidth(context), width.FixedWidth(context.drawer)) + 2 * Inset();
}

int YSTMLTableCell::GetMinimalHeight(const YSTMLContext& context) const {
    return YSTMLContainer::GetMinimalHeight(context) + 2 * Inset();
}

int YSTMLTableCell::GetHeight(const YSTMLContext& context, YSize room) const {
    return YSTMLContainer::GetHeight(context, room - YSize{2 * Inset(), 2 * Inset()}) + 2 * Inset();
}

void YSTMLTableCell::Paint(const YSTMLContext& context, const YRect& rect, bool inverted) const {
    inverted = background.Paint(context.drawer, rect, inverted);
    YRect inner = rect.Deflated(Inset());
    // The top at which the contents end exactly at the bottom, which is inclusive. With inner from
    // 2 to 97 and contents 40 high it is 58, and centring gives (2 + 58 + 1) / 2 = 30, which
    // leaves 28 above and below. The max keeps contents that are too tall from starting above the
    // inner area.
    const int lowest_top = inner.bottom + 1 - (Height() - 2 * Inset());
    if (valign == YVerticalObjectLayout::Center) inner.top = std::max(inner.top, (inner.top + lowest_top + 1) / 2);
    if (valign == YVerticalObjectLayout::Bottom) inner.top = std::max(inner.top, lowest_top);
    YSTMLContainer::Paint(context, inner, inverted);
}

// A cell's part of its row.
struct YSTMLTableRow::Column {
    // How much the cells with shares must have together for this one to get `need`.
    int64_t SharedWidthFor(int need) const { return *share > 0 ? (int64_t{need} * 100 + *share - 1) / *share : 0; }

    const YSTMLTableCell* cell;
    int width = 0;
    std::optional<int> share;  // per cent of what the cells of fixed width leave; those have none
};

int64_t YSTMLTableRow::WidthAroundCells() const { return cell_spaces * (std::ssize(cells_) - 1) + 2 * Inset(); }

// Cells of fixed or automatic width come first, as shares are parts of what those leave. Of 200
// without insets or spaces, a fixed cell of 50 leaves 150; a share of 40 per cent gets 60, and two
// cells without a width split the other 60 per cent and get 45 each.
std::vector<YSTMLTableRow::Column> YSTMLTableRow::DivideWidth(const YSTMLContext& context, int width) const {
    std::vector<Column> columns;
    columns.reserve(cells_.size());
    int64_t shared = width - WidthAroundCells(), percent_left = 100;
    int unsized = 0;
    for (const auto& cell : cells_) {
        Column& column = columns.emplace_back(Column{cell.get(), 0, {}});
        if (cell->autosize) {  // its inset counts twice, and texts are written for that
            column.width = YSTMLBounded(cell->Measure(context, kYSTMLUnbounded).width + 2 * cell->Inset());
        } else if (cell->width.IsFixed()) {
            column.width = cell->width.FixedWidth(context.drawer) + 2 * cell->Inset();
        } else {
            column.share = cell->width.value;
            percent_left -= *column.share;
            if (column.share == 0) ++unsized;
        }
        shared -= column.width;
    }
    for (Column& column : columns) {
        // Fixed cells have no share, and an empty optional isn't equal to 0, so only cells without
        // a width get here. Dividing by the number still waiting spreads the rounding: three such
        // cells alone get 33, 33 and 34 per cent.
        if (column.share == 0) {
            column.share = YSTMLBounded(percent_left / unsized);
            percent_left -= *column.share;
            --unsized;
        }
        if (column.share) column.width = YSTMLBounded(int64_t{*column.share} * YSTMLBounded(shared) / 100);
    }
    return columns;
}

YSize YSTMLTableRow::Measure(const YSTMLContext& context, int width) const {
    if (height.IsFixed()) return {GetMinimalWidth(context), GetMinimalHeight(context)};
    int64_t fixed = WidthAroundCells(), shared = 0;
    int tallest = 0;
    for (const Column& column : DivideWidth(context, width)) {
        const YSize size = column.cell->Measure(context, column.width);
        tallest = std::max(tallest, size.height);
        if (column.share) {
            // One shared width has to satisfy all shares at once, so the largest demand counts,
            // not the sum. A share of 30 that needs 50 asks for 167, as 166 would give only 49.
            shared = std::max(shared, column.SharedWidthFor(size.width));
        } else {
            fixed += column.width;
        }
    }
    return {YSTMLBounded(fixed + shared), tallest + 2 * Inset()};
}

int YSTMLTableRow::GetMinimalWidth(const YSTMLContext& context) const {
    int64_t fixed = WidthAroundCells(), shared = 0;
    // The width of 0 doesn't matter, since only the shares and the fixed widths are read here.
    for (const Column& column : DivideWidth(context, 0)) {
        if (column.share) {
            shared = std::max(shared, column.SharedWidthFor(column.cell->GetMinimalWidth(context)));
        } else {
            fixed += column.width;
        }
    }
    return YSTMLBounded(fixed + shared);
}

int YSTMLTableRow::GetMinimalHeight(const YSTMLContext& context) const {
    if (height.IsFixed()) return height.FixedHeight(context.drawer);
    int tallest = 0;
    for (const auto& cell : cells_) tallest = std::max(tallest, cell->GetMinimalHeight(context));
    return tallest + 2 * Inset();
}

int YSTMLTableRow::GetHeight(const YSTMLContext& context, YSize room) const {
    int tallest = 0;
    for (const Column& column : DivideWidth(context, room.width)) {
        tallest = std::max(tallest, column.cell->Arrange(context, {column.width, room.height - 2 * Inset()}));
    }
    // Cells taller than the given height stretch the row.
    return std::max(tallest + 2 * Inset(), height.HeightIn(context.drawer, room.height));
}

bool YSTMLTableRow::CanWrap() const { return std::ranges::any_of(cells_, &YSTMLItem::CanWrap); }

void YSTMLTableRow::AppendPlainText(YString& text) const {
    for (const auto& cell : cells_) cell->AppendPlainText(text);
}

void YSTMLTableRow::Paint(const YSTMLContext& context, const YRect& rect, bool inverted) const {
    inverted = background.Paint(context.drawer, rect, inverted);
    const YRect inner = rect.Deflated(Inset());
    int left = YSTMLBounded(inner.left);
    // Takes the whole width, insets included, because WidthAroundCells() takes them off.
    for (const Column& column : DivideWidth(context, rect.Width())) {
        column.cell->Paint(context, {left, inner.top, left + column.width - 1, inner.bottom}, inverted);
        left = YSTMLBounded(left + column.width + cell_spaces);
    }
}
