/*
 * Shows a row of tabs, keeps the page of the selected one visible and can move a page's children
 * to a window of their own. Mouse, keys, menu, stored state and callers all select through
 * SetSelectionVariable, which limits the index; ApplySelection then has Invalidate show the page
 * and scroll to its tab. Painting, hit tests and scrolling share the places from GetItemRect.
 * Those rest on widths that RecalculateLayout sets, so they hold only after a layout.
 */
#include "ui/controls/containers/tab_set.h"

#include "base/core/text/format.h"
#include "ui/controls/basic/panel.h"
#include "ui/controls/basic/repeater_button.h"
#include "ui/controls/menus/menu.h"
#include "ui/gui/drawer_using_style.h"
#include "ui/gui/layout/stack_layouts.h"
#include "ui/gui/xml_attributes.h"

YTabSet::YTabSet(YControl* parent, const YString& id)
    : YControl(parent, id),
      scroll_left_(AddLayout<YLayoutLeft>().Add(AddScrollButton("Left", YStdIcon::LeftTriangle))),
      scroll_right_(AddLayout<YLayoutRight>().Add(AddScrollButton("Right", YStdIcon::RightTriangle))) {
    // With no tab at the left edge GetItemAt gives -1, and ScrollToItem limits the resulting -2 to
    // the first tab.
    scroll_left_.OnButtonClick.AddHandler(*this, [this] { ScrollToItem(GetItemAt(GetRectangle().TopLeft()) - 1); });
    scroll_right_.OnButtonClick.AddHandler(*this, [this] {
        // If no tab reaches the right edge, the last one is already in view.
        const int last_shown = GetItemAt(GetRectangle().BottomRight());
        if (last_shown >= 0) ScrollToItem(last_shown + 1);
    });
    flags.mouse_feedback = true;
    layout_ratio.height = 0;
    SetControlType(YControlType::TabSet);
}

// A window that goes activates ours, which asks for the cursor over the tabs.
YTabSet::~YTabSet() {
    for (const auto& item : items_) item->window_.reset();
}

YButton& YTabSet::AddScrollButton(const YString& id, YStdIcon icon) {
    YButton& button = Add<YRepeaterButton>(id, icon);
    button.flags.tab_stop = false;
    button.flags.use_parent_help = true;
    // PrepareLayout shows it once there are tabs that don't share the row equally.
    button.SetVisible(false);
    return button;
}

// --- the tabs ---

YTabSet::Button& YTabSet::AddItem(YContent caption, YControl* page, int width) {
    // Each item is allocated on its own, so the returned reference stays valid when the vector
    // grows.
    Button& item = *items_.emplace_back(std::make_unique<Button>());
    item.caption = std::move(caption);
    item.caption.Edit().alignment = YAlignment::Center;
    // The row has no height for a caption that would wrap in a tight tab.
    if (item.caption.GetText().Find("\n") < 0) item.caption.Edit().text_flags |= TextSingleLine;
    item.page = page;
    item.given_width_ = width;
    // Hides the new page at once unless its tab is the selected one.
    ShowSelectedPage();
    Actualise();
    return item;
}

YButton& YTabSet::AddItemButton(Button& item, const YString& id, YContent content) {
    // The strip is made with the first button. It is a child of the tab set rather than of the
    // item, and PlaceButtonStrips keeps it at the right end of its tab.
    if (!item.button_strip_) {
        item.button_strip_ = &Add<YContainer>("Container");
        item.button_strip_->flags.overlay = true;
        item.button_strip_->AddLayout<YLayoutHorizontal>();
    }
    YButton& button = item.button_strip_->LastLayout()->Add(item.button_strip_->Add<YButton>(id, std::move(content)));
    button.ShowBackground(false);
    button.no_press_highlight = true;
    button.layout_ratio.width = 0;
    return button;
}

void YTabSet::SetFitAllButtons(bool fit) {
    if (std::exchange(fit_all_, fit) != fit) Actualise();
}

// With 3 tabs, -2 gives 0 and 7 gives 2. Without tabs it gives 0 too, which is no valid index, so
// check for an empty set before using it as one.
int YTabSet::LimitToItems(int index) const { return std::max(0, std::min(index, GetItemCount() - 1)); }

// --- the selection ---

bool YTabSet::RaiseIfTornOff(int index) {
    // A page that has its own window is brought to the front there, and the selection stays as it
    // was.
    if (!GetItemPopup(LimitToItems(index))) return false;
    ShowItemPopup(LimitToItems(index));
    return true;
}

void YTabSet::SetSelectionVariable(int index, bool notify) {
    if (!items_.empty() && !RaiseIfTornOff(index) && selection_.Set(LimitToItems(index))) ApplySelection(notify);
}

void YTabSet::SetSelectionVariable(YVariablePointer<int32_t> variable, bool notify) {
    selection_.Bind(variable);
    // Leaves the bound value alone while there are no tabs; limiting it now would turn a stored 3
    // into 0 before the tabs are added.
    if (items_.empty()) return;
    // The variable may hold an index beyond the tabs, so the limited one is written back. The
    // selection is applied even if that changes nothing, as the variable itself is new.
    selection_.Set(LimitToItems(GetSelection()));
    ApplySelection(notify);
}

void YTabSet::ApplySelection(bool notify) {
    if (notify) PostNotify();
    {
        const YActualiseGuard guard(*this);
        Invalidate();
    }
    Window().Actualise();
}

void YTabSet::ShowSelectedPage() {
    // The flag makes a nested call return at once, for instance when showing a page lays out this
    // control, whose RecalculateLayout calls Invalidate. The test for an empty set comes first, so
    // that its early return doesn't leave the flag set.
    if (items_.empty() || std::exchange(showing_page_, true)) return;
    YControl* selected = items_[LimitToItems(GetSelection())]->page;
    for (const auto& item : items_) {
        // The other pages go before the selected one appears, so that two don't show together. A
        // page that several tabs share is not hidden while one of them is selected.
        if (item->page && item->page != selected) item->page->SetVisible(false);
    }
    if (selected) selected->SetVisible(true);
    showing_page_ = false;
}

void YTabSet::Invalidate() {
    ShowSelectedPage();
    ScrollToItem(GetSelection());
    YControl::Invalidate();
}

// --- geometry ---

YTabRow YTabSet::Row() const {
    const YStyle& style = GetStyle();
    return {GetRectangle(), style.GetMetric(YStdMetric::TabSetLeftSize), style.GetMetric(YStdMetric::TabSetRightSize),
            style.GetMetric(YStdMetric::TabSetOverlapSize)};
}

// Adds up the steps of the tabs before it, starting from the scrolled position. With margins of 8,
// an overlap of 4 and captions of 40 and 60, the first tab is 56 wide and the second begins at 52.
// The result may lie outside the visible row.
YRect YTabSet::GetItemRect(int index) const {
    const YTabRow row = Row();
    if (items_.empty()) return row.area;
    if (fit_all_) return row.FittedTab(index, GetItemCount());
    int offset = -scroll_offset_;
    for (int i = 0; i < index; ++i) offset += row.Step(items_[i]->width_);
    return row.NaturalTab(offset, items_[index]->width_);
}

int YTabSet::GetItemAt(YPoint point) const {
    for (int i = 0; i < GetItemCount(); ++i) {
        // Where two tabs overlap, the left one gets the point.
        if (GetItemRect(i).Contains(point)) return i;
    }
    return -1;
}

YSize YTabSet::MeasureCaption(const Button& item) const {
    YMeasuringDrawer drawer(*this);
    const YSize caption = item.caption.ComputeSize(drawer);
    const YSize strip = item.button_strip_ ? item.button_strip_->minimal_size : YSize{};
    // The buttons stand beside the caption, so widths add up, while the taller of the two sets the
    // height.
    return {caption.width + strip.width, std::max(caption.height, strip.height)};
}

YSize YTabSet::GetMinimalSize() {
    if (items_.empty()) return {};
    YSize largest;
    for (const auto& item : items_) largest = largest.Max(MeasureCaption(*item));
    // Tabs that scroll need room for just the widest one; fitted ones need it for all. Three
    // captions of up to 50, with margins of 8 and an overlap of 4, take 3 * 62 + 4 = 190.
    return {Row().FittedWidth(fit_all_ ? GetItemCount() : 1, largest.width), largest.height};
}

void YTabSet::PrepareLayout() {
    const YActualiseGuard guard(*this);
    // Visibility doesn't depend on the scroll position, so the row keeps its width while it
    // scrolls; UpdateScrollButtons only enables or disables the buttons.
    for (YButton* button : {&scroll_left_, &scroll_right_}) button->SetVisible(!fit_all_ && !items_.empty());
}

void YTabSet::RecalculateLayout() {
    YControl::RecalculateLayout();
    for (const auto& item : items_) {
        // A width given to AddItem wins; 0 or less means that the caption and its buttons are
        // measured.
        item->width_ = item->given_width_ > 0 ? item->given_width_ : MeasureCaption(*item).width;
    }
    // Has to follow the widths, as it scrolls to the selected tab by them.
    Invalidate();
    for (const auto& item : items_) {
        // The children of a torn off page live in that window, so this layout doesn't reach them.
        if (item->window_) item->window_->Actualise();
    }
}

void YTabSet::ScrollToItem(int index) {
    const int before = scroll_offset_;
    if (fit_all_ || GetItemCount() < 2) {
        scroll_offset_ = 0;
    } else {
        const YRect& row = GetRectangle();
        // Takes back empty room after the last tab, as when the row has become wider: an offset of
        // 120 with 50 pixels empty becomes 70. It may go below 0 here if all tabs fit, which the
        // limit at the end corrects.
        scroll_offset_ -= std::max(0, row.right - GetItemRect(GetItemCount() - 1).right);
        const YRect tab = GetItemRect(LimitToItems(index));
        // A tab at least as wide as the row is aligned on its left edge, so that the start of its
        // caption shows.
        if (tab.left < row.left || tab.Width() >= row.Width()) {
            scroll_offset_ += tab.left - row.left;
        } else if (tab.right > row.right) {
            scroll_offset_ += tab.right - row.right;
        }
        scroll_offset_ = std::max(scroll_offset_, 0);
    }
    // Calls the base version, since this class's own Invalidate would scroll again.
    if (scroll_offset_ != before) YControl::Invalidate();
    // Done even if the offset is the same, because the widths of the tabs or of the row may have
    // changed.
    UpdateScrollButtons();
    PlaceButtonStrips();
}

void YTabSet::UpdateScrollButtons() {
    scroll_left_.SetEnabled(scroll_offset_ > 0);
    scroll_right_.SetEnabled(GetItemCount() > 1 && GetItemRect(GetItemCount() - 1).right > GetRectangle().right);
}

void YTabSet::PlaceButtonStrips() {
    for (int i = 0; i < GetItemCount(); ++i) {
        YControl* strip = items_[i]->button_strip_;
        if (!strip) continue;
        YRect place = GetItemContentRect(GetItemRect(i));
        place.left = place.right - strip->minimal_size.width;
        if (!GetRectangle().Contains(place)) place.right = place.left - 1;  // it would lie on a scroll button
        // Spares the strip a new layout when it hasn't moved.
        if (place == strip->GetRect()) continue;
        strip->position = place.TopLeft();
        strip->StoreSize(place.Size());
        // The strip was moved outside a layout of the tab set, so its buttons have to be placed
        // again here.
        strip->RecalculateLayoutRecursive();
    }
}

// --- painting ---

void YTabSet::Paint(YDrawer& drawer) {
    if (items_.empty()) return;
    if (GetControlType() != YControlType::TabSet) {
        const YColor tint = drawer.GetColor(YStdColor::Shape).Faded(30);
        drawer.FillRectangle(drawer.GetClipRectangle(), tint, YColorOp::Alphablend);
    }
    const int selected = LimitToItems(GetSelection());
    for (int i = 0; i < GetItemCount(); ++i) {
        if (i != selected) PaintTab(drawer, i, false);
    }
    PaintTab(drawer, selected, true);  // last, over its neighbours' edges
}

void YTabSet::PaintTab(YDrawer& drawer, int index, bool selected) {
    // Keeps the tab's left and right but spans the control's height, which may be more than the
    // row's.
    const auto full_height = [this](const YRect& rect) {
        return YRect{rect.left, 0, rect.right, GetShownSize().height - 1};
    };
    const YRect tab = GetItemRect(index);
    const YClipScope clip(drawer, full_height(tab.Intersected(GetRectangle())));
    // Nothing is left to paint of a tab that is scrolled out of the row.
    if (!clip) return;

    const YDrawState control_state = drawer.GetState();
    YDrawState state = control_state;
    state.hot = index == hot_;
    // The drawer's state is that of the whole control; only the tab under the pointer may look
    // pressed. The old state is put back at the end for the next tab.
    state.pressed &= state.hot;
    drawer.SetState(state);
    if (GetControlType() == YControlType::TabSet) {
        GetStyle().PaintTabItem(*this, drawer, full_height(tab), selected);
    } else if (selected) {
        drawer.FillRectangle(tab, drawer.GetColor(YStdColor::Shape).WithAlpha(255), YColorOp::Alphablend);
        flags.highlight = true;
    }
    PaintItem(drawer, index, GetItemContentRect(tab));
    // The flag belongs to the control, so it must not outlast this tab's caption.
    flags.highlight = false;
    drawer.SetState(control_state);
}

void YTabSet::PaintItem(YDrawer& drawer, int index, const YRect& rect) { items_[index]->caption.Paint(drawer, rect); }

// --- input ---

// The shortcuts of the selected page work while the focus is still on its tab.
bool YTabSet::PreviewMessage(YControl*, const YSystemEvent& event) {
    YControl* page = items_.empty() ? nullptr : items_[LimitToItems(GetSelection())]->page.Get();
    if (!page) return false;
    // The release of a matching key is claimed as well, but the shortcut is raised only when the
    // key goes down.
    if (event.kind == YSystemEvent::KeyUp) return page->OnKeyboardShortcut.MatchesKey(event.key_code, event.key_flags);
    return event.kind == YSystemEvent::KeyDown &&
           page->OnKeyboardShortcut.Raise(
               {.sender = this, .key_code = event.key_code, .modifiers = event.key_flags, .position = event.position});
}

// Tabs that are scrolled away keep a rectangle outside the row, so the row is tested first.
int YTabSet::GetShownItemAt(YPoint point) const { return GetRectangle().Contains(point) ? GetItemAt(point) : -1; }

bool YTabSet::OnMessage(const YSystemEvent& event) {
    menu_.Observe(event);
    if (event.IsMouse()) {
        // Comes before the switch, so that a press acts on the tab under this very event and not
        // under the last move.
        SetHot(event.kind == YSystemEvent::MouseLeave ? -1 : GetShownItemAt(ToControl(event.position)));
    }
    switch (event.kind) {
        case YSystemEvent::LeftButtonDown:
            if (hot_ >= 0) OnLeftPress(hot_, event.Ctrl());
            return true;
        case YSystemEvent::RightButtonUp:
            // Tabs that scroll may be out of sight, so there the right button lists them all;
            // fitted tabs open their own window.
            if (!fit_all_) {
                ShowContextMenu();
            } else if (hot_ >= 0) {
                ShowItemPopup(hot_);
            }
            return true;
        case YSystemEvent::RightButtonDown:
        case YSystemEvent::MouseMove: return true;
        default: break;
    }
    // Gives 1 for right, -1 for left and 0 for other events.
    const int direction = event.IsKey(YKey::Right) - event.IsKey(YKey::Left);
    if (direction == 0) return YControl::OnMessage(event);
    const int neighbour = LimitToItems(GetSelection() + direction);
    // At either end the limited neighbour is the selection itself, so nothing happens. The release
    // of an arrow key is consumed without a step.
    if (event.kind == YSystemEvent::KeyDown && neighbour != GetSelection()) SetSelectionVariable(neighbour, true);
    return true;
}

void YTabSet::OnLeftPress(int index, bool ctrl) {
    // Ctrl opens or closes the tab's window, but a tab without a page has nothing to move there
    // and is simply selected.
    if (!ctrl || !items_[index]->page) {
        SetSelectionVariable(index, true);
    } else if (GetItemPopup(index)) {
        CloseItemPopup(index);
    } else {
        ShowItemPopup(index);
    }
}

void YTabSet::SetHot(int index) {
    if (std::exchange(hot_, index) != index) YControl::Invalidate();
}

YStdCursor YTabSet::GetCursorAt(YPoint point, YCursor*& own) {
    return GetShownItemAt(point) >= 0 ? YStdCursor::Link : YControl::GetCursorAt(point, own);
}

// --- its windows ---

void YTabSet::ShowItemPopup(int index) {
    Button& item = *items_[index];
    if (!item.page) return;
    // The children move only when the window is made; a later call just brings it to the front.
    if (!item.window_) {
        item.window_ =
            std::make_unique<YWindow>(this, YFormat("TabPopup{0}{1}", GetID(), index), item.caption.GetText());
        YWindow& window = *item.window_;
        window.SetCaptionContent(item.caption);
        window.flags.save_sub_control_state = false;
        window.SetClientControl(&window.Add<YContainer>("PopupContainer"));
        // The handler holds the index and not the item, so it relies on the tab keeping its place
        // while the window is open.
        window.OnCloseNotify.AddHandler(*this, [this, index] { CloseItemPopup(index); });
        item.page->TransferChildrenTo(*window.GetClientControl());
    }
    item.window_->Show();
    item.window_->ActivateWindow();
}

void YTabSet::CloseItemPopup(int index) {
    Button& item = *items_[index];
    // Taken out of the item before Close, so that a close notification that leads back here finds
    // no window and returns.
    const std::unique_ptr<YWindow> window = std::move(item.window_);
    if (!window) return;
    window->Close();
    // The children must go back to the page before the window is destroyed at the end of this
    // method.
    if (item.page) window->GetClientControl()->TransferChildrenTo(*item.page);
}

void YTabSet::ShowContextMenu() {
    YMenu& menu = menu_.Open<YMenu>(this, YString("YTabSetContextMenu"));
    // The id of an entry is the index of its tab; a negative ChosenId therefore means that none
    // was chosen.
    for (int i = 0; i < GetItemCount(); ++i) menu.AddItem(items_[i]->caption, i);
    menu.SetSelected(GetSelection());
    menu.OnCloseNotify.AddHandler(*this, [this, &menu] {
        if (menu.ChosenId() < 0) return;
        // Posted for any choice, even that of the tab already selected.
        PostNotify();
        SetSelectionVariable(static_cast<int>(menu.ChosenId()));
    });
    menu.ShowModeless(this);
}

// --- XML ---

void YTabSet::LoadFromXml(YXMLItem& element) {
    YControl::LoadFromXml(element);
    SetFitAllButtons(YSwitchAttribute(element, "fitallbuttons").value_or(fit_all_));
    YXMLItemIterator items(*element.GetOrAddSubItem("items"), "item");
    while (const YXMLItem* item = items.Next()) {
        YContent caption;
        caption.LoadFromXml(*item);
        // Tabs from XML have no page, and without a size they are as wide as their content.
        AddItem(caption, nullptr, YIntegerAttribute(*item, "size").value_or(0));
    }
}

bool YTabSet::SaveState(YXMLItem& state) {
    YControl::SaveState(state);
    state.SetAttributeInt("selected", GetSelection());
    return true;
}

void YTabSet::LoadState(YXMLItem& state) {
    YControl::LoadState(state);
    // Without the attribute the present selection stays. The tabs have to exist by now, as an
    // empty set ignores the call; an index past the last tab selects the last.
    SetSelectionVariable(YIntegerAttribute(state, "selected").value_or(GetSelection()));
}

void YTabSet::GenerateDoc(YXMLItem& doc) {
    YControl::GenerateDoc(doc);
    YDescribeControl(doc, "Tab-set",
                     "Tab-set is typically used whereever there is too much to edit, but not enough space to fit. It "
                     "can be also used to switch between possible alternatives.",
                     {"<control>Left mouse button</control> selects a tab.",
                      "<control>Ctrl + Left mouse button or Right mouse button</control> displays the whole tab in a "
                      "popup window. This comes handy when you want to have multiple tabs visible at the same time.",
                      "<control>Left and right arrows</control> select neighboring tab.",
                      "Click on one of the buttons on the border to scroll in the control and show currently invisible "
                      "tabs."});
}
