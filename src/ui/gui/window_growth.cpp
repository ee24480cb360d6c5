/*
 * Keeps the earlier size and the growth together with the zoom they were measured at, so that both
 * can be rescaled when the zoom has changed.
 */
#include "ui/gui/window_growth.h"

#include "ui/gui/control/control.h"

YWindowGrowth::YWindowGrowth(const YControl& window, YSize size_before)
    : before_{size_before, window.GetZoomedThousand()},
      growth_{(window.GetShownSize() - size_before).Max({}), window.GetZoomedThousand()} {}

YSize YWindowGrowth::TakenFrom(const YControl& window, YSize size) const {
    const YSize zoom = window.GetZoomedThousand();
    // Grown from 300 to 400 and since resized to 350, a window gets max(350 - 100, min(350, 300))
    // = 300.
    return (size - growth_.In(zoom)).Max(size.Min(before_.In(zoom)));
}
