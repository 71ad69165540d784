/*
 * Connects the server's answers and notifications, which arrive at CNetworkManager, to the lobby
 * managers that keep the data and to QueltoNetwork's own events, which other code listens to. Two
 * methods fill the handler slots, and the small helpers above them decide what the player sees
 * when a request is refused. A typical handler first lets touches through again, then checks the
 * code, hands the data to a manager, and raises the event last. Where a message also exists in a
 * 4BS form, the pair mostly shares one helper or lambda so that both are treated alike.
 */
#include "game/net/client/quelto_network.h"
#include "game/app/services/ads_manager.h"
#include "game/lobby/state/account_manager.h"
#include "game/lobby/state/chest_manager.h"
#include "game/lobby/state/equipment_manager.h"
#include "game/lobby/state/friend_manager.h"
#include "game/lobby/state/gift_box_manager.h"
#include "game/lobby/state/gift_manager.h"
#include "game/lobby/state/mission_manager.h"
#include "game/lobby/state/open_popup.h"
#include "game/lobby/state/rank_manager.h"
#include "game/lobby/state/shop_manager.h"
#include "game/net/client/network_manager.h"
#include "game/ui/lobby/economy/panel_roulette.h"
#include "game/ui/lobby/economy/panel_shop.h"
#include "game/ui/lobby/economy/panel_shop_cash_popup.h"
#include "game/ui/lobby/economy/panel_shop_coin_popup.h"

namespace {

UIPopupPanelManager& Screens() { return UIPopupPanelManager::Instance(); }
// Handlers that need this call it first, before they look at the result code, so that an early
// return on an error can't skip it.
void LetTouchesGo() { Screens().CloseTouchDefence(); }

// `onOk` goes along with the notice and is empty by default. The roulette and the gifts use it to
// put off their next step until the player has answered the notice.
void ShowError(EErrorCode code, std::function<void()> onOk = {}) {
    Screens().SetNoticeError(int(code), NoticeButtonType::Ok, std::move(onOk));
}

// True on success; otherwise the player is told.
bool Succeeded(EErrorCode code) {
    // Success shows nothing, so the call can serve as a plain condition. Some callers ignore the
    // result and want just the notice.
    if (code == EErrorCode::SUCCESS) return true;
    ShowError(code);
    return false;
}

// A panel that doesn't exist counts as hidden: the reference is tested before the two calls on it.
template <class Panel>
bool IsShown() {
    Ref<Panel> panel = PrefabManager::Get<Panel>();
    return panel && panel->IsActive() && panel->IsEnabled();
}

void ShowNotEnough(NoticeType what) { Screens().SetNoticePopup(what, NoticeButtonType::Ok); }

// May be called with any result, also SUCCESS: the last branch leaves that to Succeeded, which
// then shows nothing. The order of the two NOT_ENOUGH_CASH branches matters. With the coin popup
// on screen the player is taken on to the cash popup, otherwise a notice appears. If the general
// branch came first, the popup would never open.
void ShowPurchaseFailure(EErrorCode code) {
    if (code == EErrorCode::NOT_ENOUGH_GOLD)
        ShowNotEnough(NoticeType::NO_Gold);
    else if (code == EErrorCode::NOT_ENOUGH_CASH && IsShown<PanelShopCoinPopup>())
        OpenPopup<PanelShopCashPopup>(true);
    else if (code == EErrorCode::NOT_ENOUGH_CASH)
        ShowNotEnough(NoticeType::NO_Cash);
    else
        Succeeded(code);
}

// An empty list changes nothing and doesn't refresh the shop. Otherwise the manager takes the
// equipment before the panel refreshes, so that the panel can draw the new state.
void TakeEquips(const std::vector<CEquipInfo>& equips) {
    if (equips.empty()) return;
    EquipmentManager::Instance().OnNotifyEquipInfo(equips);
    if (IsShown<PanelShop>()) PrefabManager::Get<PanelShop>()->Refresh(EShopType::Equip);
}

}  // namespace

// `account` is itself a reference, so a handler that captures it with [&] reaches the manager even
// after this method has returned. A local object captured that way would be gone by then; the
// local lambdas below are therefore captured by copy.
void QueltoNetwork::SubscribeLobbyAnswers() {
    CNetworkManager& manager = CNetworkManager::Instance();
    AccountManager& account = AccountManager::Instance();

    // -- account and money
    manager.LoginAckEvent = {this, [&](const CPData_LoginAck& data) {
                                 // A refused login leaves the division and the account as they
                                 // were. On success the division is stored first, so whatever
                                 // OnLoginAck sets off can already read it.
                                 if (!Succeeded(data.ErrorCode)) return;
                                 RankManager::Instance().DivisionID = data.DivisionID;
                                 account.OnLoginAck(data);
                             }};
    // Unlike the equipment messages below, the two money messages go to different methods of the
    // account, so a change to one path doesn't reach the other.
    manager.NotifyMoneyInfoEvent = {this, [&](const CPData_NotifyMoneyInfo& data) { account.OnNotifyMoneyInfo(data); }};
    manager.NotifyMoneyInfo4BSEvent = {
        this, [&](const CPData_NotifyMoneyInfo4BS& data) { account.OnNotifyMoneyInfo4BS(data); }};
    manager.NotifyArenaRecordInfoEvent = {this, [&](const CPData_NotifyArenaRecordInfo& data) {
                                              account.OnNotifyArenaRecordInfoEvent(
                                                  data.MaxUnlockArenaID, data.ArenaRecordInfos, data.BestStreakWinCnt,
                                                  data.StreakWinCnt);
                                          }};
    // Although this is a notification, it lets touches through again, as the one about video
    // adverts does.
    manager.NotifyPuInfoEvent = {this, [&](const CPData_NotifyPuInfo& data) {
                                     LetTouchesGo();
                                     account.IsPU = data.IsPU;
                                 }};

    // -- equipment
    manager.NotifyEquipInfoEvent = {this, [](const CPData_NotifyEquipInfo& data) { TakeEquips(data.Equips); }};
    // Shares TakeEquips with the message above, so both forms refresh an open shop in the same
    // way.
    manager.NotifyEquipInfo4BSEvent = {this, [](const CPData_NotifyEquipInfo4BS& data) { TakeEquips(data.Equips); }};
    // No notice is shown here for a refusal. The code goes to the listeners of OnAttachEquipAck,
    // who have to deal with errors themselves; levelling up and buying a weapon work the same way.
    manager.AttachEquipAckEvent = {this, [this](const CPData_AttachEquipAck& data) {
                                       LetTouchesGo();
                                       OnAttachEquipAck(data.ErrorCode);
                                   }};
    manager.LevelUpEquipAckEvent = {this, [this](const CPData_LevelUpEquipAck& data) {
                                        LetTouchesGo();
                                        OnLevelUpEquipAckEvent(data.ErrorCode, data.EquipID);
                                    }};
    manager.BuyWeaponAckEvent = {this, [this](const CPData_BuyWeaponAck& data) {
                                     LetTouchesGo();
                                     OnBuyWeaponAck(data.Result);
                                 }};
    manager.BuyEquipAckEvent = {this, [this](const CPData_BuyEquipAck& data) {
                                    // The listeners and ShopManager learn the result before the
                                    // player is told, and they learn it for failures too.
                                    OnBuyEquipAck(data.Result);
                                    ShopManager::Instance().EndBuyEquip(data.Result);
                                    // Handled apart from ShowPurchaseFailure because that would
                                    // open the cash popup if the coin popup were on screen. Here a
                                    // lack of cash leads to the notice in both cases.
                                    if (data.Result == EErrorCode::NOT_ENOUGH_CASH)
                                        ShowNotEnough(NoticeType::NO_Cash);
                                    else
                                        ShowPurchaseFailure(data.Result);
                                }};

    // -- chests and the roulette
    manager.NotifyWinChestInfoEvent = {this, [](const CPData_NotifyWinChestInfo& data) {
                                           ChestManager::Instance().OnNotifyWinChestInfoEvent(data.WinChestInfos);
                                       }};
    manager.NotifyFreeChestInfoEvent = {this, [](const CPData_NotifyFreeChestInfo& data) {
                                            MissionManager::Instance().SettingFreeChest(data.ChanceCnt,
                                                                                        data.NextChargeTime);
                                        }};
    manager.NotifyKillChestInfoEvent = {this, [](const CPData_NotifyKillChestInfo& data) {
                                            MissionManager::Instance().SettingKillChest(
                                                data.DailyChanceCnt, data.KillCnt, data.ChestID,
                                                data.NextRefreshDailyChanceTime);
                                        }};
    manager.OpenChestAckEvent = {this, [this](const CPData_OpenChestAck& data) {
                                     LetTouchesGo();
                                     // A lack of money opens the matching popup instead of an
                                     // error notice. Succeeded reports the remaining errors, so
                                     // ChestManager gets the rewards only with SUCCESS.
                                     if (data.ErrorCode == EErrorCode::NOT_ENOUGH_CASH)
                                         OpenPopup<PanelShopCashPopup>(true);
                                     else if (data.ErrorCode == EErrorCode::NOT_ENOUGH_GOLD)
                                         OpenPopup<PanelShopCoinPopup>(true);
                                     else if (Succeeded(data.ErrorCode))
                                         ChestManager::Instance().OpenChestAckEvent(data.ChestRewardInfo,
                                                                                    data.ErrorCode);
                                     // Raised for every result, after ChestManager has taken the
                                     // rewards. Listeners must check the code before they use the
                                     // reward info.
                                     OnOpenChestAck(data.ChestRewardInfo, data.ErrorCode);
                                 }};
    manager.UnlockWinChestAckEvent = {this, [this](const CPData_UnlockWinChestAck& data) {
                                          LetTouchesGo();
                                          OnUnlockWinChestAck(data.ErrorCode);
                                      }};
    manager.ReduceOpenWinChestTimeAckEvent = {this, [this](const CPData_ReduceOpenWinChestTimeAck& data) {
                                                  LetTouchesGo();
                                                  // Called just for its notice. The event below
                                                  // follows in either case and carries the code.
                                                  Succeeded(data.ErrorCode);
                                                  OnReduceOpenWinChestTimeAck(data.ErrorCode);
                                              }};
    manager.NotifyRouletteInfoEvent = {this, [&](const CPData_NotifyRouletteInfo& data) {
                                           account.OnNotifyRouletteInfoEvent(data.IsFreeChance,
                                                                             data.NextRefreshFreeChanceTime);
                                       }};
    manager.PlayRouletteAckEvenet = {this, [this](const CPData_PlayRouletteAck& data) {
                                         LetTouchesGo();
                                         // The reward is optional in the message. A default
                                         // CRewardItem stands in for a missing one, so listeners
                                         // get an item in either case. OnPlayRouletteAck isn't
                                         // raised on an error, so a listener can take the call
                                         // itself as success.
                                         if (data.ErrorCode == EErrorCode::SUCCESS)
                                             OnPlayRouletteAck(data.RouletteID,
                                                               data.RewardItem.value_or(CRewardItem{}));
                                         else
                                             ShowError(data.ErrorCode, [] {
                                                 // The panel is looked up when the callback runs, not
                                                 // when the answer arrives, because it may have gone
                                                 // while the notice was open.
                                                 if (auto roulette = PrefabManager::Get<PanelRoulette>())
                                                     roulette->Out();
                                             });
                                     }};

    // -- the shop
    manager.DailyOfferAckEvent = {this, [this](const CPData_DailyOfferAck& data) {
                                      // A refused request says nothing about the current offer.
                                      if (data.Result != EErrorCode::SUCCESS) return;
                                      // The message tells how long the offer still runs, so the
                                      // moment of change is counted from the server's time. The
                                      // division is done in double to keep fractions: 90500 ms
                                      // give 90.5 seconds, where whole numbers would give 90.
                                      const DateTime change =
                                          ServerTime() + Span::OfSeconds(double(data.RemainTimeInMs) / 1000);
                                      ShopManager::Instance().SettingDailyOffer(change, data.EquipCurations);
                                  }};
    // On success ShopManager goes on with the token, and the wait popup is not touched here
    // because the purchase isn't finished. On failure ShopManager is told first, then the popup is
    // closed, so that it doesn't stay up with the error notice.
    const auto takeToken = [](EErrorCode result, const std::string& token) {
        if (result == EErrorCode::SUCCESS) return ShopManager::Instance().OnCheckIAPAckEvent(token);
        ShopManager::Instance().OnCheckIAPFailed();
        Screens().StopWaitPopup();
        ShowError(result);
    };
    // The handler keeps its own copy of `takeToken`, since the local variable no longer exists
    // when an answer arrives.
    manager.CheckIAPAckEvent = {this, [=](const CPData_CheckIAPAck& data) { takeToken(data.Result, data.Token); }};
    manager.CheckIAPAck4BSEvent = {this,
                                   [=](const CPData_CheckIAPAck4BS& data) { takeToken(data.Result, data.Token); }};
    // Ends a purchase, whether it was a new one or one being restored. The wait popup goes first,
    // then the listeners get the result, and the player is told last. `isRepeatSilent` suppresses
    // the message for a purchase that the server had already completed.
    const auto endPurchase = [this](EErrorCode result, bool isRepeatSilent) {
        Screens().StopWaitPopup();
        // While a purchase is being restored, this reaches ShopManager::OnRestoreEndProduct, which
        // consumes or sets aside the purchase and then calls SendWaitingRequest. So a further
        // request can be under way before the message below appears.
        OnEndProduct(result);
        if (!isRepeatSilent || result != EErrorCode::SHOP_ALREADY_COMPELTED_PURCHASE) ShowPurchaseFailure(result);
    };
    // For SHOP_ALREADY_COMPELTED_PURCHASE this form stays silent, while the 4BS form below shows
    // the error. A restored purchase can well get this code, and OnRestoreEndProduct then consumes
    // it just as after a success.
    manager.BuyProductAckEvent = {this, [=](const CPData_BuyProductAck& data) { endPurchase(data.Result, true); }};
    manager.BuyProductAck4BSEvent = {this,
                                     [=](const CPData_BuyProductAck4BS& data) { endPurchase(data.Result, false); }};
    // Here the event comes before the data: a listener of OnNonPurchaseAck that asks ShopManager
    // for the list still gets the previous one.
    manager.NonPurchaseAckEvent = {this, [this](const CPData_NonPurchaseAck& data) {
                                       OnNonPurchaseAck();
                                       ShopManager::Instance().SetNonPurchaseList(data.ProductIDs);
                                   }};
    manager.NotifyUnlockOfferInfoEvent = {this, [](const CPData_NotifyUnlockOfferInfo& data) {
                                              ShopManager::Instance().UnlockOffer(data.ArenaID, data.ExpireTime);
                                          }};
    // Both forms of this message add to the same GiftManager, so its readers needn't know which
    // one arrived.
    manager.NotifyPurchaseEvent = {this, [](const CPData_NotifyPurchaseEvent& data) {
                                       GiftManager::Instance().AddPurchaseInfo(data.PurchaseEvents);
                                   }};
    manager.NotifyPurchaseEvent4BSEvent = {this, [](const CPData_NotifyPurchaseEvent4BS& data) {
                                               GiftManager::Instance().AddPurchaseInfo(data.PurchaseEvents);
                                           }};
}

// Follows the same pattern as SubscribeLobbyAnswers, also in how `account` and the shared lambdas
// are captured. Where a manager stores the data and an event follows, the event comes second,
// because several of these events carry no data and their listeners have to ask the manager.
void QueltoNetwork::SubscribeSocialAnswers() {
    CNetworkManager& manager = CNetworkManager::Instance();
    AccountManager& account = AccountManager::Instance();

    // -- the social network, friends and their gifts
    manager.SearchInterlockedFacebookPlayerAckEvent = {this,
                                                       [this](const CPData_SearchInterlockedFacebookPlayerAck& data) {
                                                           // The whole message is passed on unchecked, so
                                                           // listeners see refusals as well; the next handler
                                                           // does the same.
                                                           LetTouchesGo();
                                                           OnSearchInterlockedFacebookPlayerAck(data);
                                                       }};
    manager.InterlockFacebookAckEvent = {this, [this](const CPData_InterlockFacebookAck& data) {
                                             LetTouchesGo();
                                             OnInterlockFacebookAck(data);
                                         }};
    manager.NotifySocialFriendInfoEvent = {this, [this](const CPData_NotifySocialFriendInfo& data) {
                                               // OnNotifySocialFriendInfo has no arguments. Its
                                               // listeners read the friends from FriendManager,
                                               // which must therefore be filled first. The gift box
                                               // below needs the same order.
                                               FriendManager::Instance().AddFriendInfo(data.SocialFriendInfos);
                                               OnNotifySocialFriendInfo();
                                           }};
    manager.NotifySocialGiftInfoEvent = {this, [this](const CPData_NotifySocialGiftInfo& data) {
                                             GiftBoxManager::Instance().AddInBox(data.SocialGiftInfos);
                                             OnNotifySocialGiftInfo();
                                         }};
    manager.NotifySocialRewardHistoryInfoEvent = {this, [&](const CPData_NotifySocialRewardHistoryInfo& data) {
                                                      account.OnNotifySocialRewardHistoryInfo(data.SocialReawrdTypes);
                                                  }};
    manager.FacebookLikeRewardAckEvent = {this, [this](const CPData_FacebookLikeRewardAck& data) {
                                              LetTouchesGo();
                                              // The event carries no code, so it may be raised
                                              // only after a success. The two gift answers below
                                              // keep to this as well.
                                              if (Succeeded(data.ErrorCode)) OnFacebookLikeRewardAck();
                                          }};
    manager.RecvAndSendSocialGiftAckEvent = {this, [this](const CPData_RecvAndSendSocialGiftAck& data) {
                                                 LetTouchesGo();
                                                 // A refusal must not reach OpenedInBox, or gifts
                                                 // that were never received would be marked as
                                                 // opened.
                                                 if (!Succeeded(data.ErrorCode)) return;
                                                 GiftBoxManager::Instance().OpenedInBox(data.RecvFriendPIDs);
                                                 OnRecvAndSendSocialGiftAck();
                                             }};
    manager.SendSocialGiftAckEvent = {this, [this](const CPData_SendSocialGiftAck& data) {
                                          LetTouchesGo();
                                          if (Succeeded(data.ErrorCode)) OnSendSocialGiftAck();
                                      }};

    // -- gifts from the operator; those for a rank belong to the rankings
    const auto takeGifts = [this](const std::vector<CGiftInfo>& all) {
        // Splits the gifts by type and keeps their order. Of three gifts with the types Ranking,
        // another type and Ranking, two go to RankManager and one to GiftManager.
        std::vector<CGiftInfo> ranking, others;
        // Both sides of the choice are variables, so the expression yields the chosen vector
        // itself and push_back doesn't work on a copy.
        for (const CGiftInfo& one : all) (one.GiftType == EGiftType::Ranking ? ranking : others).push_back(one);
        // Both managers are called even when their list is empty, and the event is raised after
        // both, so a listener finds the two in step.
        RankManager::Instance().SettingReward(ranking);
        GiftManager::Instance().SetInfo(others);
        OnNotifyGiftInfo();
    };
    manager.NotifyGiftInfoEvent = {this, [=](const CPData_NotifyGiftInfo& data) { takeGifts(data.GiftInfos); }};
    manager.NotifyGiftInfo4BSEvent = {this, [=](const CPData_NotifyGiftInfo4BS& data) { takeGifts(data.GiftInfos); }};
    // Listeners get the code in both cases, but at different times: at once after a success, and
    // otherwise through the notice's callback.
    const auto endGift = [this](EErrorCode code, int64_t giftID) {
        LetTouchesGo();
        // Code and gift are captured by value because the notice may run this long after the
        // message is gone.
        const auto raise = [this, code, giftID] { OnRecvGiftAck(code, giftID); };
        if (code == EErrorCode::SUCCESS)
            raise();
        else
            ShowError(code, raise);
    };
    manager.RecvGiftAckEvent = {this,
                                [=](const CPData_RecvGiftAck& data) { endGift(data.ErrorCode, data.RecvedGiftID); }};
    manager.RecvGiftAck4BSEvent = {
        this, [=](const CPData_RecvGiftAck4BS& data) { endGift(data.ErrorCode, data.RecvedGiftID); }};

    // -- missions and the trophy road
    manager.NotifyDailyMissionInfoEvent = {this, [](const CPData_NotifyDailyMissionInfo& data) {
                                               MissionManager::Instance().SettingDailyMission(data.DailyMission);
                                           }};
    // Neither this handler nor the one for renewing a mission shows a notice or lets touches
    // through. Both leave that, and the check of the result, to the listeners.
    manager.CollectMissionRewardAckEvent = {
        this, [this](const CPData_CollectMissionRewardAck& data) { OnCollectMissionReward(data); }};
    manager.RenewMissionAckEvent = {this, [this](const CPData_RenewMissionAck& data) { OnRenewMission(data); }};
    manager.NotifyTrophyCollectEvent = {this, [&](const CPData_NotifyTrophyCollectInfo& data) {
                                            account.OnNotifyTrophyCollectEvent(data.TrohpyCollectCount);
                                        }};
    manager.NotifyTrophyCollectRewardEvent = {this, [&](const CPData_NotifyTrophyCollectRewardInfo& data) {
                                                  account.OnNotifyTrophyCollectRewardEvent(data.RewardIDs);
                                              }};
    manager.RewardTrophyCollectAckEvent = {this, [this](const CPData_RewardTrophyCollectAck& data) {
                                               LetTouchesGo();
                                               // Although the event carries a result, it is raised
                                               // only with SUCCESS; errors end in the notice.
                                               if (Succeeded(data.Result)) OnRewardTrophyCollectAck(data.Result);
                                           }};

    // -- rankings and profiles
    manager.NotifyRankingSeasonInfoEvent = {this, [](const CPData_NotifyRankingSeasonInfo4C& data) {
                                                RankManager::Instance().SettingSeasonInfo(data.RankingSeasonInfos);
                                            }};
    manager.NotifyPrevRankingSeasonResultInfoEvent = {this, [](const CPData_NotifyPrevRankingSeasonResultInfo& data) {
                                                          RankManager::Instance().SettingPrevSeasonInfo(data);
                                                      }};
    manager.NotifyChangeRankingRecordInfoEvent = {this, [](const CPData_NotifyChangeRankingRecordInfo4C& data) {
                                                      RankManager::Instance().SettingChangeRankingInfo(data);
                                                  }};
    manager.SearchRankingRecordAckEvent = {this, [this](const CPData_SearchRankingRecordAck& data) {
                                               // The manager takes the records before the event, so
                                               // listeners may use either the message or
                                               // RankManager.
                                               RankManager::Instance().SettingRankingInfo(data);
                                               OnSearchRankingRecordAck(data);
                                           }};
    manager.AnotherPlayerProfileAckEvent = {this, [this](const CPData_AnotherPlayerProfileAck& data) {
                                                LetTouchesGo();
                                                // The profile is optional even in a successful
                                                // answer. Without one nothing is raised and no
                                                // notice appears.
                                                if (Succeeded(data.ErrorCode) && data.PlayerProfileInfo)
                                                    OnAnotherPlayerProfileAck(*data.PlayerProfileInfo);
                                            }};

    // -- consents and settings: whoever asked handles the code
    manager.NotifyPrivacyPolicyInfoEvent = {
        this, [this](const CPData_NotifyPrivacyPolicyInfo& data) { OnNotifyPrivacyPolicyInfo(data); }};
    manager.UpdatePrivacyPolicyAckEvent = {
        this, [this](const CPData_UpdatePrivacyPolicyAck& data) { OnUpdatePrivacyPolicyAck(data); }};
    manager.UpdateTargetedAdAckEvent = {
        this, [this](const CPData_UpdateTargetedAdAck& data) { OnUpdateTargetedAdAck(data); }};
    manager.UpdatePrivacyInfoAckEvent = {
        this, [this](const CPData_UpdatePrivacyInfoAck& data) { OnUpdatePrivacyInfoAck(data); }};
    manager.NotifyConfigInfoEvent = {this, [this](const CPData_NotifyConfigInfo& data) { OnNotifyConfigInfo(data); }};
    manager.UpdateConfigAckEvent = {this, [this](const CPData_UpdateConfigAck& data) { OnUpdateConfigAck(data); }};

    // -- adverts
    manager.NotifyVideoAdsInfoEvent = {this, [&](const CPData_NotifyVideoAdsInfo& data) {
                                           // The three values are written straight into the
                                           // account and no event is raised here, so a screen that
                                           // shows them has to read them again by itself.
                                           LetTouchesGo();
                                           account.VideoRewardArenaID = data.ArenaID;
                                           account.VideoRewardCount = data.RewardCnt;
                                           account.VideoRewardResetTime = data.NextResetTime;
                                       }};
    manager.RewardAdAckEvent = {this, [this](const CPData_RewardAdAck& data) {
                                    // The flag is cleared whatever the result was, and before the
                                    // event, so that listeners already see the advert as finished.
                                    // The video handler below does the same.
                                    AdsManager::Instance().IsShowing(false);
                                    OnRewardAdAck(data);
                                }};
    manager.RewardVideoAdsAckEvent = {this, [this](const CPData_RewardVideoAdsAck& data) {
                                          AdsManager::Instance().IsShowing(false);
                                          OnRewardVideoAdsAck(data);
                                      }};
}
