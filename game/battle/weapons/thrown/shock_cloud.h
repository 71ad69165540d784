// The cloud above whom the hammer has struck: it grows with each blow, and discharges.
#pragma once
#include "core/ref.h"
#include "game/foundation/mono_behaviour_object.h"
#include "world/routine.h"

class NetworkPlayer;
class ParticleSystem;

class ShockCloud : public MonoBehaviourObject {
public:
    Ref<Object> cloudObject, ShockEffect;  // its body; the template of its discharge
    Ref<ParticleSystem> cloud, addEffect;
    float addHeight = 40;  // above the participant
    FIELDS(cloudObject, ShockEffect, cloud, addEffect, addHeight)

    void Init(Ref<NetworkPlayer> victim);
    void Add(int count);  // as large as so many blows make it
    void Shock();         // and then it is gone
    void Remove();        // it fades

protected:
    void OnFrame() override;

private:
    Routine coScaleUp(float from, float to);
    Ref<NetworkPlayer> m_target;
};
