#include "base/core/date_time.h"

#include <gtest/gtest.h>

#include <chrono>

#include "base/core/exception.h"
#include "base/streams/temporary_folder.h"

TEST(DateTime, CountsDaysLikeTheCalendar) {
    using namespace std::chrono;
    const sys_days first = year(1) / 1 / 1;
    for (sys_days day = first; day < sys_days(year(2500) / 1 / 1); day += days(13)) {
        const year_month_day date = day;
        const YDateTime time{.year = static_cast<int16_t>(static_cast<int>(date.year())),
                             .month = static_cast<int8_t>(static_cast<unsigned>(date.month())),
                             .day = static_cast<int8_t>(static_cast<unsigned>(date.day()))};
        ASSERT_EQ(time.ToDays(), (day - first).count()) << time.ToString().UTF8();
        ASSERT_EQ(time.IsLeapYear(), date.year().is_leap());
    }
    const YDateTime early{.hour = 1, .minute = 2, .second = 3, .microsecond = 4, .year = 1};
    EXPECT_EQ(early.ToMicroseconds(), 3723000004u);
}

TEST(DateTime, ReadsWhatItWrites) {
    const YDateTime time{.hour = 22, .minute = 1, .second = 38, .year = 2014, .month = 10, .day = 7};
    EXPECT_EQ(time.ToString().UTF8(), "2014-10-07 22:01:38");
    EXPECT_EQ(YDateTime::Parse("  2014-10-07 22:01:38 "), time);
    EXPECT_EQ(YDateTime::Parse("2014-10-07 22:01:38.5").microsecond, 5);
    EXPECT_EQ(YDateTime::Parse("2014-10-07 22").TimeToString().UTF8(), "22:00:00");
    EXPECT_THROW(YDateTime::Parse("2014-10-07"), YException);
}

TEST(DateTime, NowIsTheLocalTime) {
    const EnvironmentSetting zone("TZ", "NPT-5:45");
    tzset();
    const time_t before = std::time(nullptr);
    const YDateTime now = YDateTime::Now();
    const std::tm* local = std::localtime(&before);
    const YDateTime expected{.hour = static_cast<int8_t>(local->tm_hour),
                             .minute = static_cast<int8_t>(local->tm_min),
                             .second = static_cast<int8_t>(local->tm_sec),
                             .year = static_cast<int16_t>(local->tm_year + 1900),
                             .month = static_cast<int8_t>(local->tm_mon + 1),
                             .day = static_cast<int8_t>(local->tm_mday)};
    EXPECT_LE(now.ToSeconds() - expected.ToSeconds(), 1);
    EXPECT_GE(now.ToSeconds() - expected.ToSeconds(), 0);
}
