// The series of rewards for videos, starting with the offer on the home screen.
#include "core/flag.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/progression/missions/effect_move_money.h"
#include "game/lobby/progression/missions/panel_video_ad_popup.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/screens/panel_common_popup.h"
#include "tests/game/lobby/home/served_home.h"
#include "tests/game/look.h"
#include "tests/platform/until.h"

// Plays the server's side for the series of video rewards. The fixture logs in, sets the account
// to the step before the wanted one, taps the offer on the home screen and delivers the answers as
// messages. A reward comes in a message of its own, money or a chest, and the reward count that
// follows opens or updates the popup. The popup is kept in `popup`, and the tests go on by tapping
// its buttons. Requests are taken when counted, so one left uncounted turns up in the next count.
// The last test lets a served home answer instead and cuts its connection.
static AccountManager& Account() { return AccountManager::Instance(); }

struct VideoAdRewards : testing::Test {
    HomeWorld home;
    Ref<PanelVideoAdPopup> popup;

    VideoAdRewards() {
        home.AddInstalledBundles();
        home.LogIn();
        // Without a delay the video ends within the 0.1 seconds that WatchVideo runs, so its
        // request is out before it is counted.
        home.services->On("adverts.Show").delaySeconds = 0;
    }
    // `count` is the total of videos watched in this arena, including the new one, not the number
    // to add.
    void DeliverRewardCount(int count, int32_t arena = 101) {
        home.Deliver(CPData_RewardVideoAdsAck{
            .RewardCnt = uint8_t(count), .ArenaID = arena, .NextResetTime = home.now + TimeSpan::OfSeconds(18750)});
    }
    // Taps the home screen's video offer and watches the video.
    void WatchVideo(int count, int32_t arena = 101) {
        Account().VideoRewardArenaID = arena;
        // The account stands one video earlier, as the server's answer brings the new total. For
        // the fifth video it starts at 4.
        Account().VideoRewardCount = count - 1;
        Account().VideoRewardResetTime = home.now + TimeSpan::OfSeconds(18750);
        // The account is set before the home screen first opens. A second call in the same test
        // finds the screen open and changes just the account.
        if (!home.screen) home.Open();
        // A failed ASSERT leaves this function but not its caller, so OpenWithMoneyReward would go
        // on and fail at its own check.
        ASSERT_TRUE(home.screen->side.objSideRewardVideo->IsActive());
        EXPECT_TRUE(home.touch.Tap(home.screen->side.btnSidePopup));
        home.Run(0.1f);
        EXPECT_EQ(CountRequests(), 1);
    }
    void OpenWithMoneyReward(int count, int32_t arena = 101) {
        WatchVideo(count, arena);
        // The money comes before the count. The popup that the count opens must still begin at the
        // old balance, 50 gems, and count up to 51.
        home.Deliver(CPData_NotifyMoneyInfo{.Gold = 1001, .Cash = 51});
        DeliverRewardCount(count, arena);
        popup = PrefabManager::Shown<PanelVideoAdPopup>();
        ASSERT_TRUE(popup);
    }
    void DeliverChest() {
        home.Deliver(
            CPData_OpenChestAck{.ChestRewardInfo = CChestRewardInfo{
                                    .ChestID = 3, .RewardItems = {{.ItemType = EItemType::Gold, .ItemValue = 35}}}});
    }
    // Take hands over the requests and forgets them, so the result covers the time since the last
    // call.
    int CountRequests() { return home.Take(C2LSProtocol::RewardVideoAdsReq); }
    std::string Text(const char* widget) { return Read(FindByField(popup, widget)); }
};

TEST_F(VideoAdRewards, SendOffAGemEvery50MillisecondsAtAnyFrameRate) {
    OpenWithMoneyReward(1);
    popup->effectCash->timeValue = 10;  // so slow that none arrives
    // 19 frames of 0.033 seconds are 0.627 seconds, room for 12 steps of 0.05. The time left over
    // from a frame must be carried on: a timer that restarts at 0 would send a gem every second
    // frame, 9 in all.
    for (int frame = 0; frame < 19; ++frame) home.world->Step(0.033f);
    EXPECT_EQ(popup->Host()->AllBelow<EffectMoveMoney>(ONLY_SHOWN).size(), 12u);
}

TEST_F(VideoAdRewards, AreGivenOneAfterTheOther) {
    OpenWithMoneyReward(1);
    EXPECT_EQ(Text("labelCash"), "50") << "the balance must count up from the old one";
    home.Run(0.8f);
    Look(*home.world, "ladder-1");
    EXPECT_GE(popup->Host()->AllBelow<EffectMoveMoney>(ONLY_SHOWN).size(), 6u);
    EXPECT_EQ(Text("labelRewardMsg"), "Gems for you: 1");
    // The first video is checked off, and the second shows what it will bring.
    EXPECT_TRUE(popup->itemType1[0]->objCheck->IsActive() && popup->itemType1[1]->objInfo->IsActive());
    home.Run(3);
    EXPECT_TRUE(popup->Host()->AllBelow<EffectMoveMoney>(ONLY_SHOWN).empty());
    EXPECT_EQ(Text("labelCash"), "51");

    EXPECT_TRUE(home.touch.Tap(popup->btnVideo));
    home.Run(0.1f);
    EXPECT_EQ(CountRequests(), 1);
    // The refusal carries no count, so it must not be taken for a ladder set back to 0.
    home.Deliver(CPData_RewardVideoAdsAck{.Result = EErrorCode::REWARD_EXCEED_COUNT});
    home.Run(0.1f);
    EXPECT_EQ(Text("labelRewardMsg"), "Gems for you: 1") << "a refusal must not change the text";
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 1001, .Cash = 60});  // a friend's gift
    EXPECT_TRUE(home.touch.Tap(popup->btnVideo));
    home.Run(0.1f);
    EXPECT_EQ(CountRequests(), 1);
    // The gift has raised the balance from 51 to 60, and the reward raises it to 80. Counting must
    // start at 60, not at the 51 last shown for a reward.
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 1001, .Cash = 80});
    DeliverRewardCount(3);
    EXPECT_EQ(Text("labelCash"), "60") << "the reward must not include the gift";
    DeliverRewardCount(4);
    home.Run(0.5f);

    EXPECT_TRUE(home.touch.Tap(popup->btnVideo));
    home.Run(0.1f);
    EXPECT_EQ(CountRequests(), 1);
    // The last video of this arena brings a chest, not money. Its message comes before the count,
    // as the money does.
    DeliverChest();
    DeliverRewardCount(5);
    home.Run(0.5f);
    const Ref<PanelOpenChest> chestPanel = PrefabManager::Shown<PanelOpenChest>();
    ASSERT_TRUE(chestPanel);
    // The chest panel has to go first, since it lies in front of the popup whose text and buttons
    // are checked next.
    chestPanel->OutNow();
    home.Run(1);
    Look(*home.world, "ladder-5");
    EXPECT_EQ(Text("labelRewardMsg"), "Biscuit Tin x1, all yours!");
    EXPECT_FALSE(popup->btnVideo->IsActive());
    EXPECT_TRUE(home.touch.Tap(popup->btnOk));
    home.Run(0.1f);
    EXPECT_FALSE(popup->IsActive());
    EXPECT_FALSE(home.screen->side.objSideRewardVideo->IsActive())
        << "the button must be hidden when nothing is left to watch";
}

// If the last video was started on the home screen, its chest must open above the popup.
TEST_F(VideoAdRewards, ShowTheChestInFrontOfThePopup) {
    WatchVideo(5);
    DeliverChest();
    DeliverRewardCount(5);
    home.Run(1);
    popup = PrefabManager::Shown<PanelVideoAdPopup>();
    const Ref<PanelOpenChest> chestPanel = PrefabManager::Shown<PanelOpenChest>();
    ASSERT_TRUE(popup && chestPanel);
    // A tap fails if something covers the button. Tapping the chest panel, then the popup, then
    // the home screen therefore proves the order from front to back, and that nothing invisible
    // stays behind to catch touches.
    EXPECT_TRUE(home.touch.Tap(chestPanel->BtnOK));
    chestPanel->OutNow();
    home.Run(0.1f);
    EXPECT_TRUE(home.touch.Tap(popup->btnOk));
    home.Run(0.5f);
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnArrowRight));
}

// A video that fails earns nothing. While a video is shown, taps and the back key have no effect.
TEST_F(VideoAdRewards, AreGivenOnlyAfterTheVideo) {
    OpenWithMoneyReward(1);
    home.Run(1);
    // The next two videos end with these outcomes, one for each pass of the loop. Later ones
    // succeed again.
    home.services->On("adverts.Show").next = {Outcome::Failed, Outcome::Cancelled};
    for (int tries = 0; tries < 2; ++tries) {
        EXPECT_TRUE(home.touch.Tap(popup->btnVideo));
        home.Run(2);
        EXPECT_TRUE(PrefabManager::Shown<PanelCommonPopup>());
        // Closes the notice about the failed video. Otherwise it would cover the button that the
        // next pass taps.
        home.touch.PressKey(Key::Escape);
        home.Run(0.5f);
    }
    EXPECT_EQ(CountRequests(), 0);
    home.services->On("adverts.Show").delaySeconds = 1;  // real time, longer than the taps below
    EXPECT_TRUE(home.touch.Tap(popup->btnVideo));
    home.touch.PressKey(Key::Escape);
    EXPECT_FALSE(home.touch.Tap(popup->btnVideo));
    EXPECT_TRUE(popup->IsActive() && CountRequests() == 0);
    // The delay runs in real time, so Run with its game time can't be relied on to reach the end
    // of the video. Until keeps stepping the world until the request is out.
    EXPECT_TRUE(Until(*home.world, [&] { return CountRequests() == 1; }));
    popup->OutNow();  // the home screen reopens the popup when the answer arrives
    DeliverRewardCount(2);
    home.Run(0.5f);
    // `popup` still refers to the object closed above, so the same panel must have been shown
    // again.
    EXPECT_TRUE(popup->IsActive());
    EXPECT_FALSE(UIPopupPanelManager::IsActiveInputDefence());
}

TEST_F(VideoAdRewards, StartAgainWhenTheTimeIsUp) {
    OpenWithMoneyReward(2);
    home.Run(1);
    Account().VideoRewardResetTime = home.now + TimeSpan::OfSeconds(2.5);
    home.Run(1);
    // 1.5 of the 2.5 seconds are left, and the timer cuts off the fraction. The half second keeps
    // the check away from the moment when the number changes.
    EXPECT_EQ(Text("labelResetTimer"), "1s");
    home.Run(5);
    // The timer goes blank when the time is up, but the old reward stays until the server
    // announces the new series.
    EXPECT_EQ(Text("labelResetTimer"), "");
    EXPECT_EQ(Text("labelRewardMsg"), "Coins for you: 20");
    home.Deliver(CPData_NotifyVideoAdsInfo{.ArenaID = 103, .NextResetTime = home.now + TimeSpan::OfSeconds(86000)});
    home.Run(0.5f);
    Look(*home.world, "ladder-new");
    EXPECT_EQ(Text("labelRewardMsg"), "");
    EXPECT_FALSE(popup->btnVideo->IsActive());
    // The new arena has another layout, which must replace the old one while the popup is open.
    EXPECT_TRUE(popup->objType3->IsActive() && popup->itemType3[7]->objInfo->IsActive());
    EXPECT_TRUE(home.touch.Tap(popup->btnClose));
}

TEST_F(VideoAdRewards, HaveLayoutsForDifferentNumbersOfRewards) {
    OpenWithMoneyReward(6, 102);
    home.Run(0.5f);
    Look(*home.world, "ladder-7");
    // The arena selects the layout: 102 uses the second, 103 the third. Items count from 0, so the
    // sixth video is item 5.
    EXPECT_TRUE(popup->objType2->IsActive() && popup->itemType2[5]->objCheck->IsActive());
    popup->OutNow();
    OpenWithMoneyReward(8, 103);
    home.Run(0.5f);
    Look(*home.world, "ladder-9");
    // The second layout must be hidden explicitly, as it was active when the popup was last open.
    EXPECT_TRUE(popup->objType3->IsActive() && !popup->objType2->IsActive());
}

TEST(VideoReward, ArrivesAfterOutage) {
    ServedHome home;
    home.services->On("adverts.Show").delaySeconds = 0;
    ASSERT_TRUE(home.GoHome());
    // The connection breaks before the video starts, so the request falls into the outage and has
    // to survive until there is a new session.
    home.connection->StartOutage();
    EXPECT_TRUE(home.touch.Tap(home.screen->side.btnSidePopup));
    home.Run(1);  // the video ends
    home.connection->EndOutage(LocalConnection::SESSION_LOST);
    EXPECT_TRUE(home.Until([] { return bool(PrefabManager::Shown<PanelVideoAdPopup>()); }, 10));
    // Exactly one: the request must be neither lost with the old session nor counted twice when it
    // is sent again.
    EXPECT_EQ(home.Account().videos.count, 1);
}
