// The operations that players can request in the lobby. The answer is usually sent after the account's changes. An
// empty optional sends no answer.
#pragma once
#include "game/net/protocol/lobby_messages.h"
#include "practice/lobby/lobby.h"
#include "practice/refusal.h"

namespace Practice {

// -- equipment
CPData_AttachEquipAck AttachEquip(Player& player, const CPData_AttachEquipReq& request);
CPData_LevelUpEquipAck LevelUpEquip(Player& player, const CPData_LevelUpEquipReq& request);
CPData_BuyWeaponAck BuyWeapon(Player& player, const CPData_BuyWeaponReq& request);

// -- chests and the roulette
std::optional<CPData_OpenChestAck> OpenChest(Player& player, const CPData_OpenChestReq& request);
CPData_UnlockWinChestAck UnlockWinChest(Player& player, const CPData_UnlockWinChestReq& request);
CPData_ReduceOpenWinChestTimeAck ReduceOpenWinChestTime(Player& player,
                                                        const CPData_ReduceOpenWinChestTimeReq& request);
CPData_PlayRouletteAck PlayRoulette(Player& player, const CPData_PlayRouletteReq& request);

// -- the shop
CPData_CheckIAPAck CheckIAP(Player& player, const CPData_CheckIAPReq& request);
CPData_BuyProductAck BuyProduct(Player& player, const CPData_BuyProductReq& request);
CPData_NonPurchaseAck NonPurchase(Player& player);
CPData_DailyOfferAck GetDailyOffer(Player& player);
CPData_BuyEquipAck BuyEquip(Player& player, const CPData_BuyEquipReq& request);

// -- missions, the trophy road, rankings
CPData_CollectMissionRewardAck CollectMissionReward(Player& player, const CPData_CollectMissionRewardReq& request);
CPData_RenewMissionAck RenewMission(Player& player, const CPData_RenewMissionReq& request);
void RefreshDailyMission(Player& player);
CPData_RewardTrophyCollectAck RewardTrophyCollect(Player& player, const CPData_RewardTrophyCollectReq& request);
CPData_SearchRankingRecordAck SearchRankingRecord(Player& player, const CPData_SearchRankingRecordReq& request);
CPData_AnotherPlayerProfileAck AnotherPlayerProfile(Player& player, const CPData_AnotherPlayerProfileReq& request);

// -- gifts, friends, adverts
CPData_RecvGiftAck RecvGift(Player& player, const CPData_RecvGiftReq& request);
CPData_FacebookLikeRewardAck FacebookLikeReward(Player& player);
CPData_SearchInterlockedFacebookPlayerAck SearchInterlockedFacebookPlayer(
    Player& player, const CPData_SearchInterlockedFacebookPlayerReq& request);
CPData_InterlockFacebookAck InterlockFacebook(Player& player, const CPData_InterlockFacebookReq& request);
void NotifySocialFriends(Player& player, const CPData_NotifySocialFriendFacebookInfo& request);
void NotifyInvitedFriends(Player& player, const CPData_NotifyInviteFacebookFriendInfo& request);
CPData_SendSocialGiftAck SendSocialGift(Player& player, const CPData_SendSocialGiftReq& request);
CPData_RecvAndSendSocialGiftAck RecvAndSendSocialGift(Player& player, const CPData_RecvAndSendSocialGiftReq& request);
CPData_RewardAdAck RewardAd(Player& player);
CPData_RewardVideoAdsAck RewardVideoAds(Player& player);
CPData_NotifyVideoAdsInfo VideoAdsInfo(Player& player);

// -- consents, settings, notifications
CPData_UpdatePrivacyPolicyAck UpdatePrivacyPolicy(Player& player, const CPData_UpdatePrivacyPolicyReq& request);
CPData_UpdateTargetedAdAck UpdateTargetedAd(Player& player, const CPData_UpdateTargetedAdReq& request);
CPData_UpdatePrivacyInfoAck UpdatePrivacyInfo(Player& player, const CPData_UpdatePrivacyInfoReq& request);
CPData_UpdateConfigAck UpdateConfig(Player& player, const CPData_UpdateConfigReq& request);
void NotifyTutorialStep(Player& player, const CPData_NotifyTutorialStep& request);
void NotifyClientPos(Player& player, const CPData_NotifyClientPosInfo4LS& request);
void NotifyCheat(Player& player, const CPData_NotifyCheatCommand& request);

// -- search for a match
void SearchMatch(Player& player, const CPData_MatchReq& request);  // refuses at once, or answers when the search ends
void CancelMatch(Player& player);
bool ReturnToMatch(Player& player);  // call it when the home screen is open. False if there is no match to return to.

}  // namespace Practice
