// What every bench needs: the time of its quickest round, and the line that tells a figure.
#pragma once
#include <ctime>

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <vector>

namespace Bench {

inline double Now(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

template <class F>
double Seconds(F&& run, clockid_t clock = CLOCK_MONOTONIC) {
    const double start = Now(clock);
    run();
    return Now(clock) - start;
}

// The quickest of many rounds: what the machine does besides only makes a round slower.
template <class F>
double Best(int rounds, F&& run, clockid_t clock = CLOCK_MONOTONIC) {
    double best = 1e9;
    for (int i = 0; i < rounds; ++i) best = std::min(best, Seconds(run, clock));
    return best;
}

// Processor time of the same ordinary work each time: what a figure is divided by where nothing beside it holds still.
inline double Yardstick() {
    std::vector<std::uint32_t> numbers(2000);
    return Best(
        200,
        [&] {
            std::uint32_t number = 1;
            for (std::uint32_t& one : numbers) one = number = number * 1664525 + 1013904223;
            std::sort(numbers.begin(), numbers.end());
        },
        CLOCK_THREAD_CPUTIME_ID);
}

inline int s_status = 0;  // what main returns: 1 once a figure is over its bound

inline void Deliver(const char* name, double measured, double bound) {
    const bool isGood = measured <= bound;
    std::printf("%s\t%.2f\t%.2f\t%s\n", name, measured, bound, isGood ? "ok" : "over");
    if (!isGood) s_status = 1;
}

}  // namespace Bench
