// What follows a screen, set by whoever opens it. It runs once each time it is set, so a second tap while the screen
// leaves goes nowhere.
#pragma once
#include <functional>
#include <utility>

class Next {
public:
    Next() = default;
    Next(std::function<void()> call) : m_call(std::move(call)) {}
    template <class F>
    requires std::is_invocable_v<F&> Next(F call) : m_call(std::move(call)) {}
    void operator()() {
        if (const auto call = std::exchange(m_call, {})) call();
    }

private:
    std::function<void()> m_call;
};
