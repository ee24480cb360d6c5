#pragma once

#include "audio/product/veltrim_effect.h"

class YControl;

// Analyses an audio file on a thread of its own, behind a progress window over the control, while the sound and the
// editor go on. False when the file is silent. Throws what went wrong, also when it is cancelled; the thread has ended
// by then.
bool YAnalyseFileWithProgress(VeltrimAudioEffectPlugin& effect, VeltrimAudioEffectPlugin::Recording recording,
                              const YString& path, YControl& parent);
