#pragma once

#include <functional>

#include "ui/gui/content.h"

class YControl;

// The picture by which an owner's presets are listed. Such presets get no name.
struct YPresetPreview {
    YSize size;  // before the style's zoom
    // Draws the settings of one preset, with a drawer that knows the style. The ground is transparent, so only
    // YColorOp::Copy and Overlay leave a trace.
    std::function<void(YXMLItem& settings, YDrawer& drawer, const YRect& rect)> paint;
};

// What a row of the list or of the menu shows for a preset: its picture in the control's style, else its name.
// The picture of a damaged preset is blank.
YContent YMakePresetEntry(const YXMLItem& preset, const YPresetPreview& preview, YControl& control);
