/*
 * Stores a start time and derives the elapsed time from it on request, so nothing has to run per
 * frame.
 */
#include "game/content/ignore_time_scale_timer.h"

#include "game/foundation/time_helper.h"

COMPONENT(IgnoreTimeScaleTimer, MonoBehaviourObject)

void IgnoreTimeScaleTimer::Play() {
    m_fStartTime = TimeHelper::realtimeSinceStartup();
    m_fLastPauseTime = 0;
}

void IgnoreTimeScaleTimer::Stop() { m_fStartTime = m_fLastPauseTime = 0; }

void IgnoreTimeScaleTimer::Pause() { m_fLastPauseTime = TimeHelper::realtimeSinceStartup(); }

void IgnoreTimeScaleTimer::Resume() {
    // Started at 10, paused at 15 and resumed at 18, the start moves to 13, so time() gives 5.
    if (m_fLastPauseTime > 0) m_fStartTime += TimeHelper::realtimeSinceStartup() - m_fLastPauseTime;
}

float IgnoreTimeScaleTimer::time() const {
    return IsPlaying() ? float(TimeHelper::realtimeSinceStartup() - m_fStartTime) : 0;
}
