#pragma once

#include "base/core/text/string.h"

YString YFormatDuration(int64_t seconds);  // "1 days, 3 hours", "59 min, 12 sec"
YString YFormatTimeMs(double seconds);     // "2.5 ms", with fewer decimals the longer it is
YString YFormatPercent(double ratio);      // 0.25 is "25.0%"
