#pragma once

#include <functional>

#include "base/core/text/string.h"

// Turns a value of an axis into its label. Besides those below, YFormatPercent, YFormatTimeMs and YFormatFrequencyLog
// will do.
using YGraphValueFormatter = std::function<YString(double)>;

YString YGraphFormatSignedDecibel(double decibels);  // "+3.00 dB"
YString YGraphFormatPowerDecibel(double root_of_gain);
YString YGraphFormatLoudnessUnits(double units);  // "-3.00 LU"
