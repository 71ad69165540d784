// Who may speak. The announcer always may, and riders fall silent for him. Of them one speaks at a time: the player's
// own success comes first, and what is no news, such as an "Ouch!", is said now and then.
#pragma once
#include "audio/audio.h"

class Speech {
public:
    // Asked before a sound begins: false for a rider's line when it is not his turn. All other sounds may be heard.
    bool Begin(const Ref<AudioClip>& clip);

private:
    double m_announcerEnd = -9, m_riderEnd = -9, m_nextRemark = 0;  // long ago
};
