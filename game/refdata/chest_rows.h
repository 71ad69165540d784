// Row classes of the tables for chests and their contents, the roulette and the trophy road.
#pragma once
#include "game/refdata/row.h"

namespace NORQ::ReferenceTable {

// OpenTime: minutes. OpenCost: cash for opening it at once. TotalAmount: number of cards and items. ItemAmount: how
// many of them are pieces of one item, drawn from ItemGroupID.
struct CRefChestInfo : IReferenceTable {
    int32_t ChestID = 0;
    std::string ChestName;
    int32_t ChestGrade = 0, ChestType = 0, OpenTime = 0, OpenCost = 0, RetryableCnt = 0, BaseRetryCost = 0,
            IncRetryCost = 0, CashGroupID = 0, GoldGroupID = 0, EquipGroupID = 0, ItemGroupID = 0, ItemAmount = 0,
            TotalAmount = 0, MinRareAmount = 0, MaxRareAmount = 0, MinEpicAmount = 0, MaxEpicAmount = 0,
            MinLegendAmount = 0, MaxLegendAmount = 0;
    std::string ChestAssetID, ChestIconID;
    FIELDS(ChestID, ChestName, ChestGrade, ChestType, OpenTime, OpenCost, RetryableCnt, BaseRetryCost, IncRetryCost,
           CashGroupID, GoldGroupID, EquipGroupID, ItemGroupID, ItemAmount, TotalAmount, MinRareAmount, MaxRareAmount,
           MinEpicAmount, MaxEpicAmount, MinLegendAmount, MaxLegendAmount, ChestAssetID, ChestIconID)
};

// A reward id can give a different chest in each arena (Condition). Ids 1 to 4 are the chests won in battles, by grade.
struct CRefChestRewardIDInfo : IReferenceTable {
    int32_t ChestRewardID = 0, ChestRewardConditionType = 0, Condition = 0, ChestID = 0;
    FIELDS(ChestRewardID, ChestRewardConditionType, Condition, ChestID)
};

struct CRefGoldProb : IReferenceTable {
    int32_t GoldGroupID = 0, Amount = 0, Prob = 0;
    FIELDS(GoldGroupID, Amount, Prob)
};

struct CRefCashProb : IReferenceTable {
    int32_t CashGroupID = 0, Amount = 0, Prob = 0;
    FIELDS(CashGroupID, Amount, Prob)
};

struct CRefItemProb : IReferenceTable {
    int32_t ItemGroupID = 0, ID = 0, Prob = 0;
    FIELDS(ItemGroupID, ID, Prob)
};

// The weights of the chests won in battles. ID: the arena.
struct CRefWinChestGrade : IReferenceTable {
    int32_t ID = 0, WoodenProb = 0, BronzeProb = 0, SilverProb = 0, GoldProb = 0, PlatinumProb = 0, DiamondProb = 0;
    FIELDS(ID, WoodenProb, BronzeProb, SilverProb, GoldProb, PlatinumProb, DiamondProb)
};

struct CRefRoulette : IReferenceTable {
    int32_t ID = 0, RouletteType = 0, CostType = 0, CostAmount = 0, RewardGroupID = 0;
    DateTime StartPromotionTime, EndPromotionTime;
    std::string AssetID;
    FIELDS(ID, RouletteType, CostType, CostAmount, RewardGroupID, StartPromotionTime, EndPromotionTime, AssetID)
};

struct CRefRouletteRewardGroup : IReferenceTable {
    int32_t ID = 0, ItemType = 0, ItemID = 0, ItemValue = 0, Prob = 0, PromotionFirstProb = 0, SortID = 0,
            AllPrizeSortID = 0;
    FIELDS(ID, ItemType, ItemID, ItemValue, Prob, PromotionFirstProb, SortID, AllPrizeSortID)
};

// ItemID: an item, or a chest's reward id.
struct CRefTrophyCollect : IReferenceTable {
    int32_t ID = 0, Trophycount = 0, Itemtype = 0, ItemID = 0, Amount = 0, BoxType = 0, OrderID = 0;
    FIELDS(ID, Trophycount, Itemtype, ItemID, Amount, BoxType, OrderID)
};

}  // namespace NORQ::ReferenceTable
