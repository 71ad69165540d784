// Runs one routine at a time on a component, and can pause it between two frames. Not used yet.
#pragma once
#include <memory>

#include "core/ref.h"
#include "world/routine.h"

class Component;

struct CoroutineInfo {
    Routine enumerator;
    bool IsRunning = false, IsPaused = false;
};

class CustomCoroutine {
public:
    // Stops the previous routine, unless `keepsPrevious` is true: then it continues, out of this object's control.
    RoutineHandle StartCoroutine(Ref<Component> target, Routine routine, bool keepsPrevious = false);
    void StopCoroutine();  // the routine takes no further step
    bool IsRunning() const { return m_current && m_current->IsRunning; }
    void IsRunning(bool on);
    bool IsPaused() const { return m_current && m_current->IsPaused; }
    void IsPaused(bool on);

private:
    std::shared_ptr<CoroutineInfo> m_current;
};
