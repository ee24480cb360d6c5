#pragma once

#include "editor/midi/controller_page.h"
#include "editor/modulation/model_window.h"
#include "ui/dialogs/presets/preset_controls.h"

class YAudioEffectPluginToAudioPluginAdapter;
class YContainerWithTabSet;
class YPresetSteps;

// "MIDI settings": a page each for the controllers, the note controllers and the controller that steps through presets,
// where the plug-in has them.
class YControllerEditor final : public YModelWindow {
public:
    YControllerEditor(YControl& owner, YAudioEffectPluginToAudioPluginAdapter& plugin);

    void SelectController(int32_t index, bool learn);

private:
    void AddPresetStepPage(YMIDIControl& midi, YPresetSteps& steps);

    YModelControls controls_;
    YPresetControls presets_;
    YContainerWithTabSet& pages_;
    YControllerPage<YMIDIController>* controllers_ = nullptr;
};
