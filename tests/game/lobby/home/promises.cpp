// What the lobby promises, and what the server then gives: each row of its tables.
#include "core/in_words.h"
#include "core/text.h"
#include "game/lobby/economy/chests/panel_box_popup.h"
#include "game/lobby/progression/rankings/rank_rewards.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/facebook_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/open_popup.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/rankings.h"
#include "served_home.h"

using namespace NORQ::ReferenceTable;

static std::string PiecesTold() {
    const Ref<PanelBoxPopup> box = PrefabManager::Shown<PanelBoxPopup>();
    return box ? Read(Named(box, "labelTotalItemCount")) : "";
}
static int32_t PiecesIn(int32_t chest) {
    int32_t sum = 0;
    for (const CRewardItem& item : Practice::Fill(chest).RewardItems)
        if (item.ItemType == EItemType::Equip) sum += item.ItemValue;
    return sum;
}

TEST(Promises, EachChestHoldsAsManyPiecesAsItSays) {
    ServedHome home;
    ASSERT_TRUE(home.GoHome());
    for (const CRefChestInfo& chest : DataManager::DicRefChestInfo()) {
        OpenPopup<PanelBoxPopup>([&](PanelBoxPopup& box) { box.SetInfo(chest.ChestID, PanelBoxPopup::Type::CONFIRM); });
        EXPECT_EQ(PiecesTold(), Format("x{0}", PiecesIn(chest.ChestID))) << chest.ChestID;
        PrefabManager::Get<PanelBoxPopup>()->OutNow();
    }
}

TEST(Promises, APrizeOfTheRankingsIsTheChestThatComes) {
    for (const int32_t arena : {101, 102, 103}) {
        ServedHome home;
        home.Account().maxArena = arena;
        ASSERT_TRUE(home.GoHome());
        const auto check = [&](int32_t type, int32_t prize) {
            if (EItemType(type) != EItemType::Chest) return;
            OpenRankReward(type, prize);
            const CRefChestInfo* given = DataManager::GetRefChestInfo(Practice::ChestFor(prize, arena));
            EXPECT_EQ(PiecesTold(), Format("x{0}", PiecesIn(given->ChestID))) << arena << " " << prize;
            PrefabManager::Get<PanelBoxPopup>()->OutNow();
        };
        for (const auto& row : DataManager::DicRefGoldRushReward()) check(row.RewardItemType, row.RewardItemID);
        for (const int32_t rank : {1, 2}) {
            const auto* row = DataManager::GetRefLeagueDivisionReward(1, rank);
            check(row->RewardItemType, row->RewardItemID);
        }
    }
}

// With friends above and below him.
TEST(Promises, ASeasonPaysThePlaceThatItHasShown) {
    for (const int64_t score : {30, 310, 370}) {
        ServedHome home;
        CRankingSeasonInfo league;
        for (const CRankingSeasonInfo& one : Practice::SeasonsAt(home.now))
            if (one.RankingType == ERankingType::League) league = one;
        Practice::Account& account = home.Account();
        account.seasons = {{ERankingType::League, league.SeasonNum, score}};
        for (const int64_t others : {3, 4, 5, 340}) {
            Practice::Account& one = home.servers.accounts.Create("DE");
            one.seasons = {{ERankingType::League, league.SeasonNum, others}};
            account.friends.push_back({.PID = one.PID});
        }
        const auto placeIn = [&](const std::vector<CRankingRecordInfo>& list) {
            return std::ranges::find(list, account.PID, &CRankingRecordInfo::PID)->Rank;
        };
        home.now = league.EndTime + Span::OfSeconds(-1);
        const auto friends = Practice::FriendsOf(home.servers.accounts, account);
        const int32_t shown = placeIn(Practice::RankingOf(account, ERankingType::League, friends).RankingRecordInfos);
        home.now = league.EndTime + Span::OfSeconds(1);
        Practice::RefreshSeasons(account, home.now);
        EXPECT_EQ(placeIn(account.seasonResults.at(0).records), shown) << score;
    }
}

TEST(Promises, TheGiftsBadgeCallsForWhatCanBeOpened) {
    for (const bool isLinked : {false, true}) {
        ServedHome home;
        home.services->On("social.Login");
        home.services->user = {"300000000000000", "Robin", "Player", ""};
        home.services->friends = {{"300000000000001", "Mina", "", ""}};
        Practice::Account& account = home.Account();
        account.facebookID = home.services->user.id;
        account.friends = {{.PID = 1, .FacebookUserID = "300000000000001"}};
        if (isLinked) FacebookManager::Instance().Login();
        ASSERT_TRUE(home.GoHome());
        const auto isCalling = [&] { return home.menu->SocialBadge.objBadge->IsActive(); };
        EXPECT_EQ(isCalling(), isLinked) << "others are asked to link their account";
        QueltoNetwork::Instance().RecvAndSendSocialGiftReq(1);
        home.Run(1);
        account.socialGifts.push_back({.PID = account.PID, .FriendPID = 1, .GiftGold = 50});
        home.Run(1);
        EXPECT_FALSE(isCalling()) << "the next one rests for twelve hours";
    }
}
