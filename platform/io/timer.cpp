/*
 * Runs a callback on a detached thread that shares a State with its Timer. Between ticks the
 * thread waits on a condition variable, so a stop ends the wait at once but doesn't interrupt a
 * callback. Running states are also kept in a global set, through which the close handler stops
 * them and waits for their threads.
 */
#include "io/timer.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <set>
#include <thread>

#include "core/log.h"
#include "core/pending.h"

using Clock = std::chrono::steady_clock;

struct Timer::State {
    std::mutex mutex;
    std::condition_variable stopCondition;
    bool isStopped = false;
    std::function<void()> onTick;

    void Stop() {
        const std::lock_guard lock(mutex);
        isStopped = true;
        stopCondition.notify_all();
    }
    bool Wait(Clock::time_point until) {  // false once stopped
        std::unique_lock lock(mutex);
        // The wait returns the value of isStopped, so a timeout without a stop gives true. A
        // stopped timer gets false even if `until` has passed.
        return !stopCondition.wait_until(lock, until, [&] { return isStopped; });
    }
    void Run(int firstTickMs, int periodMs) {
        const Clock::duration period = std::chrono::milliseconds(periodMs);
        auto nextTick = Clock::now() + std::chrono::milliseconds(firstTickMs);
        while (Wait(nextTick)) {
            LogExceptions(onTick);
            if (periodMs <= 0) break;
            // Skips ticks that a slow callback has missed but keeps the rhythm: with a period of
            // 100 ms, a tick due at 0 that ends at 250 misses 2, and the next is due at 300.
            const Clock::rep missedTicks = std::max<Clock::rep>((Clock::now() - nextTick) / period, 0);
            nextTick += (missedTicks + 1) * period;
        }
        // Frees what the callback has captured, even if the Timer object still holds the state.
        onTick = nullptr;
    }
};

// The timers whose threads are running. The program waits for them when it closes.
namespace {
struct RunningTimers {
    std::mutex mutex;
    std::condition_variable timerEndCondition;
    // The pointers are void because State is private to Timer; the close handler casts them back.
    std::set<std::shared_ptr<void>> states;
};
RunningTimers& All() {
    static RunningTimers& timers = *new RunningTimers;  // never destroyed, because a thread may outlive main
    return timers;
}
}  // namespace

Timer::Timer(int firstTickMs, int periodMs, std::function<void()> onTick) : m_state(std::make_shared<State>()) {
    static const bool s_hasCloseHandler = [] {
        MainThreadQueue::OnClose([] {
            std::unique_lock lock(All().mutex);
            for (const auto& state : All().states) std::static_pointer_cast<State>(state)->Stop();
            // Waiting releases the mutex, which the threads need to remove themselves. The limit
            // keeps a blocked callback from holding up the program's end for longer.
            All().timerEndCondition.wait_for(lock, std::chrono::seconds(5), [] { return All().states.empty(); });
        });
        return true;
    }();
    (void)s_hasCloseHandler;
    m_state->onTick = std::move(onTick);
    {
        // Must come before the thread starts. A short thread could otherwise erase its state
        // first, and the later insert would leave it in the set for good.
        const std::lock_guard lock(All().mutex);
        All().states.insert(m_state);
    }
    std::thread([state = m_state, firstTickMs, periodMs]() mutable {
        state->Run(firstTickMs, periodMs);
        const std::lock_guard lock(All().mutex);
        All().states.erase(state);
        All().timerEndCondition.notify_all();
    }).detach();
}

Timer::~Timer() { Stop(); }
void Timer::Stop() { m_state->Stop(); }
