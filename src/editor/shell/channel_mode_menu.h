#pragma once

#include <memory>

#include "audio/plugin/processing/channel_mode.h"

class YAudioPlugin;
class YControl;

YString YGetShortName(YChannelMode mode);  // "L+R"

// The modes, and the switch and the settings of surround. It acts by itself on what is chosen.
std::unique_ptr<YControl> YMakeChannelModeMenu(YAudioPlugin& plugin, YControl& editor);
