// Tests the home screen against the practice server.
#include "tests/journey/lobby_journey.h"

TEST_F(LobbyJourney, TopBarShowsPlayersGold) {
    PreparePlayer([](Practice::Account& account) { account.gold = 500; });
    OpenLobby();
    EXPECT_EQ(Gold(), "500");
}
