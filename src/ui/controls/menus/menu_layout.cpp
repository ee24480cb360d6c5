// How large a menu is, and its painting.

#include "ui/controls/menus/menu.h"
#include "ui/controls/scrolling/scroll_bar.h"
#include "ui/graphics/alpha_mask.h"
#include "ui/gui/drawer_using_style.h"

namespace {

constexpr int32_t kArrowSpacing = 12;
constexpr int32_t kRowPadding = 2;  // above and below together
constexpr int32_t kSeparatorHeight = 9;

// Rounds up: 10 items by 4 give (10 + 3) / 4 = 3. No items give 0.
int32_t DivideUp(int32_t count, int32_t by) { return (count + by - 1) / by; }

}  // namespace

// Depends on has_sub_menus_, which MeasureRow sets, so a measurement has to come first. An arrow
// 16 wide takes 16 + 12 = 28.
int32_t YMenu::ArrowRoom(YDrawer& drawer) const {
    if (!has_sub_menus_) return 0;
    const YAlphaMask* arrow = drawer.GetIcon(YStdIcon::Right);
    return (arrow ? arrow->Size().width : 0) + kArrowSpacing;
}

// All rows are as wide as the widest and as tall as the tallest. A text wraps only when it is wider than the room.
YSize YMenu::MeasureRow(int32_t room) {
    has_sub_menus_ = false;
    for (int32_t i = 0; i < Count(); ++i) has_sub_menus_ |= GetItem(i).GetSubMenu() != nullptr;
    YMeasuringDrawer drawer(*this);
    const int32_t extra = ArrowRoom(drawer) + (item_checks ? CheckBoxRoom() : 0) + 2 * kContentMargin;
    room = std::max(room - extra, 1);

    // The padding is taken off here and added again at the end, so a row never gets lower than the
    // item height: 20 becomes 18, then 20 again.
    const int32_t least_height = GetItemHeight() - kRowPadding;
    YSize largest{1, least_height};
    for (int32_t i = 0; i < Count() && largest.width <= room; ++i) {
        largest.width = std::max(largest.width, GetItem(i).GetContent().GetWidthForHeight(drawer, least_height));
    }
    // One text was too wide, which also ended the loop above early. The width starts again from 1,
    // and the next loop finds it from the texts as they are laid out within the room.
    if (largest.width > room) largest.width = 1;
    for (int32_t i = 0; i < Count(); ++i) {
        int width = 0;
        const int height = GetItem(i).GetContent().GetHeightForWidth(drawer, room, &width);
        largest = largest.Max({std::min(width, room), height});
    }
    return largest + YSize{extra, kRowPadding};
}

// Neither its rows' height nor its number of columns ever shrinks, unless the room demands it.
void YMenu::Measure(YSize room) {
    room = room - GetStyle().GetOuterSize(*this, {}, true);
    is_one_page_ = false;
    YListBox::GetMinimalSize();  // learns the font's height
    const YSize row = MeasureRow(room.width);
    fixed_item_height = true;
    SetItemHeight(row.height);

    const int32_t rows_that_fit = std::max(room.height / row.height, 1);
    // With 50 items and 20 rows that fit, 3 columns are wanted. If the room is only 2 columns
    // wide, each needs 25 rows, which is more than 20, so the menu scrolls.
    const int32_t wanted_columns = std::max(DivideUp(Count(), rows_that_fit), GetColumnCount());
    const auto columns_in = [&](int32_t width) { return std::clamp(width / row.width, 1, wanted_columns); };
    const bool scrolls = DivideUp(Count(), columns_in(room.width)) > rows_that_fit;
    if (scrolls) {
        room.width -= ScrollBar().GetSize().width + 2 * ScrollBar().layout_border.width +
                      GetStyle().GetMetric(YStdMetric::DefLayoutSpace);
    }
    // Counted again, because the scroll bar has narrowed the room and a column may have been lost.
    const int32_t columns = columns_in(room.width), rows = std::min(DivideUp(Count(), columns), rows_that_fit);
    ScrollBar().SetVisible(scrolls);
    SetColumnCount(columns);
    // An empty menu still gets the height of one row, so rows_size_ doesn't stay empty.
    rows_size_ = {columns * row.width, std::max(rows, 1) * row.height};
    is_one_page_ = columns == 1 && !scrolls;
    // On a single page the separators are lower than the other rows. Ten rows of 22, one of them a
    // separator of 9, take 220 - 13 = 207.
    for (int32_t i = 0; is_one_page_ && i < Count(); ++i) rows_size_.height -= row.height - GetContentHeight(i);
}

int32_t YMenu::GetContentHeight(int32_t index) const {
    const bool separates = dynamic_cast<const YMenuSeparator*>(&GetItem(index));
    return separates ? GetStyle().ScaleY(kSeparatorHeight) : GetItemHeight();
}

void YMenu::FitInto(const YRect& work_area) {
    const YActualiseGuard guard(*this);
    StoreSize(GetSize().Min(work_area.Size()));
    SetWindowPosition(work_area.TopLeft());  // a window is cut to the monitor that it is on
    // Measured only after the window has moved, and against this work area instead of the one it
    // was on before.
    Measure(work_area.Size());
    ComputeMinimalSizes();
}

YSize YMenu::GetMinimalSize() {
    // Measures only if nothing has done so yet; what FitInto has measured stays valid.
    if (rows_size_.IsEmpty()) Measure(GetWorkArea().Size());
    return YListBox::GetMinimalSize().Max(rows_size_);
}

void YMenu::PaintItemContent(YDrawer& drawer, YRect rect, int32_t index) {
    // Every row gives up this strip as soon as one row has a sub-menu, so the contents end at the
    // same place. With a right edge of 199 and a room of 28, the arrow gets 172 to 199 and the
    // content ends at 171. With no room reserved, the content keeps its full width.
    const YRect arrow_cell{rect.right - ArrowRoom(drawer) + 1, rect.top, rect.right, rect.bottom};
    if (const YAlphaMask* arrow = GetItem(index).GetSubMenu() ? drawer.GetIcon(YStdIcon::Right) : nullptr) {
        YDrawBitmapFitted(drawer, arrow_cell, *arrow, YRect::Of(arrow->Size()), ImageCenter,
                          drawer.GetColor(YStdColor::Shape));
    }
    rect.right = arrow_cell.left - 1;
    YListBox::PaintItemContent(drawer, rect, index);
}
