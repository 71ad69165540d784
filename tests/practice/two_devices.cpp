// A player continues a battle on a second device while the first one is still connected.
#include "tests/game/items.h"
#include "tests/practice/direct_servers.h"

namespace {

// Puts two players into battle 1 and checks by the messages that reach the opponent which
// connection may act for the player. `login` belongs to the player with the two devices, and
// `otherPlayer` is the observing opponent.
class TwoDevices : public DirectServerTest {
protected:
    // Two players join the same battle.
    void StartBattle() {
        const auto otherLobbyClient = Enter();
        // This copy is needed because `login` stands for the second player after the next Enter.
        const CPData_LoginAck otherLogin = login;
        const auto lobbyClient = Enter();
        // Both ask for the same arena and mode, so that they are put into one match.
        for (DirectClient* client : {otherLobbyClient.get(), lobbyClient.get()})
            client->Send(CPData_MatchReq{.ArenaID = 101, .MatchMode = EMatchMode::KillMode});
        PassTime(20);
        for (const auto& fighter : servers->battles.Find(1)->fighters) fighter->patternID = 0;  // bots don't attack
        otherPlayer = EnterBattle(otherLogin);
    }
    // Opens a new connection to battle 1 and reports it as ready. The caller owns the connection:
    // destroying the client disconnects it, which the tests use to let a device leave. Calling
    // this twice with the same login makes the second device.
    std::unique_ptr<DirectClient> EnterBattle(const CPData_LoginAck& player) {
        auto client = std::make_unique<DirectClient>(servers->battles.peers);
        const auto answer = client->Ask<CPData_LoginAck4BS>(
            CPData_LoginReq4BS{.PID = player.PID, .AccessKey = player.AccessKey, .BattleFieldID = 1});
        EXPECT_EQ(answer.ErrorCode, EErrorCode::SUCCESS);
        client->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
        return client;
    }
    // Does everything that a player can do in a battle. Returns the actions that the other player is notified of.
    std::set<std::string> DoEverything(DirectClient& device) {
        Battle& battle = *servers->battles.Find(1);
        Fighter& me = *battle.Find(login.PID);
        const Fighter* victim = nullptr;
        for (const auto& fighter : battle.fighters)
            if (fighter->team != me.team && fighter->IsAlive()) victim = fighter.get();
        EXPECT_TRUE(victim);
        std::set<std::string> seenActions;
        // The opponent's handler is set only while the message is sent, so notifications caused by
        // passing time don't count. This relies on Send delivering everything before it returns.
        // An action counts once, even if it causes several messages.
        const auto act = [&](const char* name, const auto& message) {
            otherPlayer->OnMessage = [&] { seenActions.insert(name); };
            device.Send(message);
            otherPlayer->OnMessage = {};
        };
        act("move", CPData_NotifySyncPos{.Pos = {12, 0, -150}});
        act("dodge", CPData_NotifyUseDodge{.State = 1});
        act("aim", CPData_NotifyAimingInfo{.WeaponID = CROSSBOW, .Pos = {0, 0, 1}, .IsFirstAiming = true});
        act("fire", CPData_NotifyFireInfo{.WeaponID = CROSSBOW, .Pos = {0, 0, 1}});
        act("hit", CPData_NotifyHitInfo{
                       .WeaponID = CROSSBOW, .HitTarget = EHitTarget::Player, .VictimPID = victim->PID, .PartsID = 1});
        act("raise the shield", CPData_NotifyActivateShield{.IsActivate = true});
        act("lower the shield", CPData_NotifyActivateShield{.IsActivate = false});
        act("change the weapon", CPData_NotifyChangeWeaponInfo{.WeaponID = SHOTGUN});
        return seenActions;
    }
    std::unique_ptr<DirectClient> otherPlayer;
};

TEST_F(TwoDevices, OnlyTheLatestActsForThePlayer) {
    StartBattle();
    std::unique_ptr<DirectClient> firstDevice = EnterBattle(login);
    PassTime(6);
    const std::set<std::string> allActions = DoEverything(*firstDevice);
    // Without this check, the comparisons below could also succeed with actions that nobody ever
    // sees.
    EXPECT_EQ(allActions.size(), 8u) << testing::PrintToString(allActions);
    const std::unique_ptr<DirectClient> secondDevice = EnterBattle(login);
    PassTime(8);
    // The first device is still connected here, but its messages must no longer have any effect on
    // the opponent.
    EXPECT_EQ(DoEverything(*firstDevice), std::set<std::string>());
    EXPECT_EQ(DoEverything(*secondDevice), allActions);
    // Closing the replaced connection must not disconnect the player, who now belongs to the
    // second one.
    firstDevice = nullptr;
    PassTime(8);
    EXPECT_EQ(DoEverything(*secondDevice), allActions)
        << "the second device must work after the first one has disconnected";
    // The same must hold when the connection of somebody else closes.
    otherPlayer = nullptr;
    PassTime(1);
    EXPECT_TRUE(servers->battles.Find(1)->Find(login.PID)->IsConnected())
        << "the player must stay connected after the other one has left";
}

// The network may fail before the game is closed. Then the server doesn't notice yet that the player has left the
// match.
TEST_F(TwoDevices, OnlyTheOneInTheMatchLeadsBackToIt) {
    StartBattle();
    // Stays open during the whole test, so for the server the player is still in the match.
    const std::unique_ptr<DirectClient> lostConnection = EnterBattle(login);
    Account& account = *servers->accounts.Find(login.PID);
    account.Record(101).PlayCnt = 1;
    // Both keys belong to the same account, but only the second one was used to enter the battle.
    // A login with the new key must get no MatchAck, while the key of the match must lead back to
    // it.
    for (const std::string& key : {Accounts::AddKey(account), login.AccessKey}) {
        DirectClient client(servers->lobby.peers);
        client.Login(login.PID, key);
        client.Send(CPData_NotifyClientPosInfo4LS{.Pos = EClientPos::PanelBattle});
        EXPECT_EQ(client.Last<CPData_MatchAck>().has_value(), key == login.AccessKey);
    }
}

}  // namespace
