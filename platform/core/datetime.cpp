/*
 * Does date arithmetic on a count of ticks since the start of year 1, and converts dates to and
 * from local time and text. Years, months and days go through the chrono calendar, while hours and
 * smaller parts are remainders of the ticks. UtcNow and SteadyNow read the system's clocks unless
 * SetClock has installed a function. Of and Parse share MakeDate, but an impossible date makes Of
 * throw and Parse return nothing.
 */
#include "core/datetime.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <ctime>
#include <mutex>
#include <stdexcept>

#include "core/text.h"

namespace {
using namespace std::chrono;
// A tick is 100 nanoseconds.
constexpr int64_t SECOND = 10'000'000, MINUTE = 60 * SECOND, HOUR = 60 * MINUTE, DAY = 24 * HOUR;
constexpr int64_t UNIX_START = 719'162 * DAY;  // 1 January 1970
constexpr int64_t END = 3'652'059 * DAY;       // the year 10000

// Timers and sockets read the time on other threads, even while a test changes the clock.
struct TestClock {
    // Lets the usual calls skip the mutex. Callers test `utc` again under the lock, because
    // SetClock may have removed it in between.
    std::atomic<bool> isSet{false};
    // Recursive because `utc` is called while the lock is held, and would deadlock a plain mutex
    // if it came back to this clock.
    std::recursive_mutex mutex;
    std::function<DateTime()> utc;
    DateTime lastUtc, steadyTime;  // `utc` at the last call of SteadyNow, and that call's result
};
TestClock& Clock() {
    static TestClock& clock = *new TestClock;  // never destroyed: other threads may outlive main
    return clock;
}

DateTime CheckedDate(int64_t ticks) {
    if (ticks < 0 || ticks >= END) throw std::out_of_range("a date outside the years 1 to 9999");
    return {ticks};
}

// Days since 1970: 2 January 1970 is day 719,163 of the count, less 719,162, which gives 1.
year_month_day DateOf(DateTime at) { return sys_days(days(at.ticks / DAY - UNIX_START / DAY)); }

std::optional<DateTime> MakeDate(int year, int month, int day, int hour, int minute, int second) {
    const year_month_day date{std::chrono::year(year), std::chrono::month(unsigned(month)),
                              std::chrono::day(unsigned(day))};
    // The calendar's ok() knows month lengths and leap years, so 29 February 2023 is refused.
    if (year < 1 || year > 9999 || !date.ok() || hour < 0 || hour > 23 || minute < 0 || minute > 59 || second < 0 ||
        second > 59)
        return std::nullopt;
    return DateTime{sys_days(date).time_since_epoch().count() * DAY + UNIX_START + hour * HOUR + minute * MINUTE +
                    second * SECOND};
}

// Applies a time zone's offset. Clamped to valid dates.
DateTime ShiftedDate(DateTime at, int64_t seconds) {
    // The lower limit is 1 because 0 stands for "not set", which a shift must not produce.
    return {std::clamp(at.ticks + seconds * SECOND, int64_t(1), END - 1)};
}

// Reads the parts of a date such as "2024-03-09T18:05".
struct Scanner {
    std::string_view rest;
    bool Skip(char c) {
        if (rest.empty() || rest[0] != c) return false;
        rest.remove_prefix(1);
        return true;
    }
    // Takes at most maxDigits digits and leaves the rest: "20245" with a limit of 4 gives 2024 and
    // leaves "5". Fewer digits are fine, but none at all is a failure.
    bool Number(int& out, size_t maxDigits) {
        size_t n = 0;
        for (out = 0; n < rest.size() && n < maxDigits && rest[n] >= '0' && rest[n] <= '9'; ++n)
            out = out * 10 + rest[n] - '0';
        rest.remove_prefix(n);
        return n > 0;
    }
};
}  // namespace

// Days is the whole count, the parts below it are what remains: 26 hours are 1 day and 2 hours.
// Division truncates towards zero, so -90 seconds give -1 minute and -30 seconds.
int TimeSpan::Days() const { return int(ticks / DAY); }
int TimeSpan::Hours() const { return int(ticks / HOUR % 24); }
int TimeSpan::Minutes() const { return int(ticks / MINUTE % 60); }
int TimeSpan::Seconds() const { return int(ticks / SECOND % 60); }
double TimeSpan::TotalSeconds() const { return double(ticks) / double(SECOND); }
TimeSpan TimeSpan::OfSeconds(double seconds) { return {std::llround(seconds * double(SECOND))}; }

DateTime DateTime::UtcNow() {
    if (TestClock& clock = Clock(); clock.isSet) {
        const std::lock_guard lock(clock.mutex);
        if (clock.utc) return clock.utc();
    }
    const auto now = system_clock::now().time_since_epoch();
    return {UNIX_START + duration_cast<duration<int64_t, std::ratio<1, SECOND>>>(now).count()};
}
DateTime DateTime::SteadyNow() {
    if (TestClock& clock = Clock(); clock.isSet) {
        const std::lock_guard lock(clock.mutex);
        if (clock.utc) {
            const DateTime now = clock.utc(), lastTime = std::exchange(clock.lastUtc, now);
            if (clock.steadyTime.ticks == 0) clock.steadyTime = now;
            // Only forward moves of the test clock count. If `utc` gives 100, 150, 120 and 130
            // ticks, the results are 100, 150, 150 and 160.
            clock.steadyTime.ticks += std::max<int64_t>(0, lastTime.ticks ? now.ticks - lastTime.ticks : 0);
            return clock.steadyTime;
        }
    }
    // Includes the time for which the device sleeps.
    const auto timeSinceBoot = [] {
        timespec now{};
        clock_gettime(CLOCK_BOOTTIME, &now);
        return int64_t(now.tv_sec) * SECOND + now.tv_nsec / 100;
    };
    // Set once, at the first call that gets here. Later changes to the system's date therefore
    // don't move the steady time.
    static const int64_t bootTime = UtcNow().ticks - timeSinceBoot();
    return {bootTime + timeSinceBoot()};
}
DateTime DateTime::LocalNow() { return UtcNow().ToLocal(); }
void DateTime::SetClock(std::function<DateTime()> utc) {
    TestClock& clock = Clock();
    const std::lock_guard lock(clock.mutex);
    clock.isSet = bool(utc);
    // After the swap the parameter holds the old function, which is destroyed only after the lock
    // is released.
    clock.utc.swap(utc);
    // Forgets the previous clock's readings, so that the step from one clock to the next isn't
    // counted as elapsed time.
    clock.lastUtc = clock.steadyTime = {};
}

DateTime DateTime::Of(int year, int month, int day, int hour, int minute, int second) {
    const auto date = MakeDate(year, month, day, hour, minute, second);
    if (!date) throw std::out_of_range("no such date");
    return *date;
}

int DateTime::Year() const { return int(DateOf(*this).year()); }
int DateTime::Month() const { return int(unsigned(DateOf(*this).month())); }
int DateTime::Day() const { return int(unsigned(DateOf(*this).day())); }
int DateTime::Hour() const { return int(ticks / HOUR % 24); }
int DateTime::Minute() const { return int(ticks / MINUTE % 60); }
int DateTime::Second() const { return int(ticks / SECOND % 60); }
DateTime DateTime::Date() const { return {ticks - ticks % DAY}; }

DateTime DateTime::ToLocal() const {
    if (!ticks) return *this;  // 0 means "not set"
    const time_t at = UnixSeconds();
    tm localTime{};
    // Shifting the ticks, rather than rebuilding the date from localTime, keeps the fraction of a
    // second.
    return localtime_r(&at, &localTime) ? ShiftedDate(*this, localTime.tm_gmtoff) : *this;
}

DateTime DateTime::ToUtc() const {
    if (!ticks) return *this;
    tm localTime{};
    localTime.tm_year = Year() - 1900, localTime.tm_mon = Month() - 1, localTime.tm_mday = Day();
    localTime.tm_hour = Hour(), localTime.tm_min = Minute(), localTime.tm_sec = Second();
    // Makes mktime work out whether daylight saving time applies on that date.
    localTime.tm_isdst = -1;
    const time_t at = mktime(&localTime);
    // UnixSeconds reads the local time as if it were UTC, so the difference is the negated offset.
    // At UTC+2, 14:00 is really 12:00 UTC, which gives -7200 seconds.
    return ShiftedDate(*this, at - UnixSeconds());
}

int64_t DateTime::UnixSeconds() const {
    const int64_t unixTicks = ticks - UNIX_START;
    // Rounds down before 1970 too: half a second earlier is -5,000,000 ticks, where the division
    // gives 0 and the correction makes it -1.
    return unixTicks / SECOND - (unixTicks % SECOND < 0);
}

std::string DateTime::ToText(std::string_view pattern) const {
    struct Part {
        std::string_view code;
        int value;
    };
    const Part parts[] = {{"yyyy", Year()}, {"MM", Month()},  {"dd", Day()},
                          {"HH", Hour()},   {"mm", Minute()}, {"ss", Second()}};
    std::string out;
    while (!pattern.empty()) {
        size_t length = 1;
        for (const auto& [code, value] : parts)
            if (pattern.starts_with(code)) {
                const std::string digits = std::to_string(value);
                // Pads with zeros to the length of the code, so March is "03" for "MM" and the
                // year 800 is "0800". The std::min keeps the unsigned subtraction from wrapping
                // when there are more digits than that.
                out.append(code.size() - std::min(code.size(), digits.size()), '0') += digits;
                length = code.size();
            }
        // Every code has at least two characters, so a length of 1 means that none matched and the
        // character is copied.
        if (length == 1) out += pattern[0];
        pattern.remove_prefix(length);
    }
    return out;
}

DateTime operator+(DateTime at, TimeSpan by) {
    int64_t newTicks = 0;
    // An overflow is passed on as -1, which CheckedDate refuses like any other date out of range.
    return CheckedDate(__builtin_add_overflow(at.ticks, by.ticks, &newTicks) ? -1 : newTicks);
}
DateTime operator-(DateTime at, TimeSpan by) {
    int64_t newTicks = 0;
    return CheckedDate(__builtin_sub_overflow(at.ticks, by.ticks, &newTicks) ? -1 : newTicks);
}
TimeSpan operator-(DateTime to, DateTime from) { return {to.ticks - from.ticks}; }

// Accepts "2024-03-09", with an optional time after a space or T, and "3/9/2024", month first,
// with an optional time after a space. Seconds may be left out. Anything left over, such as a zone
// suffix, makes the whole text invalid.
template <>
std::optional<DateTime> Parse<DateTime>(std::string_view text) {
    // Must stay alive while the scanner is used, which only views it.
    const std::string trimmedText = Trim(text);
    Scanner scanner{trimmedText};
    int year, month, day, hour = 0, minute = 0, second = 0;
    const bool hasSlashes = trimmedText.find('/') != trimmedText.npos;
    if (hasSlashes) {
        if (!scanner.Number(month, 2) || !scanner.Skip('/') || !scanner.Number(day, 2) || !scanner.Skip('/') ||
            !scanner.Number(year, 4))
            return std::nullopt;
    } else if (!scanner.Number(year, 4) || !scanner.Skip('-') || !scanner.Number(month, 2) || !scanner.Skip('-') ||
               !scanner.Number(day, 2))
        return std::nullopt;

    if (!scanner.rest.empty()) {
        if (!scanner.Skip(' ') && (hasSlashes || !scanner.Skip('T'))) return std::nullopt;
        if (!scanner.Number(hour, 2) || !scanner.Skip(':') || !scanner.Number(minute, 2)) return std::nullopt;
        if (scanner.Skip(':') && !scanner.Number(second, 2)) return std::nullopt;
        if (hasSlashes && scanner.Skip(' ')) {
            const std::string amOrPm = Upper(scanner.rest);
            if ((amOrPm != "AM" && amOrPm != "PM") || hour < 1 || hour > 12) return std::nullopt;
            // The remainder turns 12 into 0 first: 12 AM becomes 0, 12 PM becomes 12 and 6 PM
            // becomes 18.
            hour = hour % 12 + (amOrPm == "PM" ? 12 : 0);
            scanner.rest = {};
        }
        if (!scanner.rest.empty()) return std::nullopt;
    }
    return MakeDate(year, month, day, hour, minute, second);
}
