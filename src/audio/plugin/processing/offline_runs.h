#pragma once

#include <functional>

class YAudioPlugin;

// Measurements that play a plug-in as fast as it can, outside the host's stream. Meanwhile the host's blocks are
// silent; afterwards processing begins anew. Not for the audio thread.

// The loudest 50 ms of an instrument that plays three notes in 15 seconds: the K-weighted root mean square.
double YMeasureInstrumentLevel(YAudioPlugin& plugin);

// How many seconds it takes to process so many seconds of noise. `progress` gets the part that is done, and may throw.
inline constexpr int kYBenchmarkSeconds = 30;
double YMeasureProcessingTime(YAudioPlugin& plugin, const std::function<void(double part)>& progress);
