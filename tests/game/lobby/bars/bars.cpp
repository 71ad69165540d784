// The lobby's top bar and its menu.
#include "game/lobby/bars/tutorial_trophy_click.h"
#include "game/lobby/economy/shop/panel_shop.h"
#include "game/lobby/equipment/panel_equip.h"
#include "game/lobby/progression/rankings/panel_rank.h"
#include "game/lobby/progression/social/panel_giftbox.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/look.h"

static AccountManager& Account() { return AccountManager::Instance(); }

TEST(TopBar, CountsUpBattleRewards) {
    HomeWorld home;
    home.LogIn();
    // The account already includes the battle's rewards, so the bar must first show the amounts
    // before them: 120 - 20 = 100 trophies and 1,000 - 300 = 700 gold.
    Account().TotalTrophy = 120;
    Account().PlayerResultInfo = CBattlePlayerResultInfo{.RewardGold = 300, .RewardTrophy = 20};
    // The scene is loaded after the result is set, so the bar finds it when it opens. Because
    // home.Open is not used here, home.top is filled in by hand.
    home.world->LoadScene("main");
    home.Step();
    home.top = PrefabManager::Get<PanelOutgameTop>();
    const auto goldText = [&] { return Read(FindByField(home.top, "labelGameMoney")); };
    EXPECT_EQ(goldText(), "700");
    EXPECT_EQ(Read(FindByField(home.top, "labelTrophy")), "100");

    // Given only the start, the count runs to the account's current gold, 1,000.
    home.top->PlayGoldEffect(700);
    home.Run(0.5f);
    // Halfway from 700 to 1,000 is about 850. Three characters are enough for that; "1,000" would
    // be cut to "1,0", which is no number, and so fail.
    const auto shownGold = Parse<int>(goldText().substr(0, 3));
    EXPECT_TRUE(shownGold && *shownGold > 750 && *shownGold < 950) << goldText();
    home.Run(0.6f);
    EXPECT_EQ(goldText(), "1,000");
}

// After a purchase in the shop, its section starts to count first, and ShopManager 0.5 s later.
TEST(TopBar, LaterCountOfTheSameMoneyBeginsAgain) {
    HomeWorld home;
    home.LogIn();
    home.Open();
    home.top->PlayGoldEffect(0, 900);
    home.Run(0.5f);
    home.top->PlayGoldEffect(0, 900);
    home.Run(0.6f);
    // At 1.1 s the first count would have reached 900, but the second is only 0.6 s old and shows
    // about 540. Unreadable text counts as 900 and fails.
    EXPECT_LT(Parse<int>(Read(FindByField(home.top, "labelGameMoney"))).value_or(900), 800);
    // The second count ends 1 s after its own start, 1.5 s after the first began.
    home.Run(0.5f);
    EXPECT_EQ(Read(FindByField(home.top, "labelGameMoney")), "900");
}

TEST(TopBar, TrophyGaugeShowsProgressToTheNextReward) {
    HomeWorld home;
    home.LogIn();
    home.Open();
    const auto road = DataManager::GetListTrophyCollect();
    // Sets the claimed rewards and then the trophies, refreshes the bar and returns the gauge's
    // value, so each call describes one complete state.
    const auto gauge = [&](int32_t trophies, std::vector<int32_t> claimedIDs) {
        Account().OnNotifyTrophyCollectRewardEvent(claimedIDs);
        Account().OnNotifyTrophyCollectEvent(trophies);
        home.top->TrophyCollectRefresh();
        return home.top->trophyCollectGauge->value;
    };
    // The expected value uses the same whole-number half, so an odd step also fits: 25 trophies
    // would give 12 / 25.
    EXPECT_FLOAT_EQ(gauge(road[0]->Trophycount / 2, {}), float(road[0]->Trophycount / 2) / float(road[0]->Trophycount));
    // A reward that is reached but not yet claimed keeps the gauge full and starts the animation.
    EXPECT_FLOAT_EQ(gauge(road[0]->Trophycount, {}), 1);
    EXPECT_TRUE(home.top->aniTrophy->IsPlaying("OutgameTopTrophyReward"));
    home.Run(1);
    EXPECT_FALSE(home.top->aniTrophy->IsPlaying()) << "the reward's picture moves only once";
    const Ref<Object> mark = FindByField(home.top, "btnTrophy")->Find("ready");
    EXPECT_EQ(mark->LocalScale().x, 1) << "the mark must stay while a reward waits";
    // Once claimed, the same number of trophies is the starting point of the next step, so the
    // gauge is empty.
    EXPECT_FLOAT_EQ(gauge(road[0]->Trophycount, {road[0]->ID}), 0);
    // Gives the mark time to shrink; it is hidden by its scale and not by being deactivated.
    home.Run(0.5f);
    EXPECT_EQ(mark->LocalScale().x, 0) << "the mark must disappear with the reward";
    std::vector<int32_t> allIDs;
    for (const auto* step : road) allIDs.push_back(step->ID);
    // After the last step there is no next reward, so the gauge stays empty and its text too,
    // however many trophies there are.
    EXPECT_FLOAT_EQ(gauge(100000, allIDs), 0);
    EXPECT_EQ(Read(FindByField(home.top, "IconTrophyCollect")), "");
}

TEST(TrophyHint, AppearsWithTheFirstRewardUntilItIsTapped) {
    HomeWorld home;
    home.LogIn();
    home.Open();
    // A new player has not reached the first reward yet, so there is no hand.
    EXPECT_FALSE(home.top->objTutorialTrophy->Find("TutorialFingerTrophy"));
    const int32_t neededTrophies = DataManager::GetListTrophyCollect().front()->Trophycount;
    // Exactly the first step's amount is enough to make the hint appear.
    home.Deliver(CPData_NotifyTrophyCollectInfo{.TrohpyCollectCount = neededTrophies});
    home.top->SetTutorialTrophy();
    const Ref<Object> hand = home.top->objTutorialTrophy->Find("TutorialFingerTrophy");
    // Without the hand, the check that it disappears would pass for nothing.
    ASSERT_TRUE(hand);
    Look(*home.world, "hint-trophy");
    EXPECT_TRUE(home.touch.Tap(home.top->btnTrophy));
    // The tap destroys the hand, which empties this reference, and also records the hint as done.
    EXPECT_FALSE(hand);
    EXPECT_TRUE(TutorialTrophyClick::IsCompleteTutorial());
}

// Each case lists the x positions of the tabs and of the dividing lines, and the indexes of the hidden lines.
TEST(Menu, MakesRoomForTheSelectedTab) {
    HomeWorld home;
    home.Open();
    struct Case {
        std::vector<int> tabXs, lineXs, hiddenLineIndexes;
    };
    const Case cases[] = {{{-220, -85, 25, 135, 245}, {-140, -30, 80, 190, 300}, {0}},
                          {{-245, -110, 25, 135, 245}, {-190, -30, 80, 190, 300}, {0, 1}},
                          {{-245, -135, 0, 135, 245}, {-190, -80, 80, 190, 300}, {1, 2}},
                          {{-245, -135, -25, 110, 245}, {-190, -80, 30, 190, 300}, {2, 3}},
                          {{-245, -135, -25, 85, 220}, {-190, -80, 30, 140, 300}, {3}}};
    PanelOutgameBottom& menu = *home.menu;
    for (int selectedTab = 0; selectedTab < 5; ++selectedTab) {
        menu.InitButton(selectedTab, PanelOutgameBottom::STAYS_CLOSED);
        // The tabs slide to their places, so the positions are read only after they have arrived.
        home.Run(0.5f);
        std::vector<int> tabXs, lineXs, hiddenLineIndexes;
        for (size_t i = 0; i < 5; ++i) {
            // int() drops the fraction, so a tab that has not quite arrived can fail the
            // comparison.
            tabXs.push_back(int(menu.m_buttons[i].Trans->LocalPosition().x));
            lineXs.push_back(int(menu.sprLine[i]->Host()->LocalPosition().x));
            // Hidden lines are transparent but keep their place, which is why their positions are
            // compared as well.
            if (menu.sprLine[i]->tint.a == 0) hiddenLineIndexes.push_back(int(i));
        }
        EXPECT_EQ(tabXs, cases[selectedTab].tabXs);
        EXPECT_EQ(lineXs, cases[selectedTab].lineXs);
        EXPECT_EQ(hiddenLineIndexes, cases[selectedTab].hiddenLineIndexes);
        EXPECT_EQ(int(menu.CurrentMenu()), selectedTab);
    }
}

// Exactly one screen is open after each tap.
TEST(Menu, AlwaysKeepsOneScreenOpen) {
    HomeWorld home;
    home.Open();
    // Looked up again for each check, because a screen may not exist before its tab is opened.
    const auto screenOf = [&](int tab) -> Ref<UIPopupPanel> {
        switch (tab) {
            case 0: return PrefabManager::Get<PanelShop>();
            case 1: return PrefabManager::Get<PanelEquip>();
            case 2: return home.screen;
            case 3: return PrefabManager::Get<PanelRank>();
            default: return PrefabManager::Get<PanelGiftbox>();
        }
    };
    home.Deliver(CPData_DailyOfferAck{.RemainTimeInMs = 1000000});  // otherwise the shop would wait for this message
    // Tab 2 comes last, so the round ends on the home screen and its start button can be tried.
    for (const int tappedTab : {0, 1, 3, 4, 2}) {
        EXPECT_TRUE(home.touch.Tap(home.menu->m_buttons[size_t(tappedTab)].Trans));
        // Sent after each tap, although only tab 3 needs it, so that the next tap gets through.
        home.Deliver(CPData_SearchRankingRecordAck{});  // the rankings block touches until their list arrives
        home.Run(0.5f);
        const int currentTab = int(home.menu->CurrentMenu());
        EXPECT_TRUE(home.menu->m_buttons[size_t(currentTab)].IsClicked);
        for (int tab = 0; tab < 5; ++tab) {
            const Ref<UIPopupPanel> screen = screenOf(tab);
            // A screen that does not exist counts as closed. The message names the tapped tab and
            // then the tab whose screen is wrong.
            EXPECT_EQ(screen && screen->IsActive(), tab == currentTab) << tappedTab << ": " << tab;
        }
    }
    EXPECT_TRUE(home.screen->IsActive());
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnStartKill));
}

TEST(Menu, CountsGiftsToOpenAndToSend) {
    HomeWorld home;
    // Prepares the login service before the home screen opens, since the login further down needs
    // it.
    home.services->On("social.Login");
    home.Open();
    FacebookManager::Instance().Login();  // guests can neither open nor send gifts
    home.Run(1);
    const PanelOutgameBottom::BadgeSocial& badge = home.menu->SocialBadge;
    // With neither friends nor gifts there is nothing to count, so the badge is hidden.
    EXPECT_FALSE(badge.objBadge->IsActive());
    // Friends 1 and 2 can receive a gift now. Friend 3 got one recently and has to wait another 60
    // s, so that one does not count.
    home.Deliver(CPData_NotifySocialFriendInfo{
        .SocialFriendInfos = {
            {.PID = 1}, {.PID = 2}, {.PID = 3, .ExpireSendGiftCoolTime = home.now + TimeSpan::OfSeconds(60)}}});
    home.Deliver(CPData_NotifySocialGiftInfo{.SocialGiftInfos = {{.FriendPID = 1, .GiftGold = 10}}});
    EXPECT_TRUE(badge.objBadge->IsActive());
    // Two gifts to send and one to open make 3. Counting the waiting friend would give 4.
    EXPECT_EQ(badge.labelBadge->text, "3");
}
