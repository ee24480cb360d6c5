#pragma once

#include <cmath>

#include "base/core/text/string.h"

// Decides on the decimals of a quantity. Hosts that keep values as floats hand over 1 % as 0.0099999998: that shall be
// the same text as 0.01, or they find that a typed value wasn't taken.
inline double YSizeForDecimals(double value) { return std::abs(value) * (1 + 1e-5); }

YString YFormatDuration(int64_t seconds);  // "1 days, 3 hours", "59 min, 12 sec"
YString YFormatTimeMs(double seconds);     // "2.5 ms", with fewer decimals the longer it is
YString YFormatPercent(double ratio);      // 0.25 is "25.0%"
