// Row classes of the tables for arenas, their battles and the bots.
#pragma once
#include "game/refdata/row.h"

namespace NORQ::ReferenceTable {

// PlayingTime: seconds. A winner gets twice the entry fee. WinExp, LoseExp and RewardID are not shown to players.
struct CRefArena : IReferenceTable {
    int32_t ArenaID = 0, ArenaNumber = 0;
    std::string ArenaName;
    int32_t MaxTrophy = 0, UnlockTrophy = 0, WinTrophy = 0, LoseTrophy = 0, EntryFee = 0, WinExp = 0, LoseExp = 0;
    std::string ArenaAssetID, MainAssetID, EmblemRGB;
    int32_t PlayingTime = 0, VersusCondition = 0, RewardID = 0, AssetBundleGroupNum = 0;
    std::string MaterialIndex;
    int32_t CrownWinCnt = 0, Mode = 0;
    FIELDS(ArenaID, ArenaNumber, ArenaName, MaxTrophy, UnlockTrophy, WinTrophy, LoseTrophy, EntryFee, WinExp, LoseExp,
           ArenaAssetID, MainAssetID, EmblemRGB, PlayingTime, VersusCondition, RewardID, AssetBundleGroupNum,
           MaterialIndex, CrownWinCnt, Mode)
};

// BeginTime, EndTime: seconds left in the battle.
struct CRefBattleArea : IReferenceTable {
    int32_t ArenaID = 0, Distance = 0, Near = 0, Far = 0, BeginTime = 0, EndTime = 0, IsMove = 0;
    FIELDS(ArenaID, Distance, Near, Far, BeginTime, EndTime, IsMove)
    float BeginSeconds() const { return float(BeginTime); }
    float EndSeconds() const { return float(EndTime); }
    bool IsGradual() const { return IsMove != 0; }
};

// ID: the lower half of the bot's player ID.
struct CRefAIProfile : IReferenceTable {
    int32_t ID = 0;
    std::string Name, CountryCode, ImgAsset;
    FIELDS(ID, Name, CountryCode, ImgAsset)
};

// EffectValue: points of health, or another stat's change in 1/10000. ScoreHighProb, ScoreEqualProb, ScoreLowProb: the
// effect's weight for a team that is ahead, level or behind.
struct CRefSupplyBoxEffect : IReferenceTable {
    int32_t ID = 0, EffectID = 0, EffectDuration = 0, EffectValueType = 0, EffectValue = 0, ScoreHighProb = 0,
            ScoreEqualProb = 0, ScoreLowProb = 0;
    std::string DescriptionKey;
    int32_t TargetType = 0;
    std::string SupplyBoxIcon;
    FIELDS(ID, EffectID, EffectDuration, EffectValueType, EffectValue, ScoreHighProb, ScoreEqualProb, ScoreLowProb,
           DescriptionKey, TargetType, SupplyBoxIcon)
};

struct CRefFireworkPieceData : IReferenceTable {
    int32_t ID = 0, PieceID = 0;
    float Prob = 0;
    FIELDS(ID, PieceID, Prob)
};

// Xvalue: the percentage shown on the offer. The shop only shows it if the product has no BonusRate.
struct CRefUnlockOffer : IReferenceTable {
    int32_t ArenaID = 0, ProductID = 0;
    std::string OfferImageID;
    int32_t ActivePeriodHour = 0, ShowAgainRate = 0, ShowAgainCheckCNT = 0, Xvalue = 0;
    FIELDS(ArenaID, ProductID, OfferImageID, ActivePeriodHour, ShowAgainRate, ShowAgainCheckCNT, Xvalue)
};

struct CRefArenaMatchingRule : IReferenceTable {
    int32_t ID = 0, BaseMinTrophyOffset = 0, BaseMaxTrophyOffset = 0, WinMinTrophyOffset = 0, WinMaxTrophyOffset = 0,
            LoseMinTrophyOffset = 0, LoseMaxTrophyOffset = 0, LosingStreak = 0, MinMatchingUserCnt = 0,
            Region1RoomSearchingTime = 0, Region1WaitingUserTime = 0, Region2RoomSearchingTime = 0,
            Region2WaitingUserTime = 0;
    FIELDS(ID, BaseMinTrophyOffset, BaseMaxTrophyOffset, WinMinTrophyOffset, WinMaxTrophyOffset, LoseMinTrophyOffset,
           LoseMaxTrophyOffset, LosingStreak, MinMatchingUserCnt, Region1RoomSearchingTime, Region1WaitingUserTime,
           Region2RoomSearchingTime, Region2WaitingUserTime)
};

// Selects enemy bots by the player's EStreak (StatusType) and Contribution: 10000 * kills / (kills + deaths), with a
// divisor of at least 8. For teammates, MatePatternGroup adjusts both values first. AIGroupID: GroupID of the bots'
// patterns.
struct CRefAIMatching : IReferenceTable {
    int32_t ArenaID = 0, StatusType = 0, MinTrophy = 0, MaxTrophy = 0, MinContribution = 0, MaxContribution = 0,
            AIGroupID = 0;
    FIELDS(ArenaID, StatusType, MinTrophy, MaxTrophy, MinContribution, MaxContribution, AIGroupID)
};

// A bot's actions, equipment and targets. The probabilities are weights: AttackProb, HelpProb, GuardProb and
// IdleWaitingProb among its actions; HeadProb, BodyProb, VehicleProb and Miss among its shots.
struct CRefAIPattern : IReferenceTable {
    int32_t ID = 0, GroupID = 0, AttackProb = 0, HelpProb = 0, GuardProb = 0, IdleWaitingProb = 0, IdleMinWaiting = 0,
            IdleMaxWating = 0, Slot1Prob = 0, Slot2Prob = 0, Slot3Prob = 0, AimingMinTime = 0, AimingMaxTime = 0,
            Target1Prob = 0, Target2Prob = 0, Target3Prob = 0, HeadProb = 0, BodyProb = 0, VehicleProb = 0, Miss = 0,
            WeaponSlot1ID = 0, WeaponSlot1LV = 0, WeaponSlot2ID = 0, WeaponSlot2LV = 0, WeaponSlot3ID = 0,
            UsingHelmetID = 0, UsingHelmetLV = 0, UsingArmorID = 0, UsingArmorLV = 0, UsingShieldID = 0,
            UsingShieldLV = 0, UsingVehicleID = 0, UsingVehicleLV = 0;
    FIELDS(ID, GroupID, AttackProb, HelpProb, GuardProb, IdleWaitingProb, IdleMinWaiting, IdleMaxWating, Slot1Prob,
           Slot2Prob, Slot3Prob, AimingMinTime, AimingMaxTime, Target1Prob, Target2Prob, Target3Prob, HeadProb,
           BodyProb, VehicleProb, Miss, WeaponSlot1ID, WeaponSlot1LV, WeaponSlot2ID, WeaponSlot2LV, WeaponSlot3ID,
           UsingHelmetID, UsingHelmetLV, UsingArmorID, UsingArmorLV, UsingShieldID, UsingShieldLV, UsingVehicleID,
           UsingVehicleLV)
};

}  // namespace NORQ::ReferenceTable
