#pragma once

#include "editor/modulation/strip_button.h"
#include "ui/dialogs/presets/preset_controls.h"

class YLFO;
class YModulators;

// A modulator in the strip, with its switch.
class YModulatorButton final : public YStripButton {
public:
    YModulatorButton(YControl* parent, YLFO& lfo, int32_t index);
};

// Beside the strip: the menu of what is done to all modulators at once.
class YModulatorsMenuButton final : public YButton {
public:
    YModulatorsMenuButton(YControl* parent, YModulators& modulators);

private:
    void ShowMenu();

    YModulators& modulators_;
    YPresetControls presets_;
    YPopup menu_;
};
