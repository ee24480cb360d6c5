#include <gtest/gtest.h>

#include <clocale>

#include "base/core/text/format.h"
#include "base/streams/temporary_folder.h"

TEST(Numbers, KeepTheirPointInAHostWithAGermanLocale) {
    const TemporaryFolder locales;
    ASSERT_EQ(std::system(("localedef -i de_DE -f ISO-8859-1 " + (locales.path / "de_DE").native()).c_str()), 0);
    const EnvironmentSetting path("LOCPATH", locales.path);
    ASSERT_TRUE(std::setlocale(LC_ALL, "de_DE"));
    EXPECT_STREQ(std::localeconv()->decimal_point, ",");

    EXPECT_EQ(YString::FromDouble(1234.5, 2).UTF8(), "1234.50");
    EXPECT_EQ(YString::FromDouble(0.25, 17).UTF8(), "0.25");
    EXPECT_EQ(YFormat("{0;.1} dB", -6.5).UTF8(), "-6.5 dB");
    EXPECT_EQ(YString("1.5").ToDouble(), 1.5);
    std::setlocale(LC_ALL, "C");
}
