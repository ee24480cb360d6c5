#pragma once

#include "ui/controls/menus/menu.h"

// One label of a menu bar, with the menu that drops down from it. Without a menu it is a button.
class YMenuBarItem : public YEventTarget {
public:
    explicit YMenuBarItem(YContent label, std::unique_ptr<YMenu> own_menu = nullptr)
        : content(std::move(label)), menu(own_menu.get()), owned_menu_(std::move(own_menu)) {}
    YMenuBarItem(YContent label, YMenu& menu) : content(std::move(label)), menu(&menu) {}

    YContent content;
    YWeak<YMenu> menu;
    bool enabled = true;
    YAttachedObject held_object;
    YEvent<YOnNotifyParams> OnActivate;  // posted when it is clicked as a button

private:
    std::unique_ptr<YMenu> owned_menu_;
};

struct YOnMenuParams {
    YEventProcessor* processor = nullptr;
    YEventTarget* sender = nullptr;
    YMenu* menu = nullptr;         // the drop-down; null for a label without one
    YEventTarget* item = nullptr;  // the YMenuItem that was chosen there, else the YMenuBarItem
};

// A row of labels that overlap like tabs. A press opens the bar; while it is open, the menu of whichever label the
// pointer or the arrow keys reach drops down.
class YMenuBar : public YControl {
public:
    explicit YMenuBar(YControl* parent, const YString& id = {});
    ~YMenuBar() override;

    YEvent<YOnMenuParams> OnMenu;  // in the tick after a choice, unless the item is gone by then

    YMenuBarItem& AddItem(std::unique_ptr<YMenuBarItem> item);  // shows after the next layout
    int32_t Count() const { return items_.Count(); }
    YMenuBarItem& GetItem(int32_t index) const { return *items_[index]; }

    int32_t GetHot() const { return hot_; }  // the highlighted label; -1: none
    void SetHot(int32_t index);
    bool IsOpen() const { return open_; }

    YRect GetItemRect(int32_t index) const;
    int32_t ItemAt(YPoint point) const;  // the left one where two overlap; -1: none

    void LoadFromXml(YXMLItem& element) override;
    YSize GetMinimalSize() override;
    void RecalculateLayout() override;
    void Paint(YDrawer& drawer) override;
    bool OnMessage(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, YCursor*& own) override;

protected:
    virtual void PaintItemContent(YDrawer& drawer, int32_t index, const YRect& rect);

private:
    struct Choice {
        YEventProcessor* processor = nullptr;
        YWeak<YMenu> menu{};
        YWeak<YMenuItem> item{};
    };

    int32_t MeasureItems(int32_t height);
    void PaintItem(YDrawer& drawer, int32_t index);
    YMenu* HotMenu() const;
    void HideHotMenu();
    void CloseBar(int32_t hot);  // leaves that label highlighted
    void OnPointer(const YSystemEvent& event);
    bool OnKey(const YSystemEvent& event);
    void OnMenuEnded(YMenu& menu, YModalValue value);

    YList<YMenuBarItem, 2> items_;
    std::vector<int32_t> label_widths_;
    int32_t hot_ = -1;
    bool open_ = false;
    YEvent<Choice> chosen_;
};
