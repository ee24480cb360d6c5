#pragma once

#include <cstdint>

// What an effect tells of its sound after each part of a block, so that the gain compensation knows beforehand what will be
// heard.
struct YSoundReport {
    int64_t response = 0;     // counts the changes of what GetPowers gives, which is what is heard
    bool whole = true;        // else somebody hears a part alone
    int32_t fade_wait = 0;    // samples from the start of the part until a fade to new settings begins
    int32_t fade_length = 0;  // 0: none has begun in it
};
