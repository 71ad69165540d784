// Effects of weapons, besides their damage, and of consumables.
//
// Clients show most effects from the Invoke to the Release message. RefWeaponLVup has the effects' values.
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
static constexpr float BURN_SHARE = 0.1f;              // damage per burn, as a share of the weapon's attack
static constexpr double REPLACEMENT_SECONDS = 5;       // until a broken bat is replaced
static constexpr int32_t SERIES_HITS = 3;              // hits in a series; the last one has the LAST_ATTACK effects
static constexpr double SERIES_PAUSE_SECONDS = 1.5;    // after this pause the next series begins
static constexpr double BOMB_HIT_MERGE_SECONDS = 0.1;  // hits within this time count once: each client reports them
static constexpr int32_t MAX_BOMB_HITS = 5;            // more hits don't make a bomb stronger
static constexpr float SPARKS_RADIUS = 50;             // maximum distance at which sparks of a bot's firework hit
static constexpr double SPARKS_FALL_SECONDS = 2;       // from the hit until the sparks land
static constexpr float EXPLOSION_HEIGHT = 10;
static constexpr double CONSUMABLE_DELAY_SECONDS = 0.5;  // from a hit until the victim's consumable is used
static constexpr int32_t CAR_BODY = int32_t(CommonDefine::eDamageParts::CAR_BODY);

static CPData_NotifyEffectEvent MakeEffectEvent(const Fighter& user, const Fighter& target,
                                                const CBattleEquipInfo& weapon, const WeaponEffectValue& effect) {
    return {.Action = EEffectAction::Invoke,
            .Type = effect.EffectType,
            .Value1 = effect.Value1,
            .Value2 = effect.Value2,
            .FirePID = user.PID,
            .FireWeaponID = weapon.ID,
            .FireWeaponLevel = weapon.Level,
            .HitPID = target.PID};
}

// -- boosts. Most change the equipment's stats, which clients use in their calculations.

void Battle::AddBoost(Fighter& fighter, EEquipStat stat, int32_t share, double seconds) {
    fighter.boosts.push_back({stat, share, After(m_now, seconds)});
    BroadcastStats(fighter);
    RunLater(seconds, [this, &fighter] { BroadcastStats(fighter); });
}

void Battle::BroadcastStats(Fighter& fighter) {
    using enum EEquipStat;
    for (CBattleEquipInfo& item : fighter.equips) {
        bool isChanged = false;
        for (const CEquipStatInfo& baseStat : BaseStats(item.Type, item.ID, item.Level)) {
            const bool isShotDelay = baseStat.Type == ShootingDelay || baseStat.Type == TouchHoldConsecutiveDelay;
            if (!isShotDelay && baseStat.Type != ReloadCooltime && baseStat.Type != Attack &&
                baseStat.Type != MinMoveSpeed && baseStat.Type != MaxMoveSpeed)
                continue;
            const float boost = fighter.BoostOf(isShotDelay ? ShootingDelay : baseStat.Type, m_now);
            const bool isDelay = isShotDelay || baseStat.Type == ReloadCooltime;
            const auto value = int32_t(float(baseStat.Value) * (isDelay ? std::max(0.2f, 1 - boost) : 1 + boost));
            isChanged |= std::exchange(StatOf(item, baseStat.Type), value) != value;
        }
        if (isChanged) BroadcastEquip(fighter, item);
    }
}

EErrorCode Battle::UseConsumable(Fighter& fighter, int32_t weaponID) {
    CBattleEquipInfo* item = fighter.FindEquip(weaponID);
    if (!item || item->Slot != EEquipSlot::Consumable || !IsFighting() || !fighter.IsAlive())
        return EErrorCode::EQUIP_NOT_FOUND_EQUIP;
    if (item->UsableCount <= 0) return EErrorCode::EQUIP_OVER_CONSUME_COUNT;
    Consume(fighter, *item);
    if (fighter.account) AdvanceMissions(*fighter.account, EMissionType::UseConsumableItem, 1);
    const CBattleEquipInfo usedItem = *item;
    for (const WeaponEffectValue& effect :
         GetWeaponEffectValue(DataManager::GetRefWeaponLVup(weaponID, usedItem.Level))) {
        if (effect.EffectType == EEffectType{}) continue;
        const double seconds = effect.Duration * 0.001;
        const auto boost = [&](std::initializer_list<EEquipStat> stats) {
            for (const EEquipStat stat : stats) AddBoost(fighter, stat, effect.Value1, seconds);
        };
        if (effect.EffectType == EEffectType::ClearAbnormal) {
            fighter.status.Wash();
            RunLater(seconds, [&fighter] { fighter.status.Wash(); });  // clients wash again when the effect ends
        }
        if (effect.EffectType == EEffectType::DefenceUp) {
            boost({EEquipStat::Defence});
            // Attackers' clients only know reductions by supply boxes. The user's own client would announce a box.
            Broadcast(CPData_NotifySupplyBoxEffectInfo{.PlayerPID = fighter.PID,
                                                       .EffectType = ESupplyBoxEffectType::IncDefense,
                                                       .EffectValue = effect.Value1,
                                                       .ExpireTime = After(m_now, seconds)},
                      &fighter);
        }
        if (effect.EffectType == EEffectType::MoveSpeedUp) boost({EEquipStat::MinMoveSpeed, EEquipStat::MaxMoveSpeed});
        if (effect.EffectType == EEffectType::ShotAndReloadDelayDown)
            boost({EEquipStat::ShootingDelay, EEquipStat::ReloadCooltime});
        BroadcastEffect(MakeEffectEvent(fighter, fighter, usedItem, effect), seconds);
    }
    return EErrorCode::SUCCESS;
}

// Players have no button for their consumable, so the server uses it: after a hit, and only if it helps then.
void Battle::UseConsumableAfterHit(Fighter& victim) {
    const CBattleEquipInfo* item = victim.account ? victim.EquipIn(EEquipSlot::Consumable) : nullptr;
    if (!item || item->UsableCount <= 0) return;
    RunLater(CONSUMABLE_DELAY_SECONDS, [this, &victim, id = item->ID, level = item->Level] {
        using enum EEffectType;
        const auto isActive = [&](EEffectType type) { return victim.status.Has(type, m_now); };
        const auto helps = [&](const WeaponEffectValue& effect) {
            if (effect.EffectType != ClearAbnormal)
                return effect.EffectType != EEffectType{} && !isActive(effect.EffectType);
            return std::ranges::any_of(CommonDefine::FighterStatus::WASHABLE, isActive);
        };
        if (std::ranges::any_of(GetWeaponEffectValue(DataManager::GetRefWeaponLVup(id, level)), helps))
            UseConsumable(victim, id);
    });
}

// -- effects of hits

// Sends an effect, and later its end, unless another effect of the same type is still active then.
void Battle::BroadcastEffect(CPData_NotifyEffectEvent event, double seconds) {
    Broadcast(event);
    if (seconds <= 0) return;
    m_latestEffects[{event.HitPID, event.Type}] = event;
    Find(event.HitPID)->status.Begin(event.Type, After(m_now, seconds));
    RunLater(seconds, [this, event] {
        if (!Find(event.HitPID)->status.Has(event.Type, m_now)) EndEffect(event);
    });
}

void Battle::EndEffect(CPData_NotifyEffectEvent event) {
    event.Action = EEffectAction::Release;
    m_endedEffects.emplace_back(m_now, event);  // for players who miss it in an outage
    Broadcast(event);
}

// Clients calculate the same for their own player.
void Battle::ShortenStun(Fighter& fighter) {
    const double secondsPerTap = DataManager::GetRefCommonconfigValueToFloat("StunRecoveryTime") * 0.001,
                 maxSeconds = DataManager::GetRefCommonconfigValueToFloat("StunRecoveryMaxTime") * 0.001;
    const double tapped = std::min(fighter.tappedSeconds + secondsPerTap, maxSeconds);
    const double gain = tapped - std::exchange(fighter.tappedSeconds, tapped);
    if (gain <= 0 || !fighter.status.Has(EEffectType::MakeStun, m_now)) return;
    const DateTime end = fighter.status.Shorten(EEffectType::MakeStun, TimeSpan::OfSeconds(gain));
    m_delayedWork.emplace(end, [this, &fighter, tapped] {
        if (fighter.tappedSeconds != tapped || fighter.status.Has(EEffectType::MakeStun, m_now)) return;
        EndEffect({.Type = EEffectType::MakeStun, .HitPID = fighter.PID});
    });
}

// Call it once for each hit.
static bool CountHitAndCheckIfLast(Fighter& attacker, int32_t weaponID, DateTime now) {
    HitCount& series = attacker.hitCounts[weaponID];
    if (series.end < now) series.hits = 0;
    series.end = After(now, SERIES_PAUSE_SECONDS);
    if (++series.hits < SERIES_HITS) return false;
    series.hits = 0;
    return true;
}

// Call it for each shot of a gauntlet, which hits after 10, 45 and 85 % of its shooting delay. Clients don't report
// misses, so this counts the first two hits as landed before the last one. A bot's only hit is its last one.
void Battle::CountMissedPunches(Fighter& attacker, CBattleEquipInfo& gauntlet) {
    constexpr double BEGIN = 0.65, END = 1.15;  // shares of the delay between which the last hit is reported
    const double delay = StatOf(gauntlet, EEquipStat::ShootingDelay) * 0.001;
    RunLater(attacker.account ? BEGIN * delay : 0, [=, this, &attacker, id = gauntlet.ID] {
        attacker.hitCounts[id] = {SERIES_HITS - 1, After(m_now, (END - BEGIN) * delay)};
    });
}

static bool IsConditionMet(eWeaponActiveType condition, EEquipType hitType) {
    using enum eWeaponActiveType;
    switch (condition) {
        case HIT_CHAR_HEAD: return hitType == EEquipType::Helmet;
        case HIT_CHAR_BODY: return hitType == EEquipType::Armor;
        case HIT_CAR: return hitType == EEquipType::Vehicle;
        case HIT_CAR_BODY_AND_CHAR_BODY: return hitType == EEquipType::Vehicle || hitType == EEquipType::Armor;
        case MAX_STACK: return false;  // see CountHitForAttacker and CountHitOnVictim
        default: return true;
    }
}

void Battle::ApplyEffects(Fighter& attacker, Fighter& victim, const CBattleEquipInfo& weapon, const Impact& impact) {
    const CBattleEquipInfo* hitItem = victim.FindEquip(impact.equipID);
    const CRefWeaponLVup* row = DataManager::GetRefWeaponLVup(weapon.ID, weapon.Level);
    const auto healEffect = GetWeaponEffectValue(row, EEffectType::HealByDotDamage);
    const std::vector<WeaponEffectValue> effects = GetWeaponEffectValue(row);
    const bool hasSeries = std::ranges::count(effects, eWeaponActiveType::LAST_ATTACK, &WeaponEffectValue::ActiveType);
    const bool isLastHit = hasSeries && CountHitAndCheckIfLast(attacker, weapon.ID, m_now);
    for (const WeaponEffectValue& effect : effects) {
        if (!IsConditionMet(effect.ActiveType, hitItem ? hitItem->Type : EEquipType::Vehicle)) continue;
        if (effect.ActiveType == eWeaponActiveType::LAST_ATTACK && !isLastHit) continue;
        CPData_NotifyEffectEvent event = MakeEffectEvent(attacker, victim, weapon, effect);
        event.HitEquipID = impact.equipID;
        const double seconds = effect.Duration * 0.001;
        if (effect.EffectType == EEffectType::IncreaseStackCount) CountHitForAttacker(attacker, weapon, effect.Value1);
        if (effect.EffectType == EEffectType::ChangeWeapon) ForceWeapon(attacker, weapon, event, seconds);
        if (!victim.IsAlive()) continue;
        switch (effect.EffectType) {
            case EEffectType::InPull:  // the attacker's client drops the harpoon in the same cases
                if (victim.state == EBattlePlayerState::Escape || victim.status.IsInPull(m_now)) break;
                BroadcastEffect(event, CommonDefine::PULL_SECONDS);
                Pull(attacker, victim);
                break;
            case EEffectType::MakeFlame:
                BroadcastEffect(event, seconds);
                DamageRepeatedly({.attackerPID = attacker.PID,
                                  .victimPID = victim.PID,
                                  .weaponID = weapon.ID,
                                  .damage = int32_t(float(row->Attack) * BURN_SHARE),
                                  .hits = int32_t(seconds / BURN_PAUSE_SECONDS),
                                  .pauseSeconds = BURN_PAUSE_SECONDS});
                break;
            case EEffectType::MakeStun:  // clients ignore a stun during another one
                if (victim.status.Has(EEffectType::MakeStun, m_now)) break;
                victim.tappedSeconds = 0;
                BroadcastEffect(event, seconds);
                break;
            case EEffectType::Knockback:
            case EEffectType::KnockbackFromHitPosition:
                Broadcast(event);
                KnockBack(attacker, victim, float(effect.Value1));
                break;
            case EEffectType::ScreenBlank:
                victim.status.Begin(EEffectType::ScreenBlank, After(m_now, seconds));  // for bots
                Broadcast(event);
                break;
            case EEffectType::DotDamage:
                DamageRepeatedly({.attackerPID = attacker.PID,
                                  .victimPID = victim.PID,
                                  .weaponID = weapon.ID,
                                  .damage = row->Attack,
                                  .hits = CommonDefine::DotHitCount(effect),
                                  .pauseSeconds = effect.Value1 * 0.001,
                                  .healShare = healEffect ? float(healEffect->Value1) / 10000 : 0});
                break;
            case EEffectType::EquipBomb:
                event.HitX = impact.position.X, event.HitY = impact.position.Y, event.HitZ = impact.position.Z;
                PlantBomb(event, seconds);
                break;
            case EEffectType::IncreaseAndResetStackCount:
                CountHitOnVictim(attacker, victim, weapon, event, effect.Value1, effect.Value2 * 0.001);
                break;
            default: break;
        }
    }
}

// Replaces a player's weapon for a while. Bots keep theirs.
void Battle::ForceWeapon(Fighter& fighter, const CBattleEquipInfo& oldWeapon, CPData_NotifyEffectEvent event,
                         double seconds) {
    if (!fighter.account || !fighter.IsAlive() || fighter.forcedWeapon.hitID) return;
    event.ID = ++m_lastID;
    event.HitPID = fighter.PID;
    fighter.forcedWeapon = {event.ID,
                            BattleEquips({{event.Value1, EEquipType::Weapon, oldWeapon.Slot, event.Value2, 1}})[0]};
    CBattleEquipInfo item = fighter.forcedWeapon.item;
    item.ID = event.ID;  // clients use its stats for hits with this ID
    BroadcastEquip(fighter, item);
    Broadcast(event);
    RunLater(seconds, [this, &fighter, event, deaths = fighter.deaths] {
        // After a respawn, players have their own weapon anyway. After the match, they cheer without weapons.
        if (fighter.deaths == deaths && IsFighting()) EndEffect(event);
    });
    constexpr double FLIGHT_SECONDS = 2;  // of the last shot
    RunLater(seconds + FLIGHT_SECONDS, [&fighter] { fighter.forcedWeapon = {}; });
}

// Moves bots and disconnected players. The clients of other players move their own vehicles.
void Battle::Drag(const Fighter& victim, float x, float z, float seconds) {
    for (const auto* drivers : {&m_bots, &m_substitutes})
        if (const auto driver = drivers->find(victim.PID); driver != drivers->end())
            driver->second->Drag(x, z, seconds);
}

void Battle::Pull(Fighter& attacker, Fighter& victim) {
    attacker.status.BeginPulling(After(m_now, CommonDefine::PULL_SECONDS));
    const float direction = victim.team == ETeam::A ? -1.0f : 1.0f;
    Drag(victim, attacker.x, attacker.z + direction * CommonDefine::PULL_DISTANCE, CommonDefine::PULL_SECONDS);
}

void Battle::KnockBack(const Fighter& attacker, Fighter& victim, float distance) {
    using namespace CommonDefine;
    victim.status.Begin(EEffectType::Knockback, After(m_now, KNOCK_MOVE_SECONDS + KNOCK_WAIT_SECONDS));
    const float x = victim.x - attacker.x, z = victim.z - attacker.z, length = std::max(std::hypot(x, z), 0.01f);
    Drag(victim, victim.x + x / length * distance, victim.z + z / length * distance, KNOCK_MOVE_SECONDS);
}

void Battle::DamageRepeatedly(const RepeatedDamage& series) {
    if (series.hits <= 0) return;
    RunLater(series.pauseSeconds, [this, series] {
        Fighter &attacker = *Find(series.attackerPID), &victim = *Find(series.victimPID);
        if (!IsFighting() || !victim.IsAlive()) return;
        RepeatedDamage remainingDamage = series;
        --remainingDamage.hits;
        DamageRepeatedly(remainingDamage);
        if (m_now < victim.protectedUntil) return;
        if (GetWeaponEffectValue(series.weaponID, 1, EEffectType::MakeFlame) &&
            victim.status.WasRemoved(EEffectType::MakeFlame))
            return;
        const CBattleEquipInfo* vehicle = victim.EquipIn(EEquipSlot::Vehicle);
        TakeHP(attacker, victim, series.damage,
               {.AttackerPID = series.attackerPID,
                .VictimPID = series.victimPID,
                .DamagePos = {0, 0, 0},
                .WeaponID = series.weaponID,
                .HitEquipID = vehicle ? vehicle->ID : 0,
                .PartsID = CAR_BODY});
        if (attacker.IsAlive()) Heal(attacker, int32_t(float(series.damage) * series.healShare));
    });
}

// -- hits that add up to an effect

// Counts the bat's hits. The last one is the hardest, and breaks the bat.
void Battle::CountHitForAttacker(Fighter& attacker, const CBattleEquipInfo& weapon, int32_t neededHits) {
    const int32_t hits = ++attacker.hitCounts[weapon.ID].hits;
    CPData_NotifyEffectEvent event = MakeEffectEvent(attacker, attacker, weapon, {EEffectType::IncreaseStackCount});
    event.Value1 = neededHits;
    Broadcast(event);
    if (hits < neededHits) return;
    event.Type = EEffectType::NotUsed;
    Broadcast(event);
    attacker.unusableUntil[weapon.ID] = After(m_now, REPLACEMENT_SECONDS);
    RunLater(REPLACEMENT_SECONDS, [this, event] {
        Find(event.FirePID)->hitCounts[event.FireWeaponID].hits = 0;
        EndEffect(event);
    });
}

// The hammer's lightning strikes after `neededHits` hits with pauses of at most `seconds`.
void Battle::CountHitOnVictim(Fighter& attacker, Fighter& victim, const CBattleEquipInfo& weapon,
                              CPData_NotifyEffectEvent event, int32_t neededHits, double seconds) {
    HitCount& count = victim.hitCounts[weapon.ID];
    if (count.end < m_now) count = {};
    count.end = After(m_now, seconds);
    Broadcast(event);
    const auto shockEffect = GetWeaponEffectValue(weapon.ID, weapon.Level, EEffectType::MakeElectricShock);
    if (++count.hits < neededHits || !shockEffect) return;
    count = {};
    BroadcastEffect(MakeEffectEvent(attacker, victim, weapon, *shockEffect), shockEffect->Duration * 0.001);
    EndEffect(event);  // removes the victim's thundercloud, so it must follow the lightning
    DamageRepeatedly(
        {.attackerPID = attacker.PID, .victimPID = victim.PID, .weaponID = weapon.ID, .damage = shockEffect->Value1});
}

// -- bombs that stick to a fighter

void Battle::PlantBomb(CPData_NotifyEffectEvent event, double seconds) {
    event.ID = ++m_lastID;
    m_bombs[event.ID] = {event};
    Broadcast(event);
    RunLater(seconds, [this, id = event.ID] { ExplodeBomb(id); });
}

void Battle::OnBombHit(int32_t id) {
    Bomb& bomb = m_bombs[id];
    if (m_now - bomb.lastHit < TimeSpan::OfSeconds(BOMB_HIT_MERGE_SECONDS)) return;
    bomb.lastHit = m_now;
    bomb.hits = std::min(bomb.hits + 1, MAX_BOMB_HITS);
}

// The server calculates the explosion's damage itself, once for each enemy nearby.
void Battle::ExplodeBomb(int32_t id) {
    const auto found = m_bombs.find(id);
    if (found == m_bombs.end()) return;
    Bomb bomb = found->second;
    m_bombs.erase(found);
    EndEffect(bomb.event);
    Fighter &attacker = *Find(bomb.event.FirePID), &carrier = *Find(bomb.event.HitPID);
    const auto blastEffect =
        GetWeaponEffectValue(bomb.event.FireWeaponID, bomb.event.FireWeaponLevel, EEffectType::DamageUpToBomb);
    if (!blastEffect || !carrier.IsAlive() || !IsFighting()) return;
    const float damageFactor = 1 + (CommonDefine::WEAKEN_ADD_DAMAGE - 1) * float(bomb.hits);
    const Impact impact{.weaponID = bomb.event.FireWeaponID,
                        .attack = int32_t(float(blastEffect->Value2) * damageFactor),
                        .equipID = bomb.event.HitEquipID,
                        .part = CAR_BODY,
                        .position = {0, 0, 0},
                        .isAfterEffect = true};
    const int32_t oldHP = carrier.hp;
    for (auto& fighter : fighters)
        if (std::hypot(fighter->x - carrier.x, fighter->z - carrier.z) < float(blastEffect->Value1))
            Hurt(attacker, *fighter, impact);
    if (carrier.hp < oldHP) ShowExplosion(bomb.event, oldHP - carrier.hp);
}

// Called after the victim has escaped from the wreck, so these bombs do no damage.
void Battle::ExplodeBombsWithVehicle(Fighter& victim) {
    std::erase_if(m_bombs, [&](const auto& entry) {
        const CPData_NotifyEffectEvent& event = entry.second.event;
        const CBattleEquipInfo* item = victim.FindEquip(event.HitEquipID);
        const bool isOnRider = item && (item->Type == EEquipType::Helmet || item->Type == EEquipType::Armor);
        if (event.HitPID != victim.PID || isOnRider) return false;
        EndEffect(event);
        return true;
    });
}

// Throws up the vehicle that carried the bomb, and shows the damage to the attacker. The blast puts out a fire.
void Battle::ShowExplosion(CPData_NotifyEffectEvent event, int32_t damage) {
    Fighter& carrier = *Find(event.HitPID);
    carrier.status.End(EEffectType::MakeFlame);
    event.Action = EEffectAction::Invoke;
    event.Type = EEffectType::Explosion;
    event.Value1 = damage;
    event.HitEquipID = CAR_BODY;
    event.HitX = carrier.x;
    event.HitY = EXPLOSION_HEIGHT;
    for (auto& viewer : fighters) {
        event.HitZ = viewer->team == ETeam::A ? carrier.z : -carrier.z;  // team B sees the arena mirrored
        if (viewer->peer) viewer->peer->SendProtocol(event);
    }
}

// -- fireworks

// Splits a firework into sparks where it hit. A player's client reports the sparks' hits. Bots' sparks hit at random.
void Battle::SplitFirework(Fighter& attacker, const CBattleEquipInfo& weapon, const CPosition& hitOffset) {
    const auto sparksEffect = GetWeaponEffectValue(weapon.ID, weapon.Level, EEffectType::DivideDamage);
    if (!sparksEffect || !attacker.fireworkLimit.Allow(m_now)) return;
    attacker.sparks = {weapon.ID, sparksEffect->Value2, After(m_now, SPARKS_SECONDS)};
    CPData_NotifyEffectEvent event = MakeEffectEvent(attacker, attacker, weapon, *sparksEffect);
    event.ID = ++m_lastID;
    event.Value2 = sparksEffect->Value1;  // pattern in which the sparks fly
    event.HitX = hitOffset.X;
    event.HitY = hitOffset.Y;
    event.HitZ = hitOffset.Z;
    Broadcast(event);
    if (attacker.account) return;
    const float distanceZ = attacker.team == ETeam::A ? hitOffset.Z : -hitOffset.Z;  // team B sees the arena mirrored
    RunLater(SPARKS_FALL_SECONDS, [this, &attacker, x = attacker.x + hitOffset.X, z = attacker.z + distanceZ] {
        for (auto& fighter : fighters)
            if (fighter->team != attacker.team &&
                std::hypot(fighter->x - x, fighter->z - z) < Random::Float(0, SPARKS_RADIUS))
                Hit(attacker, {.HitTarget = EHitTarget::Player,
                               .VictimPID = fighter->PID,
                               .HitPos = {0, 10, 0},
                               .PartsID = CAR_BODY});
    });
}

}  // namespace Practice
