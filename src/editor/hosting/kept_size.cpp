/*
 * Converts a window's size to a form that carries the zoom it was measured in, and back to the
 * zoom the window has now.
 */
#include "editor/hosting/kept_size.h"

#include "ui/gui/control/control.h"
#include "ui/gui/zoomed_size.h"

YKeptEditorSize YKeepSize(const YControl& window, YSize size) {
    const YSize zoom = window.GetZoomedThousand();
    return {{size.width, size.height}, {zoom.width, zoom.height}};
}

YEditorSize YSizeInPresentZoom(const YKeptEditorSize& kept, const YControl& window) {
    const auto& [size, zoom] = kept;
    // Without a usable zoom there is nothing to convert from.
    if (zoom.width <= 0 || zoom.height <= 0) return size;
    const YZoomedSize zoomed{{size.width, size.height}, {zoom.width, zoom.height}};
    const YSize present = zoomed.In(window.GetZoomedThousand());
    return {present.width, present.height};
}
