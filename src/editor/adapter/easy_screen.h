#pragma once

#include <vector>

#include "ui/controls/basic/panel.h"

class YAudioEffectPluginToAudioPluginAdapter;
class YLayout;
class YMultiParameter;
class YSelector;

// The editor for those who don't want to edit: the active presets, a large control for each named multiparameter, and
// room for the meters.
class YEasyScreen : public YContainer {
public:
    YEasyScreen(YControl* parent, YAudioEffectPluginToAudioPluginAdapter& plugin);

    YControl& MetersPlace() const { return *meters_place_; }
    void BuildActivePresetEditors();  // for the present settings; the window is to be measured anew

private:
    void AddSelector();
    void AddEditor(YMultiParameter& multi_parameter, YControl& row);

    YAudioEffectPluginToAudioPluginAdapter& plugin_;
    YSelector* selector_ = nullptr;
    YControl* editors_ = nullptr;
    YControl* meters_place_ = nullptr;
};
