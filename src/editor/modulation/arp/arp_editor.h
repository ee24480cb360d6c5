#pragma once

#include <array>

#include "audio/modulation/arp/arp_pattern.h"
#include "editor/modulation/model_window.h"
#include "ui/dialogs/presets/preset_controls.h"

class YArp;

// The arpeggiator in the main editor: its switch, its name and a button for a random preset.
class YArpButton final : public YButton {
public:
    YArpButton(YControl* parent, YArp& arp, YPresetManager& presets);

private:
    YModelControls controls_;
};

// The arpeggiator's window: its parameters above the five matrices of its pattern.
class YArpEditor final : public YModelWindow {
public:
    YArpEditor(YControl& owner, YArp& arp, YPresetManager& presets);

private:
    class Grid;

    void AddCaptionButtons();
    void AddGrids();
    void Change(const std::function<void(YArpPattern&)>& change);
    void Refresh();
    void ShowStep();

    YArp& arp_;
    YArpPattern pattern_;
    YModelControls controls_;
    YPresetControls presets_;
    std::vector<Grid*> grids_;  // the notes first
};

std::unique_ptr<YPresetManager> YMakeArpPresets(YArp& arp);
