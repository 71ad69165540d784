// Applies hits to equipment durability and health.
#include <algorithm>

#include "game/rules/hit_damage.h"
#include "game/rules/positions.h"
#include "game/rules/weapon_cycle.h"
#include "practice/battle/battle.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/missions.h"

namespace Practice {
using CommonDefine::eDamageParts;

static constexpr float ESCAPE_HEALTH_SHARE = 0.2f;  // with less of maxHP, the vehicle is wrecked and its rider flees

void Battle::BroadcastState(const Fighter& fighter) {
    const bool isTooEarly = fighter.state == EBattlePlayerState::Escape && fighter.isPlacingVehicle;  // see OnDriving
    Broadcast(
        CPData_NotifyBattlePlayerStateInfo{
            .BattlePlayerStateInfo = {.PlayerPID = fighter.PID, .State = fighter.state, .HP = fighter.hp}},
        isTooEarly ? &fighter : nullptr);
}

void Battle::BroadcastEquip(Fighter& fighter, const CBattleEquipInfo& item) {
    Broadcast(CPData_NotifyBattleEquipInfo{.PID = fighter.PID, .Equips = {item}});
}

// Handles a hit that an attacker reports.
void Battle::Hit(Fighter& attacker, const CPData_NotifyHitInfo& hit) {
    constexpr double INTRO_TOLERANCE_SECONDS = 2;  // clients may end the intro before the server
    if (!IsFighting() || After(m_now, INTRO_TOLERANCE_SECONDS) < m_begin) return;
    if (hit.HitTarget == EHitTarget::SupplyBox) return OnBoxHit(attacker, hit.HitEquipID);
    if (hit.HitTarget == EHitTarget::Player && !hit.PartsID && m_bombs.contains(hit.HitEquipID))
        return OnBombHit(hit.HitEquipID);
    const int32_t weaponID = hit.WeaponID ? hit.WeaponID : attacker.bombGunID;
    if (weaponID == attacker.bombGunID) attacker.bombGunID = 0;
    const bool isSpark = !weaponID && m_now < attacker.sparks.end;
    CBattleEquipInfo* weapon = attacker.FindEquip(isSpark ? attacker.sparks.weaponID : weaponID);
    // Ignores hits with broken weapons, and with weapons that the attacker doesn't have.
    if (!weapon || weapon->Type != EEquipType::Weapon || attacker.unusableUntil[weapon->ID] > m_now) return;
    // Ignores hits with thrown weapons that the attacker hasn't thrown.
    constexpr double MAX_THROW_SECONDS = 40;  // the flight, and an outage before the hit is reported
    const bool isThrown = weapon->Slot == EEquipSlot::ThrowWeapon && !isSpark;
    if (isThrown && After(attacker.lastThrowTime, MAX_THROW_SECONDS) < m_now) return;
    Fighter* victim = Find(hit.VictimPID);
    // Sparks that have burnt out on the ground are reported with position zero.
    const bool hasBurntOut = hit.HitTarget == EHitTarget::Ground && Utility::ToVector3(hit.HitPos) == Vector3(0);
    const bool isBlocked = victim && victim->isShieldUp;
    if (!isSpark && !hasBurntOut && !isBlocked) SplitFirework(attacker, *weapon, hit.HitPos);
    if (hit.HitTarget != EHitTarget::Player || !victim) return;
    attacker.hints.hasHit = true;
    if (attacker.account && CommonDefine::SwingsWhileHeld(weapon->ID)) ShowSwing(attacker, weapon->ID);
    const float charge = weapon->ID == int32_t(CommonDefine::eWeaponType::PHOTONCANNON) ? attacker.shot.charge : 1;
    const int32_t attack = isSpark ? CommonDefine::BoostedDamage(attacker.sparks.attack, weapon)
                                   : int32_t(float(StatOf(*weapon, EEquipStat::Attack)) * charge);
    Hurt(attacker, *victim,
         {.weaponID = weapon->ID,
          .attack = attack,
          .equipID = hit.HitEquipID,
          .part = hit.PartsID,
          .position = hit.HitPos,
          .isAfterEffect = isSpark});
}

// Sends nothing at full health: clients would take the message for a hit and end the spawn protection's effect.
void Battle::Heal(Fighter& fighter, int32_t amount) {
    const int32_t newHP = std::min(fighter.maxHP, fighter.hp + amount);
    if (std::exchange(fighter.hp, newHP) != newHP) BroadcastState(fighter);
}

void Battle::Hurt(Fighter& attacker, Fighter& victim, const Impact& impact) {
    if (attacker.team == victim.team || !victim.IsAlive() || m_now < victim.protectedUntil) return;
    CBattleEquipInfo* hitItem = victim.FindEquip(impact.equipID);
    // Hits on a weapon would do no damage. Endless ones could stun their victim for the whole match.
    if (!hitItem || hitItem->Type == EEquipType::Weapon) hitItem = victim.EquipIn(EEquipSlot::Vehicle);
    if (!hitItem) return;
    const CBattleEquipInfo* weapon = attacker.FindEquip(impact.weaponID);
    const bool plantsBomb =
        weapon && CommonDefine::GetWeaponEffectValue(weapon->ID, weapon->Level, EEffectType::EquipBomb);
    if (impact.attack <= 0 && plantsBomb && hitItem->Type != EEquipType::Shield)
        return ApplyEffects(attacker, victim, *weapon, impact);
    // Each hit shakes the victim's view and makes its vehicle swerve. Endless hits without damage, by a consumable or
    // on a lowered shield, would make it impossible to aim.
    if (impact.attack <= 0 || (hitItem->Type == EEquipType::Shield && !victim.isShieldUp)) return;

    const float damageFactor = std::max(0.0f, 1 - victim.BoostOf(EEquipStat::Defence, m_now));
    const bool isDirect = weapon && !impact.isAfterEffect && hitItem->Type != EEquipType::Shield;
    const CommonDefine::HitDamage damage =
        CommonDefine::CalculateHit(impact.attack, damageFactor, *hitItem, [&](int32_t value) {
            if (!isDirect) return value;
            return CommonDefine::StackedDamage(weapon->ID, weapon->Level, attacker.hitCounts[weapon->ID].hits, value);
        });
    if (damage.durability > 0) {
        int32_t& durability = StatOf(*hitItem, EEquipStat::Durability);
        durability = std::max(0, durability - damage.durability);
        hitItem->LastAttackerPID = attacker.PID;
        BroadcastEquip(victim, *hitItem);
        if (hitItem->Type == EEquipType::Shield && durability == 0) SetShieldUp(victim, false);
    }
    if (attacker.account) {
        AdvanceMissions(*attacker.account, EMissionType::UseWeapon, 1, impact.weaponID);
        AdvanceMissions(*attacker.account, EMissionType::UseWeaponGrade, 1, impact.weaponID);
    }
    TakeHP(attacker, victim, damage.health,
           {.AttackerPID = attacker.PID,
            .VictimPID = victim.PID,
            .DamagePos = impact.position,
            .WeaponID = impact.weaponID,
            .HitEquipID = hitItem->ID,
            .PartsID = impact.part});
    if (isDirect) ApplyEffects(attacker, victim, *weapon, impact);
    UseConsumableAfterHit(victim);
}

// Clients depend on the order of the messages. For a wreck: first the state, then the damage, which drops the coins.
// For a death: first the damage, then the state.
void Battle::TakeHP(Fighter& attacker, Fighter& victim, int32_t amount, CPData_NotifyDamageInfo damage) {
    amount = std::min(amount, victim.hp);
    victim.hp -= amount;
    if (attacker.account) AdvanceMissions(*attacker.account, EMissionType::CumulativeDamage, amount);
    if (victim.hp <= 0) {
        for (const int64_t pid : victim.attackerPIDs)
            if (pid != attacker.PID) damage.AssistPIDs.push_back(pid);
        damage.VictimState = EBattlePlayerState::Dead;
        Broadcast(damage);
        victim.latestDeath = {damage, m_now};
        Kill(attacker, victim, damage.PartsID == int32_t(eDamageParts::CHAR_HEAD));
        return BroadcastState(victim);
    }
    if (!std::ranges::count(victim.attackerPIDs, attacker.PID)) victim.attackerPIDs.push_back(attacker.PID);
    const bool isWrecked =
        victim.state == EBattlePlayerState::Battle && float(victim.hp) < float(victim.maxHP) * ESCAPE_HEALTH_SHARE;
    BroadcastState(victim);  // the new health, before the change to Escape
    if (isWrecked) {
        victim.state = EBattlePlayerState::Escape;
        victim.escapeTime = m_now;
        victim.isShieldUp = false;
        victim.status.Wash();
        BroadcastState(victim);
        ExplodeBombsWithVehicle(victim);
    }
    damage.VictimState = isWrecked ? EBattlePlayerState::Escape : EBattlePlayerState::Battle;
    Broadcast(damage);
}

}  // namespace Practice
