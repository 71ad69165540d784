// The home screen as a player uses it.
#include "game/lobby/economy/shop/panel_shop_coin_popup.h"
#include "game/lobby/match/panel_match_finder.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/mission_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/panel_common_popup.h"
#include "home_world.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"
#include "tests/game/look.h"
#include "tests/platform/until.h"
#include "ui/texts.h"

// Plays the home screen through taps, swipes, keys and delivered server messages, and checks its
// labels, its active buttons and the requests that go out. Each test builds its own HomeWorld and,
// where needed, puts trophies or unlocked arenas into the shared account singleton. `screen`,
// `top` and `menu` are empty until `Open` has run. `Open` logs in only if nobody is logged in, so
// tests that need account values at the opening call `LogIn` first and set them afterwards.
static AccountManager& Account() { return AccountManager::Instance(); }

TEST(Home, ShowsBalancesAndTrophies) {
    HomeWorld home;
    home.LogIn();
    // One arena's trophies and the total are separate numbers: 34 belongs to arena 101 and is
    // shown against 50, while 1084 belongs to the account and gets a thousands separator.
    Account().ArenaRecordInfos = {{.ArenaID = 101, .Trophy = 34}};
    Account().TotalTrophy = 1084;
    home.Open();
    EXPECT_EQ(Read(FindByField(home.top, "labelGameMoney")), "1,000");
    EXPECT_EQ(Read(FindByField(home.top, "labelCash")), "50");
    EXPECT_EQ(Read(FindByField(home.top, "labelTrophy")), "1,084");
    EXPECT_EQ(Read(FindByField(home.top, "labelUserName")), "7");
    EXPECT_EQ(Read(FindByField(home.screen, "labelArenaIDSelect")), "Arena 1");
    EXPECT_EQ(Read(FindByField(home.screen, "labelTrophySelect")), "34/50");
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 12450, .Cash = 7});
    EXPECT_EQ(Read(FindByField(home.top, "labelGameMoney")), "12,450");
}

TEST(Home, ArrowsAndSwipesChangeTheArena) {
    HomeWorld home;
    home.LogIn();
    Account().MaxUnlockArenaID = 104;
    home.Open();  // selects arena 104
    PanelBattle& screen = *home.screen;
    const auto arena = [] { return Account().SelectedArenaID; };
    EXPECT_EQ(arena(), 104);
    EXPECT_TRUE(screen.BtnArrowLeft->IsActive() && screen.BtnArrowRight->IsActive());

    EXPECT_TRUE(home.touch.Tap(screen.BtnArrowRight));
    // Arena 105 lies beyond the unlocked 104. It can still be viewed, but shows the lock and the
    // missing trophies instead of its normal contents.
    EXPECT_EQ(arena(), 105);
    EXPECT_FALSE(screen.BtnArrowRight->IsActive());
    EXPECT_TRUE(screen.objLock->IsActive());
    EXPECT_FALSE(screen.objArenaSelect->IsActive());
    EXPECT_EQ(Read(FindByField(home.screen, "labelLockTrophy")), "Trophies to go: 1,550");

    home.touch.Swipe({600, 420}, {750, 420}, 0.1f);  // back by a single page
    EXPECT_EQ(arena(), 104);
    home.Run(1);
    home.touch.Swipe({600, 420}, {600, 300}, 0.1f);
    EXPECT_EQ(arena(), 104);
    // Three swipes to the right lead from 104 over 103 and 102 to 101, where the left arrow has
    // nowhere to go. The pause lets each page settle.
    for (int i = 0; i < 3; ++i) {
        home.touch.Swipe({700, 420}, {800, 420}, 0.1f);
        home.Run(0.5f);
    }
    EXPECT_EQ(arena(), 101);
    EXPECT_FALSE(screen.BtnArrowLeft->IsActive());
    ASSERT_TRUE(Texts::SetLanguage("German"));  // keeps the selected arena
    EXPECT_EQ(arena(), 101);
    EXPECT_TRUE(Texts::SetLanguage("English"));
}

TEST(Home, ShowsTheLatestTrophiesAfterAVisitToTheInventory) {
    HomeWorld home;
    home.Open();
    EXPECT_TRUE(home.touch.Tap(home.Tab(HomeWorld::Menu::Equip)));
    home.Run(1);
    // The record changes while another tab is open. The home screen was set up with the old one,
    // so it must read the account again when the player returns.
    Account().ArenaRecordInfos = {{.ArenaID = 101, .Trophy = 34}};
    EXPECT_TRUE(home.touch.Tap(home.Tab(HomeWorld::Menu::Battle)));
    home.Run(1);
    EXPECT_EQ(Read(FindByField(home.screen, "labelTrophySelect")), "34/50");
}

TEST(Home, ShowsAUsedUpThrownWeaponAgainWhenAChestContainedSome) {
    HomeWorld home;
    home.LogIn();
    MutableRow(DataManager::GetRefWeapon(GRENADE)).Haveview = 1;  // only such weapons show that they are used up
    const auto deliverGrenades = [&](int64_t count) {
        home.Deliver(CPData_NotifyEquipInfo{
            .Equips = {{.ID = GRENADE, .Type = EEquipType::Weapon, .Slot = EEquipSlot::ThrowWeapon, .Count = count}}});
    };
    // A count of 0 before opening makes the screen start with the mark for an empty slot. The
    // later 5 reach the open screen, which must swap the mark for the weapon's picture.
    deliverGrenades(0);
    home.Open();
    EXPECT_TRUE(home.screen->objThrowingEmpty->IsActiveSelf());
    deliverGrenades(5);
    EXPECT_FALSE(home.screen->objThrowingEmpty->IsActiveSelf());
    EXPECT_TRUE(home.screen->textureThrowing->Host()->IsActiveSelf());
}

TEST(Home, ShowsTrophyPanelWhileItsButtonIsHeld) {
    // Base mode 2 uses the layout with the `Select` objects, base mode 0 the other one. The mode
    // must be configured before `Open`, so each gets its own world.
    for (const bool hasSelectLayout : {true, false}) {
        HomeWorld home;
        home.Configure("BaseMode", hasSelectLayout ? "2" : "0");
        home.Open();
        const PanelBattle& screen = *home.screen;
        const Ref<Object> panel = hasSelectLayout ? screen.objTrophyInfoSelect : screen.objTrophyInfo;
        // Being active isn't enough: a panel that has faded out to alpha 0 can still be active.
        const auto isPanelVisible = [&] { return panel->IsActive() && panel->Get<Widget>()->DrawnAlpha() > 0; };
        EXPECT_FALSE(isPanelVisible());
        ASSERT_TRUE(home.touch.Hold(hasSelectLayout ? screen.BtnTrophyInfoSelect : screen.BtnTrophyInfo));
        EXPECT_TRUE(isPanelVisible());
        Look(*home.world, "trophy-panel");
        EXPECT_EQ(Read(FindByField(home.screen, hasSelectLayout ? "labelWinPointSelect" : "labelWinPoint")), "10");
        home.touch.Release();
        home.Run(0.5f);
        EXPECT_FALSE(isPanelVisible());
    }
}

TEST(Home, LightOnTheTrophyGaugeGoesOnWhenTheArenaChanges) {
    HomeWorld home;
    home.LogIn();
    Account().MaxUnlockArenaID = 102;
    home.Open();
    PanelBattle& screen = *home.screen;
    const Ref<ClipState> light = screen.aniTrophyEffectGradientSelect->State("BattleStartGuageGradient");
    // The clip must be well past its start before the arena changes. If the change restarted it,
    // its time would be about 0.1 after the next `Run(0.1f)`, less than the 0.2 or more remembered
    // here.
    ASSERT_TRUE(Until(
        *home.world, [&] { return light->IsPlaying() && light->time > 0.2f; }, 5));
    const float time = light->time;
    screen.SetArena(0);
    home.Run(0.1f);
    EXPECT_GT(light->time, time);
}

TEST(Home, ShowsStartButtonsOfTheSelectedArena) {
    HomeWorld home;
    home.LogIn();
    Account().MaxUnlockArenaID = 102;
    home.Open();
    PanelBattle& screen = *home.screen;
    EXPECT_TRUE(screen.BtnStartSelectKill->IsActive() && screen.BtnStartSelectCrown->IsActive());
    screen.SetArena(0);
    EXPECT_TRUE(screen.BtnStartKill->IsActive());
    EXPECT_FALSE(screen.BtnStartSelectKill->IsActive() || screen.BtnStartCrown->IsActive());
}

TEST(Home, EachStartButtonRequestsItsOwnMatchMode) {
    struct Case {
        const char* baseMode;
        // A pointer to a member lets the table name a button before any screen exists.
        Ref<Object> PanelBattle::*button;
        EMatchMode matchMode;
    };
    // In base modes 0 and 1 the same button is tapped, and the configuration decides the match
    // mode. In base mode 2 the button itself decides.
    const Case cases[] = {{"0", &PanelBattle::BtnStart, EMatchMode::KillMode},
                          {"1", &PanelBattle::BtnStart, EMatchMode::CrownMode},
                          {"2", &PanelBattle::BtnStartSelectKill, EMatchMode::KillMode},
                          {"2", &PanelBattle::BtnStartSelectCrown, EMatchMode::CrownMode}};
    for (const Case& test : cases) {
        HomeWorld home;
        home.Configure("BaseMode", test.baseMode);
        home.LogIn();
        Account().MaxUnlockArenaID = 102;
        home.Open();
        EXPECT_TRUE(home.touch.Tap((*home.screen).*test.button)) << "base mode " << test.baseMode;
        home.Run(1);
        const auto requests = home.Take<CPData_MatchReq>();
        ASSERT_EQ(requests.size(), 1u);
        EXPECT_EQ(requests[0].MatchMode, test.matchMode);
    }
}

TEST(Home, SearchStartsOnceAndCanBeCancelled) {
    HomeWorld home;
    home.LogIn();
    Account().TotalPlayCount = 1;  // the search for a player's first match can't be cancelled
    home.Open();
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnStartKill));
    EXPECT_FALSE(home.touch.Tap(home.screen->BtnStartKill));  // the search is already starting
    home.Run(1);
    const auto requests = home.Take<CPData_MatchReq>();
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].ArenaID, 101);
    EXPECT_EQ(requests[0].MatchMode, EMatchMode::KillMode);
    EXPECT_LT(home.screen->BtnStartKill->Position().y, -1);  // moved off the screen

    const Ref<PanelMatchFinder> finder = PrefabManager::Shown<PanelMatchFinder>();
    ASSERT_TRUE(finder);
    EXPECT_TRUE(home.touch.Tap(finder->btnLeave));
    EXPECT_EQ(home.Take(C2LSProtocol::NotifyMatchCancel), 1);
    home.Deliver(CPData_MatchAck{.Result = EErrorCode::MATCH_CANCEL});
    home.Run(1);
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnStartKill));  // the button is back
}

TEST(Home, SearchEndsWhenTheSessionIsLost) {
    HomeWorld home;
    home.Open();
    // The second round proves that nothing is left over from the first search: the tap must work
    // again and send exactly one request.
    for (int attempt = 0; attempt < 2; ++attempt) {
        EXPECT_TRUE(home.touch.Tap(home.screen->BtnStartKill)) << attempt;
        home.Run(2);
        EXPECT_EQ(home.Take<CPData_MatchReq>().size(), 1u) << attempt;
        // The session ends during the search, so the input block must be lifted without an answer
        // to the request.
        home.line->OfflineServerHandler();
        home.Run(1);
        home.line->JoinServerHandler();  // begins a new session, in which the server doesn't know the search
        home.Run(3);
        EXPECT_FALSE(UIPopupPanelManager::IsActiveInputDefence());
    }
}

TEST(Home, ReportsAConnectionThatWasLostWhileLoading) {
    HomeWorld home;
    home.LogIn();
    // Both handlers run before the lobby is loaded, so the loss has to be remembered until `Open`
    // can show the notice.
    home.line->RejectServerHandler();
    home.line->LeaveServerHandler();
    home.Open();
    const Ref<PanelCommonPopup> notice = PrefabManager::Shown<PanelCommonPopup>();
    ASSERT_TRUE(notice);
    EXPECT_EQ(Read(FindByField(notice, "m_NoticeLabel")), Texts::Translate("CommonMsgLeaverServer"));
}

TEST(Home, OffersGoldWhenEntryFeeIsMissing) {
    HomeWorld home;
    home.Open();
    const Ref<PanelShopCoinPopup> shop = PrefabManager::Get<PanelShopCoinPopup>();
    const auto expectAndCloseShop = [&] {
        ASSERT_TRUE(shop->IsActive());
        EXPECT_TRUE(home.touch.Tap(shop->btnClose));
        home.Run(0.5f);
        EXPECT_FALSE(shop->IsActive());
    };
    home.screen->StartGame(EMatchMode::KillMode);
    home.Run(1);
    home.Deliver(CPData_MatchAck{.Result = EErrorCode::NOT_ENOUGH_GOLD});  // the gold was spent elsewhere
    home.Run(1);
    expectAndCloseShop();

    // Unlocks and selects the arena together, so that the missing gold is the only obstacle. The
    // shop must then open without any answer from the server.
    Account().SelectedArenaID = Account().MaxUnlockArenaID = 103;
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 149});  // the fee is 150
    home.screen->StartGame(EMatchMode::KillMode);
    home.Run(1);
    expectAndCloseShop();

    // The first arena costs 10, so the 149 gold suffice and only the server's answer can stop the
    // match.
    Account().SelectedArenaID = 101;
    home.screen->StartGame(EMatchMode::KillMode);
    home.Run(1);
    home.Deliver(CPData_MatchAck{.Result = EErrorCode::MATCH_NOT_EXIST_ARENA});
    home.Run(1);
    EXPECT_FALSE(shop->IsActive());  // another error, not about gold
}

TEST(Home, StartsNoMatchInALockedArenaOrWithoutTheFee) {
    struct Case {
        const char* name;
        std::function<void()> prepare;
    };
    const Case cases[] = {
        {"an arena that is locked", [] { Account().MaxUnlockArenaID = 0; }},
        {"a free chest to open first", [] { MissionManager::Instance().SettingFreeChest(1, {}); }},
        {"another tab",
         [] {
             PrefabManager::Get<PanelOutgameBottom>()->InitButton(int(CommonDefine::eOutgameMenu::Shop),
                                                                  PanelOutgameBottom::STAYS_CLOSED);
         }},
        {"no gold for the fee", [] { Account().SelectedArenaID = Account().MaxUnlockArenaID = 103; }},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        HomeWorld home;
        home.Open();
        home.Deliver(CPData_NotifyMoneyInfo{.Gold = 149});  // the third arena costs 150
        int startCount = 0;
        // Counts starts directly instead of looking for requests. The count is read without a
        // `Run` in between, so StartGame must decide before it returns.
        home.screen->OnGameStarted = {nullptr, [&] { ++startCount; }};
        // Each case first starts a match successfully and then sets up its obstacle. Otherwise it
        // could pass because StartGame didn't work at all.
        home.screen->StartGame(EMatchMode::KillMode);
        EXPECT_EQ(startCount, 1);
        test.prepare();
        home.screen->StartGame(EMatchMode::KillMode);
        EXPECT_EQ(startCount, 1);
    }
}

TEST(Home, BackKeyAsksBeforeQuitting) {
    HomeWorld home;
    home.Open();
    home.touch.PressKey(Key::Escape);
    const Ref<PanelCommonPopup> notice = PrefabManager::Get<PanelCommonPopup>();
    ASSERT_TRUE(notice->IsActive());
    EXPECT_TRUE(home.touch.Tap(notice->m_LeftCancel));
    EXPECT_EQ(home.world->SceneName(), "main");
    // Asks again after the cancellation, which must leave the popup usable: `notice` still refers
    // to it.
    home.touch.PressKey(Key::Escape);
    EXPECT_TRUE(home.touch.Tap(notice->m_RightOkBtn));
    home.Step();
    EXPECT_EQ(home.world->SceneName(), "quit");
}
