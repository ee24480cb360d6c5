#pragma once

#include <span>

#include "base/values/unit_values.h"
#include "ui/controls/form.h"
#include "ui/controls/values/labelled_controls.h"

// What the windows of this room are built from. Texts are given untranslated.

// A value that edits the field. Making it changes nothing, even where the field is out of range.
template <typename Value, typename T>
std::unique_ptr<Value> YMakeValueOver(T& field, std::type_identity_t<T> low, std::type_identity_t<T> high,
                                      std::type_identity_t<T> usual) {
    auto value = std::make_unique<Value>(usual, low, high);
    value->Bind(&field);
    return value;
}

// The control of one setting that goes up to 1.
template <typename Settings>
struct YValueRow {
    YString id, label;
    double Settings::*field;
    double low, usual;
    YString help = {};
};

template <typename Value = YValuePercents, typename Settings>
YControlValue& YAddValueRow(YControl& parent, YEditorMode kind, const YValueRow<Settings>& row,
                            std::type_identity_t<Settings>& settings) {
    YControlValue& control = AddValueControl(parent, kind, YTranslate(row.label), row.id,
                                             YMakeValueOver<Value>(settings.*row.field, row.low, 1, row.usual));
    control.SetHelp(YTranslate(row.help));
    return control;
}

void YAddRowsLayout(YControl& panel, YEditorMode kind);  // one slider a row, or two of the other kinds

// All value controls below `root` read their values anew. Nothing is laid out, and a drag goes on.
void YShowValuesAnew(YControl& root);
