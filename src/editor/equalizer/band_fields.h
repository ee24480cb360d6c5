#pragma once

#include <memory>

#include "base/values/value.h"

class YEqualizerView;
struct BandPoint;

// The numbers of a band, as the band panel and the band window edit them.
enum class YBandField { Frequency, Q, Gain, HarmonicsDepth, HarmonicsSemitones, HarmonicsMaxCount };

// Bound to the view's copy of the band.
std::unique_ptr<YValue> YMakeBandValue(YEqualizerView& view, int32_t band, YBandField field);
bool YBandFieldApplies(const BandPoint& band, YBandField field);  // to its filter type
YString YBandFieldHelp(YBandField field);
