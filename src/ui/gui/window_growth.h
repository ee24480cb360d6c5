#pragma once

#include "ui/gui/zoomed_size.h"

class YControl;

// What a window grew by when a part of it was unfolded, to be taken back when that part is folded. That leaves the
// window no smaller than it was before, unless it already is: a host may have refused to grow, or granted less.
class YWindowGrowth {
public:
    YWindowGrowth(const YControl& window, YSize size_before);  // to the window's present size

    YSize TakenFrom(const YControl& window, YSize size) const;

private:
    YZoomedSize before_, growth_;
};
