/*
 * Checks dates against known tick counts and texts, and the errors for dates that don't exist or
 * can't be reached.
 */
#include "ScriptCore/DateTime.h"
#include "ScriptCore/Exception.h"
#include "ScriptCore/Format.h"
#include <gtest/gtest.h>

using namespace Script;

TEST(DateTime, CountsFromTheYearOne) {
    EXPECT_EQ(DateTime::MinValue().ToString().Utf8(), "01/01/0001 00:00:00");
    // 719162 days lie between year 1 and 1970, at 864000000000 ticks of 100 ns each.
    EXPECT_EQ(DateTime(1970, 1, 1).ticks, 621355968000000000);
    EXPECT_EQ(DateTime(1970, 1, 1).AddSeconds(1e9).ToString().Utf8(), "09/09/2001 01:46:40");
    EXPECT_EQ(DateTime(2012, 2, 29, 23, 59, 59).AddSeconds(1).ToString().Utf8(), "03/01/2012 00:00:00");
    EXPECT_EQ(Format("{0}", DateTime(1969, 12, 31, 1)).Utf8(), "12/31/1969 01:00:00");
    EXPECT_EQ((DateTime(2015, 1, 2) - DateTime(2015, 1, 1)).TotalSeconds(), 86400);
    EXPECT_LT(DateTime(2015, 1, 1), DateTime::UtcNow());
    // Time zones reach 14 hours from UTC; the 15th is slack.
    EXPECT_LT(std::abs((DateTime::Now() - DateTime::UtcNow()).TotalSeconds()), 15 * 3600);
    EXPECT_THROW(DateTime(2015, 2, 29), ArgumentOutOfRangeException);
    EXPECT_THROW(DateTime(2015, 1, 1, 24), ArgumentOutOfRangeException);
    EXPECT_THROW(DateTime::MinValue().AddSeconds(-1), ArgumentOutOfRangeException);
    // Too many seconds to count in ticks is an overflow, not a date out of range.
    EXPECT_THROW(DateTime(9999, 12, 31).AddSeconds(1e300), OverflowException);
}
