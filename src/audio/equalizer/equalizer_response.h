#pragma once

#include "audio/equalizer/section_set.h"

// What an equalizer does to the level of each frequency: a copy of its design, to be drawn without its lock.
struct YEqualizerResponse {
    double Gain(double frequency) const;
    double Db(double frequency) const;

    double sample_rate = 0;  // 0: nothing is designed yet
    YSectionSet bands, cuts;
    int32_t passes = 1;  // of the signal through the bands: 1 or 2
    double mix = 1;      // share of what went through the bands; the rest passes them by, in phase with it
};
