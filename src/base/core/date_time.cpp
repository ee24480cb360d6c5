/*
 * Reads the wall clock, converts moments to and from text, and counts the time since the start of
 * the year 1. Parse joins the results of ParseTime and ParseDate. The counts build on each other,
 * from GetDayOfYear through ToDays and ToSeconds to ToMicroseconds. No time zone enters, so a
 * difference between two moments ignores any change of the clock.
 */
#include "base/core/date_time.h"

#include <algorithm>

#include "base/core/exception.h"
#include "base/core/text/format.h"
#include "base/core/text/scanner.h"
#include "base/platform/clock.h"

YDateTime YDateTime::Now() {
    const YSystemClock now = YSystemClock::Now();
    return {.hour = static_cast<int8_t>(now.hour),
            .minute = static_cast<int8_t>(now.minute),
            .second = static_cast<int8_t>(now.second),
            .microsecond = now.millisecond * 1000,
            .year = static_cast<int16_t>(now.year),
            .month = static_cast<int8_t>(now.month),
            .day = static_cast<int8_t>(now.day)};
}

YDateTime YDateTime::Parse(const YString& text) {
    YString trimmed = text;
    trimmed.Trim();
    const int32_t space = trimmed.Find(" ");
    if (space < 0) throw YException(YTranslate("Invalid datetime format."));

    // The time comes first because its result also carries the microseconds; only the date fields
    // are then replaced.
    YDateTime result = ParseTime(trimmed.Mid(space + 1));
    const YDateTime date = ParseDate(trimmed.Mid(0, space));
    result.year = date.year;
    result.month = date.month;
    result.day = date.day;
    return result;
}

YDateTime YDateTime::ParseDate(const YString& text) {
    YDateTime date;
    YStringScanner("{0:04}-{1:02}-{2:02}", text).GetInteger(date.year).GetInteger(date.month).GetInteger(date.day);
    return date;
}

YDateTime YDateTime::ParseTime(const YString& text) {
    YDateTime time;
    YStringScanner("{0:02}:{1:02}:{2:02}.{3}", text)
        .GetInteger(time.hour)
        .GetInteger(time.minute)
        .GetInteger(time.second)
        .GetInteger(time.microsecond);
    return time;
}

// Leaves out the microseconds, so a text that is parsed again has lost them.
YString YDateTime::ToString() const { return DateToString() + " " + TimeToString(); }

YString YDateTime::DateToString() const { return YFormat("{0:04}-{1:02}-{2:02}", year, month, day); }

YString YDateTime::TimeToString() const { return YFormat("{0:02}:{1:02}:{2:02}", hour, minute, second); }

bool YDateTime::IsLeapYear() const { return year >= 1 && year % 4 == 0 && (year % 100 != 0 || year % 400 == 0); }

int32_t YDateTime::GetDayOfYear() const {
    static constexpr int32_t kMonthStarts[] = {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334};
    // Keeps the table index valid for any month; the leap day counts from March on, so 1 March
    // 2024 is day 60.
    const int32_t index = std::clamp<int32_t>(month, 1, 12) - 1;
    return kMonthStarts[index] + (index >= 2 && IsLeapYear()) + day - 1;
}

int32_t YDateTime::ToDays() const {
    const int32_t past = year - 1;
    // Adds the leap days of the years that are over: 1 January 2000 gives 729635 + 499 - 19 + 4 =
    // 730119.
    return past * 365 + past / 4 - past / 100 + past / 400 + GetDayOfYear();
}

// Widened before multiplying, since the seconds of so many days exceed 32 bits.
int64_t YDateTime::ToSeconds() const { return int64_t{ToDays()} * 86400 + (hour * 60 + minute) * 60 + second; }

uint64_t YDateTime::ToMicroseconds() const { return ToSeconds() * 1'000'000 + microsecond; }
