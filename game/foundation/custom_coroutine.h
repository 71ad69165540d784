// Runs one routine at a time on a component, and can hold it between two of its steps.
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
    // Ends the routine before, unless `manual`: then that one goes on, and only the new one obeys this handle.
    RoutineHandle StartCoroutine(Ref<Component> target, Routine routine, bool manual = false);
    void StopCoroutine();  // before its next step
    bool IsRunning() const { return m_current && m_current->IsRunning; }
    void IsRunning(bool on);
    bool IsPaused() const { return m_current && m_current->IsPaused; }
    void IsPaused(bool on);

private:
    std::shared_ptr<CoroutineInfo> m_current;
};
