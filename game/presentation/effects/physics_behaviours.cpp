/*
 * Pushes a body on request and replaces world-wide physics settings while a component exists. The
 * setting components save the old value on waking and put it back on destruction. If several of
 * one kind overlap, they must be destroyed in the reverse order of waking, or an outdated value
 * remains.
 */
#include "game/presentation/effects/physics_behaviours.h"

#include "core/bundle_rules.h"
#include "world/world.h"

COMPONENT(AddForceControl, MonoBehaviourObject)
COMPONENT(GravityChangeObject, Component)
COMPONENT(FixedUpdateDeltaTimeChangeObject, Component)
COMPONENT(TriggerEvent, Component)
COMPONENT(LinkCollisionFunction, Component)
FOR_BUNDLES(AddForceControl)

void AddForceControl::OnPlay() {
    const Ref<Body> body = _rigidbody();
    if (!body) return;
    const Quaternion rotation = FromAngles({angleX, angleY, angleZ});
    Vector3 pushDirection = rotation * (eType == EPhysics::P2D ? Vector3(0, 1, 0) : Vector3(0, 0, 1));
    // Keeps the push in the plane. The rest isn't lengthened again, so an angleX of 60 leaves half
    // the force.
    if (eType == EPhysics::P2D) pushDirection.z = 0;
    body->AddForce(pushDirection * force);
}

void GravityChangeObject::OnWake() { m_previousGravity = std::exchange(Physics::gravity, changeGravity); }
void GravityChangeObject::OnDestroy() { Physics::gravity = m_previousGravity; }

void FixedUpdateDeltaTimeChangeObject::OnWake() {
    // Saved even if changeTime is not applied, because OnDestroy restores it without a check.
    m_previousStepSeconds = World::Current().clock.step;
    if (changeTime > 0) World::Current().clock.step = changeTime;  // with 0, physics would stop
}
void FixedUpdateDeltaTimeChangeObject::OnDestroy() { World::Current().clock.step = m_previousStepSeconds; }
