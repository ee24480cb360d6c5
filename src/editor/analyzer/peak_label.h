#pragma once

#include <cstdint>
#include <vector>

#include "ui/graphics/geometry.h"

class YDrawer;

// A box with a peak's frequency and note, and a line from it to the peak. It stays inside the plot; a peak
// outside the plot gets none, nor does one that would touch a place that is `taken`. Its own is added to those.
void YPaintPeakLabel(YDrawer& drawer, const YRect& plot, YPoint peak, double frequency, uint8_t opacity,
                     std::vector<YRect>& taken);
