// Row classes of the tables for items that a player can own, their levels, and their offers in the shop and chests.
#pragma once
#include "game/refdata/row.h"

namespace NORQ::ReferenceTable {

// UsingLimit: uses per battle, 0 for no limit. Cost: for one piece. ZoomFactor: the field of view in degrees.
// xDampSmoothTime, yDampSmoothTime: 1/10000 s. Haveview: 1 hides the item from players who don't own it.
struct CRefWeapon : IReferenceTable {
    int32_t ID = 0;
    std::string WeaponName;
    int32_t ListSort = 0, Grade = 0, MaxLevel = 0, WeaponType = 0, AppearanceStage = 0, CostType = 0, Cost = 0,
            DamageType = 0, DamageRange = 0, UsingLimit = 0, ShootingCount = 0, ConsecutiveCount = 0,
            ConsecutiveDelay = 0, TouchHoldConsecutiveDelay = 0, ShootingDelay = 0, Magazine = 0, ReloadCooltime = 0,
            ZoomFactor = 0, HitAnimation = 0;
    std::string WeaponAssetID, WeaponIconID, Preview3DID;
    int32_t EscapeEnableWeapon = 0, HitEffectID = 0;
    std::string AimAssetID, WeaponDescrioptin, StatInfo1, StatInfo2, StatInfo3, StatInfo4, StatInfo5, StatInfo6,
        StatInfo7, StatInfo8, StatInfo9, StatInfo10, StatInfo11, StatInfo12;
    int32_t touchTimeMultiply = 0, xRotVelocityMultiply = 0, yRotVelocityMultiply = 0, xDampSmoothTime = 0,
            yDampSmoothTime = 0, AISearchingDistance = 0, AssetBundleGroupNum = 0, ReadyCooltime = 0, Haveview = 0,
            OriginalCost = 0;
    FIELDS(ID, WeaponName, ListSort, Grade, MaxLevel, WeaponType, AppearanceStage, CostType, Cost, DamageType,
           DamageRange, UsingLimit, ShootingCount, ConsecutiveCount, ConsecutiveDelay, TouchHoldConsecutiveDelay,
           ShootingDelay, Magazine, ReloadCooltime, ZoomFactor, HitAnimation, WeaponAssetID, WeaponIconID, Preview3DID,
           EscapeEnableWeapon, HitEffectID, AimAssetID, WeaponDescrioptin, StatInfo1, StatInfo2, StatInfo3, StatInfo4,
           StatInfo5, StatInfo6, StatInfo7, StatInfo8, StatInfo9, StatInfo10, StatInfo11, StatInfo12, touchTimeMultiply,
           xRotVelocityMultiply, yRotVelocityMultiply, xDampSmoothTime, yDampSmoothTime, AISearchingDistance,
           AssetBundleGroupNum, ReadyCooltime, Haveview, OriginalCost)
};

// An effect slot has a type (EEffectType), a condition (eWeaponActiveType), a duration, a target that nothing uses, and
// two values:
//   Knockback, KnockbackFromHitPosition   distance
//   ScreenBlank                           1 oil, 2 and 3 tomatoes, else white
//   EquipBomb                             size of the bomb's hit box. DamageUpToBomb: radius, damage of its explosion
//   DotDamage                             milliseconds between two hits; the duration is in seconds
//   HealByDotDamage                       share of that damage that heals the attacker, in 1/10000
//   MoveSpeedUp, DefenceUp, ShotAndReloadDelayDown, AttackUp   change in 1/10000
//   DivideDamage                          pattern of RefFireworkPieceData, damage of one spark
//   IncreaseStackCount                    hits until AttackUp applies
//   IncreaseAndResetStackCount            hits until MakeElectricShock starts, time limit between them in ms
//   MakeElectricShock                     damage. ChangeWeapon: ID and level of the weapon that replaces it
struct CRefWeaponLVup : IReferenceTable {
    int32_t ID = 0, CurrentLevel = 0, NextLevel = 0, LevelupGoldAmount = 0, LevelupCardAmount = 0, Attack = 0,
            EffectType1 = 0, EffectCondition1 = 0, EffectDuration1 = 0, EffectTarget1 = 0, EffectValue11 = 0,
            EffectValue12 = 0, EffectType2 = 0, EffectCondition2 = 0, EffectDuration2 = 0, EffectTarget2 = 0,
            EffectValue21 = 0, EffectValue22 = 0, EffectType3 = 0, EffectCondition3 = 0, EffectDuration3 = 0,
            EffectTarget3 = 0, EffectValue31 = 0, EffectValue32 = 0, EffectType4 = 0, EffectCondition4 = 0,
            EffectDuration4 = 0, EffectTarget4 = 0, EffectValue41 = 0, EffectValue42 = 0, EffectType5 = 0,
            EffectCondition5 = 0, EffectDuration5 = 0, EffectTarget5 = 0, EffectValue51 = 0, EffectValue52 = 0;
    FIELDS(ID, CurrentLevel, NextLevel, LevelupGoldAmount, LevelupCardAmount, Attack, EffectType1, EffectCondition1,
           EffectDuration1, EffectTarget1, EffectValue11, EffectValue12, EffectType2, EffectCondition2, EffectDuration2,
           EffectTarget2, EffectValue21, EffectValue22, EffectType3, EffectCondition3, EffectDuration3, EffectTarget3,
           EffectValue31, EffectValue32, EffectType4, EffectCondition4, EffectDuration4, EffectTarget4, EffectValue41,
           EffectValue42, EffectType5, EffectCondition5, EffectDuration5, EffectTarget5, EffectValue51, EffectValue52)
};

struct CRefShield : IReferenceTable {
    int32_t ID = 0, ListSort = 0;
    std::string ShieldName;
    int32_t Grade = 0, MaxLevel = 0, AppearanceStage = 0;
    std::string ShieldAssetID, ShieldIconID, Preview3DID, ShieldDescrioptin, StatInfo1, StatInfo2, StatInfo3, StatInfo4,
        StatInfo5, StatInfo6, StatInfo7, StatInfo8, StatInfo9, StatInfo10, StatInfo11, StatInfo12;
    int32_t AssetBundleGroupNum = 0, Haveview = 0;
    FIELDS(ID, ListSort, ShieldName, Grade, MaxLevel, AppearanceStage, ShieldAssetID, ShieldIconID, Preview3DID,
           ShieldDescrioptin, StatInfo1, StatInfo2, StatInfo3, StatInfo4, StatInfo5, StatInfo6, StatInfo7, StatInfo8,
           StatInfo9, StatInfo10, StatInfo11, StatInfo12, AssetBundleGroupNum, Haveview)
};

struct CRefShieldLVup : IReferenceTable {
    int32_t ID = 0, CurrentLevel = 0, NextLevel = 0, LevelupGoldAmount = 0, LevelupCardAmount = 0, Durability = 0,
            Cooltime = 0, HoldingTime = 0;
    FIELDS(ID, CurrentLevel, NextLevel, LevelupGoldAmount, LevelupCardAmount, Durability, Cooltime, HoldingTime)
};

struct CRefHelmet : IReferenceTable {
    int32_t ID = 0;
    std::string HelmetName;
    int32_t ListSort = 0, Grade = 0, MaxLevel = 0, AppearanceStage = 0;
    std::string HelmetAssetID, HelmetIconID, Preview3DID, HelmetDescrioptin, StatInfo1, StatInfo2, StatInfo3, StatInfo4,
        StatInfo5, StatInfo6, StatInfo7, StatInfo8, StatInfo9, StatInfo10, StatInfo11, StatInfo12;
    int32_t AssetBundleGroupNum = 0, Haveview = 0;
    FIELDS(ID, HelmetName, ListSort, Grade, MaxLevel, AppearanceStage, HelmetAssetID, HelmetIconID, Preview3DID,
           HelmetDescrioptin, StatInfo1, StatInfo2, StatInfo3, StatInfo4, StatInfo5, StatInfo6, StatInfo7, StatInfo8,
           StatInfo9, StatInfo10, StatInfo11, StatInfo12, AssetBundleGroupNum, Haveview)
};

struct CRefHelmetLVup : IReferenceTable {
    int32_t ID = 0, CurrentLevel = 0, NextLevel = 0, LevelupGoldAmount = 0, LevelupCardAmount = 0, Defence = 0, HP = 0,
            Durability = 0, Absorption = 0;
    FIELDS(ID, CurrentLevel, NextLevel, LevelupGoldAmount, LevelupCardAmount, Defence, HP, Durability, Absorption)
};

struct CRefArmor : IReferenceTable {
    int32_t ID = 0;
    std::string ArmorName;
    int32_t ListSort = 0, Grade = 0, MaxLevel = 0, AppearanceStage = 0;
    std::string ArmorAssetID, ArmorIconID, Preview3DID, ArmorDescrioptin, StatInfo1, StatInfo2, StatInfo3, StatInfo4,
        StatInfo5, StatInfo6, StatInfo7, StatInfo8, StatInfo9, StatInfo10, StatInfo11, StatInfo12;
    int32_t AssetBundleGroupNum = 0, Haveview = 0;
    FIELDS(ID, ArmorName, ListSort, Grade, MaxLevel, AppearanceStage, ArmorAssetID, ArmorIconID, Preview3DID,
           ArmorDescrioptin, StatInfo1, StatInfo2, StatInfo3, StatInfo4, StatInfo5, StatInfo6, StatInfo7, StatInfo8,
           StatInfo9, StatInfo10, StatInfo11, StatInfo12, AssetBundleGroupNum, Haveview)
};

struct CRefArmorLVup : IReferenceTable {
    int32_t ID = 0, CurrentLevel = 0, NextLevel = 0, LevelupGoldAmount = 0, LevelupCardAmount = 0, Defence = 0, HP = 0,
            HelpHP = 0, Durability = 0, Absorption = 0;
    FIELDS(ID, CurrentLevel, NextLevel, LevelupGoldAmount, LevelupCardAmount, Defence, HP, HelpHP, Durability,
           Absorption)
};

// Parts1Durability to Parts10Durability: the parts of eDamageParts from CAR_TIRE_FRONT on.
struct CRefVehicle : IReferenceTable {
    int32_t ID = 0, ListSort = 0;
    std::string VehicleName;
    int32_t Grade = 0, MaxLevel = 0, AppearanceStage = 0, Parts1Durability = 0, Parts2Durability = 0,
            Parts3Durability = 0, Parts4Durability = 0, Parts5Durability = 0, Parts6Durability = 0,
            Parts7Durability = 0, Parts8Durability = 0, Parts9Durability = 0, Parts10Durability = 0, AvoidSpeed = 0,
            AvoidArea = 0, RushSpeed = 0;
    std::string VehicleAssetID, VehicleIconID, Preview3DID, VehicleDescrioptin, StatInfo1, StatInfo2, StatInfo3,
        StatInfo4, StatInfo5, StatInfo6, StatInfo7, StatInfo8, StatInfo9, StatInfo10, StatInfo11, StatInfo12;
    int32_t AssetBundleGroupNum = 0, CarPacketInterval = 0;
    std::string VehicleType;
    int32_t Haveview = 0, DodgeDistance = 0, DodgeSpeed = 0, DodgeGaugeUsage = 0, DodgeGaugeRechargeAmount = 0,
            DodgeDelay = 0;
    FIELDS(ID, ListSort, VehicleName, Grade, MaxLevel, AppearanceStage, Parts1Durability, Parts2Durability,
           Parts3Durability, Parts4Durability, Parts5Durability, Parts6Durability, Parts7Durability, Parts8Durability,
           Parts9Durability, Parts10Durability, AvoidSpeed, AvoidArea, RushSpeed, VehicleAssetID, VehicleIconID,
           Preview3DID, VehicleDescrioptin, StatInfo1, StatInfo2, StatInfo3, StatInfo4, StatInfo5, StatInfo6, StatInfo7,
           StatInfo8, StatInfo9, StatInfo10, StatInfo11, StatInfo12, AssetBundleGroupNum, CarPacketInterval,
           VehicleType, Haveview, DodgeDistance, DodgeSpeed, DodgeGaugeUsage, DodgeGaugeRechargeAmount, DodgeDelay)
};

struct CRefVehicleLVup : IReferenceTable {
    int32_t ID = 0, CurrentLevel = 0, NextLevel = 0, LevelupGoldAmount = 0, LevelupCardAmount = 0, Defence = 0, HP = 0,
            MovingCycle = 0, MovingSpeedMin = 0, MovingSpeedMax = 0, MovingArea = 0, RushSpeed = 0, EffectType1 = 0,
            EffectCondition1 = 0, EffectDuration1 = 0, EffectTarget1 = 0, EffectValue11 = 0, EffectValue12 = 0;
    FIELDS(ID, CurrentLevel, NextLevel, LevelupGoldAmount, LevelupCardAmount, Defence, HP, MovingCycle, MovingSpeedMin,
           MovingSpeedMax, MovingArea, RushSpeed, EffectType1, EffectCondition1, EffectDuration1, EffectTarget1,
           EffectValue11, EffectValue12)
};

struct CRefEquipInfo : IReferenceTable {
    int32_t ID = 0, Equiptype = 0, Grade = 0, MaxLevel = 0, AppearanceStage = 0;
    FIELDS(ID, Equiptype, Grade, MaxLevel, AppearanceStage)
};

// Not a table row, despite its name: an item with the costs of its next level.
struct RefEquipInfo {
    std::string IconID, Name;
    int32_t ID = 0, Level = 0, Amount = 0, Grade = 0, UpgradePresetID = 0, UpgradeCost = 0, UpgradeCount = 0;
    bool IsMaxLevel = false;
    FIELDS(IconID, Name, ID, Level, Amount, Grade, UpgradePresetID, UpgradeCost, UpgradeCount, IsMaxLevel)
};

// Prices of the shop's daily offers: TryCount is the number of the purchase, from 1.
struct CRefEquipCuration : IReferenceTable {
    int32_t EquipType = 0, EquipGrade = 0, TryCount = 0, CostType = 0, Cost = 0;
    FIELDS(EquipType, EquipGrade, TryCount, CostType, Cost)
};

// The cards that a chest can contain. Prob is the row's weight in its group, as in most tables.
struct CRefEquipProb : IReferenceTable {
    int32_t EquipGroupID = 0, ID = 0, Prob = 0;
    FIELDS(EquipGroupID, ID, Prob)
};

}  // namespace NORQ::ReferenceTable
