// The dust behind a running rider. It depends on the ground.
#pragma once
#include <string>

#include "game/foundation/mono_behaviour_object.h"
#include "render/effects.h"

class CharacterDust : public MonoBehaviourObject {
public:
    Ref<ParticleSystem> parSand, parWater, parAsphalt, parGrass;
    FIELDS(parSand, parWater, parAsphalt, parGrass)

    void Play(const Ref<Object>& ground);  // its tag selects the dust; unknown tags change nothing
    void Stop();

private:
    std::string currEffect;  // the tag whose dust is playing
};
