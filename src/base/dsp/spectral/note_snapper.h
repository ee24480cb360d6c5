#pragma once

#include <array>
#include <cstdint>

#include "base/dsp/filters/smoothing.h"

// Pulls a pitch, given as a note number, towards the nearest allowed note. After each change of note the pull sets in
// gradually.
class YNoteSnapper {
public:
    int32_t FindNearestAllowedNote(double note) const;  // -1: none
    double Process(double note, int32_t samples);       // once a block

    std::array<bool, 12> allowed = {true, true, true, true, true, true, true, true, true, true, true, true};
    double rate = 1;            // the part of the full pull that is gained with each sample
    double smoothing_time = 0;  // in samples; a vibrato that is quicker passes

private:
    int32_t current_note_ = -1;
    double progress_ = 0;
    YOnePoleSmoother offset_;
};
