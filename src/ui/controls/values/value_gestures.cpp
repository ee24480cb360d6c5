#include "ui/controls/values/value_gestures.h"

#include "ui/controls/control_doc.h"
#include "ui/gui/style.h"

namespace {

constexpr int kCoarseStepsPerPixel = 4;
constexpr int kStepsPerKey = 10;

}  // namespace

std::pair<double, double> YValueGestures::Positions() const {
    const auto of = [](const YValue* value) { return value ? value->GetNormalized() : 0; };
    return {of(control_.GetValue()), of(control_.GetMaximumValue())};
}

void YValueGestures::Begin(Kind kind, const YSystemEvent& press, YLimit limit) {
    kind_ = kind;
    button_ = press.Button();
    limit_ = limit;
    start_.reset();
}

void YValueGestures::BeginRelativeDrag(const YSystemEvent& press, YLimit limit, int pixels_per_step, bool coarse) {
    Begin(Kind::RelativeDrag, press, limit);
    drag_.emplace(control_);
    pixels_per_step_ = pixels_per_step;
    remainder_ = 0;
    coarse_ = coarse && pixels_per_step == 1;
}

void YValueGestures::BeginTrackDrag(const YSystemEvent& press, YLimit limit) {
    Begin(Kind::TrackDrag, press, limit);
    start_ = Positions();
    DragAlongTrack(press);
}

bool YValueGestures::IsClick(const YSystemEvent& release) const {
    return kind_ == Kind::Click && release.IsButtonUp() && release.Button() == button_;
}

void YValueGestures::End() {
    drag_.reset();
    if (std::exchange(kind_, Kind::None) == Kind::RelativeDrag) control_.UpdateMouseCursor();
}

std::optional<YStdCursor> YValueGestures::GetCursor() const {
    if (!IsDragging()) return {};
    return kind_ == Kind::RelativeDrag ? YStdCursor::Hollow : YStdCursor::Arrow;
}

bool YValueGestures::OnMessage(const YSystemEvent& event, YLimit limit) {
    if (event.EndsGestures() || !control_.IsEnabled()) {
        End();
        start_.reset();
        return false;
    }
    if (event.IsButtonUp()) {
        if (event.Button() == button_) End();
        return true;
    }
    switch (event.kind) {
        case YSystemEvent::MouseMove:
            if (!IsDragging()) return false;
            if (!start_) start_ = Positions();
            if (kind_ == Kind::RelativeDrag) {
                DragRelative(event);
            } else {
                DragAlongTrack(event);
            }
            return true;
        case YSystemEvent::MouseWheel: control_.StepValue(event.GetWheelSteps(), limit); return true;
        case YSystemEvent::KeyDown:
        case YSystemEvent::KeyUp: return HandleKey(event, limit);
        default: return false;
    }
}

void YValueGestures::DragRelative(const YSystemEvent& move) {
    const int pixels = remainder_ - drag_->Follow().y;
    remainder_ = pixels % pixels_per_step_;
    control_.StepValue(pixels / pixels_per_step_ * (coarse_ && !move.Ctrl() ? kCoarseStepsPerPixel : 1), limit_);
}

void YValueGestures::DragAlongTrack(const YSystemEvent& event) {
    const int x = control_.ToControl(event.position).x;
    control_.SetNormalizedValue(control_.GetStyle().GetTrackerValueAt(control_, x), limit_);
}

bool YValueGestures::HandleKey(const YSystemEvent& event, YLimit limit) {
    const bool down = event.kind == YSystemEvent::KeyDown;
    const int steps = event.Ctrl() ? 1 : kStepsPerKey;
    switch (event.key_code) {
        case YKey::Escape:
        case YKey::Backspace:
            if (!IsDragging()) return false;
            if (!down) return true;
            End();  // or the next pixel would change it again
            TakeBack();
            return true;
        case YKey::Home:
        case YKey::End:
            if (down) control_.SetNormalizedValue(event.key_code == YKey::End ? 1 : 0, limit);
            return true;
        case YKey::Left:
        case YKey::Down:
            if (down) control_.StepValue(-steps, limit);
            return true;
        case YKey::Right:
        case YKey::Up:
            if (down) control_.StepValue(steps, limit);
            return true;
        default: return false;
    }
}

void YValueGestures::TakeBack() {
    if (!start_ || *start_ == Positions()) return;
    control_.Change(YLimit::Lower, [this](YValue& lower) {
        if (YValue* upper = control_.GetMaximumValue()) upper->SetNormalized(start_->second);
        lower.SetNormalized(start_->first);
        return true;
    });
}

void YDescribeValueGestures(YXMLItem& doc) {
    YAddDocSentences(
        doc,
        {"<control>Click/drag using left mouse button</control> to change the value.",
         "<control>Right mouse button</control> selects default value.",
         "<control>Mouse wheel</control>, <control>arrow keys</control> and vertical drag using <control>middle mouse "
         "button</control> or using <control>left mouse button while holding Ctrl</control> modifies the value more "
         "accurately.",
         "<control>Home key</control> configures minimal possible value, conversely <control>end key</control> setups "
         "a maximal one.",
         "<control>Esc or Backspace keys</control> restore the original value when hit during dragging."});
}
