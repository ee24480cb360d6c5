#pragma once

#include "ui/graphs/meters/panel_options.h"
#include "ui/gui/control/control.h"

class YButton;

// What lies at the two ends of a bar. Meters and axes both get them here, so that scales and bars line up.
namespace YMeters {

YControl& YAddName(YControl& parent, const YString& id, const YString& name, const YPanelOptions& options);
YButton& YAddValueText(YControl& parent, const YString& id, const YPanelOptions& options);

}  // namespace YMeters
