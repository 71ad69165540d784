// Tests the home screen's won chests, and the money in the bar after opening one, against the practice server.
#include "game/lobby/economy/chests/panel_box_popup.h"
#include "game/lobby/economy/chests/ui_reward_popup_reward_total.h"
#include "game/lobby/economy/chests/ui_win_chest_box.h"
#include "game/managers/state/chest_manager.h"
#include "tests/journey/lobby_journey.h"

// Drives the real home screen by touch and checks it against the account data kept by the server.
// Both tests seed the account with PreparePlayer before OpenLobby. One follows a single chest from
// unlocking through a repeated roll to the accepted reward; the other edits the database while the
// server is down.
TEST_F(LobbyJourney, WonChestsRewardsCanBeRolledAgainAndAccepted) {
    PreparePlayer([](Practice::Account& account) {
        account.gold = 500;
        account.cash = 100;
        account.winChests = {{.Slot = 1, .ChestID = 1}, {.Slot = 2}, {.Slot = 3}, {.Slot = 4}};
    });
    OpenLobby();
    EXPECT_EQ(Gold(), "500");
    EXPECT_TRUE(touch.Tap(home->uiWinChestInfos[0]->BtnOpen));
    const Ref<PanelBoxPopup> boxPopup = UntilShown<PanelBoxPopup>();
    ASSERT_TRUE(boxPopup);
    EXPECT_TRUE(touch.Tap(boxPopup->BtnStartUnlock));
    // The popup has to be gone before the next tap on the chest, or UntilShown could be satisfied
    // by the one still open from unlocking.
    ASSERT_TRUE(Until([&] { return !boxPopup->IsActive(); }));

    const int64_t cashBefore = AccountManager::Instance().Cash();
    EXPECT_TRUE(touch.Tap(home->uiWinChestInfos[0]->BtnOpen));  // offers to open the chest for cash
    ASSERT_TRUE(UntilShown<PanelBoxPopup>());
    // Which of the two cash buttons is in use depends on the popup's state, so the active one is
    // tapped.
    EXPECT_TRUE(touch.Tap(boxPopup->BtnCash->IsActive() ? boxPopup->BtnCash : boxPopup->BtnOnlyCash));
    const Ref<PanelOpenChest> chestPanel = UntilShown<PanelOpenChest>();
    ASSERT_TRUE(chestPanel);
    SkipToRewards(*chestPanel);
    EXPECT_LT(AccountManager::Instance().Cash(), cashBefore);
    const Ref<UIRewardPopupRewardTotal> totals = chestPanel->uiRewardPopupRewardTotal;
    EXPECT_TRUE(touch.Tap(totals->BtnRetry));
    // The old totals must disappear first, or the second SkipToRewards could take them for the new
    // roll.
    ASSERT_TRUE(Until([&] { return !chestPanel->objRewardTotal->IsActive(); }));
    SkipToRewards(*chestPanel);
    EXPECT_TRUE(touch.Tap(totals->BtnTotalOK));
    // Gold was seeded with 500, so a higher amount proves that the accepted reward has arrived.
    ASSERT_TRUE(Until([&] { return !chestPanel->IsActive() && AccountManager::Instance().Gold() > 500; }));
    ASSERT_TRUE(UntilTouchable());
    Wait(1.5f);
    EXPECT_EQ(Gold(), Format("{0:n0}", AccountManager::Instance().Gold()));
    EXPECT_EQ(Cash(), Format("{0:n0}", AccountManager::Instance().Cash()));
    EXPECT_EQ(home->uiWinChestInfos[0]->GetBoxState(), CommonDefine::WinChestBoxState::EMPTY);
}

TEST_F(LobbyJourney, HomeShowsChestsThatChangedDuringAnOutage) {
    using State = CommonDefine::WinChestBoxState;
    PreparePlayer([](Practice::Account& account) {
        account.winChests = {{.Slot = 1, .ChestID = 1}, {.Slot = 2, .ChestID = 1}, {.Slot = 3}, {.Slot = 4}};
    });
    OpenLobby();
    const auto chestStates = [&] {
        return std::pair(home->uiWinChestInfos[0]->GetBoxState(), home->uiWinChestInfos[1]->GetBoxState());
    };
    EXPECT_EQ(chestStates(), std::pair(State::UNLOCK, State::UNLOCK));
    EXPECT_TRUE(touch.Tap(home->uiWinChestInfos[0]->BtnOpen));
    const Ref<PanelBoxPopup> boxPopup = UntilShown<PanelBoxPopup>();
    ASSERT_TRUE(boxPopup);
    // With the server down, the unlock request cannot succeed, so later chest states must come
    // from the database edit.
    server.reset();
    EXPECT_TRUE(touch.Tap(boxPopup->BtnStartUnlock));
    {
        // The block closes this second view of the database before StartServer opens it again.
        Practice::Accounts accounts(scratch.folder / "server/accounts.db");
        Practice::Account& account = *accounts.Find(AccountManager::Instance().PID());
        // An hour ahead keeps the chest in UNLOCKING for far longer than the test runs.
        account.winChests[0].OpenTime = DateTime::SteadyNow() + TimeSpan::OfSeconds(3600);
        account.winChests[1].ChestID = 0;
        accounts.MarkChanged(account);
    }
    StartServer();
    EXPECT_TRUE(Until([&] { return chestStates() == std::pair(State::UNLOCKING, State::EMPTY); }));
    EXPECT_FALSE(boxPopup->IsActive());
}
