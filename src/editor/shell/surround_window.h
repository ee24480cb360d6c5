#pragma once

#include "ui/gui/control/control.h"

class YAudioPlugin;

// Chooses the channels that the mode Surround gives to the effect. Each click counts at once.
class YSurroundSettingsWindow : public YWindow {
public:
    YSurroundSettingsWindow(YControl& owner, YAudioPlugin& plugin);
};
