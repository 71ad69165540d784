// Bots drive along their lane, choose somebody, aim, and fire. The tables say how often they do what, and how well.
#include <algorithm>
#include <cmath>

#include "practice/battle/battle.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/rules.h"

namespace Practice {
using CommonDefine::eDamageParts;

static constexpr double REPORT_SECONDS = 0.2, FLIGHT_SECONDS = 0.4, HELP_SECONDS = 3;
static constexpr int DODGE_CHANCE = 8;  // one drive of so many is a quick one
static constexpr int VOLLEY = 3;        // shots, once somebody has taken aim
static constexpr float SPREAD = 0.6f;   // of a shot's projectiles so many reach whom it meets

static bool Chance(int32_t share, int32_t whole) { return Random::Int(0, whole) < share; }

// The lane's line at this time, away from the middle; the sides close in on each other.
static float LaneDistance(const CRefArena& arena, double left) {
    const auto* rows = DataManager::GetRefBattleArea(arena.ArenaID);
    if (!rows || rows->empty()) return 150;
    for (const CRefBattleArea& one : *rows)
        if (one.EndTime <= left && left < one.BeginTime) return float(one.Distance);
    return float(rows->front().Distance);
}

void Battle::MoveBot(Fighter& bot, Brain& brain) {
    if (!bot.IsAlive()) return;
    if (m_now >= brain.arrival) {
        const float side = bot.team == ETeam::A ? -1.0f : 1.0f;
        const float wide = DataManager::GetRefCommonconfigValueToFloat("BattleArea_NearX");
        const float middle = wide * float(bot.slot - 2) * 0.6f;
        const auto area = float(std::max(1, bot.Stat(EEquipSlot::Vehicle, EEquipStat::MovingArea)));
        const bool isDodge = brain.arrival != DateTime{} && Chance(1, DODGE_CHANCE);
        const float reach = isDodge ? area * 2 : area;
        brain.fromX = bot.x, brain.fromZ = bot.z;
        brain.toX = std::clamp(middle + Random::Float(-reach, reach), -wide, wide);
        brain.toZ = side * (LaneDistance(arena, (m_end - m_now).TotalSeconds()) + Random::Float(-20, 20));
        if (brain.arrival == DateTime{}) brain.fromX = brain.toX, brain.fromZ = brain.toZ;
        const float slow = float(bot.Stat(EEquipSlot::Vehicle, EEquipStat::MinMoveSpeed)),
                    fast = float(bot.Stat(EEquipSlot::Vehicle, EEquipStat::MaxMoveSpeed));
        const float speed = std::max(5.0f, Random::Float(slow, fast)) * (isDodge ? 4.0f : 1.0f);
        const float way = std::hypot(brain.toX - brain.fromX, brain.toZ - brain.fromZ);
        brain.departure = m_now;
        brain.arrival = After(m_now, std::max(0.5f, way / speed));
        if (isDodge)
            Tell(CPData_NotifyMoveInfo4BS{
                .PlayerPID = bot.PID, .PosX = bot.x, .PosZ = int16_t(bot.z * 100), .State = 1});
    }
    if (m_now >= brain.nextReport) {
        brain.nextReport = After(m_now, REPORT_SECONDS);
        const auto passed =
            float((m_now - brain.departure).TotalSeconds() / (brain.arrival - brain.departure).TotalSeconds());
        Move(bot, std::lerp(brain.fromX, brain.toX, passed), std::lerp(brain.fromZ, brain.toZ, passed));
    }
    if (m_now >= brain.nextThought) Think(bot, brain);
}

void Battle::Think(Fighter& bot, Brain& brain) {
    const CRefAIPattern* pattern = CReferenceManager::Instance().FindRefAIPattern(bot.patternID);
    if (!pattern) return;
    brain.nextThought = After(m_now, 1);
    int32_t luck =
        Random::Int(0, pattern->AttackProb + pattern->HelpProb + pattern->GuardProb + pattern->IdleWaitingProb);
    if ((luck -= pattern->IdleWaitingProb) < 0) {
        brain.nextThought = After(m_now, Random::Int(pattern->IdleMinWaiting, pattern->IdleMaxWating) * 0.001);
        return;
    }
    if ((luck -= pattern->GuardProb) < 0 && bot.state == EBattlePlayerState::Battle) {
        const double holding = bot.Stat(EEquipSlot::Shield, EEquipStat::HoldingTime) * 0.001;
        RaiseShield(bot, true);
        Later(holding, [this, pid = bot.PID] { RaiseShield(*Find(pid), false); });
        brain.nextThought = After(m_now, holding);
        return;
    }
    if ((luck -= pattern->HelpProb) < 0)
        for (auto& mate : fighters) {
            if (mate->team != bot.team || mate->state != EBattlePlayerState::Escape || mate.get() == &bot) continue;
            Help(bot, mate->PID, EHelpGaugeState::Charging);
            Later(HELP_SECONDS, [this, pid = bot.PID, matePID = mate->PID] {
                Fighter& helper = *Find(pid);
                Help(helper, matePID, helper.IsAlive() ? EHelpGaugeState::Complete : EHelpGaugeState::Abort);
            });
            brain.nextThought = After(m_now, HELP_SECONDS + 0.5);
            return;
        }
    Attack(bot, *pattern, brain);
}

void Battle::Attack(Fighter& bot, const CRefAIPattern& pattern, Brain& brain) {
    std::vector<Fighter*> enemies;
    for (auto& one : fighters)
        if (one->team != bot.team && one->IsAlive()) enemies.push_back(one.get());
    if (enemies.empty()) return;
    std::ranges::sort(enemies, {}, [&](const Fighter* one) { return std::abs(one->x - bot.x); });  // who is opposite
    const int32_t luck = Random::Int(0, 10000);
    const size_t wish = luck < pattern.Target1Prob ? 0 : luck < pattern.Target1Prob + pattern.Target2Prob ? 1 : 2;
    const Fighter& target = *enemies[std::min(wish, enemies.size() - 1)];

    const int32_t choice = Random::Int(0, 10000);
    const EEquipSlot slot = choice < pattern.Slot1Prob                       ? EEquipSlot::Weapon1
                            : choice < pattern.Slot1Prob + pattern.Slot2Prob ? EEquipSlot::Weapon2
                                                                             : EEquipSlot::ThrowWeapon;
    const CBattleEquipInfo* weapon = bot.EquipIn(slot);
    if (!weapon || (slot == EEquipSlot::ThrowWeapon && !weapon->UsableCount)) weapon = bot.EquipIn(EEquipSlot::Weapon1);
    if (!weapon) return;
    if (weapon->ID != bot.weaponID) ChangeWeapon(bot, weapon->ID);

    const float way = std::hypot(target.x - bot.x, target.z - bot.z) + 0.001f;
    const CPosition direction{(target.x - bot.x) / way, 0.05f, (target.z - bot.z) / way};
    Tell(CPData_NotifyAimingInfo4BS{
        .PlayerPID = bot.PID, .WeaponID = weapon->ID, .Pos = direction, .IsFirstAiming = true});
    const CRefWeapon* row = DataManager::GetRefWeapon(weapon->ID);
    const double pause = (row ? std::max(row->ShootingDelay, 400) : 1000) * 0.001;
    double at = Random::Int(pattern.AimingMinTime, pattern.AimingMaxTime) * 0.001;
    const int shots = slot == EEquipSlot::ThrowWeapon ? 1 : VOLLEY;
    for (int i = 0; i < shots; ++i, at += pause)
        Later(at, [this, pid = bot.PID, targetPID = target.PID, id = weapon->ID] { Shoot(pid, targetPID, id); });
    brain.nextThought = After(m_now, at);
}

void Battle::Shoot(int64_t botPID, int64_t targetPID, int32_t weaponID) {
    Fighter &bot = *Find(botPID), &target = *Find(targetPID);
    const CRefAIPattern* pattern = CReferenceManager::Instance().FindRefAIPattern(bot.patternID);
    if (!IsFighting() || !bot.IsAlive() || !pattern) return;
    const float way = std::hypot(target.x - bot.x, target.z - bot.z) + 0.001f;
    Fire(bot, weaponID, {(target.x - bot.x) / way, 0.05f, (target.z - bot.z) / way});

    int32_t luck = Random::Int(0, pattern->HeadProb + pattern->BodyProb + pattern->VehicleProb + pattern->Miss);
    EEquipSlot slot = EEquipSlot::None;
    eDamageParts part{};
    if ((luck -= pattern->HeadProb) < 0)
        slot = EEquipSlot::Helmet, part = eDamageParts::CHAR_HEAD;
    else if ((luck -= pattern->BodyProb) < 0)
        slot = EEquipSlot::Armor, part = eDamageParts::CHAR_BODY;
    else if ((luck -= pattern->VehicleProb) < 0)
        slot = EEquipSlot::Vehicle, part = eDamageParts(Random::Int(1, int(eDamageParts::CAR_WIND_SHIELD)));
    else
        return;
    Later(FLIGHT_SECONDS, [=, this] {
        Fighter &from = *Find(botPID), &to = *Find(targetPID);
        CBattleEquipInfo* weapon = from.FindEquip(weaponID);
        const CBattleEquipInfo* struck = to.EquipIn(to.isShieldUp ? EEquipSlot::Shield : slot);
        if (!IsFighting() || !weapon || !struck) return;
        const float height = slot == EEquipSlot::Vehicle ? 5.0f : slot == EEquipSlot::Armor ? 12.0f : 16.0f;
        const CRefWeapon* row = DataManager::GetRefWeapon(weaponID);
        const int all = row ? row->ShootingCount * row->ConsecutiveCount : 1;
        for (int i = 0; i < std::max(1, int(float(all) * SPREAD)); ++i)
            Hurt(from, to, *weapon, struck->ID, int32_t(to.isShieldUp ? eDamageParts::SHIELD : part), {0, height, 0});
    });
}

}  // namespace Practice
