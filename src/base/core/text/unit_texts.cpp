#include "base/core/text/unit_texts.h"

#include <cmath>

#include "base/core/text/format.h"

YString YFormatDuration(int64_t seconds) {
    const int64_t days = seconds / 86400;
    const int64_t hours = seconds / 3600 % 24;
    const int64_t minutes = seconds / 60 % 60;
    if (days >= 1) return YFormat(YTranslate("{0} days, {1} hours"), days, hours);
    if (hours >= 1) return YFormat(YTranslate("{0} hours, {1} min"), hours, minutes);
    return YFormat(YTranslate("{0} min, {1} sec"), minutes, seconds % 60);
}

YString YFormatTimeMs(double seconds) {
    constexpr double kNoTime = 1e-20;
    const double size = YSizeForDecimals(seconds);
    const double milliseconds = seconds * 1000;
    if (size < kNoTime) return "0 ms";
    if (size < 0.0001) return YString::FromDouble(milliseconds, 3) + " ms";
    if (size < 0.001) return YString::FromDouble(milliseconds, 2) + " ms";
    if (size < 0.01) return YString::FromDouble(milliseconds, 1) + " ms";
    return YString::FromDouble(std::floor(milliseconds + 0.5), 0) + " ms";
}

YString YFormatPercent(double ratio) {
    const bool is_small = YSizeForDecimals(ratio) < 0.01;
    return YFormat(is_small ? YString("{0;.2}%") : YString("{0;.1}%"), ratio * 100);
}
