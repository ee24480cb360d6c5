// A tree's rows, its selection and its scrolling.

#include "ui/controls/rows/tree_control.h"

#include "ui/controls/scrolling/scroll_bar.h"

YTreeControl::YTreeControl(YControl* parent, const YString& id)
    : YListBoxBase(parent, id, YControlType::TreeControl, YStdMetric::DefaultTreeItemHeight) {}

// --- items ---

void YTreeControl::SetRoot(std::unique_ptr<Item> root) {
    if (root_) Forget(*root_, false, nullptr);
    root_ = std::move(root);
    if (root_) root_->tree_ = this;
    Invalidate();
}

YTreeControlItem& YTreeControl::CreateRoot() {
    SetRoot(std::make_unique<Item>());
    return *root_;
}

void YTreeControl::RemoveItem(Item& item) {
    if (item.Parent()) {
        item.Parent()->RemoveChild(item);
    } else {
        Clear();
    }
}

// Before items go: nothing points to them afterwards. A selection among them passes to the heir.
void YTreeControl::Forget(const Item& item, bool only_below, Item* heir) {
    const auto goes = [&](const Item* other) { return item.Contains(other) && !(only_below && other == &item); };
    if (goes(selected_)) selected_ = IsHiddenRoot(heir) ? nullptr : heir;
    if (goes(top_)) top_ = nullptr;
    for (auto* event : {&OnItemCheck, &OnItemOpen}) {
        event->CancelPosted([&](const auto& record) { return goes(record.item); });
    }
    Invalidate();
}

// --- rows ---

void YTreeControl::AppendRows(Item& item) {
    if (!IsHiddenRoot(&item)) {
        item.row_ = static_cast<int32_t>(rows_.size());
        rows_.push_back(&item);
        if (!item.features.open) return;
    }
    for (const auto& child : item.GetChildren()) AppendRows(*child);
}

void YTreeControl::UpdateGeometry() {
    rows_.clear();
    if (root_) AppendRows(*root_);
    if (!selected_ || IsHiddenRoot(selected_)) {
        selected_ = GetFirstRow();
        reveal_selection_ = true;
    }
    ScrollTo(GetRowIndex(top_));
    if (GetVisibleItemCount() == 0 || !std::exchange(reveal_selection_, false) || !selected_) return;
    if (GetItemRect(selected_).IsEmpty()) {
        ShowWithChildren(*selected_);
    } else {
        EnsureVisible(selected_);
    }
}

int32_t YTreeControl::GetRowCount() {
    Refresh();
    return static_cast<int32_t>(rows_.size());
}

YTreeControlItem* YTreeControl::GetRowItem(int32_t row) {
    return row >= 0 && row < GetRowCount() ? rows_[row] : nullptr;
}

int32_t YTreeControl::GetRowIndex(const Item* item) {
    Refresh();
    return item && GetRowItem(item->row_) == item ? item->row_ : -1;
}

YTreeControlItem* YTreeControl::GetNextRow(const Item& item) {
    const int32_t row = GetRowIndex(&item);
    return row < 0 ? nullptr : GetRowItem(row + 1);
}

// --- selection and checks ---

YTreeControlItem* YTreeControl::GetSelected() {
    if (!selected_ || IsHiddenRoot(selected_)) Refresh();
    return selected_;
}

void YTreeControl::SetSelected(Item* item, bool notify) {
    if (IsHiddenRoot(item)) item = nullptr;
    if (std::exchange(selected_, item) == item) return;
    RepaintRows();
    if (notify) OnSelectionChange.Post({.sender = this});
}

void YTreeControl::ToggleCheck(Item& item) {
    if (!item.features.enabled) return;
    item.features.check_state = item.features.check_state == YItemFeatures::kUnchecked;
    InvalidateItem(&item);
    OnItemCheck.Post({.sender = this, .item = &item});
}

// --- opening and closing ---

void YTreeControl::CloseItem(Item& item) {
    if (std::exchange(item.features.open, false)) item.OnClosed();
}

void YTreeControl::ToggleOpen(Item& item) {
    if (!item.HasChildren()) return;
    if (item.features.open) {
        if (item.Contains(selected_)) selected_ = &item;
        CloseItem(item);
        Invalidate();
    } else {
        item.features.open = true;
        Invalidate();
        ShowWithChildren(item);
    }
    OnItemOpen.Post({.sender = this, .item = &item});
}

void YTreeControl::OpenAncestors(Item& item, bool open) {
    for (Item* above = item.Parent(); above; above = above->Parent()) above->features.open = open;
    Invalidate();
}

void YTreeControl::SetOpenRecursive(Item* item, bool open) {
    if (!item) item = root_.get();
    if (!item) return;
    for (const auto& child : item->LoadedChildren()) {
        child->features.open = open;
        SetOpenRecursive(child.get(), open);
    }
    Invalidate();
}

void YTreeControl::SetOpenAll(Item* item, bool open) {
    SetOpenRecursive(item, open);
    if (item) OpenAncestors(*item, open);
}

void YTreeControl::ResetItemStates(Item& item) {
    item.features.check_state = YItemFeatures::kUnchecked;
    CloseItem(item);
    for (const auto& child : item.LoadedChildren()) ResetItemStates(*child);
    Invalidate();
}

// --- scrolling ---

int32_t YTreeControl::GetVisibleItemCount() const { return std::max(GetContentRect().Height(), 0) / GetItemHeight(); }

YTreeControlItem* YTreeControl::GetFirstVisibleItem() {
    Refresh();
    return top_;
}

// As near as it can while the view stays filled.
void YTreeControl::ScrollTo(int32_t row) {
    const int32_t page = std::max(GetVisibleItemCount(), 1);
    top_row_ = std::clamp(row, 0, std::max(GetRowCount() - page, 0));
    top_ = GetRowItem(top_row_);
    ScrollBar().SetRange(0, std::max(GetRowCount() - 1, 0), top_row_, page);
}

void YTreeControl::SetFirstVisibleItem(Item* item) {
    if (GetContentRect().Height() < 1 || !item || IsHiddenRoot(item) || item == GetFirstVisibleItem()) return;
    if (GetRowIndex(item) < 0) OpenAncestors(*item);
    ScrollTo(GetRowIndex(item));
    RepaintRows();
    OnScroll.Post({.sender = this});
}

void YTreeControl::EnsureVisible(Item* item) {
    const int32_t row = GetRowIndex(item), page = std::max(GetVisibleItemCount(), 1);
    if (row < top_row_) {
        SetFirstVisibleItem(item);
    } else if (row >= top_row_ + page) {
        SetFirstVisibleItem(GetRowItem(row + 1 - page));
    }
}

void YTreeControl::ShowWithChildren(Item& item) {
    if (item.features.open && !item.GetChildren().empty()) EnsureVisible(item.GetChildren().back().get());
    EnsureVisible(&item);
}
