// A list's items, its selection and its checks.

#include "ui/controls/rows/list_box.h"

#include "ui/controls/rows/text_index.h"

YListBox::YListBox(YControl* parent, const YString& id)
    : YListBoxBase(parent, id, YControlType::ListBox, YStdMetric::DefaultListBoxItemHeight) {
    flags.upper_case_text = false;
}

// --- items ---

YListBoxItem& YListBox::InsertItem(int32_t index, std::unique_ptr<YListBoxItem> item) {
    YListBoxItem& inserted = *item;
    items_.InsertAt(index, std::move(item));
    Invalidate();
    return inserted;
}

void YListBox::SetItems(Items items) {
    OnItemCheck.CancelPosted();
    std::swap(items_, items);
    Invalidate();
}

void YListBox::Clear() {
    SetItems({});
    page_ = {};
}

void YListBox::RemoveAt(int32_t index) {
    if (!IsValidIndex(index)) return;
    const auto gone = items_.Detach(index);
    OnItemCheck.CancelPosted([&](const auto& record) { return record.item == gone.get(); });
    Invalidate();
}

void YListBox::SortByText() {
    items_.Sort([](const auto& a, const auto& b) { return YCompareNoCase(a->GetText(), b->GetText()); });
    Invalidate();
}

int32_t YListBox::IndexOf(const YListBoxItem& item) const {
    const auto found = std::ranges::find(items_, &item, [](const auto& own) { return own.get(); });
    return found == items_.end() ? -1 : static_cast<int32_t>(found - items_.begin());
}

int32_t YListBox::FindItemByText(const YString& text) const { return YFindRow(items_, text); }

// --- selection ---

void YListBox::Invalidate() {
    KeepSelectionValid();
    YListBoxBase::Invalidate();
}

void YListBox::KeepSelectionValid() {
    const int32_t last = std::max(Count() - 1, 0);
    current_ = std::min(current_, last);
    anchor_ = std::min(anchor_, last);
    if (items_.IsEmpty()) return;
    while (skip_disabled_items && current_ < last && !items_[current_]->features.enabled) ++current_;
    bool& marked = items_[current_]->features.selected;
    if (multi_select && !marked) marked = GetFirstSelected() < 0;
}

void YListBox::SetSelected(int32_t index, bool notify) {
    if (!IsValidIndex(index) || index == current_) return;
    InvalidateItem(current_);
    current_ = anchor_ = index;
    InvalidateItem(current_);
    if (!mouse_down_ || select_on_move) EnsureVisible(index);  // a pressed row stays under the pointer
    if (notify) PostSelectionChange();
}

void YListBox::SetItemSelected(int32_t index, bool select, bool notify) {
    if (!multi_select || !IsValidIndex(index)) return;
    if (std::exchange(items_[index]->features.selected, select) == select) return;
    InvalidateItem(index);
    if (notify) PostSelectionChange();
}

void YListBox::SelectAll(bool select, bool notify) {
    if (!multi_select) return;
    for (const auto& item : items_) item->features.selected = select;
    RepaintRows();
    if (notify) PostSelectionChange();
}

int32_t YListBox::GetFirstSelected() const {
    const auto found = std::ranges::find_if(items_, [](const auto& item) { return item->features.selected; });
    return found == items_.end() ? -1 : static_cast<int32_t>(found - items_.begin());
}

// --- checks ---

void YListBox::SetItemCheck(int32_t index, uint8_t state) {
    if (!IsValidIndex(index) || items_[index]->GetCheck() == state) return;
    items_[index]->SetCheck(state);
    InvalidateItem(index);
    OnItemCheck.Post({.sender = this, .item = items_[index]});
}

void YListBox::SetCheckOfSelected(uint8_t state) {
    for (int32_t i = 0; multi_select && i < Count(); ++i) {
        if (items_[i]->features.selected && items_[i]->features.enabled) SetItemCheck(i, state);
    }
}

void YListBox::ToggleCheck(int32_t index) {
    if (!IsValidIndex(index)) return;
    const YListBoxItem& item = GetItem(index);
    const uint8_t state = item.GetCheck() == YItemFeatures::kUnchecked;
    if (multi_select && item.features.selected) {
        SetCheckOfSelected(state);
    } else if (item.features.enabled) {
        SetItemCheck(index, state);
    }
}

void YListBox::ClearItemMarks() {
    for (const auto& item : items_) {
        if (item->OwnsCheck()) item->SetCheck(YItemFeatures::kUnchecked);
        item->features.selected = false;
    }
}
