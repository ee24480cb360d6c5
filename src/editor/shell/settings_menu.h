#pragma once

#include <functional>
#include <memory>

class YControl;
class YKorvaneAudioEffectPlugin;

// The menu behind "Settings": defaults for new instances, the look of all, the benchmark. It acts by itself on what is
// chosen, and most of that rebuilds the editor.
std::unique_ptr<YControl> YMakeSettingsMenu(YKorvaneAudioEffectPlugin& plugin, YControl& editor,
                                            std::function<void()> show_settings_window);
