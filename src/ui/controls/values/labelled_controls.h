#pragma once

#include "ui/controls/values/control_value.h"

class YLabel;

// Rows of a label and a control. They go into the parent's last layout; without one it gets a grid of two columns.

// The label is shown, enabled and collapsed with the control.
YLabel& AddWithLabel(YControl& parent, YContent label, YControl& control);

// A tracker, a knob that shows the label itself, or a value button.
YControlValue& AddValueControl(YControl& parent, YEditorMode kind, YContent label, const YString& id,
                               YValueHandle value);
// Of the kind that the user has chosen for all editors.
YControlValue& AddValueControlOfEditorMode(YControl& parent, YContent label, const YString& id, YValueHandle value);

// These two make a value button where a knob is asked for. The second gives it neither a label nor a place.
YControlValue& AddValueControlDefault(YControl& parent, YEditorMode kind, YContent label, const YString& id,
                                      YValueHandle value);
YControlValue& CreateValueControl(YControl& parent, YEditorMode kind, const YString& id, YValueHandle value);
