#include "ui/controls/values/labelled_controls.h"

#include "ui/controls/basic/static.h"
#include "ui/controls/values/knob.h"
#include "ui/controls/values/tracker.h"
#include "ui/gui/layout/grid_layout.h"
#include "ui/gui/windows.h"

namespace {

constexpr int kColumns = 2;

YLayout& RowsOf(YControl& parent) {
    return parent.LastLayout() ? *parent.LastLayout() : parent.AddLayout<YLayoutGrid>(kColumns);
}

}  // namespace

YLabel& AddWithLabel(YControl& parent, YContent label, YControl& control) {
    YLayout& rows = RowsOf(parent);
    YLabel& added = rows.Add(parent.Add<YLabel>(control.GetID() + "Label", std::move(label)));
    control.layout_ratio.width = 100;
    control.linked_control = &added;
    rows.Add(control);
    return added;
}

YControlValue& AddValueControl(YControl& parent, YEditorMode kind, YContent label, const YString& id,
                               YValueHandle value) {
    if (kind != YEditorMode::Knobs) return AddValueControlDefault(parent, kind, std::move(label), id, std::move(value));
    YLayout& rows = RowsOf(parent);
    YKnob& knob = rows.Add(parent.Add<YKnob>(id, std::move(value)));
    rows.SetSpan(knob, kColumns);
    knob.SetContent(std::move(label));
    return knob;
}

YControlValue& AddValueControlOfEditorMode(YControl& parent, YContent label, const YString& id, YValueHandle value) {
    return AddValueControl(parent, YWindows::EditorMode, std::move(label), id, std::move(value));
}

YControlValue& AddValueControlDefault(YControl& parent, YEditorMode kind, YContent label, const YString& id,
                                      YValueHandle value) {
    YControlValue& control = CreateValueControl(parent, kind, id, std::move(value));
    AddWithLabel(parent, std::move(label), control);
    return control;
}

YControlValue& CreateValueControl(YControl& parent, YEditorMode kind, const YString& id, YValueHandle value) {
    if (kind == YEditorMode::Sliders) return parent.Add<YTracker>(id, std::move(value));
    return parent.Add<YValueButton>(id, std::move(value));
}
