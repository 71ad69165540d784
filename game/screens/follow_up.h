// An action that a screen runs when it is done, set by the code that opens the screen. It runs only once each time it
// is set, so a second tap while the screen closes has no effect.
#pragma once
#include <functional>
#include <utility>

class FollowUp {
public:
    FollowUp() = default;
    FollowUp(std::function<void()> call) : m_call(std::move(call)) {}
    template <class F>
    requires std::is_invocable_v<F&> FollowUp(F call) : m_call(std::move(call)) {}
    void operator()() {
        if (const auto call = std::exchange(m_call, {})) call();
    }

private:
    std::function<void()> m_call;
};
