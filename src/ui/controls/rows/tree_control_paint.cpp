// Where the parts of a tree's rows lie, and their painting.

#include "ui/controls/rows/tree_control.h"
#include "ui/gui/style.h"

namespace {

// Pixels, before the zoom.
constexpr int32_t kLeftMargin = 2;
constexpr int32_t kIndent = 14;
constexpr int32_t kLineOffset = 5;    // of a line in its column
constexpr int32_t kConnectorGap = 2;  // between a line and the item that it leads to
constexpr int32_t kExpandBoxRadius = 6;

// They grow with the rows, but are too small to shrink.
int32_t Zoomed(const YControl& tree, int32_t pixels) { return std::max(pixels, tree.GetStyle().ScaleX(pixels)); }

}  // namespace

// The first level that is shown stands in column 1; its lines and boxes have column 0.
int32_t YTreeControl::ItemLeft(const Item& item) const {
    return GetContentRect().left + Zoomed(*this, kLeftMargin) + (item.Level() + show_root) * Zoomed(*this, kIndent);
}

int32_t YTreeControl::CheckBoxSize() const { return GetStyle().GetMetric(YStdMetric::TreeItemCheckBoxSize); }

YRect YTreeControl::GetItemRect(const Item* item) {
    const int32_t row = GetRowIndex(item);
    if (row < top_row_ || row > top_row_ + GetVisibleItemCount()) return {};
    const YRect area = GetContentRect();
    return YRect::At({area.left, area.top + (row - top_row_) * GetItemHeight()}, {area.Width(), GetItemHeight()});
}

void YTreeControl::InvalidateItem(const Item* item) { InvalidateRect(GetItemRect(item)); }

YTreeControlItem* YTreeControl::ItemAtY(int32_t y) {
    Refresh();
    return GetRowItem(top_row_ + std::max(y - GetContentRect().top, 0) / GetItemHeight());
}

YTreeControlItem* YTreeControl::CheckBoxAt(YPoint point) {
    Item* item = ItemAtY(point.y);
    if (!item || !ShowsCheckBox(item->features)) return nullptr;
    const int32_t x = point.x - ItemLeft(*item);
    return x >= 0 && x <= CheckBoxSize() ? item : nullptr;
}

YTreeControlItem* YTreeControl::ExpandBoxAt(YPoint point) {
    Item* item = ItemAtY(point.y);
    if (!item) return nullptr;
    const int32_t x = point.x - ItemLeft(*item);
    return x >= -Zoomed(*this, kIndent) && x <= 0 && item->HasChildren() ? item : nullptr;
}

void YTreeControl::Paint(YDrawer& drawer) {
    Refresh();
    for (int32_t row = top_row_; row <= top_row_ + GetVisibleItemCount() && row < GetRowCount(); ++row) {
        const YRect rect = GetItemRect(rows_[row]);
        if (YClipScope clip{drawer, rect.Intersected(GetContentRect())}) {
            PaintItem(drawer, rect.Deflated(kContentMargin, 0), *rows_[row]);
        }
    }
}

void YTreeControl::PaintItem(YDrawer& drawer, const YRect& row, Item& item) {
    YItemFeatures features = item.features;
    features.selected = &item == selected_ && features.enabled;
    const RowState state(*this, drawer, features.enabled);
    GetStyle().PaintSelection(*this, drawer, row, features, &item == selected_);
    if (show_lines) PaintLines(drawer, row, item);

    const YRect box = CenteredCheckBox(row, ItemLeft(item), CheckBoxSize());
    YRect content = row;
    content.left = ShowsCheckBox(features) ? box.right + check_box_margin : box.left;
    item.GetContent().Paint(drawer, content);
    if (ShowsCheckBox(features)) GetStyle().PaintCheckMark(*this, drawer, features, box);
}

void YTreeControl::PaintLines(YDrawer& drawer, const YRect& row, Item& item) {
    const auto line = [&](YPoint from, YPoint to) { GetStyle().PaintTreeLines(*this, drawer, from, to); };
    const int32_t indent = Zoomed(*this, kIndent);
    const YPoint cross{ItemLeft(item) - indent + Zoomed(*this, kLineOffset), row.Center().y};
    line({cross.x, row.top}, {cross.x, item.IsLastChild() ? cross.y : row.bottom});
    line(cross, {ItemLeft(item) - Zoomed(*this, kConnectorGap), cross.y});
    if (item.HasChildren()) {
        const YRect box = YRect::Around(cross, Zoomed(*this, kExpandBoxRadius));
        GetStyle().PaintTreeExpander(*this, drawer, box, cross, item.features.open);
    }
    int32_t x = cross.x;
    for (const Item* above = item.Parent(); above; above = above->Parent()) {
        x -= indent;
        if (!above->IsLastChild()) line({x, row.top}, {x, row.bottom});
    }
}
