// All that the server remembers of one player. It is written to the accounts' file as it stands here.
#pragma once
#include <string>
#include <vector>

#include "game/net/protocol/shared_records.h"

namespace Practice {

struct FreeChests {
    int32_t count = 0;
    DateTime nextCharge;  // not set: all are there
    FIELDS(count, nextCharge)
};
struct KillChest {
    int32_t earnedToday = 0, kills = 0;
    DateTime nextRefresh;
    FIELDS(earnedToday, kills, nextRefresh)
};

struct Account {
    int64_t PID = 0;
    std::vector<std::string> keys;  // hashes of the access keys that open it, one a device
    std::string country;
    DateTime created, lastLogin;
    int64_t gold = 0, cash = 0;
    std::vector<CEquipInfo> equips;

    std::vector<CWinChestInfo> winChests;  // all slots, by number
    FreeChests freeChests;
    KillChest killChest;
    DateTime nextFreeRoulette;

    int32_t maxArena = 0;  // the highest unlocked one
    std::vector<CArenaRecordInfo> records;
    int32_t bestStreak = 0, streak = 0;
    std::vector<int32_t> trophyRewards;  // taken already
    int32_t offerArena = 0;              // of the unlock offer; 0: none
    DateTime offerEnd;

    CDailyMissionInfo missions;
    int32_t division = 1;
    CPrivacyPolicyInfo privacy;
    std::vector<CConfigInfo> config;
    FIELDS(PID, keys, country, created, lastLogin, gold, cash, equips, winChests, freeChests, killChest,
           nextFreeRoulette, maxArena, records, bestStreak, streak, trophyRewards, offerArena, offerEnd, missions,
           division, privacy, config)

    CEquipInfo* FindEquip(int32_t id);
    CArenaRecordInfo& Record(int32_t arena);  // made when missing
    int32_t Trophies() const;                 // of all arenas
};

}  // namespace Practice
