// The thundercloud above a victim of Mjollnir. It grows with each hit, then discharges or fades out.
#pragma once
#include "core/ref.h"
#include "game/foundation/mono_behaviour_object.h"
#include "world/routine.h"

class NetworkPlayer;
class ParticleSystem;

class ShockCloud : public MonoBehaviourObject {
public:
    Ref<Object> cloudObject, ShockEffect;  // ShockEffect: template of the flash that Shock() shows
    Ref<ParticleSystem> cloud, addEffect;
    float addHeight = 40;  // above the player
    FIELDS(cloudObject, ShockEffect, cloud, addEffect, addHeight)

    void Init(Ref<NetworkPlayer> victim);
    void Add(int count);  // grows to the size for `count` hits
    void Shock();         // discharges and disappears
    void Remove();        // fades out

protected:
    void OnFrame() override;

private:
    Routine coScaleUp(float from, float to);
    Ref<NetworkPlayer> m_target;
};
