// The duration of frames. Each lasts the same number of screen refreshes. The screen makes the program wait; where it
// doesn't, the program sleeps.
#pragma once
#include <algorithm>
#include <cmath>

class Pace {
public:
    // `refreshes` per second; 0 if no screen makes frames wait.
    void SetRate(double refreshes, double wantedFrames) {
        m_period = refreshes > 0 ? EARLY / refreshes : 1 / wantedFrames;
    }
    static int RefreshesPerFrame(double refreshes, double wantedFrames) {
        return std::max(1, int(std::lround(refreshes / wantedFrames)));
    }
    // Returns the seconds to sleep after showing a frame; may be negative. Makes up for at most one frame of delay.
    double TimeToSleep(double now) {
        m_due = std::max(m_due + m_period, now - m_period);
        return m_due - now;
    }

private:
    // If the screen makes frames wait, the program sleeps for less than a refresh, so as not to miss the next one.
    static constexpr double EARLY = 0.95;
    double m_period = 1 / 60., m_due = 0;
};
