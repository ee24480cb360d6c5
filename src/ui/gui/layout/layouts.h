#pragma once

// All kinds of layout, for those who build windows.
#include "ui/gui/layout/area_layouts.h"
#include "ui/gui/layout/corner_layout.h"
#include "ui/gui/layout/grid_layout.h"
#include "ui/gui/layout/stack_layouts.h"
