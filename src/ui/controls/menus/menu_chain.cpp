// How a chain of menus grows, shrinks and ends.

#include "ui/controls/menus/menu.h"

// Follows the parent links up to the menu that was opened first. ActivateCurrent and Cancel end
// the whole chain through it, however deep the menu they were called on.
YMenu& YMenu::TopMenu() { return parent_menu_ ? parent_menu_->TopMenu() : *this; }

bool YMenu::IsInChain(const YControl* window) {
    // Walks down from the top menu along the open sub-menus. A null window matches none of them,
    // so the answer is false.
    const YMenu* menu = &TopMenu();
    while (menu && menu != window) menu = menu->open_sub_menu_;
    return menu != nullptr;
}

// --- sub-menus ---

void YMenu::OpenSubMenuOf(int32_t index) {
    if (!IsValidIndex(index) || !TopMenu().running_) return;
    // A disabled row counts as having no sub-menu, so reaching it still closes the one that
    // another row had opened.
    YMenu* const wanted = GetItem(index).features.enabled ? GetItem(index).GetSubMenu() : nullptr;
    if (wanted == open_sub_menu_) return;
    CloseSubMenu();
    // A menu that is already in the chain must not be linked in again: the links would form a
    // ring, and the walk in IsInChain might never end.
    if (!wanted || IsInChain(wanted)) return;
    // Linked before it is shown, so that IsInChain already counts it if showing it moves the
    // focus.
    open_sub_menu_ = wanted;
    wanted->ShowBeside(*this, index);  // the keyboard stays here
}

void YMenu::CloseSubMenu() {
    if (YMenu* sub_menu = std::exchange(open_sub_menu_, nullptr)) sub_menu->HideChain();
}

// Each menu leaves the chain before it is hidden, so that its loss of the focus cancels nothing.
void YMenu::HideChain() {
    // With running_ false and no parent, TopMenu() answers this menu itself and EndMenu returns at
    // once. A Cancel that arrives during the hiding therefore can't reach the menus above.
    running_ = false;
    parent_menu_ = nullptr;
    CloseSubMenu();
    CloseNow();
}

// --- the end ---

void YMenu::ActivateCurrent() {
    YMenuItem* const item = GetSelectedItem<YMenuItem>();
    YMenu& top = TopMenu();
    if (!item || !top.running_) return;
    // Comes before the test for a disabled row, because OpenSubMenuOf makes that test itself.
    if (item->GetSubMenu()) return OpenSubMenuOf(GetSelected());
    if (!item->features.enabled) return;
    // The choice is stored in the top menu and before EndMenu, so that it is in place when the end
    // is announced.
    top.chosen_item_ = item;
    top.chosen_id_ = item->Activate();
    top.EndMenu(YModalValue::Ok);
}

void YMenu::Cancel() { TopMenu().EndMenu(YModalValue::Cancel); }

void YMenu::EndMenu(YModalValue value) {
    // Only the first end counts. A Cancel from the Hidden message that follows a choice finds
    // running_ false and can't replace the Ok.
    if (!std::exchange(running_, false)) return;
    CloseSubMenu();
    // A menu that belongs to a bar doesn't end as a modal window; the bar gets the result as a
    // MenuEnded message instead.
    if (!bar_) return EndModal(value);
    bar_->ProcessMessage({.kind = YSystemEvent::MenuEnded, .control = this, .value = static_cast<uint32_t>(value)});
}

void YMenu::OnFocusLost(const YControl* other) {
    if (IsInChain(other)) return;
    // A press on the bar is the bar's to answer: it would open again what this had closed.
    const YControl* bar = TopMenu().bar_;
    if (bar && (GetKeyState() & YKeyFlag::LeftButton) && bar->ContainsPoint(bar->GetMousePosition())) return;
    Cancel();
}

// --- input ---

bool YMenu::OnMessage(const YSystemEvent& event) {
    switch (event.kind) {
        case YSystemEvent::KeyDown:
        case YSystemEvent::KeyUp:
            if (OnKey(event)) return true;
            break;
        case YSystemEvent::MouseWheel:
            // After scrolling, the row that opened the sub-menu no longer stands beside it.
            if (ScrollByWheel(event)) CloseSubMenu();
            return true;
        case YSystemEvent::Focus:
            if (event.focus_gained) break;
            if (flags.close_on_deactivate) OnFocusLost(event.control);
            return true;
        case YSystemEvent::Hidden: Cancel(); return true;
        default: break;
    }
    return YListBox::OnMessage(event);
}

void YMenu::SelectByMouse(const YSystemEvent& event, int32_t index) {
    // The first row is current before the pointer reaches it.
    if (event.kind == YSystemEvent::MouseMove && index == GetSelected()) OpenSubMenuOf(index);
    YListBox::SelectByMouse(event, index);
    if (event.kind == YSystemEvent::LeftButtonUp) ActivateCurrent();
}

YStdCursor YMenu::GetCursorAt(YPoint, YCursor*&) { return Count() > 0 ? YStdCursor::Link : YStdCursor::No; }

bool YMenu::OnKey(const YSystemEvent& event) {
    const bool pressed = event.kind == YSystemEvent::KeyDown;
    switch (event.key_code) {
        case YKey::Return:
        case YKey::Space:
            // The release of the key is swallowed as well, so that the list box doesn't see half
            // of a keystroke.
            if (pressed) ActivateCurrent();
            return true;
        case YKey::Escape:
            if (pressed) Cancel();
            return true;
        case YKey::Left:
            if (pressed) StepOut(event);
            return true;
        case YKey::Right:
            if (pressed) StepIn(event);
            return true;
        default: return false;
    }
}

void YMenu::StepIn(const YSystemEvent& event) {
    if (Count() > 0 && GetItem(GetSelected()).GetSubMenu()) {
        OpenSubMenuOf(GetSelected());
        // Still null if the row is disabled; the focus then stays in this menu.
        if (open_sub_menu_) open_sub_menu_->ActivateWindow();
    } else if (bar_) {
        bar_->ProcessMessage(event);
    }
}

void YMenu::StepOut(const YSystemEvent& event) {
    if (YMenu* parent = parent_menu_) {
        // The parent takes the focus while this menu is still in the chain, so OnFocusLost cancels
        // nothing. CloseSubMenu then hides this menu and clears its parent_menu_, which is why the
        // parent is kept in a local variable.
        parent->ActivateWindow();
        parent->CloseSubMenu();
    } else if (bar_) {
        bar_->ProcessMessage(event);
    }
}
