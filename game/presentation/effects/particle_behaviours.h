// Components that control particle systems.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "render/effects.h"

class ParticleTimeControl : public MonoBehaviourObject {  // adapts an effect to a given duration
public:
    struct ParticleData {
        Ref<ParticleSystem> Particle;
        float Value = 1;  // the particles' lifetime, as a share of the duration
        FIELDS(Particle, Value)
    };
    Ref<ParticleSystem> mainParticle;  // root of the systems to play; null: plays those in dataList
    std::vector<ParticleData> dataList;
    FIELDS(mainParticle, dataList)
    OPERATIONS(Play, Stop)

    void Play(float time);
    void Stop();
    bool IsPlaying() const;
};

class MultiParticlSystem : public MonoBehaviourObject {  // Not used yet.
public:
    std::vector<Ref<ParticleSystem>> particle;
    int Count = 0;  // index of the system that `TurnPlay` plays
    FIELDS(particle, Count)
    OPERATIONS(Play, Stop, TurnPlay)

    void Play();
    void Stop();
    void TurnPlay(float speed);
};

// Runs in real time, also during slow motion and pauses. Not used yet.
class UnscaledTimeParticle : public MonoBehaviourObject {
protected:
    void OnFrame() override;
};
