// The rankings tab: its three lists, when they are requested, and the reasons why one may be missing.
#include <algorithm>

#include "core/flag.h"
#include "game/lobby/bars/panel_profile_popup.h"
#include "game/lobby/economy/chests/panel_box_popup.h"
#include "game/lobby/progression/rankings/panel_rank_rule_popup.h"
#include "game/lobby/progression/rankings/panel_reward_view_popup.h"
#include "game/managers/network/quelto_network.h"
#include "game/screens/panel_common_popup.h"
#include "rank_world.h"
#include "ui/texts.h"

using Rankings = RankWorld;

TEST_F(Rankings, AreRequestedOncePerVisit) {
    RankManager::Instance().DivisionID = 3;
    Open();
    // The gold rush is the list that the tab opens with, so no other may be requested yet.
    EXPECT_EQ(RequestedTypes(), std::vector{ERankingType::GoldRush});
    EXPECT_TRUE(IsActive(screen->loadingObject));
    EXPECT_FALSE(home.touch.Tap(screen->btnLeague.ButtonObject)) << "the tab must be blocked until the answer arrives";
    DeliverList(ERankingType::GoldRush, Ranking(30, 12));
    TakePicture("gold-rush");
    EXPECT_TRUE(home.touch.Tap(screen->btnLeague.ButtonObject));
    EXPECT_EQ(RequestedTypes(), std::vector{ERankingType::League});
    DeliverList(ERankingType::League, Ranking(25, 12));
    TakePicture("league");
    EXPECT_FALSE(IsActive(screen->goldrush));
    EXPECT_TRUE(home.touch.Tap(screen->btnGlobal.ButtonObject));
    DeliverList(ERankingType::Global, Ranking(40, 22, 1'234'567));
    TakePicture("world");
    EXPECT_EQ(RequestedTypes(), std::vector{ERankingType::Global});

    EXPECT_TRUE(home.touch.Tap(screen->btnLeague.ButtonObject));
    EXPECT_TRUE(IsActive(screen->league->rankObject));
    // A list that has arrived is kept during the visit, and going back to its tab shows it without
    // asking the server.
    EXPECT_TRUE(RequestedTypes().empty());
    ReturnHome();
    Open();
    EXPECT_EQ(RequestedTypes(), std::vector{ERankingType::GoldRush}) << "each visit must request the ranking again";
    DeliverList(ERankingType::GoldRush, Ranking(30, 12));
    // A change of language fills the views anew from the lists they hold. The league list of the
    // first visit must be gone by then, or it would be shown and no request sent.
    for (const char* language : {"German", "English"}) EXPECT_TRUE(Texts::SetLanguage(language));
    EXPECT_TRUE(home.touch.Tap(screen->btnLeague.ButtonObject));
    EXPECT_EQ(RequestedTypes(), std::vector{ERankingType::League})
        << "a new language must not bring back the ranking of the last visit";
}

TEST_F(Rankings, ShowWhyThereIsNoList) {
    using enum EErrorCode;
    constexpr bool isDivisionShown = true;
    struct Case {
        EErrorCode code;
        ERankingType type;
        // Points to the member of PanelRank rather than to an object, so the table can be written
        // before the screen is open.
        Ref<Object> PanelRank::*reasonObject;  // null if no reason is shown
        bool hasDivision = false;
    };
    const Case cases[] = {
        {RANKING_NOT_EXIST_RANKING_SEASON, ERankingType::GoldRush, &PanelRank::NoneMaintanaceObject},
        {RANKING_NOT_EXIST_RANKING_SEASON, ERankingType::League, &PanelRank::NoneMaintanaceObject},
        {RANKING_SEASON_IS_NOT_RUNNING, ERankingType::GoldRush, &PanelRank::NoneTotalGlobalObject},
        {RANKING_SEASON_IS_NOT_RUNNING, ERankingType::League, &PanelRank::NoneTotalLeagueObject, isDivisionShown},
        {RANKING_SEASON_IS_NOT_RUNNING, ERankingType::Global, &PanelRank::NoneTotalGlobalObject},
        {RANKING_NOT_REGISTER_PLAYER_LEAGUE_INFO, ERankingType::GoldRush, &PanelRank::NoneJoinObject},
        {RANKING_NOT_REGISTER_PLAYER_LEAGUE_INFO, ERankingType::League, &PanelRank::NoneJoinObject, isDivisionShown},
        {RANKING_NOT_REGISTER_PLAYER_LEAGUE_INFO, ERankingType::Global, nullptr},
        {RANKING_NOT_EXIST_LEAGUE, ERankingType::League, &PanelRank::NoneMaintanaceObject},
    };
    Open();
    // Answers the request that opening the tab has sent, since the tabs stay blocked until then.
    // The first case then taps the gold rush again, although it is already chosen.
    RefuseList(RANKING_NOT_EXIST_RANKING_SEASON);
    for (const Case& test : cases) {
        SCOPED_TRACE(testing::Message() << int(test.code) << " " << NameOf(test.type));
        PanelRank::Button& tab = test.type == ERankingType::GoldRush ? screen->btnGoldRush
                                 : test.type == ERankingType::League ? screen->btnLeague
                                                                     : screen->btnGlobal;
        EXPECT_TRUE(home.touch.Tap(tab.ButtonObject)) << "the player must be able to request the ranking again";
        RefuseList(test.code);
        TakePicture("refused-" + std::to_string(int(test.code)) + "-" + NameOf(test.type));
        // All four reasons are checked in each case, so that the one left by the case before must
        // have been hidden. A null reason equals none of them and demands that all are inactive.
        for (const auto reasonObject : {&PanelRank::NoneMaintanaceObject, &PanelRank::NoneTotalLeagueObject,
                                        &PanelRank::NoneTotalGlobalObject, &PanelRank::NoneJoinObject})
            EXPECT_EQ(IsActive((*screen).*reasonObject), reasonObject == test.reasonObject);
        EXPECT_EQ(IsActive(screen->league->divisionObject), test.hasDivision);
        EXPECT_FALSE(IsActive(screen->league->rankObject));
        // A player not yet registered for the gold rush still sees its view along with the reason.
        // In all other cases the view must be hidden.
        EXPECT_EQ(IsActive(screen->goldrush),
                  test.code == RANKING_NOT_REGISTER_PLAYER_LEAGUE_INFO && test.type == ERankingType::GoldRush);
    }
    EXPECT_EQ(screen->league->labelDivision->text, "Scrapyard League")
        << "a player without a league must see the first one";
    EXPECT_TRUE(home.touch.Tap(screen->btnLeague.ButtonObject));
    // A code without a reason of its own on the screen leads to a general notice. It has to be
    // closed before ReturnHome, which accepts no open popup.
    RefuseList(UNKNOWN_ERROR);
    EXPECT_TRUE(PrefabManager::Shown<PanelCommonPopup>());
    home.touch.PressKey(Key::Escape);
    home.Run(0.5f);
    ReturnHome();
}

TEST_F(Rankings, OpenProfileAndRewardOfATappedRow) {
    RankManager::Instance().DivisionID = 2;
    Open();
    DeliverList(ERankingType::GoldRush, Ranking(30, 2));
    // Rows are named by their index with three digits, beginning at 0. `row(1)` looks for "001",
    // which is rank 2 and here the player's own.
    const auto row = [&](int number) {
        return screen->goldrush->grid->Host()->Find(Format("{0:000}", number))->Get<UIOutgameRankItem>();
    };
    EXPECT_TRUE(home.touch.Tap(row(1)->Host()));
    home.Run(0.5f);
    ASSERT_TRUE(PrefabManager::Shown<PanelProfilePopup>()) << "the local player's profile must open at once";
    home.touch.PressKey(Key::Escape);
    home.Run(0.5f);

    EXPECT_TRUE(home.touch.Tap(row(0)->Host()));
    // Another player's profile has to be fetched first. The count of 1 also proves that the tap on
    // the player's own row sent no request.
    EXPECT_EQ(home.Take<CPData_AnotherPlayerProfileReq>().size(), 1u);
    // 1001 is the ID that Ranking gives to rank 1, the row just tapped.
    home.Deliver(CPData_AnotherPlayerProfileAck{.PlayerProfileInfo = CAnotherPlayerProfileInfo{.PlayerPID = 1001}});
    home.Run(0.5f);
    ASSERT_TRUE(PrefabManager::Shown<PanelProfilePopup>());
    home.touch.PressKey(Key::Escape);
    home.Run(0.5f);

    // The first place wins a chest, which opens a different popup from the coins of rank 29 below.
    EXPECT_TRUE(home.touch.Tap(row(0)->btnRewardInfo));
    home.Run(0.5f);
    EXPECT_TRUE(PrefabManager::Shown<PanelBoxPopup>());
    home.touch.PressKey(Key::Escape);
    home.Run(0.5f);
    // Row 28 lies far below the visible part, and a tap reaches it only after scrolling.
    ScrollDown();
    EXPECT_EQ(row(28)->labelReward->text, "400");
    EXPECT_TRUE(home.touch.Tap(row(28)->btnRewardInfo));
    home.Run(0.5f);
    const auto rewardPopup = PrefabManager::Shown<PanelRewardViewPopup>();
    ASSERT_TRUE(rewardPopup);
    TakePicture("reward-view");
    // The popup must show the same amount as the row it was opened from.
    EXPECT_EQ(rewardPopup->labelCount->text, "400");
    EXPECT_TRUE(home.touch.Tap(rewardPopup->btnConfirm));
    home.Run(0.5f);
    ReturnHome();
}

TEST_F(Rankings, KeepThePlayersRowVisible) {
    Open();
    DeliverList(ERankingType::GoldRush, Ranking(30, 15));
    const UIOutgameRankGoldRush& view = *screen->goldrush;
    // Rank 15 lies below the visible part of the list, so a copy of the player's row is held at
    // the bottom edge.
    EXPECT_TRUE(IsActive(view.bottomRankItem));
    EXPECT_EQ(view.bottomRankItem->labelRank->text, "15");
    ScrollDown();
    TakePicture("gold-rush-end");
    // At the end of the list rank 15 lies above the visible part, and the copy moves to the top
    // edge.
    EXPECT_TRUE(IsActive(view.topRankItem));
    EXPECT_FALSE(IsActive(view.bottomRankItem));
    // No row has rank 0, so this list lacks the player. The copy left by the list before must
    // disappear.
    DeliverList(ERankingType::GoldRush, Ranking(30, 0));
    EXPECT_FALSE(IsActive(view.topRankItem) || IsActive(view.bottomRankItem))
        << "both rows must be hidden if the player isn't listed";
}

TEST_F(Rankings, UnblockTouchesWhenLeftBeforeTheAnswer) {
    Open();
    // Calls the menu directly, because taps are blocked while the answer is awaited.
    home.menu->InitButton(int(CommonDefine::eOutgameMenu::Battle));
    home.Run(0.5f);
    EXPECT_FALSE(screen->IsActive());
    DeliverList(ERankingType::GoldRush, Ranking(30, 2));
    // The late answer must not fill a screen that the player has already left.
    EXPECT_FALSE(screen->goldrush->IsInit);
    ExpectNothingBlocked();
}

TEST_F(Rankings, AreRequestedAgainAfterALostSession) {
    Open();
    // Drops the request sent by Open, so that the next check sees just the one repeated after the
    // loss.
    RequestedTypes();
    home.LoseSession();
    home.Run(0.1f);
    // The answer to the first request can't arrive any more, so the screen has to ask again by
    // itself or it would stay blocked.
    EXPECT_EQ(RequestedTypes(), std::vector{ERankingType::GoldRush});
    DeliverList(ERankingType::GoldRush, Ranking(30, 2));
    EXPECT_FALSE(IsActive(screen->loadingObject));
    home.LoseSession();
    EXPECT_TRUE(RequestedTypes().empty()) << "a list that is already shown must stay";
    ReturnHome();
}

TEST_F(Rankings, ReturnToTheTitleWhenTheServerIsSilent) {
    Open();
    home.Run(29);
    // Open has already run for 0.5 seconds after the tap, so 29.5 have passed here and the screen
    // still waits. After the next 2 seconds, at 31.5, the notice must be there.
    EXPECT_TRUE(UIPopupPanelManager::IsActiveInputDefence());
    home.Run(2);
    const Ref<PanelCommonPopup> notice = PrefabManager::Shown<PanelCommonPopup>();
    // The tap comes second in the condition, so it isn't tried without a notice.
    ASSERT_TRUE(notice && home.touch.Tap(notice->m_CenterOkBtn));
    home.Run(0.5f);
    EXPECT_EQ(home.world->SceneName(), "title")
        << "the game must return to the title, where the player can log in again";
}

// -- the league

static std::string RowOrder(const UIOutgameRankLeague& view) {  // ranks and dividers: "1 2 3 up 4 …"
    // Follows the order of the grid's children, which is the order on the screen, and skips hidden
    // ones such as a divider that a division doesn't use. A child without a rank item is a
    // divider, and one that isn't `originalUp` counts as "down". Each entry ends with a space, so
    // the expected strings do too.
    std::string order;
    for (int i = 0; i < view.grid->Host()->Count(); ++i) {
        const Ref<Object> child = view.grid->Host()->Child(i);
        if (!child->IsActive()) continue;
        const Ref<UIOutgameRankItem> row = child->Get<UIOutgameRankItem>();
        order += row ? row->labelRank->text : child == view.originalUp ? "up" : "down";
        order += " ";
    }
    return order;
}

TEST_F(Rankings, ShowDividersForPromotionAndDemotion) {
    Open();
    // The empty answer merely unblocks the tabs, so that the league can be chosen.
    DeliverList(ERankingType::GoldRush, {});
    EXPECT_TRUE(home.touch.Tap(screen->btnLeague.ButtonObject));
    const UIOutgameRankLeague& view = *screen->league;
    const auto shownOrder = [&](int32_t division, std::vector<CRankingRecordInfo> records) {
        std::ranges::reverse(records);  // the server may send them in any order
        DeliverList(ERankingType::League, std::move(records), division);
        return RowOrder(view);
    };
    // In division 1 the first ten go up, so the divider stands between ranks 10 and 11.
    EXPECT_EQ(shownOrder(1, Ranking(12, 3)), "1 2 3 4 5 6 7 8 9 10 up 11 12 ")
        << "division 1 must have no demotion, since it is the lowest";
    // Division 5 has no promotion, so its "up" divider must be hidden.
    EXPECT_EQ(shownOrder(5, Ranking(18, 3)), "1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 down 17 18 ");
    // With 250 points less 50 per rank, ranks 1 to 4 have 200, 150, 100 and 50, and ranks 5 to 7
    // have 0. Both dividers therefore move up to stand right after rank 4.
    EXPECT_EQ(shownOrder(4, Ranking(7, 3, 250)), "1 2 3 4 up down 5 6 7 ")
        << "players without points must be below both lines";
    // Both players have points, and there are too few of them for anyone to fall below a line.
    EXPECT_EQ(shownOrder(4, Ranking(2, 0)), "1 2 up down ");
    EXPECT_EQ(shownOrder(4, {}), "up down ");
    EXPECT_EQ(shownOrder(99, Ranking(3, 1)), "up down ") << "an unknown division must show no players";

    EXPECT_TRUE(home.touch.Tap(view.btnDivisionInfo));
    TakePicture("league-all");
    EXPECT_EQ(Read(FindByField(screen->league, "divisionListInfo.0.Info")), "Chests: 0% less time");
    EXPECT_EQ(Read(FindByField(screen->league, "divisionListInfo.4.Info")), "Chests: 25% less time");
    // Divisions count from 1 and the entries from 0, so entry 3 is division 4. That was the last
    // known division delivered, and the unknown 99 must not have replaced it as the player's own.
    for (size_t i = 0; i < view.divisionListInfo.size(); ++i)
        EXPECT_EQ(IsActive(view.divisionListInfo[i].Profile), i == 3) << i;
    home.Run(0.5f);
    EXPECT_TRUE(home.touch.Tap(view.btnDivisionList));
    EXPECT_TRUE(IsActive(view.divisionInfoObject));
}

TEST_F(Rankings, ShowTheTopOfTheLeagueAtEachVisit) {
    // Set on the first visit and kept for the second, which must begin at the same place although
    // the list was scrolled to its end in between.
    std::optional<Vector3> topPosition;
    for (int visit = 1; visit <= 2; ++visit) {
        Open();
        DeliverList(ERankingType::GoldRush, {});
        EXPECT_TRUE(home.touch.Tap(screen->btnLeague.ButtonObject));
        DeliverList(ERankingType::League, Ranking(25, 12));
        const Ref<Object> list = screen->league->scrollView->Host();
        // Scrolling moves this object itself, so its position tells how far the list has been
        // scrolled.
        if (!topPosition) topPosition = list->LocalPosition();
        EXPECT_NEAR(list->LocalPosition().y, topPosition->y, 1) << visit;
        ScrollDown();
        // Makes sure that the list has really moved. Without this the comparison on the second
        // visit would prove nothing.
        EXPECT_GT(std::abs(list->LocalPosition().y - topPosition->y), 100);
        ReturnHome();
    }
}

TEST_F(Rankings, ListOfDivisionsAlwaysOpensScrolledToTheTop) {
    Open();
    DeliverList(ERankingType::GoldRush, {});
    EXPECT_TRUE(home.touch.Tap(screen->btnLeague.ButtonObject));
    DeliverList(ERankingType::League, Ranking(25, 12));
    const UIOutgameRankLeague& view = *screen->league;
    const Ref<Object> list = view.divisionListScroll->Host();
    // Read before the list of divisions is first opened, as the position that both openings must
    // return to.
    const float topY = list->LocalPosition().y;
    for (int opening = 1; opening <= 2; ++opening) {
        EXPECT_TRUE(home.touch.Tap(view.btnDivisionInfo));
        EXPECT_NEAR(list->LocalPosition().y, topY, 1) << opening;
        // The swipe begins on the list itself, wherever the layout has put it.
        home.touch.Swipe(PixelOf(list), PixelOf(list) + Vector2(0, 100), 0.2f);
        home.Run(1);
        EXPECT_GT(std::abs(list->LocalPosition().y - topY), 50);
        // Goes back to the player's own division, so that the next pass opens the list anew.
        EXPECT_TRUE(home.touch.Tap(view.btnDivisionList));
        home.Run(0.5f);
    }
}

// -- the gold rush

TEST_F(Rankings, ShowTheCoinsNeededForTheNextPlace) {
    struct Case {
        int ownRank;
        int64_t score, target;  // target: score of the player to overtake, 0 for the leader
        const char* hint;
        const char* reward;
    };
    // The coins asked for are the distance to the target plus 100. From 900 to 950 that gives 50 +
    // 100 = 150. A target below the player's own score counts as no distance, so 880 gives 100.
    // The reward is named when the better place pays something, with the icon for gems or for
    // coins.
    const Case cases[] = {
        {1, 900, 0, "You're in the lead. Hold on tight!", ""},
        {2, 900, 1000, "Win 200 more coins, and the next place is yours!", ""},
        {11, 900, 950, "Win 150 more coins, and you're sure to move up.", ""},
        {12, 900, 950, "Win 150 more coins, and you're sure to move up. That place pays 40.", "IconCash01"},
        {12, 900, 880, "Win 100 more coins, and you're sure to move up. That place pays 40.", "IconCash01"},
        {29, 900, 12'000, "Win 11,200 more coins, and you're sure to move up. That place pays 800.", "IconMoney01"},
        {60, 300, 1200, "Win 1,000 more coins, and you're sure to move up. That place pays 400.", "IconMoney01"}};
    Open();
    const UIOutgameRankGoldRush& view = *screen->goldrush;
    for (const Case& test : cases) {
        SCOPED_TRACE(test.ownRank);
        std::vector<CRankingRecordInfo> records{{.Rank = test.ownRank, .PID = OWN_PID, .Score = test.score}};
        // The player to overtake stands one rank higher, but no lower than 35. Rank 29 gets a
        // target at 28, rank 60 one at 35. The leader has a target of 0 and is alone in the list.
        if (test.target) records.push_back({.Rank = std::min(test.ownRank - 1, 35), .PID = 8, .Score = test.target});
        DeliverList(ERankingType::GoldRush, records);
        EXPECT_EQ(view.labelRank->text, Format("#{0}", test.ownRank));
        EXPECT_EQ(view.labelRewardUpgrade->text, test.hint);
        // A hidden icon counts as an empty name, whatever sprite it still holds from the case
        // before.
        EXPECT_EQ(IsActive(view.sprUpgradeReward) ? view.sprUpgradeReward->sprite : "", test.reward);
    }
    EXPECT_TRUE(home.touch.Tap(view.btnReward));
    home.Run(0.5f);
    EXPECT_TRUE(PrefabManager::Shown<PanelRewardViewPopup>());
}

TEST_F(Rankings, FormatScoresForTheLanguage) {
    Open();
    // Rank 1 has 5050 - 50 = 5000 points, just enough to need a thousands separator, which is a
    // dot in German.
    DeliverList(ERankingType::GoldRush, Ranking(3, 1, 5050));
    EXPECT_TRUE(home.touch.Tap(screen->btnLeague.ButtonObject));
    DeliverList(ERankingType::League, Ranking(3, 1, 5050));
    EXPECT_TRUE(home.touch.Tap(screen->btnGlobal.ButtonObject));
    DeliverList(ERankingType::Global, Ranking(3, 1, 5050));
    EXPECT_TRUE(Texts::SetLanguage("German"));
    // Begins with the global list, which is already shown and so needs no tap. The other two were
    // hidden when the language changed, and they must show the new format too when the player goes
    // back to them.
    for (const auto& [tab, view] : {std::pair<Ref<Object>, Ref<UIOutgameRankView>>{{}, screen->global},
                                    {screen->btnLeague.ButtonObject, screen->league},
                                    {screen->btnGoldRush.ButtonObject, screen->goldrush}}) {
        if (tab) {
            EXPECT_TRUE(home.touch.Tap(tab));
        }
        EXPECT_EQ(view->Host()->AllBelow<UIOutgameRankItem>(ONLY_SHOWN).front()->labelScore->text, "5.000");
    }
    EXPECT_TRUE(Texts::SetLanguage("English"));
}

TEST_F(Rankings, ListOfDivisionsStaysOpenWhenTheLanguageChanges) {
    Open();
    DeliverList(ERankingType::GoldRush, {});
    EXPECT_TRUE(home.touch.Tap(screen->btnLeague.ButtonObject));
    DeliverList(ERankingType::League, Ranking(3, 1));
    EXPECT_TRUE(home.touch.Tap(screen->league->btnDivisionInfo));
    // Each change fills the league view anew, which must not switch it back from the list of
    // divisions to the player's own.
    for (const char* language : {"German", "English"}) EXPECT_TRUE(Texts::SetLanguage(language));
    EXPECT_TRUE(IsActive(screen->league->divisionListObject));
}

TEST_F(Rankings, FitTheLongestWordsAndNumbers) {
    EXPECT_TRUE(Texts::SetLanguage("German"));
    RankManager::Instance().DivisionID = 2;
    Open();
    // With 50 points less per rank, even rank 500 still has 9,974,999, so every score has seven
    // digits.
    std::vector<CRankingRecordInfo> records = Ranking(500, 400, 9'999'999);
    // Replaces the player's own name as well, so that the separate copy of that row is tested with
    // a long name too.
    for (CRankingRecordInfo& record : records) record.FacebookFirstName = "Maximiliane Wolkenfe";
    const std::pair<Ref<Object>, Ref<UIOutgameRankView>> tabs[] = {{{}, screen->goldrush},
                                                                   {screen->btnLeague.ButtonObject, screen->league},
                                                                   {screen->btnGlobal.ButtonObject, screen->global}};
    for (const auto& [tab, view] : tabs) {
        if (tab) {
            EXPECT_TRUE(home.touch.Tap(tab));
        }
        // Answers whatever list the screen asked for last, so the table above needs no types. This
        // relies on a request having been sent, by Open or by the tap, since back() needs at least
        // one.
        DeliverList(RequestedTypes().back(), records, 2);
        TakePicture("long-" + view->Host()->name);
        // The limit is stricter than for the mission popups: a label of size 30 may shrink to 21.
        for (const Ref<Label>& label : view->Host()->AllBelow<Label>(ONLY_SHOWN))
            EXPECT_GE(label->ShownFontSize(), label->size * 0.7f) << label->text;
    }
    // The language is shared by all tests, so it is set back for those that follow.
    EXPECT_TRUE(Texts::SetLanguage("English"));
}

// -- the rules

TEST_F(Rankings, ShowTheRulesOfTheChosenList) {
    Open();
    DeliverList(ERankingType::GoldRush, Ranking(3, 1));
    EXPECT_TRUE(home.touch.Tap(screen->btnInfo));
    home.Run(0.5f);
    const auto rulesPopup = PrefabManager::Shown<PanelRankRulePopup>();
    ASSERT_TRUE(rulesPopup);
    TakePicture("rules");
    EXPECT_TRUE(home.touch.Tap(rulesPopup->btnLeague.ButtonObject));
    TakePicture("rules-league");
    // The sections take turns: opening the league's rules must close those of the gold rush.
    EXPECT_TRUE(IsActive(rulesPopup->btnLeague.InfoObject));
    EXPECT_FALSE(IsActive(rulesPopup->btnGoldRush.InfoObject));
    EXPECT_TRUE(home.touch.Tap(rulesPopup->btnOK));
    home.Run(0.5f);
    // Also checks that the closed popup has left no block on touches behind.
    ReturnHome();
}
