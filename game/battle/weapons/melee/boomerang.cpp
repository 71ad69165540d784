/*
 * Throws a projectile from 2 units below the camera, and goes back to idle when the ready or
 * reload clip ends.
 */
#include "game/battle/weapons/melee/boomerang.h"

#include "game/foundation/utility_objects.h"

COMPONENT(Boomerang, Launcher)
COMPONENT(BoomerangBullet, Projectile)

using namespace CommonDefine;

Vector3 Boomerang::Shoot() {
    m_state = State::SHOOT;
    // Without a camera or a projectile nothing flies, but PostFire still runs.
    if (const Ref<Object> camera = CamTrans())
        if (const Ref<Projectile> shot = CreateShot(camera->Position() - Vector3(0, 2, 0)))
            Launch(shot, AimDirection());
    PostFire();
    return AimDirection();
}

void Boomerang::Ready() {
    m_state = State::READY;
    DelayState(PlayAnim(State::READY), [this] { Idle(); });
}

void Boomerang::Reload() {
    m_state = State::RELOAD;
    DelayState(PlayAnim(State::RELOAD), [this] { Idle(); });
}

void BoomerangBullet::TriggerEnterImpl(Collider&, CollisionType) {
    Utility::SetActive(hitEffect, false);  // restarts the effect
    // The effect comes back through a timer, because switching it off and on in the same call
    // might not restart it.
    Start(After(0, [this] { Utility::SetActive(hitEffect, true); }));
}
