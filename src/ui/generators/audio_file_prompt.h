#pragma once

#include <functional>
#include <memory>

#include "base/core/text/string.h"

class YAudioSampleBuffer;
class YControl;

using YLoadedSample = std::shared_ptr<const YAudioSampleBuffer>;

// Behind a progress window over the control; see YLoadInBackground. Samples that aren't finite become 0.
YLoadedSample YLoadSample(const YString& path, YControl& parent);

// Lets the user choose an audio file and hands it to `use`, unless the window has gone by then. Failures of both are
// shown in a box.
void YAskForSample(YControl& window, const YString& title,
                   const std::function<void(const YString& path, YLoadedSample)>& use);
