#pragma once

#include <optional>

#include "ui/controls/basic/panel.h"
#include "ui/controls/variable.h"
#include "ui/gui/documentation/window_pose.h"
#include "ui/gui/layout/stack_layouts.h"

class YButton;
class YSplitter;

// A panel with a button along one side that folds its container away, and the window with it. The user's toggle raises
// OnNotify while the window still has its old size, and posts it again afterwards.
class YCollapsableContainer : public YContainer, public YPosingControl {
public:
    // Collapsing takes away its extent in that direction.
    YCollapsableContainer(YControl* parent, const YString& id, YSide button_side, YDirection direction);

    bool resize_window = true;
    // Before the zoom. Collapsing makes the window no smaller where it isn't known what it had grown by for the panel.
    YSize usual_window_size;
    // The cell (column, row) of a splitter in which the panel lies; it then gives up its room there.
    YWeak<YSplitter> linked_splitter;
    YPoint splitter_cell;

    YContainer& GetContainer() const { return container_; }
    YButton& GetButton() const { return button_; }

    bool IsCollapsed() const { return collapsed_.Get(); }
    void BindCollapsed(YVariablePointer<bool> variable);  // after changing that variable, Invalidate
    void BindCollapsed(bool collapsed);
    template <typename Variable>
    void BindCollapsed(Variable* variable) {  // or the pointer would be taken for true
        BindCollapsed(YVariablePointer<bool>(variable));
    }
    void ApplyCollapsed();
    void Toggle();

    void PrepareLayout() override;
    void Invalidate() override;
    void PrepareForDocumentation() override;
    std::function<void()> RememberPose() override;

private:
    void ShrinkWindow(YSize from);

    YContainer& container_;
    YButton& button_;
    YLayoutSide& side_layout_;
    const YDirection direction_;
    YControlVariable<bool> collapsed_;
    bool applied_ = false;
    std::optional<YSize> expanded_ratio_;         // what its maker gave it, taken at the first layout
    std::optional<YWindowGrowth> window_growth_;  // at the last expansion
};
