#pragma once

#include "audio/plugin/parameters/parameter_info.h"
#include "base/streams/xml/storable.h"

// How a modulator follows the host's tempo. The host may automate all but the switch.
struct YSyncSettings {
    YSyncSettings();

    double CyclesPerBar() const;  // of four quarter notes
    void StoreSettings(const YStoreContext& context);

    YShared<bool> enabled = false;
    YParameterInfo length;  // of a cycle in bars
    YParameterInfo type;
    YParameterInfo phase;  // where in its cycle the modulator is when a bar begins
};
