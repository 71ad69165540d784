/*
 * Plays one complete match against a Battle in simulated time and reports how it went. Play owns
 * the loop: it advances the caller's clock by 0.05 seconds, updates the battle and then lets the
 * player act through Update, which chooses between driving, helping and shooting. The player keeps
 * its own due times for moves, dodges, shots and help, so a tick on which nothing is due changes
 * nothing. DamagePerSecond uses the same aiming times, hit shares and projectile counts as Shoot,
 * so a change to these helpers alters both the estimate and the matches.
 */
#include "tests/practice/simulated_player.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/random.h"
#include "game/rules/battle_times.h"
#include "practice/lobby/bots.h"
#include "practice/lobby/due_dates.h"

namespace Practice {
using CommonDefine::eDamageParts;

// If one projectile of a shot hits, so does this share of those fired at the same time, and of those fired later.
static constexpr double PARALLEL_HIT_RATE = 0.25, FOLLOWING_HIT_RATE = 0.6;
// The pause between dodges is an average: Drive multiplies it by a random factor from 0.5 to 1.5,
// which gives 2.5 to 7.5 seconds.
static constexpr double MOVE_PAUSE_SECONDS = 0.2, DODGE_PAUSE_SECONDS = 5;

// Time for aiming before each shot. Automatic weapons need none.
static double AimSeconds(int32_t weaponID) {
    return CommonDefine::FiresWhileHeld(weaponID) ? 0 : SimulatedPlayer::AIM_SECONDS;
}
// Automatic weapons also fire between targets and past them, so a smaller share of their bullets hits.
static double WeaponHitRate(int32_t weaponID) { return CommonDefine::FiresWhileHeld(weaponID) ? 0.5 : 1; }
// The first projectile counts in full, the others by their share. With 3 fired at once and 2 in a
// row, this is (1 + 2 * 0.25) * (1 + 1 * 0.6) = 2.4.
static double HittingProjectiles(const CRefWeapon& row) {
    return (1 + (row.ShootingCount - 1) * PARALLEL_HIT_RATE) * (1 + (row.ConsecutiveCount - 1) * FOLLOWING_HIT_RATE);
}

// Fires one whole magazine with a fresh weapon cycle and divides the expected damage by the time
// this takes, aiming included.
double SimulatedPlayer::DamagePerSecond(const CEquipInfo& weapon) {
    const CRefWeapon* row = DataManager::GetRefWeapon(weapon.ID);
    const CRefWeaponLVup* level = DataManager::GetRefWeaponLVup(weapon.ID, weapon.Level);
    if (!row || !level || row->WeaponType != int32_t(EWeaponType::Main)) return 0;
    // A magazine of 0 counts as one shot, since without shots the result would be 0 / 0.
    const int32_t shots = std::max(1, row->Magazine);
    const CBattleEquipInfo item{.ID = weapon.ID, .Stats = BaseStats(weapon.Type, weapon.ID, weapon.Level)};
    CommonDefine::WeaponCycle cycle;
    double seconds = 0;
    for (int32_t i = 0; i < shots; ++i) seconds += AimSeconds(weapon.ID) + cycle.Shoot(item);
    return level->Attack * HittingProjectiles(*row) * WeaponHitRate(weapon.ID) * shots / seconds;
}

SimulatedPlayer::Match SimulatedPlayer::Play(Account& account, int32_t arena, EMatchMode mode, DateTime& now,
                                             int64_t roomID, double aim, HelpsMates helpsMates) {
    // Shared by the matches of the whole process: the client is added once, and its empty handler
    // drops what it receives.
    static CPeerServer s_server;
    static CPeer& s_peer = s_server.AddLocalClient([](const CMessage&) {});
    Battle battle(roomID, *DataManager::GetRefArena(arena), mode, {&account});
    Fighter& me = *battle.Find(account.PID);
    battle.Update(now);
    battle.Enter(me, s_peer);  // stays connected: otherwise the server would drive for the player
    battle.OnReady(me);
    battle.Update(now);
    SimulatedPlayer player(battle, me, aim, helpsMates);
    // The player stays idle until this time, and openSeconds counts from here.
    const DateTime beginTime = After(now, 4);
    DateTime leadBegin = beginTime;
    int32_t lead = 0;  // of team A
    while (battle.phase != Battle::EPhase::Over) {
        now = After(now, 0.05);
        battle.Update(now);
        const int32_t oldLead = std::exchange(lead, battle.Score(ETeam::A) - battle.Score(ETeam::B));
        // While the score is level or the lead changes sides, the lead's beginning moves along
        // with the clock. If A leads from second 30, B equalizes at 50 and leads from 70, the
        // result is about 70. A match that ends level stays open to its last tick.
        if (!lead || (lead > 0) != (oldLead > 0)) leadBegin = now;
        if (now > beginTime) player.Update(now);
    }
    // The result is read from the account, so the battle must have updated the streak there by the
    // time its phase is Over.
    Match match{.isWon = account.streak > 0,
                .kills = me.kills,
                .deaths = me.deaths,
                .helps = me.helps,
                .lead = std::abs(lead),
                .openSeconds = (leadBegin - beginTime).TotalSeconds()};
    for (const auto& fighter : battle.fighters) match.allDeaths += fighter->deaths;
    return match;
}

// While the player is dead, each tick refills the weapon and postpones the next shot, so that the
// first shot after the return needs the full aiming time. Driving goes on while the player helps a
// teammate, but shooting doesn't.
void SimulatedPlayer::Update(DateTime now) {
    if (!m_me.IsAlive()) {
        m_cycle.Refill();
        m_nextShotTime = After(now, AIM_SECONDS);
        return;
    }
    if (m_me.status.CantAct(now)) return;
    if (now >= m_nextMoveTime) Drive(now);
    if (m_helpsMates && HelpMate(now)) return;
    if (now >= m_nextShotTime) Shoot(now);
}

// Ends the current help as complete or aborted before it looks for the next teammate, so one call
// can do both. The battle remembers who is being helped; only the end time is kept here.
bool SimulatedPlayer::HelpMate(DateTime now) {
    if (const Fighter* mate = m_battle.Find(m_me.currentlyHelpedPID)) {
        const bool canHelp = m_battle.CanHelp(m_me, *mate);
        if (canHelp && now < m_helpEnd) return true;
        m_battle.SetHelpState(m_me, mate->PID, canHelp ? EHelpGaugeState::Complete : EHelpGaugeState::Abort);
    }
    // The loop passes fighters of both teams, so CanHelp alone decides who qualifies.
    for (const auto& mate : m_battle.fighters) {
        if (!m_battle.CanHelp(m_me, *mate)) continue;
        m_battle.SetHelpState(m_me, mate->PID, EHelpGaugeState::Charging);
        m_helpEnd = After(now, CommonDefine::HELP_SECONDS);
        return true;
    }
    return false;
}

void SimulatedPlayer::Drive(DateTime now) {
    m_nextMoveTime = After(now, MOVE_PAUSE_SECONDS);
    const bool isDodge = now >= m_nextDodgeTime;
    if (isDodge) m_nextDodgeTime = After(now, Random::Float(0.5f, 1.5f) * float(DODGE_PAUSE_SECONDS));
    const float sideSign = m_me.team == ETeam::A ? -1.0f : 1.0f, sidestep = isDodge ? 40.0f : 6.0f;
    // Random::Int excludes its upper bound, so this is a coin toss between the two directions.
    const float x = m_me.x + (Random::Int(0, 2) ? sidestep : -sidestep);
    // The direction comes from the position before clamping: a dodge from 140 aims at 180 and
    // passes 2, but the move ends at 150.
    if (isDodge) m_battle.Dodge(m_me, x < m_me.x ? 1 : 2);
    m_battle.Move(m_me, std::clamp(x, -150.0f, 150.0f), sideSign * 130);
}

void SimulatedPlayer::Shoot(DateTime now) {
    const CBattleEquipInfo* weapon = m_me.EquipIn(EEquipSlot::Weapon1);
    const CRefWeapon* row = weapon ? DataManager::GetRefWeapon(weapon->ID) : nullptr;
    if (!row) return;
    Fighter* target = m_battle.Find(m_targetPID);
    // The player keeps a target until it dies, is protected or raises its shield, then picks a
    // random enemy who can be hit.
    if (!target || !target->IsAlive() || target->protectedUntil > now || target->isShieldUp) {
        std::vector<Fighter*> targets;
        for (auto& fighter : m_battle.fighters)
            if (fighter->team != m_me.team && fighter->IsAlive() && fighter->protectedUntil <= now &&
                !fighter->isShieldUp)
                targets.push_back(fighter.get());
        if (targets.empty()) return;
        target = targets[size_t(Random::Int(0, int(targets.size())))];
        m_targetPID = target->PID;
    }
    // The next shot time stays unchanged here, so the player tries again on the next tick.
    if (!m_battle.CanUse(m_me, *weapon)) return;
    // The shot is counted before the dice decide about a hit, so a miss costs the same time as a
    // hit.
    m_nextShotTime = After(now, AimSeconds(weapon->ID) + m_cycle.Shoot(*weapon));
    if (Random::Float(0, 1) > float(m_hitRate * WeaponHitRate(weapon->ID))) return;
    const float randomNumber = Random::Float(0, 1);
    const EEquipSlot slot = randomNumber < 0.15f   ? EEquipSlot::Helmet
                            : randomNumber < 0.45f ? EEquipSlot::Armor
                                                   : EEquipSlot::Vehicle;
    const CBattleEquipInfo* item = target->EquipIn(slot);
    // Adding a random fraction before cutting off the decimals keeps the average: 2.4 becomes 3 in
    // about 40% of the shots, otherwise 2. Without equipment in the chosen slot, nothing is hit.
    for (auto i = int32_t(HittingProjectiles(*row) + Random::Float(0, 1)); i > 0 && item; --i)
        m_battle.Hit(m_me, {.WeaponID = weapon->ID,
                            .HitTarget = EHitTarget::Player,
                            .VictimPID = target->PID,
                            .HitEquipID = item->ID,
                            .HitPos = {0, 10, 0},
                            .PartsID = int32_t(slot == EEquipSlot::Helmet  ? eDamageParts::CHAR_HEAD
                                               : slot == EEquipSlot::Armor ? eDamageParts::CHAR_BODY
                                                                           : eDamageParts::CAR_BODY)});
}

// Collects the patterns of the groups that fit the trophies and picks one of them. A pattern found
// through two groups is listed twice and so is twice as likely. At least one must fit, since there
// is no fallback for an empty list.
std::vector<CEquipInfo> EnemyEquips(int32_t arena, int32_t trophies) {
    std::vector<int32_t> patternIDs;
    for (const CRefAIMatching& group : *CReferenceManager::Instance().FindRefAIMatching(arena))
        for (const CRefAIPattern& pattern : CReferenceManager::Instance().GetRefAIPatterns())
            if (!group.StatusType && group.MinTrophy <= trophies && trophies <= group.MaxTrophy &&
                group.MaxContribution == 10000 && pattern.GroupID == group.AIGroupID)
                patternIDs.push_back(pattern.ID);
    return EquipsOfPattern(patternIDs.at(size_t(Random::Int(0, int(patternIDs.size())))));
}

}  // namespace Practice
