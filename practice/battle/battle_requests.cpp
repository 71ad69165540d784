/*
 * Turns the messages of a client that has logged in to a battle into calls on that battle or on
 * the player's account. BattleServer::OnMessage looks up the message's ID in the table of
 * RequestHandlers and passes the entry a Client, which ties together the peer, battle, fighter and
 * accounts. Fight messages go straight to the Battle, while purchases, gifts and reserved chests
 * pass through ChangeAccount, which tries to save before the client gets its answer. The login has
 * no entry, because a Client exists only after it.
 */
#include "practice/battle/battle_server.h"
#include "practice/lobby/chests.h"
#include "practice/lobby/gifts.h"
#include "practice/lobby/shop.h"
#include "practice/refusal.h"

namespace Practice {

namespace {
using Client = BattleServer::Client;
using HandlerEntry = std::pair<const EProtocolID, BattleServer::RequestHandler>;

// For messages whose content doesn't matter. The ID must be given, since there is no Record to
// take it from.
HandlerEntry Route(EProtocolID id, void (*operation)(Client&)) {
    return {id, [operation](Client& client, const CMessage&) { operation(client); }};
}
// Takes the ID from Record, so an entry can't pair an ID with the wrong type. Named functions let
// Record be deduced; lambdas with `const auto&` need it spelled out.
template <class Record>
HandlerEntry Route(void (*operation)(Client&, const Record&)) {
    return {Record::DeclaredID, [operation](Client& client, const CMessage& message) {
                // A payload that can't be converted arrives as a default Record, so every
                // operation must cope with default field values.
                operation(client, message.ToProtocolData<Record>(client.peer.CryptoSharedKey()).value_or(Record{}));
            }};
}

void SendGoods(Client& client) {
    // Never null here: OnLogin refuses fighters without an account before it creates a Client.
    const Account& account = *client.fighter.account;
    client.peer.SendProtocol(CPData_NotifyMoneyInfo4BS{.Gold = account.gold, .Cash = account.cash});
    client.peer.SendProtocol(CPData_NotifyEquipInfo4BS{.Equips = account.equips});
    client.peer.SendProtocol(CPData_NotifyGiftInfo4BS{.GiftInfos = account.gifts});
}

void CheckIAP(Client& client, const CPData_CheckIAPReq4BS& request) {
    const CPData_CheckIAPAck answer = AllowPurchase(*client.fighter.account, request.ProductID);
    client.peer.SendProtocol(CPData_CheckIAPAck4BS{.Result = answer.Result, .Token = answer.Token});
}

// Returns the answer of `work`, or DATABASE_ERROR if its changes could not be saved.
template <class Work>
auto ChangeAccount(Client& client, Work work) {
    // The account must be included before `work` changes it. The type that `work` returns must
    // accept a Refusal, which replaces the whole answer if Commit fails.
    Accounts::Transaction changes(client.accounts);
    changes.Include(*client.fighter.account);
    auto answer = work(*client.fighter.account);
    if (!changes.Commit()) answer = Refusal{EErrorCode::DATABASE_ERROR};
    // Sent after Commit whether or not it succeeded, and before the caller's Ack, so the client
    // already has the current goods when the answer arrives.
    SendGoods(client);
    return answer;
}

void BuyProduct(Client& client, const CPData_BuyProductReq4BS& request) {
    const CIAPInfo info{.Token = request.Token, .StoreType = request.StoreType, .Receipt = request.Receipt};
    const auto purchase =
        ChangeAccount(client, [&](Account& account) { return Buy(client.accounts, account, request.ProductID, info); });
    if (!purchase.bonusGifts.empty())
        client.peer.SendProtocol(CPData_NotifyPurchaseEvent4BS{.PurchaseEvents = purchase.bonusGifts});
    client.peer.SendProtocol(CPData_BuyProductAck4BS{.Result = purchase.Result});
}

void RecvGift(Client& client, const CPData_RecvGiftReq4BS& request) {
    std::optional<CChestRewardInfo> openedChest;
    auto answer = ChangeAccount(client, [&](Account& account) {
        return CPData_RecvGiftAck4BS{.ErrorCode = ReceiveGift(account, request.GiftID, openedChest)};
    });
    // Set only now, because a failed Commit replaces the answer and would lose an ID set earlier.
    answer.RecvedGiftID = request.GiftID;
    // `openedChest` lives outside the answer and stays filled when Commit fails, so the error code
    // must be checked too. Otherwise the client would show rewards that weren't saved.
    if (openedChest && answer.ErrorCode == EErrorCode::SUCCESS)
        client.peer.SendProtocol(CPData_OpenChestAck{.ChestRewardInfo = openedChest});
    client.peer.SendProtocol(answer);
}

void OpenReservedWinChest(Client& client, const CPData_OpenReserveWinChestReq& request) {
    const auto answer =
        ChangeAccount(client, [&](Account& account) { return OpenReservedChest(account, request.Options); });
    // `answer` is null if the player only accepted the content. The client still needs the Ack to unblock touches.
    client.peer.SendProtocol(
        CPData_OpenReserveWinChestAck{.ErrorCode = answer ? answer->ErrorCode : EErrorCode::SUCCESS,
                                      .ChestRewardInfo = answer ? answer->ChestRewardInfo : std::nullopt});
}
}  // namespace

const std::map<EProtocolID, BattleServer::RequestHandler>& BattleServer::RequestHandlers() {
    // Built once, at the first call. IDs must be unique: of two routes with the same ID, the map
    // would silently keep one.
    static const std::map<EProtocolID, RequestHandler> handlers = {
        Route(C2BSProtocol::NotifyCompleteReadyToStartBattleField, [](Client& c) { c.battle.OnReady(c.fighter); }),
        Route<CPData_NotifySyncPos>([](Client& c, const auto& r) {
            // Only X and Z are passed on; the height is dropped.
            c.battle.FollowClient(c.fighter, {r.Pos.X, r.Pos.Z});
        }),
        Route<CPData_NotifyAimingInfo>(
            [](Client& c, const auto& r) { c.battle.Aim(c.fighter, r.WeaponID, r.Pos, r.IsFirstAiming); }),
        Route<CPData_NotifyFireInfo>([](Client& c, const auto& r) { c.battle.Fire(c.fighter, r.WeaponID, r.Pos); }),
        Route<CPData_NotifyHitInfo>([](Client& c, const auto& r) { c.battle.Hit(c.fighter, r); }),
        Route<CPData_NotifyActivateShield>(
            [](Client& c, const auto& r) { c.battle.SetClientsShieldUp(c.fighter, r.IsActivate); }),
        Route<CPData_NotifyChargingHelpGauge>(
            [](Client& c, const auto& r) { c.battle.SetHelpState(c.fighter, r.RequesterPID, r.HelpGaugeState); }),
        Route<CPData_UseConsumableReq>([](Client& c, const auto& r) {
            c.peer.SendProtocol(CPData_UseConsumableAck{.Result = c.battle.UseConsumable(c.fighter, r.WeaponID)});
        }),
        Route<CPData_NotifyChangeWeaponInfo>(
            [](Client& c, const auto& r) { c.battle.ChangeWeapon(c.fighter, r.WeaponID); }),
        Route(C2BSProtocol::NotifyTouchInStun, [](Client& c) { c.battle.ShortenStun(c.fighter); }),
        Route<CPData_NotifyUseDodge>([](Client& c, const auto& r) {
            // Other states, such as 0 or 3, are ignored without an answer.
            if (r.State == 1 || r.State == 2) c.battle.DodgeForClient(c.fighter, r.State);
        }),
        Route<CPData_NotifyClientPosInfo4BS>([](Client& c, const auto& r) {
            // The client reports its progress through the scenes; positions other than these three
            // change nothing here.
            if (r.Pos == EClientPos::BattleIntro) c.battle.OnSceneShown(c.fighter);
            if (r.Pos == EClientPos::BattleInGame) c.battle.OnDriving(c.fighter);
            if (r.Pos == EClientPos::BattleResult) c.fighter.hasSeenResult = true;
        }),
        Route(&OpenReservedWinChest),
        Route(&CheckIAP),
        Route(&BuyProduct),
        Route(&RecvGift),
    };
    return handlers;
}

}  // namespace Practice
