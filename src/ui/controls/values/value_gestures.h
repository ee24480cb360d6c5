#pragma once

#include <optional>

#include "ui/controls/values/control_value.h"
#include "ui/gui/endless_drag.h"

// How a value feels under the hand, the same in every control: drags, the wheel, the arrows, Home, End, and Escape
// during a drag. The control decides what a press begins, and passes all its messages through OnMessage.
class YValueGestures {
public:
    explicit YValueGestures(YControlValue& control) : control_(control) {}

    // Vertical movement steps the value, while the pointer is hidden. With one pixel a step, a `coarse` drag makes
    // four of each unless Ctrl is held.
    void BeginRelativeDrag(const YSystemEvent& press, YLimit limit, int pixels_per_step, bool coarse);
    // The value follows the pointer along the style's track.
    void BeginTrackDrag(const YSystemEvent& press, YLimit limit);
    // The press does nothing, but its release is a click.
    void BeginClick(const YSystemEvent& press) { Begin(Kind::Click, press, YLimit::Lower); }
    bool IsClick(const YSystemEvent& release) const;
    void End();
    void TakeBack();  // what the last gesture has done to the value, unless the pointer has left since

    // Wheel and keys act on that limit. True when the event was taken.
    bool OnMessage(const YSystemEvent& event, YLimit limit = YLimit::Lower);
    std::optional<YStdCursor> GetCursor() const;  // during a drag

private:
    enum class Kind { None, Click, RelativeDrag, TrackDrag };

    std::pair<double, double> Positions() const;  // of both limits, since one pushes the other
    void Begin(Kind kind, const YSystemEvent& press, YLimit limit);
    bool IsDragging() const { return kind_ == Kind::RelativeDrag || kind_ == Kind::TrackDrag; }
    void DragRelative(const YSystemEvent& move);
    void DragAlongTrack(const YSystemEvent& event);
    bool HandleKey(const YSystemEvent& event, YLimit limit);

    YControlValue& control_;
    Kind kind_ = Kind::None;
    int button_ = 0;
    YLimit limit_ = YLimit::Lower;
    std::optional<std::pair<double, double>> start_;  // once a drag has begun to change it
    std::optional<YEndlessDrag> drag_;
    int pixels_per_step_ = 1;
    int remainder_ = 0;  // pixels
    bool coarse_ = false;
};

// The sentences of the manual on these gestures, for a single value.
void YDescribeValueGestures(YXMLItem& doc);
