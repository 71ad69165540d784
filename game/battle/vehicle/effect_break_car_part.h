// A vehicle part torn off by a hit: a copy of it flies away, animated by a clip, and disappears.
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
    void Play(const Ref<Object>& part, const Ref<Material>& source);  // `source`: provides the paint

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
