// Compares what the lobby promises with what the server gives.
#include "core/flag.h"
#include "core/text.h"
#include "game/lobby/economy/chests/panel_box_popup.h"
#include "game/lobby/progression/rankings/rank_rewards.h"
#include "game/managers/network/quelto_network.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/open_popup.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/rankings.h"
#include "served_home.h"

// Holds the texts and prices that players see against the practice server's functions and the
// reference tables. Some tests open a popup or the home screen and compare its labels with the
// server's results, while others only calculate with the tables and never open the lobby. A reward
// or product names a chest only indirectly: `Practice::ChestFor` turns its ID and an arena into
// the actual chest, so the same reward is checked in several arenas. This helper returns an empty
// text when no chest popup is shown, which then fails the comparison.
static std::string ItemCountText() {
    const Ref<PanelBoxPopup> box = PrefabManager::Shown<PanelBoxPopup>();
    return box ? Read(FindByField(box, "labelTotalItemCount")) : "";
}
// Adds up amounts, not entries: two equipment entries with the values 3 and 4 give 7. The result
// is 0 if the type doesn't occur.
static int64_t SumOf(const CChestRewardInfo& content, EItemType type) {
    int64_t sum = 0;
    for (const CRewardItem& item : content.RewardItems)
        if (item.ItemType == type) sum += item.ItemValue;
    return sum;
}

TEST(PromisesToPlayers, EachChestHoldsWhatItShows) {
    ServedHome home;
    ASSERT_TRUE(home.GoHome());
    for (const CRefChestInfo& chest : DataManager::DicRefChestInfo()) {
        SCOPED_TRACE(chest.ChestID);
        OpenPopup<PanelBoxPopup>([&](PanelBoxPopup& box) { box.SetInfo(chest.ChestID, PanelBoxPopup::Type::CONFIRM); });
        const Ref<PanelBoxPopup> box = PrefabManager::Shown<PanelBoxPopup>();
        // The label can contain thousands separators, so "1,200" must become "1200" before it is
        // parsed.
        std::string leastGold = Read(FindByField(box, "labelMinGold"));
        std::erase(leastGold, ',');
        // The content is random, so one draw proves little. In each of the 20 draws the number of
        // cards must match exactly, whereas the gold only has to reach the minimum shown.
        for (int attempt = 0; attempt < 20; ++attempt) {
            const CChestRewardInfo content = Practice::RandomChestContent(chest.ChestID);
            EXPECT_EQ(ItemCountText(), Format("x{0}", SumOf(content, EItemType::Equip)));
            EXPECT_GE(SumOf(content, EItemType::Gold), Parse<int64_t>(leastGold).value_or(0));
        }
        // Closes the popup at once, so that the next chest starts without it.
        box->OutNow();
    }
}

// The bonus is the number of cards that the same gems wouldn't buy in the first chest.
TEST(PromisesToPlayers, EachChestOnSaleHasTheBonusOnItsBadge) {
    ServedHome home;
    const auto chests = DataManager::GetRefShopProduct(EShopType::Chest);
    for (const CRefArena& arena : DataManager::DicRefArena())
        for (const CRefShopProduct_new* chest : chests) {
            const auto cardsIn = [&](const CRefShopProduct_new& product) {
                return DataManager::GetRefChestInfo(Practice::ChestFor(product.ItemID, arena.ArenaID))->TotalAmount;
            };
            // For example, if the first chest has 10 cards for 100 gems and this one 60 for 500,
            // the same gems would buy 10 * 500 / 100 = 50 cards there, which leaves a bonus of 10.
            // Compared with itself, the first chest gets 0.
            const CRefShopProduct_new& firstChest = *chests.front();
            EXPECT_GE(cardsIn(*chest) - cardsIn(firstChest) * chest->Cost / firstChest.Cost, chest->BonusRate)
                << chest->ID << " in arena " << arena.ArenaID;
        }
}

// Converts each kit's contents to gems, and compares them with the gems that the kit's price would buy.
TEST(PromisesToPlayers, EachKitOffersAtLeastTheValueOnItsBadge) {
    ServedHome home;
    // Returns the best amount per cost of the first pack and all packs up to `limit`. For gems, `limit` is a cost; for
    // gold, an amount.
    const auto bestAmountPerCost = [](EShopType type, double limit) {
        // Zero also means that no pack has counted yet. The first pack is therefore taken even
        // above the limit, which keeps the later division by this ratio from dividing by zero.
        double bestRatio = 0;
        for (const CRefShopProduct_new* pack : DataManager::GetRefShopProduct(type))
            if ((type == EShopType::Cash ? pack->Cost : pack->Amount) <= limit || bestRatio == 0)
                bestRatio = std::max(bestRatio, double(pack->Amount) / pack->Cost);
        return bestRatio;
    };
    for (const CRefShopPackage& kit : DataManager::DicRefShopPackage()) {
        SCOPED_TRACE(kit.PackageName);
        double cash = 0, gold = 0;
        for (const auto& [type, id, amount] : kit.Items()) {
            if (EItemType(type) == EItemType::Cash) cash += amount;
            if (EItemType(type) == EItemType::Gold) gold += amount;
            if (EItemType(type) == EItemType::Chest) {  // valued at the golden chest's price per card
                const int32_t goldenChestRewardID = 205;
                const auto cardCountOf = [](int32_t rewardID) {
                    return double(DataManager::GetRefChestInfo(Practice::ChestFor(rewardID, 103))->TotalAmount);
                };
                // If the golden chest cost 250 gems and held 50 cards, a chest with 100 cards
                // would count as 500 gems. Both counts are taken in arena 103 to be comparable.
                cash += DataManager::GetRefShopProduct(4002)->Cost * cardCountOf(id) / cardCountOf(goldenChestRewardID);
            }
            if (EItemType(type) != EItemType::Equip) continue;
            const CRefEquipInfo* item = DataManager::GetRefEquipInfo(id);
            const CRefWeapon* weapon = DataManager::GetRefWeapon(id);
            const CRefEquipCuration* cardPrice = DataManager::GetRefEquipCuration(item->Equiptype, item->Grade, 1);
            // A weapon with a price of its own is valued at that price. Other equipment, including
            // weapons whose cost is 0, takes the card price for its type and grade.
            const bool isStackable = weapon && weapon->Cost > 0;
            const auto currency = ECostType(isStackable ? weapon->CostType : cardPrice->CostType);
            (currency == ECostType::Gold ? gold : cash) +=
                double(isStackable ? weapon->Cost : cardPrice->Cost) * amount;
        }
        const CRefShopProduct_new* product = DataManager::GetRefShopProduct(kit.ID);
        // For example, 300 gems and 1000 gold at 10 gold per gem are worth 400 gems. If the kit's
        // price buys 200 gems, that is 200 percent, and a BonusRate of 20000 divided by 100 is
        // just reached.
        const double worthInGems = cash + gold / bestAmountPerCost(EShopType::Gold, gold),
                     cashForSamePrice = product->Cost * bestAmountPerCost(EShopType::Cash, product->Cost);
        EXPECT_GE(100 * worthInGems / cashForSamePrice, product->BonusRate / 100);
        if (const CRefUnlockOffer* offer = DataManager::GetRefUnlockOfferData(kit.ID)) {
            EXPECT_EQ(offer->Xvalue, product->BonusRate / 100);
        }
    }
}

// tests/practice/promised.cpp checks that winners get this.
TEST(PromisesToPlayers, TheHomeScreenShowsAMatchsStakes) {
    ServedHome home;
    ASSERT_TRUE(home.GoHome());
    // Selects the first arena explicitly, because the stakes below are those of that arena.
    home.screen->SetArena(0);
    const auto textOf = [&](const char* label) { return Read(FindByField(home.screen, label)); };
    EXPECT_EQ(textOf("labelEntryFeeSelect"), "10");
    EXPECT_EQ(textOf("labelRewardSelect"), "20");
    EXPECT_EQ(textOf("labelWinPointSelect"), "10");
    EXPECT_EQ(textOf("labelLosePointSelect"), "3");
}

TEST(PromisesToPlayers, RankingsShowTheChestThatTheyGive) {
    for (const int32_t arena : {101, 102, 103, 104, 105}) {
        ServedHome home;
        home.Account().maxArena = arena;
        ASSERT_TRUE(home.GoHome());
        const auto checkCardCount = [&](int32_t type, int32_t rewardID) {
            if (EItemType(type) != EItemType::Chest) return;
            // The popup gets the reward's ID, not a chest's, so it must find the chest for the
            // player's highest arena by itself.
            ShowRankRewardPopup(type, rewardID);
            const CRefChestInfo* chest = DataManager::GetRefChestInfo(Practice::ChestFor(rewardID, arena));
            EXPECT_EQ(ItemCountText(), Format("x{0}", chest->TotalAmount)) << arena << " " << rewardID;
            PrefabManager::Get<PanelBoxPopup>()->OutNow();
        };
        for (const auto& row : DataManager::DicRefGoldRushReward())
            checkCardCount(row.RewardItemType, row.RewardItemID);
        for (const int32_t rank : {1, 2}) {
            const auto* row = DataManager::GetRefLeagueDivisionReward(1, rank);
            checkCardCount(row->RewardItemType, row->RewardItemID);
        }
    }
}

TEST(PromisesToPlayers, SeasonRewardsTheRankThatItShowed) {
    for (const int64_t score : {30, 310, 370}) {
        ServedHome home;
        CRankingSeasonInfo league;
        for (const CRankingSeasonInfo& season : Practice::SeasonsAt(home.now))
            if (season.RankingType == ERankingType::League) league = season;
        Practice::Account& account = home.Account();
        account.seasons = {{ERankingType::League, league.SeasonNum, score}};
        // Among these five players alone, scores of 30 and 310 come second behind 340, and 370
        // comes first.
        for (const int64_t friendScore : {3, 4, 5, 340}) {
            Practice::Account& friendAccount = home.servers.accounts.Create("DE");
            friendAccount.seasons = {{ERankingType::League, league.SeasonNum, friendScore}};
            account.friends.push_back({.PID = friendAccount.PID});
        }
        // The list must contain the player, since the search result is used directly.
        const auto rankIn = [&](const std::vector<CRankingRecordInfo>& list) {
            return std::ranges::find(list, account.PID, &CRankingRecordInfo::PID)->Rank;
        };
        // Reads the rank one second before the season ends, then moves the clock to one second
        // after it, so that no score can change in between.
        home.now = league.EndTime + TimeSpan::OfSeconds(-1);
        const int32_t shownRank =
            rankIn(Practice::RankingOf(account, ERankingType::League, &home.servers.accounts).RankingRecordInfos);
        home.now = league.EndTime + TimeSpan::OfSeconds(1);
        Practice::Accounts& accounts = home.servers.accounts;
        for (const CSocialFriendInfo& info : account.friends)  // first ends the friends' seasons
            Practice::RefreshSeasons(*accounts.Find(info.PID), home.now, &accounts);
        Practice::RefreshSeasons(account, home.now, &accounts);
        EXPECT_EQ(rankIn(account.seasonResults.at(0).records), shownRank) << score;
    }
}

TEST(PromisesToPlayers, GiftBadgeCountsGiftsAndFriendsWhoCanGetOne) {
    ServedHome home;
    home.Account().friends = {{.PID = 1, .FacebookUserID = "300000000000001"}};
    ASSERT_TRUE(home.GoHome());
    EXPECT_EQ(home.menu->SocialBadge.labelBadge->text, "2")
        << "the badge must count the friend's gift and the friend who can get one";
    // This one call both accepts the friend's gift and sends one back, so both reasons for the
    // badge are gone and it must disappear.
    QueltoNetwork::Instance().RecvAndSendSocialGiftReq(1);
    home.Run(1);
    EXPECT_FALSE(home.menu->SocialBadge.objBadge->IsActive());
}
