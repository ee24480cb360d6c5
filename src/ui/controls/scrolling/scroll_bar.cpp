#include "ui/controls/scrolling/scroll_bar.h"

#include <cmath>
#include <tuple>

#include "ui/gui/style.h"
#include "ui/gui/xml_attributes.h"

YScrollBar::YScrollBar(YControl* parent, const YString& id, YDirection direction) : YControl(parent, id) {
    flags.tab_stop = false;
    flags.mouse_feedback = flags.layout_absolute = flags.use_parent_help = true;
    layout_placement = YAlignment::Center;
    SetDirection(direction);
}

void YScrollBar::SetDirection(YDirection direction) {
    const bool vertical = direction == YDirection::Vertical;
    layout_ratio = vertical ? YSize{0, 100} : YSize{100, 0};
    SetControlType(vertical ? YControlType::VScrollBar : YControlType::HScrollBar);
    ApplyStyleDefaultSizes();
}

// --- the model ---

int32_t YScrollBar::LimitPosition(int64_t position) const {
    const int64_t last = std::min<int64_t>(int64_t{maximum_} - page_size_ + 1, INT32_MAX);
    return static_cast<int32_t>(std::max<int64_t>(minimum_, std::min(position, last)));
}

void YScrollBar::SetRange(int32_t minimum, int32_t maximum, int32_t position, int32_t page_size) {
    const auto before = std::tuple(minimum_, maximum_, position_, page_size_);
    minimum_ = minimum;
    maximum_ = maximum;
    page_size_ = static_cast<int32_t>(std::max<int64_t>(0, std::min<int64_t>(page_size, UnitCount())));
    position_ = LimitPosition(position);
    if (before != std::tuple(minimum_, maximum_, position_, page_size_)) Invalidate();
    SetEnabled(page_size_ < UnitCount());
}

void YScrollBar::Reset() {
    SetRange(0, 100, 0, 100);
    SetEnabled(false);
}

void YScrollBar::SetPosition(int64_t position, bool notify) {
    const int32_t limited = LimitPosition(position);
    if (std::exchange(position_, limited) == limited) return;
    Invalidate();
    if (notify) PostNotify();
}

// --- the mouse ---

YScrollBar::Thumb YScrollBar::ComputeThumb(int arrow_size, int least_thumb_length) {
    const double track = std::max(0, Length() - 2 * arrow_size);
    const auto units = static_cast<double>(UnitCount()), hidden = static_cast<double>(HiddenCount());
    const auto passed = static_cast<double>(int64_t{position_} - minimum_);
    const double page = units > 0 ? track * page_size_ / units : track;
    const double length = std::min(track, std::max<double>(page, least_thumb_length - 1));
    const double start = hidden > 0 ? (track - length) * passed / hidden : 0;
    thumb_ = {arrow_size + static_cast<int>(std::lround(start)),
              arrow_size + static_cast<int>(std::lround(start + length))};
    return thumb_;
}

YScrollBar::Area YScrollBar::GetAreaAt(int arrow_size, YPoint point) const {
    const int place = Along(point);
    if (IsDraggingThumb()) return Area::Thumb;
    if (place < arrow_size) return Area::BackArrow;
    if (place > Length() - arrow_size) return Area::ForwardArrow;
    if (place < thumb_.start) return Area::PageBefore;
    return place > thumb_.end ? Area::PageAfter : Area::Thumb;
}

void YScrollBar::HandleMouse(int arrow_size, const YSystemEvent& event) {
    const YPoint point = ToControl(event.position);
    if (event.kind == YSystemEvent::LeftButtonDown) {
        Press(arrow_size, point);
    } else if (event.kind == YSystemEvent::LeftButtonUp) {
        grab_.reset();
    } else if (grab_) {
        const int thumb_length = thumb_.end - thumb_.start, travel = Length() - 2 * arrow_size - thumb_length;
        const int64_t way = Along(point) - grab_->place;
        if (travel > 0) SetPosition(grab_->position + HiddenCount() * way / travel, true);
    }
}

void YScrollBar::Press(int arrow_size, YPoint point) {
    switch (GetAreaAt(arrow_size, point)) {
        case Area::BackArrow: return StepBack();
        case Area::ForwardArrow: return StepForward();
        case Area::PageBefore: return PageBack();
        case Area::PageAfter: return PageForward();
        case Area::Thumb: grab_ = {Along(point), position_};
    }
}

YStdCursor YScrollBar::GetCursorAt(YPoint point, YCursor*&) { return GetStyle().GetScrollBarCursor(*this, point); }

// --- messages ---

bool YScrollBar::OnMessage(const YSystemEvent& event) {
    if (event.EndsGestures()) grab_.reset();
    const bool drags = event.kind == YSystemEvent::MouseMove && mouse.left_pressed;
    if (drags || event.kind == YSystemEvent::LeftButtonDown || event.kind == YSystemEvent::LeftButtonUp) {
        GetStyle().HandleScrollBarMouse(*this, event);
        return true;
    }
    if (event.kind == YSystemEvent::MouseWheel) {
        Roll(event);
        return true;
    }
    return HandleKey(event) || YControl::OnMessage(event);
}

void YScrollBar::Roll(const YSystemEvent& wheel) {
    const double notches = std::abs(wheel.wheel_delta) < YSystemEvent::kWheelNotch
                               ? wheel.GetWheelSteps()
                               : static_cast<double>(wheel.wheel_delta) / YSystemEvent::kWheelNotch;
    const auto units = static_cast<int64_t>(std::floor(increase * notches + 0.5));
    MoveBy(IsVertical() ? -units : units);
}

bool YScrollBar::HandleKey(const YSystemEvent& event) {
    static constexpr std::pair<int32_t, void (YScrollBar::*)()> kKeys[] = {
        {YKey::PageUp, &YScrollBar::PageBack},    {YKey::PageDown, &YScrollBar::PageForward},
        {YKey::Home, &YScrollBar::MoveToMinimum}, {YKey::End, &YScrollBar::MoveToMaximum},
        {YKey::Up, &YScrollBar::StepBack},        {YKey::Down, &YScrollBar::StepForward},
        {YKey::Right, &YScrollBar::StepBack},     {YKey::Left, &YScrollBar::StepForward},
    };
    for (const auto& [key, move] : kKeys) {
        if (!event.IsKey(key)) continue;
        if (event.kind == YSystemEvent::KeyDown) (this->*move)();
        return true;
    }
    return false;
}

// --- XML ---

void YScrollBar::LoadFromXml(YXMLItem& element) {
    YControl::LoadFromXml(element);
    SetDirection(YSwitchAttribute(element, "vertical").value_or(true) ? YDirection::Vertical : YDirection::Horizontal);
    YReadAttribute(element, "mmin", minimum_);
    YReadAttribute(element, "mmax", maximum_);
    YReadAttribute(element, "pagesize", page_size_);
    YReadAttribute(element, "increase", increase);
    YReadAttribute(element, "position", position_);
}

bool YScrollBar::SaveState(YXMLItem& state) {
    YControl::SaveState(state);
    state.SetAttributeInt("mmin", minimum_);
    state.SetAttributeInt("mmax", maximum_);
    state.SetAttributeInt("pos", position_);
    state.SetAttributeInt("pagesize", page_size_);
    return true;
}

void YScrollBar::LoadState(YXMLItem& state) {
    YControl::LoadState(state);
    SetRange(YIntegerAttribute(state, "mmin").value_or(minimum_), YIntegerAttribute(state, "mmax").value_or(maximum_),
             YIntegerAttribute(state, "pos").value_or(position_),
             YIntegerAttribute(state, "pagesize").value_or(page_size_));
}
