#pragma once

#include <optional>

#include "ui/graphics/drawer.h"
#include "ui/gui/control/control.h"
#include "ui/gui/item_features.h"

class YScrollBar;

// A control that shows rows beside a scroll bar: a list, a menu or a tree. Changes only mark its geometry as stale; it
// is worked out when it is next needed, so that adding many items costs no more than storing them.
class YListBoxBase : public YControl {
public:
    // All are posted.
    YEvent<YOnNotifyParams> OnSelectionChange;
    YEvent<YOnNotifyParams> OnScroll;
    YEvent<YOnNotifyParams> OnItemActivate;  // Enter, in a list that has no other use for it

    bool item_checks = false;        // items that have a check box show it
    bool fixed_item_height = false;  // the style's zoom doesn't apply to the rows
    int32_t check_box_margin = 4;
    int32_t min_visible_rows = 2;

    void SetItemHeight(int32_t height);  // 0: in a list, each row is as tall as its content
    void RaiseItemHeight(int32_t at_least);
    int32_t GetItemHeight() const;  // as it is shown: zoomed, and no less than a line of text

    YScrollBar& ScrollBar() const { return scroll_bar_; }

    void LoadFromXml(YXMLItem& element) override;
    YSize GetMinimalSize() override;
    YAdaptSizeFlags GetAdaptSizeFlags() override { return kYAdaptBoth; }
    void RecalculateLayout() override;
    void Invalidate() override;  // after items were changed from outside
    bool HasHelpContent() const override { return true; }

protected:
    static constexpr int32_t kContentMargin = 2;  // to the left and right in a row

    YListBoxBase(YControl* parent, const YString& id, YControlType type, YStdMetric item_height);

    void Refresh();  // first in whatever reads the geometry
    virtual void UpdateGeometry() = 0;
    virtual void OnScrollBarChange(int32_t position) = 0;

    virtual bool HasRowsOfOneHeight() const { return ZoomedItemHeight() > 0; }
    bool ShowsCheckBox(const YItemFeatures& features) const { return item_checks && features.has_check_box; }
    static YRect CenteredCheckBox(const YRect& row, int32_t left, int32_t size);
    void RepaintRows() { YControl::Invalidate(); }
    bool ScrollByWheel(const YSystemEvent& event);  // false when the scroll bar is hidden

    static void ReadLowestBit(const YXMLItem& element, const YString& name, bool& variable);

    // Gives a drawer the control's state while a row is painted, disabled if its item is.
    class RowState {
    public:
        RowState(const YControl& control, YDrawer& drawer, bool enabled);
        ~RowState();

    private:
        YDrawer& drawer_;
        YDrawState previous_;
    };

private:
    int32_t ZoomedItemHeight() const;

    YScrollBar& scroll_bar_;
    YStdMetric item_height_metric_;       // is zoomed already
    std::optional<int32_t> item_height_;  // in its place
    int32_t line_height_ = 0;
    bool stale_ = true;
};
