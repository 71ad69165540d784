// Tests the rankings against the practice server. A season ends while the player looks at them.
#include "practice/lobby/rankings.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/chests/ui_reward_popup_reward_total.h"
#include "game/lobby/progression/rankings/panel_league_reward_popup.h"
#include "game/lobby/progression/rankings/panel_rank.h"
#include "game/lobby/progression/rankings/panel_result_week_division_popup.h"
#include "game/lobby/progression/rankings/panel_result_week_rank_popup.h"
#include "game/lobby/progression/rankings/ui_outgame_rank_global.h"
#include "game/lobby/progression/rankings/ui_outgame_rank_gold_rush.h"
#include "game/lobby/progression/rankings/ui_outgame_rank_league.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "tests/game/game_tables.h"
#include "tests/journey/lobby_journey.h"

// Two journeys through the ranking screen: a player without points is invited to join, and a
// player with points sees the league end while its ranking is open. The second test enters the
// account into the current seasons, opens the three rankings so that each has initialised, then
// shortens the league and follows the chain of popups into the new season. The season number is
// looked up at the steady clock's present time, and a type without a season there gives 0.
static int32_t CurrentSeasonNumber(ERankingType type) {
    for (const CRankingSeasonInfo& season : Practice::SeasonsAt(DateTime::SteadyNow()))
        if (season.RankingType == type) return season.SeasonNum;
    return 0;
}

// Makes leagues last a minute, which ends the current one.
static void ShortenLeagues() {
    // The rows are changed in place in the shared tables. Only league rows are touched, so the
    // gold rush keeps its length.
    for (const auto& group : CReferenceManager::Instance().GetRefRankingSeasons())
        for (const CRefRankingSeason& season : group.rows)
            if (season.SubType == int32_t(ERankingType::League))
                MutableRow(season).RepeatType = MutableRow(season).RepeatDuration = 1;
}

TEST_F(LobbyJourney, SeasonsInvitePlayersWithoutPoints) {
    // The callback changes nothing, so the player enters without any points being set.
    PreparePlayer([](Practice::Account&) {});
    OpenLobby();
    TapTab(Menu::Rank);
    const Ref<PanelRank> screen = UntilShown<PanelRank>();
    ASSERT_TRUE(screen);
    EXPECT_TRUE(Until([&] { return screen->NoneJoinObject->IsActive(); }));
    EXPECT_TRUE(screen->goldrush->objRankOff->IsActive());
    EXPECT_TRUE(touch.Tap(screen->btnLeague.ButtonObject));
    // The gold rush has already shown the same NoneJoinObject, so that object alone would end the
    // wait at once. The league's host must be active too.
    EXPECT_TRUE(Until([&] { return screen->league->Host()->IsActive() && screen->NoneJoinObject->IsActive(); }));
    EXPECT_FALSE(screen->league->rankObject->IsActive()) << "its rewards aren't paid without points";
}

TEST_F(LobbyJourney, LeagueThatEndsWhileShownPaysItsReward) {
    PreparePlayer([](Practice::Account& account) {
        account.division = 2;
        // The entries must carry the current season numbers to count for the seasons on screen. A
        // million points are meant to put the player first, which the label "1" confirms below.
        account.seasons = {{ERankingType::League, CurrentSeasonNumber(ERankingType::League), 1'000'000},
                           {ERankingType::GoldRush, CurrentSeasonNumber(ERankingType::GoldRush), 500}};
    });
    OpenLobby();
    TapTab(Menu::Rank);
    const Ref<PanelRank> screen = UntilShown<PanelRank>();
    ASSERT_TRUE(screen);
    EXPECT_TRUE(Until([&] { return screen->goldrush->IsInit; }));
    EXPECT_TRUE(touch.Tap(screen->btnGlobal.ButtonObject));
    EXPECT_TRUE(Until([&] { return screen->global->IsInit; }));
    EXPECT_TRUE(touch.Tap(screen->btnLeague.ButtonObject));
    EXPECT_TRUE(Until([&] { return screen->league->IsInit; }));

    // The season may end only now: all three rankings have initialised, so the change reaches a
    // screen that is in use.
    ShortenLeagues();
    // The popups come in a fixed order: rank, reward, chest, division. Each one is confirmed
    // before the next is awaited, and a missing one stops the test.
    const auto resultPopup = UntilShown<PanelResultWeekRankPopup>();
    ASSERT_TRUE(resultPopup);
    EXPECT_EQ(resultPopup->originaleMyItem->labelRank->text, "1");
    EXPECT_TRUE(touch.Tap(resultPopup->btnConfirm));
    const auto rewardPopup = UntilShown<PanelLeagueRewardPopup>();
    ASSERT_TRUE(rewardPopup);
    EXPECT_TRUE(touch.Tap(rewardPopup->btnOnlyCash));
    const auto chestPanel = UntilShown<PanelOpenChest>();
    ASSERT_TRUE(chestPanel);
    SkipToRewards(*chestPanel);
    EXPECT_TRUE(touch.Tap(chestPanel->uiRewardPopupRewardTotal->BtnTotalCenterOK));
    const auto divisionPopup = UntilShown<PanelResultWeekDivisionPopup>();
    ASSERT_TRUE(divisionPopup);
    EXPECT_EQ(Read(FindByField(divisionPopup, "labelTitle")), "Up you go!");
    EXPECT_TRUE(touch.Tap(divisionPopup->btnConfirm));
    Wait(0.5f);
    EXPECT_TRUE(UntilTouchable()) << "the new season's ranking must arrive";
    EXPECT_TRUE(screen->NoneJoinObject->IsActive()) << "the player has no points in the new season";
    EXPECT_EQ(Read(FindByField(screen->league, "labelDivision")), "Ring Road League") << "the player was promoted";
    EXPECT_TRUE(touch.Tap(screen->league->btnDivisionInfo));
    // The player began in division 2 and moved up. The profile must mark the third entry, index 2,
    // and none of the other four.
    for (size_t i = 0; i < 5; ++i)
        EXPECT_EQ(screen->league->divisionListInfo[i].Profile->Host()->IsActive(), i == 2) << i;
    TapTab(Menu::Battle);
    EXPECT_TRUE(UntilShown<PanelBattle>());
}
