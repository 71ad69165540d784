// A vehicle's active mode: a function that is called each frame and holds the mode's state. It may set another mode
// while it runs.
#pragma once
#include <functional>
#include <memory>

namespace Quelto::Vehicle {

class Mode {
public:
    using Step = std::function<void(float seconds)>;
    template <class F>
    requires std::is_invocable_v<F&, float> Mode& operator=(F step) {
        m_step = std::make_shared<Step>(std::move(step));
        return *this;
    }
    void Clear() { m_step.reset(); }
    void operator()(float seconds) const {
        if (const std::shared_ptr<Step> currentStep = m_step) (*currentStep)(seconds);
    }

private:
    std::shared_ptr<Step> m_step;
};

}  // namespace Quelto::Vehicle
