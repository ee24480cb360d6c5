#pragma once

class YControl;
class YKorvaneAudioEffectPlugin;

// Measures how much of a processor core the present settings take, and shows the result. A twin of the plug-in does the
// work, so that the sound goes on and no analysis or meter hears the noise. Throws when it fails or is cancelled.
void YRunBenchmark(YKorvaneAudioEffectPlugin& plugin, YControl& editor);
