/*
 * Reads the current world's clock and sets its time scale. GameClock() looks the clock up on each
 * call, so nothing here outlives a change of world except m_fTimeScale, the speed to which
 * NormalTime() and Resume() return.
 */
#include "game/foundation/time_helper.h"

#include "world/world.h"

static Clock& GameClock() { return World::Current().clock; }

double TimeHelper::time() { return GameClock().now; }
double TimeHelper::realtimeSinceStartup() { return GameClock().realNow; }
float TimeHelper::updateDeltaTime() { return GameClock().delta; }
float TimeHelper::updateFixedDeltaTime() { return GameClock().step * GameClock().scale; }
float TimeHelper::fixedDeltaTime() { return GameClock().step; }
float TimeHelper::CheckDeltaTime() { return timeScale() >= 1 ? GameClock().delta : GameClock().realDelta; }
float TimeHelper::timeScale() { return GameClock().scale; }

void TimeHelper::SlowTime(float scale) { GameClock().scale = scale; }
void TimeHelper::NormalTime() { GameClock().scale = m_fTimeScale; }
void TimeHelper::Pause() { GameClock().scale = 0; }

void TimeHelper::Resume() {
    if (GameClock().scale == 0) GameClock().scale = m_fTimeScale;
}

void TimeHelper::RestoreTimeScale(bool isForced) {
    m_fTimeScale = m_NomalPlayScale;
    const float scale = GameClock().scale;
    // Without `isForced`, 0.95 becomes 1, but a slow motion at 0.5 and a pause at 0 stay.
    if (isForced || (scale >= m_SlowPlayScale && scale < m_NomalPlayScale)) GameClock().scale = m_fTimeScale;
}

// Multiplies as unsigned, so that a large count wraps instead of overflowing a signed int. 2 days
// give 172800.
float TimeHelper::ConvertDaysToSeconds(int days) { return float(int(unsigned(days) * 86400u)); }
