#pragma once

#include "audio/plugin/editor_size.h"

// What a project keeps of its editor's window. It outlives every editor.
struct YEditorLayout {
    YKeptEditorSize size, easy_size;  // of the two screens; none until one has been shown
    bool right_panel_collapsed = true;
    bool modulation_panel_collapsed = false;  // of multiparameters and modulators
};
