// The dust that a running rider kicks up, by the ground under him.
#pragma once
#include <string>

#include "game/foundation/mono_behaviour_object.h"
#include "render/effects.h"

class CharacterDust : public MonoBehaviourObject {
public:
    Ref<ParticleSystem> parSand, parWater, parAsphalt, parGrass;
    FIELDS(parSand, parWater, parAsphalt, parGrass)

    void Play(const Ref<Object>& ground);  // its tag tells the kind; another tag changes nothing
    void Stop();

private:
    std::string currEffect;  // the tag whose dust flies
};
