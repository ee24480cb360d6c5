#pragma once

#include "base/dsp/audio_files/sample_buffer.h"
#include "recordings/wav_writer.h"

struct LevelChange {
    double gain_db = 0;
    bool limited = false;  // by the highest peak: the result is quieter than the original
};

// Makes the result as loud as the original, or as near to that as a peak of -1 dBFS allows.
LevelChange MatchLevel(const YAudioSampleBuffer& original, Audio& result);
