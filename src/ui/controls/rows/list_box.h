#pragma once

#include <optional>

#include "ui/controls/rows/list_box_base.h"
#include "ui/controls/rows/list_box_item.h"

// A list of items in one or more columns, of which one is current. The list owns them.
//
//     auto& list = window.Add<YListBox>("Names");
//     for (const YString& name : names) list.AddItem(std::make_unique<YStringListBoxItem>(name));
//     list.OnSelectionChange.AddHandler(*this, [&] { Show(list.GetSelected()); });
//
// Rows of one height fill the columns from left to right; rows as tall as their content fill them from top to bottom.
// An index outside the list is ignored wherever one is taken, except by GetItem.
class YListBox : public YListBoxBase {
public:
    using Items = YList<YListBoxItem, 2>;

    explicit YListBox(YControl* parent, const YString& id = {});

    // All are posted. Of a move, x is where the dragged item was and y where it is.
    YEvent<YOnItemParams<YListBoxItem*>> OnItemCheck;
    YEvent<YOnItemParams<YPoint>> OnItemMove, OnItemMoveEnd;

    bool multi_select = false;    // each item has a selection mark of its own
    bool select_on_move = false;  // the row under the pointer becomes current
    bool item_movable = false;    // dragging changes the order
    bool skip_disabled_items = false;

    // --- Items ---

    template <typename Item>
    Item& AddItem(std::unique_ptr<Item> item) {
        return static_cast<Item&>(InsertItem(Count(), std::move(item)));
    }
    YListBoxItem& InsertItem(int32_t index, std::unique_ptr<YListBoxItem> item);
    void SetItems(Items items);  // the current index and the scroll position stay as far as they can
    void Clear();                // the next items are shown from their first
    void RemoveAt(int32_t index);
    void RemoveItem(const YListBoxItem& item) { RemoveAt(IndexOf(item)); }
    void SortByText();

    int32_t Count() const { return items_.Count(); }
    const Items& AllItems() const { return items_; }
    bool IsValidIndex(int32_t index) const { return index >= 0 && index < Count(); }
    template <typename Item = YListBoxItem>
    Item& GetItem(int32_t index) const {
        return static_cast<Item&>(*items_[index]);
    }
    int32_t IndexOf(const YListBoxItem& item) const;    // -1: none
    int32_t FindItemByText(const YString& text) const;  // exactly, else whatever the case

    // --- Selection and checks ---

    int32_t GetSelected() const { return current_; }  // 0 in an empty list
    template <typename Item = YListBoxItem>
    Item* GetSelectedItem() const {
        return IsValidIndex(current_) ? &GetItem<Item>(current_) : nullptr;
    }
    void SetSelected(int32_t index, bool notify = false);  // and scrolls to it, unless the mouse holds a row

    // With multi_select only.
    void SetItemSelected(int32_t index, bool select, bool notify = false);
    void SelectAll(bool select, bool notify = false);
    int32_t GetFirstSelected() const;  // -1: none
    void SetCheckOfSelected(uint8_t state);

    void SetItemCheck(int32_t index, uint8_t state);
    void ToggleCheck(int32_t index);  // as a click does: all selected items follow one of them
    void ClearItemMarks();            // checks and selection marks, without an event

    // --- Geometry, in the control's coordinates ---

    int32_t GetColumnCount() const { return column_count_; }
    void SetColumnCount(int32_t count);
    void SetColumnWidth(int32_t width) { column_width_ = std::max(width, 1); }
    void SetComputeColumnCount(bool compute);  // from the width of a column

    int32_t GetFirstVisible();
    int32_t GetVisibleCount();  // places for items, also those that are cut off
    int32_t GetPageCount();     // only the whole ones
    void SetFirstVisible(int32_t index);
    void EnsureVisible(int32_t index);

    int32_t ItemAt(YPoint point);      // the nearest; -1 only in an empty list
    YRect GetItemRect(int32_t index);  // empty unless it is shown
    YRect GetCheckBoxRect(int32_t index);
    bool IsOnSelectedItem(const YOnClickParams& click);  // and not below the rows, on the scroll bar or a button
    void InvalidateItem(int32_t index);

    void LoadFromXml(YXMLItem& element) override;
    YSize GetMinimalSize() override;
    void Invalidate() override;
    void Paint(YDrawer& drawer) override;
    bool OnMessage(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, YCursor*& own) override;
    bool SaveState(YXMLItem& state) override;
    void LoadState(YXMLItem& state) override;
    void GenerateDoc(YXMLItem& doc) override;

protected:
    void LoadListAttributes(YXMLItem& element);
    int32_t CheckBoxRoom() const;
    virtual int32_t GetContentHeight(int32_t index) const;  // where the rows differ in height

    virtual void PaintItem(YDrawer& drawer, const YRect& rect, int32_t index);
    virtual void PaintItemContent(YDrawer& drawer, YRect rect, int32_t index);
    virtual void SelectByMouse(const YSystemEvent& event, int32_t index);  // and by wheel and keys

private:
    // What is shown from one item on.
    struct Page {
        int32_t first = 0;
        std::vector<YRect> cells{};  // of that item and the following ones
        int32_t visible_count = 0, whole_count = 0;
    };

    void KeepSelectionValid();
    void PostSelectionChange() { OnSelectionChange.Post({.sender = this}); }

    void UpdateGeometry() override;
    void OnScrollBarChange(int32_t position) override { SetFirstVisible(position); }
    Page LayOutRows(int32_t first) const;
    Page LayOutColumns(int32_t first) const;
    Page FillColumns(int32_t first) const;
    int32_t RowStep() const { return HasRowsOfOneHeight() ? column_count_ : 1; }

    void Press(const YSystemEvent& event);
    bool Release(const YSystemEvent& event);
    void DragTo(YPoint point);
    void MoveSelectedItems(int32_t distance);
    void EndDrag();
    bool OnKey(const YSystemEvent& event);
    bool OnEnter(bool pressed);
    int32_t TargetOfKey(int32_t key);
    int32_t ItemInNextColumn(int32_t direction);
    bool IsOnCheckBox(int32_t index, YPoint point);

    Items items_;
    int32_t current_ = 0;
    int32_t anchor_ = 0;  // the fixed end of a range that Shift selects

    int32_t column_count_ = 1, column_width_ = 10;
    bool compute_column_count_ = false;
    Page page_;

    bool mouse_down_ = false;
    std::optional<YPoint> move_;  // from and to, once a drag has moved something
};
