// Measures times, and prints the results with their bounds.
#pragma once
#include <ctime>

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <vector>

namespace Bench {

inline double ClockSeconds(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

template <class F>
double Seconds(F&& run, clockid_t clock = CLOCK_MONOTONIC) {
    const double start = ClockSeconds(clock);
    run();
    return ClockSeconds(clock) - start;
}

// Returns the time of the quickest round: other programs on the machine only make a round slower.
template <class F>
double BestSeconds(int rounds, F&& run, clockid_t clock = CLOCK_MONOTONIC) {
    double leastSeconds = 1e9;
    for (int i = 0; i < rounds; ++i) leastSeconds = std::min(leastSeconds, Seconds(run, clock));
    return leastSeconds;
}

// Returns the processor time of a fixed piece of work, to compare other times with.
inline double ReferenceSeconds(int rounds = 200) {
    std::vector<std::uint32_t> numbers(2000);
    return BestSeconds(
        rounds,
        [&] {
            std::uint32_t number = 1;
            for (std::uint32_t& entry : numbers) entry = number = number * 1664525 + 1013904223;
            std::sort(numbers.begin(), numbers.end());
        },
        CLOCK_THREAD_CPUTIME_ID);
}

inline int s_exitCode = 0;  // returned by main: 1 if a result is over its bound

inline void Report(const char* name, double value, double bound) {
    const bool isWithinBound = value <= bound;
    std::printf("%s\t%.2f\t%.2f\t%s\n", name, value, bound, isWithinBound ? "ok" : "over");
    if (!isWithinBound) s_exitCode = 1;
}

}  // namespace Bench
