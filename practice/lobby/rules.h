// What time, battles and the tables do to an account.
#pragma once
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/rows.h"
#include "practice/accounts.h"

namespace Practice {

void FillNewAccount(Account& account);
void Refresh(Account& account, DateTime now);  // gives what has become due

// The pieces of Refresh.
void RefreshChests(Account& account, DateTime now);
void RefreshMissions(Account& account, DateTime now);
void RefreshSeasons(Account& account, DateTime now);
void RefreshSocialGifts(Account& account, DateTime now);
void RefreshVideoRewards(Account& account, DateTime now);

void AcceptOfferedChest(Account& account);
// What is in it is given, or offered where the player may have it filled anew.
CChestRewardInfo OpenFor(Account& account, EChestType type, int32_t slot, int32_t chestID);
void CountMission(Account& account, EMissionType type, int32_t count, int32_t item = 0);
void AddGift(Account& account, EGiftType type, EItemType item, int64_t id, int64_t amount, std::string comments = "");
// The fee of a match: kept apart until the match is over, given back as a gift when it never ends.
void PayStake(Account& account, int64_t room, int64_t gold);
void Refund(Account& account, int64_t room);
void BeginOffer(Account& account, int32_t arena);  // of the arena's package, for some time
void UnlockArenas(Account& account);               // that its trophies allow

// What both servers let a player do.
struct Purchase {
    EErrorCode Result{};
    std::optional<CChestRewardInfo> chest;  // was among the goods and is opened already
    std::vector<CPurchaseEventInfo> bonus;  // gifts that came with it
};
CPData_CheckIAPAck AllowPurchase(const Account& account, int32_t productID);  // in the store
Purchase Buy(const Accounts& accounts, Account& account, int32_t productID, const std::optional<CIAPInfo>& info);
std::optional<CChestRewardInfo> GiveProduct(Account& account, const CRefShopProduct_new& product);
EErrorCode ReceiveGift(Account& account, int64_t giftID, std::optional<CChestRewardInfo>& chest);
// Of the chest that was won while all slots were full. No answer: what was offered is accepted.
std::optional<CPData_OpenChestAck> OpenReservedChest(Account& account, EOpenChestOptions options);

std::vector<CRankingSeasonInfo> SeasonsAt(DateTime now);
std::vector<const Account*> FriendsOf(const Accounts& accounts, const Account& account);  // but for bots
CSearchRankingRecordInfo RankingOf(Account& account, ERankingType type, const std::vector<const Account*>& friends);
Season& SeasonOf(Account& account, ERankingType type);  // the running one
DateTime NextMidnight(DateTime now);
DateTime After(DateTime now, double seconds);
// A date set while the clock was ahead closes nothing for longer than it ever waits.
void Bound(DateTime& date, DateTime latest);

}  // namespace Practice
