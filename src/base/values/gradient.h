#pragma once

#include <array>

#include "base/core/color.h"
#include "base/streams/xml/storable.h"

// Turns a level from 0 to 1 into a colour, by a gradient through five.
struct YValueToColor {
    YColor GetColor(double position) const;
    void StoreSettings(const YStoreContext& context);  // as "Color0" to "Color4"; a missing one leaves its colour
    bool operator==(const YValueToColor&) const = default;

    std::array<YColor, 5> colors;
};
