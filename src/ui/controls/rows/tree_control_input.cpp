// A tree under mouse and keyboard.

#include "ui/controls/rows/tree_control.h"

bool YTreeControl::OnMessage(const YSystemEvent& event) {
    if (!root_) return YControl::OnMessage(event);
    switch (event.kind) {
        case YSystemEvent::LeftButtonDown:
        case YSystemEvent::LeftDoubleClick:
            if (!GetContentRect().Contains(ToControl(event.position))) break;
            Click(ToControl(event.position), event.IsDoubleClick());
            return true;
        case YSystemEvent::MouseWheel:
            if (!ScrollByWheel(event)) MoveSelection(-std::clamp(event.GetWheelSteps(), -1, 1));
            return true;
        case YSystemEvent::KeyDown:
        case YSystemEvent::KeyUp:
            if (!TakesKey(event.key_code)) break;
            if (event.kind == YSystemEvent::KeyDown && GetSelected()) OnKey(event.key_code);
            return true;
        default: break;
    }
    return YControl::OnMessage(event);
}

YStdCursor YTreeControl::GetCursorAt(YPoint point, YCursor*& own) {
    return CheckBoxAt(point) || ExpandBoxAt(point) ? YStdCursor::Link : YControl::GetCursorAt(point, own);
}

void YTreeControl::Click(YPoint point, bool twice) {
    if (Item* item = CheckBoxAt(point)) return ToggleCheck(*item);
    if (twice && ItemAtY(point.y) != selected_) return;  // the first press has opened an item and scrolled the tree
    if (Item* item = ExpandBoxAt(point)) return ToggleOpen(*item);
    if (Item* item = ItemAtY(point.y)) {
        SetSelected(item, true);
        if (twice) ToggleOpen(*item);
    }
}

// Left and Right move the focus.
bool YTreeControl::TakesKey(int32_t key) {
    return key == YKey::Return || (key >= YKey::Space && key <= YKey::Home) || key == YKey::Up || key == YKey::Down;
}

void YTreeControl::OnKey(int32_t key) {
    switch (key) {
        case YKey::Space:
            if (ShowsCheckBox(selected_->features)) return ToggleCheck(*selected_);
            [[fallthrough]];
        case YKey::Return: return ToggleOpen(*selected_);
        case YKey::PageUp: return PageUp();
        case YKey::PageDown: return PageDown();
        case YKey::Up: return MoveSelection(-1);
        case YKey::Down: return MoveSelection(1);
        default: SetSelected(key == YKey::Home ? GetFirstRow() : GetLastRow(), true); SetFirstVisibleItem(selected_);
    }
}

void YTreeControl::MoveSelection(int32_t rows) {
    if (!GetSelected()) return;
    if (GetRowIndex(selected_) < 0) OpenAncestors(*selected_);
    SetSelected(GetRowItem(std::clamp(GetRowIndex(selected_) + rows, 0, GetRowCount() - 1)), true);
    EnsureVisible(selected_);
}

// Tells of a change also where there is none.
void YTreeControl::MoveByPage(int32_t direction) {
    const Item* former = GetSelected();
    MoveSelection(direction * GetVisibleItemCount());
    if (former && former == selected_) OnSelectionChange.Post({.sender = this});
}
