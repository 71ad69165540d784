// Tests missions, chests, trophy road and videos against the practice server: each tap gives the promised reward.
#include "core/flag.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/chests/ui_reward_popup_reward_total.h"
#include "game/lobby/progression/missions/chest_bars.h"
#include "game/lobby/progression/missions/panel_mission_popup.h"
#include "game/lobby/progression/missions/panel_mission_trophy_popup.h"
#include "game/lobby/progression/missions/panel_mission_trophy_reward_popup.h"
#include "game/lobby/progression/missions/panel_video_ad_popup.h"
#include "game/lobby/progression/missions/ui_outgame_mission_list.h"
#include "game/lobby/progression/social/panel_common_gift_popup.h"
#include "game/managers/state/gift_manager.h"
#include "game/screens/panel_common_popup.h"
#include "tests/journey/lobby_journey.h"

// Prepares an account, opens a reward screen with taps and checks that the balance and the lists
// change as promised. OpenLobbyWith applies the change before the login, so the client sees it
// from the start. After a tap that opens a chest, TakeChestRewards has to follow, or the chest's
// panel would stay in front of the next button. Balances are read either from AccountManager, as
// the client knows them, or from the text in the top bar, which may lag behind while it counts up.
struct MissionJourney : LobbyJourney {
    static AccountManager& Account() { return AccountManager::Instance(); }
    static MissionManager& Missions() { return MissionManager::Instance(); }
    void OpenLobbyWith(const std::function<void(Practice::Account&)>& change) {
        PreparePlayer(change);
        OpenLobby();
    }
    void TakeChestRewards() {
        const Ref<PanelOpenChest> chestPanel = UntilShown<PanelOpenChest>();
        ASSERT_TRUE(chestPanel);
        SkipToRewards(*chestPanel);
        EXPECT_TRUE(touch.Tap(chestPanel->uiRewardPopupRewardTotal->BtnTotalCenterOK));
        Wait(0.5f);
    }
    // Looks the row up anew for each tap, because rows change when missions are paid or exchanged.
    // The result is null if no shown row has this ID, and the tests use it unchecked, so the
    // mission must be in the visible list.
    Ref<UIOutgameMissionListItem> RowOf(const Ref<PanelMissionPopup>& popup, int64_t id) {
        for (const auto& row : popup->list->Host()->AllBelow<UIOutgameMissionListItem>(ONLY_SHOWN))
            if (row->MissionID() == id) return row;
        return {};
    }
};

TEST_F(MissionJourney, MissionsAndChestsPayWhatTheyPromise) {
    OpenLobbyWith([](Practice::Account& account) {
        const auto completedMission = [](int64_t id, EMissionType type) {
            return CMissionInfo{.ID = id, .Type = type, .State = EMissionState::Completed};
        };
        account.gold = 500;
        // One mission pays gold, one brings a chest, and one is unfinished so that it can be
        // exchanged. The refresh time is an hour away, so no refresh falls due during the test.
        account.missions = {
            .NextRefreshTime = DateTime::SteadyNow() + TimeSpan::OfSeconds(3600),
            .Missions = {completedMission(11, EMissionType::TotalKillCount),
                         completedMission(62, EMissionType::PlayRoulette),
                         {.ID = 22, .Type = EMissionType::TotalPlayCount, .State = EMissionState::Progress}}};
        // Two chests are ready and the next one is an hour away, so the loop below can open
        // exactly two.
        account.freeChests = {2, DateTime::SteadyNow() + TimeSpan::OfSeconds(3600)};
    });
    EXPECT_TRUE(touch.Tap(home->BtnMissionList));
    const auto popup = UntilShown<PanelMissionPopup>();
    ASSERT_TRUE(popup);
    EXPECT_TRUE(touch.Tap(RowOf(popup, 11)->btnReward));
    EXPECT_TRUE(Until([] { return Missions().MissionList().size() == 2; }));
    // 500 gold at the start and 120 from the mission. The text is polled because the bar takes a
    // while to count up.
    EXPECT_TRUE(Until([&] { return Gold() == "620"; }));

    EXPECT_TRUE(touch.Tap(RowOf(popup, 62)->btnReward));
    TakeChestRewards();
    EXPECT_TRUE(Until([] { return Missions().MissionList().size() == 1; }));
    // Just a lower bound, because the test doesn't fix what the chest contains.
    EXPECT_GT(Account().Gold(), 620);

    // The other two missions are gone by now, so the exchanged one must be at the front of the
    // list, with another ID and no exchange left.
    EXPECT_TRUE(touch.Tap(RowOf(popup, 22)->btnRefresh));
    EXPECT_TRUE(Until([] { return Missions().RenewCount() == 0 && Missions().MissionList().front().ID != 22; }));

    // Runs with chestsLeft 1 and then 0, which is the number that must remain after the chest is
    // taken.
    for (int chestsLeft = 1; chestsLeft >= 0; --chestsLeft) {
        const int64_t oldGold = Account().Gold();
        EXPECT_TRUE(touch.Tap(popup->freeGift->btnReward));
        TakeChestRewards();
        EXPECT_EQ(Missions().HasCount(), chestsLeft);
        EXPECT_GT(Account().Gold(), oldGold);
    }
    EXPECT_FALSE(popup->freeGift->btnReward->IsActive());
    EXPECT_TRUE(touch.Tap(popup->btnClose));
    Wait(0.5f);
    // The tap succeeds if the closed popup no longer covers the home screen.
    EXPECT_TRUE(touch.Tap(home->BtnArrowRight));
}

TEST_F(MissionJourney, RewardOfAnExchangedMissionIsShownAtTheNextVisit) {
    OpenLobbyWith([](Practice::Account& account) {
        account.gold = 500;
        account.missions = {
            .NextRefreshTime = DateTime::SteadyNow() + TimeSpan::OfSeconds(3600),
            .Missions = {{.ID = 11, .Type = EMissionType::TotalKillCount, .State = EMissionState::Completed}}};
    });
    EXPECT_TRUE(touch.Tap(home->BtnMissionList));
    const auto popup = UntilShown<PanelMissionPopup>();
    ASSERT_TRUE(popup);
    // The mission is completed but not yet paid, so exchanging it must turn its reward into a gift
    // instead of losing it.
    EXPECT_TRUE(touch.Tap(RowOf(popup, 11)->btnRefresh));
    EXPECT_TRUE(Until([] { return Missions().MissionList().front().ID != 11; }));
    EXPECT_TRUE(Until([] { return GiftManager::Instance().GetCount() == 1; }));
    world.LoadScene("main");  // the player returns from a match
    ASSERT_TRUE(UntilShown<PanelCommonGiftPopup>());
    touch.PressKey(Key::Escape);
    // The reloaded scene has its own top bar; the one from OpenLobby belongs to the old scene.
    topBar = PrefabManager::Get<PanelOutgameTop>();
    // The gift holds the mission's 120 gold, added to the 500 from the start.
    EXPECT_TRUE(Until([&] { return Gold() == "620"; }, 5));
}

// The chest's gold arrives while the top bar still counts up the mission's gold.
TEST_F(MissionJourney, TopBarShowsTheBalanceAfterQuickTaps) {
    OpenLobbyWith([](Practice::Account& account) {
        account.missions = {
            .NextRefreshTime = DateTime::SteadyNow() + TimeSpan::OfSeconds(3600),
            .Missions = {{.ID = 11, .Type = EMissionType::TotalKillCount, .State = EMissionState::Completed}}};
        account.freeChests = {1, DateTime::SteadyNow() + TimeSpan::OfSeconds(3600)};
    });
    EXPECT_TRUE(touch.Tap(home->BtnMissionList));
    const auto popup = UntilShown<PanelMissionPopup>();
    ASSERT_TRUE(popup);
    EXPECT_TRUE(touch.Tap(RowOf(popup, 11)->btnReward));
    // The condition taps again at each poll until the chest opens, so the tap comes as early as
    // the game accepts it.
    EXPECT_TRUE(Until([&] {
        touch.Tap(popup->freeGift->btnReward);  // ignored until the mission's gold has arrived
        return bool(PrefabManager::Shown<PanelOpenChest>());
    }));
    TakeChestRewards();
    // Waits for a fixed time and then compares once, so that a value the bar merely passes while
    // counting cannot satisfy the test.
    Wait(1.5f);
    EXPECT_EQ(Gold(), Format("{0:n0}", Account().Gold()));
    EXPECT_EQ(Cash(), Format("{0:n0}", Account().Cash()));
}

TEST_F(MissionJourney, AllTrophyRoadRewardsCanBeTaken) {
    // Enough trophies to reach all steps of the road, since the loop takes them one after the
    // other.
    OpenLobbyWith([](Practice::Account& account) { account.Record(101).Trophy = 50000; });
    EXPECT_TRUE(touch.Tap(topBar->btnTrophy));
    const auto popup = UntilShown<PanelMissionTrophyPopup>();
    ASSERT_TRUE(popup);
    int64_t gold = Account().Gold(), cash = Account().Cash();
    for (const CRefTrophyCollect* step : DataManager::GetListTrophyCollect()) {
        // Adds the step's ID to the message of a failure inside the loop.
        SCOPED_TRACE(step->ID);
        EXPECT_TRUE(Until([&] { return !popup->IsPlaying() && !UIPopupPanelManager::IsActiveInputDefence(); }));
        // A shortcut is shown on one side when it is needed, and its tap starts a movement that
        // must end before the cell is searched. Without a shortcut, the search starts at once.
        if (popup->ShortcutLeft.BtnShortcutReward->IsActive()) {
            EXPECT_TRUE(touch.Tap(popup->ShortcutLeft.BtnShortcutReward));
        } else if (popup->ShortcutRight.BtnShortcutReward->IsActive()) {
            EXPECT_TRUE(touch.Tap(popup->ShortcutRight.BtnShortcutReward));
        }
        EXPECT_TRUE(Until([&] { return !popup->IsPlaying(); }));
        Wait(0.1f);
        // OrderID counts from 1 and Index from 0, so the step with OrderID 3 is in the cell with
        // Index 2. Hidden cells are skipped, because they cannot be tapped.
        Ref<UIMissionTrophyContents> cell;
        for (const auto& contents : popup->m_listMissionTrophyContents)
            if (contents->Host()->IsActive() && contents->Index() == step->OrderID - 1) cell = contents;
        ASSERT_TRUE(cell);
        EXPECT_TRUE(touch.Tap(cell->Box().objReward));
        // The tap alone proves little; the reward counts as taken when the step's ID is in the
        // account's list.
        ASSERT_TRUE(Until([&] {
            const auto& takenRewards = Account().ListTrophyRewardInfo();
            return std::ranges::find(takenRewards, step->ID) != takenRewards.end();
        }));
        // Chests and equipment open a panel of their own, which must be closed before the next
        // step can be tapped.
        const auto type = EItemType(step->Itemtype);
        if (type == EItemType::Chest) TakeChestRewards();
        if (type == EItemType::Equip) {
            const auto rewardPopup = UntilShown<PanelMissionTrophyRewardPopup>();
            ASSERT_TRUE(rewardPopup);
            EXPECT_TRUE(touch.Tap(rewardPopup->btnConfirm));
            Wait(0.3f);
        }
        // Comparing the sum covers both currencies: with 1000 gold, 50 cash and an Amount of 200,
        // it must be 1250.
        if (type == EItemType::Gold || type == EItemType::Cash) {
            EXPECT_EQ(Account().Gold() + Account().Cash(), gold + cash + step->Amount);
        }
        // Noted anew after each step, because a chest may also have changed the balance by an
        // amount unknown here.
        gold = Account().Gold();
        cash = Account().Cash();
    }
    EXPECT_TRUE(UntilTouchable());
    EXPECT_TRUE(touch.Tap(popup->BtnClose));
}

TEST_F(MissionJourney, FifthWatchedVideoBringsChest) {
    services->On("adverts.Show").delaySeconds = 0.2f;
    services->On("adverts.Show").next = {Outcome::Success, Outcome::Failed};
    OpenLobbyWith([](Practice::Account&) {});
    const int64_t gold = Account().Gold(), cash = Account().Cash();
    ASSERT_TRUE(Until([&] { return home->side.objSideRewardVideo->IsActive(); }));
    EXPECT_TRUE(touch.Tap(home->side.btnSidePopup));
    const auto popup = UntilShown<PanelVideoAdPopup>();
    ASSERT_TRUE(popup);
    // If the count starts at 0, the first video fails and videos 2 to 6 raise it to 5. The limit
    // allows seven attempts, so the loop ends even if videos stop counting.
    for (int videoNumber = 1; Account().VideoRewardCount < 5 && videoNumber < 8; ++videoNumber) {
        const int oldCount = Account().VideoRewardCount;
        EXPECT_TRUE(UntilTouchable());
        EXPECT_TRUE(touch.Tap(popup->btnVideo));
        if (videoNumber == 1) {  // this video fails
            EXPECT_TRUE(UntilShown<PanelCommonPopup>());
            touch.PressKey(Key::Escape);
            Wait(0.5f);
            // A failed video must not bring the chest closer.
            EXPECT_EQ(Account().VideoRewardCount, oldCount);
        } else {
            EXPECT_TRUE(Until([&] { return Account().VideoRewardCount == oldCount + 1; }));
        }
    }
    // The chest opens after the fifth counted video without another tap.
    TakeChestRewards();
    // Lower bounds again: the videos and the chest both add to the balance, and the chest's share
    // isn't fixed.
    EXPECT_GE(Account().Cash(), cash + 3);
    EXPECT_GT(Account().Gold(), gold + 60);
    EXPECT_TRUE(UntilTouchable());
    EXPECT_TRUE(touch.Tap(popup->btnOk));
}
