#pragma once

#include "base/presets/preset_manager.h"
#include "ui/dialogs/presets/preset_preview.h"

struct YMainColors;

// A style's presets hold its main colours and the invert switch; they are also its colour schemes.

YPresetOwner YMakePresetOwner(YMainColors& colors);

YPresetPreview YMainColorsPreview();  // four squares
