#pragma once

#include "base/core/list.h"

// What a plug-in is, as hosts list it. Complete before the plug-in is handed out.
struct YPluginDescription {
    YString GetConfigurationName() const;  // the product's name without blanks
    int32_t GetInputGroupCount() const { return input_names.Count() / channels_per_group; }
    int32_t GetOutputGroupCount() const { return output_names.Count() / channels_per_group; }
    void LimitToPairs();  // for hosts that know nothing wider than stereo

    YString product_name;
    YString maker_name = "Korvane";
    int32_t version_number = 0;             // one byte each for major, minor and revision
    YStringList input_names, output_names;  // one per channel, the side-chain's after the main ones
    int32_t channels_per_group = 2;
    bool accepts_midi = false, sends_midi = false;
    bool wants_transport = true;  // the host's tempo and position, exact for each piece of a block
};
