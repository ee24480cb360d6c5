#include "ui/controls/scrolling/zoomer.h"

#include <cmath>

#include "ui/controls/basic/button.h"
#include "ui/controls/scrolling/scroll_bar.h"
#include "ui/gui/xml_attributes.h"

namespace {

constexpr int32_t kBarUnits = (1 << 30) - 1;
constexpr int kButtonBorder = 4;
constexpr double kNoRange = 1e-20;

}  // namespace

YZoomer::YZoomer(YControl* parent, const YString& id) : YControl(parent, id) {
    flags.tab_stop = false;
    SetControlType(YControlType::Empty);
    ApplyStyleDefaultSizes();
}

YZoomer::YZoomer(YControl* parent, const YString& id, YDirection direction, double minimum, double maximum,
                 uint8_t buttons, double minimum_page_size)
    : YZoomer(parent, id) {
    this->minimum_page_size = minimum_page_size;
    CreateParts(direction, buttons);
    SetRange(minimum, maximum, minimum, maximum - minimum);
}

void YZoomer::CreateParts(YDirection direction, uint8_t buttons) {
    scroll_bar_ = &Add<YScrollBar>("ScrollBar", direction);
    scroll_bar_->OnNotify.AddHandler<&YZoomer::OnScroll>(*this);
    SetClientControl(scroll_bar_);
    if (buttons & kZoomDefault) zoom_default_ = &AddButton("ZoomDefault", YStdIcon::ZoomDefault, &YZoomer::ZoomDefault);
    if (buttons & kZoomOut) zoom_out_ = &AddButton("ZoomOut", YStdIcon::ZoomOut, &YZoomer::ZoomOut);
    if (buttons & kZoomIn) zoom_in_ = &AddButton("ZoomIn", YStdIcon::ZoomIn, &YZoomer::ZoomIn);
}

YButton& YZoomer::AddButton(const YString& id, YStdIcon icon, void (YZoomer::*action)()) {
    const bool vertical = scroll_bar_->IsVertical();
    YContent content(icon);
    content.Edit().border = {kButtonBorder, kButtonBorder};
    if (vertical) {
        content.Edit().own_border_y = true;
    } else {
        content.Edit().own_border_x = true;
    }

    YButton& button = AddLayout<YLayoutSide>(vertical ? YSide::Bottom : YSide::Right).Add(Add<YButton>(id, content));
    button.ShowBackground(false);
    button.flags.use_parent_help = true;
    button.flags.tab_stop = false;
    button.layout_placement = YAlignment::Center;
    button.OnButtonClick.AddHandler(*this, [this, action] { (this->*action)(); });
    return button;
}

// --- the view ---

void YZoomer::SetRange(double minimum, double maximum, double position, double page_size) {
    minimum_ = minimum;
    maximum_ = maximum;
    position_ = position;
    page_size_ = page_size;
    Update(false);
}

void YZoomer::SetPosition(double position) {
    if (std::exchange(position_, position) != position) Update(false);
}

void YZoomer::SetPageSize(double page_size) {
    if (std::exchange(page_size_, page_size) != page_size) Update(false);
}

void YZoomer::Zoom(double fixed, double factor, bool notify) {
    position_ = fixed - (fixed - position_) * factor;
    page_size_ *= factor;
    Update(notify);
}

void YZoomer::ZoomInAt(double x) { Zoom(x, zoom_factor, false); }
void YZoomer::ZoomOutAt(double x) { Zoom(x, 1 / zoom_factor, false); }
void YZoomer::ZoomIn() { Zoom(position_ + page_size_ / 2, zoom_factor, true); }
void YZoomer::ZoomOut() { Zoom(position_ + page_size_ / 2, 1 / zoom_factor, true); }

void YZoomer::ZoomDefault() {
    position_ = minimum_;
    page_size_ = Range();
    Update(true);
}

void YZoomer::OnScroll() {
    position_ = minimum_ + Range() * scroll_bar_->GetPosition() / kBarUnits;
    Update(true);
}

void YZoomer::Update(bool notify) {
    // In this order of arguments, what is not a number gives way to the limit.
    page_size_ = std::max(minimum_page_size, std::min(Range(), page_size_));
    position_ = std::max(minimum_, std::min(position_, maximum_ - page_size_));

    if (scroll_bar_) {
        const double units = kBarUnits / (std::fabs(Range()) < kNoRange ? 1 : Range());
        const int32_t page = page_size_ < Range() ? YPointF::Truncate(page_size_ * units + 0.5) : kBarUnits + 1;
        scroll_bar_->SetRange(0, kBarUnits, YPointF::Truncate((position_ - minimum_) * units), std::max(page, 1));
        scroll_bar_->increase = YPointF::Truncate(scroll_step * page_size_ * units);
    }
    YSetControlsEnabled({zoom_in_}, page_size_ > minimum_page_size);
    YSetControlsEnabled({zoom_out_, zoom_default_}, page_size_ < Range());

    if (start_output) *start_output = position_;
    if (end_output) *end_output = position_ + page_size_;
    if (!notify) return;
    PostNotify();
    if (view_control) view_control->InvalidateRect(view_control->GetVisibleRect());
}

// --- XML ---

void YZoomer::LoadFromXml(YXMLItem& element) {
    YControl::LoadFromXml(element);
    YReadAttribute(element, "mmin", minimum_);
    YReadAttribute(element, "mmax", maximum_);
    YReadAttribute(element, "minpagesize", minimum_page_size);
    YReadAttribute(element, "pagesize", page_size_);
    YReadAttribute(element, "position", position_);
    const bool vertical = YSwitchAttribute(element, "vertical").value_or(true);
    if (!scroll_bar_) CreateParts(vertical ? YDirection::Vertical : YDirection::Horizontal, kAllButtons);
    Update(false);
}

bool YZoomer::SaveState(YXMLItem& state) {
    YControl::SaveState(state);
    state.SetAttributeDouble("mmin", minimum_);
    state.SetAttributeDouble("mmax", maximum_);
    state.SetAttributeDouble("pos", position_);
    state.SetAttributeDouble("pagesize", page_size_);
    return true;
}

void YZoomer::LoadState(YXMLItem& state) {
    YControl::LoadState(state);
    double minimum = minimum_, maximum = maximum_, position = position_, page_size = page_size_;
    YReadAttribute(state, "mmin", minimum);
    YReadAttribute(state, "mmax", maximum);
    YReadAttribute(state, "pos", position);
    YReadAttribute(state, "pagesize", page_size);
    if (minimum <= maximum && std::isfinite(maximum - minimum)) {
        SetRange(minimum, maximum, position, page_size);
    } else {
        Update(false);
    }
}

void YZoomer::GenerateDoc(YXMLItem& doc) {
    YControl::GenerateDoc(doc);
    YDescribeControl(
        doc, "Zoomer", "Zoomer provides a simple way to zoom and move in an enlargeable view. ",
        {"<control>Plus (+) button</control> zooms-in.", "<control>Minus (-) button</control> zooms-out.",
         "<control>Slash (/) button</control> zooms to default ratio, which typically means full zoom-out."});
}
