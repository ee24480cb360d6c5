#include "ui/controls/values/tracker.h"

#include "ui/controls/control_doc.h"
#include "ui/gui/style.h"

YTracker::YTracker(YControl* parent, const YString& id, YValueHandle value)
    : YControlValue(parent, id, std::move(value)) {
    flags.mouse_feedback = true;
    layout_ratio.height = 0;
    SetControlType(YControlType::Tracker);
    ApplyStyleDefaultSizes();
}

bool YTracker::EditsTextAt(YPoint point, bool shift) const {
    return text_entry_allowed && (shift || GetStyle().GetTrackerLabelRect(*this).Contains(point));
}

bool YTracker::OnMessage(const YSystemEvent& event) {
    if (event.IsButtonDown()) {
        OnButtonDown(event);
        return true;
    }
    const bool right = event.kind == YSystemEvent::RightButtonUp || event.kind == YSystemEvent::RightDoubleClick;
    const bool double_click = event.IsDoubleClick() && event.kind != YSystemEvent::MiddleDoubleClick;
    const bool edits = double_click ? text_entry_allowed
                                    : gestures_.IsClick(event) && EditsTextAt(ToControl(event.position), event.Shift());
    if (!edits) return gestures_.OnMessage(event, UpperIf(event.Alt())) || YControlValue::OnMessage(event);
    const YLimit limit = right ? YLimit::Upper : YLimit::Lower;
    gestures_.End();
    if (double_click && GetValue(limit)) gestures_.TakeBack();  // its first press has moved the value
    EditValueText(limit);
    return true;
}

void YTracker::OnButtonDown(const YSystemEvent& press) {
    const bool right = press.kind == YSystemEvent::RightButtonDown;
    const bool resets = right && !GetMaximumValue();
    if (press.kind == YSystemEvent::MiddleButtonDown || (press.Ctrl() && !resets)) {
        gestures_.BeginRelativeDrag(press, UpperIf(right || press.Alt()), 1, false);
    } else if (EditsTextAt(ToControl(press.position), press.Shift())) {
        gestures_.BeginClick(press);
    } else if (resets) {
        SetDefaultValues();
    } else {
        gestures_.BeginTrackDrag(press, UpperIf(right));
    }
}

YStdCursor YTracker::GetCursorAt(YPoint point, YCursor*& own) {
    if (const auto cursor = gestures_.GetCursor()) return *cursor;
    if (EditsTextAt(point, GetKeyState() & YKeyFlag::Shift)) return YStdCursor::Link;
    return YControlValue::GetCursorAt(point, own);
}

void YTracker::GenerateDoc(YXMLItem& doc) {
    YControlValue::GenerateDoc(doc);
    const YString description =
        "Tracker (also known an slider) is an alternative to common knob control. However the tracker is typically "
        "quite small, easy to use and capable of quite high precision and in most cases provides immediate text or "
        "similar representation of value you are editing.";
    const auto with_text_entry = [this](const YString& sentence) { return text_entry_allowed ? sentence : YString(); };
    if (!GetMaximumValue()) {
        YDescribeControl(doc, "Tracker", description);
        YDescribeValueGestures(doc);
        YAddDocSentences(doc, {with_text_entry("<control>Shift + left mouse button or double-click</control> lets you "
                                               "edit the value as text.")});
        return;
    }
    YDescribeControl(
        doc, "Interval tracker", description,
        {"<control>Click/drag using left mouse button</control> to change the bottom limit.",
         with_text_entry(
             "<control>Shift + left mouse button or double-click</control> lets you edit the bottom value as text."),
         "<control>Click/drag using right mouse button</control> to change the top limit.",
         with_text_entry(
             "<control>Shift + right mouse button or double-click</control> lets you edit the top value as text."),
         "<control>Mouse wheel</control>, <control>arrow keys</control> and vertical drag using <control>middle mouse "
         "button</control> or using <control>left mouse button while holding Ctrl</control> modifies the bottom limit "
         "more accurately.",
         "<control>Esc or Backspace keys</control> restore the original value when hit during dragging.",
         "<control>Home key</control> configures minimal possible value, conversely <control>End key</control> setups "
         "maximal one to the bottom limit. Hold <control>Alt key</control> to apply remarked tasks to the top limit."});
}
