#pragma once

#include <vector>

#include "ui/controls/values/control_value.h"
#include "ui/controls/variable.h"

// Items side by side, or in a grid, of which one is selected. They are those of its value, or are added one by one.
class YSelector : public YControlValue {
public:
    explicit YSelector(YControl* parent, const YString& id = {}, YValueHandle value = {});

    bool multi_row = false;
    int column_count = 1;               // with multi_row
    bool highlighted_selection = true;  // else the selected item is only tinted, as is the one under the pointer
    bool background_always = false;     // else only with the focus
    bool unclamped_selection = false;   // the selection may name no item

    void AddItem(YContent item);
    void ClearItems();
    void SetItemsFromValue(const YValue& value);
    int GetItemCount() const { return static_cast<int>(items_.size()); }
    YRect GetItemRect(int index) const;  // empty for none
    int ItemAt(YPoint point) const;      // -1: none

    int GetSelection() const { return selection_.Get(); }
    void SetSelectionVariable(int index, bool notify = false);
    void SetSelectionVariable(YVariablePointer<int32_t> variable, bool notify = false);

    YSize GetMinimalSize() override;
    void Invalidate() override;
    void Paint(YDrawer& drawer) override;
    bool OnMessage(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint, YCursor*&) override { return YStdCursor::Link; }
    bool SaveState(YXMLItem& state) override;
    void LoadState(YXMLItem& state) override;

private:
    void OnValueReplaced() override;
    YSize GetGridSize() const;
    int LimitToItems(int index) const;
    void ApplySelection(bool notify);
    void SetHover(int index);

    std::vector<YContent> items_;
    YControlVariable<int32_t> selection_;
    int hover_ = -1;
};
