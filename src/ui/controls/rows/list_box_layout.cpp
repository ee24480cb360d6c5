// Where a list's items lie, and their painting.

#include "ui/controls/rows/list_box.h"
#include "ui/controls/scrolling/scroll_bar.h"
#include "ui/gui/drawer_using_style.h"

// --- columns ---

void YListBox::SetColumnCount(int32_t count) {
    count = std::max(count, 1);
    if (std::exchange(column_count_, count) != count) Invalidate();
}

void YListBox::SetComputeColumnCount(bool compute) {
    if (std::exchange(compute_column_count_, compute) != compute) Invalidate();
}

int32_t YListBox::CheckBoxRoom() const {
    return GetStyle().GetMetric(YStdMetric::ListBoxItemCheckBoxSize) + 2 * check_box_margin;
}

YSize YListBox::GetMinimalSize() { return {CheckBoxRoom() * column_count_, YListBoxBase::GetMinimalSize().height}; }

// --- the page ---

int32_t YListBox::GetContentHeight(int32_t index) const {
    const YListBoxItem& item = GetItem(index);
    const int32_t width = GetContentRect().Width() - (ShowsCheckBox(item.features) ? CheckBoxRoom() : 0);
    YMeasuringDrawer drawer(*this);
    return std::max(item.GetHeight(drawer, width), 1);
}

YListBox::Page YListBox::LayOutRows(int32_t first) const {
    const YRect area = GetContentRect();
    const int32_t height = GetItemHeight(), room = std::max(area.Height(), 0);
    Page page{.first = first};
    page.whole_count = room / height * column_count_;
    page.visible_count = page.whole_count + (room % height != 0 ? column_count_ : 0);
    for (int32_t k = 0; k < std::min(page.visible_count, Count() - first); ++k) {
        const YPoint place{column_width_ * (k % column_count_), height * (k / column_count_)};
        page.cells.push_back(YRect::At(area.TopLeft() + place, {column_width_, height}));
    }
    return page;
}

YListBox::Page YListBox::LayOutColumns(int32_t first) const {
    const YRect area = GetContentRect();
    Page page{.first = first};
    int32_t column = 0, y = area.top;
    for (int32_t i = first; i < Count(); ++i) {
        const int32_t height = GetContentHeight(i);
        if (y > area.top && y + height - 1 > area.bottom && column + 1 < column_count_) {
            ++column;
            y = area.top;
        }
        if (y > area.bottom) break;
        page.cells.push_back(YRect::At({area.left + column * column_width_, y}, {column_width_, height}));
        y += height;
        page.whole_count += y - 1 <= area.bottom;
    }
    page.visible_count = static_cast<int32_t>(page.cells.size());
    return page;
}

// Room behind the last item is used for earlier ones.
YListBox::Page YListBox::FillColumns(int32_t first) const {
    Page page = LayOutColumns(first);
    while (page.first > 0 && page.first + page.whole_count == Count()) {
        Page earlier = LayOutColumns(page.first - 1);
        if (earlier.first + earlier.whole_count < Count()) break;
        page = std::move(earlier);
    }
    page.whole_count = std::max(page.whole_count, 1);
    page.visible_count = std::max(page.visible_count, page.whole_count);
    return page;
}

void YListBox::UpdateGeometry() {
    const int32_t width = GetContentRect().Width();
    if (compute_column_count_) {
        column_count_ = std::max(width / column_width_, 1);
    } else {
        column_width_ = std::max(width / column_count_, 1);
    }
    if (items_.IsEmpty()) {
        page_ = {};
        return ScrollBar().SetRange(0, 0, 0, 1);
    }

    const int32_t step = RowStep(), places = (Count() + step - 1) / step * step;
    int32_t first = std::min(page_.first, Count() - 1) / step * step;
    if (HasRowsOfOneHeight()) {
        first = std::min(first, std::max(places - LayOutRows(first).whole_count, 0));
        page_ = LayOutRows(first);
    } else {
        page_ = FillColumns(first);
    }
    ScrollBar().increase = step;
    ScrollBar().SetRange(0, places - 1, page_.first, page_.whole_count);
}

int32_t YListBox::GetFirstVisible() {
    Refresh();
    return page_.first;
}

int32_t YListBox::GetVisibleCount() {
    Refresh();
    return page_.visible_count;
}

int32_t YListBox::GetPageCount() {
    Refresh();
    return page_.whole_count;
}

// --- scrolling ---

void YListBox::SetFirstVisible(int32_t index) {
    const int32_t former = GetFirstVisible();
    index = std::max(index, 0);
    if (index / RowStep() == former / RowStep()) return;
    page_.first = index;
    UpdateGeometry();
    if (page_.first == former) return;
    RepaintRows();
    OnScroll.Post({.sender = this});
}

void YListBox::EnsureVisible(int32_t index) {
    if (items_.IsEmpty()) return;
    index = std::clamp(index, 0, Count() - 1);
    if (GetPageCount() == 0 || index < page_.first) return SetFirstVisible(index);

    const auto is_below = [&] { return index >= page_.first + page_.whole_count; };
    if (is_below()) SetFirstVisible(index - page_.whole_count + 1);
    for (int32_t former = -1; is_below() && page_.first != former;) {  // the page changes with the rows' heights
        former = page_.first;
        SetFirstVisible(former + RowStep());
    }
}

// --- places ---

YRect YListBox::GetItemRect(int32_t index) {
    const int32_t cell = index - GetFirstVisible();
    return cell >= 0 && cell < std::ssize(page_.cells) ? page_.cells[cell] : YRect{};
}

YRect YListBox::GetCheckBoxRect(int32_t index) {
    const YRect row = GetItemRect(index);
    if (row.IsEmpty()) return row;
    return CenteredCheckBox(row, row.left + check_box_margin,
                            GetStyle().GetMetric(YStdMetric::ListBoxItemCheckBoxSize));
}

int32_t YListBox::ItemAt(YPoint point) {
    if (items_.IsEmpty()) return -1;
    const YRect area = GetContentRect();
    int32_t index = GetFirstVisible();
    const int32_t column = std::clamp((point.x - area.left) / column_width_, 0, column_count_ - 1);
    if (HasRowsOfOneHeight()) {
        index += (point.y - area.top) / GetItemHeight() * column_count_ + column;
    } else if (point.y < area.top) {
        index += (point.y - area.top) / GetContentHeight(index);
    } else if (point.y > area.bottom) {
        index += (point.y - area.bottom) / GetContentHeight(index) + page_.visible_count;
    } else {
        const int32_t left = area.left + column * column_width_;
        index += std::ranges::count_if(page_.cells, [&](const YRect& cell) {
            return cell.left < left || (cell.left == left && cell.bottom < point.y);
        });
    }
    return std::clamp(index, 0, Count() - 1);
}

bool YListBox::IsOnSelectedItem(const YOnClickParams& click) {
    return GetItemRect(current_).Intersected(GetContentRect()).Contains(ToControl({click.x, click.y}));
}

void YListBox::InvalidateItem(int32_t index) {
    if (const YRect row = GetItemRect(index); !row.IsEmpty()) InvalidateRect(row);
}

// --- painting ---

void YListBox::Paint(YDrawer& drawer) {
    Refresh();
    for (int32_t cell = 0; cell < std::ssize(page_.cells); ++cell) {
        const YRect row = page_.cells[cell];
        if (YClipScope clip{drawer, row.Intersected(GetContentRect())}) PaintItem(drawer, row, page_.first + cell);
    }
}

void YListBox::PaintItem(YDrawer& drawer, const YRect& rect, int32_t index) {
    YItemFeatures features = GetItem(index).features;
    features.check_state = GetItem(index).GetCheck();
    features.selected |= index == current_ && !multi_select;

    const RowState state(*this, drawer, features.enabled);
    GetStyle().PaintSelection(*this, drawer, rect, features, index == current_);
    YRect content = rect;
    if (ShowsCheckBox(features)) {
        const YRect box = GetCheckBoxRect(index);
        GetStyle().PaintCheckMark(*this, drawer, features, box);
        content.left = box.right + check_box_margin;
    }
    PaintItemContent(drawer, content, index);
}

void YListBox::PaintItemContent(YDrawer& drawer, YRect rect, int32_t index) {
    GetItem(index).GetContent().Paint(drawer, rect.Deflated(kContentMargin, 0));
}
