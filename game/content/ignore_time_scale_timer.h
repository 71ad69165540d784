// A stopwatch that measures real time, not game time. Resume subtracts the time that has passed since Pause.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class IgnoreTimeScaleTimer : public MonoBehaviourObject {
public:
    void Play();
    void Stop();
    void Pause();
    void Resume();
    bool IsPlaying() const { return m_fStartTime > 0; }
    float time() const;  // seconds; 0 if not running

private:
    double m_fStartTime = 0, m_fLastPauseTime = 0;  // seconds since the program's start
};
