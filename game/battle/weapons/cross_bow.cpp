/*
 * Switches the crossbow's two effects as the weapon is prepared, drawn, shot and put to rest,
 * launches arrows, and deals the damage when one hits. The overrides leave the preparing, idling
 * and pulling itself to Launcher and only add the effects. Once launched, an arrow depends on its
 * own two methods: OnFire starts the flight and TriggerEnterImpl handles the impact.
 */
#include "game/battle/weapons/cross_bow.h"

#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/arm.h"
#include "game/foundation/utility_objects.h"
#include "render/render.h"

COMPONENT(CrossBow, Launcher)
COMPONENT(Arrow, Projectile)

using namespace CommonDefine;

// -- the weapon

void CrossBow::Preparing(float seconds) {
    Utility::SetActive(m_effectAimming, false);  // still shown if the drawn crossbow was exchanged for another weapon
    Utility::SetActive(m_effectShoot, false);
    Launcher::Preparing(seconds);
}

void CrossBow::Idle() {
    Utility::SetActive(m_effectAimming, false);
    Launcher::Idle();
}

void CrossBow::OnPullEnd() {
    Launcher::OnPullEnd();
    Utility::SetActive(m_effectAimming, true);
}

Vector3 CrossBow::Shoot() {
    ZoomOut();
    Utility::SetActive(m_effectAimming, false);
    Utility::SetActive(m_effectShoot, false);  // restarts the effect
    Utility::SetActive(m_effectShoot, true);
    m_state = State::SHOOT;
    const Ref<Object> camera = CamTrans();
    // Without a camera, or when isTest is set, there is no arrow, but the effects, the state
    // change and PostFire still take place.
    if (const Ref<Projectile> shot = camera && !isTest ? CreateShot(camera->Position() - Vector3(0, 2, 0)) : nullptr) {
        if (const Ref<Arm> arm = GetArm()) shot->SetShootTrans(arm->m_dummyAxeTrans);
        Launch(shot, AimDirection());
    }
    PostFire();
    return AimDirection();
}

// -- the arrow

void Arrow::OnFire(Vector3 direction) {
    StartFlight(direction, ARROW_FORCE);
    Restart("remove", After(5, [this] { Host()->Destroy(); }));
}

void Arrow::TriggerEnterImpl(Collider& other, CollisionType kind) {
    // Cancels the timer from OnFire, which would otherwise remove the stuck arrow 5 seconds after
    // its launch.
    Stop("remove");
    const Vector3 size = Host()->LocalScale();
    const bool isPhotonCannon = m_weaponType == eWeaponType::PHOTONCANNON;  // its arrows burst on impact
    StickTo(other);
    // On the local player, or on the raised shield, the arrow would hang in front of the camera.
    const Ref<NetworkPlayer> victim = GetPlayer(other.Host());
    if (kind == CollisionType::Player || (victim && victim->IsMy()))
        for (const Ref<Renderer>& renderer : Host()->AllBelow<Renderer>()) renderer->SetEnabled(false);
    // Scenery takes no damage, so the method ends here. An ordinary arrow stays visible there for
    // 3 seconds.
    if (IsLandOrOther(other, kind)) return Host()->DestroyAfter(isPhotonCannon ? 0 : 3);
    Damage hit = CreateDamage(other, eDebuff::NONE, eRestriction::NONE);
    hit.direction = index;
    CalculateDamage(other, kind, hit);
    if (const Ref<GameManager> battle = GameManager::Instance_noneCreate(); battle && isPhotonCannon)
        battle->EffectHitPhoton(hit.effectPos, size);
    OnDamage(kind, other, hit);
    if (isPhotonCannon) Host()->Destroy();
}
