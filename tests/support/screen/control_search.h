#pragma once

#include "ui/gui/control/control.h"

// A visible control of that tree, or null. `path` is its ID, or IDs on the way down to it, joined by "_"; any may be
// left out but its own.
YControl* SearchControl(YControl& control, std::u16string_view path);
