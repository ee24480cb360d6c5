#pragma once

#include <functional>

#include "base/dsp/meters/meter_source.h"

class YControl;

// Which meters a product's editor has.
struct YMeterOptions {
    bool input = true;  // with the side-chain's, where there is one
    bool output = true;
    bool true_peak = false;  // of the output; of the input where `output` is off
    bool mid_side = false;
    bool stereo_width = false;
    bool loudness = false, loudness_range = false;
    bool gain_reduction = false, gain = false, level_detector = false;  // what the effect reports
    bool saturation = false;

    bool width_time_graph = false;        // is shown from the start
    bool short_time_graph_scale = false;  // down to -40 dB, not to -80
    YMeters::YDecibelScale gain_range{-48, 48};
    int gain_step = 12;  // dB between the marks of its axis
};

// How a product's editor is laid out.
struct YEditorOptions {
    bool standard_layout = true;  // off: nothing but the effect's parameters
    bool splitter = true;         // between them and the right panel
    bool presets = true;
    bool show_meters = true;
    YMeterOptions meters{};

    std::function<void(YControl& container)> add_user_controls{};
    bool user_controls_in_left_panel = false;
    bool modulation_in_left_panel = false;  // the strips of multiparameters and modulators
    bool modulation_side_by_side = false;
};
