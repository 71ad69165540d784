// Row classes of the tables for the shop's sections, products and packages, and for the rewards of video adverts.
#pragma once
#include <array>

#include "game/refdata/row.h"

namespace NORQ::ReferenceTable {

struct CRefShopSection : IReferenceTable {
    int32_t ID = 0;
    std::string SectionName;
    int32_t ShopType = 0, ViewOrder = 0;
    DateTime StartTime, EndTime;
    FIELDS(ID, SectionName, ShopType, ViewOrder, StartTime, EndTime)
};

struct CRefShopProduct : IReferenceTable {
    int32_t ID = 0, SectionID = 0;
    std::string ProductName;
    int32_t ViewOrder = 0, ItemType = 0, UnlockCondition = 0, OSDisplay = 0;
    std::string ProductID;
    int32_t CostType = 0, Cost = 0, BonusRate = 0, ShopTag = 0, ItemID = 0, Amount = 0, RePurchase = 0;
    DateTime StartTime, EndTime;
    int32_t ActivityDuration = 0;
    std::string IconAssetID, PopupAssetID, IconAssetID2;
    FIELDS(ID, SectionID, ProductName, ViewOrder, ItemType, UnlockCondition, OSDisplay, ProductID, CostType, Cost,
           BonusRate, ShopTag, ItemID, Amount, RePurchase, StartTime, EndTime, ActivityDuration, IconAssetID,
           PopupAssetID, IconAssetID2)
};

// The offers that the home screen's side button shows in turn. An UnlockOffer is for the player's newest arena.
enum class ERollingType : int32_t { None, UnlockOffer, Package };

// Cost: hundredths of the currency if sold for money. BonusRate: in 1/10000; for chests, the number of extra cards.
// ItemID: for chests, the reward id. RollingTime: seconds. ActivityDuration: hours until the offer begins again.
struct CRefShopProduct_new : IReferenceTable {
    int32_t ID = 0, SectionID = 0;
    std::string ProductName;
    int32_t ViewOrder = 0, ItemType = 0, UnlockCondition = 0, OSDisplay = 0;
    std::string ProductID;
    int32_t CostType = 0, Cost = 0, BonusRate = 0, ShopTag = 0, ItemID = 0, Amount = 0, RePurchase = 0;
    DateTime StartTime, EndTime;
    int32_t ActivityDuration = 0;
    std::string IconAssetID, PopupAssetID, IconAssetID2;
    int32_t RollingSort = 0, RollingTime = 0, RollingType = 0;
    std::string RollingImage, RollingLocalKey;
    bool HasRollingType(ERollingType type) const { return RollingType == int32_t(type); }
    FIELDS(ID, SectionID, ProductName, ViewOrder, ItemType, UnlockCondition, OSDisplay, ProductID, CostType, Cost,
           BonusRate, ShopTag, ItemID, Amount, RePurchase, StartTime, EndTime, ActivityDuration, IconAssetID,
           PopupAssetID, IconAssetID2, RollingSort, RollingTime, RollingType, RollingImage, RollingLocalKey)
};

// ID: the product that gives these items. A chest must be the last one: nothing is shown after it.
struct CRefShopPackage : IReferenceTable {
    int32_t ID = 0;
    std::string PackageName, PackageDescription;
    int32_t PackageType = 0, UnlockCondition = 0, Product1Type = 0, Product1ID = 0, Product1Amount = 0,
            Product2Type = 0, Product2ID = 0, Product2Amount = 0, Product3Type = 0, Product3ID = 0, Product3Amount = 0,
            Product4Type = 0, Product4ID = 0, Product4Amount = 0, Product5Type = 0, Product5ID = 0, Product5Amount = 0;
    FIELDS(ID, PackageName, PackageDescription, PackageType, UnlockCondition, Product1Type, Product1ID, Product1Amount,
           Product2Type, Product2ID, Product2Amount, Product3Type, Product3ID, Product3Amount, Product4Type, Product4ID,
           Product4Amount, Product5Type, Product5ID, Product5Amount)

    struct Item {
        int32_t type, id, amount;  // type 0 if unused
    };
    std::array<Item, 5> Items() const {
        return {{{Product1Type, Product1ID, Product1Amount},
                 {Product2Type, Product2ID, Product2Amount},
                 {Product3Type, Product3ID, Product3Amount},
                 {Product4Type, Product4ID, Product4Amount},
                 {Product5Type, Product5ID, Product5Amount}}};
    }
};

// RewardCnt: the video's number, from 1. IsOS: EOperatingSystem. IsPU: 1 if also offered to players who have paid.
struct CRefVideoAds : IReferenceTable {
    int32_t ArenaID = 0, RewardCnt = 0, ProductType = 0, ItemID = 0, Amount = 0, IsOS = 0, IsPU = 0;
    FIELDS(ArenaID, RewardCnt, ProductType, ItemID, Amount, IsOS, IsPU)
};

struct CRefPurchaseEvent : IReferenceTable {
    int32_t ID = 0;
    DateTime Startdate, Enddate;
    std::string ProductID;
    int32_t IsPurchase = 0, EventCountMax = 0, Itemtype = 0, ItemID = 0, Amount = 0;
    std::string DescriptionKey;
    FIELDS(ID, Startdate, Enddate, ProductID, IsPurchase, EventCountMax, Itemtype, ItemID, Amount, DescriptionKey)
};

}  // namespace NORQ::ReferenceTable
