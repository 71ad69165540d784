// The end of a season: results, rewards and the new division, on the home screen and in the rankings.
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/offers/panel_buy_popup.h"
#include "game/lobby/progression/rankings/panel_league_reward_popup.h"
#include "game/lobby/progression/rankings/panel_rank_change.h"
#include "game/lobby/progression/rankings/panel_result_week_division_popup.h"
#include "game/lobby/progression/rankings/panel_result_week_rank_popup.h"
#include "game/managers/state/chest_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "game/screens/open_popup.h"
#include "game/screens/panel_common_popup.h"
#include "rank_world.h"

// Tests the chain of popups that follows the end of a season, from the result to the reward and
// the change of division, and the popup that shows a new rank after a battle. The helpers play the
// server: they deliver results and gifts as notices, and the tests then touch the popups, take the
// requests sent and deliver the answers. Notices may come before the home screen opens or while
// the rankings are shown, and the order of the popups differs between the two. NextPopup moves the
// time forward, and a popup must be closed before another of its type is awaited.
struct SeasonResults : RankWorld {
    // An ownRank of 0 leaves the player out of the 25 records, while the default puts them third.
    // The divisions are sent for a gold rush too, which lets a test show that they have no effect
    // there.
    void EndSeason(ERankingType type, int ownRank = 3, int32_t oldDivision = 3, int32_t newDivision = 4) {
        home.Deliver(CPData_NotifyPrevRankingSeasonResultInfo{.RankingType = type,
                                                              .CurDivisionID = newDivision,
                                                              .PrevDivisionID = oldDivision,
                                                              .PrevLeagueID = 1,
                                                              .PrevRankingRecordInfos = Ranking(25, ownRank)});
    }
    // Takes the gifts by value because it marks each of them as a ranking reward before sending.
    // Chest and Gold leave that type unset, so their gifts must pass through here.
    void DeliverGifts(std::vector<CGiftInfo> gifts) {
        for (CGiftInfo& gift : gifts) gift.GiftType = EGiftType::Ranking;
        home.Deliver(CPData_NotifyGiftInfo{.GiftInfos = std::move(gifts)});
    }
    // The item ID 4 is the chest that the answer in OpenTheRewardedChest names as its ChestID.
    // With the comments "4,2,League", the reward popup shows the 2, which is the rank, as its
    // number.
    static CGiftInfo Chest(int64_t id, const char* comments) {  // comments: "division,rank,ranking"
        return {.GiftID = id, .ItemType = EItemType::Chest, .ItemID = 4, .ItemValue = 1, .Comments = comments};
    }
    // The value of 300 is the difference between the old balance of 1,000 and the 1,300 that a
    // test delivers along with this reward.
    static CGiftInfo Gold(int64_t id, const char* comments) {
        return {.GiftID = id, .ItemType = EItemType::Gold, .ItemValue = 300, .Comments = comments};
    }
    // Polls in steps of 0.1 seconds, at most 30 times, so a missing popup costs about 3 seconds
    // and yields null. It reports the failure but can't stop there, because ASSERT_TRUE doesn't
    // work in a function that returns a value. Callers must check the result before they use it.
    template <class Panel>
    Ref<Panel> NextPopup() {  // waits, since the home screen pauses between two popups
        for (int i = 0; i < 30 && !PrefabManager::Shown<Panel>(); ++i) home.Run(0.1f);
        // Gives the popup time to fade in, since its alpha must be exactly 1 below. The panel is
        // looked up again afterwards, so one that has vanished meanwhile counts as missing.
        home.Run(0.4f);
        const Ref<Panel> panel = PrefabManager::Shown<Panel>();
        EXPECT_TRUE(panel) << TypeOf<Panel>().name;
        // Without a panel the alpha counts as 0, so the check below fails instead of reading
        // through null.
        const float alpha = panel ? panel->Host()->template Get<DrawLayer>()->alpha : 0;
        EXPECT_EQ(alpha, 1) << "the popup must not still be faded out from the last time";
        return panel;
    }
    void Escape() {
        home.touch.PressKey(Key::Escape);
        home.Run(0.3f);
    }
};

// Everything arrives before the home screen opens, so the popups have to queue. The gold rush
// comes first with its result and its gold, then the league with its result, its division and its
// chest.
TEST_F(SeasonResults, OpenOneAfterTheOther) {
    EndSeason(ERankingType::GoldRush, 0);
    EndSeason(ERankingType::League);
    DeliverGifts({Gold(5, "3,15,GoldRush"), Chest(6, "3,3,League")});
    home.Open();

    auto resultPopup = NextPopup<PanelResultWeekRankPopup>();
    ASSERT_TRUE(resultPopup);
    TakePicture("result-gold-rush");
    EXPECT_TRUE(IsActive(resultPopup->objGoldRush) && IsActive(resultPopup->sprReward));
    EXPECT_FALSE(IsActive(resultPopup->originaleMyItem))
        << "the player's row must be hidden if the player isn't listed";
    Escape();

    auto rewardPopup = NextPopup<PanelLeagueRewardPopup>();
    ASSERT_TRUE(rewardPopup);
    TakePicture("reward-gold");
    // The rank is the middle part of the gift's comments, "3,15,GoldRush".
    EXPECT_EQ(rewardPopup->labelGoldRushRank->text, "#15");
    EXPECT_TRUE(home.touch.Tap(rewardPopup->btnOnlyCash));
    // The server sends the new balance, 1,000 + 300 = 1,300, ahead of the gift's confirmation, so
    // the client knows the sum before it can present the reward.
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 1300, .Cash = 50});
    home.Deliver(CPData_RecvGiftAck{.RecvedGiftID = 5});
    home.Run(0.1f);
    EXPECT_EQ(home.top->labelGameMoney->text, "1,000")
        << "the balance must not change until the popup has shown the reward";
    auto boughtPopup = NextPopup<PanelBuyPopup>();
    ASSERT_TRUE(boughtPopup);
    EXPECT_TRUE(home.touch.Tap(boughtPopup->btnConfirm));
    home.Run(0.3f);

    resultPopup = NextPopup<PanelResultWeekRankPopup>();
    ASSERT_TRUE(resultPopup);
    TakePicture("result-league");
    EXPECT_TRUE(IsActive(resultPopup->objLeague));
    // Index counts from 0, so rank 3 is index 2.
    EXPECT_EQ(resultPopup->originaleMyItem->Host()->Index(), 2) << "the player must be third among the others";
    // The player's own row is one of the 25. If the player were also listed as an ordinary entry,
    // there would be 26.
    EXPECT_EQ(resultPopup->Host()->AllBelow<UIResultWeekRankItem>(ONLY_SHOWN).size(), 25u)
        << "each player must be listed once";
    EXPECT_TRUE(home.touch.Tap(resultPopup->btnClose));

    auto divisionPopup = NextPopup<PanelResultWeekDivisionPopup>();
    ASSERT_TRUE(divisionPopup);
    TakePicture("division-before");
    divisionPopup->OutNow();  // closes before the player's portrait has moved to the new division

    rewardPopup = NextPopup<PanelLeagueRewardPopup>();
    ASSERT_TRUE(rewardPopup);
    TakePicture("reward-chest");
    EXPECT_EQ(rewardPopup->labelDivisionName->text, "Ring Road League");
    EXPECT_EQ(rewardPopup->labelDivisionNumber->text, "3");
    rewardPopup->OutNow();
    home.Run(1.5f);
    ExpectNothingBlocked();
}

TEST_F(SeasonResults, OpenTheRewardedChest) {
    DeliverGifts({Chest(6, "3,7,League"), Chest(7, "4,2,League")});
    home.Open();
    auto rewardPopup = NextPopup<PanelLeagueRewardPopup>();
    ASSERT_TRUE(rewardPopup);
    EXPECT_EQ(rewardPopup->labelDivisionNumber->text, "2") << "the last gift must be shown";
    // Closing a chest reward also claims it. The button and the Escape that follows are two
    // attempts to close, and together they may send one request.
    EXPECT_TRUE(home.touch.Tap(rewardPopup->btnClose));
    Escape();
    const auto requests = home.Take<CPData_RecvGiftReq>();
    ASSERT_EQ(requests.size(), 1u) << "the request must be sent only once";
    EXPECT_EQ(requests[0].GiftID, 7);
    const CRewardItem gold{.ItemType = EItemType::Gold, .ItemValue = 35};
    // The chest's content is handed straight to the manager before the gift is confirmed. The
    // chest panel is expected once both have arrived.
    ChestManager::Instance().OpenChestAckEvent(CChestRewardInfo{.ChestID = 4, .RewardItems = {gold}}, {});
    home.Deliver(CPData_RecvGiftAck{.RecvedGiftID = 7});
    home.Run(0.5f);
    const auto chestPanel = PrefabManager::Shown<PanelOpenChest>();
    ASSERT_TRUE(chestPanel);
    EXPECT_FALSE(rewardPopup->IsActive() || PrefabManager::Shown<PanelBuyPopup>());
    // Only gift 7 was confirmed, so gift 6 must still be waiting.
    EXPECT_EQ(RankManager::Instance().Reward().size(), 1u);
    chestPanel->OutNow();
    home.Run(1.5f);
    ExpectNothingBlocked();
}

// After a server error, the server keeps the gift. The player can try again or close the popup.
TEST_F(SeasonResults, CanBeRetriedOrClosedAfterARefusal) {
    DeliverGifts({Gold(5, "3,15,GoldRush")});
    home.Open();
    auto rewardPopup = NextPopup<PanelLeagueRewardPopup>();
    ASSERT_TRUE(rewardPopup);
    // The second round shows that a refusal leaves the button usable. Take hands out a request
    // just once, so each round must find exactly one new request.
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(home.touch.Tap(rewardPopup->btnOnlyCash));
        EXPECT_EQ(home.Take<CPData_RecvGiftReq>().size(), 1u);
        home.Deliver(CPData_RecvGiftAck{.ErrorCode = UNKNOWN_ERROR});
        home.Run(0.5f);
        const auto notice = PrefabManager::Shown<PanelCommonPopup>();
        ASSERT_TRUE(notice);
        EXPECT_TRUE(home.touch.Tap(FindByField(notice, "m_CenterOkBtn")));
        home.Run(0.5f);
    }
    // Unlike closing the chest reward above, closing the refused gold must not send another
    // request, and the gift must stay in the manager's list.
    Escape();
    EXPECT_FALSE(rewardPopup->IsActive());
    EXPECT_TRUE(home.Take<CPData_RecvGiftReq>().empty());
    EXPECT_EQ(RankManager::Instance().Reward().size(), 1u);
    home.Run(1.5f);
    ExpectNothingBlocked();
}

TEST_F(SeasonResults, CloseEvenIfTheRewardNoLongerExists) {
    DeliverGifts({Gold(5, "3,15,GoldRush")});
    home.Open();
    auto rewardPopup = NextPopup<PanelLeagueRewardPopup>();
    ASSERT_TRUE(rewardPopup);
    // Removes the gift behind the open popup. The button then has nothing to claim, so it must
    // send no request and still close the popup, or the player would be stuck in it.
    RankManager::Instance().RewardClear();
    EXPECT_TRUE(home.touch.Tap(rewardPopup->btnOnlyCash));
    EXPECT_TRUE(home.Take<CPData_RecvGiftReq>().empty());
    home.Run(1.5f);
    EXPECT_FALSE(rewardPopup->IsActive());
    ExpectNothingBlocked();
}

// -- while the rankings are shown

TEST_F(SeasonResults, OpenInFrontOfTheRankings) {
    Open();
    EndSeason(ERankingType::League);  // before the requested ranking has arrived
    EndSeason(ERankingType::GoldRush);
    DeliverGifts({Chest(6, "3,3,League")});
    auto resultPopup = NextPopup<PanelResultWeekRankPopup>();
    ASSERT_TRUE(resultPopup);
    EXPECT_EQ(resultPopup->rankingType, ERankingType::League);
    EndSeason(ERankingType::GoldRush);  // another season ends while the result is shown
    home.Run(0.5f);
    EXPECT_EQ(resultPopup->rankingType, ERankingType::League);
    EXPECT_TRUE(home.touch.Tap(resultPopup->btnConfirm));

    // Here the reward comes before the change of division, the reverse of the home screen's order.
    // The gold rush waits until the league has finished with both.
    auto rewardPopup = NextPopup<PanelLeagueRewardPopup>();
    ASSERT_TRUE(rewardPopup);
    rewardPopup->OutNow();
    auto divisionPopup = NextPopup<PanelResultWeekDivisionPopup>();
    ASSERT_TRUE(divisionPopup);
    EXPECT_TRUE(home.touch.Tap(divisionPopup->btnConfirm));

    resultPopup = NextPopup<PanelResultWeekRankPopup>();
    ASSERT_TRUE(resultPopup);
    EXPECT_EQ(resultPopup->rankingType, ERankingType::GoldRush);
    EXPECT_TRUE(home.touch.Tap(resultPopup->btnConfirm));
    // Leaves time for a division popup to appear, so that the check below would notice one.
    home.Run(1);
    EXPECT_FALSE(divisionPopup->IsActive()) << "a gold rush must not change divisions";

    // The ranking was requested again after each result, so answers for an earlier tab may still be on their way.
    EXPECT_EQ(RequestedTypes().size(), 3u);
    // The screen is waiting for the gold rush, so this list opens it. The same list is sent again
    // after the change of tab and must then be ignored.
    DeliverList(ERankingType::GoldRush, Ranking(5, 1));
    EXPECT_TRUE(IsActive(screen->goldrush));
    EXPECT_TRUE(home.touch.Tap(screen->btnLeague.ButtonObject));
    DeliverList(ERankingType::GoldRush, Ranking(5, 1));
    EXPECT_FALSE(IsActive(screen->goldrush) || IsActive(screen->league))
        << "an answer for another tab must not open its ranking";
    DeliverList(ERankingType::League, Ranking(25, 1));
    EXPECT_TRUE(IsActive(screen->league));
    ReturnHome();
}

// -- from one division to another

TEST_F(SeasonResults, MoveTheMarkerToTheNewDivision) {
    // An empty title stands for a hidden one. isPromotion tells whether the slot of the new
    // division must show its effect, and staying in place, as from 1 to 1, doesn't count as a
    // promotion.
    struct Case {
        int32_t oldDivision, newDivision;
        const char* title;
        bool isPromotion;
    };
    home.Open();
    for (const Case& test :
         {Case{3, 4, "Up you go!", true}, Case{4, 5, "Up you go!", true}, Case{2, 1, "One league down", false},
          Case{3, 2, "One league down", false}, Case{1, 1, "Still in the league!", false}, Case{9, 8, "", false}}) {
        SCOPED_TRACE(testing::Message() << test.oldDivision << " to " << test.newDivision);
        // The divisions are set directly in the manager before the popup opens, so this test needs
        // no season result.
        RankManager::Instance().PrevStartDivisionID = test.oldDivision;
        RankManager::Instance().PrevEndDivisionID = test.newDivision;
        int closeCount = 0;
        // Each round has its own counter, which must end at exactly 1. The Escape that is ignored
        // during the movement must not add to it.
        OpenPopup<PanelResultWeekDivisionPopup>(
            [&](PanelResultWeekDivisionPopup& popup) { popup.onClose = [&] { ++closeCount; }; });
        home.Run(0.4f);
        const auto popup = PrefabManager::Shown<PanelResultWeekDivisionPopup>();
        EXPECT_EQ(IsActive(popup->labelTitle) ? popup->labelTitle->text : "", test.title);
        // With a title, something is still moving about 0.7 seconds after the popup opened, so
        // Escape must do nothing yet. The move from 9 to 8 has no title and skips this check.
        if (test.title != std::string()) {
            Escape();
            EXPECT_TRUE(popup->IsActive()) << "the popup must stay open while something moves";
        }
        home.Run(3.5f);
        TakePicture("division-" + std::to_string(test.oldDivision) + "-" + std::to_string(test.newDivision));
        // Slots are compared for divisions 1 to 5 and are counted from 0, so division 4 is
        // divisionData[3]. The move from 9 to 8 leaves this out.
        if (test.newDivision <= 5) {
            const auto& slot = popup->divisionData[size_t(test.newDivision - 1)];
            EXPECT_EQ(IsActive(slot.Effect), test.isPromotion);
            const float x = popup->objProfile->Position().x;
            EXPECT_NEAR(x, slot.Slot->Host()->Position().x, 0.01f);
            EXPECT_LT(std::abs(x), 1.65f) << "the profile must be in sight";
        }
        Escape();
        // From 1 to 1, the Escape just pressed must have left the popup open, or the tap on its
        // button would fail.
        if (test.oldDivision == test.newDivision) {
            EXPECT_TRUE(home.touch.Tap(popup->btnConfirm))
                << "only buttons close the popup if the division is the same";
            home.Run(0.3f);
        }
        EXPECT_FALSE(popup->IsActive());
        home.Run(0.5f);
        EXPECT_EQ(closeCount, 1);
    }
}

// -- after a battle

TEST_F(SeasonResults, ShowThePlayersNewRankBetweenItsNeighbours) {
    // 0 means that the player isn't ranked, 1 and 5 are the ends of the list, and 3 has neighbours
    // on both sides.
    for (const int ownRank : {0, 1, 3, 5}) {
        SCOPED_TRACE(ownRank);
        home.Deliver(CPData_NotifyChangeRankingRecordInfo4C{
            .SearchRankingRecordInfo = CSearchRankingRecordInfo{.RankingType = ERankingType::GoldRush,
                                                                .RankingRecordInfos = Ranking(5, ownRank)},
            .IsRegist = ownRank == 1});
        // The first round opens the home screen. Later rounds close it and play it again, so that
        // the popup for the notice just delivered can follow.
        if (!home.screen) {
            home.Open();
        } else {
            home.screen->OutNow();
            UIPopupPanelManager::Play(home.screen);
        }
        const auto popup = NextPopup<PanelRankChange>();
        ASSERT_TRUE(popup);
        home.Run(1);
        TakePicture("change-" + std::to_string(ownRank));
        EXPECT_EQ(popup->labelTitle->text, ownRank == 1 ? "You're on the board!" : "Your new place");
        EXPECT_EQ(IsActive(popup->myRank), ownRank > 0);
        std::vector<std::pair<float, std::string>> rows;
        // Higher rows have a greater y, so sorting by the negated value goes from top to bottom.
        // For rank 3, the list supplies 1, 2, 4 and 5, and the player's row must fall between 2
        // and 4.
        for (const auto& row : popup->rankList) rows.emplace_back(-row->_localPosition().y, row->labelRank->text);
        if (ownRank > 0) rows.emplace_back(-popup->myRank->_localPosition().y, popup->myRank->labelRank->text);
        std::ranges::sort(rows);
        std::string shownRanks;
        for (const auto& row : rows) shownRanks += row.second;
        // A player without a rank sees just the four rows of the list.
        EXPECT_EQ(shownRanks, ownRank > 0 ? "12345" : "1234");
        // Ranks 1, 3 and 5 close the popup with Escape and 0 with the button, so both ways are
        // tried.
        if (ownRank % 2)
            Escape();
        else
            home.touch.Tap(popup->btnClose);
        home.Run(1);
        ExpectNothingBlocked();
    }
}
