#pragma once

class YControl;
class YKorvaneAudioEffectPlugin;

// The modal window in which the user drags a handle between the slots A to D and hears their blend. OK keeps it, in
// another slot if the user wishes; anything else brings back the settings from before.
void YMorphPresets(YKorvaneAudioEffectPlugin& plugin, YControl& editor);
