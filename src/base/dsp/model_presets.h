#pragma once

#include "base/presets/preset_manager.h"

class YADSR;
class YSignalGenerator;

// Signal generators and ADSR envelopes as owners of presets. All of one kind share a file; whoever needs a manager for
// one makes it:
//
//     YPresetManager(kYADSRPresets, YMakePresetOwner(adsr)).LoadRandomPreset();

inline constexpr YString kYSignalGeneratorPresets = "YSignalGenerator";
inline constexpr YString kYADSRPresets = "YADSR";

YPresetOwner YMakePresetOwner(YSignalGenerator& generator);  // leaves a rebuild of its table pending
YPresetOwner YMakePresetOwner(YADSR& adsr);
