// Points in time and durations, in steps of 100 ns.
#pragma once
#include <compare>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

struct TimeSpan {
    int64_t ticks = 0;
    int Days() const, Hours() const, Minutes() const, Seconds() const;  // components: 26 h is 1 day, 2 hours
    double TotalSeconds() const;
    static TimeSpan OfSeconds(double seconds);
    auto operator<=>(const TimeSpan&) const = default;
};

// Counts from the first day of year 1; 0 means "not set". Carries no time zone.
struct DateTime {
    int64_t ticks = 0;
    static DateTime UtcNow(), LocalNow();
    // Starts with UtcNow(), then counts on steadily even if the device's clock is changed.
    static DateTime SteadyNow();
    static DateTime Of(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);
    int Year() const, Month() const, Day() const, Hour() const, Minute() const, Second() const;
    DateTime Date() const, ToLocal() const, ToUtc() const;
    int64_t UnixSeconds() const;  // rounded down
    std::string ToText(std::string_view pattern = "yyyy-MM-dd HH:mm:ss") const;
    static void SetClock(std::function<DateTime()> utc);  // for tests; empty restores the device's clock
    auto operator<=>(const DateTime&) const = default;
};

// Throw std::out_of_range if the resulting date is outside the years 1 to 9999.
DateTime operator+(DateTime at, TimeSpan by);
DateTime operator-(DateTime at, TimeSpan by);
TimeSpan operator-(DateTime to, DateTime from);
inline TimeSpan operator+(TimeSpan a, TimeSpan b) { return {a.ticks + b.ticks}; }
inline TimeSpan operator-(TimeSpan a, TimeSpan b) { return {a.ticks - b.ticks}; }
