#pragma once

#include "ui/styles/textured/skin_reader.h"

// Of check boxes or of radio buttons: a background, and a mark left of the label.
struct YCheckBoxSkin {
    YCheckBoxSkin() = default;
    YCheckBoxSkin(const YSkinReader& reader, const YXMLItem& section);

    void Paint(const YControl& control, YDrawer& drawer, int box_width) const;  // the mark is centred in that width

    YElementSet image, on, off, grayed;
    int content_space = 0;
};
