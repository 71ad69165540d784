// Row classes of the tables for missions, rankings, levels and the items of a new account.
#pragma once
#include "game/refdata/row.h"

namespace NORQ::ReferenceTable {

// MissionValueA: a grade or a weapon, if the mission needs one. MissionRewardValue: a chest's reward id.
struct CRefDailyMissionInfo : IReferenceTable {
    int32_t ID = 0, ArenaID = 0, MissionType = 0, MissionValueA = 0, MissionCount = 0, MissionRewardType = 0,
            MissionRewardValue = 0, MissionRewardAmount = 0, MissionProb = 0;
    std::string MissionTitleDesc, MissionDesc;
    FIELDS(ID, ArenaID, MissionType, MissionValueA, MissionCount, MissionRewardType, MissionRewardValue,
           MissionRewardAmount, MissionProb, MissionTitleDesc, MissionDesc)
};

struct CRefDailyMissionTypeProb : IReferenceTable {
    int32_t ID = 0, MissionType = 0, MissionTypeProb = 0;
    FIELDS(ID, MissionType, MissionTypeProb)
};

struct CRefLeagueDivision : IReferenceTable {
    int32_t DivisionID = 0;
    std::string DivisionName;
    int32_t PromotionRank = 0, DemotionRank = 0, Benefit = 0;
    std::string AssetID;
    FIELDS(DivisionID, DivisionName, PromotionRank, DemotionRank, Benefit, AssetID)
};

// RewardItemID: a chest's reward id, or the amount of money.
struct CRefLeagueDivisionReward : IReferenceTable {
    int32_t DivisionID = 0, BeginRank = 0, EndRank = 0, RewardItemType = 0, RewardItemID = 0;
    FIELDS(DivisionID, BeginRank, EndRank, RewardItemType, RewardItemID)
};

struct CRefGoldRushReward : IReferenceTable {
    int32_t ID = 0, BeginRank = 0, EndRank = 0, RewardItemType = 0, RewardItemID = 0;
    std::string NextRewardLocalKey;
    FIELDS(ID, BeginRank, EndRank, RewardItemType, RewardItemID, NextRewardLocalKey)
};

struct CRefGoldRushDivision : IReferenceTable {
    int32_t ID = 0, MinTrophy = 0, MaxTrophy = 0, PlayerCnt = 0;
    FIELDS(ID, MinTrophy, MaxTrophy, PlayerCnt)
};

// RepeatType: ERepeatType, the unit of RepeatDuration. SubType: ERankingType.
struct CRefRankingSeason : IReferenceTable {
    std::string RankingName;
    int32_t RepeatType = 0, RepeatDuration = 0;
    DateTime FirstSeasonTime;
    int32_t SubType = 0;
    FIELDS(RankingName, RepeatType, RepeatDuration, FirstSeasonTime, SubType)
};

struct CRefUserLevel : IReferenceTable {
    int32_t Level = 0, MaxExp = 0;
    FIELDS(Level, MaxExp)
};

struct CRefAccountdefault : IReferenceTable {
    int32_t ID = 0, Itemtype = 0, ItemID = 0, Amount = 0, IsEquiped = 0;
    FIELDS(ID, Itemtype, ItemID, Amount, IsEquiped)
};

}  // namespace NORQ::ReferenceTable
