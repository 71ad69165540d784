#include "game/battle/weapons/melee/melee.h"

#include <algorithm>

#include "game/battle/player/network_player.h"
#include "game/battle/weapons/thrown/weaken.h"
#include "game/foundation/sound_switch.h"

COMPONENT(Melee, Projectile)

using namespace CommonDefine;

void Melee::OnFire(Vector3 direction) {
    length = 75;            // whatever its template says
    m_isCollision = false;  // one blow after the other
    direction = Normalized(direction);
    if (direction != Vector3(0)) Host()->SetForward(direction);
    Restart("remove", After(1, [this] { Host()->Destroy(); }));
    if (const Ref<Collider> target = ChooseTarget(direction)) {
        m_isCollision = true;
        TriggerEnterImpl(*target, FindType(*target));
    }
}

// A shield first, then head, rider, vehicle; the ground last. Whatever its distance.
static int Rank(const Collider& one) {
    const int layer = one.Host()->Layer();
    if (layer == Layers::Find("ShieldEnemy")) return 0;
    if (layer == Layers::Find("EnemyPlayerHead")) return 1;
    if (layer == Layers::Find("EnemyPlayer")) return 2;
    if (layer == Layers::Find("Background")) return 5;
    return one.Host()->name == "car dst" ? 4 : 3;
}

Ref<Collider> Melee::ChooseTarget(Vector3 direction) {
    if (!m_ownPlayer) return {};
    std::vector<Ref<Collider>> met;
    for (const ::Hit& hit :
         Physics::CastAll(Probe::Sphere(_position(), radius), direction, length, MakeLayerMask(m_ownPlayer->Team)))
        met.push_back(hit.collider);
    std::ranges::stable_sort(met, {}, [](const Ref<Collider>& one) { return Rank(*one); });
    for (const Ref<Collider>& one : met) {
        if (FindType(*one) != CollisionType::Trigger) return one;
        const Ref<Weaken> mark = one->Host()->Above<Weaken>();
        if (!mark) continue;
        mark->Hit(*this);
        break;
    }
    return {};
}

void Melee::TriggerEnterImpl(Collider& met, CollisionType kind) {
    TellHit(kind);  // also when it is the ground
    if (m_rdbody) m_rdbody->Freeze();
    if (m_trigger) m_trigger->SetEnabled(false);
    if (IsLandOrOther(met, kind, WITHOUT_EFFECT)) return;
    Damage hit = CreateDamage(met, eDebuff::NONE, eRestriction::NONE);
    CalculateDamage(met, kind, hit);
    OnDamage(kind, met, hit);
    PlayIfSoundOn(m_audioSource, m_axeHit);
}
