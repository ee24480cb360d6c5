#pragma once

#include "base/dsp/audio_files/sample_buffer.h"

struct LevelChange {
    double gain_db = 0;
    double quieter_db = 0;  // than the original, where the highest peak allows no more
};

// As the ear weights it.
double GetEnergy(const YAudioSampleBuffer& audio);

// Makes the result as loud as the original, whose energy this is, or as near to that as a peak of -1 dBFS allows.
LevelChange MatchLevel(double original_energy, YAudioSampleBuffer& result);
