// Keeps the frame rate steady where vertical sync doesn't: calculates how long the program must sleep after a frame.
#pragma once
#include <algorithm>
#include <cmath>

class FramePace {
public:
    // `refreshRate`: 0 if vertical sync doesn't work.
    void SetRate(double refreshRate, double wantedFrameRate) {
        m_framePeriod = refreshRate > 0 ? SLEEP_PER_REFRESH / refreshRate : 1 / wantedFrameRate;
    }
    static int RefreshesPerFrame(double refreshRate, double wantedFrameRate) {
        return std::max(1, int(std::lround(refreshRate / wantedFrameRate)));
    }
    // Returns the seconds to sleep after showing a frame; may be negative. Makes up for at most one frame of delay.
    double TimeToSleep(double now) {
        m_nextFrameTime = std::max(m_nextFrameTime + m_framePeriod, now - m_framePeriod);
        return m_nextFrameTime - now;
    }

private:
    // Less than 1, so that the program doesn't sleep if vertical sync already makes it wait.
    static constexpr double SLEEP_PER_REFRESH = 0.95;
    double m_framePeriod = 1 / 60., m_nextFrameTime = 0;
};
