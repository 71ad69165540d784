/*
 * Steps a routine by hand, at most once per frame, so that flags can hold or end it between two
 * steps. The routine and its flags are in a CoroutineInfo shared with the runner, so a routine
 * that was let go keeps running on its own flags.
 */
#include "game/foundation/custom_coroutine.h"

#include "world/component.h"

// Runs the routine's first step one frame after the start, so that the caller can still pause it.
static Routine RunWrappedRoutine(std::shared_ptr<CoroutineInfo> info) {
    info->IsRunning = true;
    info->IsPaused = false;
    co_await NextFrame();
    while (info->IsRunning) {
        // A paused routine isn't stepped, but the loop goes on waiting, frame by frame. Step
        // returns false when the routine has ended.
        if (!info->IsPaused && !info->enumerator.Step()) info->IsRunning = false;
        if (info->IsRunning) co_await NextFrame();
    }
}

RoutineHandle CustomCoroutine::StartCoroutine(Ref<Component> target, Routine routine, bool keepsPrevious) {
    if (!target || !routine.m_handle) return {};
    if (!keepsPrevious) StopCoroutine();
    m_current = std::make_shared<CoroutineInfo>();
    m_current->enumerator = std::move(routine);
    return target->Start(RunWrappedRoutine(m_current));
}

void CustomCoroutine::StopCoroutine() {
    if (m_current) m_current->IsRunning = m_current->IsPaused = false;
}

void CustomCoroutine::IsRunning(bool on) {
    if (m_current) m_current->IsRunning = on;
}

void CustomCoroutine::IsPaused(bool on) {
    if (m_current) m_current->IsPaused = on;
}
