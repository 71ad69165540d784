// What weapons do besides their damage, and what consumables do.
//
// Clients show an effect from its invocation to its release; the numbers behind it come from the weapon's level row.
#include <algorithm>
#include <cmath>

#include "game/rules/battle_times.h"
#include "practice/battle/bot.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/missions.h"

namespace Practice {
using CommonDefine::eWeaponActiveType;
using CommonDefine::GetWeaponEffectValue;
using CommonDefine::WeaponEffectValue;

static constexpr double BURN_PAUSE_SECONDS = 0.5, SPARKS_SECONDS = 6;
static constexpr float BURN_SHARE = 0.1f;            // of the weapon's attack, each bite
static constexpr double BROKEN_SECONDS = 5;          // until a new bat is at hand
static constexpr int32_t BLOWS = 3;                  // in a series, of which the last one throws
static constexpr double BLOWS_PAUSE_SECONDS = 1.5;   // after which the next series begins
static constexpr double STRIKE_PAUSE_SECONDS = 0.1;  // several clients report the same strike
static constexpr int32_t MOST_STRIKES = 5;           // that make a bomb worse
static constexpr float SPARKS_RADIUS = 50;           // in which a bot's firework rains down
static constexpr double SPARKS_FALL_SECONDS = 2;     // from the hit until they do
static constexpr int32_t CAR_BODY = int32_t(CommonDefine::eDamageParts::CAR_BODY);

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

// -- boosts: clients reckon with the stats of the equipment, so these change

void Battle::AddBoost(Fighter& fighter, EEquipStat stat, int32_t share, double seconds) {
    fighter.boosts.push_back({stat, share, After(m_now, seconds)});
    ShowStats(fighter);
    Later(seconds, [this, &fighter] { ShowStats(fighter); });
}

void Battle::ShowStats(Fighter& fighter) {
    using enum EEquipStat;
    for (CBattleEquipInfo& item : fighter.equips) {
        bool isChanged = false;
        for (const CEquipStatInfo& plain : fighter.PlainStats(item)) {
            const bool isShot = plain.Type == ShootingDelay || plain.Type == TouchHoldConsecutiveDelay;
            if (!isShot && plain.Type != ReloadCooltime && plain.Type != Attack && plain.Type != MinMoveSpeed &&
                plain.Type != MaxMoveSpeed)
                continue;
            const float boost = fighter.BoostOf(isShot ? ShootingDelay : plain.Type, m_now);
            const bool isDelay = isShot || plain.Type == ReloadCooltime;
            const auto now = int32_t(float(plain.Value) * (isDelay ? std::max(0.2f, 1 - boost) : 1 + boost));
            isChanged |= std::exchange(StatOf(item, plain.Type), now) != now;
        }
        if (isChanged) ShowEquip(fighter, item);
    }
}

EErrorCode Battle::UseConsumable(Fighter& fighter, int32_t weaponID) {
    CBattleEquipInfo* item = fighter.FindEquip(weaponID);
    if (!item || item->Slot != EEquipSlot::Consumable || !IsFighting() || !fighter.IsAlive())
        return EErrorCode::EQUIP_NOT_FOUND_EQUIP;
    if (item->UsableCount <= 0) return EErrorCode::EQUIP_OVER_CONSUME_COUNT;
    UseUp(fighter, *item);
    if (fighter.account) CountMission(*fighter.account, EMissionType::UseConsumableItem, 1);
    const CBattleEquipInfo used = *item;
    for (const WeaponEffectValue& effect : GetWeaponEffectValue(DataManager::GetRefWeaponLVup(weaponID, used.Level))) {
        if (effect.EffectType == EEffectType{}) continue;
        const double seconds = effect.Duration * 0.001;
        const auto boost = [&](std::initializer_list<EEquipStat> stats) {
            for (const EEquipStat stat : stats) AddBoost(fighter, stat, effect.Value1, seconds);
        };
        if (effect.EffectType == EEffectType::ClearAbnormal) fighter.status.Clear();
        if (effect.EffectType == EEffectType::DefenceUp) boost({EEquipStat::Defence});
        if (effect.EffectType == EEffectType::MoveSpeedUp) boost({EEquipStat::MinMoveSpeed, EEquipStat::MaxMoveSpeed});
        if (effect.EffectType == EEffectType::ShotAndReloadDelayDown)
            boost({EEquipStat::ShootingDelay, EEquipStat::ReloadCooltime});
        Show(EventOf(fighter, fighter, used, effect), seconds);
    }
    return EErrorCode::SUCCESS;
}

// -- what a hit does to somebody

// Its end is told unless a newer effect of the kind still holds then.
void Battle::Show(CPData_NotifyEffectEvent event, double seconds) {
    Broadcast(event);
    if (seconds <= 0) return;
    Find(event.HitPID)->status.Begin(event.Type, After(m_now, seconds));
    event.Action = EEffectAction::Release;
    Later(seconds, [this, event] {
        if (!Find(event.HitPID)->status.Has(event.Type, m_now)) Broadcast(event);
    });
}

static bool IsLastBlow(Fighter& attacker, int32_t weaponID, DateTime now) {
    Count& series = attacker.stacks[weaponID];
    if (series.end < now) series.hits = 0;
    series.end = After(now, BLOWS_PAUSE_SECONDS);
    if (++series.hits < BLOWS) return false;
    series.hits = 0;
    return true;
}

static bool IsMet(eWeaponActiveType condition, EEquipType struck) {
    using enum eWeaponActiveType;
    switch (condition) {
        case HIT_CHAR_HEAD: return struck == EEquipType::Helmet;
        case HIT_CHAR_BODY: return struck == EEquipType::Armor;
        case HIT_CAR: return struck == EEquipType::Vehicle;
        case HIT_CAR_BODY_AND_CHAR_BODY: return struck == EEquipType::Vehicle || struck == EEquipType::Armor;
        case MAX_STACK: return false;  // whoever counts invokes it
        default: return true;
    }
}

void Battle::Afflict(Fighter& attacker, Fighter& victim, const CBattleEquipInfo& weapon, const Blow& blow) {
    const CBattleEquipInfo* struck = victim.FindEquip(blow.equipID);
    const CRefWeaponLVup* row = DataManager::GetRefWeaponLVup(weapon.ID, weapon.Level);
    const auto heal = GetWeaponEffectValue(row, EEffectType::HealByDotDamage);
    for (const WeaponEffectValue& effect : GetWeaponEffectValue(row)) {
        if (!IsMet(effect.ActiveType, struck ? struck->Type : EEquipType::Vehicle)) continue;
        if (effect.ActiveType == eWeaponActiveType::LAST_ATTACK && !IsLastBlow(attacker, weapon.ID, m_now)) continue;
        CPData_NotifyEffectEvent event = EventOf(attacker, victim, weapon, effect);
        event.HitEquipID = blow.equipID;
        const double seconds = effect.Duration * 0.001;
        if (effect.EffectType == EEffectType::IncreaseStackCount) CountOwnHit(attacker, weapon, effect.Value1);
        if (!victim.IsAlive()) continue;
        switch (effect.EffectType) {
            case EEffectType::InPull:
                Show(event, CommonDefine::PULL_SECONDS);
                Pull(attacker, victim);
                break;
            case EEffectType::MakeFlame:
                Show(event, seconds);
                Burn({.attackerPID = attacker.PID,
                      .victimPID = victim.PID,
                      .weaponID = weapon.ID,
                      .damage = int32_t(float(row->Attack) * BURN_SHARE),
                      .bites = int32_t(seconds / BURN_PAUSE_SECONDS),
                      .pause = BURN_PAUSE_SECONDS});
                break;
            case EEffectType::MakeStun: Show(event, seconds); break;
            case EEffectType::Knockback:
            case EEffectType::KnockbackFromHitPosition:
                Broadcast(event);
                Knock(attacker, victim, float(effect.Value1));
                break;
            case EEffectType::ScreenBlank: Broadcast(event); break;
            case EEffectType::DotDamage:
                Burn({.attackerPID = attacker.PID,
                      .victimPID = victim.PID,
                      .weaponID = weapon.ID,
                      .damage = row->Attack,
                      .bites = CommonDefine::BiteCount(effect),
                      .pause = effect.Value1 * 0.001,
                      .healed = heal ? float(heal->Value1) / 10000 : 0});
                break;
            case EEffectType::EquipBomb:
                event.HitX = blow.at.X, event.HitY = blow.at.Y, event.HitZ = blow.at.Z;
                Plant(event, seconds);
                break;
            case EEffectType::IncreaseAndResetStackCount:
                CountHit(attacker, victim, weapon, event, effect.Value1, effect.Value2 * 0.001);
                break;
            default: break;
        }
    }
}

// Players' own clients drag them; bots are moved here.
void Battle::Pull(Fighter& attacker, Fighter& victim) {
    attacker.status.Occupy(After(m_now, CommonDefine::PULL_SECONDS));
    const float side = victim.team == ETeam::A ? -1.0f : 1.0f;
    if (const auto bot = m_bots.find(victim.PID); bot != m_bots.end())
        bot->second->Drag(attacker.x, attacker.z + side * CommonDefine::PULL_DISTANCE, CommonDefine::PULL_SECONDS);
}

void Battle::Knock(const Fighter& attacker, Fighter& victim, float distance) {
    using namespace CommonDefine;
    victim.status.Begin(EEffectType::Knockback, After(m_now, KNOCK_MOVE_SECONDS + KNOCK_WAIT_SECONDS));
    const float x = victim.x - attacker.x, z = victim.z - attacker.z, length = std::max(std::hypot(x, z), 0.01f);
    if (const auto bot = m_bots.find(victim.PID); bot != m_bots.end())
        bot->second->Drag(victim.x + x / length * distance, victim.z + z / length * distance, KNOCK_MOVE_SECONDS);
}

void Battle::Burn(const Burning& fire) {
    if (fire.bites <= 0) return;
    Later(fire.pause, [this, fire] {
        Fighter &attacker = *Find(fire.attackerPID), &victim = *Find(fire.victimPID);
        if (!IsFighting() || !victim.IsAlive()) return;
        Burning rest = fire;
        --rest.bites;
        Burn(rest);
        if (m_now < victim.protectedUntil) return;
        if (GetWeaponEffectValue(fire.weaponID, 1, EEffectType::MakeFlame) &&
            victim.status.IsWashedOff(EEffectType::MakeFlame))
            return;
        const CBattleEquipInfo* vehicle = victim.EquipIn(EEquipSlot::Vehicle);
        TakeHP(attacker, victim, fire.damage,
               {.AttackerPID = fire.attackerPID,
                .VictimPID = fire.victimPID,
                .DamagePos = {0, 0, 0},
                .WeaponID = fire.weaponID,
                .HitEquipID = vehicle ? vehicle->ID : 0,
                .PartsID = CAR_BODY});
        if (attacker.IsAlive()) Heal(attacker, int32_t(float(fire.damage) * fire.healed));
    });
}

// -- hits that build up

// The bat: its last hit is the hardest, and the end of it.
void Battle::CountOwnHit(Fighter& attacker, const CBattleEquipInfo& weapon, int32_t most) {
    const int32_t hits = ++attacker.stacks[weapon.ID].hits;
    CPData_NotifyEffectEvent event = EventOf(attacker, attacker, weapon, {EEffectType::IncreaseStackCount});
    event.Value1 = most;
    Broadcast(event);
    if (hits < most) return;
    event.Type = EEffectType::NotUsed;
    Broadcast(event);
    attacker.spent[weapon.ID] = After(m_now, BROKEN_SECONDS);
    event.Action = EEffectAction::Release;
    Later(BROKEN_SECONDS, [this, event] {
        Find(event.FirePID)->stacks[event.FireWeaponID].hits = 0;
        Broadcast(event);
    });
}

// The hammer: after so many hits in time lightning strikes the victim.
void Battle::CountHit(Fighter& attacker, Fighter& victim, const CBattleEquipInfo& weapon,
                      CPData_NotifyEffectEvent event, int32_t most, double seconds) {
    Count& count = victim.stacks[weapon.ID];
    if (count.end < m_now) count = {0, m_now};
    count.end = After(count.end, seconds);  // clients add it up, too
    Broadcast(event);
    const auto shock = GetWeaponEffectValue(weapon.ID, weapon.Level, EEffectType::MakeElectricShock);
    if (++count.hits < most || !shock) return;
    count = {};
    event.Action = EEffectAction::Release;  // the cloud is gone
    Broadcast(event);
    Show(EventOf(attacker, victim, weapon, *shock), shock->Duration * 0.001);
    Burn({.attackerPID = attacker.PID, .victimPID = victim.PID, .weaponID = weapon.ID, .damage = shock->Value1});
}

// -- bombs that cling

void Battle::Plant(CPData_NotifyEffectEvent event, double seconds) {
    event.ID = ++m_lastID;
    m_bombs[event.ID] = {event};
    Broadcast(event);
    Later(seconds, [this, id = event.ID] { Burst(id); });
}

void Battle::StrikeBomb(int32_t id) {
    Bomb& bomb = m_bombs[id];
    if (m_now - bomb.lastStrike < Span::OfSeconds(STRIKE_PAUSE_SECONDS)) return;
    bomb.lastStrike = m_now;
    bomb.strikes = std::min(bomb.strikes + 1, MOST_STRIKES);
}

// Whoever is near is reckoned here, once, whatever clients report of it.
void Battle::Burst(int32_t id) {
    const auto found = m_bombs.find(id);
    if (found == m_bombs.end()) return;
    Bomb bomb = found->second;
    m_bombs.erase(found);
    bomb.event.Action = EEffectAction::Release;
    Broadcast(bomb.event);
    Fighter &attacker = *Find(bomb.event.FirePID), &carrier = *Find(bomb.event.HitPID);
    const auto blast =
        GetWeaponEffectValue(bomb.event.FireWeaponID, bomb.event.FireWeaponLevel, EEffectType::DamageUpToBomb);
    if (!blast || !carrier.IsAlive() || !IsFighting()) return;
    const float worse = 1 + (CommonDefine::WEAKEN_ADD_DAMAGE - 1) * float(bomb.strikes);
    const Blow blow{.weaponID = bomb.event.FireWeaponID,
                    .attack = int32_t(float(blast->Value2) * worse),
                    .equipID = bomb.event.HitEquipID,
                    .part = CAR_BODY,
                    .at = {0, 0, 0},
                    .isAfter = true};
    for (auto& one : fighters)
        if (std::hypot(one->x - carrier.x, one->z - carrier.z) < float(blast->Value1)) Hurt(attacker, *one, blow);
}

// -- fireworks

// They open where they struck. The sparks' hits come from the shooter's client; a bot has none.
void Battle::Split(Fighter& attacker, const CBattleEquipInfo& weapon, const CPosition& at) {
    const auto sparks = GetWeaponEffectValue(weapon.ID, weapon.Level, EEffectType::DivideDamage);
    if (!sparks) return;
    attacker.sparks = {weapon.ID, sparks->Value2, After(m_now, SPARKS_SECONDS)};
    CPData_NotifyEffectEvent event = EventOf(attacker, attacker, weapon, *sparks);
    event.ID = ++m_lastID;
    event.Value2 = sparks->Value1;  // the pattern
    event.HitX = at.X;
    event.HitY = at.Y;
    event.HitZ = at.Z;
    Broadcast(event);
    if (attacker.account) return;
    const float ahead = attacker.team == ETeam::A ? at.Z : -at.Z;  // each sees his own side near
    Later(SPARKS_FALL_SECONDS, [this, &attacker, x = attacker.x + at.X, z = attacker.z + ahead] {
        for (auto& one : fighters)
            if (one->team != attacker.team && std::hypot(one->x - x, one->z - z) < Random::Float(0, SPARKS_RADIUS))
                Hit(attacker, {.HitTarget = EHitTarget::Player,
                               .VictimPID = one->PID,
                               .HitPos = {0, 10, 0},
                               .PartsID = CAR_BODY});
    });
}

}  // namespace Practice
