#pragma once

#include "ui/controls/menus/menu_item.h"
#include "ui/controls/rows/list_box.h"

// A list that pops up at the pointer. It is a window, so it belongs to whoever made it and not to its owner.
//
//     YMenu menu(this);
//     menu.AddItem("Copy", YStdIcon::ClipboardCopy, kCopy);
//     menu.AddSeparator();
//     menu.AddSubMenu("Recent").AddItem(YEscapeMarkup(name), kYNoIcon, kFirstRecent);
//     if (menu.ShowModal(this) == YModalValue::Ok) Run(menu.ChosenId());
//
// After ShowModeless, OnCloseNotify tells that the menu has ended, with or without a choice, and OnActivate is raised by
// the item that was chosen. A menu and its open sub-menus are a chain, which ends as a whole and keeps its answer in the
// top menu.
//
// Rows that don't fit the screen's height go into more columns, and only when those don't fit either does it scroll.
class YMenu : public YListBox {
public:
    static constexpr int64_t kNothing = -1;

    explicit YMenu(YControl* owner = nullptr, const YString& id = {});
    ~YMenu() override;

    template <std::derived_from<YMenuItem> Item>
    Item& AddItem(std::unique_ptr<Item> item) {
        return YListBox::AddItem(std::move(item));
    }
    YMenuItem& AddItem(YContent content, int64_t id);
    YMenuItem& AddItem(const YString& text, YStdIcon icon, int64_t id);
    YMenuItem& AddItem(const YString& title, const YString& description, YStdIcon icon, int64_t id);
    YMenu& AddSubMenu(const YString& text, YStdIcon icon = kYNoIcon);
    void AddSeparator();  // unless the menu is empty
    YMenuItem& GetItem(int32_t index) const { return YListBox::GetItem<YMenuItem>(index); }

    using YListBox::ShowModal;
    using YListBox::ShowModeless;
    YModalValue ShowModal(YControl* owner) override;  // Ok when something was chosen
    void ShowModeless(YControl* owner) override;
    // For a menu bar, which gets a MenuEnded message and then hides the chain. The place is on the screen.
    void ShowDropDown(YPoint place, YControl& bar);
    void HideChain();  // this menu and those below it, without telling anybody
    void Cancel();     // the whole chain

    int64_t ChosenId() const { return chosen_id_; }
    YMenuItem* ChosenItem() const { return chosen_item_; }

    void LoadFromXml(YXMLItem& element) override;
    YSize GetMinimalSize() override;
    bool OnMessage(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, YCursor*& own) override;
    bool SaveState(YXMLItem& state) override { return YControl::SaveState(state); }
    void LoadState(YXMLItem& state) override;

protected:
    bool HasRowsOfOneHeight() const override { return !is_one_page_; }
    int32_t GetContentHeight(int32_t index) const override;
    void PaintItemContent(YDrawer& drawer, YRect rect, int32_t index) override;
    void SelectByMouse(const YSystemEvent& event, int32_t index) override;

private:
    void PrepareShow(YControl* owner, std::optional<YPoint> place = {});  // without one, at the pointer
    void FitInto(const YRect& work_area);
    void Measure(YSize room);
    YSize MeasureRow(int32_t room);
    int32_t ArrowRoom(YDrawer& drawer) const;

    YMenu& TopMenu();
    bool IsInChain(const YControl* window);
    void OpenSubMenuOf(int32_t index);
    void ShowBeside(YMenu& parent, int32_t index);
    void CloseSubMenu();
    void ActivateCurrent();
    void EndMenu(YModalValue value);
    void OnFocusLost(const YControl* other);
    bool OnKey(const YSystemEvent& event);
    void StepIn(const YSystemEvent& event);
    void StepOut(const YSystemEvent& event);

    int64_t chosen_id_ = kNothing;
    YWeak<YMenuItem> chosen_item_;

    YWeak<YMenu> open_sub_menu_, parent_menu_;
    YWeak<YControl> bar_;
    bool running_ = false;  // as a top menu

    bool has_sub_menus_ = false;
    bool is_one_page_ = false;  // a single column that doesn't scroll: only there can separators be thin
    YSize rows_size_;           // empty until it is measured
};
