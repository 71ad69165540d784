// Chest slots, the free chest, quests and offers on the home screen.
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/chests/ui_reward_popup_reward_total.h"
#include "game/lobby/economy/chests/ui_win_chest_box.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/chest_manager.h"
#include "game/managers/state/mission_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "home_world.h"
#include "tests/game/look.h"
#include "tests/platform/until.h"

using State = CommonDefine::WinChestBoxState;

// Checks the home screen without a practice server: the tests deliver the server's messages
// themselves or set the managers directly, act by touch, and collect with Take the requests that
// the screen has sent. Take also removes what it returns, so a second call counts only what has
// been sent since. Messages and settings that the screen needs from the start come between LogIn
// and Open. The clock moves only as the world runs, so countdowns are compared with exact texts.
TEST(ChestSlots, OneUnlocksWhileTheOthersWait) {
    HomeWorld home;
    home.LogIn();
    ChestManager::Instance().Clear();
    const DateTime futureTime = home.now + TimeSpan::OfSeconds(90), pastTime = home.now - TimeSpan::OfSeconds(1);
    // The open time decides the state: a past one means ready, a future one unlocking, and none
    // means locked. A slot without a chest is empty.
    home.Deliver(CPData_NotifyWinChestInfo{.WinChestInfos = {{.Slot = 1, .ChestID = 1, .OpenTime = pastTime},
                                                             {.Slot = 2, .ChestID = 1, .OpenTime = futureTime},
                                                             {.Slot = 3, .ChestID = 2},
                                                             {.Slot = 4}}});
    home.Open();
    // Reads the states anew at each call, in the order of the slots, so the same helper serves
    // before and after the countdown.
    const auto boxStates = [&] {
        std::vector<State> slotStates;
        for (const auto& slot : home.screen->uiWinChestInfos) slotStates.push_back(slot->GetBoxState());
        return slotStates;
    };
    EXPECT_EQ(boxStates(), (std::vector{State::OPEN, State::UNLOCKING, State::LOCKED, State::EMPTY}));
    EXPECT_TRUE(home.screen->IsWinChestUnlocking());
    // Part of the 90 seconds has passed while the screen opened; 86 remaining seconds read as 1m
    // 26s.
    EXPECT_EQ(home.screen->uiWinChestInfos[1]->labelUnlockingTime->text, "1m 26s");
    for (const auto& slot : home.screen->uiWinChestInfos)
        EXPECT_FALSE(slot->aniBox->IsPlaying()) << "chests must come to rest";
    std::string lastTime;
    // The text is read before each half second, so after the loop it is the last one shown while
    // the chest was still unlocking. The limit of 90 seconds ends the loop even if the state never
    // changes.
    for (float seconds = 0; seconds < 90 && boxStates()[1] == State::UNLOCKING; seconds += 0.5f) {
        lastTime = home.screen->uiWinChestInfos[1]->labelUnlockingTime->text;
        home.Run(0.5f);
    }
    EXPECT_EQ(lastTime, "0s");
    // With no chest unlocking any more, the third one changes from LOCKED to UNLOCK, which means
    // that it may be started now.
    EXPECT_EQ(boxStates(), (std::vector{State::OPEN, State::OPEN, State::UNLOCK, State::EMPTY}));

    EXPECT_TRUE(home.touch.Tap(home.screen->uiWinChestInfos[0]->BtnOpen));
    const auto requests = home.Take<CPData_OpenChestReq>();
    ASSERT_EQ(requests.size(), 1u);
    // Slots count from 1 in messages but from 0 in the screen's list.
    EXPECT_EQ(requests[0].Slot, 1);
    const CRewardItem gold{.ItemType = EItemType::Gold, .ItemValue = 35};
    // The answer names chest 1 but no slot, and slots 1 and 2 both hold that chest. The client
    // must empty the slot that it asked for.
    home.Deliver(CPData_OpenChestAck{.ChestRewardInfo = CChestRewardInfo{.ChestID = 1, .RewardItems = {gold}}});
    EXPECT_TRUE(PrefabManager::Shown<PanelOpenChest>());
    EXPECT_EQ(boxStates()[0], State::EMPTY);
    EXPECT_EQ(ChestManager::Instance().GetListWinChestInfo()[0].ChestID, 0);
}

TEST(ChestSlots, EmptySlotShowsHintWhileHeld) {
    HomeWorld home;
    home.Open();
    const Ref<UIWinChestBox> slot = home.screen->uiWinChestInfos[3];
    // Hold leaves the finger on the slot, so the hint can be checked before Release.
    ASSERT_TRUE(home.touch.Hold(slot->BtnOpen));
    EXPECT_TRUE(slot->objToolTip->IsActive());
    home.touch.Release();
    // The hint may take a moment to disappear.
    home.Run(1);
    EXPECT_FALSE(slot->objToolTip->IsActive());
}

TEST(FreeChest, MustBeOpenedBeforeTheNextMatch) {
    HomeWorld home;
    home.Open();
    EXPECT_FALSE(home.screen->uiFreeReward.objFreeReward->IsActive());
    // One free chest is available at once, and its button must now send a request of the free
    // type.
    MissionManager::Instance().SettingFreeChest(1, home.now);
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnFreeReward));
    const auto requests = home.Take<CPData_OpenChestReq>();
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].ChestType, EChestType::Free);
    // Takes the free chest away before the answer arrives, so that none is left when the player
    // comes back from the reward.
    MissionManager::Instance().SettingFreeChest(0, home.now);
    const CRewardItem gold{.ItemType = EItemType::Gold, .ItemValue = 35};
    home.Deliver(CPData_OpenChestAck{.ChestRewardInfo = CChestRewardInfo{.ChestID = 1, .RewardItems = {gold}}});
    const Ref<PanelOpenChest> chestPanel = PrefabManager::Shown<PanelOpenChest>();
    ASSERT_TRUE(chestPanel);
    home.Run(1);
    // Escape skips ahead to the total of the rewards, whose button then closes the panel.
    home.touch.PressKey(Key::Escape);
    home.Run(2);
    EXPECT_TRUE(home.touch.Tap(chestPanel->uiRewardPopupRewardTotal->BtnTotalCenterOK));
    home.Run(1);
    // The tap succeeds only if the start button can be reached again, with neither the reward nor
    // a free chest in its place.
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnStartKill));
}

TEST(Quests, KillChestOpensAfterEnoughKills) {
    HomeWorld home;
    home.Open();
    PanelBattle& screen = *home.screen;
    // Nine of ten kills: the button must still open the list of missions and request nothing.
    MissionManager::Instance().SettingKillChest(1, 9, 0, home.now);
    EXPECT_EQ(Read(FindByField(home.screen, "labelKillMissionCount")), "9/10");
    EXPECT_FALSE(screen.objKillMissionEffect->IsActive() || screen.objMissionBadge->IsActive());
    EXPECT_TRUE(home.touch.Tap(screen.BtnMissionList));
    EXPECT_TRUE(home.Take<CPData_OpenChestReq>().empty());
    home.touch.PressKey(Key::Escape);  // closes the missions
    home.Run(0.5f);
    Look(*home.world, "quest");

    // The tenth kill changes what the same button does: it now requests the kill chest.
    MissionManager::Instance().SettingKillChest(1, 10, 0, home.now);
    home.Step();
    Look(*home.world, "quest-finished");
    EXPECT_TRUE(screen.objMissionBadge->IsActive() && screen.aniKillCount->IsPlaying("MissionKillReward"));
    EXPECT_TRUE(home.touch.Tap(screen.BtnMissionList));
    const auto requests = home.Take<CPData_OpenChestReq>();
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].ChestType, EChestType::Kill);
}

TEST(Quests, ShowCountdownWhenNoKillChestIsLeft) {
    HomeWorld home;
    home.Open();
    // 3700 seconds are 1 hour, 1 minute and 40 seconds. The text leaves out the seconds and
    // doesn't round up.
    MissionManager::Instance().SettingKillChest(0, 0, 0, home.now + TimeSpan::OfSeconds(3700));
    home.Step();
    EXPECT_TRUE(home.screen->objMissionClear->IsActive());
    EXPECT_EQ(Read(FindByField(home.screen, "labelMissionTime")), "1h 1m");
}

TEST(Offers, RequestNewRewardVideosOnceWhenTheOldOnesExpire) {
    HomeWorld home;
    home.LogIn();
    // Set before the screen opens and late enough that opening it doesn't yet send the request.
    AccountManager::Instance().VideoRewardResetTime = home.now + TimeSpan::OfSeconds(4);
    home.Open();
    EXPECT_EQ(home.Take(C2LSProtocol::VideoAdsInfoReq), 0);
    home.Run(3);
    // The time runs out within these three seconds. Many frames follow, but only one request may
    // be sent.
    EXPECT_EQ(home.Take(C2LSProtocol::VideoAdsInfoReq), 1);
    // Takes the place of the server's answer: a new time must make the screen ask once more when
    // it is reached.
    AccountManager::Instance().VideoRewardResetTime = home.now + TimeSpan::OfSeconds(1);
    home.Run(2);
    EXPECT_EQ(home.Take(C2LSProtocol::VideoAdsInfoReq), 1);
}

TEST(Offers, AreShownInTurnFollowedByTheVideo) {
    HomeWorld home;
    home.LogIn();
    // The message names no product as unavailable, and it comes before the screen picks its first
    // offer.
    home.Deliver(CPData_NonPurchaseAck{});
    home.Open();
    PanelBattle& screen = *home.screen;
    EXPECT_TRUE(screen.side.objSideSpecial->IsActive());
    EXPECT_EQ(Read(FindByField(home.screen, "side.labelSideSpecialName")), "Barbecue Kit");
    home.Run(7);
    // Only a change of the name is required, so the test doesn't depend on which package comes
    // second.
    EXPECT_NE(Read(FindByField(home.screen, "side.labelSideSpecialName")), "Barbecue Kit");
    EXPECT_TRUE(Until(*home.world, [&] { return screen.side.objSideRewardVideo->IsActive(); }));
    // Touches the spot in the very moment in which the video has replaced the package. Such a
    // touch must open nothing.
    home.touch.Touch(PixelOf(screen.side.btnSidePopup));
    home.touch.Release();
    EXPECT_FALSE(UIPopupPanelManager::CurrentMainPopupPanel()) << "the player meant the package that was there before";
    EXPECT_FALSE(screen.side.objSideSpecial->IsActive() || screen.side.objSideDefault->IsActive());
    home.Run(30);  // a package is shown again, with the default picture until its own has loaded
    ASSERT_TRUE(screen.side.objSideSpecial->IsActive());
    EXPECT_TRUE(screen.side.objSideDefault->IsActive());
}

TEST(Offers, ShowTheirOwnPictureOnceLoaded) {
    HomeWorld home;
    home.LogIn();
    // The pictures come from a local folder, so the test needs no network. The address must be set
    // before the screen starts to load them.
    home.Configure("PackageImgUrl", "file://" + (home.Folder() / "download/images/").string());
    home.Deliver(CPData_NonPurchaseAck{});
    home.Open();
    const PanelBattle& screen = *home.screen;
    // Both conditions are needed: the package is shown, and the default picture no longer covers
    // its own.
    EXPECT_TRUE(Until(*home.world, [&] {
        return screen.side.objSideSpecial->IsActive() && !screen.side.objSideDefault->IsActive();
    }));
    EXPECT_TRUE(screen.side.texSidePopupSpecial->IsEnabled() && screen.side.texSidePopupSpecial->texture);
}

// The video's reward is a chest. If the server refuses the reward, a chest that arrives later must not open.
TEST(Offers, ChestIsNotShownIfVideoRewardIsRefused) {
    // The pass without a refusal proves that the chest does open from these messages. Otherwise
    // its absence in the second pass would mean nothing.
    for (const bool isRefused : {false, true}) {
        HomeWorld home;
        home.LogIn();
        home.services->On("adverts.Show").delaySeconds = 0;
        AccountManager::Instance().VideoRewardCount = 4;
        home.Open();
        PanelBattle& screen = *home.screen;
        ASSERT_TRUE(screen.side.objSideRewardVideo->IsActive());
        EXPECT_TRUE(home.touch.Tap(screen.side.btnSidePopup));
        home.Run(1);
        EXPECT_EQ(home.Take(C2LSProtocol::RewardVideoAdsReq), 1);
        // The answer about the video comes before the chest, so the client must remember a refusal
        // until the chest arrives.
        home.Deliver(CPData_RewardVideoAdsAck{.Result = isRefused ? EErrorCode::NOT_ENOUGH_CASH : EErrorCode::SUCCESS});
        const CRewardItem gold{.ItemType = EItemType::Gold, .ItemValue = 35};
        home.Deliver(CPData_OpenChestAck{.ChestRewardInfo = CChestRewardInfo{.ChestID = 1, .RewardItems = {gold}}});
        EXPECT_EQ(bool(PrefabManager::Shown<PanelOpenChest>()), !isRefused);
    }
}

// Otherwise each further visit to the lobby would end with the notice that the server can't be reached.
TEST(Offers, VideoRewardIsRequestedOnlyOnceIfServerDoesNotAnswer) {
    HomeWorld home;
    home.services->On("adverts.Show").delaySeconds = 0;
    const CPData_NotifyVideoAdsInfo info{.ArenaID = 101, .NextResetTime = home.now + TimeSpan::OfSeconds(9000)};
    home.LogIn();
    home.Deliver(info);
    home.Open();
    EXPECT_TRUE(home.touch.Tap(home.screen->side.btnSidePopup));
    // Long enough for the client to give up waiting and show that the server is lost.
    home.Run(32);
    EXPECT_TRUE(QueltoNetwork::Instance().IsLeaverPopUp());
    AccountManager::Instance().LogOut();
    home.line->JoinServerHandler();
    home.LogIn();
    home.Open();
    // The same message as on the first visit, which could make the screen send the request again.
    home.Deliver(info);
    home.Run(1);
    // Nothing has been taken before, so this single request is the one from the first visit.
    EXPECT_EQ(home.Take(C2LSProtocol::RewardVideoAdsReq), 1);
}
