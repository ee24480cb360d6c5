#pragma once

class YAudioEffectPluginToAudioPluginAdapter;
class YControl;

// Sets the effect's output gain so that what the host is playing leaves as loud as it came: at once from a running AGC,
// else after listening for four seconds, and tells the user when those were silent. An instrument plays a few notes to
// itself instead. Cancelling, silence, or settings that are loaded meanwhile leave the gain alone.
void YComputeOptimalOutputGain(YAudioEffectPluginToAudioPluginAdapter& plugin, YControl& editor);

// The maker's tool: does that for every preset, and stores each. The AGC stays on.
// Presets that can't be loaded or heard stay as they are. Throws when one can't be stored, and when the user cancels.
void YComputeGainOfAllPresets(YAudioEffectPluginToAudioPluginAdapter& plugin, YControl& editor);
