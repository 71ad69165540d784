// A part that a hit has torn off a vehicle: a copy of it flies away by a clip and is gone.
#pragma once
#include "game/foundation/mono_behaviour_object.h"
#include "render/render.h"
#include "world/clip.h"

class EffectBreakCarPart : public MonoBehaviourObject {
public:
    Ref<Clip> clip;
    Ref<Material> material;
    FIELDS(clip, material)
    OPERATIONS(Play)
    void Play(const Ref<Object>& part, const Ref<Material>& source);  // drawn with that one's picture

protected:
    void OnWake() override;
};

// The explosion of a vehicle, which may throw out a coin.
class EffectExpolsionCar : public MonoBehaviourObject {
public:
    Ref<Object> m_objCoin;
    FIELDS(m_objCoin)
    OPERATIONS(EnableCoin)
    void EnableCoin(bool enable);
};
