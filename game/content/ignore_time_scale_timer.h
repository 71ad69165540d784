// A stopwatch in real time: neither slow motion nor a halted game holds it up.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class IgnoreTimeScaleTimer : public MonoBehaviourObject {
public:
    void Play();
    void Stop();
    void Pause();
    void Resume();
    bool IsPlaying() const { return m_fStartTime > 0; }
    float time() const;  // seconds; 0 when it does not run

private:
    double m_fStartTime = 0, m_fLastPauseTime = 0;  // since the program's start
};
