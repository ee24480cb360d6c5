#pragma once

#include "base/values/gradient.h"
#include "ui/dialogs/presets/preset_controls.h"
#include "ui/gui/control/control.h"

// A gradient as a strip below the buttons of its five colours. It edits its owner's, which outlives it, and raises
// OnNotify for every change, also by a preset.
class YGradientEditor final : public YControl {
public:
    // The buttons of its presets go into the caption of the parent.
    YGradientEditor(YControl* parent, const YString& id, YValueToColor& gradient);

    YSize GetMinimalSize() override;
    YAdaptSizeFlags GetAdaptSizeFlags() override { return kYAdaptBoth; }
    void Paint(YDrawer& drawer) override;

private:
    void OnGradientChanged();

    YValueToColor& gradient_;
    YPresetControls presets_;
};
