#pragma once

#include "base/core/text/string.h"

// A moment as the clock on the wall shows it, in the Gregorian calendar. Its text is "2014-10-07 22:01:38".
struct YDateTime {
    int8_t hour = 0;
    int8_t minute = 0;
    int8_t second = 0;
    int32_t microsecond = 0;
    int16_t year = 1980;
    int8_t month = 1;
    int8_t day = 1;

    static YDateTime Now();

    // Fields that the text doesn't reach keep their defaults. Throws "Invalid datetime format." without a space between
    // date and time.
    static YDateTime Parse(const YString& text);
    static YDateTime ParseDate(const YString& text);
    static YDateTime ParseTime(const YString& text);  // also "22:01:38.250000"

    YString ToString() const;
    YString DateToString() const;
    YString TimeToString() const;

    bool IsLeapYear() const;
    int32_t GetDayOfYear() const;  // 0 on the first of January
    int32_t ToDays() const;        // since the first of January of the year 1
    int64_t ToSeconds() const;
    uint64_t ToMicroseconds() const;

    bool operator==(const YDateTime&) const = default;
};
