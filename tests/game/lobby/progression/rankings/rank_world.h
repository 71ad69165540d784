// The lobby with its rankings tab. The test sends the server's lists.
#pragma once
#include "game/lobby/progression/rankings/panel_rank.h"
#include "game/lobby/progression/rankings/ui_outgame_rank_global.h"
#include "game/lobby/progression/rankings/ui_outgame_rank_gold_rush.h"
#include "game/lobby/progression/rankings/ui_outgame_rank_league.h"
#include "game/managers/state/rank_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/common_enums.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/look.h"
#include "tests/game/models.h"

// Logs in a player with a known ID, announces the seasons and plays the server for the rankings
// tab. A test calls Open, which makes the screen send its first request, and then answers with
// DeliverList or RefuseList. Until an answer comes, the screen blocks touches, so a test must
// answer before it taps another list. ReturnHome ends a visit and checks that nothing is left
// blocked, after which Open can start the next one.
struct RankWorld : testing::Test {
    // Must differ from the IDs of the other rows, which Ranking numbers from 1001.
    static constexpr int64_t OWN_PID = 7;
    HomeWorld home;
    Ref<PanelRank> screen;

    RankWorld() {
        home.AddInstalledBundles();
        home.LogIn(OWN_PID);
        DeliverSeasons();
    }
    void DeliverSeasons() {
        // The league ends in 2 days, 13 hours and 40 minutes, the gold rush in 2 hours, 13 minutes
        // and 20 seconds. The global list gets no season.
        home.Deliver(CPData_NotifyRankingSeasonInfo4C{
            .RankingSeasonInfos = {
                {.RankingType = ERankingType::League, .EndTime = home.now + TimeSpan::OfSeconds(222'000)},
                {.RankingType = ERankingType::GoldRush, .EndTime = home.now + TimeSpan::OfSeconds(8000)}}});
    }

    // Ranks 1 to `count`, with `baseScore` - rank * `step` points, but at least 0. `ownRank` is the player's rank, 0 if
    // not listed.
    static std::vector<CRankingRecordInfo> Ranking(int count, int ownRank, int64_t baseScore = 3000,
                                                   int64_t step = 50) {
        // Names that are hard to draw: several scripts, one written from right to left, emoji,
        // square brackets that look like a colour code, and no name at all. Rank 5 gets both the
        // empty name and the unknown country.
        static const char* const FIRST_NAMES[] = {"أحمد الشريف", "आदित्य",       "王小明你好",
                                                  "Дмитрий 👑🇧🇷", "[ff0000]Red", ""};
        static const char* const COUNTRIES[] = {"IE", "DE", "IS", "NG", "GB", "??"};
        std::vector<CRankingRecordInfo> records;
        for (int i = 1; i <= count; ++i)
            records.push_back({.Rank = i,
                               .PID = i == ownRank ? OWN_PID : 1000 + i,
                               .Score = std::max(baseScore - i * step, int64_t(0)),
                               .CountryCode = COUNTRIES[i % 6],
                               .FacebookFirstName = i == ownRank ? "Captain Nugget" : FIRST_NAMES[i % 6]});
        return records;
    }
    void DeliverList(ERankingType type, std::vector<CRankingRecordInfo> records, int32_t division = 3) {
        home.Deliver(CPData_SearchRankingRecordAck{
            .SearchRankingRecordInfo = CSearchRankingRecordInfo{
                .RankingType = type, .DivisionID = division, .LeagueID = 1, .RankingRecordInfos = std::move(records)}});
        // Gives the screen time to build its rows before a test looks at them.
        home.Run(0.3f);
    }
    void RefuseList(EErrorCode code) {
        home.Deliver(CPData_SearchRankingRecordAck{.ErrorCode = code});
        home.Run(0.3f);
    }
    // Takes the requests, so a second call returns just those sent since the first. Some tests
    // call it merely to drop the old ones.
    std::vector<ERankingType> RequestedTypes() {
        std::vector<ERankingType> types;
        for (const auto& request : home.Take<CPData_SearchRankingRecordReq>()) types.push_back(request.RankingType);
        return types;
    }

    void Open() {
        // The home screen is opened on the first visit. Later visits just tap the tab again.
        if (!home.screen) home.Open();
        EXPECT_TRUE(home.touch.Tap(home.Tab(HomeWorld::Menu::Rank)));
        home.Run(0.5f);
        screen = PrefabManager::Shown<PanelRank>();
        ASSERT_TRUE(screen);
    }
    void TakePicture(const std::string& name) {
        // The checks don't need the models, so the wait is spared unless LOOK is set.
        if (std::getenv("LOOK")) WaitForModels(*home.world);
        Look(*home.world, name);
    }
    void ScrollDown() {  // scrolls to the end of the list
        for (int i = 0; i < 10; ++i) home.touch.Swipe({700, 200}, {700, 500}, 0.2f);
        // Lets the list come to rest after the last swipe, so that positions and taps are
        // reliable.
        home.Run(2);
    }
    // Missing objects count as inactive, so a test can ask about parts that may not have been
    // created.
    static bool IsActive(const Ref<Object>& object) { return object && object->IsActive(); }
    static bool IsActive(const Ref<Component>& component) { return component && component->Host()->IsActive(); }
    void ExpectNothingBlocked() {
        EXPECT_FALSE(UIPopupPanelManager::IsActiveInputDefence());
        EXPECT_FALSE(UIPopupPanelManager::CurrentMainPopupPanel());
    }
    void ReturnHome() {
        // Checked before the tap, because a leftover block would also swallow the tap on the menu.
        ExpectNothingBlocked();
        EXPECT_TRUE(home.touch.Tap(home.Tab(HomeWorld::Menu::Battle)));
        home.Run(0.5f);
        EXPECT_TRUE(home.screen->IsActive());
    }
};
