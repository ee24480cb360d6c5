#pragma once

#include "ui/styles/textured/skin_reader.h"

// A track, with its arrows if it shows any, and a thumb. Where shapes are dark there may be another pair.
struct YScrollBarSkin {
    YScrollBarSkin() = default;
    YScrollBarSkin(const YSkinReader& reader, const YXMLItem& section);

    void Paint(YControl& control, YDrawer& drawer) const;

    YElementSet image, locator;
    std::optional<YElementSet> image_dark, locator_dark;
    int arrow_size = 0;
};
