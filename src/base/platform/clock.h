#pragma once

#include <cstdint>

struct YSystemClock {
    int year, month, day;  // local time
    int hour, minute, second, millisecond;

    static YSystemClock Now();
    static int64_t Milliseconds();  // since some moment in the past; never set back
};
