#include "game/battle/weapons/melee/melee.h"

#include <algorithm>

#include "game/battle/player/network_player.h"
#include "game/battle/weapons/thrown/weaken.h"
#include "game/foundation/sound_switch.h"

COMPONENT(Melee, Projectile)

using namespace CommonDefine;

void Melee::OnFire(Vector3 direction) {
    length = 75;            // overrides the template
    m_isCollision = false;  // ShotgunGauntlet fires the same object several times
    direction = Normalized(direction);
    if (direction != Vector3(0)) Host()->SetForward(direction);
    Restart("remove", After(1, [this] { Host()->Destroy(); }));
    if (const Ref<Collider> target = ChooseTarget(direction)) {
        m_isCollision = true;
        TriggerEnterImpl(*target, FindType(*target));
    }
}

// The lowest rank is hit, at any distance: shields first, then head, rider, vehicle, and the ground last.
static int Rank(const Collider& collider) {
    const int layer = collider.Host()->Layer();
    if (layer == Layers::Find("ShieldEnemy")) return 0;
    if (layer == Layers::Find("EnemyPlayerHead")) return 1;
    if (layer == Layers::Find("EnemyPlayer")) return 2;
    if (layer == Layers::Find("Background")) return 5;
    return collider.Host()->name == "car dst" ? 4 : 3;
}

// Also hits a bomb that sticks to a player. The bomb only covers targets that rank below it.
Ref<Collider> Melee::ChooseTarget(Vector3 direction) {
    if (!m_ownPlayer) return {};
    std::vector<Ref<Collider>> targets;
    for (const ::Hit& hit :
         Physics::CastAll(Probe::Sphere(_position(), radius), direction, length, MakeLayerMask(m_ownPlayer->Team)))
        targets.push_back(hit.collider);
    std::ranges::stable_sort(targets, {}, [](const Ref<Collider>& collider) { return Rank(*collider); });
    Ref<Collider> target;
    for (const Ref<Collider>& collider : targets) {
        if (FindType(*collider) != CollisionType::Trigger) {
            if (!target) target = collider;
        } else if (const Ref<Weaken> bomb = collider->Host()->Above<Weaken>()) {
            bomb->Hit(*this);
            break;
        }
    }
    return target;
}

void Melee::TriggerEnterImpl(Collider& other, CollisionType kind) {
    NotifyHit(kind);  // also for hits on the ground
    if (m_rdbody) m_rdbody->Freeze();
    if (m_trigger) m_trigger->SetEnabled(false);
    if (IsLandOrOther(other, kind, WITHOUT_EFFECT)) return;
    Damage hit = CreateDamage(other, eDebuff::NONE, eRestriction::NONE);
    CalculateDamage(other, kind, hit);
    OnDamage(kind, other, hit);
    PlayIfSoundOn(m_audioSource, m_axeHit);
}
