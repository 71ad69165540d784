// Hits, and what they do to equipment, health and lives.
#include <algorithm>

#include "game/rules/positions.h"
#include "practice/battle/battle.h"
#include "practice/lobby/missions.h"

namespace Practice {
using CommonDefine::eDamageParts;

static constexpr float ESCAPE_SHARE = 0.2f;  // of the health: below it the vehicle is a wreck, and its rider runs

void Battle::ShowState(const Fighter& fighter) {
    Broadcast(CPData_NotifyBattlePlayerStateInfo{
        .BattlePlayerStateInfo = {.PlayerPID = fighter.PID, .State = fighter.state, .HP = fighter.hp}});
}

void Battle::ShowEquip(Fighter& fighter, const CBattleEquipInfo& item) {
    Broadcast(CPData_NotifyBattleEquipInfo{.PID = fighter.PID, .Equips = {item}});
}

// A report of the attacker's own client.
void Battle::Hit(Fighter& attacker, const CPData_NotifyHitInfo& hit) {
    if (!IsFighting()) return;
    if (hit.HitTarget == EHitTarget::SupplyBox) return HitBox(attacker, hit.HitEquipID);
    if (hit.HitTarget == EHitTarget::Player && !hit.PartsID && m_bombs.contains(hit.HitEquipID))
        return StrikeBomb(hit.HitEquipID);
    const bool isSpark = !hit.WeaponID && m_now < attacker.sparks.end;
    CBattleEquipInfo* weapon = attacker.FindEquip(isSpark ? attacker.sparks.weaponID : hit.WeaponID);
    // One of somebody else, whose client reports it, or one that has broken meanwhile.
    if (!weapon || weapon->Type != EEquipType::Weapon || attacker.spent[weapon->ID] > m_now) return;
    Fighter* victim = Find(hit.VictimPID);
    // Sparks that go out on the ground are told without a place.
    const bool isOut = hit.HitTarget == EHitTarget::Ground && Utility::ToVector3(hit.HitPos) == Vector3(0);
    const bool isStopped = victim && victim->isShieldUp;
    if (!isSpark && !isOut && !isStopped) Split(attacker, *weapon, hit.HitPos);
    if (hit.HitTarget != EHitTarget::Player || !victim) return;
    const int32_t attack = isSpark ? CommonDefine::BoostedPart(attacker.sparks.attack, weapon)
                                   : int32_t(float(StatOf(*weapon, EEquipStat::Attack)) * attacker.pull.charge);
    Hurt(attacker, *victim,
         {.weaponID = weapon->ID,
          .attack = attack,
          .equipID = hit.HitEquipID,
          .part = hit.PartsID,
          .at = hit.HitPos,
          .isAfter = isSpark});
}

// Whoever is whole already hears nothing of it: it would end the look of his protection.
void Battle::Heal(Fighter& fighter, int32_t amount) {
    const int32_t whole = std::min(fighter.maxHP, fighter.hp + amount);
    if (std::exchange(fighter.hp, whole) != whole) ShowState(fighter);
}

void Battle::Hurt(Fighter& attacker, Fighter& victim, const Blow& blow) {
    if (attacker.team == victim.team || !victim.IsAlive() || m_now < victim.protectedUntil) return;
    CBattleEquipInfo* struck = victim.FindEquip(blow.equipID);
    if (!struck) struck = victim.EquipIn(EEquipSlot::Vehicle);
    if (!struck) return;

    const float protection = std::max(0.0f, 1 - victim.BoostOf(EEquipStat::Defence, m_now));
    const int32_t durability = StatOf(*struck, EEquipStat::Durability);
    int32_t damage = CommonDefine::CalculateDamage1(int32_t(float(blow.attack) * protection), struck->Type, durability,
                                                    StatOf(*struck, EEquipStat::Defence));
    const CBattleEquipInfo* weapon = attacker.FindEquip(blow.weaponID);
    if (weapon && !blow.isAfter && struck->Type != EEquipType::Shield)
        damage = CommonDefine::StackedDamage(weapon->ID, weapon->Level, attacker.stacks[weapon->ID].hits, damage);
    int32_t worn, lost;
    CommonDefine::CalculateDamage2(damage, struck->Type, durability, StatOf(*struck, EEquipStat::Absorption), worn,
                                   lost);
    if (worn > 0) {
        StatOf(*struck, EEquipStat::Durability) = std::max(0, durability - worn);
        struck->LastAttackerPID = attacker.PID;
        ShowEquip(victim, *struck);
        if (struck->Type == EEquipType::Shield && worn >= durability) RaiseShield(victim, false);
    }
    if (attacker.account) {
        CountMission(*attacker.account, EMissionType::UseWeapon, 1, blow.weaponID);
        CountMission(*attacker.account, EMissionType::UseWeaponGrade, 1, blow.weaponID);
    }
    TakeHP(attacker, victim, lost,
           {.AttackerPID = attacker.PID,
            .VictimPID = victim.PID,
            .DamagePos = blow.at,
            .WeaponID = blow.weaponID,
            .HitEquipID = struck->ID,
            .PartsID = blow.part});
    if (weapon && !blow.isAfter && struck->Type != EEquipType::Shield) Afflict(attacker, victim, *weapon, blow);
}

// The order of the two messages matters to the clients: a wreck must be one before its coins fly, and a death is
// announced before it is shown.
void Battle::TakeHP(Fighter& attacker, Fighter& victim, int32_t amount, CPData_NotifyDamageInfo damage) {
    amount = std::min(amount, victim.hp);
    victim.hp -= amount;
    if (attacker.account) CountMission(*attacker.account, EMissionType::CumulativeDamage, amount);
    if (victim.hp <= 0) {
        for (const int64_t pid : victim.hurtBy)
            if (pid != attacker.PID) damage.AssistPIDs.push_back(pid);
        damage.VictimState = EBattlePlayerState::Dead;
        Broadcast(damage);
        Kill(attacker, victim, damage.PartsID == int32_t(eDamageParts::CHAR_HEAD));
        return ShowState(victim);
    }
    if (!std::ranges::count(victim.hurtBy, attacker.PID)) victim.hurtBy.push_back(attacker.PID);
    const bool isWrecked =
        victim.state == EBattlePlayerState::Battle && float(victim.hp) < float(victim.maxHP) * ESCAPE_SHARE;
    ShowState(victim);  // its health, before the look changes
    if (isWrecked) {
        victim.state = EBattlePlayerState::Escape;
        victim.isShieldUp = false;
        ShowState(victim);
    }
    damage.VictimState = isWrecked ? EBattlePlayerState::Escape : EBattlePlayerState::Battle;
    Broadcast(damage);
}

}  // namespace Practice
