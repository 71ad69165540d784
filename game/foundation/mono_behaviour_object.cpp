/*
 * Looks up the neighbouring components on first use and keeps them. A missing one is searched for
 * again at each call, so a component added later is still found.
 */
#include "game/foundation/mono_behaviour_object.h"

#include "physics/physics.h"
#include "world/clip.h"

COMPONENT(MonoBehaviourObject, Component)

Ref<Body> MonoBehaviourObject::_rigidbody() const {
    if (!m_rigidbody) m_rigidbody = Host()->Get<Body>();
    return m_rigidbody;
}

Ref<Collider> MonoBehaviourObject::_collider() const {
    if (!m_collider) m_collider = Host()->Get<Collider>();
    return m_collider;
}

Ref<ClipPlayer> MonoBehaviourObject::_animation() const {
    if (!m_animtaion) m_animtaion = Host()->Get<ClipPlayer>();
    return m_animtaion;
}
