// The damage of the flame thrower: burns the enemies inside the flame's collider.
#include <algorithm>

#include "game/battle/player/network_player.h"
#include "game/battle/weapons/guns/flame_thrower.h"
#include "game/battle/weapons/splash.h"
#include "game/battle/weapons/thrown/weaken.h"
#include "game/managers/state/account_manager.h"
#include "game/rules/geometry.h"

COMPONENT(Flame, Projectile)

using namespace CommonDefine;

// A nearer enemy protects another one from further burns if their angles differ by less than this.
static constexpr float COVERED_ANGLE = 25;  // degrees between flame thrower and enemy, seen from the arena's centre

static bool ExistsAndIsActive(const Ref<Object>& object) { return object && object->IsActive(); }

// A target counts as inside while at least one of its parts exists and is active. Parts that were
// destroyed or hidden in the flame thus stop counting without an exit event, and an empty list
// means outside.
bool Flame::PlayerData::IsActive() const { return std::ranges::any_of(ObjectList, ExistsAndIsActive); }

// -- growing and shrinking

void Flame::Play(int baseDamage, int weaponLevel, int serverWeaponID) {
    Fire({0, 0, 1}, eWeaponType::FLAME_THROWER, weaponLevel, serverWeaponID, baseDamage, m_combatType);
    if (m_boxCollider) m_boxCollider->SetEnabled(true);
    // Ends a Quench that may still be running, since both routines resize the same box. The
    // qualifier is needed because Flame has a Stop of its own.
    Component::Stop("size");
    Start("size", Kindle());
}

void Flame::Stop() {
    // A disabled collider means that the flame is already out, through Quench or OnDisable.
    if (!m_boxCollider || !m_boxCollider->IsEnabled()) return;
    Component::Stop("size");
    Start("size", Quench());
}

// Makes the box span from `from` to `to` along the flame's forward axis. From 10 to 30, for
// example, gives a centre of 20 and a length of 20.
void Flame::ResizeBox(float from, float to) const {
    if (!m_boxCollider) return;
    m_boxCollider->center = {0, 0, (from + to) / 2};
    m_boxCollider->size = {3, 3, to - from};
}

// The near end stays at the flame thrower while the far end moves out to REACH within 0.2 seconds.
// The last call is needed because the loop ends before it has drawn the full length.
Routine Flame::Kindle() {
    for (float progress = 0; progress < 1; progress += WorldClock().delta * 5) {
        ResizeBox(0, REACH * progress);
        co_await NextFrame();
    }
    ResizeBox(0, REACH);
}

// The reverse of Kindle moves the near end outward, so the flame leaves the thrower first and its
// tip burns longest. The collider stays enabled until the end, so enemies can still be burned
// meanwhile.
Routine Flame::Quench() {
    for (float progress = 0; progress < 1; progress += WorldClock().delta * 5) {
        ResizeBox(REACH * progress, REACH);
        co_await NextFrame();
    }
    if (m_boxCollider) m_boxCollider->SetEnabled(false);
    ClearTargets();
}

// Clears the targets, because a hidden object receives no exit events.
void Flame::OnDisable() {
    // Otherwise the object could be shown again with a live collider before the next Play.
    if (m_boxCollider) m_boxCollider->SetEnabled(false);
    ClearTargets();
}

// Only the part lists are emptied. The entries and their Time remain, so a flame that is quickly
// lit again doesn't count a known enemy as new and burn it at once.
void Flame::ClearTargets() {
    for (auto& [id, target] : m_dataList) target.ObjectList.clear();
    m_bombs.clear();
}

// -- players inside the flame

static bool IsStuckBomb(const Object& part) {
    return part.name.find("Weaken") != std::string::npos || part.Get<Weaken>();
}

void Flame::OnTriggerEnter(Collider& other) {
    const Ref<Object> part = other.Host();
    if (IsStuckBomb(*part)) return m_bombs.push_back(part);
    const Ref<NetworkPlayer> victim = GetPlayer(part);
    if (victim && victim->Team == CommonDefine::Team::ENEMY) {
        // A player can have several parts in the flame but has one entry, keyed by ID. Only the
        // first contact burns at once; later parts and later visits wait for OnFrame.
        const auto [found, isNew] = m_dataList.try_emplace(victim->ID, PlayerData{.Player = victim});
        found->second.ObjectList.push_back(part);
        if (isNew) Burn(victim);
    } else if (FindType(other) == CollisionType::SupplyBox) {
        OnDamage(CollisionType::SupplyBox, other, CreateDamage(other, eDebuff::NONE, eRestriction::NONE));
    }
}

void Flame::OnTriggerExit(Collider& other) {
    const Ref<Object> part = other.Host();
    if (IsStuckBomb(*part)) return void(std::erase(m_bombs, part));
    const Ref<NetworkPlayer> victim = GetPlayer(part);
    if (victim && victim->Team == CommonDefine::Team::ENEMY) {
        if (const auto found = m_dataList.find(victim->ID); found != m_dataList.end())
            std::erase(found->second.ObjectList, part);
    } else if (FindType(other) == CollisionType::SupplyBox) {
        OnDamage(CollisionType::SupplyBox, other, CreateDamage(other, eDebuff::NONE, eRestriction::NONE));
    }
}

// -- damage

void Flame::OnFrame() {
    const Ref<FlameThrower> thrower = Host()->Above<FlameThrower>();
    const float delay = thrower ? thrower->GetDamageDelay() : 0;
    for (auto& [id, target] : m_dataList) {
        // Time also runs while the target is outside or covered. An enemy who has waited longer
        // than the delay is therefore burned in the first frame in which it is reachable.
        target.Time += WorldClock().delta;
        if (target.Time <= delay || !target.IsActive() || !target.Player || IsCovered(target)) continue;
        if (target.Player->IsDeath) {
            // With an empty list the dead player is no longer active here, so it stops covering
            // the enemies behind it.
            target.ObjectList.clear();
            continue;
        }
        target.Time = 0;
        Burn(target.Player);
    }
}

bool Flame::IsCovered(const PlayerData& target) const {
    const Vector3 from = _position(), at = target.Player->_position();
    const float angle = Utility::Angle(from, at);
    // With the target at 60 degrees and a nearer enemy at 40, the difference of 20 is below 25 and
    // the target is covered. At equal distances neither covers the other.
    return std::ranges::any_of(m_dataList, [&](const auto& entry) {
        const PlayerData& otherTarget = entry.second;
        if (&otherTarget == &target || !otherTarget.Player || !otherTarget.IsActive()) return false;
        const Vector3 otherPosition = otherTarget.Player->_position();
        return distance(from, otherPosition) < distance(from, at) &&
               std::abs(angle - Utility::Angle(from, otherPosition)) < COVERED_ANGLE;
    });
}

void Flame::Burn(const Ref<NetworkPlayer>& victim) {
    CommonDefine::Damage hit = CreateDamage(victim);
    hit.id = AccountManager::Instance().PID();
    hit.isPlayer = false;
    hit.isInvincibility = victim->IsInvincibility();
    // One active bomb in the flame is enough, whichever victim is being burned. The result
    // replaces the damage set by CreateDamage, and the conversion drops the fraction.
    if (std::ranges::any_of(m_bombs, ExistsAndIsActive)) hit.damage = int(float(m_baseDamage) * WEAKEN_ADD_DAMAGE);
    hit.debuff = eDebuff::FIRE;
    hit.effectPos = EffectPosition(victim);
    Splash::ApplyBlastHit(hit);
}

// For a running victim, sweeps a thin box along the flame and uses the point where it meets that
// victim. If the sweep misses, or the victim isn't running, the player's own position is used.
Vector3 Flame::EffectPosition(const Ref<NetworkPlayer>& victim) const {
    if (victim->IsRunning) {
        const Probe searchBox = Probe::Box(_position(), {3, 6, 0.1f});
        const LayerMask enemyLayers =
            Layers::Mask({"EnemyPlayerHead", "EnemyPlayer", "Enemies", "ShieldEnemy", "Shield"});
        for (const Hit& hit : Physics::CastAll(searchBox, Host()->Forward(), REACH, enemyLayers))
            if (hit.collider && GetPlayer(hit.collider->Host()) == victim) return hit.point;
    }
    return victim->_position();
}
