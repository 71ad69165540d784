// How long frames last. Each gets equally many refreshes of the screen, as near to the wanted rate as that goes: the
// screen then makes the program wait. Where none does, it sleeps.
#pragma once
#include <algorithm>
#include <cmath>

class Pace {
public:
    // Refreshes a second; 0: no screen makes frames wait.
    void Follow(double refreshes, double wantedFrames) {
        m_period = refreshes > 0 ? EARLY / refreshes : 1 / wantedFrames;
    }
    static int RefreshesPerFrame(double refreshes, double wantedFrames) {
        return std::max(1, int(std::lround(refreshes / wantedFrames)));
    }
    // Seconds left once a frame has been shown; below 0: none. A slow frame is not made up for.
    double Rest(double now) {
        m_due = std::max(m_due + m_period, now - m_period);
        return m_due - now;
    }

private:
    // Of a refresh: sleeping is over before a screen that does make frames wait.
    static constexpr double EARLY = 0.95;
    double m_period = 1 / 60., m_due = 0;
};
