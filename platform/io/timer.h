// Calls a function repeatedly on a thread of its own, so that the function may block.
#pragma once
#include <functional>
#include <memory>

class Timer {  // the destructor calls Stop
public:
    Timer(int firstTickMs, int periodMs, std::function<void()> onTick);  // period 0: a single tick
    ~Timer();
    Timer(const Timer&) = delete;
    Timer& operator=(const Timer&) = delete;
    // Returns at once. The current tick may still run, and must own what it uses.
    void Stop();

private:
    struct State;
    std::shared_ptr<State> m_state;
};
