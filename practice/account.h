// Everything that the server saves about a player. The database stores these fields as JSON.
#pragma once
#include <string>
#include <vector>

#include "core/rate_limit.h"
#include "game/net/protocol/shared_records.h"

namespace Practice {

constexpr int64_t FIRST_PLAYER_PID = 10001;  // bots have lower PIDs

struct FreeChests {
    int32_t count = 0;
    DateTime nextCharge;
    FIELDS(count, nextCharge)
};
struct KillChest {
    int32_t chances = 0;  // number of chests that can still be opened today
    int32_t kills = 0;
    DateTime nextRefresh;
    FIELDS(chances, kills, nextRefresh)
};
struct OfferedChest {  // an opened chest whose content the player may still pay to replace
    EChestType type{};
    int32_t slot = 0;
    CChestRewardInfo reward;  // without a ChestID if no chest is offered
    FIELDS(type, slot, reward)
};
struct DailyOffer {
    int32_t arena = 0;
    DateTime end;
    std::vector<CEquipCurationInfo> items;
    FIELDS(arena, end, items)
};
struct VideoRewards {
    int32_t arena = 0, count = 0;
    DateTime nextReset;
    FIELDS(arena, count, nextReset)
};
struct BoughtProduct {
    int32_t productID = 0, count = 0;
    FIELDS(productID, count)
};
struct Season {  // the player's score in one season
    ERankingType type{};
    int32_t number = 0;
    int64_t score = 0;
    int32_t division = 0;  // only for ended seasons: the league division
    FIELDS(type, number, score, division)
};
struct SeasonResult {  // an ended season's result that the player may not have seen yet
    ERankingType type{};
    int32_t before = 0, after = 0;  // league division before and after the season's end
    std::vector<CRankingRecordInfo> records;
    FIELDS(type, before, after, records)
};

struct PaidStake {  // entry fee of a match that isn't over
    int64_t room = 0, gold = 0;
    FIELDS(room, gold)
};

struct OpenMatch {     // a match to which a player can return
    int64_t room = 0;  // 0: none
    int32_t arena = 0;
};

struct Account {
    int64_t PID = 0;
    std::vector<std::string> keys, newKeys;  // hashes of the devices' access keys; newKeys: no login with them yet
    std::string country;
    DateTime created, lastLogin;
    int64_t gold = 0, cash = 0;
    int32_t exp = 0;
    std::vector<CEquipInfo> equips;

    std::vector<CWinChestInfo> winChests;  // one entry for each slot, even if it is empty
    OfferedChest offeredChest;
    int32_t reservedChest = 0;  // ID of the chest won in the last battle while all slots were full; 0: none
    DateTime latestMatch;       // start time of the latest match that has ended
    FreeChests freeChests;
    KillChest killChest;
    DateTime nextFreeRoulette;

    int32_t maxArena = 0;  // ID of the highest unlocked arena
    std::vector<CArenaRecordInfo> records;
    int32_t bestStreak = 0, streak = 0, losses = 0;  // victories in a row; `losses`: defeats in a row
    int32_t wonTrophies = 0;                         // total; defeats don't reduce it
    std::vector<int32_t> trophyRewards;              // IDs of the trophy road's rewards that the player has taken
    CDailyMissionInfo missions;
    int32_t division = 1;
    std::vector<Season> seasons;       // seasons that were running when the player was last in the lobby
    std::vector<Season> endedSeasons;  // kept for the results of players who return later
    std::vector<SeasonResult> seasonResults;
    std::vector<PaidStake> stakes;

    std::vector<BoughtProduct> bought;
    std::vector<std::string> receipts;  // the store's latest order IDs, so that no purchase is granted twice
    DailyOffer dailyOffer;
    int32_t offerArena = 0;  // the arena whose unlocking began the latest offer; 0: no offer yet
    DateTime offerEnd;
    VideoRewards videos;

    std::vector<CGiftInfo> gifts;
    int64_t lastGift = 0;  // ID of the latest gift
    std::string facebookID, firstName, lastName;
    std::vector<CSocialFriendInfo> friends;
    std::vector<CSocialGiftInfo> socialGifts;
    std::vector<ESocialRewardType> socialRewards;

    CPrivacyPolicyInfo privacy;
    std::vector<CConfigInfo> config;
    int32_t tutorialStep = 0;
    FIELDS(PID, keys, newKeys, country, created, lastLogin, gold, cash, exp, equips, winChests, offeredChest,
           reservedChest, latestMatch, freeChests, killChest, nextFreeRoulette, maxArena, records, bestStreak, streak,
           losses, wonTrophies, trophyRewards, missions, division, seasons, endedSeasons, seasonResults, stakes, bought,
           receipts, dailyOffer, offerArena, offerEnd, videos, gifts, lastGift, facebookID, firstName, lastName,
           friends, socialGifts, socialRewards, privacy, config, tutorialStep)
    RateLimit advertLimit{1.0 / 3, 10};  // adverts for gold or faster chests: one in 3 s, 10 at once; not saved

    CEquipInfo* FindEquip(int32_t id);
    const CEquipInfo* EquipIn(EEquipSlot slot) const;
    CWinChestInfo* FindWinChest(int32_t slot);  // null if the slot is empty
    CArenaRecordInfo& Record(int32_t arena);    // created if missing
    CArenaRecordInfo Totals() const;            // sums over all arenas, without LoseCnt
};

}  // namespace Practice
