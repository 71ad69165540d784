// Sends the lobby's requests and lets them fail: the connection breaks, or the server refuses or doesn't answer. The
// player must be able to continue, with the same money as on the server.
#include "core/flag.h"
#include "game/lobby/bars/profiles.h"
#include "game/lobby/economy/chests/panel_box_popup.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/chests/ui_reward_popup_reward_total.h"
#include "game/lobby/economy/chests/ui_win_chest_box.h"
#include "game/lobby/economy/offers/panel_buy_popup.h"
#include "game/lobby/economy/roulette/panel_roulette.h"
#include "game/lobby/economy/roulette/ui_roulette.h"
#include "game/lobby/economy/shop/panel_shop.h"
#include "game/lobby/economy/shop/panel_shop_cash_popup.h"
#include "game/lobby/economy/shop/panel_shop_coin_popup.h"
#include "game/lobby/economy/shop/ui_outgame_shop_money.h"
#include "game/lobby/equipment/cards/panel_equip_popup.h"
#include "game/lobby/match/panel_match_finder.h"
#include "game/lobby/progression/missions/panel_mission_popup.h"
#include "game/lobby/progression/missions/panel_mission_trophy_popup.h"
#include "game/lobby/progression/missions/panel_video_ad_popup.h"
#include "game/lobby/progression/missions/ui_mission_trophy_contents.h"
#include "game/lobby/progression/missions/ui_outgame_mission_list.h"
#include "game/lobby/progression/panel_gdpr_privacy_popup.h"
#include "game/lobby/progression/panel_gdpr_targeted_ad_popup.h"
#include "game/lobby/progression/rankings/panel_league_reward_popup.h"
#include "game/lobby/progression/social/panel_common_gift_popup.h"
#include "game/lobby/progression/social/panel_giftbox.h"
#include "game/lobby/progression/social/panel_option_popup.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/gift_box_manager.h"
#include "game/managers/state/shop_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/screens/open_popup.h"
#include "game/screens/panel_common_popup.h"
#include "practice/lobby/gifts.h"
#include "served_home.h"
#include "tests/game/items.h"

namespace {

// Prepares an account that can afford each tested action, taps through the screens until one
// chosen request is sent, and disturbs exactly that request. REQUESTS pairs the steps with the
// message to wait for, and FaultyRequest combines each entry with four faults. OnSending acts
// before the server gets a message and OnSent after it, which decides whether the request or only
// its answer is lost. The later tests use the same hooks for cases with a special outcome.
// Accounts are prepared before GoHome, hooks are set before the tap and removed before the
// connection returns where a repeated request must get through.
class Lobby : public ServedHome {
public:
    // Runs before any login, so the client receives this account as a whole when the player enters
    // the lobby.
    Lobby() {
        for (const char* call : {"adverts.Show", "social.Login", "social.Show"}) services->On(call);
        services->user = {"300000000000000", "Robin", "Player", ""};
        // Two friends: the inbox is expected to hold two gifts, and the linked account two
        // friends.
        services->friends = {{"300000000000001", "Mina", "", ""}, {"300000000000002", "Leo", "", ""}};
        Practice::Account& account = Account();
        account.privacy = {};
        // High enough that no tested purchase fails for lack of money, which would hide the fault
        // under test.
        account.gold = account.cash = 100000;
        account.maxArena = 101;
        account.Record(101) = {.ArenaID = 101, .Trophy = 40, .PlayCnt = 5, .WinCnt = 2};
        // The requests rely on this order. Slot 1 holds a chest that can be unlocked, slot 2 one
        // that has been ready for five seconds, and the others are empty.
        account.winChests = {{.Slot = 1, .ChestID = 1},
                             {.Slot = 2, .ChestID = 1, .OpenTime = now + TimeSpan::OfSeconds(-5)},
                             {.Slot = 3},
                             {.Slot = 4}};
        account.freeChests.nextCharge = now + TimeSpan::OfSeconds(1e6);  // free chests would hide the start button
        // Enough copies for a level-up of any item the account starts with.
        for (CEquipInfo& item : account.equips) item.Count = 700;
        const auto completedMission = [](int64_t id, EMissionType type) {
            return CMissionInfo{.ID = id, .Type = type, .State = EMissionState::Completed};
        };
        // Missions 11 and 62 are completed and can be collected, while 22 is still in progress and
        // can be exchanged. The rows are found by these ids, and one request removes the last
        // mission, so keep 22 at the end.
        account.missions = {
            .NextRefreshTime = now + TimeSpan::OfSeconds(3600),
            .Missions = {completedMission(11, EMissionType::TotalKillCount),
                         completedMission(62, EMissionType::PlayRoulette),
                         {.ID = 22, .Type = EMissionType::TotalPlayCount, .State = EMissionState::Progress}}};
    }
    // Gives a popup 0.6 seconds to open. Unlike Get, it returns nothing if the panel isn't shown,
    // so a caller that uses the result at once relies on the popup having opened.
    template <class Panel>
    Ref<Panel> Shown() {
        Run(0.6f);
        return PrefabManager::Shown<Panel>();
    }
    // A failed tap is reported, but the steps go on. TryToContinue calls touch.Tap directly
    // instead, because there a tap may miss and is tried again.
    void Tap(const Ref<Object>& object) { EXPECT_TRUE(touch.Tap(object)); }
    void OpenTab(Menu tab) { Tap(Tab(tab)); }
    static constexpr PanelEquipPopup::IsDailyOffer IS_OFFER = true;
    // A card from the daily offers has no slot but needs the type of the item; a card of an owned
    // item is opened for the first weapon slot.
    Ref<UIPanelEquip> OpenCard(int32_t id, PanelEquipPopup::IsDailyOffer isOffer = false) {
        const EEquipSlot slot = isOffer ? EEquipSlot::None : EEquipSlot::Weapon1;
        const auto type = isOffer ? EEquipType::Weapon : EEquipType();
        OpenPopupSilently<PanelEquipPopup>([=](PanelEquipPopup& card) { card.Init(id, 1, slot, isOffer, type, 0); });
        return Shown<PanelEquipPopup>()->m_uiPanelEquip;
    }
    // Looks only at rows that are shown, and returns nothing if none of them has this id.
    Ref<UIOutgameMissionListItem> OpenMissionRow(int64_t id) {
        Tap(screen->BtnMissionList);
        for (const auto& row : Shown<PanelMissionPopup>()->list->Host()->AllBelow<UIOutgameMissionListItem>(ONLY_SHOWN))
            if (row->MissionID() == id) return row;
        return {};
    }

    // Runs `steps` without simulated faults, because they only prepare the request that is tested.
    void RunWithoutFaults(const std::function<void()>& steps) {
        // Both are taken away and put back afterwards. Refilling a chest shows why: opening the
        // chest and refilling it send the same request, so the fault would otherwise strike while
        // the chest is still being opened.
        const auto onSent = std::exchange(connection->OnSent, {});
        const auto refusals = std::exchange(servers.lobby.refusals, {});
        steps();
        connection->OnSent = onSent;
        servers.lobby.refusals = refusals;
    }
    Ref<PanelGiftbox> OpenGifts() {
        OpenTab(Menu::Gift);
        return Shown<PanelGiftbox>();
    }
    // Links the account and clears away all that follows, so that the caller starts with two gifts
    // in the inbox and nothing in front of it.
    Ref<PanelGiftbox> OpenFriendGifts() {
        const Ref<PanelGiftbox> gifts = OpenGifts();
        RunWithoutFaults([&] {
            Tap(gifts->BtnConnectToFacebook);
            // The waits follow the order of events: first the friends' gifts arrive, then the
            // reward for linking opens, and only then can it be collected and closed.
            EXPECT_TRUE(Until([] { return GiftBoxManager::Instance().InBoxCount() == 2; }, 5));
            EXPECT_TRUE(
                Until([] { return bool(PrefabManager::Shown<PanelOpenChest>()); }, 5));  // reward for linking Facebook
            EXPECT_TRUE(Until([&] { return TryToContinue(); }, 20));
        });
        return gifts;
    }
    Ref<PanelOptionPopup> Options() {
        Tap(top->btnSettings);
        return Shown<PanelOptionPopup>();
    }
    void Toggle(Option_State option) {
        const auto& options = Options()->items;
        // The option must be in the list, since the result of the search is used without a check.
        Tap((*std::ranges::find(options, option, &PanelOptionPopupItem::option_state))->btnClick);
        // Changing an option may open another popup, which the caller then expects to find.
        Run(0.6f);
    }
    // The flags are set on the server after the login, so the question comes up while the player
    // is already in the lobby.
    void RequirePrivacyPolicy() {
        Account().privacy.IsEnablePrivacyPolicy = Account().privacy.IsEnableTargetedAd = true;
        QueltoNetwork::Instance().NotifyClientPosInfo({});  // after any message, the server sends what has changed
        AcceptPrivacyPolicy(*Shown<PanelGdprPrivacyPopup>());
    }
    void AcceptPrivacyPolicy(const PanelGdprPrivacyPopup& popup) {
        // The policy can't be accepted before its notice is marked as read. TryToContinue may come
        // here a second time, so a notice that is already marked is left alone.
        if (!popup.objReadNoticeOn->IsActive()) Tap(popup.btnReadNotice);
        Tap(popup.btnOk);
    }

    // True if nothing blocks the player. Otherwise accepts, collects or closes what is open, and waits a moment.
    bool TryToContinue() {
        // Returns false after each action, even if that action closed the last popup. Callers
        // repeat it with Until, and the next call finds out whether the way is free.
        const Ref<UIPopupPanel> popup = UIPopupPanelManager::CurrentMainPopupPanel();
        // Outside the lobby there is nothing to close, so the title screen also counts as able to
        // continue.
        if (world->SceneName() != "main") return true;
        // Blocked input without a popup counts as an obstacle too, for instance while the client
        // waits for an answer.
        if (!popup && !UIPopupPanelManager::IsActiveInputDefence()) return true;
        // The buttons are used only when the chest is in front and shows its total. Before that,
        // the last branch presses Escape, which skips ahead.
        if (const auto chest = PrefabManager::Shown<PanelOpenChest>();
            chest && popup == Ref<UIPopupPanel>(chest) && chest->objRewardTotal->IsActive()) {
            const auto& totals = *chest->uiRewardPopupRewardTotal;
            // Which of the three buttons is active depends on the reward, so each active one is
            // tapped.
            for (const auto& button : {totals.BtnNext, totals.BtnTotalOK, totals.BtnTotalCenterOK})
                if (button->IsActive()) touch.Tap(button);
        } else if (const auto wheel = PrefabManager::Shown<PanelRoulette>(); wheel && wheel->BtnAccept->IsActive()) {
            touch.Tap(wheel->BtnAccept);
        } else if (popup && popup == PrefabManager::Shown<PanelGdprPrivacyPopup>()) {
            AcceptPrivacyPolicy(*PrefabManager::Get<PanelGdprPrivacyPopup>());
        } else {
            // Also reached when only the input is blocked; then the half second below matters more
            // than the key.
            touch.PressKey(Key::Escape);
        }
        Run(0.5f);
        return false;
    }
};

// One action of the player together with the message that it is expected to cause.
struct Request {
    // Becomes part of the test's name, so it must be unique and may contain only letters and
    // spaces.
    const char* name;
    // The message that gets the fault. It need not be the first one that the steps send.
    EProtocolID id;
    // Starts in the lobby, right after GoHome, and may return before the message has been sent,
    // since SendRequest waits for it.
    std::function<void(Lobby&)> send;
};

// Some entries have the same steps but different ids. Linking an account, for example, sends a
// search, the link, the list of friends and the request for the gift, and each of them can fail on
// its own. The tests refer to entries by their index, and the last test of all checks that the
// table is complete.
const Request REQUESTS[] = {
    {"a chest is unlocked", CPData_UnlockWinChestReq::DeclaredID,
     [](Lobby& home) {
         home.Tap(home.screen->uiWinChestInfos[0]->BtnOpen);
         home.Tap(home.Shown<PanelBoxPopup>()->BtnStartUnlock);
     }},
    {"a ready chest opens", CPData_OpenChestReq::DeclaredID,
     [](Lobby& home) { home.Tap(home.screen->uiWinChestInfos[1]->BtnOpen); }},
    {"an item is equipped", CPData_AttachEquipReq::DeclaredID,
     [](Lobby& home) { home.Tap(home.OpenCard(AXE)->m_btnEquip); }},
    {"an item is levelled up", CPData_LevelUpEquipReq::DeclaredID,
     [](Lobby& home) { home.Tap(home.OpenCard(CROSSBOW)->m_btnUpgrade); }},
    {"grenades are bought", CPData_BuyWeaponReq::DeclaredID,
     [](Lobby& home) { home.Tap(home.OpenCard(GRENADE)->ConsumableBuy_1.Btn); }},
    {"a daily offer is bought", CPData_BuyEquipReq::DeclaredID,
     [](Lobby& home) {
         // The offers must have arrived before the first one can be read, because at(0) throws on
         // an empty list.
         ShopManager::Instance().Load();
         home.Run(1);
         home.Tap(
             home.OpenCard(ShopManager::Instance().EquipInfo().at(0).EquipID, Lobby::IS_OFFER)->NoConsumableBuy.Btn);
     }},
    {"the wheel spins", CPData_PlayRouletteReq::DeclaredID,
     [](Lobby& home) {
         // The wheel needs a second to open before its start button can be used.
         home.Tap(home.screen->BtnFreeRoulette);
         home.Run(1);
         home.Tap(home.Shown<PanelRoulette>()->uiFreeRoulette->BtnStart);
     }},
    {"a gem purchase is checked", CPData_CheckIAPReq::DeclaredID,
     [](Lobby& home) {
         // Same taps as in the next entry, but here the fault strikes at the check that comes
         // before the purchase.
         OpenPopupSilently<PanelShopCashPopup>();
         home.Tap(home.Shown<PanelShopCashPopup>()->uiShopCash->grid->Host()->Child(0));
     }},
    {"gems are bought", CPData_BuyProductReq::DeclaredID,
     [](Lobby& home) {
         OpenPopupSilently<PanelShopCashPopup>();
         home.Tap(home.Shown<PanelShopCashPopup>()->uiShopCash->grid->Host()->Child(0));
     }},
    {"coins are bought", CPData_BuyProductReq::DeclaredID,
     [](Lobby& home) {
         OpenPopupSilently<PanelShopCoinPopup>();
         home.Tap(home.Shown<PanelShopCoinPopup>()->grid->Host()->Child(0));
     }},
    {"the shop opens", C2LSProtocol::DailyOfferReq, [](Lobby& home) { home.OpenTab(HomeWorld::Menu::Shop); }},
    {"the rankings open", CPData_SearchRankingRecordReq::DeclaredID,
     [](Lobby& home) { home.OpenTab(HomeWorld::Menu::Rank); }},
    {"another profile opens", CPData_AnotherPlayerProfileReq::DeclaredID,
     [](Lobby& home) { OpenProfile(*home.screen, 35); }},
    {"a mission pays coins", CPData_CollectMissionRewardReq::DeclaredID,
     [](Lobby& home) { home.Tap(home.OpenMissionRow(11)->btnReward); }},
    {"a mission gives a chest", CPData_CollectMissionRewardReq::DeclaredID,
     [](Lobby& home) { home.Tap(home.OpenMissionRow(62)->btnReward); }},
    {"a mission is exchanged", CPData_RenewMissionReq::DeclaredID,
     [](Lobby& home) { home.Tap(home.OpenMissionRow(22)->btnRefresh); }},
    {"a trophy road reward is collected", CPData_RewardTrophyCollectReq::DeclaredID,
     [](Lobby& home) {
         home.Tap(home.top->btnTrophy);
         home.Run(2);
         // Cells that are hidden are passed over, and of the others only the first step of the
         // road is tapped.
         for (const auto& cell : home.Shown<PanelMissionTrophyPopup>()->m_listMissionTrophyContents)
             if (cell->Host()->IsActive() && cell->Index() == 0) home.Tap(cell->Box().objReward);
     }},
    {"a gift is received", CPData_RecvGiftReq::DeclaredID,
     [](Lobby& home) {
         // The gift is added on the server after the login, so the client must first be told about
         // it.
         Practice::AddGift(home.Account(), EGiftType::System, EItemType::Gold, 0, 500, "");
         QueltoNetwork::Instance().NotifyClientPosInfo({});  // after any message, the server sends what has changed
         home.Run(0.2f);
         // Opens the home screen anew, which is when waiting gifts are requested.
         home.Open();
     }},
    {"several gifts are received", CPData_RecvGiftReq::DeclaredID,
     [](Lobby& home) {
         // With a chest and cash waiting, the client has more than one gift to get through after
         // the fault.
         Practice::AddGift(home.Account(), EGiftType::System, EItemType::Chest, 5, 1, "");
         Practice::AddGift(home.Account(), EGiftType::System, EItemType::Cash, 0, 50, "");
         QueltoNetwork::Instance().NotifyClientPosInfo({});
         home.Run(0.2f);
         home.Open();
     }},
    {"a video is rewarded", C2LSProtocol::RewardVideoAdsReq, [](Lobby& home) { home.screen->ShowVideoAds(); }},
    {"a video shortens the unlocking", CPData_ReduceOpenWinChestTimeReq::DeclaredID,
     [](Lobby& home) {
         // A video can only shorten an unlocking that has begun, so the chest is started first and
         // the server gets a second to answer.
         home.Tap(home.screen->uiWinChestInfos[0]->BtnOpen);
         home.Tap(home.Shown<PanelBoxPopup>()->BtnStartUnlock);
         home.Run(1);
         // Set before the popup is opened again, so that it offers the video for the chest that is
         // now unlocking.
         Lobby::Configure("Chest_Time_Reduce_By_Ad_OnOff", "1");
         home.Tap(home.screen->uiWinChestInfos[0]->BtnOpen);
         const Ref<PanelBoxPopup> popup = home.Shown<PanelBoxPopup>();
         home.Tap(popup->BtnAD);
     }},
    {"a chest is refilled", CPData_OpenChestReq::DeclaredID,
     [](Lobby& home) {
         // Fetched before the chest is opened, so that the conditions below can watch the same
         // panel from the start.
         const Ref<PanelOpenChest> chest = PrefabManager::Get<PanelOpenChest>();
         home.RunWithoutFaults([&] {
             home.Tap(home.screen->uiWinChestInfos[1]->BtnOpen);
             // Escape works as intended only once the chest can be skipped; the button to refill
             // it appears with the total.
             home.Until([&] { return chest->IsActive() && chest->BtnOK->IsActive(); }, 10);
             home.touch.PressKey(Key::Escape);
             home.Until([&] { return chest->objRewardTotal->IsActive(); }, 20);
             home.Run(0.5f);
         });
         // Sends the same id as the opening above, but now with the fault in force again.
         home.Tap(chest->uiRewardPopupRewardTotal->BtnRetry);
     }},
    {"a match is requested", CPData_MatchReq::DeclaredID, [](Lobby& home) { home.Tap(home.screen->BtnStartKill); }},
    {"the search is cancelled", C2LSProtocol::NotifyMatchCancel,
     [](Lobby& home) {
         home.Tap(home.screen->BtnStartKill);
         // The search can be left only once its window is shown.
         home.Until([] { return bool(PrefabManager::Shown<PanelMatchFinder>()); }, 5);
         home.Tap(PrefabManager::Get<PanelMatchFinder>()->btnLeave);
     }},
    {"a linked account is searched", CPData_SearchInterlockedFacebookPlayerReq::DeclaredID,
     [](Lobby& home) { home.Tap(home.OpenGifts()->BtnConnectToFacebook); }},
    {"an account is linked", CPData_InterlockFacebookReq::DeclaredID,
     [](Lobby& home) { home.Tap(home.OpenGifts()->BtnConnectToFacebook); }},
    {"friends are reported", CPData_NotifySocialFriendFacebookInfo::DeclaredID,
     [](Lobby& home) { home.Tap(home.OpenGifts()->BtnConnectToFacebook); }},
    {"the gift for a link is received", CPData_RecvGiftReq::DeclaredID,
     [](Lobby& home) { home.Tap(home.OpenGifts()->BtnConnectToFacebook); }},
    {"gold from friends is accepted", CPData_RecvAndSendSocialGiftReq::DeclaredID,
     [](Lobby& home) { home.Tap(home.OpenFriendGifts()->uiInBox->EnoughGiftInbox->BtnAcceptSendAll); }},
    {"gold is sent to friends", CPData_SendSocialGiftReq::DeclaredID,
     [](Lobby& home) {
         // The friends must be known before gold can be sent, so the account is linked first and
         // without faults.
         const Ref<PanelGiftbox> gifts = home.OpenFriendGifts();
         home.Tap(gifts->BtnSendRequest);
         home.Tap(gifts->uiSendRequest->BtnSendRequest);
     }},
    {"friends are invited", CPData_NotifyInviteFacebookFriendInfo::DeclaredID,
     [](Lobby& home) {
         const Ref<PanelGiftbox> gifts = home.OpenFriendGifts();
         home.Tap(gifts->BtnInviteFriends);
         home.Tap(gifts->uiInviteFriends->BtnSendFriendInvites);
     }},
    {"a liked page is rewarded", C2LSProtocol::FacebookLikeRewardReq,
     [](Lobby& home) {
         // Linking first, without faults, leaves only the messages of the like button to be
         // disturbed.
         home.OpenFriendGifts();
         home.Tap(home.Options()->BtnFacebookLike);
     }},
    {"the gift for a like is received", CPData_RecvGiftReq::DeclaredID,
     [](Lobby& home) {
         // Same steps as above, but the fault waits for the gift that follows the answer to the
         // like.
         home.OpenFriendGifts();
         home.Tap(home.Options()->BtnFacebookLike);
     }},
    {"a name is refreshed", CPData_UpdatePrivacyInfoReq::DeclaredID,
     [](Lobby& home) {
         home.OpenFriendGifts();
         home.Tap(home.Options()->BtnFacebookRefresh);
     }},
    {"a setting is changed", CPData_UpdateConfigReq::DeclaredID, [](Lobby& home) { home.Toggle(Option_State::PUSH); }},
    {"the privacy policy is accepted", CPData_UpdatePrivacyPolicyReq::DeclaredID,
     [](Lobby& home) { home.RequirePrivacyPolicy(); }},
    {"targeted adverts are allowed", CPData_UpdateTargetedAdReq::DeclaredID,
     [](Lobby& home) {
         // The policy comes first, because its popup would otherwise lie over the options.
         home.RequirePrivacyPolicy();
         home.Run(1);
         // Allowing adverts asks for consent in another popup, and the request is sent only when
         // that is confirmed.
         home.Toggle(Option_State::TARGETED_AD);
         home.Tap(home.Shown<PanelGdprTargetedAdPopup>()->btnOk);
     }},
    {"targeted adverts are refused", CPData_UpdateTargetedAdReq::DeclaredID,
     [](Lobby& home) {
         // Adverts are already allowed here, so the same switch turns them off and no consent is
         // needed.
         home.Account().privacy.IsAllowTargetedAd = true;
         home.RequirePrivacyPolicy();
         home.Run(1);
         home.Toggle(Option_State::TARGETED_AD);
     }},
    {"a video in the shop is rewarded", C2LSProtocol::RewardAdReq,
     [](Lobby& home) {
         home.OpenTab(HomeWorld::Menu::Shop);
         home.Run(2);
         const Ref<PanelShop> shop = home.Shown<PanelShop>();
         Clicked(shop->BtnFreeCoin)(shop->BtnFreeCoin);  // no touch, because the button is hidden
     }},
    {"unavailable products are requested", C2LSProtocol::NonPurchaseReq,
     [](Lobby& home) {
         OpenPopupSilently<PanelShopCoinPopup>();
         home.Tap(home.Shown<PanelShopCoinPopup>()->grid->Host()->Child(0));
         // The request is expected after the purchase, so the steps wait for the popup that
         // follows it and close it.
         home.Until([] { return bool(PrefabManager::Shown<PanelBuyPopup>()); }, 5);
         home.Run(1);
         home.touch.PressKey(Key::Escape);
     }},
    {"the videos expire", C2LSProtocol::VideoAdsInfoReq,
     [](Lobby& home) { AccountManager::Instance().VideoRewardResetTime = home.now; }},
    {"a mission arrives", C2LSProtocol::NotifyRefreshDailyMission,
     [](Lobby& home) {
         // Removes mission 22, which makes room for a new one, and lets the next arrive in two
         // seconds. The list is opened in time to see the countdown end.
         home.Account().missions.Missions.pop_back();
         home.Account().missions.NextRefreshTime = home.now + TimeSpan::OfSeconds(2);
         QueltoNetwork::Instance().NotifyClientPosInfo({});
         home.Run(0.2f);
         home.Tap(home.screen->BtnMissionList);
     }},
    {"the player logs in again", CPData_LoginReq::DeclaredID,
     [](Lobby& home) {
         // Ending the outage at once with a lost session is enough to make the client log in
         // again.
         home.connection->StartOutage();
         home.connection->EndOutage(LocalConnection::SESSION_LOST);
     }},
};

// NameOfCase uses these values as indices, so the order must match its list of suffixes.
enum class Fault { Outage, LostSession, NoAnswer, Refusal };

// The first parameter is an index into REQUESTS, the second the fault to cause.
class FaultyRequest : public testing::TestWithParam<std::tuple<size_t, Fault>> {
protected:
    // Sends the request and causes the fault. False if it wasn't sent.
    bool SendRequest() {
        const bool canBeRefused = request.id != C2LSProtocol::NonPurchaseReq;  // its answer has no error code
        if (fault == Fault::Refusal && canBeRefused) home.servers.lobby.refusals[request.id] = UNKNOWN_ERROR;
        // The hook must be in place before the steps run, because the request may leave with the
        // first tap.
        home.connection->OnSent = [this](EProtocolID id) {
            // Only the first message with the right id gets the fault; the exchange isn't even
            // reached for other ids. A repeated request after the recovery therefore gets through,
            // as it must if the player is to continue.
            if (id != request.id || std::exchange(m_isRequestSent, true)) return;
            // The connection stays open but delivers no answer, so the client notices only by
            // waiting.
            if (fault == Fault::NoAnswer) home.connection->isSilent = true;
            if (fault == Fault::Outage || fault == Fault::LostSession) home.connection->StartOutage();
        };
        request.send(home);
        // Some requests follow the answer to an earlier one and are sent only after the steps have
        // returned.
        return home.Until([this] { return m_isRequestSent; }, 5);
    }
    bool ContinueInTime() {
        // TryToContinue moves the clock itself, so the limit is also measured against `now`.
        // Passing it ends the wait, and the comparison at the end then turns the result into
        // false.
        const DateTime end = home.now + TimeSpan::OfSeconds(25);
        return home.Until([&] { return home.TryToContinue() || home.now > end; }, 25) && home.now < end;
    }
    // True if the player can continue without the answer, or is sent to the title screen and can log in again.
    bool ContinueAfterSilence() {
        if (request.id == CPData_MatchReq::DeclaredID) {  // a search may take any time, so the player cancels it
            home.Until([] { return bool(PrefabManager::Shown<PanelMatchFinder>()); }, 5);
            home.Tap(PrefabManager::Get<PanelMatchFinder>()->btnLeave);
        }
        // A notice within 35 seconds means that the client has given up on the server. Then the
        // only way on leads through the title screen.
        if (home.Until([] { return bool(PrefabManager::Shown<PanelCommonPopup>()); }, 35)) {
            home.connection->isSilent = false;  // the answer arrives too late for its screen, so the notice stays
            home.connection->OnlineServerHandler();
            const auto isAtTitle = [&] { return home.world->SceneName() == "title"; };
            // The result of TryToContinue is dropped here. It is called to close the notice, and
            // only the arrival at the title ends the wait.
            return home.Until([&] { return home.TryToContinue(), isAtTitle(); }, 25) && home.GoHome();
        }
        // No notice has come, so the client must have stopped waiting by itself, and no widget may
        // still belong to a spinner.
        for (const Ref<Widget>& widget : home.world->All<Widget>()) {
            const Ref<Object> spinner = widget->Host()->Parent();
            EXPECT_FALSE(spinner && spinner->name == "loadingObject")
                << "the spinner must disappear when the answer is overdue";
        }
        if (!ContinueInTime()) return false;
        // Answers are allowed again only now; earlier, the test couldn't tell whether the player
        // got on without them.
        home.connection->isSilent = false;
        home.Run(1);
        return true;
    }
    // Compares the server's account with the client's manager and also with the labels, because a
    // label can keep an old amount although the manager is right.
    void ExpectCorrectMoney() {
        EXPECT_EQ(AccountManager::Instance().Gold(), home.Account().gold);
        EXPECT_EQ(AccountManager::Instance().Cash(), home.Account().cash);
        EXPECT_EQ(Read(FindByField(home.top, "labelGameMoney")), Format("{0:n0}", home.Account().gold));
        EXPECT_EQ(Read(FindByField(home.top, "labelCash")), Format("{0:n0}", home.Account().cash));
    }

    const Request& request = REQUESTS[std::get<0>(GetParam())];
    const Fault fault = std::get<1>(GetParam());
    Lobby home;

private:
    // Set by the hook at the moment the fault is caused, and never reset, so there is one fault
    // per test.
    bool m_isRequestSent = false;
};

TEST_P(FaultyRequest, LetsThePlayerContinueWithTheCorrectBalance) {
    ASSERT_TRUE(home.GoHome() && SendRequest());
    if (fault == Fault::NoAnswer) {
        ASSERT_TRUE(ContinueAfterSilence());
    } else if (fault == Fault::Refusal) {
        home.Run(40);  // the player reads the notice for a while
        EXPECT_FALSE(QueltoNetwork::Instance().IsLeaverPopUp())
            << "the client must not take the server for lost, since it has answered";
        // From here on the server accepts the request again, in case closing the notice repeats
        // it.
        home.servers.lobby.refusals.clear();
    } else {
        home.Run(5);
        // The comparison gives true for a lost session and false for a plain outage, after which
        // the old session goes on.
        home.connection->EndOutage(fault == Fault::LostSession);
    }
    ASSERT_TRUE(ContinueInTime());
    if (home.world->SceneName() != "main") return;  // the player has left the lobby
    // Some requests were sent from another tab, and the start button is on this one.
    home.OpenTab(HomeWorld::Menu::Battle);
    home.Run(2);
    EXPECT_TRUE(home.screen->IsActive() && home.screen->BtnStartKill->IsActive());
    // The tap must succeed, which proves that nothing invisible still blocks the input.
    home.Tap(home.screen->BtnMissionList);
    ExpectCorrectMoney();
}

// Test names may not contain spaces: "a mission pays coins" without an answer becomes
// a_mission_pays_coins_no_answer.
std::string NameOfCase(const testing::TestParamInfo<FaultyRequest::ParamType>& info) {
    std::string name = REQUESTS[std::get<0>(info.param)].name;
    std::ranges::replace(name, ' ', '_');
    return name + std::array{"_outage", "_lost_session", "_no_answer", "_refused"}[size_t(std::get<1>(info.param))];
}
INSTANTIATE_TEST_SUITE_P(When, FaultyRequest,
                         testing::Combine(testing::Range(size_t(0), std::size(REQUESTS)),
                                          testing::Values(Fault::Outage, Fault::LostSession, Fault::NoAnswer,
                                                          Fault::Refusal)),
                         NameOfCase);

TEST(RewardVideos, AreRenewedEvenIfTheFirstAnswerIsLost) {
    Lobby home;
    ASSERT_TRUE(home.GoHome());
    bool isRequestSent = false;
    home.connection->OnSent = [&](EProtocolID id) {
        // Only the first request loses its answer. If the client asks again after the new login,
        // the server's answer arrives.
        if (id == C2LSProtocol::VideoAdsInfoReq && !std::exchange(isRequestSent, true)) home.connection->StartOutage();
    };
    AccountManager::Instance().VideoRewardResetTime = home.now;
    ASSERT_TRUE(home.Until([&] { return isRequestSent; }, 5));
    home.connection->EndOutage(LocalConnection::SESSION_LOST);
    home.Run(2);
    // The time was set to the present above, so a later one can only come from an answer.
    EXPECT_GT(AccountManager::Instance().VideoRewardResetTime, home.now);
}

// The connection breaks before the video ends, before its reward's request arrives, or before the answer does. It comes
// back in the lobby, with the same servers or restarted ones, after the player has returned to the title, or after the
// player has closed the game.
class WatchedVideo : public testing::TestWithParam<std::tuple<const char*, const char*>> {
protected:
    // Breaks the connection at the moment given by the first parameter, lets the video end, and
    // restores the connection in the way given by the second.
    void WatchVideo(const Ref<Object>& button) {
        const std::string_view breakTime = std::get<0>(GetParam()), returnTime = std::get<1>(GetParam());
        const auto startOutage = [this](EProtocolID id) {
            // Both kinds of reward are covered: a video from the home screen and one that shortens
            // an unlocking.
            if (id == C2LSProtocol::RewardVideoAdsReq || id == CPData_ReduceOpenWinChestTimeReq::DeclaredID)
                home.connection->StartOutage();
        };
        // Three different states result. At "end" the connection is gone before the request is
        // sent; at "request" the server doesn't get it; at "answer" the server has given the
        // reward and the client doesn't know.
        if (breakTime == "end") home.connection->StartOutage();
        if (breakTime == "request") home.connection->OnSending = startOutage;
        if (breakTime == "answer") home.connection->OnSent = startOutage;
        home.Tap(button);
        home.Run(1);
        // Must come before the connection returns. Otherwise the repeated request would break it
        // again.
        home.connection->OnSent = home.connection->OnSending = {};
        if (returnTime == "lobby") {
            home.connection->EndOutage(LocalConnection::SESSION_LOST);
        } else if (returnTime == "servers") {
            // The new servers must still know from the stored account whether the reward was
            // given.
            home.RestartServers();
        } else {
            if (returnTime == "title") {
                // Closes the connection for good, so the reward can be requested again only after
                // a new login.
                home.connection->Close(AT_ONCE);
                home.connection->LeaveServerHandler();  // shows the notice that leads to the title
                EXPECT_TRUE(QueltoNetwork::Instance().IsLeaverPopUp());
                AccountManager::Instance().LogOut();
                home.Run(0.1f);
                QueltoNetwork::Instance().Init();  // the title does this
            } else {
                home.RestartGame();
            }
            // In a helper, a failed assertion only leaves the helper; the test's own checks still
            // run.
            ASSERT_TRUE(home.LogInToServer());
            home.Open();
        }
        home.Run(3);
    }
    Lobby home;
};

TEST_P(WatchedVideo, IsRewardedOnce) {
    ASSERT_TRUE(home.GoHome());
    const int64_t cash = home.Account().cash;
    WatchVideo(home.screen->side.btnSidePopup);
    // One video and one more cash on the server, whether the request was lost, repeated or
    // answered in vain.
    EXPECT_EQ(home.Account().videos.count, 1);
    EXPECT_EQ(home.Account().cash, cash + 1);
    EXPECT_TRUE(PrefabManager::Shown<PanelVideoAdPopup>()) << "the player must see the reward";
    EXPECT_FALSE(AccountManager::HasDueVideoReward()) << "the next visit would show the reward again";
}

TEST_P(WatchedVideo, ShortensTheUnlockingOnce) {
    const DateTime openTime = home.now + TimeSpan::OfSeconds(10000.5);  // the database drops the fraction
    // Replaces the first chest before the login by one that has long been unlocking, so that the
    // video can be offered at once.
    home.Account().winChests[0] = {.Slot = 1, .ChestID = 304, .OpenTime = openTime};
    ASSERT_TRUE(home.GoHome());
    home.Tap(home.screen->uiWinChestInfos[0]->BtnOpen);
    WatchVideo(home.Shown<PanelBoxPopup>()->BtnAD);
    // Of about 10,000 seconds, one video takes off a quarter, which is 2,500. A second one would
    // move the time far beyond the tolerance of ten seconds, which allows for the dropped
    // fraction.
    EXPECT_NEAR((openTime - home.Account().winChests[0].OpenTime).TotalSeconds(), 2500, 10);
}

INSTANTIATE_TEST_SUITE_P(LosesConnection, WatchedVideo,
                         testing::Combine(testing::Values("end", "request", "answer"),
                                          testing::Values("lobby", "servers", "title", "restart")),
                         [](const auto& test) {
                             // Gives names such as before_answer_until_servers.
                             return std::string("before_") + std::get<0>(test.param) + "_until_" +
                                    std::get<1>(test.param);
                         });

// The first reward of the new day is not the one whose answer was lost.
TEST(RewardVideos, AreNotRewardedAgainTheNextDay) {
    Lobby home;
    ASSERT_TRUE(home.GoHome());
    const int64_t cash = home.Account().cash;
    home.connection->OnSent = [&](EProtocolID id) {
        // The server has already given the reward when the connection breaks, so the client is
        // left with a request it believes to be open.
        if (id == C2LSProtocol::RewardVideoAdsReq) home.connection->StartOutage();
    };
    home.Tap(home.screen->side.btnSidePopup);
    home.Run(1);
    // The day changes while the game is closed. The server counts the videos of the new day
    // afresh, so the old request could look like a new one.
    home.now = home.now + TimeSpan::OfSeconds(86400);
    home.RestartGame();
    ASSERT_TRUE(home.LogInToServer());
    home.Open();
    // Still only the one reward from the day before.
    EXPECT_EQ(home.Account().cash, cash + 1);
}

// The phone rings while the player receives a gift, and the call lasts longer than the session.
TEST(LongCall, LeadsToTheTitleOnlyOnce) {
    Lobby home;
    Practice::AddGift(home.Account(), EGiftType::System, EItemType::Gold, 0, 500, "");
    bool isRequestSent = false;
    home.connection->OnSent = [&](EProtocolID id) {
        // Sets both flags at once: from the request for the gift onwards, the client hears nothing
        // more.
        if (id == CPData_RecvGiftReq::DeclaredID) isRequestSent = home.connection->isSilent = true;
    };
    ASSERT_TRUE(home.LogInToServer());
    home.Enter();
    ASSERT_TRUE(home.Until([&] { return isRequestSent; }, 10));
    // The session ends while the request is still open, and the notice comes from the lost server,
    // not from the overdue answer.
    home.connection->Close(AT_ONCE);
    QueltoNetwork::Instance().ShowServerLostNotice();
    const auto isAtTitle = [&] { return home.world->SceneName() == "title"; };
    ASSERT_TRUE(home.Until([&] { return home.TryToContinue(), isAtTitle(); }, 25) && home.GoHome());
    // Longer than an answer may take. The old request must not bring up a second notice after the
    // player has returned.
    home.Run(40);
    EXPECT_FALSE(PrefabManager::Shown<PanelCommonPopup>());
}

TEST(GiftForALike, DoesNotOpenThePageIfItIsReceivedAfterTheNextMatch) {
    Lobby home;
    ASSERT_TRUE(home.GoHome());
    home.OpenFriendGifts();
    const Ref<PanelOptionPopup> options = home.Options();
    home.connection->OnSending = [&](EProtocolID id) {
        // The connection breaks before the request arrives, so the gift is still on the server
        // when the session is renewed.
        if (id == CPData_RecvGiftReq::DeclaredID) home.connection->StartOutage();
    };
    home.Tap(options->BtnFacebookLike);
    home.connection->OnSending = {};
    home.connection->EndOutage(LocalConnection::SESSION_LOST);
    home.Run(2);
    // Tapping the button may itself have opened the page, so only calls from here on count.
    home.services->calls.clear();
    home.Open();  // the player returns from a match
    // The gift itself must be shown; only the page that belongs to the tap must stay closed.
    EXPECT_TRUE(PrefabManager::Shown<PanelCommonGiftPopup>());
    EXPECT_EQ(std::ranges::count_if(home.services->calls,
                                    [](const std::string& call) { return call.starts_with("handset.OpenAddress"); }),
              0);
}

// The server gives the gift, but forgets the session before its answer arrives.
TEST(GiftsForLinkingAndLiking, AreNotRequestedAgainAfterTheNextMatch) {
    for (const bool isForLinking : {true, false}) {
        Lobby home;
        ASSERT_TRUE(home.GoHome());
        // For a like the account has to be linked first, which the left side of the comma does
        // before the options are opened.
        const Ref<Object> button = isForLinking ? home.OpenGifts()->BtnConnectToFacebook
                                                : (home.OpenFriendGifts(), home.Options()->BtnFacebookLike);
        home.connection->OnSent = [&](EProtocolID id) {
            if (id == CPData_RecvGiftReq::DeclaredID) home.connection->StartOutage();
        };
        home.Tap(button);
        home.Run(2);
        home.connection->OnSent = {};
        // Proves that the server has handed over the gift, so a further request for it would be
        // refused.
        ASSERT_TRUE(home.Account().gifts.empty());
        home.connection->EndOutage(LocalConnection::SESSION_LOST);
        home.Run(2);
        home.Open();  // the player returns from a match
        EXPECT_FALSE(PrefabManager::Shown<PanelCommonPopup>()) << "no notice may say that the gift is gone";
    }
}

// The server carries out a request, but forgets the session before its answer arrives. Then the screen must not offer
// again what the player already has.
class LostAnswer : public testing::Test {
protected:
    void TapAndLoseAnswer(const Ref<Object>& button) {
        // Any message triggers the outage, so the button must send the tested request first. The
        // server has it by then, and only its answer is lost.
        home.connection->OnSent = [this](EProtocolID) { home.connection->StartOutage(); };
        home.Tap(button);
        // Removed before the connection returns, or the new login would be cut off as well.
        home.connection->OnSent = {};
        home.connection->EndOutage(LocalConnection::SESSION_LOST);
        home.Run(2);
    }
    Lobby home;
};

TEST_F(LostAnswer, LeavesNoOpenedGiftInTheInbox) {
    ASSERT_TRUE(home.GoHome());
    const Ref<PanelGiftbox> gifts = home.OpenFriendGifts();
    TapAndLoseAnswer(gifts->uiInBox->EnoughGiftInbox->BtnAcceptSendAll);
    // Asks whether the hint can really be seen, which also requires that the objects above it are
    // active.
    EXPECT_TRUE(gifts->uiInBox->EmptyGiftInBox->_activeInHierarchy());
}

TEST_F(LostAnswer, RemovesFriendsWhoHaveReceivedAGift) {
    ASSERT_TRUE(home.GoHome());
    const Ref<PanelGiftbox> gifts = home.OpenFriendGifts();
    home.Tap(gifts->BtnSendRequest);
    TapAndLoseAnswer(gifts->uiSendRequest->BtnSendRequest);
    // Both friends have received their gift, so nobody is left to choose and the hint for an empty
    // list appears.
    EXPECT_TRUE(gifts->uiSendRequest->labelEmpty->Host()->IsActive());
}

TEST_F(LostAnswer, ShowsTheCollectedRewardOnTheTrophyRoad) {
    // Enough for the first step of the road, whose reward is then ready to be collected.
    home.Account().wonTrophies = 10;
    ASSERT_TRUE(home.GoHome());
    home.Tap(home.top->btnTrophy);
    home.Run(2);
    const Ref<PanelMissionTrophyPopup> road = home.Shown<PanelMissionTrophyPopup>();
    const Ref<UIMissionTrophyContents> firstStep = road->m_listMissionTrophyContents.at(0);
    TapAndLoseAnswer(firstStep->Box().objReward);
    EXPECT_TRUE(firstStep->Box().objCheckMark->IsActive());
    // The popup has a gold label of its own, which must follow the server although the answer with
    // the new amount was lost.
    EXPECT_EQ(road->labelGold->text, Format("{0:n0}", home.Account().gold));
}

TEST_F(LostAnswer, DoesNotMakeThePlayerRequestASeasonRewardAgain) {
    ASSERT_TRUE(home.GoHome());
    Practice::AddGift(home.Account(), EGiftType::Ranking, EItemType::Gold, 0, 300, "1,3,League");
    QueltoNetwork::Instance().NotifyClientPosInfo({});
    home.Run(0.2f);
    // The popup needs to know the ranking before it opens, so it is set in the callback.
    OpenPopup<PanelLeagueRewardPopup>([](PanelLeagueRewardPopup& popup) { popup.rankingType = ERankingType::League; });
    const Ref<PanelLeagueRewardPopup> reward = home.Shown<PanelLeagueRewardPopup>();
    TapAndLoseAnswer(reward->btnOnlyCash);
    // The reward is already in the account. The second tap must simply close the popup and not ask
    // for it again.
    home.Tap(reward->btnOnlyCash);
    home.Run(1);
    EXPECT_FALSE(UIPopupPanelManager::CurrentMainPopupPanel()) << "no notice must say that the reward is gone";
}

TEST(SocialAccount, IsLinkedAfterALostSession) {
    // Linking takes these requests one after the other, and each round interrupts another of them,
    // with a new lobby.
    for (const EProtocolID lostRequest :
         {CPData_SearchInterlockedFacebookPlayerReq::DeclaredID, CPData_InterlockFacebookReq::DeclaredID,
          CPData_NotifySocialFriendFacebookInfo::DeclaredID}) {
        Lobby home;
        ASSERT_TRUE(home.GoHome());
        const Ref<PanelGiftbox> gifts = home.OpenGifts();
        // OnSending breaks the connection before the server gets the request, so the client must
        // send it again after the login.
        home.connection->OnSending = [&](EProtocolID id) {
            if (id == lostRequest) home.connection->StartOutage();
        };
        home.Tap(gifts->BtnConnectToFacebook);
        home.Run(1);
        home.connection->OnSending = {};
        home.connection->EndOutage(LocalConnection::SESSION_LOST);
        home.Run(2);
        EXPECT_EQ(home.Account().facebookID, home.services->user.id) << "the lobby shows the account as linked";
        // The friends are reported last, so their number shows that the whole sequence has been
        // completed.
        EXPECT_EQ(home.Account().friends.size(), 2u);
    }
}

TEST(SocialAccount, CanBeLinkedAfterTheServerHasRefusedIt) {
    Lobby home;
    ASSERT_TRUE(home.GoHome());
    const Ref<PanelGiftbox> gifts = home.OpenGifts();
    // Refuses only the link itself; the search before it is still answered.
    home.servers.lobby.refusals[CPData_InterlockFacebookReq::DeclaredID] = EErrorCode::DATABASE_ERROR;
    home.Tap(gifts->BtnConnectToFacebook);
    home.Run(1);
    EXPECT_TRUE(PrefabManager::Shown<PanelCommonPopup>()) << "the player must know why there is no reward";
    home.touch.PressKey(Key::Escape);
    home.Run(1);
    home.servers.lobby.refusals.clear();
    // Uses the same panel again, so the refusal must have left its button ready for another
    // attempt.
    home.Tap(gifts->BtnConnectToFacebook);
    home.Run(1);
    EXPECT_EQ(home.Account().facebookID, home.services->user.id);
}

TEST(SocialAccount, ShowsItsNewNameAfterAnUpdate) {
    Lobby home;
    ASSERT_TRUE(home.GoHome());
    // Links the account under the old name first, so that there is something to update.
    home.OpenFriendGifts();
    home.services->user.firstName = "Robina";  // changed while the game runs
    home.Tap(home.Options()->BtnFacebookRefresh);
    home.Run(1);
    EXPECT_EQ(home.Account().firstName, "Robina");
    // The label must change without a new login, and the account on the server must have the name
    // too.
    EXPECT_EQ(Read(FindByField(home.top, "labelUserName")), "Robina");
}

// Excludes cheat commands, and the notifications about tutorial steps and the current screen.
TEST(LobbyRequests, AreAllCoveredByFaultyRequestTests) {
    for (const ProtocolName& protocol : C2LSProtocol::Protocols) {
        if (protocol.id == C2LSProtocol::NotifyTutorialStep || protocol.id == C2LSProtocol::NotifyClientPosInfo ||
            protocol.id == C2LSProtocol::NotifyCheatCommand)
            continue;
        // A request that is added to the protocol without an entry in REQUESTS fails here, and the
        // message names it. The comparison uses the id alone, so one entry per id is enough.
        EXPECT_TRUE(std::ranges::count(REQUESTS, protocol.id, &Request::id)) << protocol.name;
    }
}

}  // namespace
