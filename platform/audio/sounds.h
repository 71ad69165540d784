// The sources of one world that sound, and the time that passes for them.
#pragma once
#include <vector>

#include "audio/audio.h"
#include "audio/speaker.h"
#include "world/per_world.h"

class Sounds : public PerWorld<Sounds> {
public:
    using PerWorld::PerWorld;
    void Enter(AudioSource& source);           // it begins to sound
    static void Silence(AudioSource& source);  // its voices become free; its sounds stay
    void Step(float seconds);

private:
    struct Heard {  // one sound, as loud as it is at the ear
        AudioSource* source;
        size_t sound;
        float loudness;
        Tone tone;
    };
    void Listen();
    void Voice();
    static void Advance(AudioSource& source, float seconds);

    std::vector<Ref<AudioSource>> m_sources;
    std::vector<Heard> m_heard;
    Vector3 m_ear;
};
