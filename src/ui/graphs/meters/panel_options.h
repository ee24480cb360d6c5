#pragma once

#include "ui/gui/names.h"

namespace YMeters {

// How a meters panel is built. Widths are in pixels, before the style's zoom.
struct YPanelOptions {
    bool horizontal = false;  // bars lie, one below the other
    bool show_value_text = true;
    bool per_channel_value_text = false;
    YStdFont label_font = YStdFont::Bold;
    YStdFont value_text_font = YStdFont::Normal;
    int value_text_width = 40;
    int label_width = 80;  // beside a lying bar
    int axis_width = 34;

    bool show_enable_button = true;
    bool show_popup_button = true;
    bool show_freeze_button = true;
    bool show_time_graph_settings = true;
};

}  // namespace YMeters
