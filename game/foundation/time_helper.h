// Game time, slow motion and pauses.
#pragma once

class TimeHelper {
public:
    static double time();  // game time, seconds
    static double realtimeSinceStartup();
    static float updateDeltaTime();       // duration of the last frame, in game time
    static float updateFixedDeltaTime();  // the physics step times the time scale
    static float fixedDeltaTime();
    static float CheckDeltaTime();  // the last frame's duration: real time if timeScale() < 1, else game time
    static float timeScale();
    static double DurationTime(double since) { return time() - since; }

    static void SlowTime(float scale);
    static void NormalTime();
    static void Pause();
    static void Resume();  // ends a pause, and then continues at normal speed
    static void Reset() { RestoreTimeScale(true); }
    static void RestoreTimeScale(bool isForced);  // sets it to 1; without `isForced`, only if it is from 0.9 to 1
    static float ConvertDaysToSeconds(int days);

private:
    static constexpr float m_SlowPlayScale = 0.9f, m_NomalPlayScale = 1;
    inline static float m_fTimeScale = 1;
};
