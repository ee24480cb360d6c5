#pragma once

#include "base/core/text/string.h"

class YControl;
class YXMLItem;

// The modal windows that the preset window and the menu share. When they return any control may be gone.

// Gives the preset its name and information. Proposes "Preset " and the first number above `index` that no other one in
// the folder has. False when the user cancels.
bool YAskNewPresetName(YXMLItem& preset, const YXMLItem& folder, int32_t index, YControl* parent);

[[noreturn]] void YThrowPresetRefused();  // for a preset that the user has picked and its owner won't load

// Tells where a damaged file has been kept, if YPresetLibrary::Change has answered with a path.
void YReportDamagedPresets(const YString& copy_path, YControl* parent);

// YPerformPresetExchange, on a thread of its own and behind a progress window. Answers and throws the same.
int32_t YRunPresetExchange(const YString& presets_name, YControl* parent);
