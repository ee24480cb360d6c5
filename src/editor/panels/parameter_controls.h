#pragma once

#include <memory>

#include "ui/gui/names.h"

class YControl;
class YLabel;
class YLayout;
class YValue;
struct YParameterInfo;

// The standard control of a described parameter. It reads and writes the description's value in place, without a lock;
// only a text is a copy. Its owner tells whom a change concerns, at the control's OnNotify.

struct YParameterControl {
    YControl* control = nullptr;  // none for buttons, groups and tabs
    bool needs_label = true;
};

std::unique_ptr<YValue> YCreateParameterValue(YParameterInfo& info);  // of numbers and enumerations, else null
YParameterControl YCreateParameterControl(YParameterInfo& info, YControl& parent, YEditorMode mode);

// In a grid whose columns are a label and a control in turn; `span` counts such pairs.
void YPlaceParameterControl(const YParameterInfo& info, YParameterControl made, YControl& parent, YLayout& grid,
                            int32_t span = 1);
YControl* YAddParameterControl(YParameterInfo& info, YControl& parent, YLayout& grid, YEditorMode mode);  // both
