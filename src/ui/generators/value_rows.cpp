/*
 * Chooses the grid for rows of value controls and repaints such controls throughout a tree,
 * without descending into them.
 */
#include "ui/generators/value_rows.h"

void YAddRowsLayout(YControl& panel, YEditorMode kind) {
    panel.AddLayout<YLayoutGrid>(kind == YEditorMode::Sliders ? 2 : 4);
}

void YShowValuesAnew(YControl& root) {
    for (YControl* child : root.Children()) {
        if (dynamic_cast<YControlValue*>(child)) {
            child->Invalidate();
        } else {
            YShowValuesAnew(*child);
        }
    }
}
