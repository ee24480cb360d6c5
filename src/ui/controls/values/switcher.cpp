#include "ui/controls/values/switcher.h"

#include "ui/controls/basic/repeater_button.h"
#include "ui/gui/layout/stack_layouts.h"

YSwitcher::YSwitcher(YControl* parent, const YString& id, YValueHandle value)
    : YControlValue(parent, id, std::move(value)) {
    AddArrow("Right", YStdIcon::RightTriangle, 1);
    AddArrow("Left", YStdIcon::LeftTriangle, -1);
    layout_ratio.height = 0;
    flags.draws_pressed = false;
    SetControlType(YControlType::Switcher);
    ApplyStyleDefaultSizes();
}

void YSwitcher::AddArrow(const YString& id, YStdIcon icon, int direction) {
    YButton& arrow = AddLayout<YLayoutRight>().Add(Add<YRepeaterButton>(id, icon));
    arrow.ShowBackground(false);
    arrow.flags.use_parent_help = true;
    arrow.OnButtonClick.AddHandler(*this, [this, direction] { Step(direction); });
}

void YSwitcher::Step(int direction) {
    Change(YLimit::Lower, [&](YValue& value) { return value.StepWithAcceleration(direction, 0); });
}

bool YSwitcher::OnMessage(const YSystemEvent& event) {
    if (event.kind == YSystemEvent::LeftButtonUp && GetRectangle().Contains(ToControl(event.position)) &&
        HasItemList()) {
        ShowValueMenu();
        return true;
    }
    if (event.kind == YSystemEvent::MouseWheel) {
        StepValue(event.GetWheelSteps());
        return true;
    }
    return HandleKey(event) || YControlValue::OnMessage(event);
}

bool YSwitcher::HandleKey(const YSystemEvent& event) {
    const bool down = event.kind == YSystemEvent::KeyDown;
    if (event.IsKey(YKey::Return) && HasItemList()) {
        if (down) ShowValueMenu();
        return true;
    }
    const int direction = event.IsKey(YKey::Up) - event.IsKey(YKey::Down);
    if (direction != 0 && down) Step(direction);
    return direction != 0;
}

YStdCursor YSwitcher::GetCursorAt(YPoint point, YCursor*& own) {
    return HasItemList() ? YStdCursor::Link : YControlValue::GetCursorAt(point, own);
}

void YSwitcher::GenerateDoc(YXMLItem& doc) {
    YControlValue::GenerateDoc(doc);
    YDescribeControl(
        doc, "Switcher",
        "Switcher is an alternative to tracker or knob controls, but it has only a limited set of values.",
        {"<control>Left mouse button</control> shows a menu with list of all possible values. This function might be "
         "unavailable in certain cases when the number of possible values is too high.",
         "<control>Up</control> and <control>down</control> arrow keys, <control>buttons</control> in the control and "
         "<control>mouse-wheel</control> increase or decrease the value."});
}
