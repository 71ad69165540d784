// Rewards and sales of the lobby: missions, purchases, offers, and the advantages of higher leagues.
#include <map>
#include <set>

#include "core/flag.h"
#include "core/log.h"
#include "core/random.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/missions.h"
#include "practice/lobby/trophy_road.h"
#include "tests/game/items.h"
#include "tests/platform/full_disk.h"
#include "tests/practice/direct_servers.h"

namespace {

class Rewards : public DirectServerTest {
protected:
    // Refers to the server's own account and not to a copy, so tests can prepare its state and
    // read results without sending messages. The player must already have an account, because the
    // result of Find is dereferenced.
    Account& PlayerAccount() { return *servers->accounts.Find(login.PID); }
    using IsRestored = Flag<struct IsRestoredTag>;
    static constexpr IsRestored RESTORED_PURCHASE = true;
    // The receipt holds the purchase data as a string of JSON inside JSON, hence the escaped
    // quotes. It names order 1 of cash_500 whatever productID is; only the product ID and the
    // restore mark vary.
    CPData_BuyProductAck Buy(DirectClient& client, int productID, IsRestored isRestored = false) {
        const CIAPInfo info{.Token = "1",
                            .StoreType = EStoreType::AOS,
                            .Receipt = R"({"PurchaseData":"{\"orderId\":\"1\",\"productId\":\"cash_500\"}",)"
                                       R"("Signature":"practice"})",
                            .IsRestore = isRestored};
        return client.Ask<CPData_BuyProductAck>(CPData_BuyProductReq{.ProductID = productID, .IAPInfo = info});
    }
};

TEST_F(Rewards, BoughtChestsCountForMissionsAndTheirRewardsCanBeRolledAgain) {
    const auto client = Enter();
    PlayerAccount().cash = 5000;
    // Replaces the drawn missions with a single one, so that Missions[0] is known to be the one
    // that the purchase must complete.
    PlayerAccount().missions.Missions = {{.ID = 51, .Type = EMissionType::OpenChest, .State = EMissionState::Progress}};
    int32_t productID = 0;  // a chest whose contents can be drawn again
    // Searches the shop tables instead of naming a product, so the test survives changes to them.
    // The last match wins, and 0 means that no chest sold for gems can be drawn again.
    for (const CRefShopProduct_new& product : DataManager::DicRefShopProduct_new())
        if (EItemType(product.ItemType) == EItemType::Chest && ECostType(product.CostType) == ECostType::Cash &&
            DataManager::GetRefChestInfo(ChestFor(product.ItemID, 102))->RetryableCnt)
            productID = product.ID;
    ASSERT_TRUE(productID);
    EXPECT_EQ(Buy(*client, productID).Result, EErrorCode::SUCCESS);
    // The content comes as a separate message beside the answer to the purchase, so it is looked
    // up among the received messages.
    const auto firstAnswer = client->Last<CPData_OpenChestAck>();
    ASSERT_TRUE(firstAnswer && firstAnswer->ChestRewardInfo);
    // The number of further draws goes from 2 to 1 to 0 over the purchase and the two retries
    // below.
    EXPECT_EQ(firstAnswer->ChestRewardInfo->RemainRetryCnt, 2);
    EXPECT_EQ(PlayerAccount().missions.Missions[0].State, EMissionState::Completed);
    const auto secondAnswer = client->Ask<CPData_OpenChestAck>(
        CPData_OpenChestReq{.ChestType = EChestType::Shop, .Options = EOpenChestOptions::Retry});
    ASSERT_TRUE(secondAnswer.ChestRewardInfo);
    EXPECT_EQ(secondAnswer.ChestRewardInfo->RemainRetryCnt, 1);
    client->Ask<CPData_OpenChestAck>(
        CPData_OpenChestReq{.ChestType = EChestType::Shop, .Options = EOpenChestOptions::Retry});
    EXPECT_FALSE(PlayerAccount().offeredChest.reward.ChestID) << "the last content must be accepted at once";
}

TEST_F(Rewards, AChestWonWhileAllSlotsWereFullOpensOnce) {
    const auto lobbyClient = Enter();
    PlayerAccount().gold = PlayerAccount().cash = 5000;
    PlayerAccount().maxArena = 102;
    const auto battleClient = EnterBattle(*lobbyClient);
    // Stands for a chest that was won without a free slot; a battle to win it isn't needed.
    PlayerAccount().reservedChest = 3;
    const auto openChest = [&] {
        return battleClient->Ask<CPData_OpenReserveWinChestAck>(CPData_OpenReserveWinChestReq()).ChestRewardInfo;
    };
    const auto content = openChest();
    ASSERT_TRUE(content);
    EXPECT_EQ(content->ChestID, 3);
    // The chest is paid for with gems, once, at the price in its table row.
    EXPECT_EQ(PlayerAccount().cash, 5000 - DataManager::GetRefChestInfo(3)->OpenCost);
    for (int i = 0; i < 2; ++i)
        EXPECT_FALSE(openChest()) << "another request must accept the content instead of drawing again";
}

TEST_F(Rewards, AMissionOpensTheChestThatItShows) {
    const auto client = Enter();
    for (const CRefDailyMissionInfo& row : DataManager::DicRefDailyMissionInfo()) {
        if (EItemType(row.MissionRewardType) != EItemType::Chest) continue;
        // The player's highest arena stays at 103 for each row, while the expected chest is looked
        // up with the row's own arena. A server that used the player's arena instead would fail
        // for rows of another one.
        PlayerAccount().maxArena = 103;
        PlayerAccount().missions.Missions = {
            {.ID = row.ID, .Type = EMissionType(row.MissionType), .State = EMissionState::Completed}};
        EXPECT_EQ(
            client->Ask<CPData_CollectMissionRewardAck>(CPData_CollectMissionRewardReq{.MissionID = row.ID}).Result,
            EErrorCode::SUCCESS);
        // The answer to the request only has a result; the chest arrives in its own message. The
        // expected chest is the first in the arena's list for the row's reward value.
        EXPECT_EQ(client->Last<CPData_OpenChestAck>()->ChestRewardInfo->ChestID,
                  DataManager::GetArenaChestIDList(row.MissionRewardValue, row.ArenaID).at(0));
    }
}

TEST_F(Rewards, EachItemMissionCanBeFulfilledWithAnOwnedItem) {
    using enum EMissionType;
    // Links each type of equipment with its two kinds of missions, for one item and for a grade,
    // and with a rare item that the player is given for the test.
    const struct Kind {
        EEquipType type;
        EMissionType itemMission, gradeMission;
        int32_t rareItem;
    } kinds[] = {{EEquipType::Weapon, UseWeapon, UseWeaponGrade, RIFLE},
                 {EEquipType::Helmet, UseHelmet, UseHelmetGrade, VIKING_HELMET},
                 {EEquipType::Armor, UseArmor, UseArmorGrade, TYRE_ARMOUR},
                 {EEquipType::Vehicle, UseVehicle, UseVehicleGrade, CHOPPER}};
    // A fixed seed makes the days below draw the same missions in each run.
    Random::Seed(1);
    const auto client = Enter();
    Account& account = PlayerAccount();
    account.maxArena = 103;  // in higher arenas, missions can require rare items
    // Kept to undo the gifts of the previous pass; otherwise the player would own rare items of
    // several types at once.
    const std::vector<CEquipInfo> normalItems = account.equips;
    for (const Kind& rareKind : kinds) {  // the only kind of which the player owns a rare item
        account.equips = normalItems;
        GiveEquip(account, rareKind.rareItem, 1);
        GiveEquip(account, GRENADE, 5);
        std::set<std::pair<EMissionType, int32_t>> offeredMissions;
        // Emptying the missions makes RefreshMissions draw a new set each time, without moving the
        // clock. Many draws are needed because the test expects to see each possible mission at
        // least once.
        for (int day = 0; day < 500; ++day) {
            account.missions = {};
            RefreshMissions(account, DateTime::SteadyNow());
            // Loops over a copy, because the body overwrites the account's missions.
            for (const CMissionInfo& mission : std::vector(account.missions.Missions)) {
                const auto kind = std::ranges::find_if(kinds, [&](const Kind& someKind) {
                    return mission.Type == someKind.itemMission || mission.Type == someKind.gradeMission;
                });
                if (kind == std::end(kinds)) continue;
                // MissionValueA tells which item or grade the mission asks for. As a set,
                // offeredMissions counts a mission once, however many days offer it.
                offeredMissions.emplace(mission.Type,
                                        DataManager::GetRefDailyMissionInfo(int32_t(mission.ID))->MissionValueA);
                int fittingItems = 0;
                // Tries the owned items one after the other, each on a fresh copy of the mission.
                // An item that fits raises ProgressCount from 0 to 1 and another leaves it at 0,
                // so the sum is the number of fitting items.
                for (const CEquipInfo& item : account.equips) {
                    if (item.Type != kind->type || IsStackable(item.ID)) continue;  // grenades can run out
                    account.missions.Missions = {mission};
                    AdvanceMissions(account, mission.Type, 1, item.ID);
                    fittingItems += account.missions.Missions[0].ProgressCount;
                }
                // Without a fitting item the player could not fulfil the mission at all. A mission
                // for a grade may fit several items, one for an item exactly one.
                ASSERT_GE(fittingItems, 1) << NameOf(mission.Type) << " with " << rareKind.rareItem;
                if (mission.Type == kind->itemMission) {
                    ASSERT_EQ(fittingItems, 1) << "the mission must name one item";
                }
            }
        }
        EXPECT_EQ(offeredMissions.size(), 9u)
            << "there must be a mission for each item, each normal grade and the rare grade";
        EXPECT_TRUE(offeredMissions.contains({rareKind.gradeMission, int32_t(EEquipGrade::Rare)}));
    }
}

TEST_F(Rewards, ANewDayBringsNewMissionsAndKeepsUncollectedRewards) {
    const auto client = Enter();
    Account& account = PlayerAccount();
    account.maxArena = 101;
    for (int day = 0; day < 50; ++day) {
        ASSERT_EQ(account.missions.Missions.size(), 3u);
        // Inserting a type for the second time returns false, which reveals two missions of the
        // same type.
        std::set<EMissionType> types;
        for (const CMissionInfo& mission : account.missions.Missions) {
            EXPECT_TRUE(types.insert(mission.Type).second)
                << "there must be only one mission of type " << NameOf(mission.Type);
            EXPECT_EQ(DataManager::GetRefDailyMissionInfo(int32_t(mission.ID))->ArenaID, 101);
        }
        // The completed mission changes its place from day to day, but must be first after the
        // refresh: on day 1 the one at index 1 is completed, and then expected at index 0.
        CMissionInfo& completedMission = account.missions.Missions[size_t(day % 3)];
        completedMission.State = EMissionState::Completed;
        // The ID is copied because the refresh may replace the elements that completedMission
        // refers to.
        const int64_t completedID = completedMission.ID;
        // A used renewal, which the new day must give back.
        account.missions.RenewCount = 1;
        m_now = After(m_now, 86400);
        RefreshMissions(account, DateTime::SteadyNow());
        EXPECT_EQ(account.missions.RenewCount, 0);
        ASSERT_EQ(account.missions.Missions[0].ID, completedID);
        // Makes the kept mission replaceable again. Otherwise uncollected rewards would pile up,
        // and the mission completed on the next day would not be the only one to keep.
        account.missions.Missions[0].State = EMissionState::Progress;
    }
}

TEST_F(Rewards, MissionsForAnItemGradeCountOnlyItemsOfThatGrade) {
    const auto client = Enter();
    for (const CRefDailyMissionInfo& row : DataManager::DicRefDailyMissionInfo()) {
        if (EMissionType(row.MissionType) != EMissionType::UseWeaponGrade) continue;
        // One weapon of each grade: for a row that asks for rare weapons, the crossbow must leave
        // the progress at 0 and the rifle must raise it to 1.
        for (const auto& [weapon, grade] : {std::pair(CROSSBOW, EEquipGrade::Normal), {RIFLE, EEquipGrade::Rare}}) {
            PlayerAccount().missions.Missions = {
                {.ID = row.ID, .Type = EMissionType::UseWeaponGrade, .State = EMissionState::Progress}};
            AdvanceMissions(PlayerAccount(), EMissionType::UseWeaponGrade, 1, weapon);
            // The comparison gives a bool, which counts as 0 or 1 here.
            EXPECT_EQ(PlayerAccount().missions.Missions[0].ProgressCount, EEquipGrade(row.MissionValueA) == grade)
                << row.ID << " " << weapon;
        }
    }
}

TEST_F(Rewards, ARestoredPurchaseComesAsAGiftThatNeverExpires) {
    const auto buyer = Enter();
    EXPECT_EQ(Buy(*buyer, 1002, RESTORED_PURCHASE).Result, EErrorCode::SUCCESS);
    // The purchase succeeds, but its 500 gems are not paid out yet. They come when the gift is
    // collected, which makes 1500.
    EXPECT_EQ(PlayerAccount().cash, 1000);
    // Copied, because collecting the gift may change the list it comes from. The gift must exist,
    // as the result of the search is dereferenced.
    const CGiftInfo gift = *std::ranges::find(PlayerAccount().gifts, EGiftType::RestorePurchase, &CGiftInfo::GiftType);
    // Sixty days later the gift must still be there.
    m_now = After(m_now, 60 * 86400.0);
    EXPECT_EQ(buyer->Ask<CPData_RecvGiftAck>(CPData_RecvGiftReq{.GiftID = gift.GiftID}).ErrorCode, EErrorCode::SUCCESS);
    EXPECT_EQ(PlayerAccount().cash, 1500);
}

TEST_F(Rewards, ANewArenaGrantsItsNormalAndRareWeapons) {
    const auto client = Enter();
    const int32_t arena = PlayerAccount().maxArena + 1;
    // Only the best number of trophies is raised, not the present one: reaching the threshold once
    // must be enough to unlock the arena.
    PlayerAccount().Record(101).BestTrophy = DataManager::GetRefArena(arena)->UnlockTrophy;
    UnlockArenas(PlayerAccount());
    EXPECT_EQ(PlayerAccount().maxArena, arena);
    EXPECT_EQ(PlayerAccount().offerArena, arena);
    // Collects for each grade whether its weapons are owned. A set with only true means all of
    // them, only false means none, and both values mean that the arena granted just some.
    std::map<EEquipGrade, std::set<bool>> ownershipByGrade;
    for (const CRefWeapon& weapon : DataManager::DicRefWeapon())
        if (weapon.AppearanceStage == arena && !IsStackable(weapon.ID))
            ownershipByGrade[EEquipGrade(weapon.Grade)].insert(bool(PlayerAccount().FindEquip(weapon.ID)));
    // Makes sure that the loop below checks a granted and a withheld grade; with a grade missing
    // from the tables it could pass without testing anything.
    EXPECT_TRUE(ownershipByGrade.contains(EEquipGrade::Rare) && ownershipByGrade.contains(EEquipGrade::Epic));
    // Grades up to Rare must give {true}, and higher ones {false}.
    for (const auto& [grade, owned] : ownershipByGrade)
        EXPECT_EQ(owned, std::set{grade <= EEquipGrade::Rare}) << "grade " << int(grade);
}

// Earlier tables had other arenas and limits.
TEST_F(Rewards, OldAccountsKeepTheirTrophiesAndCanWinMore) {
    const auto client = Enter();
    Account& account = PlayerAccount();
    // The most trophies that all arenas together can hold, which caps the third case below.
    int32_t limit = 0;
    for (const CRefArena& arena : DataManager::DicRefArena()) limit += arena.MaxTrophy;
    // Trophies are listed from arena 101 upwards. In the first case, 700 trophies of one arena are
    // spread over several and unlock arena 104. In the third, 80 + 200 + 5000 = 5280 trophies
    // shrink to the limit, although the trophy road still counts 5280.
    const struct {
        std::vector<int32_t> trophies, bestTrophies;  // in each arena
        int32_t maxArena, newMaxArena, newTrophies;
    } cases[] = {
        {{700}, {700}, 101, 104, 700},
        {{0, 60}, {80, 120}, 102, 103, 60},
        {{80, 200, 5000}, {80, 200, 5000}, 103, 105, limit},
        {{0, 0, 500}, {0, 0, 500}, 103, 104, 500},  // without the records of two arenas
        {{}, {}, 103, 103, 0},
    };
    for (const auto& [trophies, bestTrophies, maxArena, newMaxArena, newTrophies] : cases) {
        SCOPED_TRACE(Format("{0} trophies", newTrophies));
        account.records.clear();
        account.maxArena = maxArena;
        // Starts at 0, so the expected number can only come from the conversion of the old
        // trophies.
        account.wonTrophies = 0;
        for (size_t i = 0; i < trophies.size(); ++i)
            account.records.push_back(
                {.ArenaID = 101 + int32_t(i), .BestTrophy = bestTrophies[i], .Trophy = trophies[i]});
        // Must be read before time passes, because the server then rewrites the records.
        const int32_t oldTrophies = account.Totals().Trophy;
        PassTime(1);
        EXPECT_EQ(account.maxArena, newMaxArena);
        EXPECT_EQ(account.Totals().Trophy, newTrophies);
        EXPECT_EQ(account.wonTrophies, oldTrophies) << "the trophy road must count all of them";
        for (const CRefArena& arena : DataManager::DicRefArena()) {
            // No arena may hold more than its maximum, and a best number may never be below the
            // present one.
            EXPECT_LE(account.Record(arena.ArenaID).Trophy, arena.MaxTrophy);
            EXPECT_LE(account.Record(arena.ArenaID).Trophy, account.Record(arena.ArenaID).BestTrophy);
        }
    }
}

TEST_F(Rewards, AnExpiredArenaOfferIsNotSold) {
    const auto client = Enter();
    const auto requestPurchase = [&](int productID) {
        return client->Ask<CPData_CheckIAPAck>(CPData_CheckIAPReq{.ProductID = productID}).Result;
    };
    EXPECT_EQ(requestPurchase(5101), EErrorCode::SUCCESS);
    // This offer isn't open to the player at all, in contrast to the one before.
    EXPECT_EQ(requestPurchase(5102), EErrorCode::SHOP_NOT_INAPP_PURCHASE_DATE);
    // A minute after the 48 hours of the offer a purchase still goes through; an hour later, at 49
    // hours and one minute, it is refused.
    m_now = After(m_now, 48 * 3600.0 + 60);
    EXPECT_EQ(requestPurchase(5101), EErrorCode::SUCCESS) << "the player may have opened the offer in time";
    m_now = After(m_now, 3600);
    EXPECT_EQ(requestPurchase(5101), EErrorCode::SHOP_NOT_INAPP_PURCHASE_DATE);
}

// Players see each card on its own, and then up to ten rewards on a page.
TEST_F(Rewards, NoChestTakesLongToOpen) {
    constexpr size_t MAX_REWARDS = 20;
    for (const CRefChestInfo& chest : DataManager::DicRefChestInfo())
        for (int i = 0; i < 50; ++i) {
            size_t count = 0;
            // Cards are shown one by one, so five cards of an item count as 5. A reward of another
            // type counts as 1, however large its value is.
            for (const CRewardItem& item : RandomChestContent(chest.ChestID).RewardItems)
                count += item.ItemType == EItemType::Equip ? size_t(item.ItemValue) : 1;
            ASSERT_LE(count, MAX_REWARDS) << "chest " << chest.ChestID;
        }
}

TEST_F(Rewards, ChestsOpenFasterInHigherLeagues) {
    const auto client = Enter();
    // Requests number the slots from 1, so this chest at index 0 is the one in slot 1.
    PlayerAccount().winChests[0].ChestID = 304;
    PlayerAccount().division = 5;
    client->Ask<CPData_UnlockWinChestAck>(CPData_UnlockWinChestReq{.Slot = 1});
    // The chest's 480 minutes are 28800 seconds, and division 5 takes a quarter off: 21600
    // seconds, or six hours. Two seconds of tolerance cover the time that the request takes.
    EXPECT_NEAR((PlayerAccount().winChests[0].OpenTime - m_now).TotalSeconds(), 480 * 60 * 0.75, 2);
}

TEST_F(Rewards, KillsCountTowardsChestsAgainOnTheNextDay) {
    const auto client = Enter();
    PlayerAccount().killChest.chances = 0;
    PlayerAccount().killChest.kills = 10;  // earlier server versions counted kills even without chances
    PassTime(1);
    // Without chances the player sees no kills, but the stored ten are not lost: the next day
    // brings new chances, and they show up again.
    EXPECT_EQ(client->Last<CPData_NotifyKillChestInfo>()->KillCnt, 0);
    m_now = After(m_now, 86400);
    PassTime(1);
    EXPECT_EQ(client->Last<CPData_NotifyKillChestInfo>()->KillCnt, 10);
}

// Each attempt writes to the disk and to the log.
TEST_F(Rewards, DueWhileTheDiskIsFullAreRetriedEveryTenSeconds) {
    const auto client = Enter();
    // The end of the daily offer is one of the two dates tested below, so the offer is requested
    // first.
    client->Send(C2LSProtocol::DailyOfferReq);
    int failureCount = 0;
    // Adds 1 for each error in the log and 0 for other entries. The handler refers to a local
    // variable, so it must be cleared before the test ends.
    OnLog.Set({nullptr, [&](const LogEntry& entry) { failureCount += entry.kind == ELog::Error; }});
    // Points into the live account, so that each date can be made due at once and then watched
    // while the server updates.
    for (const auto dueDate : {&PlayerAccount().missions.NextRefreshTime, &PlayerAccount().dailyOffer.end}) {
        *dueDate = m_now;
        failureCount = 0;
        {
            // The inner block ends the shortage before the final check, which needs a disk that
            // works.
            const FullDisk fullDisk(1);
            // A hundred updates, 0.25 seconds apart, cover 25 seconds. With a retry every ten
            // seconds that makes three attempts, at about 0, 10 and 20 seconds; a fourth failure
            // is left for a backup.
            for (int i = 0; i < 100; ++i, m_now = After(m_now, 0.25)) servers->lobby.Update();
        }
        EXPECT_LE(failureCount, 4) << "the server must not try to save all the time; one failure may be a backup's";
        // Ten seconds are enough for the next attempt, which succeeds and moves the date into the
        // future.
        PassTime(10);
        EXPECT_GT(*dueDate, m_now);
    }
    OnLog.Clear();
}

}  // namespace
