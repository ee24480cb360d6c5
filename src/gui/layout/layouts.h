#pragma once

// All kinds of layout, for those who build windows.
#include "gui/layout/area_layouts.h"
#include "gui/layout/corner_layout.h"
#include "gui/layout/grid_layout.h"
#include "gui/layout/stack_layouts.h"
