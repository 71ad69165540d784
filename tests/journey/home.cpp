// Tests the home screen against the practice server.
#include "game/net/engine/net_settings.h"
#include "game/refdata/data_manager.h"
#include "game/screens/panel_common_popup.h"
#include "tests/journey/lobby_journey.h"

TEST_F(LobbyJourney, TopBarShowsPlayersGold) {
    PreparePlayer([](Practice::Account& account) { account.gold = 500; });
    OpenLobby();
    EXPECT_EQ(Gold(), "500");
}

// The tables change during a match, so that the notice opens while the home screen still shows its greetings. The hint
// at the player's first chest must not cover it.
TEST_F(LobbyJourney, NoticeOfNewTablesCanBeConfirmedBeforeFirstChestIsOpened) {
    PreparePlayer([](Practice::Account& account) {
        account.winChests[0].ChestID = DataManager::GetRefCommonconfigValueToInt("TutorialChestRewardID");
    });
    ASSERT_TRUE(ConnectToLobby());
    RestartServerWithNewTables();
    ASSERT_TRUE(Until([] { return ClientVersion::mayTablesBeOld; }));
    world.LoadScene("main");
    ASSERT_TRUE(Until([] { return bool(PrefabManager::Shown<PanelCommonPopup>()); }));
    Wait(5);
    ASSERT_TRUE(touch.Tap(PrefabManager::Get<PanelCommonPopup>()->m_CenterOkBtn));
    EXPECT_TRUE(Until([this] { return world.SceneName() == "title"; }));
}

TEST_F(LobbyJourney, NewTablesAreNoticedLaterIfTheFirstCheckFails) {
    PreparePlayer([](Practice::Account&) {});
    ASSERT_TRUE(ConnectToLobby());
    RestartServerWithNewTables();
    ASSERT_TRUE(Until([] { return ClientVersion::mayTablesBeOld; }));
    CNetworkManager& manager = CNetworkManager::Instance();
    ASSERT_TRUE(manager.Initialize("http://127.0.0.1:1/", EStoreType::AOS));  // nobody answers there
    world.LoadScene("main");
    Wait(5);
    EXPECT_FALSE(PrefabManager::Shown<PanelCommonPopup>());
    ASSERT_TRUE(manager.Initialize(Settings::Get<NetSettings>("net").checkAddress, EStoreType::AOS));
    world.LoadScene("main");
    EXPECT_TRUE(Until([] { return bool(PrefabManager::Shown<PanelCommonPopup>()); }));
}
