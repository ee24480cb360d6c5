#pragma once

#include <memory>
#include <vector>

#include "base/streams/xml/xml_attached_object.h"
#include "ui/controls/containers/tab_row.h"
#include "ui/controls/popup.h"
#include "ui/controls/variable.h"
#include "ui/gui/content.h"

class YButton;

// A row of tabs, of which one is selected; the user's choice posts OnNotify. A tab may have a page, which is visible
// while the tab is selected, and whose contents can be torn off into a window of their own.
class YTabSet : public YControl {
public:
    class Button {
    public:
        YContent caption;
        YWeak<YControl> page;
        YAttachedObject attached;  // the owner's, like the tag
        int32_t tag = 0;

    private:
        friend class YTabSet;

        int given_width_ = 0;  // 0: the caption's
        int width_ = 0;
        std::unique_ptr<YWindow> window_;  // while it is torn off
        YWeak<YControl> button_strip_;
    };

    explicit YTabSet(YControl* parent, const YString& id = {});
    ~YTabSet() override;

    Button& AddItem(YContent caption, YControl* page = nullptr, int width = 0);
    YButton& AddItemButton(Button& item, const YString& id, YContent content);  // a small one inside the tab
    int GetItemCount() const { return static_cast<int>(items_.size()); }
    Button& GetItem(int index) const { return *items_[index]; }

    // Either all tabs share the width, or they keep their own and the row scrolls.
    void SetFitAllButtons(bool fit);
    bool FitsAllButtons() const { return fit_all_; }

    int GetSelection() const { return selection_.Get(); }
    void SetSelectionVariable(int index, bool notify = false);  // for a torn-off tab, raises its window instead
    void SetSelectionVariable(YVariablePointer<int32_t> variable, bool notify = false);

    YRect GetItemRect(int index) const;
    YRect GetItemContentRect(const YRect& tab) const { return Row().CaptionRect(tab); }
    int GetItemAt(YPoint point) const;  // -1: none
    void ScrollToItem(int index);

    void ShowItemPopup(int index);
    void CloseItemPopup(int index);
    YControl* GetItemPopup(int index) const { return items_[index]->window_.get(); }
    virtual void ShowContextMenu();

    void LoadFromXml(YXMLItem& element) override;
    YSize GetMinimalSize() override;
    YAdaptSizeFlags GetAdaptSizeFlags() override { return fit_all_ ? kYAdaptNone : kYAdaptBoth; }
    void PrepareLayout() override;
    void RecalculateLayout() override;
    void Invalidate() override;  // shows the selected page, also after a change of the bound variable
    void Paint(YDrawer& drawer) override;
    bool PreviewMessage(YControl* target_child, const YSystemEvent& event) override;
    bool OnMessage(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, YCursor*& own) override;
    bool HasHelpContent() const override { return true; }
    void GenerateDoc(YXMLItem& doc) override;
    bool SaveState(YXMLItem& state) override;
    void LoadState(YXMLItem& state) override;

protected:
    virtual void PaintItem(YDrawer& drawer, int index, const YRect& rect);  // the drawer has that tab's state

private:
    YTabRow Row() const;
    int LimitToItems(int index) const;
    YSize MeasureCaption(const Button& item) const;
    YButton& AddScrollButton(const YString& id, YStdIcon icon);
    void ShowSelectedPage();
    void ApplySelection(bool notify);
    bool RaiseIfTornOff(int index);
    void UpdateScrollButtons();
    void PlaceButtonStrips();
    void PaintTab(YDrawer& drawer, int index, bool selected);
    int GetShownItemAt(YPoint point) const;
    void OnLeftPress(int index, bool ctrl);
    void SetHot(int index);

    std::vector<std::unique_ptr<Button>> items_;
    YControlVariable<int32_t> selection_;
    bool fit_all_ = true;
    bool showing_page_ = false;  // which may lay the tab set out again, and so ask for the page once more
    int hot_ = -1;
    int scroll_offset_ = 0;
    YButton& scroll_left_;
    YButton& scroll_right_;
    YPopup menu_;
};
