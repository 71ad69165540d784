// Plays the audio sources of one world: advances their time, and gives the loudest sounds a voice of the speaker.
#pragma once
#include <vector>

#include "audio/audio.h"
#include "audio/speaker.h"
#include "world/per_world.h"

class Sounds : public PerWorld<Sounds> {
public:
    using PerWorld::PerWorld;
    void Add(AudioSource& source);             // call it when a source begins to play
    static void Silence(AudioSource& source);  // frees its voices, but keeps its sounds, so that they can resume
    void Step(float seconds);

private:
    struct RankedSound {
        AudioSource* source;
        size_t soundIndex;
        float loudness;  // at the listener
        VoiceSettings settings;
    };
    void PlaceListener();
    void AssignVoices();
    static void Advance(AudioSource& source, float seconds);

    std::vector<Ref<AudioSource>> m_sources;
    std::vector<RankedSound> m_rankedSounds;
    Vector3 m_listenerPosition;
};
