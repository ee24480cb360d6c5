/*
 * Folds a container away behind its button and passes the change on to the splitter cell or layout
 * ratio, and to the window. The wanted state is in collapsed_, which may be bound to a caller's
 * variable, while applied_ holds what the controls last showed; ApplyCollapsed brings them into
 * line. Toggle adds the notifications and the window's size around that.
 */
#include "ui/controls/containers/collapsable_container.h"

#include "ui/controls/basic/button.h"
#include "ui/controls/containers/splitter.h"
#include "ui/gui/style.h"

YCollapsableContainer::YCollapsableContainer(YControl* parent, const YString& id, YSide button_side,
                                             YDirection direction)
    : YContainer(parent, id),
      container_(Add<YContainer>("Container")),
      button_(Add<YButton>("Collapse", direction == YDirection::Horizontal ? YStdIcon::CollapseH : YStdIcon::Collapse)),
      side_layout_(AddLayout<YLayoutSide>(button_side)),
      direction_(direction) {
    button_.SetHelp(
        YTranslate("<name><img icon=collapse> Collapse button</name> minimizes or enlarges the panel to save space for "
                   "other editors."));
    button_.OnButtonClick.AddHandler<&YCollapsableContainer::Toggle>(*this);
}

void YCollapsableContainer::BindCollapsed(YVariablePointer<bool> variable) {
    collapsed_.Bind(variable);
    ApplyCollapsed();
}

void YCollapsableContainer::BindCollapsed(bool collapsed) {
    if (collapsed_.Set(collapsed)) ApplyCollapsed();
}

void YCollapsableContainer::ApplyCollapsed() {
    const YActualiseGuard guard(*this);
    const bool collapsed = IsCollapsed();
    // The button is either the client control or part of the side layout, so it leaves its old
    // place first; otherwise a repeated call would add it twice.
    if (YLayout* layout = button_.GetPlacingLayout()) layout->Remove(button_);
    container_.SetVisible(!collapsed);
    if (collapsed) {
        // Just on the way from expanded to collapsed; later calls leave the size alone.
        if (!applied_) {
            minimal_size = {1, 1};
            StoreSize(minimal_size);
        }
        SetClientControl(&button_);
    } else {
        SetClientControl(&container_);
        side_layout_.Add(button_);
    }
    applied_ = collapsed;

    if (linked_splitter) {
        // Fitting only after a real change keeps the sizes that the user has dragged since.
        if (linked_splitter->SetCellExpanded(splitter_cell, !collapsed)) linked_splitter->FitCellToControl(*this);
    } else if (expanded_ratio_) {
        // Starting from the stored ratio brings back the share that collapsing had set to 0.
        layout_ratio = *expanded_ratio_;
        auto& share = direction_ == YDirection::Horizontal ? layout_ratio.width : layout_ratio.height;
        if (collapsed) share = 0;
    }
}

void YCollapsableContainer::Toggle() {
    // Handlers may destroy this control, so its members are not touched after such a call until
    // this has been checked.
    const YWeak alive(this);
    YControl& window = Window();
    const YSize size_before = window.GetSize();
    {
        const YActualiseGuard guard(*this);
        BindCollapsed(!IsCollapsed());
        RaiseNotify();
        if (!alive) return;
        if (resize_window && IsCollapsed()) ShrinkWindow(size_before);
    }
    window.MarkMinimalSizesComputed(false);
    window.Actualise();
    if (!alive) return;
    // Taken after Actualise, when the window has its expanded size; the next collapse uses it.
    if (!IsCollapsed()) window_growth_.emplace(window, size_before);
    PostNotify();
}

// By what the last expansion added, else by what the window now needs less. The latter may be far more than it has
// grown by, so it keeps its usual size.
void YCollapsableContainer::ShrinkWindow(YSize from) {
    YControl& window = Window();
    // Read before ComputeMinimalSizes replaces it; the difference is what the collapsed panel no
    // longer needs.
    const YSize needed_before = window.minimal_size;
    window.ComputeMinimalSizes();
    if (window_growth_) return window.SetSize(window_growth_->TakenFrom(window, from));
    const YStyle& style = GetStyle();
    const YSize usual{style.ScaleX(usual_window_size.width), style.ScaleY(usual_window_size.height)};
    const YSize needed_less = (needed_before - window.minimal_size).Max({});
    // For a width of 800, 300 needed less and a usual 600, the result is 600. From 500 it stays
    // 500, as the usual size never makes the window grow.
    window.SetSize((from - needed_less).Max(from.Min(usual)));
}

void YCollapsableContainer::PrepareLayout() {
    // Later on layout_ratio may already hold the 0 of a collapsed panel.
    if (!expanded_ratio_) expanded_ratio_ = layout_ratio;
    ApplyCollapsed();
}

void YCollapsableContainer::Invalidate() {
    if (IsCollapsed() != applied_) ApplyCollapsed();
}

void YCollapsableContainer::PrepareForDocumentation() {
    YContainer::PrepareForDocumentation();
    BindCollapsed(false);
}

std::function<void()> YCollapsableContainer::RememberPose() {
    return [this, collapsed = IsCollapsed()] { BindCollapsed(collapsed); };
}
