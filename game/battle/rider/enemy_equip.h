// Equipment that falls off, poses for the escape on foot, and the zoom of scopes. Not used yet.
#pragma once
#include <string>

#include "game/foundation/mono_behaviour_object.h"
#include "physics/physics.h"
#include "world/clip.h"

class EnemyEquip : public MonoBehaviourObject {
public:
    Ref<ClipPlayer> m_equipAnim;
    Ref<Collider> m_coll;
    FIELDS(m_equipAnim, m_coll)

    void PlayAnimation();  // plays the default clip, then hides the piece
    void EnableCollider(bool on);
};

class EscapeEquip : public MonoBehaviourObject {
public:
    std::string type, charAnimClip;
    float offsetPosY = 0, offsetRotY = -90;
    FIELDS(type, charAnimClip, offsetPosY, offsetRotY)

    bool Active() const { return _activeSelf(); }
};

class Scope : public MonoBehaviourObject {
public:
    float ZoomInFOV = 0, ZoomOutFOV = 0;  // degrees
    FIELDS(ZoomInFOV, ZoomOutFOV)
};
