/*
 * Checks date arithmetic, its limits, parsing and the conversion between UTC and local time. Times
 * are counted in ticks from the start of year 1, and results outside the years 1 to 9999 must
 * throw. The tests of local time change the time zone of the whole process and the clock, so their
 * fixture resets both afterwards.
 */
#include "core/datetime.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

#include "core/text.h"

TEST(DateTime, CountsFromYearOne) {
    // A tick is 100 ns: 730119 days * 86400 s * 10000000 ticks.
    EXPECT_EQ(DateTime::Of(2000, 1, 1).ticks, 630822816000000000);
    EXPECT_EQ(DateTime::Of(1, 1, 1).ticks, 0);
    EXPECT_EQ(DateTime::Of(1970, 1, 1).UnixSeconds(), 0);
    // Half a second before 1970 is -0.5 s, which is rounded down to -1 and not towards zero.
    EXPECT_EQ((DateTime::Of(1970, 1, 1) - TimeSpan::OfSeconds(0.5)).UnixSeconds(), -1);

    const DateTime leapDay = DateTime::Of(2024, 2, 28, 23, 30, 5) + TimeSpan::OfSeconds(3600);
    EXPECT_EQ(leapDay.ToText(), "2024-02-29 00:30:05");
    EXPECT_EQ(leapDay.Date(), DateTime::Of(2024, 2, 29));
    // The span is 26 hours. Days() and Hours() split it into 1 day and the remaining 2 hours,
    // while TotalSeconds() covers the whole.
    const TimeSpan span = DateTime::Of(2024, 3, 2, 2) - DateTime::Of(2024, 3, 1);
    EXPECT_EQ(span.Days(), 1);
    EXPECT_EQ(span.Hours(), 2);
    EXPECT_EQ(span.TotalSeconds(), 26 * 3600);
}

TEST(DateTime, ThrowsForInvalidDates) {
    EXPECT_THROW(DateTime::Of(2023, 2, 29), std::out_of_range);
    // One tick before the start of year 1.
    EXPECT_THROW(DateTime{} - TimeSpan{1}, std::out_of_range);
    EXPECT_THROW(DateTime::Of(9999, 12, 31) + TimeSpan::OfSeconds(86400), std::out_of_range);
    // This sum doesn't even fit into 64 bits, so the limit has to be checked without overflowing
    // first.
    EXPECT_THROW(DateTime::Of(2000, 1, 1) + TimeSpan{INT64_MAX}, std::out_of_range);
}

TEST(DateTime, IsParsedFromText) {
    // With slashes the month comes first. 12 AM is hour 0 and 12 PM stays 12, but PM after an hour
    // such as 18 is refused. So are an hour without minutes, 24:00 and trailing characters.
    const struct {
        const char* text;
        std::optional<DateTime> time;
    } cases[] = {
        {"2024-03-09", DateTime::Of(2024, 3, 9)},
        {" 2024-03-09 18:05 ", DateTime::Of(2024, 3, 9, 18, 5)},
        {"2024-03-09T18:05:30", DateTime::Of(2024, 3, 9, 18, 5, 30)},
        {"3/9/2024", DateTime::Of(2024, 3, 9)},
        {"3/9/2024 6:05:30 PM", DateTime::Of(2024, 3, 9, 18, 5, 30)},
        {"3/9/2024 12:05 AM", DateTime::Of(2024, 3, 9, 0, 5)},
        {"3/9/2024 12:05 pm", DateTime::Of(2024, 3, 9, 12, 5)},
        {"3/9/2024 18:05", DateTime::Of(2024, 3, 9, 18, 5)},
        {"3/9/2024 18:05 PM", {}},
        {"2024-13-01", {}},
        {"2024-02-30", {}},
        {"2024-03-09 24:00", {}},
        {"2024-03-09 18", {}},
        {"2024-03-09x", {}},
        {"0000-01-01", {}},
        {"", {}},
    };
    for (const auto& test : cases) EXPECT_EQ(Parse<DateTime>(test.text), test.time) << test.text;
    const DateTime now = DateTime::UtcNow();
    // The text has no fractions of a second, so the comparison is made in whole seconds.
    EXPECT_EQ(Parse<DateTime>(now.ToText())->UnixSeconds(), now.UnixSeconds());
}

class TimeZone : public testing::Test {  // UTC+2 in summer, UTC+1 in winter
protected:
    // POSIX counts offsets westwards, so CET-1 is one hour ahead of UTC. Summer time lasts from
    // the last Sunday in March to the last Sunday in October, when it ends at 3:00.
    TimeZone() { UseTimeZone("TZ=CET-1CEST,M3.5.0,M10.5.0/3"); }
    ~TimeZone() override {
        UseTimeZone("TZ=UTC");
        DateTime::SetClock({});
    }
    static void UseTimeZone(const std::string& zone) {
        // Drops the leading "TZ=", as setenv takes name and value separately. tzset then makes the
        // C library read the new value.
        setenv("TZ", zone.substr(3).c_str(), 1);
        tzset();
    }
};

TEST_F(TimeZone, ConvertsUtcToLocalTimeAndBack) {
    const DateTime summer = DateTime::Of(2024, 7, 1, 12), winter = DateTime::Of(2024, 1, 1, 12);
    EXPECT_EQ(summer.ToLocal(), DateTime::Of(2024, 7, 1, 14));
    EXPECT_EQ(winter.ToLocal(), DateTime::Of(2024, 1, 1, 13));
    EXPECT_EQ(summer.ToLocal().ToUtc(), summer);
    EXPECT_EQ(winter.ToLocal().ToUtc(), winter);
    EXPECT_EQ(DateTime{}.ToLocal(), DateTime{});  // 0 means "not set"
    // One hour more would lead into the year 10000, so the conversion has to stay within the range
    // instead of throwing.
    EXPECT_EQ(DateTime::Of(9999, 12, 31, 23, 59, 59).ToLocal().Year(), 9999);

    DateTime::SetClock([&] { return summer; });
    EXPECT_EQ(DateTime::UtcNow(), summer);
    EXPECT_EQ(DateTime::LocalNow().Hour(), 14);
}
