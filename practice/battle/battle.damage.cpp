// Hits, and what they do to equipment, health and lives.
#include <algorithm>

#include "game/rules/positions.h"
#include "practice/battle/battle.h"
#include "practice/lobby/rules.h"

namespace Practice {
using CommonDefine::eDamageParts;

static constexpr float ESCAPE_SHARE = 0.2f;  // of the health: below it the vehicle is a wreck, and its rider runs

void Battle::ShowState(const Fighter& fighter) {
    Tell(CPData_NotifyBattlePlayerStateInfo{
        .BattlePlayerStateInfo = {.PlayerPID = fighter.PID, .State = fighter.state, .HP = fighter.hp}});
}

void Battle::ShowEquip(Fighter& fighter, const CBattleEquipInfo& item) {
    Tell(CPData_NotifyBattleEquipInfo{.PID = fighter.PID, .Equips = {item}});
}

// A report of the attacker's own client.
void Battle::Hit(Fighter& attacker, const CPData_NotifyHitInfo& hit) {
    if (!IsFighting()) return;
    if (hit.HitTarget == EHitTarget::SupplyBox) return HitBox(attacker, hit.HitEquipID);
    const bool isBlast = m_now < attacker.blast.end && hit.WeaponID == attacker.blast.reportedID;
    // The gun of the time bomb is not named: it is the one in the hand.
    const bool isBombGun =
        !hit.WeaponID && CommonDefine::GetWeaponEffectValue(attacker.weaponID, 1, EEffectType::EquipBomb);
    CBattleEquipInfo* weapon = attacker.FindEquip(isBlast     ? attacker.blast.weaponID
                                                  : isBombGun ? attacker.weaponID
                                                              : hit.WeaponID);
    if (!weapon || weapon->Type != EEquipType::Weapon) return;  // of somebody else, whose client reports it
    // Sparks that go out on the ground are told without a place.
    const bool isSpark = hit.HitTarget == EHitTarget::Ground && Utility::ToVector3(hit.HitPos) == Vector3(0);
    if (!isBlast && !isSpark) Split(attacker, *weapon, hit.HitPos);
    Fighter* victim = Find(hit.VictimPID);
    if (hit.HitTarget == EHitTarget::Player && victim)
        Hurt(attacker, *victim, *weapon, hit.HitEquipID, hit.PartsID, hit.HitPos, isBlast);
}

// Whoever is whole already hears nothing of it: it would end the look of his protection.
void Battle::Heal(Fighter& fighter, int32_t amount) {
    const int32_t whole = std::min(fighter.maxHP, fighter.hp + amount);
    if (std::exchange(fighter.hp, whole) != whole) ShowState(fighter);
}

void Battle::Hurt(Fighter& attacker, Fighter& victim, CBattleEquipInfo& weapon, int32_t equipID, int32_t part,
                  const CPosition& at, bool isBlast) {
    if (attacker.team == victim.team || !victim.IsAlive() || m_now < victim.protectedUntil) return;
    CBattleEquipInfo* struck = victim.FindEquip(equipID);
    if (!struck) struck = victim.EquipIn(EEquipSlot::Vehicle);
    if (!struck) return;

    int32_t attack = isBlast ? attacker.blast.attack : StatOf(weapon, EEquipStat::Attack);
    attack = int32_t(float(attack) * (1 + attacker.BoostOf(EEffectType::AttackUp, m_now)) *
                     std::max(0.0f, 1 - victim.BoostOf(EEffectType::DefenceUp, m_now)));
    const int32_t durability = StatOf(*struck, EEquipStat::Durability);
    int32_t damage =
        CommonDefine::CalculateDamage1(attack, struck->Type, durability, StatOf(*struck, EEquipStat::Defence));
    if (struck->Type != EEquipType::Shield) damage = StackedAttack(attacker, weapon, damage);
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
        CountMission(*attacker.account, EMissionType::UseWeapon, 1, weapon.ID);
        CountMission(*attacker.account, EMissionType::UseWeaponGrade, 1, weapon.ID);
    }
    TakeHP(attacker, victim, lost,
           {.AttackerPID = attacker.PID,
            .VictimPID = victim.PID,
            .DamagePos = at,
            .WeaponID = weapon.ID,
            .HitEquipID = struck->ID,
            .PartsID = part});
    if (!isBlast && victim.IsAlive() && struck->Type != EEquipType::Shield)
        Afflict(attacker, victim, weapon, struck->ID);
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
        Tell(damage);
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
    Tell(damage);
}

}  // namespace Practice
