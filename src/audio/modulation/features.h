#pragma once

#include <cstdint>

// What a plug-in offers around its effect. Each adds parameters to the host's list, so a product's choice is for good.
struct YPluginFeatures {
    int32_t modulators = 0;
    int32_t multi_parameters = 0;
    int32_t controllers = 0, note_controllers = 0;
    bool arpeggiator = false;
    bool presets = false;  // the host and a controller can step through them
};
