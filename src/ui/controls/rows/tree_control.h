#pragma once

#include "ui/controls/rows/list_box_base.h"
#include "ui/controls/rows/tree_item.h"

// A hierarchy as indented rows: one for each item that isn't inside a closed one. It owns its items, and one of them is
// selected as soon as there is a row.
//
//     auto& tree = window.Add<YTreeControl>("Folders");
//     YTreeControlItem& root = tree.CreateRoot();
//     root.AddChild(std::make_unique<YStringTreeControlItem>(name));
class YTreeControl : public YListBoxBase {
public:
    using Item = YTreeControlItem;

    explicit YTreeControl(YControl* parent, const YString& id = {});

    YEvent<YOnItemParams<Item*>> OnItemCheck, OnItemOpen;  // posted; withdrawn when their item goes

    bool show_root = true;   // a hidden root is never a row, nor selected, and counts as open
    bool show_lines = true;  // and the boxes that open an item

    // --- Items ---

    Item* GetRoot() const { return root_.get(); }
    void SetRoot(std::unique_ptr<Item> root);
    Item& CreateRoot();
    void Clear() { SetRoot(nullptr); }
    void RemoveItem(Item& item);  // a selection in it moves to the row above, without an event

    // --- Rows. Where there is no such row, the answer is null or -1. ---

    int32_t GetRowCount();
    Item* GetRowItem(int32_t row);
    int32_t GetRowIndex(const Item* item);
    Item* GetFirstRow() { return GetRowItem(0); }
    Item* GetLastRow() { return GetRowItem(GetRowCount() - 1); }
    Item* GetNextRow(const Item& item);
    Item* GetPreviousRow(const Item& item) { return GetRowItem(GetRowIndex(&item) - 1); }

    // --- Selection, checks, opening ---

    Item* GetSelected();
    void SetSelected(Item* item, bool notify = false);  // doesn't scroll
    void ToggleCheck(Item& item);
    void ToggleOpen(Item& item);
    void OpenAncestors(Item& item, bool open = true);
    void SetOpenRecursive(Item* item, bool open);  // all below it; null stands for the root
    void SetOpenAll(Item* item, bool open);        // all below and above it
    void ResetItemStates(Item& item);              // it and all below it are closed and unchecked
    void PageUp() { MoveByPage(-1); }
    void PageDown() { MoveByPage(1); }

    // --- Geometry, in the control's coordinates ---

    Item* GetFirstVisibleItem();
    int32_t GetVisibleItemCount() const;  // the whole rows that fit
    void SetFirstVisibleItem(Item* item);
    void EnsureVisible(Item* item);     // both open its ancestors
    void ShowWithChildren(Item& item);  // with as many of them as fit below it

    Item* ItemAtY(int32_t y);
    Item* CheckBoxAt(YPoint point);
    Item* ExpandBoxAt(YPoint point);
    YRect GetItemRect(const Item* item);  // empty unless it is shown
    void InvalidateItem(const Item* item);

    void LoadFromXml(YXMLItem& element) override;
    void Paint(YDrawer& drawer) override;
    bool OnMessage(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, YCursor*& own) override;
    bool SaveState(YXMLItem& state) override;
    void LoadState(YXMLItem& state) override;
    void GenerateDoc(YXMLItem& doc) override;

protected:
    void LoadTreeAttributes(YXMLItem& element);  // for trees that make their own items

    virtual void PaintItem(YDrawer& drawer, const YRect& row, Item& item);
    virtual bool SaveItemState(const Item& item, YXMLItem& element);  // false when it has none
    virtual void LoadItemState(Item& item, const YXMLItem& element);

private:
    friend class YTreeControlItem;

    void UpdateGeometry() override;
    void OnScrollBarChange(int32_t position) override { SetFirstVisibleItem(GetRowItem(position)); }
    void AppendRows(Item& item);
    bool IsHiddenRoot(const Item* item) const { return !show_root && item == root_.get(); }
    void ScrollTo(int32_t row);
    void CloseItem(Item& item);
    void Forget(const Item& item, bool only_below, Item* heir);

    int32_t ItemLeft(const Item& item) const;  // of its check box or content
    int32_t CheckBoxSize() const;
    void PaintLines(YDrawer& drawer, const YRect& row, Item& item);

    void Click(YPoint point, bool twice);
    static bool TakesKey(int32_t key);
    void OnKey(int32_t key);
    void MoveSelection(int32_t rows);
    void MoveByPage(int32_t direction);

    Item* LoadItemPath(const YXMLItem& state, const YString& name);

    std::unique_ptr<Item> root_;
    std::vector<Item*> rows_;
    Item* selected_ = nullptr;
    Item* top_ = nullptr;  // null: the first row
    int32_t top_row_ = 0;
    bool reveal_selection_ = true;  // as soon as there is room for a row
};
