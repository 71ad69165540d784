/*
 * Passes match and battle messages on to the events that the match screens and the battle listen
 * to, and steps in only where the player must see an error or touches must be unblocked. It also
 * clears these events between users, and builds empty messages and placeholder equipment. That
 * equipment has level 1 and takes its weapon stats from the reference tables if they are loaded.
 */
#include "game/managers/network/quelto_network.h"
#include "game/connection/network_manager.h"
#include "game/managers/network/unit_control.h"
#include "game/managers/state/account_manager.h"
#include "game/refdata/data_manager.h"
#include "game/rules/common_define.h"
#include "game/screens/ui_popup_panel_manager.h"

// Forwards nearly all messages unchanged; the match screens and the battle handle them.
void QueltoNetwork::SubscribeBattleNotices() {
    CNetworkManager& manager = CNetworkManager::Instance();
// BATTLE_NOTICES expands this once for each of its entries. Only the last two arguments matter
// here, so a new entry in that list is forwarded without a change to this method.
#define FORWARD_NOTICE(record, handler, event, notice) Forward(manager.event, notice);
    BATTLE_NOTICES(FORWARD_NOTICE)
#undef FORWARD_NOTICE
    Forward(manager.MatchAckEvent, OnMatchAck);
    Forward(manager.NotifyMatchInfoEvent, OnNotifyMatchInfo);
    Forward(manager.NotifyReadyToStartBattleFieldEvent, OnNotifyReadyToStartBattleField);
    Forward(manager.NotifyStartSuddenDeathEvent, OnNotifyStartSuddenDeath);

    // After a failure, OnNotifyEndBattleFieldInfo isn't raised. OnBattleErrorConfirmed follows
    // instead, once the player has confirmed the error.
    On(manager.NotifyEndBattleFieldInfoEvent, [this](const CPData_NotifyEndBattleFieldInfo& data) {
        if (data.ErrorCode == EErrorCode::SUCCESS)
            OnNotifyEndBattleFieldInfo(data);
        else
            UIPopupPanelManager::Instance().AskToConfirmError(int(data.ErrorCode),
                                                              [] { Instance().OnBattleErrorConfirmed(); });
    });
    On(manager.OpenReserveWinChestAckEvent, [this](const CPData_OpenReserveWinChestAck& data) {
        UIPopupPanelManager& screens = UIPopupPanelManager::Instance();
        screens.CloseTouchDefence();
        if (data.ErrorCode != EErrorCode::SUCCESS) screens.SetNoticeError(int(data.ErrorCode));
        // Raised after a failure too, so listeners must check the code before they use the reward.
        OnOpenReserveWinChestAck(data.ChestRewardInfo, data.ErrorCode);
    });
}

void QueltoNetwork::ResetDelegates() {
    // The cast limits the assignment to the base class: all its events lose their subscribers,
    // while the connection's state stays.
    static_cast<ServerAnswers&>(*this) = {};
    ResetBattleNotices();
    // Must come last, because the lines above also removed the account manager's own
    // subscriptions.
    AccountManager::Instance().Subscribe(*this);
}

// -- creating empty messages and placeholder equipment

UnitControl QueltoNetwork::Packet(CommonDefine::ePacket type) { return UnitControl(type); }
CPData_NotifyHitInfo QueltoNetwork::NewHit() { return {.HitPos = {0, 0, 0}}; }

std::vector<CBattleEquipInfo> QueltoNetwork::CreateDummyEquipInfos(const std::vector<int32_t>& ids) {
    static const std::vector<int32_t> STARTING_ITEMS{0,       1000000, 1000002, 1000010, 2000000,
                                                     3000011, 4000000, 5000000, 6000000};
    // This and STARTING_ITEMS are indexed by the value of EEquipSlot, so both must change together
    // with that enum.
    static constexpr EEquipType TYPES_BY_SLOT[] = {EEquipType::None,   EEquipType::Weapon,  EEquipType::Weapon,
                                                   EEquipType::Weapon, EEquipType::Helmet,  EEquipType::Armor,
                                                   EEquipType::Shield, EEquipType::Vehicle, EEquipType::Weapon};
    // A list that doesn't reach the Consumable slot is replaced as a whole, not filled up.
    const std::vector<int32_t>& idsBySlot = ids.size() > size_t(EEquipSlot::Consumable) ? ids : STARTING_ITEMS;
    std::vector<CBattleEquipInfo> equips;
    for (int slot = int(EEquipSlot::Weapon1); slot <= int(EEquipSlot::Consumable); ++slot) {
        const int32_t id = idsBySlot[size_t(slot)];
        equips.push_back({.Type = TYPES_BY_SLOT[slot],
                          .Slot = EEquipSlot(slot),
                          .ID = id,
                          .Level = 1,
                          .Count = 1,
                          .Stats = CreateDummyStatInfos(id)});
    }
    return equips;
}

std::vector<CEquipStatInfo> QueltoNetwork::CreateDummyStatInfos(int32_t equipID) {
    using enum EEquipStat;
    std::vector<CEquipStatInfo> stats;
    for (EEquipStat type :
         {Attack, Defence, Durability, Absorption, MinMoveSpeed, MaxMoveSpeed, ReuseCooltime, ReloadCooltime,
          HoldingTime, RushSpeed, ShootingDelay, ConsecutiveDelay, ConsecutiveCount, TouchHoldConsecutiveDelay})
        stats.push_back({type, 1});

    // The tables are consulted only once loaded. Without a weapon row for this ID, each stat stays
    // at 1.
    const CRefWeapon* weapon = DataManager::Instance().IsLoaded() ? DataManager::GetRefWeapon(equipID) : nullptr;
    if (!weapon) return stats;
    const auto setStat = [&](EEquipStat type, int value) {
        // The result of the search isn't checked, so `type` must be in the list above.
        std::ranges::find(stats, type, &CEquipStatInfo::Type)->Value = value;
    };
    // Level 1 matches the level that CreateDummyEquipInfos sets. Without such a row, Attack stays
    // at 1.
    if (const CRefWeaponLVup* level = DataManager::GetRefWeaponLVup(equipID, 1)) setStat(Attack, level->Attack);
    setStat(ReloadCooltime, weapon->ReloadCooltime);
    setStat(ShootingDelay, weapon->ShootingDelay);
    setStat(ConsecutiveDelay, weapon->ConsecutiveDelay);
    setStat(ConsecutiveCount, weapon->ConsecutiveCount);
    setStat(TouchHoldConsecutiveDelay, weapon->TouchHoldConsecutiveDelay);
    return stats;
}
