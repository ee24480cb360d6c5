#pragma once

#include <deque>

#include "editor/modulation/window_holder.h"

class YArpEditor;
class YAudioEffectPluginToAudioPluginAdapter;
class YCommandMenu;
class YControllerEditor;
class YLFOEditor;

class YMultiParameterEditor;
class YPresetManager;

// All that the user sees of a plug-in's multiparameters, MIDI controllers, modulators and arpeggiator: their strips in
// the main editor, and their windows. It lives with that editor, whose controls it may outlive. GUI thread.
class YModulationEditors : public YEventTarget {
public:
    // The window of `home` owns the windows.
    YModulationEditors(YAudioEffectPluginToAudioPluginAdapter& plugin, YControl& home);
    ~YModulationEditors() override;

    // Into the container's last layout; without one, two in a row.
    void FillMultiParameters(YControl& container);
    void FillModulators(YControl& container);  // an empty one; with their menu and the arpeggiator's buttons

    // Null where the plug-in has no such thing. One that is learning ends that instead.
    YControl* OpenMultiParameterEditor(int32_t index);
    YControl* OpenModulatorEditor(int32_t index);
    YControl* OpenArpEditor();
    YControl* OpenControllerEditor(int32_t index = -1, bool learn = false);  // an index selects that controller

    void Update();        // each tick: closes the windows once the plug-in has loaded other settings
    void CloseWindows();  // when the editor is closed

private:
    void AddMultiParameterCommands(YCommandMenu& menu, int32_t index);
    void AttachController(int32_t index);

    YAudioEffectPluginToAudioPluginAdapter& plugin_;
    YControl& home_;
    uint32_t known_loads_;
    std::unique_ptr<YPresetManager> arp_presets_;
    std::deque<YWindowHolder<YMultiParameterEditor>> multi_parameter_windows_;
    std::deque<YWindowHolder<YLFOEditor>> modulator_windows_;
    YWindowHolder<YControllerEditor> controller_window_;
    YWindowHolder<YArpEditor> arp_window_;
};
