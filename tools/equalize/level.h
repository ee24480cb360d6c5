#pragma once

#include "base/dsp/audio_files/sample_buffer.h"
#include "recordings/wav_writer.h"

struct LevelChange {
    double gain_db = 0;
    double quieter_db = 0;  // than the original, where the highest peak allows no more
};

// Makes the result as loud as the original, or as near to that as a peak of -1 dBFS allows.
LevelChange MatchLevel(const YAudioSampleBuffer& original, Audio& result);
