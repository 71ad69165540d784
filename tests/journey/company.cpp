// Three people who meet again and again, though the server starts anew between their matches and a line breaks.
#include "core/flag.h"
#include "game/lobby/home/panel_battle.h"
#include "game/net/protocol/battle_messages.h"
#include "tests/game/items.h"
#include "tests/journey/served_match.h"
#include "tests/practice/one_machine.h"
#include "ui/testing.h"

namespace {

class Friend {  // somebody else's game, which speaks to the same servers
public:
    void Search(Servers& servers) {
        end.reset();
        m_lobby = std::make_unique<DirectClient>(servers.lobby.peers);
        const auto login = m_lobby->Login(pid, m_key);
        if (pid == 0) m_key = login.AccessKey;
        pid = login.PID;
        m_lobby->Ask<CPData_MatchAck>(CPData_MatchReq{.ArenaID = 101, .MatchMode = EMatchMode::KillMode});
    }
    void Play(Servers& servers) {  // he hits the same one as often as his crossbow can
        if (!m_battle) {
            const auto match = m_lobby->Take<CPData_MatchAck>();
            if (!match || !match->RoomID) return;
            m_battle = std::make_unique<DirectClient>(servers.battles.peers);
            m_battle->Ask<CPData_LoginAck4BS>(
                CPData_LoginReq4BS{.PID = pid, .AccessKey = m_key, .BattleFieldID = match->RoomID});
            m_battle->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
        }
        if (!end) end = m_battle->Take<CPData_NotifyEndBattleFieldInfo>();
        const auto joined = m_battle->Take<CPData_NotifyJoinedBattlePlayerInfo>();
        if (end || !joined) return;
        const std::vector<CJoinedBattlePlayerInfo>& players = joined->JoinedBattlePlayerInfos;
        const ETeam own = std::ranges::find(players, pid, &CJoinedBattlePlayerInfo::PlayerPID)->Team;
        const auto enemy = std::ranges::find_if(players, [&](const auto& one) { return one.Team != own; });
        m_battle->Send(CPData_NotifyHitInfo{.WeaponID = CROSSBOW,
                                            .HitTarget = EHitTarget::Player,
                                            .VictimPID = enemy->PlayerPID,
                                            .HitPos = {0, 5, 0},
                                            .PartsID = 1});
    }
    void Leave() {
        m_battle.reset();
        m_lobby.reset();
    }
    int64_t pid = 0;
    std::optional<CPData_NotifyEndBattleFieldInfo> end;

private:
    std::string m_key = "0";
    std::unique_ptr<DirectClient> m_lobby, m_battle;
};

class Company : public ServedMatch {
protected:
    Company() { SkipLessons(); }
    bool UntilAll(const std::function<bool()>& done, float seconds) {
        return Until(
            [&] {
                for (Friend& one : friends) one.Play(home.servers);
                return done();
            },
            seconds);
    }
    using OnABadLine = Flag<struct OnABadLineTag>;
    static constexpr OnABadLine ON_A_BAD_LINE = true;
    void PlayTogether(OnABadLine isCut = false) {
        CloseGreetings();
        for (Friend& one : friends) one.Search(home.servers);
        ASSERT_TRUE(home.touch.Tap(PrefabManager::Get<PanelBattle>()->BtnStartKill));
        ASSERT_TRUE(UntilAll([] { return Phase() == CommonDefine::ePhase::GAME; }, 90));
        for (const Friend& one : friends) EXPECT_TRUE(GameManager::Instance().FindPlayer(one.pid));
        if (isCut) {
            home.served->Cut();
            UntilAll([] { return false; }, 6);
            home.served->Mend();
        }
        const Ref<PanelIngameResult> result = PrefabManager::Get<PanelIngameResult>();
        ASSERT_TRUE(UntilAll([&] { return result->IsActive() && friends[0].end && friends[1].end; }, 90));
        Run(5);
        const ETeam own = GameManager::Instance().Player->RealTeam;
        EXPECT_GT(friends[0].end->ResultInfo->KillCnt + friends[1].end->ResultInfo->KillCnt, 0);
        for (const Friend& one : friends) {
            EXPECT_EQ(Read(Named(result, "labelMyTeamCrownCount")), std::to_string(*one.end->DictTeamScore.Find(own)));
            EXPECT_EQ(AccountManager::Instance().IsWin, one.end->WinningTeam == own);
        }
        for (Friend& one : friends) one.Leave();
        LeaveResult();
        EXPECT_EQ(AccountManager::Instance().Gold(), home.Account().gold);
    }
    std::array<Friend, 2> friends;
};

TEST_F(Company, MeetsAgainWhateverHappensToServerAndLine) {
    OpenLobby();
    PlayTogether();
    ASSERT_FALSE(HasFatalFailure());
    home.RestartServers();
    ASSERT_TRUE(Until([] { return AccountManager::Instance().IsLoggedIn(); }, 30));
    PlayTogether(ON_A_BAD_LINE);
    ASSERT_FALSE(HasFatalFailure());
    for (const int64_t pid : {home.Account().PID, friends[0].pid, friends[1].pid}) {
        const Practice::Account& one = *home.servers.accounts.Find(pid);
        EXPECT_EQ(one.Totals().PlayCnt, pid == home.Account().PID ? 3 : 2);
        EXPECT_TRUE(one.stakes.empty());
    }
}

}  // namespace
