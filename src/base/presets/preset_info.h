#pragma once

#include "base/streams/xml/storable.h"

// Which preset an object's settings came from.
struct YPresetInfo {
    void Store(const YStoreContext& context);

    YString name;  // as its owner shows it
    YString id;    // the folders down to the preset and its name, joined by "~"; empty: from no preset
};
