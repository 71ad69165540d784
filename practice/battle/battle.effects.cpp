// What weapons do besides their damage, and what consumables do.
//
// Clients show an effect from its invocation to its release; the numbers behind it come from the weapon's level row.
#include <algorithm>

#include "practice/battle/battle.h"
#include "practice/lobby/rules.h"

namespace Practice {
using CommonDefine::GetWeaponEffectValue;
using CommonDefine::WeaponEffectValue;

static constexpr double PULL_SECONDS = 2, BURN_PAUSE_SECONDS = 0.5, BLAST_SECONDS = 6;
static constexpr float BURN_SHARE = 0.1f;  // of the weapon's attack, each bite

static CPData_NotifyEffectEvent EventOf(const Fighter& from, const Fighter& to, const CBattleEquipInfo& weapon,
                                        const WeaponEffectValue& effect) {
    return {.Action = EEffectAction::Invoke,
            .Type = effect.EffectType,
            .Value1 = effect.Value1,
            .Value2 = effect.Value2,
            .FirePID = from.PID,
            .FireWeaponID = weapon.ID,
            .FireWeaponLevel = weapon.Level,
            .HitPID = to.PID};
}

// Some weapons hit harder after so many hits; the last one uses the luck up.
int32_t Battle::StackedAttack(Fighter& attacker, const CBattleEquipInfo& weapon, int32_t attack) {
    const auto stack = GetWeaponEffectValue(weapon.ID, weapon.Level, EEffectType::IncreaseStackCount);
    const auto more = GetWeaponEffectValue(weapon.ID, weapon.Level, EEffectType::AttackUp);
    if (!stack || !more) return attack;
    int32_t& count = attacker.stacks[weapon.ID];
    if (count + 1 < stack->Value1) return attack;
    count = -1;  // the hit that follows counts as none
    CPData_NotifyEffectEvent reset = EventOf(attacker, attacker, weapon, {EEffectType::NotUsed});
    reset.Action = EEffectAction::Release;
    Later(0, [this, reset] { Tell(reset); });
    return attack + int32_t(double(attack) * more->Value1 * 0.0001);
}

void Battle::Burn(int64_t attackerPID, int64_t victimPID, int32_t weaponID, int32_t bites, double pause, int32_t damage,
                  float healed) {
    if (bites <= 0) return;
    Later(pause, [=, this] {
        Fighter &attacker = *Find(attackerPID), &victim = *Find(victimPID);
        if (!IsFighting() || !victim.IsAlive() || m_now < victim.protectedUntil) return;
        const CBattleEquipInfo* vehicle = victim.EquipIn(EEquipSlot::Vehicle);
        TakeHP(attacker, victim, damage,
               {.AttackerPID = attackerPID,
                .VictimPID = victimPID,
                .DamagePos = {0, 0, 0},
                .WeaponID = weaponID,
                .HitEquipID = vehicle ? vehicle->ID : 0,
                .PartsID = int32_t(CommonDefine::eDamageParts::CAR_BODY)});
        if (attacker.IsAlive()) Heal(attacker, int32_t(float(damage) * healed));
        Burn(attackerPID, victimPID, weaponID, bites - 1, pause, damage, healed);
    });
}

void Battle::Afflict(Fighter& attacker, Fighter& victim, const CBattleEquipInfo& weapon, int32_t equipID) {
    const CRefWeaponLVup* row = DataManager::GetRefWeaponLVup(weapon.ID, weapon.Level);
    const auto heal = GetWeaponEffectValue(row, EEffectType::HealByDotDamage);
    for (const WeaponEffectValue& effect : GetWeaponEffectValue(row)) {
        CPData_NotifyEffectEvent event = EventOf(attacker, victim, weapon, effect);
        event.HitEquipID = equipID;
        const auto invoke = [&](double seconds) {
            Tell(event);
            event.Action = EEffectAction::Release;
            if (seconds > 0) Later(seconds, [this, event] { Tell(event); });
        };
        const double seconds = effect.Duration * 0.001;
        switch (effect.EffectType) {
            case EEffectType::InPull: invoke(PULL_SECONDS); break;
            case EEffectType::MakeFlame:
                invoke(seconds);
                Burn(attacker.PID, victim.PID, weapon.ID, int32_t(seconds / BURN_PAUSE_SECONDS), BURN_PAUSE_SECONDS,
                     int32_t(float(row->Attack) * BURN_SHARE), 0);
                break;
            case EEffectType::MakeStun: invoke(seconds); break;
            case EEffectType::Knockback:
            case EEffectType::KnockbackFromHitPosition:
            case EEffectType::ScreenBlank: invoke(0); break;
            case EEffectType::DotDamage:  // its duration counts seconds
                Burn(attacker.PID, victim.PID, weapon.ID, effect.Duration * 1000 / std::max(effect.Value1, 1),
                     effect.Value1 * 0.001, row->Attack, heal ? float(heal->Value1) / 10000 : 0);
                break;
            case EEffectType::EquipBomb: {
                event.ID = ++m_lastID;
                invoke(seconds + 0.1);
                const auto burst = GetWeaponEffectValue(row, EEffectType::DamageUpToBomb);
                if (!burst) break;
                event.Action = EEffectAction::Invoke;
                event.Type = EEffectType::DamageUpToBomb;
                Later(seconds, [this, event, attack = burst->Value2] {
                    Fighter &from = *Find(event.FirePID), &to = *Find(event.HitPID);
                    from.blast = {event.FireWeaponID, attack, event.FireWeaponID, After(m_now, 1)};
                    Tell(event);  // upon which the client of a player reports whom it reached
                    CBattleEquipInfo* bomb = from.FindEquip(event.FireWeaponID);
                    if (!from.account && bomb) Hurt(from, to, *bomb, event.HitEquipID, 1, {0, 0, 0}, true);
                });
                break;
            }
            case EEffectType::IncreaseStackCount:
                ++attacker.stacks[weapon.ID];
                event.HitPID = attacker.PID;
                if (attacker.stacks[weapon.ID] > 0) invoke(0);
                break;
            case EEffectType::IncreaseAndResetStackCount: {
                invoke(0);
                const auto shock = GetWeaponEffectValue(row, EEffectType::MakeElectricShock);
                if (++victim.stacks[weapon.ID] < effect.Value1 || !shock) break;
                victim.stacks[weapon.ID] = 0;
                Tell(event);  // the cloud is gone
                event = EventOf(attacker, victim, weapon, *shock);
                invoke(shock->Duration * 0.001);
                Burn(attacker.PID, victim.PID, weapon.ID, 1, 0, shock->Value1, 0);
                break;
            }
            default: break;
        }
    }
}

// A firework opens where it struck; the sparks' hits are reported without a weapon.
void Battle::Split(Fighter& attacker, const CBattleEquipInfo& weapon, const CPosition& at) {
    const auto sparks = GetWeaponEffectValue(weapon.ID, weapon.Level, EEffectType::DivideDamage);
    if (!sparks) return;
    attacker.blast = {weapon.ID, sparks->Value2, 0, After(m_now, BLAST_SECONDS)};
    CPData_NotifyEffectEvent event = EventOf(attacker, attacker, weapon, *sparks);
    event.ID = ++m_lastID;
    event.Value2 = sparks->Value1;  // the pattern
    event.HitX = at.X, event.HitY = at.Y, event.HitZ = at.Z;
    Tell(event);
}

EErrorCode Battle::UseConsumable(Fighter& fighter, int32_t weaponID) {
    CBattleEquipInfo* item = fighter.FindEquip(weaponID);
    if (!item || item->Slot != EEquipSlot::Consumable || !IsFighting() || !fighter.IsAlive())
        return EErrorCode::EQUIP_NOT_FOUND_EQUIP;
    if (item->UsableCount <= 0) return EErrorCode::EQUIP_OVER_CONSUME_COUNT;
    UseUp(fighter, *item);
    if (fighter.account) CountMission(*fighter.account, EMissionType::UseConsumableItem, 1);
    for (const WeaponEffectValue& effect : GetWeaponEffectValue(DataManager::GetRefWeaponLVup(weaponID, item->Level))) {
        if (effect.EffectType == EEffectType{}) continue;
        const double seconds = effect.Duration * 0.001;
        fighter.boosts.push_back({effect.EffectType, effect.Value1, After(m_now, seconds)});
        CPData_NotifyEffectEvent event = EventOf(fighter, fighter, *item, effect);
        Tell(event);
        event.Action = EEffectAction::Release;
        Later(seconds, [this, event] { Tell(event); });
    }
    return EErrorCode::SUCCESS;
}

}  // namespace Practice
