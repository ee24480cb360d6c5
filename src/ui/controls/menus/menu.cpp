// A menu's items, and how it is shown.

#include "ui/controls/menus/menu.h"

#include "ui/controls/scrolling/scroll_bar.h"
#include "ui/gui/windows.h"
#include "ui/gui/xml_attributes.h"
#include "ui/windowing/window_system.h"

YMenu::YMenu(YControl* owner, const YString& id) : YListBox(nullptr, id) {
    SetControlType(YControlType::Menu);
    InitializeWindow(owner, {}, false);
    SetCaptionType(YCaptionType::None);
    SetCaptionButtonFlags(kYCloseButton);
    ApplyStyleDefaultSizes();
    ScrollBar().SetVisible(false);
    select_on_move = skip_disabled_items = true;

    flags.movable = flags.resizable_horizontally = flags.resizable_vertically = false;
    flags.move_to_screen_center = flags.auto_save_state = flags.auto_detect_minimal_size = false;
    flags.close_on_deactivate = flags.takes_mouse_without_focus = true;

    OnSelectionChange.AddHandler(*this, [this] { OpenSubMenuOf(GetSelected()); });
}

YMenu::~YMenu() { CloseSubMenu(); }

// --- items ---

YMenuItem& YMenu::AddItem(YContent content, int64_t id) {
    return AddItem(std::make_unique<YMenuItem>(std::move(content), id));
}

YMenuItem& YMenu::AddItem(const YString& text, YStdIcon icon, int64_t id) {
    return AddItem(std::make_unique<YMenuItem>(text, icon, id));
}

YMenuItem& YMenu::AddItem(const YString& title, const YString& description, YStdIcon icon, int64_t id) {
    return AddItem(std::make_unique<YMenuItem>(title, description, icon, id));
}

YMenu& YMenu::AddSubMenu(const YString& text, YStdIcon icon) {
    return AddItem(text, icon, kNothing).SetSubMenu(std::make_unique<YMenu>());
}

void YMenu::AddSeparator() {
    if (Count() > 0) AddItem(std::make_unique<YMenuSeparator>());
}

void YMenu::LoadFromXml(YXMLItem& element) {
    LoadListAttributes(element);
    for (YXMLItemIterator items(element, "item"); YXMLItem* row = items.Next();) {
        const YStdIcon icon =
            row->HasAttribute("icon") ? kYStdIconNames.ParseIdentifier(row->GetCachedAttribute()) : kYNoIcon;
        YMenuItem& item = AddItem(row->GetAttribute("text"), icon, row->GetAttribute("id").ToInteger());
        if (row->FindSubItem("item")) item.SetSubMenu(std::make_unique<YMenu>()).LoadFromXml(*row);
    }
}

void YMenu::LoadState(YXMLItem& state) {
    const YWeak alive(this);
    YControl::LoadState(state);
    if (alive) ClearItemMarks();
}

// --- showing ---

void YMenu::PrepareShow(YControl* owner, std::optional<YPoint> place) {
    CloseSubMenu();
    SetOwnerWindow(owner);
    if (owner) SetStyleFrom(*owner);
    YWindowSystem& system = YWindows::Get().WindowSystem();
    if (!place) place = system.GetCursorPos();
    const YRect work_area = system.GetWorkArea(place);
    FitInto(work_area);
    SetWindowPosition(YRect::At(*place, GetSize()).MovedInto(work_area).TopLeft());

    chosen_id_ = kNothing;
    chosen_item_ = nullptr;
    parent_menu_ = nullptr;
    bar_ = nullptr;
    running_ = true;
}

YModalValue YMenu::ShowModal(YControl* owner) {
    const YWeak alive(this);
    PrepareShow(owner);
    YControl::ShowModal(owner);
    if (!alive) return YModalValue::Cancel;
    running_ = false;
    return chosen_id_ != kNothing ? YModalValue::Ok : YModalValue::Cancel;
}

void YMenu::ShowModeless(YControl* owner) {
    PrepareShow(owner);
    YControl::ShowModeless(owner);
}

void YMenu::ShowDropDown(YPoint place, YControl& bar) {
    const YWeak alive(this);
    PrepareShow(&bar, place);
    bar_ = &bar;
    Show();
    if (alive) ActivateWindow();
    if (alive) UpdateWindow();
}

// To the right of its row, or to the left where the screen ends.
void YMenu::ShowBeside(YMenu& parent, int32_t index) {
    SetOwnerWindow(&parent);
    SetStyleFrom(parent);
    const YRect work_area = parent.GetWorkArea(), beside = YRect::At(parent.position, parent.GetShownSize());
    FitInto(work_area);
    YPoint place{beside.right + 1, beside.top + parent.GetItemRect(index).top};
    const int32_t lacking_right = place.x + GetSize().width - 1 - work_area.right;
    const int32_t lacking_left = work_area.left - (beside.left - GetSize().width);
    if (lacking_right > std::max(lacking_left, 0)) place.x = beside.left - GetSize().width;
    SetWindowPosition(YRect::At(place, GetSize()).MovedInto(work_area).TopLeft());

    chosen_item_ = nullptr;
    parent_menu_ = &parent;
    Show();
}
