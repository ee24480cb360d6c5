#pragma once

#include "ui/controls/basic/check_box.h"

class YAudioEffectPluginToAudioPluginAdapter;

// What changes a plug-in's quality and manners rather than its sound. Each click counts at once.
class YSettingsWindow : public YWindow {
public:
    YSettingsWindow(YControl& owner, YAudioEffectPluginToAudioPluginAdapter& plugin);

private:
    void AddGeneral(YControl& panel);
    void AddProtection(YControl& panel);
    void ExchangePresetsNow();

    YAudioEffectPluginToAudioPluginAdapter& plugin_;
    YCheckBoxGroup protection_;
};
