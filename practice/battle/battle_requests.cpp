#include "practice/battle/battle_server.h"
#include "practice/lobby/chests.h"
#include "practice/lobby/gifts.h"
#include "practice/lobby/shop.h"
#include "practice/refusal.h"

namespace Practice {

namespace {
using Guest = BattleServer::Guest;
using Row = std::pair<const EProtocolID, BattleServer::Request>;

Row On(EProtocolID id, void (*operation)(Guest&)) {
    return {id, [operation](Guest& guest, const CMessage&) { operation(guest); }};
}
template <class Record>
Row On(void (*operation)(Guest&, const Record&)) {
    return {Record::DeclaredID, [operation](Guest& guest, const CMessage& message) {
                operation(guest, message.ToProtocolData<Record>(guest.peer.CryptoSharedKey()).value_or(Record{}));
            }};
}

void ShowGoods(Guest& guest) {
    const Account& account = *guest.fighter.account;
    guest.peer.SendProtocol(CPData_NotifyMoneyInfo4BS{.Gold = account.gold, .Cash = account.cash});
    guest.peer.SendProtocol(CPData_NotifyEquipInfo4BS{.Equips = account.equips});
    guest.peer.SendProtocol(CPData_NotifyGiftInfo4BS{.GiftInfos = account.gifts});
}

void CheckIAP(Guest& guest, const CPData_CheckIAPReq4BS& request) {
    const CPData_CheckIAPAck answer = AllowPurchase(*guest.fighter.account, request.ProductID);
    guest.peer.SendProtocol(CPData_CheckIAPAck4BS{.Result = answer.Result, .Token = answer.Token});
}

// Returns the answer of `work`, or DATABASE_ERROR if its changes could not be saved.
template <class Work>
auto ChangeAccount(Guest& guest, Work work) {
    Accounts::Step step(guest.accounts);
    step.Include(*guest.fighter.account);
    auto answer = work(*guest.fighter.account);
    if (!step.Commit()) answer = Refusal{EErrorCode::DATABASE_ERROR};
    ShowGoods(guest);
    return answer;
}

void BuyProduct(Guest& guest, const CPData_BuyProductReq4BS& request) {
    const CIAPInfo info{.Token = request.Token, .StoreType = request.StoreType, .Receipt = request.Receipt};
    const auto purchase =
        ChangeAccount(guest, [&](Account& account) { return Buy(guest.accounts, account, request.ProductID, info); });
    if (!purchase.bonus.empty())
        guest.peer.SendProtocol(CPData_NotifyPurchaseEvent4BS{.PurchaseEvents = purchase.bonus});
    guest.peer.SendProtocol(CPData_BuyProductAck4BS{.Result = purchase.Result});
}

void RecvGift(Guest& guest, const CPData_RecvGiftReq4BS& request) {
    auto answer = ChangeAccount(guest, [&](Account& account) {
        std::optional<CChestRewardInfo> chest;
        return CPData_RecvGiftAck4BS{.ErrorCode = ReceiveGift(account, request.GiftID, chest)};
    });
    answer.RecvedGiftID = request.GiftID;
    guest.peer.SendProtocol(answer);
}

void OpenReserved(Guest& guest, const CPData_OpenReserveWinChestReq& request) {
    const auto answer =
        ChangeAccount(guest, [&](Account& account) { return OpenReservedChest(account, request.Options); });
    // Unlike in the lobby, the client blocks its screen until an answer arrives.
    guest.peer.SendProtocol(
        CPData_OpenReserveWinChestAck{.ErrorCode = answer ? answer->ErrorCode : EErrorCode::SUCCESS,
                                      .ChestRewardInfo = answer ? answer->ChestRewardInfo : std::nullopt});
}
}  // namespace

const std::map<EProtocolID, BattleServer::Request>& BattleServer::Requests() {
    static const std::map<EProtocolID, Request> all = {
        On(C2BSProtocol::NotifyCompleteReadyToStartBattleField, [](Guest& g) { g.battle.BeReady(g.fighter); }),
        On<CPData_NotifySyncPos>([](Guest& g, const auto& r) { g.battle.Move(g.fighter, r.Pos.X, r.Pos.Z); }),
        On<CPData_NotifyAimingInfo>(
            [](Guest& g, const auto& r) { g.battle.Aim(g.fighter, r.WeaponID, r.Pos, r.IsFirstAiming); }),
        On<CPData_NotifyFireInfo>([](Guest& g, const auto& r) { g.battle.Fire(g.fighter, r.WeaponID, r.Pos); }),
        On<CPData_NotifyHitInfo>([](Guest& g, const auto& r) { g.battle.Hit(g.fighter, r); }),
        On<CPData_NotifyActivateShield>([](Guest& g, const auto& r) { g.battle.RaiseShield(g.fighter, r.IsActivate); }),
        On<CPData_NotifyChargingHelpGauge>(
            [](Guest& g, const auto& r) { g.battle.Help(g.fighter, r.RequesterPID, r.HelpGaugeState); }),
        On<CPData_UseConsumableReq>([](Guest& g, const auto& r) {
            g.peer.SendProtocol(CPData_UseConsumableAck{.Result = g.battle.UseConsumable(g.fighter, r.WeaponID)});
        }),
        On<CPData_NotifyChangeWeaponInfo>(
            [](Guest& g, const auto& r) { g.battle.ChangeWeapon(g.fighter, r.WeaponID); }),
        On(C2BSProtocol::NotifyTouchInStun, [](Guest&) {}),  // each client counts a stun down by itself
        On<CPData_NotifyUseDodge>([](Guest& g, const auto&) { g.battle.Dodge(g.fighter); }),
        On<CPData_NotifyClientPosInfo4BS>([](Guest& g, const auto& r) {
            if (r.Pos == EClientPos::BattleIntro) g.battle.OnSceneShown();
        }),
        On(&OpenReserved),
        On(&CheckIAP),
        On(&BuyProduct),
        On(&RecvGift),
    };
    return all;
}

}  // namespace Practice
