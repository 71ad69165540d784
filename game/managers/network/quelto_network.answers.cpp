/*
 * Connects the server's messages to the managers that keep the player's state and to the events
 * that screens listen to. Init calls each Subscribe method to register the handlers. A typical
 * handler first stores the data in a manager and then raises the event, so that listeners already
 * find the new state. Answers that a screen may be waiting for go through OnAnswer, which also
 * unblocks touches and ends one wait; other messages use On or Forward directly. Depending on the
 * request, a refusal becomes a notice, a question to confirm or an offer of money, or is left to
 * the listeners.
 */
#include "game/managers/network/quelto_network.h"
#include "game/connection/network_manager.h"
#include "game/managers/services/ads_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/chest_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/managers/state/friend_manager.h"
#include "game/managers/state/gift_box_manager.h"
#include "game/managers/state/gift_manager.h"
#include "game/managers/state/mission_manager.h"
#include "game/managers/state/rank_manager.h"
#include "game/managers/state/shop_manager.h"
#include "game/screens/answers.h"
#include "game/screens/lobby_screens.h"
#include "game/screens/ui_popup_panel_manager.h"

namespace {

UIPopupPanelManager& Screens() { return UIPopupPanelManager::Instance(); }
LobbyScreens& Lobby() { return LobbyScreens::Get(); }
void UnblockTouches() { Screens().UnblockOnAnswer(); }

// Returns true on success, otherwise shows the error to the player.
bool CheckSuccess(EErrorCode code) {
    if (code == EErrorCode::SUCCESS) return true;
    Screens().SetNoticeError(int(code));
    return false;
}

void ShowMissingMoney(NoticeType reason) { Screens().SetNoticePopup(reason, NoticeButtonType::Ok); }

// Callers can pass any result, because SUCCESS falls through to CheckSuccess, which shows nothing
// for it. Missing cash opens the cash offer only while gold is being offered; otherwise the player
// just gets a notice.
void ShowPurchaseFailure(EErrorCode code) {
    if (code == EErrorCode::NOT_ENOUGH_GOLD)
        ShowMissingMoney(NoticeType::NO_Gold);
    else if (code == EErrorCode::NOT_ENOUGH_CASH && Lobby().IsGoldOffered())
        Lobby().OfferCash();
    else if (code == EErrorCode::NOT_ENOUGH_CASH)
        ShowMissingMoney(NoticeType::NO_Cash);
    else
        CheckSuccess(code);
}

// An empty list changes nothing and doesn't refresh the shop. Otherwise the manager must get the
// equipment first, because the refresh is meant to show the new state.
void UpdateEquips(const std::vector<CEquipInfo>& equips) {
    if (equips.empty()) return;
    EquipmentManager::Instance().OnNotifyEquipInfo(equips);
    Lobby().RefreshShop(EShopType::Equip);
}

}  // namespace

// For each message, runs `call` and ends the oldest wait for `answer`, even if `call` only shows an error.
template <class Message, class Answer, class Call>
void QueltoNetwork::OnAnswer(Message& message, const Answer& answer, const Call& call) {
    // The address of `answer` identifies the wait, so it is captured by reference and must be a
    // member that outlives the subscription. `call` is copied, because the handler runs long after
    // this method has returned.
    On(message, [&answer, call](const auto& data) {
        UnblockTouches();
        // Read before `call` runs, because `call` may itself start or end waits. This way the wait
        // that ends is the one that was oldest when the message arrived. The number is 0 if nobody
        // waits.
        const int waitNumber = Waiting::OldestWaitNumber(&answer);
        call(data);
        Waiting::End(waitNumber);
    });
}

void QueltoNetwork::SubscribeAccountAnswers() {
    CNetworkManager& manager = CNetworkManager::Instance();
    // This is a reference to the manager itself, so the handlers below still reach it after this
    // method has returned.
    AccountManager& account = AccountManager::Instance();
    On(manager.LoginAckEvent, [&](const CPData_LoginAck& data) {
        // Without a login, the player could only wait. The title screen tries again.
        if (data.ErrorCode != EErrorCode::SUCCESS)
            return Screens().AskToConfirmError(int(data.ErrorCode), [] { AccountManager::Instance().LogOut(); });
        // Set before OnLoginAck, so that whatever the login starts already finds the new division.
        RankManager::Instance().DivisionID = data.DivisionID;
        account.OnLoginAck(data);
    });
    On(manager.NotifyMoneyInfoEvent, [&](const CPData_NotifyMoneyInfo& data) { account.OnNotifyMoneyInfo(data); });
    On(manager.NotifyMoneyInfo4BSEvent,
       [&](const CPData_NotifyMoneyInfo4BS& data) { account.OnNotifyMoneyInfo4BS(data); });
    On(manager.NotifyArenaRecordInfoEvent, [&](const CPData_NotifyArenaRecordInfo& data) {
        account.OnNotifyArenaRecordInfoEvent(data.MaxUnlockArenaID, data.ArenaRecordInfos, data.BestStreakWinCnt,
                                             data.StreakWinCnt);
    });
    On(manager.NotifyPuInfoEvent, [&](const CPData_NotifyPuInfo& data) {
        // No event or wait belongs to this notice, so OnAnswer can't be used and touches are
        // unblocked here.
        UnblockTouches();
        account.IsPU = data.IsPU;
    });
}

void QueltoNetwork::SubscribeEquipmentAnswers() {
    CNetworkManager& manager = CNetworkManager::Instance();
    On(manager.NotifyEquipInfoEvent, [](const CPData_NotifyEquipInfo& data) { UpdateEquips(data.Equips); });
    On(manager.NotifyEquipInfo4BSEvent, [](const CPData_NotifyEquipInfo4BS& data) { UpdateEquips(data.Equips); });
    // The event is raised for a refusal too, and no error is shown here. Listeners must check the
    // code themselves, as they must for the next two answers.
    OnAnswer(manager.AttachEquipAckEvent, OnAttachEquipAck,
             [this](const CPData_AttachEquipAck& data) { OnAttachEquipAck(data.ErrorCode); });
    OnAnswer(manager.LevelUpEquipAckEvent, OnLevelUpEquipAckEvent,
             [this](const CPData_LevelUpEquipAck& data) { OnLevelUpEquipAckEvent(data.ErrorCode, data.EquipID); });
    OnAnswer(manager.BuyWeaponAckEvent, OnBuyWeaponAck,
             [this](const CPData_BuyWeaponAck& data) { OnBuyWeaponAck(data.Result); });
    On(manager.BuyEquipAckEvent, [this](const CPData_BuyEquipAck& data) {
        // Listeners hear the result first, then the shop ends its purchase, and only then does the
        // player see why it failed.
        OnBuyEquipAck(data.Result);
        ShopManager::Instance().EndBuyEquip(data.Result);
        // Missing cash is taken out before ShowPurchaseFailure, which could open the cash offer.
        // For equipment, the player gets the plain notice even while gold is being offered.
        if (data.Result == EErrorCode::NOT_ENOUGH_CASH)
            ShowMissingMoney(NoticeType::NO_Cash);
        else
            ShowPurchaseFailure(data.Result);
    });
}

void QueltoNetwork::SubscribeChestAnswers() {
    CNetworkManager& manager = CNetworkManager::Instance();
    AccountManager& account = AccountManager::Instance();
    On(manager.NotifyWinChestInfoEvent, [](const CPData_NotifyWinChestInfo& data) {
        ChestManager::Instance().OnNotifyWinChestInfoEvent(data.WinChestInfos);
    });
    On(manager.NotifyFreeChestInfoEvent, [](const CPData_NotifyFreeChestInfo& data) {
        MissionManager::Instance().SettingFreeChest(data.ChanceCnt, data.NextChargeTime);
    });
    On(manager.NotifyKillChestInfoEvent, [](const CPData_NotifyKillChestInfo& data) {
        MissionManager::Instance().SettingKillChest(data.DailyChanceCnt, data.KillCnt, data.ChestID,
                                                    data.NextRefreshDailyChanceTime);
    });
    OnAnswer(manager.OpenChestAckEvent, OnOpenChestAck, [this](const CPData_OpenChestAck& data) {
        // Missing money leads straight to an offer, without an error notice. CheckSuccess shows
        // the other errors, so ChestManager hears only of chests that really opened.
        if (data.ErrorCode == EErrorCode::NOT_ENOUGH_CASH)
            Lobby().OfferCash();
        else if (data.ErrorCode == EErrorCode::NOT_ENOUGH_GOLD)
            Lobby().OfferGold();
        else if (CheckSuccess(data.ErrorCode))
            ChestManager::Instance().OpenChestAckEvent(data.ChestRewardInfo, data.ErrorCode);
        // Raised for each result, after ChestManager has taken the reward. Listeners need the code
        // to tell a refusal from an opened chest.
        OnOpenChestAck(data.ChestRewardInfo, data.ErrorCode);
    });
    OnAnswer(manager.UnlockWinChestAckEvent, OnUnlockWinChestAck,
             [this](const CPData_UnlockWinChestAck& data) { OnUnlockWinChestAck(data.ErrorCode); });
    OnAnswer(manager.ReduceOpenWinChestTimeAckEvent, OnReduceOpenWinChestTimeAck,
             [this](const CPData_ReduceOpenWinChestTimeAck& data) {
                 // Done before the result is looked at, because a refusal is an answer too.
                 // Otherwise the reward would still count as due and be requested again after the
                 // next login.
                 AccountManager::ForgetDueVideoReward();
                 CheckSuccess(data.ErrorCode);
                 OnReduceOpenWinChestTimeAck(data.ErrorCode);
             });
    On(manager.NotifyRouletteInfoEvent, [&](const CPData_NotifyRouletteInfo& data) {
        account.OnNotifyRouletteInfoEvent(data.IsFreeChance, data.NextRefreshFreeChanceTime);
    });
    OnAnswer(manager.PlayRouletteAckEvenet, OnPlayRouletteAck, [this](const CPData_PlayRouletteAck& data) {
        // A success without a reward item passes on an empty CRewardItem. After a failure the
        // event isn't raised at all: OnAnswer still ends the wait, and the roulette closes once
        // the player has confirmed the error.
        if (data.ErrorCode == EErrorCode::SUCCESS)
            OnPlayRouletteAck(data.RouletteID, data.RewardItem.value_or(CRewardItem{}));
        else
            Screens().AskToConfirmError(int(data.ErrorCode), [] { Lobby().CloseRoulette(); });
    });
}

void QueltoNetwork::SubscribeShopAnswers() {
    CNetworkManager& manager = CNetworkManager::Instance();
    On(manager.DailyOfferAckEvent, [this](const CPData_DailyOfferAck& data) {
        // A refusal contains no offer. The current one stays, and waiting screens continue with it.
        if (data.Result != EErrorCode::SUCCESS) return ShopManager::Instance().OnDailyOffer();
        // The server sends the time left, not a moment, so it is added to the server's clock and
        // not to the device's. Dividing as double keeps fractions: 1500 ms becomes 1.5 seconds.
        const DateTime changeTime = ServerTime() + TimeSpan::OfSeconds(double(data.RemainTimeInMs) / 1000);
        ShopManager::Instance().SettingDailyOffer(changeTime, data.EquipCurations);
    });
    // Ends the check of a payment, which comes before the product itself is granted. On success
    // the shop continues with the token, and the wait popup isn't stopped here. On failure nothing
    // more will follow, so the shop is told, the popup stops and the error is shown.
    const auto endPurchaseCheck = [](EErrorCode result, const std::string& token) {
        if (result == EErrorCode::SUCCESS) return ShopManager::Instance().OnCheckIAPAckEvent(token);
        ShopManager::Instance().OnCheckIAPFailed();
        Screens().StopWaitPopup();
        Screens().SetNoticeError(int(result));
    };
    // Captures by value, since the handler needs its own copy of endPurchaseCheck after this
    // method has returned.
    On(manager.CheckIAPAckEvent, [=](const CPData_CheckIAPAck& data) { endPurchaseCheck(data.Result, data.Token); });
    On(manager.CheckIAPAck4BSEvent,
       [=](const CPData_CheckIAPAck4BS& data) { endPurchaseCheck(data.Result, data.Token); });
    // Stops the wait popup before the listeners run, so that it can't take away a popup that they
    // open.
    const auto endPurchase = [this](EErrorCode result) {
        Screens().StopWaitPopup();
        OnEndProduct(result);
    };
    On(manager.BuyProductAckEvent, [=, this](const CPData_BuyProductAck& data) {
        endPurchase(data.Result);
        // A purchase that was already completed isn't shown as an error. OnEndProduct has passed
        // the result on by then, so listeners can still react to it.
        if (data.Result != EErrorCode::SHOP_ALREADY_COMPELTED_PURCHASE) ShowPurchaseFailure(data.Result);
    });
    On(manager.BuyProductAck4BSEvent, [=, this](const CPData_BuyProductAck4BS& data) {
        endPurchase(data.Result);
        ShowPurchaseFailure(data.Result);
    });
    On(manager.NonPurchaseAckEvent, [this](const CPData_NonPurchaseAck& data) {
        OnNonPurchaseAck();
        ShopManager::Instance().SetNonPurchaseList(data.ProductIDs);
    });
    On(manager.NotifyUnlockOfferInfoEvent, [](const CPData_NotifyUnlockOfferInfo& data) {
        ShopManager::Instance().UnlockOffer(data.ArenaID, data.ExpireTime);
    });
    On(manager.NotifyPurchaseEvent,
       [](const CPData_NotifyPurchaseEvent& data) { GiftManager::Instance().AddPurchaseInfo(data.PurchaseEvents); });
    On(manager.NotifyPurchaseEvent4BSEvent,
       [](const CPData_NotifyPurchaseEvent4BS& data) { GiftManager::Instance().AddPurchaseInfo(data.PurchaseEvents); });
}

void QueltoNetwork::SubscribeSocialAnswers() {
    CNetworkManager& manager = CNetworkManager::Instance();
    AccountManager& account = AccountManager::Instance();
    OnAnswer(
        manager.SearchInterlockedFacebookPlayerAckEvent, OnSearchInterlockedFacebookPlayerAck,
        [this](const CPData_SearchInterlockedFacebookPlayerAck& data) { OnSearchInterlockedFacebookPlayerAck(data); });
    OnAnswer(manager.InterlockFacebookAckEvent, OnInterlockFacebookAck,
             [this](const CPData_InterlockFacebookAck& data) { OnInterlockFacebookAck(data); });
    // The friends are stored before the event, which carries no data: listeners have to read them
    // from FriendManager. Gifts work the same way with GiftBoxManager.
    On(manager.NotifySocialFriendInfoEvent, [this](const CPData_NotifySocialFriendInfo& data) {
        FriendManager::Instance().AddFriendInfo(data.SocialFriendInfos);
        OnNotifySocialFriendInfo();
    });
    On(manager.NotifySocialGiftInfoEvent, [this](const CPData_NotifySocialGiftInfo& data) {
        GiftBoxManager::Instance().AddInBox(data.SocialGiftInfos);
        OnNotifySocialGiftInfo();
    });
    On(manager.NotifySocialRewardHistoryInfoEvent, [&](const CPData_NotifySocialRewardHistoryInfo& data) {
        account.OnNotifySocialRewardHistoryInfo(data.SocialReawrdTypes);
    });
    OnAnswer(manager.FacebookLikeRewardAckEvent, OnFacebookLikeRewardAck,
             [this](const CPData_FacebookLikeRewardAck& data) {
                 // A refusal shows the error and doesn't raise the event. A screen that waits
                 // still continues, because OnAnswer ends the wait after this handler returns. The
                 // two gift answers below do the same.
                 if (!CheckSuccess(data.ErrorCode)) return;
                 AccountManager::Instance().IsFacebookLike = true;
                 OnFacebookLikeRewardAck();
             });
    OnAnswer(manager.RecvAndSendSocialGiftAckEvent, OnRecvAndSendSocialGiftAck,
             [this](const CPData_RecvAndSendSocialGiftAck& data) {
                 if (!CheckSuccess(data.ErrorCode)) return;
                 // The gifts are marked as opened before the event, so that a list redrawn by a
                 // listener no longer offers them.
                 GiftBoxManager::Instance().OpenedInBox(data.RecvFriendPIDs);
                 OnRecvAndSendSocialGiftAck();
             });
    OnAnswer(manager.SendSocialGiftAckEvent, OnSendSocialGiftAck, [this](const CPData_SendSocialGiftAck& data) {
        if (CheckSuccess(data.ErrorCode)) OnSendSocialGiftAck();
    });
}

// RankManager takes the gifts for a rank, GiftManager all others.
void QueltoNetwork::SubscribeGiftAnswers() {
    CNetworkManager& manager = CNetworkManager::Instance();
    // Splits the gifts by type and keeps their order: Ranking, another type, Ranking gives two
    // gifts to RankManager and one to GiftManager. Both managers are called even if their list is
    // empty, and the event is raised once, after both have their gifts.
    const auto distributeGifts = [this](const std::vector<CGiftInfo>& gifts) {
        std::vector<CGiftInfo> rankingGifts, otherGifts;
        for (const CGiftInfo& gift : gifts)
            (gift.GiftType == EGiftType::Ranking ? rankingGifts : otherGifts).push_back(gift);
        RankManager::Instance().SettingReward(rankingGifts);
        GiftManager::Instance().SetInfo(otherGifts);
        OnNotifyGiftInfo();
    };
    On(manager.NotifyGiftInfoEvent, [=](const CPData_NotifyGiftInfo& data) { distributeGifts(data.GiftInfos); });
    On(manager.NotifyGiftInfo4BSEvent, [=](const CPData_NotifyGiftInfo4BS& data) { distributeGifts(data.GiftInfos); });
    const auto endGiftRequest = [this](EErrorCode code, int64_t giftID) {
        // Holds copies of the code and the ID, because after a failure it runs only when the
        // player confirms, and the message is gone by then.
        const auto notify = [this, code, giftID] { OnRecvGiftAck(code, giftID); };
        // After a failure, the wait ends at once but listeners hear of it only after the
        // confirmation. They receive the error code, so they must not take the event for a
        // success.
        if (code == EErrorCode::SUCCESS)
            notify();
        else
            Screens().AskToConfirmError(int(code), notify);
    };
    OnAnswer(manager.RecvGiftAckEvent, OnRecvGiftAck,
             [=](const CPData_RecvGiftAck& data) { endGiftRequest(data.ErrorCode, data.RecvedGiftID); });
    // Both kinds of answer end a wait for the same event, so screens needn't know which one the
    // server sends.
    OnAnswer(manager.RecvGiftAck4BSEvent, OnRecvGiftAck,
             [=](const CPData_RecvGiftAck4BS& data) { endGiftRequest(data.ErrorCode, data.RecvedGiftID); });
}

void QueltoNetwork::SubscribeMissionAnswers() {
    CNetworkManager& manager = CNetworkManager::Instance();
    AccountManager& account = AccountManager::Instance();
    On(manager.NotifyDailyMissionInfoEvent, [](const CPData_NotifyDailyMissionInfo& data) {
        // The mission is optional. A notice without one leaves the current mission as it is.
        if (data.DailyMission) MissionManager::Instance().SettingDailyMission(*data.DailyMission);
    });
    // Forwarded messages store nothing and show no error here, so the listeners have to handle
    // refusals.
    Forward(manager.CollectMissionRewardAckEvent, OnCollectMissionReward);
    Forward(manager.RenewMissionAckEvent, OnRenewMission);
    On(manager.NotifyTrophyCollectEvent, [&](const CPData_NotifyTrophyCollectInfo& data) {
        account.OnNotifyTrophyCollectEvent(data.TrohpyCollectCount);
    });
    On(manager.NotifyTrophyCollectRewardEvent, [&](const CPData_NotifyTrophyCollectRewardInfo& data) {
        account.OnNotifyTrophyCollectRewardEvent(data.RewardIDs);
    });
    OnAnswer(manager.RewardTrophyCollectAckEvent, OnRewardTrophyCollectAck,
             [this](const CPData_RewardTrophyCollectAck& data) {
                 // Raised only on success, so the result that listeners get from here is always
                 // SUCCESS.
                 if (CheckSuccess(data.Result)) OnRewardTrophyCollectAck(data.Result);
             });
}

void QueltoNetwork::SubscribeRankingAnswers() {
    CNetworkManager& manager = CNetworkManager::Instance();
    On(manager.NotifyRankingSeasonInfoEvent, [](const CPData_NotifyRankingSeasonInfo4C& data) {
        RankManager::Instance().SettingSeasonInfo(data.RankingSeasonInfos);
    });
    On(manager.NotifyPrevRankingSeasonResultInfoEvent, [](const CPData_NotifyPrevRankingSeasonResultInfo& data) {
        RankManager::Instance().SettingPrevSeasonInfo(data);
    });
    On(manager.NotifyChangeRankingRecordInfoEvent, [](const CPData_NotifyChangeRankingRecordInfo4C& data) {
        RankManager::Instance().SettingChangeRankingInfo(data);
    });
    On(manager.SearchRankingRecordAckEvent, [this](const CPData_SearchRankingRecordAck& data) {
        // Stored before the event, so that listeners can use RankManager as well as the message.
        // The result isn't checked at this point.
        RankManager::Instance().SettingRankingInfo(data);
        OnSearchRankingRecordAck(data);
    });
    OnAnswer(manager.AnotherPlayerProfileAckEvent, OnAnotherPlayerProfileAck,
             [this](const CPData_AnotherPlayerProfileAck& data) {
                 // A refusal shows its error. A success without a profile shows nothing and raises
                 // no event, but the wait ends in both cases.
                 if (CheckSuccess(data.ErrorCode) && data.PlayerProfileInfo)
                     OnAnotherPlayerProfileAck(*data.PlayerProfileInfo);
             });
}

// These messages change no state here: whoever listens to the events applies the settings and
// handles errors.
void QueltoNetwork::SubscribeSettingAnswers() {
    CNetworkManager& manager = CNetworkManager::Instance();
    Forward(manager.NotifyPrivacyPolicyInfoEvent, OnNotifyPrivacyPolicyInfo);
    Forward(manager.UpdatePrivacyPolicyAckEvent, OnUpdatePrivacyPolicyAck);
    Forward(manager.UpdateTargetedAdAckEvent, OnUpdateTargetedAdAck);
    Forward(manager.UpdatePrivacyInfoAckEvent, OnUpdatePrivacyInfoAck);
    Forward(manager.NotifyConfigInfoEvent, OnNotifyConfigInfo);
    Forward(manager.UpdateConfigAckEvent, OnUpdateConfigAck);
}

void QueltoNetwork::SubscribeAdvertAnswers() {
    CNetworkManager& manager = CNetworkManager::Instance();
    AccountManager& account = AccountManager::Instance();
    On(manager.NotifyVideoAdsInfoEvent, [&](const CPData_NotifyVideoAdsInfo& data) {
        UnblockTouches();
        // OnJoinServer clears the reset time when a video's reward is still due. This notice fills
        // it in again, together with the count that the server has on record.
        account.VideoRewardArenaID = data.ArenaID;
        account.VideoRewardCount = data.RewardCnt;
        account.VideoRewardResetTime = data.NextResetTime;
    });
    On(manager.RewardAdAckEvent, [this](const CPData_RewardAdAck& data) {
        // While an advert counts as showing, OnPause ignores time in the background. From here on,
        // that time counts towards the timeout again.
        AdsManager::Instance().IsShowing(false);
        OnRewardAdAck(data);
    });
    OnAnswer(manager.RewardVideoAdsAckEvent, OnRewardVideoAdsAck, [this](const CPData_RewardVideoAdsAck& data) {
        // As with the chest's time, any answer settles the reward, even a refusal. It is forgotten
        // before the listeners run, so that none of them finds it still due.
        AccountManager::ForgetDueVideoReward();
        AdsManager::Instance().IsShowing(false);
        OnRewardVideoAdsAck(data);
    });
}
