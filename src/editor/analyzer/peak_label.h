#pragma once

#include <cstdint>

#include "graphics/geometry.h"

class YDrawer;

// A box with a peak's frequency and note, and a line from it to the peak. It stays inside the plot; a peak
// outside the plot gets none.
void YPaintPeakLabel(YDrawer& drawer, const YRect& plot, YPoint peak, double frequency, uint8_t opacity);
