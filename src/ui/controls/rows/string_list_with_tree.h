#pragma once

#include <optional>

#include "ui/controls/basic/panel.h"
#include "ui/controls/rows/list_box.h"
#include "ui/controls/rows/tree_control.h"

class YSplitter;

// Picks one of many named values that are filed under categories: a tree of these, and beside it the entries of the
// selected one. Without any category a single list has all the room.
class YStringListBoxWithTree : public YPanel {
public:
    YStringListBoxWithTree(const YString& id, const YString& root_caption);

    void AddItem(const YStringList& path, int64_t value);  // the categories from the top down, then the entry's name
    void SetSelectedItem(int64_t value);                   // throws when no entry has it
    std::optional<int64_t> GetSelectedValue() const;

    void PrepareLayout() override;

protected:
    YListBox& ShownList() const { return HasCategories() ? list_ : single_list_; }

    YSplitter& splitter_;
    YTreeControl& tree_;
    YListBox& list_;
    YListBox& single_list_;

private:
    struct Entry {
        YTreeControlItem* category;
        YString name;
        int64_t value;
    };

    bool HasCategories() const { return !tree_.GetRoot()->LoadedChildren().empty(); }
    void ShowCategory();

    std::vector<Entry> entries_;
    YTreeControlItem* shown_category_ = nullptr;  // null when the list is out of date
};

// The same as a dialog with OK and Cancel:
//
//     YStringListBoxWithTreeWindow window("ParameterSelector", "Select parameter", "All");
//     window.AddItem({"Band 1", "Gain"}, 3);
//     if (window.ShowModal(&owner) == YModalValue::Ok) Use(window.GetSelectedValue());
class YStringListBoxWithTreeWindow : public YStringListBoxWithTree {
public:
    YStringListBoxWithTreeWindow(const YString& id, const YString& caption, const YString& root_caption);
};
