// The weekly league and the gold rush.
#include "core/text.h"
#include "game/managers/state/gift_manager.h"
#include "game/managers/state/rank_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "game/net/protocol/lobby_messages.h"
#include "tests/game/lobby_world.h"

using State = RankManager::RankStateType;
static RankManager& Ranks() { return RankManager::Instance(); }

// Row 2 is the player's own: the tests log in with 7, the PID of that row. Row 1 belongs to
// somebody else, so a test fails if the code takes the first row instead of searching for the
// player's PID.
static CSearchRankingRecordInfo League(int32_t division, int32_t rank, int64_t score) {
    return {ERankingType::League, division, 1, {{.Rank = 1, .PID = 1}, {.Rank = rank, .PID = 7, .Score = score}}};
}

TEST(Rankings, ShowPromotionAndDemotion) {
    struct Case {
        int32_t division, rank;
        int64_t score;
        State state;
    };
    LobbyWorld world;
    world.DeliverLogin(7);
    // The ranks lie on both sides of each limit. In division 3, rank 6 is still promoted and 7
    // remains, while 18 remains and 19 is demoted. Rank 1 in division 5 can't rise further, and
    // rank 99 in division 1 can't fall. In division 2, a score of 0 means demotion even at rank 1.
    for (const Case& test :
         {Case{3, 2, 10, State::PROMOTION}, Case{3, 6, 10, State::PROMOTION}, Case{3, 7, 10, State::REMAIN},
          Case{3, 18, 10, State::REMAIN}, Case{3, 19, 10, State::DEMOTION}, Case{5, 1, 10, State::REMAIN},
          Case{5, 26, 10, State::DEMOTION}, Case{1, 99, 0, State::REMAIN}, Case{2, 1, 0, State::DEMOTION}}) {
        SCOPED_TRACE(Format("division {0}, rank {1}, score {2}", test.division, test.rank, test.score));
        world.Deliver(
            CPData_SearchRankingRecordAck{.SearchRankingRecordInfo = League(test.division, test.rank, test.score)});
        EXPECT_EQ(Ranks().State(), test.state);
        EXPECT_EQ(Ranks().DivisionID, test.division);
        EXPECT_EQ(Ranks().MyRankingInfo()->Rank, test.rank);
    }
    // The last case of the loop left DEMOTION behind, and the check below relies on it. If the
    // cases are reordered, the expected state must follow the new last case.
    world.Deliver(CPData_SearchRankingRecordAck{.SearchRankingRecordInfo = League(77, 1, 10)});
    EXPECT_EQ(Ranks().State(), State::DEMOTION);  // unchanged for an unknown division
}

TEST(Rankings, CountAsLoadedEvenIfTheServerRefusesThem) {
    LobbyWorld world;
    // The reply holds an error and no usable record. It still has to set the flag, as a refusal is
    // an answer too.
    world.Deliver(CPData_SearchRankingRecordAck{.ErrorCode = EErrorCode::NOT_ENOUGH_GOLD});
    EXPECT_TRUE(Ranks().IsOnNotifyLeague());
}

TEST(Rankings, ForgetTheOldGoldRushRankInANewSeason) {
    LobbyWorld world;
    world.DeliverLogin(7);
    world.Deliver(CPData_SearchRankingRecordAck{
        .SearchRankingRecordInfo = CSearchRankingRecordInfo{ERankingType::GoldRush, 0, 0, {{.Rank = 4, .PID = 7}}}});
    // The end time is relative to the world's clock, which isn't stepped here, so exactly 60
    // seconds remain. NewSeason alone must drop the rank: the record itself isn't delivered again.
    const auto deliverSeason = [&](ERankingSeasonState state) {
        world.Deliver(
            CPData_NotifyRankingSeasonInfo4C{.RankingSeasonInfos = {{.RankingType = ERankingType::GoldRush,
                                                                     .EndTime = world.now + TimeSpan::OfSeconds(60),
                                                                     .State = state}}});
    };
    deliverSeason(ERankingSeasonState::Running);
    EXPECT_TRUE(Ranks().MyGoldRushRankingInfo());
    EXPECT_EQ(Ranks().GoldRushRankEndTime().TotalSeconds(), 60);
    deliverSeason(ERankingSeasonState::NewSeason);
    EXPECT_FALSE(Ranks().MyGoldRushRankingInfo());
    // Gold rush seasons are the only ones delivered here, and the league's remaining time is
    // negative.
    EXPECT_LT(Ranks().RankEndTime(), TimeSpan{});
}

TEST(Rankings, ForgetAPromotionInANewLeagueSeason) {
    LobbyWorld world;
    world.DeliverLogin(7);
    // The state is Running in each call, so only the start time can tell a new league season from
    // a repeated notice about the current one.
    const auto deliverSeason = [&](int start) {
        world.Deliver(CPData_NotifyRankingSeasonInfo4C{
            .RankingSeasonInfos = {{.RankingType = ERankingType::League,
                                    .StartTime = world.now + TimeSpan::OfSeconds(start),
                                    .State = ERankingSeasonState::Running}}});
    };
    deliverSeason(0);
    world.Deliver(CPData_SearchRankingRecordAck{.SearchRankingRecordInfo = League(3, 2, 10)});
    // The start time is the same as before, so this is no new season and the promotion has to
    // survive. The call with 60 below moves the start and resets the state to NONE.
    deliverSeason(0);
    EXPECT_EQ(Ranks().State(), State::PROMOTION);
    deliverSeason(60);
    EXPECT_EQ(Ranks().State(), State::NONE);
}

TEST(Rankings, KeepASeasonsResultUntilItIsCleared) {
    LobbyWorld world;
    // The rows arrive with rank 2 before rank 1, to show that PrevRanking() is ordered by rank.
    // PrevDivisionID is left out at first, which marks a player without a result.
    CPData_NotifyPrevRankingSeasonResultInfo result{
        .RankingType = ERankingType::League, .CurDivisionID = 2, .PrevRankingRecordInfos = {{.Rank = 2}, {.Rank = 1}}};
    world.Deliver(result);
    EXPECT_FALSE(Ranks().IsLeagueFinish());  // the player took no part
    result.PrevDivisionID = 1;
    world.Deliver(result);
    EXPECT_TRUE(Ranks().IsLeagueFinish());
    EXPECT_EQ(Ranks().PrevRanking()[0].Rank, 1);
    EXPECT_EQ(Ranks().PrevStartDivisionID, 1);
    // Each flag clears its own part. These three leave the league's result alone, so only the next
    // call, with leagueResult, ends IsLeagueFinish().
    Ranks().PrevClear({.goldRushResult = true, .leagueGift = true, .goldRushGift = true});
    EXPECT_TRUE(Ranks().IsLeagueFinish());
    Ranks().PrevClear({.leagueResult = true});
    EXPECT_FALSE(Ranks().IsLeagueFinish());
}

TEST(Rankings, ListARewardOnceEvenIfItIsSentTwice) {
    LobbyWorld world;
    const auto deliverGift = [&](int64_t id, const std::string& comments) {
        world.Deliver(
            CPData_NotifyGiftInfo{.GiftInfos = {{.GiftID = id, .GiftType = EGiftType::Ranking, .Comments = comments}}});
    };
    // These comments name no kind of ranking that the manager knows, so neither gift flag is set.
    // The gift is listed nevertheless, and counts as one of the two rewards below.
    deliverGift(1, "1,2");
    EXPECT_FALSE(Ranks().IsRankGift() || Ranks().IsRankGiftGoldRush());
    deliverGift(2, "1,2,GoldRush,4");
    // The gift ID identifies a reward. Gift 2 arrives twice but is listed once, which makes two
    // entries with gift 1, and one after gift 2 is removed.
    deliverGift(2, "1,2,GoldRush,4");
    EXPECT_TRUE(Ranks().IsRankGiftGoldRush());
    EXPECT_FALSE(Ranks().IsRankGift());
    EXPECT_EQ(Ranks().Reward().size(), 2u);
    Ranks().RemoveReward(2);
    EXPECT_EQ(Ranks().Reward().size(), 1u);
    // Ranking gifts go to the rank manager and must not raise the gift manager's count as well.
    EXPECT_EQ(GiftManager::Instance().GetCount(), 0);
}

TEST(Rankings, ReportAChangedRankAfterABattle) {
    LobbyWorld world;
    world.DeliverLogin(7);
    // No search reply comes first: the notification alone must supply the record, the state and
    // the changed rank.
    world.Deliver(
        CPData_NotifyChangeRankingRecordInfo4C{.SearchRankingRecordInfo = League(3, 2, 10), .IsRegist = true});
    EXPECT_TRUE(Ranks().IsChangeRank() && Ranks().IsRegistRank);
    EXPECT_FALSE(Ranks().IsChangeRankGoldRush());
    EXPECT_EQ(Ranks().State(), State::PROMOTION);
    Ranks().AllClear();
    EXPECT_FALSE(Ranks().IsChangeRank());
    EXPECT_TRUE(Ranks().ChangeRanking().empty());
}
