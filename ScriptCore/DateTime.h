#pragma once
#include <compare>

#include "ScriptCore/String.h"

namespace Script {

template <class T> class Description;

/// A duration in ticks of 100 ns.
struct TimeSpan {
    static constexpr int64_t kSecond = 10'000'000;
    int64_t ticks = 0;

    static TimeSpan FromSeconds(double seconds);
    double TotalSeconds() const { return double(ticks) / kSecond; }
    auto operator<=>(const TimeSpan&) const = default;
    static void Describe(Description<TimeSpan>& type);
};

/// A calendar day and a time of day, from the start of the year 1 to the end of the year 9999. It holds no time zone.
struct DateTime {
    int64_t ticks = 0; ///< since the start of the year 1

    DateTime() = default;
    DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);
    static DateTime Now(); ///< local time
    static DateTime UtcNow();
    static DateTime MinValue() { return {}; }

    DateTime AddSeconds(double seconds) const { return *this + TimeSpan::FromSeconds(seconds); }
    friend DateTime operator+(DateTime time, TimeSpan span);
    friend TimeSpan operator-(DateTime later, DateTime earlier) { return {later.ticks - earlier.ticks}; }
    auto operator<=>(const DateTime&) const = default;
    String ToString() const; ///< "12/31/2014 23:59:59"
    static void Describe(Description<DateTime>& type);
};

} // namespace Script
