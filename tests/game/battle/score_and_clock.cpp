/*
 * These tests check the numbers that decide a match and the displays that show them. Kills go
 * straight into the game manager, while crowns arrive as server messages; totals, winner and
 * sudden death are then read back from the same manager, so within a test each step builds on the
 * earlier ones. The clock is set by an end time and counts down as the world runs. The remaining
 * tests use a full battle to check notices, the player's own crown counter and the crown
 * countdown.
 */
#include <algorithm>

#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/managers/network/quelto_network.h"
#include "tests/game/battle/arena_world.h"
#include "tests/game/battle/battle_world.h"
#include "tests/game/look.h"

namespace {

// Players 8 and 11 to 12 are added here; player 7 is the local user, and its kills and crowns
// count for the team of player 8. The reference battle is bound to a part of arena, so arena must
// be declared before it.
class ScoreAndClock : public testing::Test {
protected:
    ScoreAndClock() {
        arena.Add(8, Team::TEAM);
        arena.Add(11, Team::ENEMY);
        arena.Add(12, Team::ENEMY);
    }
    ArenaWorld arena;
    GameManager& battle = arena.battle;
};

TEST_F(ScoreAndClock, KillsCountForTheAttackersTeam) {
    // The arguments are the victim's team, the victim and the killer. The first two calls give
    // player 11 two deaths but the team one kill, because the unknown killer 99 belongs to no
    // side. The third gives the enemy its kill, which makes it 1 to 1.
    battle.SetKillDeathCount(Team::ENEMY, 11, 8);
    battle.SetKillDeathCount(Team::ENEMY, 11, 99);  // 99: an unknown killer
    battle.SetKillDeathCount(Team::TEAM, 8, 12);
    EXPECT_EQ(battle.EnemyKillDeathList[11].Death, 2);
    EXPECT_EQ(battle.TeamTotalKill(), 1);
    EXPECT_EQ(battle.EnemyTotalKill(), 1);
    EXPECT_EQ(battle.GetWinTeam(), QueltoNetwork::Instance().ENEMY_TEAM);  // a tie counts for the enemy
    // Player 7 now brings the team to 2 kills against 1, so the tie is broken.
    battle.SetKillDeathCount(Team::ENEMY, 12, 7);
    EXPECT_EQ(battle.GetWinTeam(), QueltoNetwork::Instance().TEAM);
}

TEST_F(ScoreAndClock, CrownsMoveToThePlayerWhoTakesThem) {
    // The count is what the receiver owns afterwards, and the giver drops to zero. After the first
    // two moves, players 7 and 8 have 2 + 1 = 3 crowns; when 12 takes them from 7, the team keeps
    // 1 and the enemy has 4.
    const auto moveCrowns = [&](int64_t from, int64_t to, int count) {
        arena.Deliver(CPData_NotifyMoveCrown{.FromPID = from, .ToPID = to, .ToCrownCnt = count});
    };
    moveCrowns(11, 7, 2);
    moveCrowns(12, 8, 1);
    EXPECT_EQ(battle.TeamTotalCrown(), 3);
    moveCrowns(7, 12, 4);
    EXPECT_EQ(battle.GetCrownCount(Team::USER, 7), 0);
    EXPECT_EQ(battle.GetCrownCount(Team::ENEMY, 12), 4);
    EXPECT_TRUE(battle.TeamTotalCrown() == 1 && battle.EnemyTotalCrown() == 4);

    EXPECT_FALSE(battle.IsSuddenDeath()) << "crowns must decide although kills are equal";
    // With this mode kills alone decide, and they are still 0 to 0, so the same crowns no longer
    // prevent sudden death. Crown messages are ignored as well: the enemy's total stays 4 after
    // the next move.
    AccountManager::Instance().MatchMode = EMatchMode::KillMode;
    EXPECT_TRUE(battle.IsSuddenDeath());
    moveCrowns(12, 8, 9);
    EXPECT_EQ(battle.EnemyTotalCrown(), 4);
}

TEST_F(ScoreAndClock, ClockFollowsTheServer) {
    arena.StartClock(50);
    arena.Run(10);
    // From 50 s, 10 have passed. The tolerance lets the displayed time lag by about one second.
    EXPECT_NEAR(battle.GameTime, 40, 1.1f);
    EXPECT_FALSE(battle.IsRemainTime30s());
    battle.SetEndTime(arena.now + TimeSpan::OfSeconds(20));  // earlier than before
    arena.Run(1);
    EXPECT_NEAR(battle.GameTime, 19, 1.1f);
    EXPECT_TRUE(battle.IsRemainTime30s());
    // About 19 s are left, so the clock runs past its end. It must stop near zero instead of
    // counting on to -6, and with equal scores the end of time means sudden death.
    arena.Run(25);
    EXPECT_TRUE(battle.IsTimeOut());
    EXPECT_GE(battle.GameTime, -1);
    EXPECT_TRUE(battle.IsSuddenDeath());
}

TEST(Notices, DoNotCoverEachOther) {
    BattleWorld battle;
    PanelIngameNotify& notices = PanelIngameNotify::Instance();
    PanelIngame& display = *battle.Battle().PanelIngameUI();
    notices.ThirtySec({});
    notices.EmergencyEscape();
    display.PlayKillMsg(CommonDefine::ePlayKillMsgType::Kill);
    battle.Run(0.5f);
    Look(*battle.world, "notices");
    std::vector<float> heights;
    const Ref<Object> achievement = display.banners.m_killMsgAnimation->Host();
    for (const Ref<Object>& object : {notices.objThirtySecNoti, notices.m_objEscape, achievement}) {
        EXPECT_TRUE(object->IsActive());
        // Dividing by the world scale turns the height into the panel's own units, so the limit of
        // 57 does not depend on the size of the window.
        heights.push_back(object->Position().y / notices.Host()->WorldScale().y);
    }
    // Once the heights are sorted, comparing neighbours is enough: if each gap is at least 57,
    // ribbons further apart cannot overlap either.
    std::ranges::sort(heights);
    for (size_t i = 1; i < heights.size(); ++i)
        EXPECT_GE(heights[i] - heights[i - 1], 57) << "a ribbon must not cover another one";
}

TEST(OwnCrowns, DisappearOnlyIfThereWereAny) {
    BattleWorld battle;
    const auto& counters = battle.Battle().PanelIngameUI()->counters;
    const auto moveCrowns = [&](int64_t from, int64_t to) {
        battle.Deliver(CPData_NotifyMoveCrown{.FromPID = from, .ToPID = to, .ToCrownCnt = 1});
    };
    moveCrowns(battle.me->ID, battle.enemy->ID);
    EXPECT_FALSE(counters.m_crownObject->IsActive()) << "a player without crowns has lost none";
    moveCrowns(battle.enemy->ID, battle.me->ID);
    EXPECT_EQ(counters.labelMyCrown->text, "1");
    moveCrowns(battle.me->ID, battle.enemy->ID);
    EXPECT_EQ(counters.labelMyCrown->text, "0");
}

TEST(CrownCountdown, IsHiddenIfTheMatchWouldEndFirst) {
    BattleWorld battle;
    // The end time must be set and synchronised before the message arrives, because the countdown
    // is compared with the time left: 10 s do not fit into a match of 8 s, but 5 s do. The calls
    // share one battle, so the call with 0 also tests that a countdown already shown is taken
    // away.
    const auto isCountdownShown = [&](float matchSeconds, int32_t crownSeconds) {
        battle.Battle().SetEndTime(battle.now + TimeSpan::OfSeconds(matchSeconds));
        battle.Battle().SyncGameTime();
        battle.Deliver(
            CPData_NotifyWinningCrown{.Team = QueltoNetwork::Instance().TEAM, .RemainTimeSec = crownSeconds});
        battle.Run(0.1f);
        const bool isCountShown = PanelIngameNotify::Instance().objCrownCount->IsActive();
        // The panel's own state and the visible counter must agree, or one of them would go on
        // after the other has ended.
        EXPECT_EQ(battle.Battle().PanelIngameUI()->IsPlayCrownCountDown(), isCountShown);
        return isCountShown;
    };
    EXPECT_TRUE(isCountdownShown(50, 10));
    EXPECT_FALSE(isCountdownShown(50, 0)) << "the countdown must end when an enemy takes the crown";
    EXPECT_FALSE(isCountdownShown(8, 10));
    EXPECT_TRUE(isCountdownShown(8, 5));
}

}  // namespace
