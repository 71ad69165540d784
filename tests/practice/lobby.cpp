// Costs and results of requests to the lobby, over a real connection.
#include "game/refdata/data_manager.h"
#include "practice/lobby/rankings.h"
#include "tests/game/items.h"
#include "tests/practice/practice_world.h"

namespace {
using Practice::Account;
using LobbyServer = PracticeWorld;

// Returns a pointer into the given vector, or null if the ID isn't there. The vector must outlive
// the pointer.
const CEquipInfo* FindEquip(const std::vector<CEquipInfo>& equips, int id) {
    const auto found = std::ranges::find(equips, id, &CEquipInfo::ID);
    return found == equips.end() ? nullptr : &*found;
}

// The level costs 2 of the 4 cards and 20 of the 100 gold. The 2 cards left are too few for the
// next level, although 80 gold remain.
TEST_F(LobbyServer, ChargesCardsAndGoldForALevelUp) {
    Enter([](Account& account) {
        account.gold = 100;
        account.FindEquip(CROSSBOW)->Count = 4;
    });
    EXPECT_EQ(client->Ask<CPData_LevelUpEquipAck>(CPData_LevelUpEquipReq{.EquipID = CROSSBOW}).ErrorCode,
              EErrorCode::SUCCESS);
    const auto equips = client->Last<CPData_NotifyEquipInfo>()->Equips;
    ASSERT_EQ(equips.size(), 1u);  // only what has changed
    EXPECT_EQ(equips[0].Level, 2);
    EXPECT_EQ(equips[0].Count, 2);
    EXPECT_EQ(Gold(), 80);
    EXPECT_EQ(client->Ask<CPData_LevelUpEquipAck>(CPData_LevelUpEquipReq{.EquipID = CROSSBOW}).ErrorCode,
              EErrorCode::EQUIP_NOT_ENOUGH_CARD_COUNT);
}

TEST_F(LobbyServer, SwapsTheWeaponsOfBothSlotsAndRefusesOtherItems) {
    Enter();
    const auto attach = [&](EEquipSlot slot, int id) {
        return client->Ask<CPData_AttachEquipAck>(CPData_AttachEquipReq{.Slot = slot, .EquipID = id}).ErrorCode;
    };
    EXPECT_EQ(attach(EEquipSlot::Weapon1, AXE), EErrorCode::SUCCESS);
    // One request changes two items, and the record must contain both: the axe in its new slot and
    // the crossbow in the slot that became free.
    const auto equips = client->Last<CPData_NotifyEquipInfo>()->Equips;
    EXPECT_EQ(FindEquip(equips, AXE)->Slot, EEquipSlot::Weapon1);
    EXPECT_EQ(FindEquip(equips, CROSSBOW)->Slot, EEquipSlot::Weapon2);
    // The two refusals differ: a grenade can't be put into a weapon slot, while the other ID
    // belongs to no item of the player.
    EXPECT_EQ(attach(EEquipSlot::Weapon1, GRENADE), EErrorCode::EQUIP_FAILED_ATTACH);
    EXPECT_EQ(attach(EEquipSlot::Weapon1, 1000099), EErrorCode::EQUIP_NOT_FOUND_EQUIP);
}

TEST_F(LobbyServer, SellsGrenadesInPacksForGold) {
    Enter([](Account& account) { account.gold = 100000; });
    EXPECT_EQ(client->Ask<CPData_BuyWeaponAck>(CPData_BuyWeaponReq{.WeaponID = GRENADE, .BuyCount = 10}).Result,
              EErrorCode::SUCCESS);
    // BuyCount counts packs, not grenades: 10 packs bring the count to 30.
    EXPECT_EQ(client->Last<CPData_NotifyEquipInfo>()->Equips[0].Count, 30);
    EXPECT_LT(Gold(), 100000);
    // With a negative count, a price multiplied by it would become a gain, so the server has to
    // refuse it.
    EXPECT_NE(client->Ask<CPData_BuyWeaponAck>(CPData_BuyWeaponReq{.WeaponID = GRENADE, .BuyCount = -10}).Result,
              EErrorCode::SUCCESS);
}

// -- chests

TEST_F(LobbyServer, OpensAWonChestEarlyOnlyForCash) {
    // Follows a chest through its whole course: refused while locked, unlocked, opened early for
    // cash, drawn again for more cash, and finally accepted. Each step relies on the state that
    // the step before has left.
    Enter([](Account& account) {
        account.cash = 1000;
        for (CWinChestInfo& chest : account.winChests) chest.ChestID = 1;
    });
    using Option = EOpenChestOptions;
    // Slots in requests count from 1, while WinChestInfos counts from 0: slot 1 is entry 0.
    const auto openChest = [&](uint8_t slot, Option options) {
        return client->Ask<CPData_OpenChestAck>(
            CPData_OpenChestReq{.ChestType = EChestType::Win, .Slot = slot, .Options = options});
    };
    const auto unlockChest = [&](uint8_t slot) {
        return client->Ask<CPData_UnlockWinChestAck>(CPData_UnlockWinChestReq{.Slot = slot}).ErrorCode;
    };
    EXPECT_EQ(openChest(1, Option::Retry).ErrorCode, EErrorCode::CHEST_REMAIN_OPEN_TIME);
    EXPECT_EQ(unlockChest(1), EErrorCode::SUCCESS);
    // Unlocking only starts the waiting time. While it runs, no second chest can be unlocked.
    EXPECT_GT(client->Last<CPData_NotifyWinChestInfo>()->WinChestInfos[0].OpenTime, DateTime::UtcNow());
    EXPECT_EQ(unlockChest(2), EErrorCode::CHEST_ALREADY_EXIST_UNLOCKED_WIN_CHEST);

    // The options are flags. ReduceOpenTime pays for the remaining wait, and Retry holds the
    // contents back so that they can be drawn again.
    const auto openAck = openChest(1, Option::Retry | Option::ReduceOpenTime);
    ASSERT_EQ(openAck.ErrorCode, EErrorCode::SUCCESS);
    EXPECT_EQ(openAck.ChestRewardInfo->RemainRetryCnt, 2);
    // The slot is emptied at the opening, even though the contents haven't been accepted yet.
    EXPECT_EQ(client->Last<CPData_NotifyWinChestInfo>()->WinChestInfos[0].ChestID, 0);
    const auto money = client->Last<CPData_NotifyMoneyInfo>();
    EXPECT_EQ(money->Cash, 997);  // 1000 minus the chest's price; its contents aren't added yet

    const auto retryAck = openChest(1, Option::Retry);
    EXPECT_EQ(retryAck.ChestRewardInfo->RemainRetryCnt, 1);
    // The price of a retry is the one announced in the previous answer.
    EXPECT_EQ(client->Last<CPData_NotifyMoneyInfo>()->Cash, 997 - openAck.ChestRewardInfo->NextRetryCost);
    // Removes the earlier money records, so that the next Take can only find the one that follows
    // the acceptance.
    client->messages.clear();
    // Uses Send rather than Ask because accepting isn't answered with an OpenChestAck, as the last
    // check confirms.
    client->Send(CPData_OpenChestReq{.ChestType = EChestType::Win, .Slot = 1});  // adds the contents to the account
    const auto newMoney = client->Take<CPData_NotifyMoneyInfo>();
    // The gold must come from the second draw. Counting the first draw, or both, would fail here.
    EXPECT_EQ(newMoney->Gold, money->Gold + retryAck.ChestRewardInfo->RewardItems[0].ItemValue);
    EXPECT_TRUE(client->Take<CPData_NotifyEquipInfo>(0.2f));
    EXPECT_FALSE(client->Take<CPData_OpenChestAck>(0.2f));
}

TEST_F(LobbyServer, ShortensAChestsWaitAfterAnAdvert) {
    Enter([](Account& account) {
        account.winChests[0].ChestID = 304;
        // The first chest has 8 hours to wait, the second became ready a second ago.
        account.winChests[0].OpenTime = DateTime::UtcNow() + TimeSpan::OfSeconds(8 * 3600);
        account.winChests[1].ChestID = 1;
        account.winChests[1].OpenTime = DateTime::UtcNow() + TimeSpan::OfSeconds(-1);
    });
    EXPECT_EQ(client->Ask<CPData_ReduceOpenWinChestTimeAck>(CPData_ReduceOpenWinChestTimeReq{.Slot = 1}).ErrorCode,
              EErrorCode::SUCCESS);
    const DateTime openTime = client->Last<CPData_NotifyWinChestInfo>()->WinChestInfos[0].OpenTime;
    // The tolerance of 60 seconds covers the time that passes between setting up the account and
    // this check.
    EXPECT_NEAR((openTime - DateTime::UtcNow()).TotalSeconds(), 6 * 3600, 60);  // the advert saves 2 of 8 hours
    EXPECT_EQ(client->Ask<CPData_ReduceOpenWinChestTimeAck>(CPData_ReduceOpenWinChestTimeReq{.Slot = 2}).ErrorCode,
              EErrorCode::SUCCESS)
        << "a chest may become ready during the advert";
}

// The account has earned exactly one chest of each type. Opening it must use up the chance or the
// 10 kills, so the second try of each type is refused.
TEST_F(LobbyServer, OpensFreeChestsAndChestsForKillsOnlyWhenEarned) {
    Enter([](Account& account) {
        account.freeChests.count = 1;
        account.killChest.kills = 10;
    });
    const auto openChest = [&](EChestType type) {
        return client->Ask<CPData_OpenChestAck>(CPData_OpenChestReq{.ChestType = type}).ErrorCode;
    };
    EXPECT_EQ(openChest(EChestType::Free), EErrorCode::SUCCESS);
    EXPECT_EQ(client->Last<CPData_NotifyFreeChestInfo>()->ChanceCnt, 0);
    EXPECT_EQ(openChest(EChestType::Free), EErrorCode::CHEST_NOT_ENOUGH_FREE_CHEST_CHANCE_CNT);
    EXPECT_EQ(openChest(EChestType::Kill), EErrorCode::SUCCESS);
    EXPECT_EQ(client->Last<CPData_NotifyKillChestInfo>()->KillCnt, 0);
    EXPECT_EQ(openChest(EChestType::Kill), EErrorCode::CHEST_NOT_ENOUGH_KILL_CHEST_CHANCE_CNT);
}

TEST_F(LobbyServer, OffersOneFreeRouletteSpinADayAndMoreForCash) {
    Enter([](Account& account) { account.cash = 25; });
    const auto spin = [&](ERouletteType wheel) {
        return client->Ask<CPData_PlayRouletteAck>(CPData_PlayRouletteReq{.RouletteID = int32_t(wheel)});
    };
    const CRewardItem prize = spin(ERouletteType::Premium).RewardItem.value();
    // The premium spin costs 20 of the 25 cash. The prize can itself be cash, which then comes on
    // top of the remaining 5.
    EXPECT_EQ(client->Last<CPData_NotifyMoneyInfo>()->Cash,
              5 + (prize.ItemType == EItemType::Cash ? prize.ItemValue : 0));
    EXPECT_TRUE(spin(ERouletteType::Free).RewardItem);
    EXPECT_FALSE(client->Last<CPData_NotifyRouletteInfo>()->IsFreeChance);
    // The first free spin has used up the day's chance, so the next one is refused rather than
    // charged.
    EXPECT_EQ(spin(ERouletteType::Free).ErrorCode, EErrorCode::ROULETTE_HAVE_NOT_FREE_CHANCE);
}

// -- the shop

TEST_F(LobbyServer, SellsGoldForCash) {
    Enter([](Account& account) {
        account.gold = 1000;
        account.cash = 15;
    });
    const auto buy = [&] { return client->Ask<CPData_BuyProductAck>(CPData_BuyProductReq{.ProductID = 2001}).Result; };
    EXPECT_EQ(buy(), EErrorCode::SUCCESS);
    const auto money = client->Last<CPData_NotifyMoneyInfo>();
    EXPECT_EQ(money->Gold, 1200);
    EXPECT_EQ(money->Cash, 5);
    EXPECT_EQ(buy(), EErrorCode::NOT_ENOUGH_CASH);
}

// The order ID inside the receipt identifies a purchase, so sending the same receipt twice must
// not grant the cash twice.
TEST_F(LobbyServer, GrantsEachStorePurchaseOnce) {
    Enter([](Account& account) { account.cash = 0; });
    const auto token = client->Ask<CPData_CheckIAPAck>(CPData_CheckIAPReq{.ProductID = 1002}).Token;
    ASSERT_FALSE(token.empty());
    const auto buy = [&](const std::string& receipt) {
        CIAPInfo info{.Token = token, .StoreType = EStoreType::AOS, .Receipt = receipt};
        return client->Ask<CPData_BuyProductAck>(CPData_BuyProductReq{.ProductID = 1002, .IAPInfo = info}).Result;
    };
    // The backslashes are part of the text, because this JSON is placed inside a string of the
    // outer JSON.
    const std::string orderJson = R"({\"orderId\":\"practice-1\",\"productId\":\"cash_500\"})";
    // Both failed attempts come before the valid one on purpose: a receipt that fails the check
    // must not use up its order ID, or the purchase below would be refused.
    EXPECT_EQ(buy("{\"PurchaseData\":\"" + orderJson + "\",\"Signature\":\"forged\"}"), EErrorCode::SHOP_VERIFY_FAILED);
    EXPECT_EQ(buy("no receipt"), EErrorCode::SHOP_VERIFY_FAILED);
    const std::string receipt = "{\"PurchaseData\":\"" + orderJson + "\",\"Signature\":\"practice\"}";
    EXPECT_EQ(buy(receipt), EErrorCode::SUCCESS);
    EXPECT_EQ(client->Last<CPData_NotifyMoneyInfo>()->Cash, 500);
    const auto bonus = client->Last<CPData_NotifyPurchaseEvent>();
    ASSERT_TRUE(bonus);
    EXPECT_EQ(buy(receipt), EErrorCode::SHOP_ALREADY_COMPELTED_PURCHASE);

    // The bonus for the purchase arrives as a gift and can also be received only once.
    const int64_t giftID = bonus->PurchaseEvents[0].GiftID;
    EXPECT_EQ(client->Ask<CPData_RecvGiftAck>(CPData_RecvGiftReq{.GiftID = giftID}).ErrorCode, EErrorCode::SUCCESS);
    EXPECT_GT(Gold(), 500);
    EXPECT_EQ(client->Ask<CPData_RecvGiftAck>(CPData_RecvGiftReq{.GiftID = giftID}).ErrorCode,
              EErrorCode::GIFT_BOX_NOT_EXIST_GIFT);
}

TEST_F(LobbyServer, SendsABoughtChestsContentWithThePurchase) {
    Enter([](Account& account) { account.cash = 500; });
    client->Ask<CPData_BuyProductAck>(CPData_BuyProductReq{.ProductID = 4002});
    // The time of 0 allows no further waiting: the chest's content must have arrived by the time
    // the purchase is answered.
    EXPECT_TRUE(client->Take<CPData_OpenChestAck>(0)->ChestRewardInfo);
}

// The game may have been closed before the player saw the content.
TEST_F(LobbyServer, ShowsAnOpenedChestAgainUntilItsContentIsAccepted) {
    Enter([](Account& account) { account.cash = 100; });
    client->Ask<CPData_BuyProductAck>(CPData_BuyProductReq{.ProductID = 4001});
    const auto reward = client->Take<CPData_OpenChestAck>(0)->ChestRewardInfo;
    // Two logins show that viewing the content doesn't accept it: the gift is still there the
    // second time, and the gold is still 300.
    for (int logins = 0; logins < 2; ++logins) {
        Enter();
        const auto gifts = client->Last<CPData_NotifyGiftInfo>()->GiftInfos;
        ASSERT_EQ(gifts.size(), 1u);
        EXPECT_EQ(Gold(), 300);
        client->Ask<CPData_RecvGiftAck>(CPData_RecvGiftReq{.GiftID = gifts[0].GiftID});
        // Comparing the serialised bytes covers the whole reward at once. A chest drawn anew at
        // each login would differ.
        EXPECT_EQ(CBinaryConverter::Serialize(*client->Take<CPData_OpenChestAck>(0)->ChestRewardInfo),
                  CBinaryConverter::Serialize(*reward));
    }
    // A request without options accepts the content. Only now is the gold added, and the gift is
    // gone at the next login.
    client->Send(CPData_OpenChestReq{.ChestType = EChestType::Shop});  // accepts it
    EXPECT_EQ(client->Take<CPData_NotifyMoneyInfo>()->Gold, 300 + reward->RewardItems[0].ItemValue);
    Enter();
    EXPECT_TRUE(client->Last<CPData_NotifyGiftInfo>()->GiftInfos.empty());
}

TEST_F(LobbyServer, SellsEachDailyOfferThreeTimes) {
    // There is plenty of both currencies, so that a refusal can only come from the count.
    Enter([](Account& account) { account.gold = account.cash = 100000; });
    client->messages.clear();
    client->Send(C2LSProtocol::DailyOfferReq);
    const auto offer = client->Take<CPData_DailyOfferAck>();
    ASSERT_GE(offer->EquipCurations.size(), 3u);
    const int id = offer->EquipCurations[0].EquipID;
    // TryCount is the number of this purchase, not an amount. It must be the next in line: 2 is
    // refused before 1, and 4 is refused after the third.
    const auto buy = [&](int count) {
        return client
            ->Ask<CPData_BuyEquipAck>(CPData_BuyEquipReq{.EquipID = id, .UnlockArenaID = 101, .TryCount = count})
            .Result;
    };
    EXPECT_EQ(buy(2), EErrorCode::SHOP_OVER_DAILY_OFFER_COUNT);
    for (int i = 1; i <= 3; ++i) EXPECT_EQ(buy(i), EErrorCode::SUCCESS) << i;
    EXPECT_EQ(buy(4), EErrorCode::SHOP_OVER_DAILY_OFFER_COUNT);
}

// Otherwise an open shop would show the expired offer until the player taps it.
TEST_F(LobbyServer, SendsTheNextDailyOfferWithoutARequest) {
    Enter([](Account& account) {
        // This offer expires half a second later, while the test is already waiting for the next
        // one.
        account.dailyOffer = {
            101, DateTime::SteadyNow() + TimeSpan::OfSeconds(0.5), {{EEquipType::Shield, LID_SHIELD, 2}}};
    });
    const auto offer = client->Take<CPData_DailyOfferAck>();
    // The expired offer held a single item with a last value of 2. At least 3 items with a count
    // of 0 show that this is a new offer.
    ASSERT_GE(offer->EquipCurations.size(), 3u);
    EXPECT_EQ(offer->EquipCurations[0].BuyCount, 0);
}

// -- missions, trophies, seasons, videos

// The client shows nothing when a mission is exchanged, but announces each gift.
TEST_F(LobbyServer, SendsTheRewardOfAnExchangedMissionAsAGift) {
    Enter([](Account& account) {
        account.missions.Missions = {{.ID = 62, .Type = EMissionType::PlayRoulette, .State = EMissionState::Completed}};
        account.gold = 1000;
    });
    // Renewing a completed mission replaces it and still gives its reward. The chest lies among
    // the gifts, and receiving it adds the gold.
    EXPECT_EQ(client->Ask<CPData_RenewMissionAck>(CPData_RenewMissionReq{.MissionID = 62}).Result, EErrorCode::SUCCESS);
    const auto gifts = client->Last<CPData_NotifyGiftInfo>()->GiftInfos;
    ASSERT_EQ(gifts.size(), 1u);
    EXPECT_EQ(gifts[0].ItemType, EItemType::Chest);
    EXPECT_EQ(client->Ask<CPData_RecvGiftAck>(CPData_RecvGiftReq{.GiftID = gifts[0].GiftID}).ErrorCode,
              EErrorCode::SUCCESS);
    EXPECT_GT(Gold(), 1000);
}

TEST_F(LobbyServer, PaysForAMissionBeforeRemovingItFromTheList) {
    Enter([](Account& account) {
        using enum EMissionType;
        account.missions.Missions = {{.ID = 11, .Type = TotalKillCount, .State = EMissionState::Completed},
                                     {.ID = 21, .Type = TotalPlayCount, .State = EMissionState::Progress},
                                     {.ID = 51, .Type = OpenChest, .State = EMissionState::Progress}};
        account.gold = 1000;
    });
    const auto collectReward = [&] {
        return client->Ask<CPData_CollectMissionRewardAck>(CPData_CollectMissionRewardReq{.MissionID = 11}).Result;
    };
    const auto renewMission = [&](int64_t id) {
        return client->Ask<CPData_RenewMissionAck>(CPData_RenewMissionReq{.MissionID = int32_t(id)}).Result;
    };
    client->Send(CPData_CollectMissionRewardReq{.MissionID = 11});
    ASSERT_TRUE(client->Take<CPData_CollectMissionRewardAck>());
    // The reward of 120 gold is there as soon as the request is answered, while the list may still
    // contain the mission.
    EXPECT_EQ(Gold(), 1120);
    std::optional<CPData_NotifyDailyMissionInfo> missionInfo;
    // Skips lists that still have another number of missions. If none with 2 arrives in time, Take
    // returns nothing, the loop ends and the check below fails.
    do missionInfo = client->Take<CPData_NotifyDailyMissionInfo>();
    while (missionInfo && missionInfo->DailyMission->Missions.size() != 2);
    ASSERT_TRUE(missionInfo);
    // The mission is no longer in the list, so it can't be paid a second time.
    EXPECT_EQ(collectReward(), EErrorCode::MISSION_NOT_FOUND_MISSION);

    const auto& lastMission = missionInfo->DailyMission->Missions.back();
    EXPECT_EQ(renewMission(lastMission.ID), EErrorCode::SUCCESS);
    const auto newMissions = *client->Last<CPData_NotifyDailyMissionInfo>()->DailyMission;
    EXPECT_EQ(newMissions.RenewCount, 1);
    // The first exchange has raised RenewCount to 1, and a second one is refused.
    EXPECT_EQ(renewMission(newMissions.Missions.back().ID), EErrorCode::MISSION_CAN_NOT_CHANGE_MISSION);
}

// With 50 trophies, step 3 is reached and step 4 isn't. Step 3 can be collected although steps 1
// and 2 haven't been.
TEST_F(LobbyServer, PaysEachStepOfTheTrophyRoadOnce) {
    Enter([](Account& account) { account.Record(101).Trophy = 50; });
    const auto collectReward = [&](int step) {
        return client->Ask<CPData_RewardTrophyCollectAck>(CPData_RewardTrophyCollectReq{.RewardID = step}).Result;
    };
    EXPECT_EQ(collectReward(3), EErrorCode::SUCCESS);  // the reward of this step is a chest
    EXPECT_TRUE(client->Take<CPData_OpenChestAck>(0)->ChestRewardInfo);
    EXPECT_EQ(collectReward(3), EErrorCode::REWARD_ALREADY_RECVED_REWARD);
    EXPECT_EQ(collectReward(4), EErrorCode::REWARD_EXCEED_COUNT);
}

TEST_F(LobbyServer, OnlyOffersGiftsThatCanStillBeReceived) {
    Enter([](Account& account) {
        const DateTime yesterday = DateTime::SteadyNow() + TimeSpan::OfSeconds(-86400);
        // Both gifts expired a day ago and differ in their type, so the type alone decides which
        // one is still offered.
        account.gifts = {{.GiftID = 1, .GiftType = EGiftType::System, .ExpireTime = yesterday},
                         {.GiftID = 2, .GiftType = EGiftType::RefundEntryFee, .ExpireTime = yesterday}};
    });
    const auto gifts = client->Last<CPData_NotifyGiftInfo>()->GiftInfos;
    ASSERT_EQ(gifts.size(), 1u) << "a gift that the player has paid for must never expire";
    EXPECT_EQ(gifts[0].GiftID, 2);
}

TEST_F(LobbyServer, ChangesTheDivisionAndPaysByRankAfterASeason) {
    // The account has taken part in an old season with a score high enough for promotion, so the
    // login has to settle that season.
    Enter([](Account& account) { account.seasons = {{ERankingType::League, 1, 1000000}}; });
    const auto seasonResult = client->Take<CPData_NotifyPrevRankingSeasonResultInfo>();
    ASSERT_TRUE(seasonResult);
    EXPECT_EQ(seasonResult->PrevDivisionID, 1);
    EXPECT_EQ(seasonResult->CurDivisionID, 2);
    const auto gifts = client->Last<CPData_NotifyGiftInfo>()->GiftInfos;
    ASSERT_EQ(gifts.size(), 1u);
    EXPECT_EQ(gifts[0].Comments, "1,1,League");
    // Calls the ranking code directly, without the server, to compare its size with the tables.
    Account player;
    const auto ranking = Practice::RankingOf(player, ERankingType::League);
    const auto playerCount = int32_t(ranking.RankingRecordInfos.size());
    EXPECT_EQ(playerCount, 25);
    for (const CRefLeagueDivision& division : DataManager::DicRefLeagueDivision())
        EXPECT_LT(std::max(division.PromotionRank, division.DemotionRank), playerCount)
            << "the ranking must have enough players for these ranks";
}

TEST_F(LobbyServer, DemotesPlayersAfterAMissedSeason) {
    Enter([](Account& account) {
        account.division = 3;
        // The last value is 0 here, unlike in the test above. The player drops from division 3 to
        // 2 and gets no gift.
        account.seasons = {{ERankingType::League, 1, 0}};
    });
    EXPECT_EQ(client->Take<CPData_NotifyPrevRankingSeasonResultInfo>()->CurDivisionID, 2);
    EXPECT_TRUE(client->Last<CPData_NotifyGiftInfo>()->GiftInfos.empty());
}

// A saved account can name a division that the tables don't have. RefreshSeasons must turn 99 into
// 5, the last one, and is called directly here.
TEST_F(LobbyServer, MovesPlayersOfARemovedDivisionToTheLastOne) {
    Account player;
    player.division = 99;
    Practice::RefreshSeasons(player, DateTime::SteadyNow());
    EXPECT_EQ(player.division, 5);
}

TEST_F(LobbyServer, GivesAChestForTheFifthVideoOfADay) {
    Enter();
    for (int i = 1; i <= 5; ++i) {
        // Leftover messages of the previous round would satisfy the Take calls below.
        client->messages.clear();
        client->Send(C2LSProtocol::RewardVideoAdsReq);
        const auto answer = client->Take<CPData_RewardVideoAdsAck>();
        EXPECT_EQ(answer->Result, EErrorCode::SUCCESS);
        EXPECT_EQ(answer->RewardCnt, i);
        EXPECT_TRUE(client->Take<CPData_NotifyVideoAdsInfo>());
        // Doesn't wait any longer: by the time the video record has arrived, the chest must be
        // there too. In rounds 1 to 4 there must be none.
        EXPECT_EQ(bool(client->Take<CPData_OpenChestAck>(0)), i == 5);
    }
    client->Send(C2LSProtocol::RewardVideoAdsReq);
    EXPECT_EQ(client->Take<CPData_RewardVideoAdsAck>()->Result, EErrorCode::REWARD_EXCEED_COUNT);
}

// -- friends

TEST_F(LobbyServer, LetsFriendsExchangeGoldAndFindsLinkedAccounts) {
    Enter([](Account& account) { account.gold = 1000; });
    const CPData_InterlockFacebookReq linkRequest{.FacebookUserID = "300000000000000", .FacebookFirstName = "Robin"};
    EXPECT_EQ(client->Ask<CPData_InterlockFacebookAck>(linkRequest).InterlockedPlayerPID, login.PID);
    client->messages.clear();
    // The two Facebook IDs become two friends, whose gifts are waiting already. Their PIDs turn
    // out to be 1 and 2 below.
    client->Send(
        CPData_NotifySocialFriendFacebookInfo{.FriendFacebookUserIDs = {"300000000000001", "300000000000002"}});
    EXPECT_EQ(client->Take<CPData_NotifySocialFriendInfo>()->SocialFriendInfos.size(), 2u);
    EXPECT_EQ(client->Take<CPData_NotifySocialGiftInfo>()->SocialGiftInfos.size(), 2u);
    EXPECT_EQ(client->Take<CPData_NotifyGiftInfo>()->GiftInfos[0].GiftType, EGiftType::InterlockFacebok);

    // A FriendPID of -1 stands for all friends at once. Receiving from both adds 100 gold and
    // sends each of them a gift in return.
    const auto giftAck = client->Ask<CPData_RecvAndSendSocialGiftAck>(CPData_RecvAndSendSocialGiftReq{.FriendPID = -1});
    EXPECT_EQ(giftAck.RecvFriendPIDs, (std::vector<int64_t>{1, 2}));
    EXPECT_EQ(Gold(), 1100);
    EXPECT_EQ(client->Ask<CPData_SendSocialGiftAck>(CPData_SendSocialGiftReq{.SendFriendPIDs = {1}}).ErrorCode,
              EErrorCode::SOCIAL_NO_SENT_SOCIAL_GIFT);  // the friend has already been sent a gift

    // Imitates a second device with a fresh account. Linking it to the same Facebook user must
    // return the PID of the first account and a key that can log in to it.
    TestClient otherClient(server->Port());
    otherClient.Login();
    const auto linkAnswer = otherClient.Ask<CPData_InterlockFacebookAck>(linkRequest);
    EXPECT_EQ(linkAnswer.InterlockedPlayerPID, login.PID);
    EXPECT_EQ(TestClient(server->Port()).Login(login.PID, linkAnswer.AccessKey).ErrorCode, EErrorCode::SUCCESS);
}

TEST_F(LobbyServer, RequestsConsentWhereTheLawRequiresIt) {
    // Must be set before the player connects, since the login already sends the privacy record.
    server->SetCountry("DE");
    TestClient player(server->Port());
    player.Login();
    EXPECT_TRUE(player.Take<CPData_NotifyPrivacyPolicyInfo>()->PrivacyPolicy.IsEnablePrivacyPolicy);
    EXPECT_EQ(player.Ask<CPData_UpdatePrivacyPolicyAck>(CPData_UpdatePrivacyPolicyReq{}).Result, EErrorCode::SUCCESS);
    // After the player's answer, the server has to send the record again with the consent marked.
    EXPECT_TRUE(player.Take<CPData_NotifyPrivacyPolicyInfo>()->PrivacyPolicy.IsCheckPrivacyPolicy);
}

}  // namespace
