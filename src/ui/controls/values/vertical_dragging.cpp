#include "ui/controls/values/vertical_dragging.h"

#include <cmath>

#include "ui/controls/control_doc.h"

int YControlValueVerticalDragging::GetPixelsPerStep() const {
    const int count = GetValue() ? GetValue()->GetItemCount() : 0;
    return count >= 1 && count < 100 ? static_cast<int>(std::sqrt(101 - count)) : 1;
}

bool YControlValueVerticalDragging::ClicksAt(YPoint point, bool shift) const {
    return click_shows_menu || click_steps_items || (text_entry_allowed && (shift || IsTextEditPoint(point)));
}

bool YControlValueVerticalDragging::OnMessage(const YSystemEvent& event) {
    if (gestures_.IsClick(event)) {
        gestures_.End();
        OnLeftClick(event);
        return true;
    }
    switch (event.kind) {
        case YSystemEvent::LeftButtonDown:
            if (ClicksAt(ToControl(event.position), event.Shift())) {
                gestures_.BeginClick(event);
            } else {
                gestures_.BeginRelativeDrag(event, YLimit::Lower, GetPixelsPerStep(), true);
            }
            return true;
        case YSystemEvent::MiddleButtonDown:
            gestures_.BeginRelativeDrag(event, YLimit::Lower, GetPixelsPerStep(), false);
            return true;
        case YSystemEvent::RightButtonDown:
            if (click_steps_items && !event.Ctrl()) {
                StepItem(-1);
            } else {
                SetDefaultValues();
            }
            return true;
        case YSystemEvent::LeftDoubleClick:
            if (!text_entry_allowed) return false;
            gestures_.End();
            gestures_.TakeBack();  // its first press may have moved the value
            Edit();
            return true;
        default: return gestures_.OnMessage(event) || YControlValue::OnMessage(event);
    }
}

void YControlValueVerticalDragging::OnLeftClick(const YSystemEvent& release) {
    if (click_steps_items && !release.Ctrl()) {
        StepItem(1);
    } else if (click_shows_menu) {
        ShowValueMenu();
    } else if (text_entry_allowed && (release.Shift() || IsTextEditPoint(ToControl(release.position)))) {
        Edit();
    }
}

void YControlValueVerticalDragging::Edit() {
    if (GetPixelsPerStep() > 1 && CanShowValueMenu()) {
        ShowValueMenu();
    } else {
        EditValueText();
    }
}

YStdCursor YControlValueVerticalDragging::GetCursorAt(YPoint point, YCursor*&) {
    if (const auto cursor = gestures_.GetCursor()) return *cursor;
    return ClicksAt(point, GetKeyState() & YKeyFlag::Shift) ? YStdCursor::Link : YStdCursor::ArrowUD;
}

void YControlValueVerticalDragging::GenerateDoc(YXMLItem& doc) {
    YControlValue::GenerateDoc(doc);
    YDescribeValueGestures(doc);
    if (!text_entry_allowed) return;
    YAddDocSentences(doc, {"<control>Shift + left mouse button</control> or <control>double-click using left mouse "
                           "button</control> lets you edit the value as text. In some cases this shows a menu with all "
                           "possible values instead."});
}

YValueButton::YValueButton(YControl* parent, const YString& id, YValueHandle value, bool button_look)
    : YControlValueVerticalDragging(parent, id, std::move(value)) {
    shows_value_bar = true;
    flags.mouse_feedback = true;
    layout_ratio.height = 0;
    SetControlType(button_look ? YControlType::Button : YControlType::Edit);
    ApplyStyleDefaultSizes();
}

void YValueButton::GenerateDoc(YXMLItem& doc) {
    YControlValueVerticalDragging::GenerateDoc(doc);
    YDescribeControl(doc, "Value button",
                     "Value button is an alternative to the tracker and its main advantage is that it is very small. "
                     "In some cases the button simply serves as a clickable item and a menu is shown when clicked. "
                     "However mouse wheel and other controls still do work.");
}
