#include "practice/battle/battle.h"

#include <algorithm>
#include <cmath>

#include "core/log.h"
#include "core/text.h"
#include "practice/lobby/rules.h"

namespace Practice {

Fighter* Battle::Find(int64_t pid) {
    for (auto& one : fighters)
        if (one->PID == pid) return one.get();
    return nullptr;
}

void Battle::Tell(IProtocolData record, const Fighter* except) {
    for (auto& one : fighters)
        if (one->peer && one.get() != except) one->peer->SendProtocol(record);
}
void Battle::Tell(EProtocolID id) {
    for (auto& one : fighters)
        if (one->peer) one->peer->SendProtocol(id);
}

void Battle::Later(double seconds, std::function<void()> work) {
    m_later.emplace(After(m_now, seconds), std::move(work));
}

// -- what everybody sees

void Battle::Move(Fighter& fighter, float x, float z) {
    if (!std::isfinite(x) || !std::isfinite(z)) return;
    fighter.x = std::clamp(x, -1000.0f, 1000.0f);
    fighter.z = std::clamp(z, -320.0f, 320.0f);
    Tell(CPData_NotifyMoveInfo4BS{.PlayerPID = fighter.PID, .PosX = fighter.x, .PosZ = int16_t(fighter.z * 100)},
         &fighter);
}

void Battle::Dodge(Fighter& fighter) {
    const CBattleEquipInfo* vehicle = fighter.EquipIn(EEquipSlot::Vehicle);
    const CRefVehicle* row = vehicle ? DataManager::GetRefVehicle(vehicle->ID) : nullptr;
    if (!row || fighter.dodgeGauge < float(row->DodgeGaugeUsage)) return;
    fighter.dodgeGauge -= float(row->DodgeGaugeUsage);
    CPData_NotifyMoveInfo4BS move{
        .PlayerPID = fighter.PID, .PosX = fighter.x, .PosZ = int16_t(fighter.z * 100), .State = 1};
    Tell(move, &fighter);
    move.Gauge = int16_t(fighter.dodgeGauge);
    if (fighter.peer) fighter.peer->SendProtocol(move);
}

void Battle::Aim(Fighter& fighter, int32_t weaponID, const CPosition& direction, bool isFirst) {
    Tell(
        CPData_NotifyAimingInfo4BS{
            .PlayerPID = fighter.PID, .WeaponID = weaponID, .Pos = direction, .IsFirstAiming = isFirst},
        &fighter);
    if (IsFighting()) Watch(fighter, direction);
}

void Battle::Fire(Fighter& fighter, int32_t weaponID, const CPosition& direction) {
    Tell(CPData_NotifyFireInfo4BS{.PlayerPID = fighter.PID, .WeaponID = weaponID, .Pos = direction}, &fighter);
    if (fighter.account && !std::exchange(fighter.hasFired, true))
        Log(ELog::Debug, Format("Player {0} has fired in battle {1}", fighter.PID, number));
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

void Battle::ChangeWeapon(Fighter& fighter, int32_t weaponID) {
    if (fighter.state == EBattlePlayerState::Dead) return;
    fighter.weaponID = weaponID;
    Tell(CPData_NotifyChangeWeaponInfo4BS{.PlayerPID = fighter.PID, .WeaponID = weaponID}, &fighter);
}

void Battle::RaiseShield(Fighter& fighter, bool isUp) {
    const bool mayRaise = fighter.IsAlive() && fighter.Stat(EEquipSlot::Shield, EEquipStat::Durability) > 0;
    if (fighter.isShieldUp == isUp || (isUp && !mayRaise)) return;
    fighter.isShieldUp = isUp;
    const double holding = fighter.Stat(EEquipSlot::Shield, EEquipStat::HoldingTime) * 0.001;
    Tell(
        CPData_NotifyActivateShieldInfo{
            .PID = fighter.PID, .IsActivated = isUp, .ExpireTime = isUp ? After(m_now, holding) : DateTime{}},
        &fighter);
    if (isUp) return;
    // While it rests it is mended.
    Later(fighter.Stat(EEquipSlot::Shield, EEquipStat::ReuseCooltime) * 0.001, [this, pid = fighter.PID] {
        Fighter* owner = Find(pid);
        CBattleEquipInfo* shield = owner->EquipIn(EEquipSlot::Shield);
        const int32_t whole = shield ? WholeDurability(*shield) : 0;
        if (owner->isShieldUp || !owner->IsAlive() || !whole) return;
        if (std::exchange(StatOf(*shield, EEquipStat::Durability), whole) != whole) ShowEquip(*owner, *shield);
    });
}

void Battle::Help(Fighter& helper, int64_t requesterPID, EHelpGaugeState help) {
    Fighter* requester = Find(requesterPID);
    if (!requester || requester->team != helper.team || !requester->IsAlive() || !IsFighting()) return;
    CPData_NotifyChargingHelpGauage4BS news{
        .HelperPID = helper.PID, .RequesterPID = requesterPID, .HelpGaugeState = help};
    if (help == EHelpGaugeState::Complete) {
        const CBattleEquipInfo* armor = requester->EquipIn(EEquipSlot::Armor);
        const CRefArmorLVup* row = armor ? DataManager::GetRefArmorLVup(armor->ID, armor->Level) : nullptr;
        news.RecoveryHP = std::min(row ? row->HelpHP : 0, requester->maxHP - requester->hp);
        requester->hp += news.RecoveryHP;
        ++helper.helps;
    }
    Tell(news);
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
    const bool isReady = std::ranges::all_of(fighters, [](const auto& one) { return one->isReady || !one->peer; });
    const bool isHere = std::ranges::any_of(fighters, [](const auto& one) { return one->peer; });
    if (phase == EPhase::Loading && isReady && isHere) Start();
    if (!IsFighting() || time < m_begin) return;

    for (auto& one : fighters)
        if (!one->account) MoveBot(*one, m_brains[one->PID]);
    if (time - m_dodgeTime >= Span::OfSeconds(0.5)) {
        m_dodgeTime = time;
        for (auto& one : fighters) {
            const CBattleEquipInfo* vehicle = one->EquipIn(EEquipSlot::Vehicle);
            const CRefVehicle* row = vehicle ? DataManager::GetRefVehicle(vehicle->ID) : nullptr;
            const auto most = float(DataManager::GetRefCommonconfigValueToInt("DodgeGaugeMax"));
            if (!row || one->dodgeGauge >= most) continue;
            one->dodgeGauge = std::min(most, one->dodgeGauge + float(row->DodgeGaugeRechargeAmount) * 0.5f);
            if (one->peer)
                one->peer->SendProtocol(
                    CPData_NotifyMoveInfo4BS{.PlayerPID = one->PID, .Gauge = int16_t(one->dodgeGauge)});
        }
    }
    CheckTime();
}

}  // namespace Practice
