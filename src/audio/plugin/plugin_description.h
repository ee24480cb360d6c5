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
    int32_t version_number = 0;             // a byte each: major, minor, revision
    YStringList input_names, output_names;  // one a channel, the side-chain's behind the main ones
    int32_t channels_per_group = 2;
    bool accepts_midi = false, sends_midi = false;
    bool wants_transport = true;  // the host's tempo and position, exact for each piece of a block
};
