#pragma once

#include "ui/gui/control/control.h"

// Shows a control's help in a modal box, from which the user can go on to its manual in the web browser. That it has
// none is told only when the Help button asks.
void YOpenHelpWindow(YHelpReason reason, YControl& subject);
