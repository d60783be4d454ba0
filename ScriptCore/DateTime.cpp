/*
 * Turns calendar dates into ticks of 100 ns since the start of the year 1 and back, leaving the
 * calendar's rules to std::chrono. The constructor packs a date and time into ticks, and ToString
 * unpacks them. UtcNow moves the system clock's count from 1970 to the year 1 by adding kEpoch.
 * Now and AddSeconds go through operator+, which keeps the sum in range.
 */
#include "ScriptCore/DateTime.h"

#include <chrono>
#include <cmath>
#include <ctime>

#include "ScriptCore/Exception.h"
#include "ScriptCore/Format.h"

namespace Script {

using Days = std::chrono::sys_days;
static constexpr int64_t kDay = 24 * 3600 * TimeSpan::kSecond;
// Counts days from 1 January of the year 1, which is day 0. The first day of 1970 is day 719162.
static constexpr int64_t DayNumber(std::chrono::year_month_day day) {
    return (Days(day) -
            Days(std::chrono::year_month_day{std::chrono::year(1), std::chrono::month(1), std::chrono::day(1)}))
        .count();
}
static constexpr int64_t kEpoch = DayNumber(Days()) * kDay; // the start of 1970, from which system clocks count
// The first tick that is out of range, so comparisons with it exclude it.
static constexpr int64_t kEnd =
    DayNumber({std::chrono::year(10000), std::chrono::month(1), std::chrono::day(1)}) * kDay;

void TimeSpan::Describe(Description<TimeSpan>& type) { type.Struct("System.TimeSpan"); }
void DateTime::Describe(Description<DateTime>& type) { type.Struct("System.DateTime"); }

TimeSpan TimeSpan::FromSeconds(double seconds) {
    double ticks = std::round(seconds * kSecond);
    // Written as a negation so that NaN, which fails every comparison, throws too. The limit lies
    // just below the largest int64_t, about 9.22e18.
    if (!(std::abs(ticks) < 9.2e18)) throw OverflowException("That many seconds are no time span.");
    return {int64_t(ticks)};
}

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second) {
    std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(unsigned(month)),
                                     std::chrono::day(unsigned(day))};
    bool isTime = hour >= 0 && hour < 24 && minute >= 0 && minute < 60 && second >= 0 && second < 60;
    // The calendar's check knows month lengths and leap years, so 29 February 2015 is refused. It
    // also accepts years outside 1 to 9999, which is why the year has its own test.
    if (!date.ok() || year < 1 || year > 9999 || !isTime)
        throw ArgumentOutOfRangeException("There is no such day or time.");
    ticks = DayNumber(date) * kDay + ((hour * 60 + minute) * 60 + second) * TimeSpan::kSecond;
}
DateTime DateTime::UtcNow() {
    auto now = std::chrono::system_clock::now().time_since_epoch();
    DateTime time;
    time.ticks =
        kEpoch + std::chrono::duration_cast<std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>>(now).count();
    return time;
}
DateTime DateTime::Now() {
    std::time_t now = std::time(nullptr);
    std::tm local;
    // The offset is in seconds east of UTC, daylight saving included: 7200 for UTC+2. If the local
    // time can't be found, the result is UTC.
    return UtcNow() + TimeSpan{localtime_r(&now, &local) ? local.tm_gmtoff * TimeSpan::kSecond : 0};
}
DateTime operator+(DateTime time, TimeSpan span) {
    // The overflow test comes first, since a wrapped sum could land inside the valid range.
    if (__builtin_add_overflow(time.ticks, span.ticks, &time.ticks) || time.ticks < 0 || time.ticks >= kEnd)
        throw ArgumentOutOfRangeException("A time lies between the years 1 and 9999.");
    return time;
}
String DateTime::ToString() const {
    // Chrono counts days from 1970, so that day's number is taken off again.
    std::chrono::year_month_day date(Days(std::chrono::days(ticks / kDay - kEpoch / kDay)));
    int64_t seconds = ticks % kDay / TimeSpan::kSecond;
    return Format("{0:D2}/{1:D2}/{2:D4} {3:D2}:{4:D2}:{5:D2}", unsigned(date.month()), unsigned(date.day()),
                  int(date.year()), seconds / 3600, seconds / 60 % 60, seconds % 60);
}

} // namespace Script
