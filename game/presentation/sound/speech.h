// Decides which voice lines are played. The announcer always speaks, and stops riders. Only one rider speaks at a time:
// lines about kills have priority, and remarks such as "Ouch!" are played only now and then.
#pragma once
#include "audio/audio.h"

class Speech {
public:
    // Call it before playing a sound. Returns false for a rider's line that must not be played now.
    bool TryBegin(const Ref<AudioClip>& clip);

private:
    double m_announcerEndTime = -9, m_riderEndTime = -9, m_nextRemarkTime = 0;  // game time; -9 allows the first line
};
