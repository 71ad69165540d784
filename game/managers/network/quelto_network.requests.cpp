/*
 * Turns method calls into protocol records and hands them to CNetworkManager. All requests go
 * through Send, except those for matching, which call CNetworkManager directly. Send reports
 * whether the record went out and, if asked, blocks touches until the answer. Requests that exist
 * for both kinds of server choose their record by ServerType() at the moment of the call. Some
 * requests first change local state, and that must stay ahead of the send. What the server decides
 * comes back later through the events of ServerAnswers and BattleNotices; a returned bool only
 * tells whether the request was sent.
 */
#include "game/managers/network/quelto_network.h"
#include "game/connection/network_manager.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/chest_manager.h"
#include "game/refdata/data_manager.h"
#include "game/rules/positions.h"
#include "game/screens/answers.h"
#include "game/screens/ui_popup_panel_manager.h"

// Requests for another kind of server are dropped. They must not block touches, since no answer would unblock them.
template <class Request>
bool QueltoNetwork::Send(const Request& request, BlocksTouches isBlockingTouches) {
    // The result is used twice: it decides about the touch block, and it goes back to callers such
    // as PlayRouletteReq, whose own callers must know when no answer will come.
    const bool isSent = CNetworkManager::Instance().SendProtocol(request);
    if (isSent && isBlockingTouches) UIPopupPanelManager::Instance().OpenTouchDefence();
    return isSent;
}

// -- equipment and chests

void QueltoNetwork::AttachEquipReq(EEquipSlot slot, int32_t equipID) {
    Send(CPData_AttachEquipReq{.Slot = slot, .EquipID = equipID}, BLOCKING_TOUCHES);
}
void QueltoNetwork::LevelUpEquipReq(int32_t equipID) {
    Send(CPData_LevelUpEquipReq{.EquipID = equipID}, BLOCKING_TOUCHES);
}
bool QueltoNetwork::BuyEquipReq(int32_t equipID, int32_t unlockArenaID, int32_t count) {
    // Unlike BuyWeaponReq, this leaves touches free while the answer is pending, so the caller has
    // to reckon with further input in the meantime.
    return Send(CPData_BuyEquipReq{.EquipID = equipID, .UnlockArenaID = unlockArenaID, .TryCount = count});
}
void QueltoNetwork::BuyWeaponReq(int32_t weaponID, int32_t count) {
    Send(CPData_BuyWeaponReq{.WeaponID = weaponID, .BuyCount = count}, BLOCKING_TOUCHES);
}
bool QueltoNetwork::PlayRouletteReq(int32_t rouletteID) {
    // On false, touches haven't been blocked either, so the caller can carry on at once.
    return Send(CPData_PlayRouletteReq{.RouletteID = rouletteID}, BLOCKING_TOUCHES);
}
void QueltoNetwork::OpenChestReq(EChestType type, uint8_t slot, EOpenChestOptions options, NoAnswer expectsNoAnswer) {
    // The flag is inverted here: NO_ANSWER becomes "don't block", because nothing would lift the
    // block later, while the default of false blocks touches.
    Send(CPData_OpenChestReq{.ChestType = type, .Slot = slot, .Options = options}, !expectsNoAnswer);
}
void QueltoNetwork::UnlockWinChestReq(uint8_t slot) { Send(CPData_UnlockWinChestReq{.Slot = slot}, BLOCKING_TOUCHES); }
void QueltoNetwork::ReduceOpenWinChestTimeReq(uint8_t slot) {
    // Saves the due reward with the chest's current OpenTime before the request leaves. The first
    // argument is 0 here, whereas RequestRewardVideoAds passes its count plus one. If no chest has
    // this slot, nothing is saved, but the request is still sent.
    for (const CWinChestInfo& chest : ChestManager::Instance().GetListWinChestInfo())
        if (chest.Slot == slot) AccountManager::Instance().SaveDueVideoReward(0, chest.OpenTime);
    Send(CPData_ReduceOpenWinChestTimeReq{.Slot = slot}, BLOCKING_TOUCHES);
}

// -- shop

bool QueltoNetwork::CheckIAPReq(int32_t productID) {
    // The battle server has its own record for this check. Any other server type gets the general
    // one below.
    if (ServerType() == EServerType::Battle) return Send(CPData_CheckIAPReq4BS{.ProductID = productID});
    return Send(CPData_CheckIAPReq{.ProductID = productID});
}

bool QueltoNetwork::BuyProductReq(int32_t productID, const std::string& token, const std::string& receipt,
                                  IsRestored isRestored) {
    // The battle record is filled without isRestored, so restored and new purchases look the same
    // there. Other servers receive the mark inside CIAPInfo, together with the token and the
    // receipt.
    if (ServerType() == EServerType::Battle)
        return Send(CPData_BuyProductReq4BS{
            .ProductID = productID, .StoreType = EStoreType::AOS, .Token = token, .Receipt = receipt});
    CIAPInfo info;
    info.Token = token;
    info.Receipt = receipt;
    info.IsRestore = isRestored;
    info.StoreType = EStoreType::AOS;
    return Send(CPData_BuyProductReq{.ProductID = productID, .IAPInfo = info});
}

void QueltoNetwork::DailyOfferReq() { Send(C2LSProtocol::DailyOfferReq); }
void QueltoNetwork::NonPurchase() { Send(C2LSProtocol::NonPurchaseReq); }

// -- social network

void QueltoNetwork::InterlockFacebookReq() {
    const FacebookManager& social = FacebookManager::Instance();
    // Takes the ID and names that FacebookManager holds at this moment, so they must be filled in
    // before the call.
    Send(CPData_InterlockFacebookReq{.FacebookUserID = social.FacebookID(),
                                     .FacebookFirstName = social.FacebookName(),
                                     .FacebookLastName = social.FacebookLastName()},
         BLOCKING_TOUCHES);
}
void QueltoNetwork::SearchInterlockedFacebookPlayerReq() {
    Send(CPData_SearchInterlockedFacebookPlayerReq{.FacebookUserID = FacebookManager::Instance().FacebookID()},
         BLOCKING_TOUCHES);
}
void QueltoNetwork::NotifySocialFriendFacebookInfo(const std::vector<FacebookFriend>& friends) {
    CPData_NotifySocialFriendFacebookInfo record;
    // Only the IDs are passed on, not the rest of each friend's data. An empty list still sends a
    // record, with no IDs in it.
    for (const FacebookFriend& entry : friends) record.FriendFacebookUserIDs.push_back(entry.facebookId);
    Send(record);
}
void QueltoNetwork::NotifyInviteFacebookFriendInfo(const std::vector<std::string>& facebookUserIDs,
                                                   const std::string&) {
    // The invitation text is ignored; the server learns only who was invited.
    Send(CPData_NotifyInviteFacebookFriendInfo{.InviteFacebookUserIDs = facebookUserIDs});
}
void QueltoNetwork::UpdatePrivacyInfoReq(const std::string& firstName, const std::string& lastName) {
    Send(CPData_UpdatePrivacyInfoReq{.FacebookFirstName = firstName, .FacebookLastName = lastName});
}
void QueltoNetwork::SendSocialGiftReq(const std::vector<int64_t>& friendPIDs) {
    Send(CPData_SendSocialGiftReq{.SendFriendPIDs = friendPIDs}, BLOCKING_TOUCHES);
}
void QueltoNetwork::RecvAndSendSocialGiftReq(int64_t friendPID) {
    Send(CPData_RecvAndSendSocialGiftReq{.FriendPID = friendPID}, BLOCKING_TOUCHES);
}
void QueltoNetwork::FacebookLikeRewardReq() { Send(C2LSProtocol::FacebookLikeRewardReq, BLOCKING_TOUCHES); }

void QueltoNetwork::RecvGiftReq(int64_t giftID) {
    // The reset has to precede the send. Done afterwards, it could wipe out a chest reward that
    // the answer has already delivered.
    ChestManager::Instance().ResetChestRewradInfo();
    if (ServerType() == EServerType::Battle)
        Send(CPData_RecvGiftReq4BS{.GiftID = giftID}, BLOCKING_TOUCHES);
    else
        Send(CPData_RecvGiftReq{.GiftID = giftID}, BLOCKING_TOUCHES);
}

// -- rankings, missions, settings

bool QueltoNetwork::SearchRankingRecord(ERankingType type) {
    return Send(CPData_SearchRankingRecordReq{.RankingType = type});
}
void QueltoNetwork::AnotherPlayerProfile(int64_t playerPID) {
    Send(CPData_AnotherPlayerProfileReq{.PlayerPID = playerPID}, BLOCKING_TOUCHES);
}
void QueltoNetwork::RefreshDailyMission() { Send(C2LSProtocol::NotifyRefreshDailyMission); }
void QueltoNetwork::CollectMissionReward(int32_t missionID) {
    Send(CPData_CollectMissionRewardReq{.MissionID = missionID});
}
void QueltoNetwork::RenewMission(int32_t missionID) { Send(CPData_RenewMissionReq{.MissionID = missionID}); }
void QueltoNetwork::RewardTrophyCollectReq(int32_t rewardID) {
    Send(CPData_RewardTrophyCollectReq{.RewardID = rewardID}, BLOCKING_TOUCHES);
}
void QueltoNetwork::UpdatePrivacyPolicyReq(bool isUnderAge16, int32_t birthYear, int32_t birthMonth) {
    // The record stores both numbers in 16 bits, and braces don't allow such a narrowing without
    // the explicit conversion. A year such as 2010 and the months 1 to 12 fit; 40000 would
    // silently turn into -25536.
    Send(
        CPData_UpdatePrivacyPolicyReq{
            .IsUnderAge16 = isUnderAge16, .BirthOfYear = int16_t(birthYear), .BirthOfMonth = int16_t(birthMonth)},
        BLOCKING_TOUCHES);
}
void QueltoNetwork::UpdateTargetedAdReq(bool wasAsked, bool isAllowed) {
    // The parameter wasAsked travels under the name IsEnterEntryPoint.
    Send(CPData_UpdateTargetedAdReq{.IsEnterEntryPoint = wasAsked, .IsAllowTargetedAd = isAllowed});
}
void QueltoNetwork::UpdateConfig(EPlayerConfig key, bool value) {
    Send(CPData_UpdateConfigReq{.Configkey = key, .ConfigValue = value});
}
void QueltoNetwork::NotifyTutorialStep(uint8_t step) { Send(CPData_NotifyTutorialStep{.Step = step}); }
void QueltoNetwork::RewardAdReq() { Send(C2LSProtocol::RewardAdReq); }
void QueltoNetwork::RequestRewardVideoAds() {
    AccountManager& account = AccountManager::Instance();
    // Saves the count that this video would reach: with a VideoRewardCount of 2, it saves 3 along
    // with the current reset time. As this happens before the send, the entry exists even if no
    // answer arrives.
    account.SaveDueVideoReward(account.VideoRewardCount + 1, account.VideoRewardResetTime);
    Send(C2LSProtocol::RewardVideoAdsReq, BLOCKING_TOUCHES);
}
void QueltoNetwork::RequestVideoAdsInfo() { Send(C2LSProtocol::VideoAdsInfoReq); }

void QueltoNetwork::NotifyClientPosInfo(EClientPos pos) {
    // Both branches report the same position; only the record type differs, since each kind of
    // server has its own.
    if (ServerType() == EServerType::Battle)
        Send(CPData_NotifyClientPosInfo4BS{.Pos = pos});
    else
        Send(CPData_NotifyClientPosInfo4LS{.Pos = pos});
}

// -- match and battle

void QueltoNetwork::MatchReq(int32_t arenaID) {
    const AccountManager& account = AccountManager::Instance();
    // The account's mode is only the starting value; the block below can replace it.
    EMatchMode mode = account.MatchMode;
    if (account.TotalPlayCount == 0) {  // the first battle of a player
        // The setting 0 forces KillMode and 1 forces CrownMode. Any other value keeps the
        // account's mode, so with 2 the first battle is played like later ones.
        const int tutorialMode = DataManager::GetRefCommonconfigValueToInt("TutorialMode");
        if (tutorialMode == 0) mode = EMatchMode::KillMode;
        if (tutorialMode == 1) mode = EMatchMode::CrownMode;
    }
    // This doesn't pass through Send, so no touch block is opened here and the caller doesn't
    // learn whether the request went out.
    CNetworkManager::Instance().Match(arenaID, mode);
}
void QueltoNetwork::MatchCancel() { CNetworkManager::Instance().MatchCancel(); }

void QueltoNetwork::CompleteReadyToStartReq() { Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField); }
void QueltoNetwork::MoveReq(Vector3 position) { Send(CPData_NotifySyncPos{.Pos = Utility::ToCPosition(position)}); }
void QueltoNetwork::AimingReq(int64_t, int32_t weaponID, Vector3 direction, bool isAimStart) {
    // The first parameter, the player's PID, is unnamed because the record has no use for it; the
    // same holds for firing, hits, weapon changes and the shield. The direction travels in the
    // field Pos, converted like a position.
    Send(CPData_NotifyAimingInfo{
        .WeaponID = weaponID, .Pos = Utility::ToCPosition(direction), .IsFirstAiming = isAimStart});
}
void QueltoNetwork::FireReq(int64_t, int32_t weaponID, Vector3 direction) {
    Send(CPData_NotifyFireInfo{.WeaponID = weaponID, .Pos = Utility::ToCPosition(direction)});
}
void QueltoNetwork::HitReq(int64_t, int32_t weaponID, EHitTarget target, int64_t victimPID, int32_t hitEquipID,
                           int32_t partsID, Vector3 offset) {
    // Designated initializers must follow the order in which the record declares its fields, so
    // HitPos stands before PartsID although the parameters come the other way round. HitReport
    // sends the same record type without going through this class, so a change to the record
    // concerns both places.
    Send(CPData_NotifyHitInfo{.WeaponID = weaponID,
                              .HitTarget = target,
                              .VictimPID = victimPID,
                              .HitEquipID = hitEquipID,
                              .HitPos = Utility::ToCPosition(offset),
                              .PartsID = partsID});
}
void QueltoNetwork::ChangeWeaponInfo(int64_t, int32_t weaponID) {
    Send(CPData_NotifyChangeWeaponInfo{.WeaponID = weaponID});
}
void QueltoNetwork::ShieldReq(int64_t, bool isActive) { Send(CPData_NotifyActivateShield{.IsActivate = isActive}); }
void QueltoNetwork::HelpReq(int64_t requesterPID, EHelpGaugeState state) {
    // Here the PID is part of the record, unlike in the methods above, because it names the player
    // who asked for help.
    Send(CPData_NotifyChargingHelpGauge{.RequesterPID = requesterPID, .HelpGaugeState = state});
}
void QueltoNetwork::UseDodgeReq(int16_t state) { Send(CPData_NotifyUseDodge{.State = state}); }
void QueltoNetwork::UseConsumableReq(int32_t weaponID) { Send(CPData_UseConsumableReq{.WeaponID = weaponID}); }
void QueltoNetwork::SendNotifyTouchInStun() { Send(C2BSProtocol::NotifyTouchInStun); }
void QueltoNetwork::OpenReserveWinChestReq(EOpenChestOptions options) {
    // Of the battle requests in this section, this one alone blocks touches. Its answer comes
    // through OnOpenReserveWinChestAck, which belongs to BattleNotices and so loses its
    // subscribers in ResetBattleNotices.
    Send(CPData_OpenReserveWinChestReq{.Options = options}, BLOCKING_TOUCHES);
}
