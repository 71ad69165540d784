#include "game/battle/weapons/cross_bow.h"

#include <algorithm>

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
    Utility::SetActive(m_effectAimming, false);  // it may have been laid down while drawn
    Utility::SetActive(m_effectShoot, false);
    Launcher::Preparing(seconds);
}

void CrossBow::Idle() {
    Utility::SetActive(m_effectAimming, false);
    Launcher::Idle();
}

void CrossBow::Drawn() {
    Launcher::Drawn();
    Utility::SetActive(m_effectAimming, true);
}

Vector3 CrossBow::Shoot() {
    ZoomOut();
    Utility::SetActive(m_effectAimming, false);
    Utility::SetActive(m_effectShoot, false);  // shows from its beginning
    Utility::SetActive(m_effectShoot, true);
    m_state = State::SHOOT;
    const Ref<Object> lens = Lens();
    if (const Ref<Projectile> shot = lens && !isTest ? NewShot(lens->Position() - Vector3(0, 2, 0)) : nullptr) {
        if (const Ref<Arm> hand = Hand()) shot->SetShootTrans(hand->m_dummyAxeTrans);
        Launch(shot, Aim());
    }
    PostFire();
    return Aim();
}

// -- the bolt

// What sticks in somebody stays there, but a long fight must not bury him: then the oldest falls off.
static void DropOldest(const NetworkPlayer& victim) {
    constexpr size_t MOST = 12;
    const std::vector<Ref<Arrow>> stuck = victim.Host()->AllBelow<Arrow>();
    if (stuck.size() > MOST)
        (*std::ranges::min_element(stuck, {}, [](const Ref<Arrow>& one) { return one->Number(); }))->Clear();
}

void Arrow::OnFire(Vector3 direction) {
    FlyOff(direction, ARROW_FORCE);
    Restart("remove", After(5, [this] { Host()->Destroy(); }));
}

void Arrow::TriggerEnterImpl(Collider& met, CollisionType kind) {
    Stop("remove");
    const Vector3 size = Host()->LocalScale();
    const bool isPhoton = m_weaponType == eWeaponType::PHOTONCANNON;  // its ball flies as a bolt, and bursts
    StickTo(met);
    if (kind == CollisionType::Player)  // who doesn't see himself: it would hang before his lens
        for (const Ref<Renderer>& one : Host()->AllBelow<Renderer>()) one->SetEnabled(false);
    if (IsLandOrOther(met, kind)) return Host()->DestroyAfter(isPhoton ? 0 : 3);
    Damage hit = CreateDamage(met, eDebuff::NONE, eRestriction::NONE);
    hit.direction = index;
    CalculateDamage(met, kind, hit);
    if (const Ref<GameManager> battle = GameManager::Instance_noneCreate(); battle && isPhoton)
        battle->EffectHitPhoton(hit.effectPos, size);
    OnDamage(kind, met, hit);
    if (isPhoton)
        Host()->Destroy();
    else if (hit.Victim)
        DropOldest(*hit.Victim);
}
