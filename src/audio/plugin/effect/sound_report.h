#pragma once

#include <cstdint>

// What an effect tells of its sound after each block, for the gain compensation.
struct YSoundReport {
    bool whole = true;        // else somebody hears a part alone
    int32_t fade_wait = 0;    // samples from the start of the block until a fade to new settings begins
    int32_t fade_length = 0;  // 0: there is no new one
};
