// The way from the start button into a match, and back to the lobby if that fails.
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "game/net/protocol/lobby_messages.h"
#include "tests/game/lobby/home/home_world.h"

namespace {

// Brings the game to the point where a match has been assigned, then checks what it makes of the
// battle server's first messages. The constructor opens the lobby, starts the search and delivers
// an acknowledgement with a room and a battle server, so each test begins in the middle of
// joining. The tests then deliver a player list or a login answer and look at the server type,
// which is Battle while joining and Lobby after a failure.
class MatchEntry : public testing::Test {
protected:
    MatchEntry() {
        AccountManager::Instance().ResourceServerURI = "ws://127.0.0.1:2";
        home.Open();
        home.Run(1);
        MainManager::Instance().PlayMatchFinder();
        home.Run(3);
        home.Deliver(CPData_MatchAck{.RoomID = 5, .BattleServerUrl = "ws://127.0.0.1:3"});
    }
    EServerType Server() { return QueltoNetwork::Instance().ServerType(); }
    CJoinedBattlePlayerInfo Player(int64_t pid, ETeam team) { return {.PlayerPID = pid, .Team = team}; }
    HomeWorld home;
};

TEST_F(MatchEntry, PlayersTeamIsReadFromTheServersPlayerList) {
    EXPECT_EQ(Server(), EServerType::Battle);
    home.Deliver(CPData_NotifyJoinedBattlePlayerInfo{
        .JoinedBattlePlayerInfos = {Player(1, ETeam::A), Player(7, ETeam::B), Player(2, ETeam::B)}});
    QueltoNetwork& network = QueltoNetwork::Instance();
    EXPECT_EQ(network.PlayerList.size(), 3u);
    // PID 7 stands second in the list with team B, so the result can't come from simply reading
    // the first entry, which has team A.
    EXPECT_EQ(network.TEAM, ETeam::B);
    EXPECT_EQ(network.ENEMY_TEAM, ETeam::A);
}

// The list lacks PID 7, the local player.
TEST_F(MatchEntry, ReturnsToLobbyIfPlayerIsNotInTheMatch) {
    home.Deliver(CPData_NotifyJoinedBattlePlayerInfo{.JoinedBattlePlayerInfos = {Player(1, ETeam::A)}});
    EXPECT_EQ(Server(), EServerType::Lobby);
    EXPECT_TRUE(QueltoNetwork::Instance().PlayerList.empty());
    home.Run(3);
    EXPECT_TRUE(home.screen->IsActive());
}

TEST_F(MatchEntry, ReturnsToLobbyWhenLoginIsRefused) {
    home.Deliver(CPData_LoginAck4BS{.ErrorCode = EErrorCode::NOT_EXIST_PLAYER_INFO});
    EXPECT_EQ(Server(), EServerType::Lobby);
}

}  // namespace
