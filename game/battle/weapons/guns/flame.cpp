// The box of the stream: who is inside, and who burns.
#include <algorithm>

#include "game/battle/player/network_player.h"
#include "game/battle/weapons/guns/flame_thrower.h"
#include "game/battle/weapons/splash.h"
#include "game/battle/weapons/thrown/weaken.h"
#include "game/managers/state/account_manager.h"
#include "game/rules/geometry.h"

COMPONENT(Flame, Projectile)

using namespace CommonDefine;

static constexpr float COVERED_ANGLE = 25;  // degrees: as seen from the middle of the arena

static bool IsThere(const Ref<Object>& part) { return part && part->IsActive(); }

bool Flame::PlayerData::IsActive() const { return std::ranges::any_of(ObjectList, IsThere); }

// -- its size

void Flame::Play(int baseDamage, int weaponLevel, int serverWeaponID) {
    Fire({0, 0, 1}, eWeaponType::FLAME_THROWER, weaponLevel, serverWeaponID, baseDamage, m_combatType);
    if (m_boxCollider) m_boxCollider->SetEnabled(true);
    Component::Stop("size");
    Start("size", Kindle());
}

void Flame::Stop() {
    if (!m_boxCollider || !m_boxCollider->IsEnabled()) return;
    Component::Stop("size");
    Start("size", Quench());
}

void Flame::Fill(float from, float to) const {
    if (!m_boxCollider) return;
    m_boxCollider->center = {0, 0, (from + to) / 2};
    m_boxCollider->size = {3, 3, to - from};
}

Routine Flame::Kindle() {
    for (float part = 0; part < 1; part += WorldClock().delta * 5) {
        Fill(0, REACH * part);
        co_await NextFrame();
    }
    Fill(0, REACH);
}

Routine Flame::Quench() {
    for (float part = 0; part < 1; part += WorldClock().delta * 5) {
        Fill(REACH * part, REACH);
        co_await NextFrame();
    }
    if (m_boxCollider) m_boxCollider->SetEnabled(false);
    Forget();
}

// What is hidden hears of no exit.
void Flame::OnDisable() {
    if (m_boxCollider) m_boxCollider->SetEnabled(false);
    Forget();
}

void Flame::Forget() {
    for (auto& [id, one] : m_dataList) one.ObjectList.clear();
    m_marks.clear();
}

// -- who is inside

static bool IsMark(const Object& part) { return part.name.find("Weaken") != std::string::npos || part.Get<Weaken>(); }

void Flame::OnTriggerEnter(Collider& met) {
    const Ref<Object> part = met.Host();
    if (IsMark(*part)) return m_marks.push_back(part);
    const Ref<NetworkPlayer> victim = GetPlayer(part);
    if (victim && victim->Team == CommonDefine::Team::ENEMY) {
        const auto [found, isNew] = m_dataList.try_emplace(victim->ID, PlayerData{.Player = victim});
        found->second.ObjectList.push_back(part);
        if (isNew) Burn(victim);
    } else if (FindType(met) == CollisionType::SupplyBox) {
        OnDamage(CollisionType::SupplyBox, met, CreateDamage(met, eDebuff::NONE, eRestriction::NONE));
    }
}

void Flame::OnTriggerExit(Collider& met) {
    const Ref<Object> part = met.Host();
    if (IsMark(*part)) return void(std::erase(m_marks, part));
    const Ref<NetworkPlayer> victim = GetPlayer(part);
    if (victim && victim->Team == CommonDefine::Team::ENEMY) {
        if (const auto found = m_dataList.find(victim->ID); found != m_dataList.end())
            std::erase(found->second.ObjectList, part);
    } else if (FindType(met) == CollisionType::SupplyBox) {
        OnDamage(CollisionType::SupplyBox, met, CreateDamage(met, eDebuff::NONE, eRestriction::NONE));
    }
}

// -- who burns

void Flame::OnFrame() {
    const Ref<FlameThrower> thrower = Host()->Above<FlameThrower>();
    const float delay = thrower ? thrower->GetDamageDelay() : 0;
    for (auto& [id, one] : m_dataList) {
        one.Time += WorldClock().delta;
        if (one.Time <= delay || !one.IsActive() || !one.Player || IsCovered(one)) continue;
        if (one.Player->IsDeath) {
            one.ObjectList.clear();
            continue;
        }
        one.Time = 0;
        Burn(one.Player);
    }
}

bool Flame::IsCovered(const PlayerData& one) const {
    const Vector3 from = _position(), at = one.Player->_position();
    const float angle = Utility::Angle(from, at);
    return std::ranges::any_of(m_dataList, [&](const auto& entry) {
        const PlayerData& other = entry.second;
        if (&other == &one || !other.Player || !other.IsActive()) return false;
        const Vector3 there = other.Player->_position();
        return distance(from, there) < distance(from, at) &&
               std::abs(angle - Utility::Angle(from, there)) < COVERED_ANGLE;
    });
}

void Flame::Burn(const Ref<NetworkPlayer>& victim) {
    CommonDefine::Damage hit = CreateDamage(victim);
    hit.id = AccountManager::Instance().PID();
    hit.isPlayer = false;
    hit.isInvincibility = victim->IsInvincibility();
    if (std::ranges::any_of(m_marks, IsThere)) hit.damage = int(float(m_baseDamage) * WEAKEN_ADD_DAMAGE);
    hit.debuff = eDebuff::FIRE;
    hit.effectPos = EffectPlace(victim);
    Splash::Deliver(hit);
}

Vector3 Flame::EffectPlace(const Ref<NetworkPlayer>& victim) const {
    if (victim->IsRunning) {
        const Probe front = Probe::Box(_position(), {3, 6, 0.1f});
        const LayerMask enemies = Layers::Mask({"EnemyPlayerHead", "EnemyPlayer", "Enemies", "ShieldEnemy", "Shield"});
        for (const Hit& one : Physics::CastAll(front, Host()->Forward(), REACH, enemies))
            if (one.collider && GetPlayer(one.collider->Host()) == victim) return one.point;
    }
    return victim->_position();
}
