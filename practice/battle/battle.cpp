#include "practice/battle/battle.h"

#include <algorithm>
#include <cmath>

#include "core/log.h"
#include "core/text.h"
#include "game/rules/weapon_cycle.h"
#include "practice/battle/bot.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/missions.h"

namespace Practice {

static constexpr float MOST_X = 1000, MOST_Z = 320;  // messages hold no larger z
static constexpr double CLAIM_SECONDS = 3;
static constexpr double GAUGE_SECONDS = 0.5;  // between two fillings of the dodge gauges
static constexpr float DRAW_SECONDS = 0.3f;   // of a pull: before a weapon begins to charge

Battle::~Battle() = default;

Fighter* Battle::Find(int64_t pid) {
    for (auto& one : fighters)
        if (one->PID == pid) return one.get();
    return nullptr;
}

void Battle::Broadcast(IProtocolData record, const Fighter* except) {
    for (auto& one : fighters)
        if (one->peer && one.get() != except) one->peer->SendProtocol(record);
}
void Battle::Broadcast(EProtocolID id) {
    for (auto& one : fighters)
        if (one->peer) one->peer->SendProtocol(id);
}

void Battle::Later(double seconds, std::function<void()> work) {
    m_later.emplace(After(m_now, seconds), std::move(work));
}

// -- what everybody sees

void Battle::Move(Fighter& fighter, float x, float z) {
    if (!std::isfinite(x) || !std::isfinite(z)) return;
    fighter.x = std::clamp(x, -MOST_X, MOST_X);
    fighter.z = std::clamp(z, -MOST_Z, MOST_Z);
    Broadcast(CPData_NotifyMoveInfo4BS{.PlayerPID = fighter.PID, .PosX = fighter.x, .PosZ = int16_t(fighter.z * 100)},
              &fighter);
}

bool Battle::Dodge(Fighter& fighter) {
    const CBattleEquipInfo* vehicle = fighter.EquipIn(EEquipSlot::Vehicle);
    const CRefVehicle* row = vehicle ? DataManager::GetRefVehicle(vehicle->ID) : nullptr;
    if (!row || fighter.dodgeGauge < float(row->DodgeGaugeUsage)) return false;
    fighter.dodgeGauge -= float(row->DodgeGaugeUsage);
    CPData_NotifyMoveInfo4BS move{
        .PlayerPID = fighter.PID, .PosX = fighter.x, .PosZ = int16_t(fighter.z * 100), .State = 1};
    Broadcast(move, &fighter);
    move.Gauge = int16_t(fighter.dodgeGauge);
    if (fighter.peer) fighter.peer->SendProtocol(move);
    return true;
}

void Battle::Aim(Fighter& fighter, int32_t weaponID, const CPosition& direction, bool isFirst) {
    Broadcast(
        CPData_NotifyAimingInfo4BS{
            .PlayerPID = fighter.PID, .WeaponID = weaponID, .Pos = direction, .IsFirstAiming = isFirst},
        &fighter);
    if (isFirst) fighter.pull.begin = m_now;
    fighter.gaze = Normalized(Vector2(direction.X, direction.Z));
    if (IsFighting()) Alert(fighter, direction);
}

// Bots notice whoever aims at them, and leave to a player whom he aims at.
void Battle::Alert(const Fighter& shooter, const CPosition& direction) {
    Fighter* target = nullptr;
    float best = 20;  // so far beside somebody a line still seems to point at him
    for (auto& one : fighters) {
        const float x = one->x - shooter.x, z = one->z - shooter.z;
        const float beside =
            std::abs(x * direction.Z - z * direction.X) / std::max(0.01f, std::hypot(direction.X, direction.Z));
        if (one->team == shooter.team || !one->IsAlive() || x * direction.X + z * direction.Z <= 0 || beside > best)
            continue;
        best = beside;
        target = one.get();
    }
    if (target && shooter.account) target->claimedUntil = After(m_now, CLAIM_SECONDS);
    const auto bot = target ? m_bots.find(target->PID) : m_bots.end();
    if (bot != m_bots.end()) bot->second->Notice(m_now);
}

void Battle::Fire(Fighter& fighter, int32_t weaponID, const CPosition& direction) {
    Broadcast(CPData_NotifyFireInfo4BS{.PlayerPID = fighter.PID, .WeaponID = weaponID, .Pos = direction}, &fighter);
    if (fighter.account && !std::exchange(fighter.hasFired, true))
        Log(ELog::Debug, Format("Player {0} has fired in battle {1}", fighter.PID, number));
    const float held = float((m_now - fighter.pull.begin).TotalSeconds()) - DRAW_SECONDS;
    fighter.pull.charge =
        weaponID == int32_t(CommonDefine::eWeaponType::PHOTONCANNON) ? CommonDefine::ChargeShare(held) : 1;
    CBattleEquipInfo* weapon = fighter.FindEquip(weaponID);
    if (!weapon || weapon->Slot != EEquipSlot::ThrowWeapon || weapon->UsableCount <= 0) return;
    UseUp(fighter, *weapon);
    if (fighter.account) CountMission(*fighter.account, EMissionType::UseThrowWeapon, 1, weaponID);
}

void Battle::UseUp(Fighter& fighter, CBattleEquipInfo& item) {
    --item.UsableCount;
    --item.Count;
    CEquipInfo* stock = fighter.account ? fighter.account->FindEquip(item.ID) : nullptr;
    if (stock && stock->Count > 0) --stock->Count;
    ShowEquip(fighter, item);
}

bool Battle::CanUse(const Fighter& fighter, const CBattleEquipInfo& weapon) const {
    const CRefWeapon* row = DataManager::GetRefWeapon(weapon.ID);
    const auto rest = fighter.spent.find(weapon.ID);
    return row && (rest == fighter.spent.end() || rest->second <= m_now) &&
           CommonDefine::CanUseWeapon(*row, weapon.UsableCount, fighter.state == EBattlePlayerState::Escape);
}

void Battle::ChangeWeapon(Fighter& fighter, int32_t weaponID) {
    if (fighter.state == EBattlePlayerState::Dead) return;
    fighter.weaponID = weaponID;
    Broadcast(CPData_NotifyChangeWeaponInfo4BS{.PlayerPID = fighter.PID, .WeaponID = weaponID}, &fighter);
}

bool Battle::CanRaiseShield(Fighter& fighter) const {
    return fighter.state == EBattlePlayerState::Battle && fighter.shieldReady <= m_now &&
           !fighter.status.IsHeld(m_now) && fighter.Stat(EEquipSlot::Shield, EEquipStat::Durability) > 0;
}

void Battle::RaiseShield(Fighter& fighter, bool isUp) {
    const bool mayRaise = fighter.IsAlive() && fighter.Stat(EEquipSlot::Shield, EEquipStat::Durability) > 0;
    if (fighter.isShieldUp == isUp || (isUp && !mayRaise)) return;
    fighter.isShieldUp = isUp;
    const double holding = fighter.Stat(EEquipSlot::Shield, EEquipStat::HoldingTime) * 0.001;
    Broadcast(
        CPData_NotifyActivateShieldInfo{
            .PID = fighter.PID, .IsActivated = isUp, .ExpireTime = isUp ? After(m_now, holding) : DateTime{}},
        &fighter);
    if (isUp) return;
    // While it rests it is mended.
    const double rest = fighter.Stat(EEquipSlot::Shield, EEquipStat::ReuseCooltime) * 0.001;
    fighter.shieldReady = After(m_now, rest);
    Later(rest, [this, pid = fighter.PID] {
        Fighter* owner = Find(pid);
        CBattleEquipInfo* shield = owner->EquipIn(EEquipSlot::Shield);
        const int32_t whole = shield ? owner->WholeDurability(*shield) : 0;
        if (owner->isShieldUp || !owner->IsAlive() || !whole) return;
        if (std::exchange(StatOf(*shield, EEquipStat::Durability), whole) != whole) ShowEquip(*owner, *shield);
    });
}

// Who has lost his vehicle, once in the life of each helper.
bool Battle::CanHelp(const Fighter& helper, const Fighter& mate) const {
    return &helper != &mate && helper.team == mate.team && helper.IsAlive() &&
           mate.state == EBattlePlayerState::Escape && !helper.helped.contains(mate.PID);
}

void Battle::Help(Fighter& helper, int64_t requesterPID, EHelpGaugeState help) {
    Fighter* requester = Find(requesterPID);
    if (!requester || !IsFighting() || (help != EHelpGaugeState::Abort && !CanHelp(helper, *requester))) return;
    CPData_NotifyChargingHelpGauage4BS news{
        .HelperPID = helper.PID, .RequesterPID = requesterPID, .HelpGaugeState = help};
    if (help == EHelpGaugeState::Complete) {
        const CBattleEquipInfo* armor = requester->EquipIn(EEquipSlot::Armor);
        const CRefArmorLVup* row = armor ? DataManager::GetRefArmorLVup(armor->ID, armor->Level) : nullptr;
        news.RecoveryHP = std::min(row ? row->HelpHP : 0, requester->maxHP - requester->hp);
        requester->hp += news.RecoveryHP;
        helper.helped.insert(requesterPID);
        ++helper.helps;
    }
    Broadcast(news);
}

// -- each moment

void Battle::Update(DateTime time) {
    m_now = time;
    while (!m_later.empty() && m_later.begin()->first <= time) {
        const auto work = std::move(m_later.begin()->second);
        m_later.erase(m_later.begin());
        work();
    }
    // Whoever is away is not waited for.
    const bool isReady = std::ranges::all_of(fighters, [](const auto& one) { return one->isReady || !one->IsHere(); });
    const bool isHere = std::ranges::any_of(fighters, [](const auto& one) { return one->IsHere(); });
    if (phase == EPhase::Loading && isReady && isHere) Start();
    if (!IsFighting() || time < m_begin) return;

    for (auto& [pid, bot] : m_bots) bot->Update(time);
    if (time - m_dodgeTime >= Span::OfSeconds(GAUGE_SECONDS)) {
        m_dodgeTime = time;
        FillDodgeGauges();
    }
    CheckTime();
}

void Battle::FillDodgeGauges() {
    const auto most = float(DataManager::GetRefCommonconfigValueToInt("DodgeGaugeMax"));
    for (auto& one : fighters) {
        const CBattleEquipInfo* vehicle = one->EquipIn(EEquipSlot::Vehicle);
        const CRefVehicle* row = vehicle ? DataManager::GetRefVehicle(vehicle->ID) : nullptr;
        if (!row || one->dodgeGauge >= most) continue;
        one->dodgeGauge = std::min(most, one->dodgeGauge + float(row->DodgeGaugeRechargeAmount * GAUGE_SECONDS));
        if (one->peer)
            one->peer->SendProtocol(CPData_NotifyMoveInfo4BS{.PlayerPID = one->PID, .Gauge = int16_t(one->dodgeGauge)});
    }
}

}  // namespace Practice
