// Replays recorded matches. At the end, health and score must be those of the server's last messages.
#include "core/log.h"
#include "game/battle/display/panel_ingame.h"
#include "game/managers/network/quelto_network.h"
#include "game/net/protocol/battle_messages.h"
#include "game/screens/prefab_manager.h"
#include "tests/game/battle/battle_world.h"

namespace {

// Feeds a recorded match into a battle and compares the outcome with the messages themselves.
// Handlers on the network keep the last state of each player and the last score while the replay
// runs, then the players and the displayed counters are checked against them. Each match is
// replayed twice in a new battle, and both ends must have the same description. Errors logged on
// the way are collected and fail the test.
class ReplayedMatches : public testing::TestWithParam<const char*> {
protected:
    ReplayedMatches() {
        OnLog.Add(nullptr, [this](const LogEntry& entry) {
            if (entry.kind == ELog::Error) errors += entry.text + "\n";
        });
    }
    // The handler refers to this object, so it must be gone before the object is.
    ~ReplayedMatches() override { OnLog.Clear(); }

    std::string ReplayAndDescribe() {
        BattleWorld battle(GetParam() + std::string(".txt"));
        std::map<int64_t, CBattlePlayerStateInfo> states;
        CPData_NotifyBattleFieldScoreInfo score;
        QueltoNetwork& network = QueltoNetwork::Instance();
        // Must be added before Replay, or the first messages would be missed. A newer state
        // replaces the older one of the same player.
        network.OnNotifyBattlePlayerStateInfo.Add(nullptr, [&](const CPData_NotifyBattlePlayerStateInfo& data) {
            states[data.BattlePlayerStateInfo.PlayerPID] = data.BattlePlayerStateInfo;
        });
        network.OnNotifyBattleFieldScoreInfo.Add(nullptr,
                                                 [&](const CPData_NotifyBattleFieldScoreInfo& data) { score = data; });
        battle.Replay();
        // Without this, a recording that sends no states would pass the loop below unchecked.
        EXPECT_GT(states.size(), 2u);
        for (const auto& [pid, state] : states) {
            const Ref<NetworkPlayer> player = battle.Battle().FindPlayer(pid);
            if (!player) ADD_FAILURE() << "player " << pid << " must exist";
            if (!player) continue;
            EXPECT_EQ(player->IsDeath, state.State == EBattlePlayerState::Dead) << pid;
            // For a dead player the client's own number is ignored and 0 is compared instead.
            EXPECT_EQ(player->IsDeath ? 0 : player->CharHP.HP, state.HP) << pid;
        }
        const Ref<PanelIngame> display = PrefabManager::Get<PanelIngame>();
        for (const auto& [team, label] :
             {std::pair(network.TEAM, "counters.m_teamKillCount"), {network.ENEMY_TEAM, "counters.m_enemyKilCount"}})
            EXPECT_EQ(Read(FindByField(display, label)), std::to_string(*score.DicTeamScore.Find(team))) << label;
        return battle.Describe();
    }
    std::string errors;
};

TEST_P(ReplayedMatches, EndWithTheHealthAndScoreSentByTheServer) {
    const std::string end = ReplayAndDescribe();
    EXPECT_EQ(ReplayAndDescribe(), end);
    EXPECT_EQ(errors, "");
}

INSTANTIATE_TEST_SUITE_P(All, ReplayedMatches, testing::Values("crown", "kill"),
                         [](const auto& one) { return one.param; });

}  // namespace
