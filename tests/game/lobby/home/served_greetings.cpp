// Popups shown after the home screen opens, and the player's options, with the practice server's real messages.
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/offers/panel_buy_popup.h"
#include "game/lobby/economy/offers/panel_offer_special_popup.h"
#include "game/lobby/economy/offers/panel_offer_unlock_popup.h"
#include "game/lobby/match/panel_match_finder.h"
#include "game/lobby/progression/panel_rate_popup.h"
#include "game/lobby/progression/rankings/panel_result_week_rank_popup.h"
#include "game/lobby/progression/social/panel_common_gift_popup.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/gift_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/rules/common_define.h"
#include "game/screens/open_popup.h"
#include "io/preferences.h"
#include "practice/lobby/gifts.h"
#include "served_home.h"
#include "tests/game/products.h"

namespace {

// Checks what greets the player after login: gifts, counted battle rewards, offers, season results
// and the rating request, and also the push options. Tests prepare the practice server's account
// before `LogInToServer`, then open the lobby and wait for popups with a time limit.
// `ShopManager::PrevArenaID` decides about the arena's offer: the account's current arena marks it
// as shown, so that it doesn't get in the way, and 0 makes it appear. Several tests cut the
// connection in the middle of an exchange, and then compare the server's account with what the
// game shows.
TEST(GiftsFromServer, AreShownOneByOneAndAddedToTheBalance) {
    ServedHome home;
    home.Account().privacy = {};
    home.Account().gold = 100;
    Practice::AddGift(home.Account(), EGiftType::System, EItemType::Gold, 0, 500);
    Practice::AddGift(home.Account(), EGiftType::System, EItemType::Cash, 0, 50);
    Practice::AddGift(home.Account(), EGiftType::System, EItemType::Gold, 0, 7);
    ShopManager::PrevArenaID(101);  // marks this arena's offer as shown
    ASSERT_TRUE(home.LogInToServer());
    home.Open();
    const auto popup = [] { return PrefabManager::Shown<PanelCommonGiftPopup>(); };
    // Each popup must have finished its animation before Escape closes it. The server's gold ends
    // at 100 + 500 + 7 = 607, as the gift of 50 in between is cash.
    for (int gift = 0; gift < 3; ++gift) {
        ASSERT_TRUE(home.Until([&] { return popup() && popup()->IsStopAnimation(); }, 5)) << gift;
        home.touch.PressKey(Key::Escape);
        home.Run(0.5f);
    }
    home.Run(3);
    EXPECT_FALSE(GiftManager::Instance().IsPanelBattleRecvGiftProcessing);
    EXPECT_EQ(home.Account().gold, 607);
    EXPECT_EQ(Read(FindByField(home.top, "labelGameMoney")), "607");
}

// The server grants the gift, but its answer is lost.
TEST(GiftsFromServer, AreNotRequestedAgainAfterTheSessionWasLost) {
    ServedHome home;
    home.Account().privacy = {};
    home.Account().gold = 100;
    Practice::AddGift(home.Account(), EGiftType::System, EItemType::Gold, 0, 500);
    ShopManager::PrevArenaID(101);  // marks this arena's offer as shown
    ASSERT_TRUE(home.LogInToServer());
    int requestCount = 0;
    // Counts each gift request but cuts the connection only at the first, so a repeated request
    // would get through and raise the count to 2.
    home.connection->OnSent = [&](EProtocolID id) {
        if (id == CPData_RecvGiftReq::DeclaredID && ++requestCount == 1) home.connection->StartOutage();
    };
    home.Open();
    ASSERT_TRUE(home.Until([&] { return requestCount > 0; }, 5));
    home.connection->EndOutage(LocalConnection::SESSION_LOST);
    home.Run(3);
    // The server has granted the gift although its answer was lost: 100 + 500.
    EXPECT_EQ(home.Account().gold, 600);
    GiftManager::Instance().PlayGiftPopUp();  // as at the next visit to the lobby
    EXPECT_EQ(requestCount, 1);
}

TEST(BattleRewardsFromServer, AreCountedToTheEndIfTheSessionIsLostMeanwhile) {
    ServedHome home;
    home.Account().privacy = {};
    // The server's 42 trophies already include the 12 of the match result, so the count must end
    // at 42 and not at 54.
    home.Account().Record(101).Trophy = 42;
    ShopManager::PrevArenaID(101);  // marks this arena's offer as shown
    ASSERT_TRUE(home.LogInToServer());
    AccountManager::Instance().PlayerResultInfo = CBattlePlayerResultInfo{.RewardTrophy = 12};
    // `Enter` instead of `Open`, whose 3 seconds would pass before the first outage.
    home.Enter();
    for (const float secondsUntilOutage :
         {2.f, 1.f}) {  // first the top bar counts the trophies, then the arena's gauge
        // The outages come 2 and about 3.1 seconds after entering: 2, then 0.1 for the check, then
        // 1 more.
        home.Run(secondsUntilOutage);
        home.connection->StartOutage();
        home.connection->EndOutage(LocalConnection::SESSION_LOST);
        home.Run(0.1f);
        EXPECT_FALSE(home.touch.Tap(home.Tab(HomeWorld::Menu::Shop)))
            << "touches must wait until the rewards are shown";
    }
    home.Run(5);
    EXPECT_EQ(Read(FindByField(home.top, "labelTrophy")), "42");
}

// Players tap the start button again and again while the rewards are counted.
TEST(BattleRewardsFromServer, LetTheNextMatchStartAsSoonAsTheyAreShown) {
    ServedHome home;
    home.Account().privacy = {};
    home.Account().Record(101).Trophy = 42;
    // Puts the next free chest more than eleven days away, because a chest that waits to be opened
    // would keep the match from starting.
    home.Account().freeChests.nextCharge = home.now + TimeSpan::OfSeconds(1e6);
    ShopManager::PrevArenaID(101);  // marks this arena's offer as shown
    ASSERT_TRUE(home.LogInToServer());
    AccountManager::Instance().PlayerResultInfo = CBattlePlayerResultInfo{.RewardTrophy = 12};
    home.Enter();
    home.Run(1);
    const Ref<Object> start = home.screen->BtnStartKill;
    const auto isBlocked = [] { return UIPopupPanelManager::Instance().IsTouchDefence(); };
    // Touches the button's place whether or not touches are blocked. Each call takes 0.3 seconds
    // of game time, which lets the loop below reach the end of the block.
    const auto tap = [&] {
        home.touch.Touch(PixelOf(start));
        home.touch.Wait(0.1f);
        home.touch.Release();
        home.touch.Wait(0.2f);
    };
    // Without a block at the beginning, the loop would be skipped and the test would prove
    // nothing.
    ASSERT_TRUE(isBlocked());
    while (isBlocked()) tap();
    // The earlier taps fell into the block. This is the first tap that is certain to come after
    // it, and it must lead to the search within a second.
    tap();
    EXPECT_TRUE(home.Until([] { return bool(PrefabManager::Shown<PanelMatchFinder>()); }, 1));
}

// No match can start before the free chest is open.
TEST(FirstMatch, LeadsToTheFreeChestIfTheServerRefusesIt) {
    ServedHome home;
    home.Account().privacy = {};
    // No matches played makes this the player's first one, and the test taps no start button
    // before the chest.
    home.Account().Record(101).PlayCnt = 0;
    home.Account().freeChests.count = 1;
    home.servers.lobby.refusals[CPData_MatchReq::DeclaredID] = UNKNOWN_ERROR;
    ASSERT_TRUE(home.LogInToServer());
    home.Open();
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnFreeReward));
    EXPECT_TRUE(home.Until([] { return bool(PrefabManager::Shown<PanelOpenChest>()); }, 5));
}

// Returns as from a match: the home screen offers the package of the new arena.
static bool OpenWithArenaOffer(ServedHome& home) {
    home.services->On("store.Buy");
    home.Account().privacy = {};
    // 0 differs from the account's arena, so its offer counts as not yet shown.
    ShopManager::PrevArenaID(0);
    if (!home.LogInToServer()) return false;
    QueltoNetwork::Instance().NonPurchase();
    home.Open();
    return home.Until([] { return bool(PrefabManager::Shown<PanelOfferUnlockPopup>()); }, 5);
}

// The start button is visible between two popups, but a tap would start a match before the player sees the result.
TEST(OfferAfterMatch, SeasonResultFollowsThePurchase) {
    ServedHome home;
    home.Account().seasonResults = {{ERankingType::GoldRush, 1, 1, {{1, home.Account().PID, 900, "DE", "", "Player"}}}};
    ASSERT_TRUE(OpenWithArenaOffer(home));
    home.Run(1);
    EXPECT_TRUE(home.touch.Tap(PrefabManager::Shown<PanelOfferUnlockPopup>()->btnBuy));
    const auto result = [] { return PrefabManager::Shown<PanelResultWeekRankPopup>(); };
    // Presses Escape each time `Until` evaluates it, and is done once no main popup is left. This
    // closes however many popups the purchase brings.
    const auto closeItems = [&] {
        home.touch.PressKey(Key::Escape);
        return !UIPopupPanelManager::CurrentMainPopupPanel();
    };
    EXPECT_TRUE(home.Until(closeItems, 10));
    // The season result is still to come, so the start button must not react yet, even if it can
    // be seen.
    EXPECT_FALSE(home.touch.Tap(home.screen->BtnStartKill));
    EXPECT_TRUE(home.Until([&] { return bool(result()); }, 5));
    EXPECT_FALSE(PrefabManager::Shown<PanelMatchFinder>());
}

// The rankings show a result as soon as it arrives, the home screen at the next visit.
TEST(SeasonResult, IsShownOnceEvenIfTheGameRestarts) {
    const auto isShown = [] { return bool(PrefabManager::Shown<PanelResultWeekRankPopup>()); };
    for (const auto tab : {HomeWorld::Menu::Battle, HomeWorld::Menu::Rank}) {
        ServedHome home;
        home.Account().privacy = {};
        ShopManager::PrevArenaID(home.Account().offerArena);  // marks this arena's offer as shown
        ASSERT_TRUE(home.GoHome() && home.touch.Tap(home.Tab(tab)));
        home.Run(1);
        // The result is stored only after the lobby has opened, so it arrives while the player is
        // on the chosen tab.
        home.Account().seasonResults = {
            {ERankingType::GoldRush, 1, 1, {{1, home.Account().PID, 900, "DE", "", "Player"}}}};
        home.Run(1);
        // Counts showings over three runs of the game. On the rankings tab they should be 1, 0 and
        // 0, on the home screen 0, 1 and 0, so the sum is 1 either way.
        int count = isShown();
        for (int restarts = 0; restarts < 2; ++restarts) {
            home.RestartGame();
            ASSERT_TRUE(home.LogInToServer());
            home.Open();
            count += isShown();
        }
        EXPECT_EQ(count, 1) << "tab " << int(tab);
    }
}

// The store has been paid, and the server has given the goods.
TEST(OfferAfterMatch, ClosesAfterThePurchaseAlthoughTheAnswerWasLost) {
    ServedHome home;
    home.services->On("store.Buy");
    home.Account().privacy = {};
    ASSERT_TRUE(home.GoHome());
    OpenPopup<PanelOfferUnlockPopup>();
    home.Run(1);
    const Ref<PanelOfferUnlockPopup> offer = PrefabManager::Shown<PanelOfferUnlockPopup>();
    bool isRequested = false;
    home.connection->OnSent = [&](EProtocolID id) {
        // Other messages return before the exchange, so only the first purchase request sets the
        // flag and starts the outage.
        if (id != CPData_BuyProductReq::DeclaredID || std::exchange(isRequested, true)) return;
        home.connection->StartOutage();
    };
    EXPECT_TRUE(home.touch.Tap(offer->btnBuy));
    ASSERT_TRUE(home.Until([&] { return isRequested; }, 5));
    home.connection->EndOutage(LocalConnection::SESSION_LOST);
    home.Run(3);
    EXPECT_FALSE(offer->IsActive()) << "it must not offer again what can only be bought once";
    // A tap that works shows that no input block was left behind by the interrupted purchase.
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnMissionList));
}

// Only the title screen checks the offer that the server announces, but players also return from a match.
TEST(OfferAfterMatch, AppearsOnlyIfItCanBeBought) {
    enum class EOffer { Open, Ended, Bought };
    for (const EOffer offer : {EOffer::Open, EOffer::Ended, EOffer::Bought}) {
        SCOPED_TRACE(int(offer));
        ServedHome home;
        home.Account().privacy = {};
        if (offer == EOffer::Ended) home.Account().offerEnd = home.now;
        if (offer == EOffer::Bought) home.Account().bought = {{ARENA_PACKAGE, 1}};
        // Makes the offer due in all three cases, so that only its end or the earlier purchase can
        // hold it back.
        ShopManager::PrevArenaID(0);
        ASSERT_TRUE(home.LogInToServer());
        home.Open();
        home.Run(3);
        EXPECT_EQ(bool(PrefabManager::Shown<PanelOfferUnlockPopup>()), offer == EOffer::Open);
    }
}

TEST(OfferAfterMatch, CanStillBeBoughtWhenItsCountdownHasEnded) {
    ServedHome home;
    home.Account().offerEnd = home.now + TimeSpan::OfSeconds(8);
    ASSERT_TRUE(OpenWithArenaOffer(home));
    // `Open` alone takes 3 seconds, so with these 10 the countdown of 8 has surely ended while the
    // popup stays open.
    home.Run(10);
    const int64_t oldGold = home.Account().gold;
    EXPECT_TRUE(home.touch.Tap(PrefabManager::Shown<PanelOfferUnlockPopup>()->btnBuy));
    home.Run(3);
    EXPECT_GT(home.Account().gold, oldGold);
}

TEST(SideOffer, DisappearsOnceItIsBought) {
    ServedHome home;
    home.services->On("store.Buy");
    home.Account().privacy = {};
    ASSERT_TRUE(home.LogInToServer());
    QueltoNetwork::Instance().NonPurchase();
    home.Open();
    home.CloseGreetings();
    const auto shownOffer = [&] { return Read(FindByField(home.screen, "side.labelSideSpecialName")); };
    // The popup must be opened for this very kit, so the tap waits until the label names it.
    ASSERT_TRUE(home.Until([&] { return shownOffer() == "Barbecue Kit"; }, 20));
    EXPECT_TRUE(home.touch.Tap(home.screen->side.btnSidePopup));
    home.Run(1);
    const Ref<PanelOfferSpecialPopup> offer = PrefabManager::Shown<PanelOfferSpecialPopup>();
    ASSERT_TRUE(offer && home.touch.Tap(offer->btnBuy));
    const auto closeItems = [&] {
        // Escape is pressed only while the purchased items are shown. On the bare home screen it
        // would bring up the question about quitting.
        if (PrefabManager::Shown<PanelBuyPopup>()) home.touch.PressKey(Key::Escape);
        return !UIPopupPanelManager::CurrentMainPopupPanel();
    };
    EXPECT_TRUE(home.Until(closeItems, 10));
    home.Run(1);
    EXPECT_NE(shownOffer(), "Barbecue Kit");
}

TEST(RatingRequest, IsNotRepeatedOnTheSameDay) {
    for (const bool wasAskedToday : {true, false}) {
        ServedHome home;
        home.Account().privacy = {};
        ShopManager::PrevArenaID(home.Account().offerArena);
        AccountManager& account = AccountManager::Instance();
        account.PlayerResultInfo = CBattlePlayerResultInfo{.RewardTrophy = 12};
        account.GameConnectCount(3);
        account.ConnectWinCnt = 3;
        const int today = DateTime::LocalNow().Day();
        // Only the day of the month is stored. `today % 28 + 1` is a valid day that always differs
        // from today: 5 gives 6, 28 gives 1 and 31 gives 4.
        Preferences::Set(CommonDefine::playerprefs_popuprateday, wasAskedToday ? today : today % 28 + 1);
        ASSERT_TRUE(home.LogInToServer());
        home.Open();
        home.Run(5);
        EXPECT_EQ(bool(PrefabManager::Shown<PanelRatePopup>()), !wasAskedToday);
    }
}

TEST(Options, PushSettingsAreLoadedFromTheServer) {
    ServedHome home;
    // The two settings have opposite values, so mixing them up or ignoring the server's values
    // would be noticed.
    home.Account().config = {{EPlayerConfig::OnPush, false}, {EPlayerConfig::OnNightPush, true}};
    ASSERT_TRUE(home.GoHome());
    EXPECT_EQ(AccountManager::Instance().Config(EPlayerConfig::OnPush), false);
    EXPECT_EQ(AccountManager::Instance().Config(EPlayerConfig::OnNightPush), true);
}

}  // namespace
