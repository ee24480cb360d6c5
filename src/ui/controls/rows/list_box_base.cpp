#include "ui/controls/rows/list_box_base.h"

#include "ui/controls/scrolling/scroll_bar.h"
#include "ui/graphics/text/font.h"
#include "ui/gui/style.h"
#include "ui/gui/xml_attributes.h"

YListBoxBase::YListBoxBase(YControl* parent, const YString& id, YControlType type, YStdMetric item_height)
    : YControl(parent, id),
      scroll_bar_(AddLayout<YLayoutRight>().Add(Add<YScrollBar>("VScrollBar"))),
      item_height_metric_(item_height) {
    scroll_bar_.flags.tab_stop = false;
    scroll_bar_.flags.enable_save_state = false;  // it follows the rows
    scroll_bar_.OnNotify.AddHandler(*this, [this] { OnScrollBarChange(scroll_bar_.GetPosition()); });
    SetControlType(type);
    ApplyStyleDefaultSizes();
}

void YListBoxBase::LoadFromXml(YXMLItem& element) {
    YControl::LoadFromXml(element);
    ReadLowestBit(element, "itemchecks", item_checks);
    if (const auto height = YIntegerAttribute(element, "itemheight")) item_height_ = height;
    YReadAttribute(element, "minvisiblerows", min_visible_rows);
}

void YListBoxBase::ReadLowestBit(const YXMLItem& element, const YString& name, bool& variable) {
    variable = YIntegerAttribute(element, name).value_or(variable) & 1;
}

void YListBoxBase::SetItemHeight(int32_t height) {
    if (std::exchange(item_height_, height) != height) Invalidate();
}

void YListBoxBase::RaiseItemHeight(int32_t at_least) {
    if (ZoomedItemHeight() < (fixed_item_height ? at_least : GetStyle().ScaleY(at_least))) SetItemHeight(at_least);
}

int32_t YListBoxBase::ZoomedItemHeight() const {
    if (!item_height_) return GetStyle().GetMetric(item_height_metric_);
    return fixed_item_height ? *item_height_ : GetStyle().ScaleY(*item_height_);
}

int32_t YListBoxBase::GetItemHeight() const { return std::max({ZoomedItemHeight(), line_height_, 1}); }

YSize YListBoxBase::GetMinimalSize() {
    if (HasRowsOfOneHeight() || GetControlType() == YControlType::TreeControl) line_height_ = GetFont().LineHeight();
    return {0, min_visible_rows * GetItemHeight()};
}

void YListBoxBase::RecalculateLayout() {
    YControl::RecalculateLayout();
    Invalidate();
    Refresh();
}

void YListBoxBase::Invalidate() {
    stale_ = true;
    RepaintRows();
}

void YListBoxBase::Refresh() {
    if (std::exchange(stale_, false)) UpdateGeometry();
}

YRect YListBoxBase::CenteredCheckBox(const YRect& row, int32_t left, int32_t size) {
    return YRect::At({left, row.top + row.Height() / 2 - size / 2}, {size, size});
}

bool YListBoxBase::ScrollByWheel(const YSystemEvent& event) {
    if (!scroll_bar_.IsVisible()) return false;
    Refresh();
    scroll_bar_.OnMessage(event);
    return true;
}

YListBoxBase::RowState::RowState(const YControl& control, YDrawer& drawer, bool enabled)
    : drawer_(drawer), previous_(drawer.GetState()) {
    YDrawState state = control.GetDrawState();
    state.enabled &= enabled;
    drawer.SetState(state);
}

YListBoxBase::RowState::~RowState() { drawer_.SetState(previous_); }
