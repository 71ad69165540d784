// Small behaviours that play groups of particles.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "render/effects.h"

class ParticleTimeControl : public MonoBehaviourObject {  // stretches an effect over the time that it shall last
public:
    struct ParticleData {
        Ref<ParticleSystem> Particle;
        float Value = 1;  // its particles' share of that time
        FIELDS(Particle, Value)
    };
    Ref<ParticleSystem> mainParticle;  // plays all below it; none: each of the list plays by itself
    std::vector<ParticleData> dataList;
    FIELDS(mainParticle, dataList)
    OPERATIONS(Play, Stop)

    void Play(float time);
    void Stop();
    bool IsPlaying() const;
};

class MultiParticlSystem : public MonoBehaviourObject {
public:
    std::vector<Ref<ParticleSystem>> particle;
    int Count = 0;  // the one that `TurnPlay` plays
    FIELDS(particle, Count)
    OPERATIONS(Play, Stop, TurnPlay)

    void Play();
    void Stop();
    void TurnPlay(float speed);
};

class UnscaledTimeParticle : public MonoBehaviourObject {  // in real time, also while the game is slowed or halted
protected:
    void OnFrame() override;
};
