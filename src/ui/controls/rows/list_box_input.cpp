// A list under mouse and keyboard.

#include "ui/controls/rows/list_box.h"

bool YListBox::OnMessage(const YSystemEvent& event) {
    if (event.EndsGestures()) EndDrag();
    if (items_.IsEmpty()) return YControl::OnMessage(event);
    Refresh();
    switch (event.kind) {
        case YSystemEvent::LeftButtonDown:
            move_.reset();
            Press(event);
            return true;
        case YSystemEvent::LeftButtonUp: return Release(event) || YControl::OnMessage(event);
        case YSystemEvent::MouseMove:
            if (select_on_move) {
                Press(event);
            } else if (mouse_down_ && item_movable) {
                DragTo(ToControl(event.position));
            }
            return true;
        case YSystemEvent::MouseWheel:
            if (!select_on_move && !ScrollByWheel(event)) {
                SelectByMouse(event, current_ - event.GetWheelSteps() * RowStep());
            }
            return true;
        case YSystemEvent::KeyDown:
        case YSystemEvent::KeyUp: return OnKey(event) || YControl::OnMessage(event);
        default: return YControl::OnMessage(event);
    }
}

void YListBox::SelectByMouse(const YSystemEvent& event, int32_t index) {
    if (event.kind == YSystemEvent::LeftButtonUp || !IsValidIndex(index)) return;
    if (!multi_select) return SetSelected(index, true);

    if (index != current_ && !event.Ctrl()) SelectAll(false);
    if (event.Shift()) {
        for (int32_t i = std::min(index, anchor_); i <= std::max(index, anchor_); ++i) SetItemSelected(i, true);
        current_ = index;
        RepaintRows();
    } else {
        if (event.Ctrl()) {
            SetItemSelected(index, !GetItem(index).features.selected);
        } else if (index != current_) {
            SetItemSelected(index, true);
        }
        SetSelected(index);
    }
    PostSelectionChange();
}

// --- mouse ---

bool YListBox::IsOnCheckBox(int32_t index, YPoint point) {
    return IsValidIndex(index) && ShowsCheckBox(GetItem(index).features) && GetCheckBoxRect(index).Contains(point);
}

YStdCursor YListBox::GetCursorAt(YPoint point, YCursor*& own) {
    const int32_t index = ItemAt(point);
    if (!IsOnCheckBox(index, point)) return YControl::GetCursorAt(point, own);
    return GetItem(index).features.enabled ? YStdCursor::Link : YStdCursor::No;
}

void YListBox::Press(const YSystemEvent& event) {
    const YPoint point = ToControl(event.position);
    if (!GetContentRect().Contains(point)) return;
    mouse_down_ = true;
    const int32_t index = ItemAt(point);
    if (event.IsButtonDown() && IsOnCheckBox(index, point)) {
        ToggleCheck(index);
    } else if (!skip_disabled_items || GetItem(index).features.enabled) {
        SelectByMouse(event, index);
    }
}

bool YListBox::Release(const YSystemEvent& event) {
    EndDrag();
    const YPoint point = ToControl(event.position);
    if (!GetContentRect().Contains(point)) return false;
    if (ItemAt(point) == current_) SelectByMouse(event, current_);  // a menu chooses the row
    return true;
}

// --- changing the order ---

void YListBox::DragTo(YPoint point) {
    const int32_t index = ItemAt(point);
    const YRect row = GetItemRect(current_);
    const int32_t tremble = row.Height() / 4;  // of a hand that only clicks, or that has just moved the row
    if (index == current_ || row.Inflated(tremble, tremble).Contains(point)) return;
    move_ = YPoint{move_ ? move_->x : current_, index};
    if (multi_select) {
        MoveSelectedItems(index - current_);
    } else {
        items_.Move(current_, index);
    }
    current_ = anchor_ = index;
    Invalidate();
    if (!GetContentRect().Contains(point)) EnsureVisible(index);
    OnItemMove.Post({.sender = this, .item = *move_});
}

// They keep their order, and pile up at the end against which they are pushed.
void YListBox::MoveSelectedItems(int32_t distance) {
    const int32_t backwards = distance > 0 ? -1 : 1;
    int32_t limit = distance > 0 ? Count() - 1 : 0;
    for (int32_t i = limit; IsValidIndex(i); i += backwards) {
        if (!items_[i]->features.selected) continue;
        const int32_t target = distance > 0 ? std::min(i + distance, limit) : std::max(i + distance, limit);
        items_.Move(i, target);
        limit = target + backwards;
    }
}

void YListBox::EndDrag() {
    mouse_down_ = false;
    if (const auto move = std::exchange(move_, std::nullopt)) OnItemMoveEnd.Post({.sender = this, .item = *move});
}

// --- keys ---

bool YListBox::OnKey(const YSystemEvent& event) {
    const bool pressed = event.kind == YSystemEvent::KeyDown;
    if (event.key_code == YKey::Return) return OnEnter(pressed);
    if (event.key_code == YKey::Space && ShowsCheckBox(GetItem(current_).features)) {
        if (pressed) ToggleCheck(current_);
        return true;
    }
    if (event.key_code >= YKey::PageUp && event.key_code <= YKey::Down) {
        if (pressed) SelectByMouse(event, TargetOfKey(event.key_code));
        return true;
    }
    const bool selects_all = event.key_code == 'A' && event.Ctrl() && multi_select;
    if (selects_all && pressed) SelectAll(true, true);
    return selects_all;
}

bool YListBox::OnEnter(bool pressed) {
    const YItemFeatures& features = GetItem(current_).features;
    if (multi_select) {
        if (pressed) SetItemSelected(current_, !features.selected, true);
    } else if (ShowsCheckBox(features)) {
        if (pressed) ToggleCheck(current_);
    } else {
        return pressed ? OnItemActivate.Post({.sender = this}) : OnItemActivate.HasHandlerFor({});
    }
    return true;
}

int32_t YListBox::TargetOfKey(int32_t key) {
    switch (key) {
        case YKey::PageUp: return std::max(current_ - page_.visible_count, 0);
        case YKey::PageDown: return std::min(current_ + page_.visible_count, Count() - 1);
        case YKey::Home: return 0;
        case YKey::End: return Count() - 1;
        case YKey::Up: return current_ - RowStep();
        case YKey::Down: return current_ + RowStep();
        default: return ItemInNextColumn(key == YKey::Left ? -1 : 1);
    }
}

int32_t YListBox::ItemInNextColumn(int32_t direction) {
    if (column_count_ == 1) return -1;
    if (HasRowsOfOneHeight()) return current_ + direction;
    const YRect area = GetContentRect(), beside = GetItemRect(current_).Moved({direction * column_width_, 0});
    if (beside.left >= area.left && beside.right <= area.right) return ItemAt({beside.Center().x, beside.top});
    return direction < 0 ? page_.first : page_.first + page_.visible_count - 1;
}
