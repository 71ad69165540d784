// Enumerations of the game's messages and tables. They are sent as int32, and numbers without a name are preserved.
#pragma once
#include "game/net/engine/enums.h"

namespace Quelto::Shared {

// Max is one past the last name, here 7, and is no server type. New names go right before it: one
// inserted further up would renumber those after it, which peers exchange by number.
enum class EServerType : int32_t { None, ServerManager, Launcher, Lobby, Battle, Community, Ranking, Max };
NAMES(EServerType, None, ServerManager, Launcher, Lobby, Battle, Community, Ranking, Max)

enum class EPlayerState : int32_t { Idle, WaitingMatching, RetryOpenChest, Battle, Max };
// No None here: 0 is Idle, so a value-initialized state already means something.
NAMES(EPlayerState, Idle, WaitingMatching, RetryOpenChest, Battle, Max)

enum class EBanReason : int32_t {
    None,
    Abuser,
    UseHack,
    BadManner,
    InappropriateProfileImage,
    InappropriateNickName,
    DealAccount,
    Refund
};
NAMES(EBanReason, None, Abuser, UseHack, BadManner, InappropriateProfileImage, InappropriateNickName, DealAccount,
      Refund)

enum class ETeam : int32_t { Invalid = -1, None, A, B };
// Counting continues from -1, giving None = 0, A = 1 and B = 2. Code that uses a team as an index
// has to rule out Invalid first.
NAMES(ETeam, Invalid, None, A, B)

enum class EGiftType : int32_t {
    None,
    System,
    RestorePurchase,
    InterlockFacebok,
    FacebookLike,
    Ranking,
    RefundEntryFee,
    PurchaseEvent,
    RestoreShopChest,
    Max
};
NAMES(EGiftType, None, System, RestorePurchase, InterlockFacebok, FacebookLike, Ranking, RefundEntryFee, PurchaseEvent,
      RestoreShopChest, Max)

enum class EItemType : int32_t { None, Cash, Gold, Trophy, Exp, Chest, Equip, Package, Max };
// ToRewardString writes these names and ToRewardItem looks them up, so renaming an entry makes
// earlier reward texts unreadable. IsMoney accepts just Cash and Gold.
NAMES(EItemType, None, Cash, Gold, Trophy, Exp, Chest, Equip, Package, Max)

enum class EEquipType : int32_t { None, Weapon, Helmet, Armor, Shield, Vehicle, Max };
NAMES(EEquipType, None, Weapon, Helmet, Armor, Shield, Vehicle, Max)

enum class EEquipSlot : int32_t {
    None,
    Weapon1,
    Weapon2,
    ThrowWeapon,
    Helmet,
    Armor,
    Shield,
    Vehicle,
    Consumable,
    Max
};
// Slots are not equipment types, and a cast between them goes wrong: Helmet is 4 here but 2 in
// EEquipType, where 4 is Shield.
NAMES(EEquipSlot, None, Weapon1, Weapon2, ThrowWeapon, Helmet, Armor, Shield, Vehicle, Consumable, Max)

enum class EEquipStat : int32_t {
    // Is 0, so a value-initialized stat reads as HP; there is neither None nor Max.
    HP,
    Attack,
    Defence,
    Durability,
    Absorption,
    MinMoveSpeed,
    MaxMoveSpeed,
    ShootingDelay,
    ReloadCooltime,
    HoldingTime,
    ReuseCooltime,
    RushSpeed,
    TouchHoldConsecutiveDelay,
    Magazine,
    ConsecutiveCount,
    ConsecutiveDelay,
    MovingCycle,
    MovingArea
};
NAMES(EEquipStat, HP, Attack, Defence, Durability, Absorption, MinMoveSpeed, MaxMoveSpeed, ShootingDelay,
      ReloadCooltime, HoldingTime, ReuseCooltime, RushSpeed, TouchHoldConsecutiveDelay, Magazine, ConsecutiveCount,
      ConsecutiveDelay, MovingCycle, MovingArea)

enum class EWeaponType : int32_t { Main = 1, Special, Melee, Throw, Consumable };
// Starts at 1; 0 has no name.
NAMES(EWeaponType, Main, Special, Melee, Throw, Consumable)

enum class EWeaponID : int32_t {
    // Counts up by one from here, so PhotonCannon is 1000026. A weapon inserted in between would
    // shift the IDs after it.
    Crossbow = 1000000,
    Shotgun,
    Axe,
    Rifle,
    Harpoon,
    FlameThrower,
    SpringPunch,
    ThreeWayBow,
    TwoRepeatingCrossbow,
    Gauntlet,
    Grenade,
    StunGrenade,
    OilGrenade,
    RocketLauncher,
    ThreeRepeatingCrossbow,
    TomatoGrenade,
    Vampire,
    TimerBomb,
    Bow,
    Revolver,
    Minigun,
    Firework,
    Twinbow,
    BaseballBat,
    Flail,
    ThunderHammer,
    PhotonCannon,
    // Starts a second range, which ends with Steroid = 6000003. IDs between the two ranges have no
    // name.
    Cleaner = 6000000,
    OctaneBooster,
    HighGlossyWax,
    Steroid
};
NAMES(EWeaponID, Crossbow, Shotgun, Axe, Rifle, Harpoon, FlameThrower, SpringPunch, ThreeWayBow, TwoRepeatingCrossbow,
      Gauntlet, Grenade, StunGrenade, OilGrenade, RocketLauncher, ThreeRepeatingCrossbow, TomatoGrenade, Vampire,
      TimerBomb, Bow, Revolver, Minigun, Firework, Twinbow, BaseballBat, Flail, ThunderHammer, PhotonCannon, Cleaner,
      OctaneBooster, HighGlossyWax, Steroid)

// Bit flags, which can be combined with `|`.
enum class EOpenChestOptions : int32_t { All = -1, None, Retry, ReduceOpenTime };
// All is -1, which has every bit set; Retry has the value 1 and ReduceOpenTime 2. The next flag
// needs an explicit 4, since plain counting would give 3, the combination of both.
NAMES(EOpenChestOptions, All, None, Retry, ReduceOpenTime)
constexpr EOpenChestOptions operator|(EOpenChestOptions a, EOpenChestOptions b) {
    // A scoped enum has no | of its own, hence the casts. Retry | ReduceOpenTime gives 1 | 2 = 3,
    // valid though unnamed; All combined with anything stays -1.
    return EOpenChestOptions(int32_t(a) | int32_t(b));
}

enum class EChestType : int32_t {
    None,
    Win,
    Free,
    Kill,
    Ranking,
    Shop,
    InterlockedFacebook,
    VideoAD,
    Tutorial,
    TrophyCollect,
    Etc,
    Max
};
NAMES(EChestType, None, Win, Free, Kill, Ranking, Shop, InterlockedFacebook, VideoAD, Tutorial, TrophyCollect, Etc, Max)

enum class EChestGrade : int32_t { None, Wooden, Bronze, Silver, Gold, Platinum, Diamond, Max };
NAMES(EChestGrade, None, Wooden, Bronze, Silver, Gold, Platinum, Diamond, Max)

enum class EChestRewardConditionType : int32_t { None, UnlockArenaID, ClearArenaID, ChestGrade, Max };
NAMES(EChestRewardConditionType, None, UnlockArenaID, ClearArenaID, ChestGrade, Max)

enum class ERewardConditionType : int32_t { None, UnlockArenaID, CurClearArenaID, ChestGrade, Max };
// Matches EChestRewardConditionType number for number, but 2 is named CurClearArenaID here and
// ClearArenaID there, so the names can't be exchanged as text.
NAMES(ERewardConditionType, None, UnlockArenaID, CurClearArenaID, ChestGrade, Max)

enum class EEquipGrade : int32_t { None, Normal, Rare, Epic, Legend, Max };
NAMES(EEquipGrade, None, Normal, Rare, Epic, Legend, Max)

enum class ERouletteType : int32_t { None, Free, Premium, Max };
NAMES(ERouletteType, None, Free, Premium, Max)

enum class ECostType : int32_t { None, Gold, Cash, Money, Max };
// Gold is 1 and Cash 2, the reverse of EItemType and EShopType, so convert by name, not with a
// cast.
NAMES(ECostType, None, Gold, Cash, Money, Max)

enum class EBattlePlayerState : int32_t { None, ReadyToStart, Battle, Escape, Dead, Rebirth, Max };
NAMES(EBattlePlayerState, None, ReadyToStart, Battle, Escape, Dead, Rebirth, Max)

enum class ERePurchase : int32_t { None, On, Off };
// Off is 2, not 0: a test for nonzero would take Off for On.
NAMES(ERePurchase, None, On, Off)

enum class EShopType : int32_t { None, Cash, Gold, Equip, Chest, Package, Throw, Consumable };
NAMES(EShopType, None, Cash, Gold, Equip, Chest, Package, Throw, Consumable)

enum class EPackageType : int32_t { None, SalesPromotion, UnlockOffer, Newbie };
NAMES(EPackageType, None, SalesPromotion, UnlockOffer, Newbie)

enum class EPurchaseStep : int32_t { None, VerifyReceipt, RewardProduct };
NAMES(EPurchaseStep, None, VerifyReceipt, RewardProduct)

enum class ESocialRewardType : int32_t { None, InterlockedFacebook, FacebookLike, Max };
NAMES(ESocialRewardType, None, InterlockedFacebook, FacebookLike, Max)

enum class EMatchGroup : int32_t { None, Starter, Beginner, Normal };
NAMES(EMatchGroup, None, Starter, Beginner, Normal)

enum class EStreak : int32_t { None, Winning, Losing };
NAMES(EStreak, None, Winning, Losing)

enum class ERankingType : int32_t { None, League, Global, GoldRush, Max };
NAMES(ERankingType, None, League, Global, GoldRush, Max)

enum class ERankingSeasonState : int32_t { None, Initialize, Ready, Running, End, Quiescence, NewSeason, Max };
NAMES(ERankingSeasonState, None, Initialize, Ready, Running, End, Quiescence, NewSeason, Max)

enum class EMissionType : int32_t {
    None,
    TotalKillCount,
    TotalPlayCount,
    TotalWinCount,
    CumulativeDamage,
    OpenChest,
    PlayRoulette,
    UseWeaponGrade,
    UseHelmetGrade,
    UseArmorGrade,
    UseVehicleGrade,
    UseWeapon,
    UseHelmet,
    UseArmor,
    UseVehicle,
    UseConsumableItem,
    UseThrowWeapon,
    DestorySupplyBox,
    Max
};
NAMES(EMissionType, None, TotalKillCount, TotalPlayCount, TotalWinCount, CumulativeDamage, OpenChest, PlayRoulette,
      UseWeaponGrade, UseHelmetGrade, UseArmorGrade, UseVehicleGrade, UseWeapon, UseHelmet, UseArmor, UseVehicle,
      UseConsumableItem, UseThrowWeapon, DestorySupplyBox, Max)

enum class EMissionState : int32_t { None, Progress, Completed };
NAMES(EMissionState, None, Progress, Completed)

enum class ERepeatType : int32_t { None, Minutely, Hourly, Daily, Monthly, Max };
NAMES(ERepeatType, None, Minutely, Hourly, Daily, Monthly, Max)

enum class EMarketType : int32_t { None, GooglePlay, AppStore };
// ToMarketType derives this from EStoreType and gives None for a store other than AOS and IOS.
NAMES(EMarketType, None, GooglePlay, AppStore)

enum class EPlayerConfig : int32_t { None, DisableViewEquip, OnPush, OnNightPush };
// Plain numbers, not flags: combining DisableViewEquip and OnPush would give 1 | 2 = 3, which is
// OnNightPush.
NAMES(EPlayerConfig, None, DisableViewEquip, OnPush, OnNightPush)

enum class ESocialGiftType : int32_t { None, Normal, InviteReward, Fake };
NAMES(ESocialGiftType, None, Normal, InviteReward, Fake)

enum class EClientPos : int32_t {
    None,
    PanelBattle,
    Shop,
    Inventory,
    Ranking,
    MatchSeraching,
    MatchSuccess,
    TutorialTwoShot,
    TutorialEscape,
    TutorialShield,
    TutorialAxe,
    BattleIntro,
    BattleInGame,
    BattleKill,
    BattleOutro,
    BattleResult,
    // Moving it up to the other tutorials would renumber the battle entries; at the end it is 16.
    TutorialDodge,
    TutorialCrown
};
NAMES(EClientPos, None, PanelBattle, Shop, Inventory, Ranking, MatchSeraching, MatchSuccess, TutorialTwoShot,
      TutorialEscape, TutorialShield, TutorialAxe, BattleIntro, BattleInGame, BattleKill, BattleOutro, BattleResult,
      TutorialDodge, TutorialCrown)

enum class EMatchMode : int32_t { CrownMode, KillMode };
// There is no None; both numbers, 0 and 1, are real modes.
NAMES(EMatchMode, CrownMode, KillMode)

// Server groups that run on a single developer's machine.
enum class ELocalServerGroupType : int32_t { LocalA = 100, LocalB, LocalC };
// These numbers must stay outside None to Max of EServerGroupType: IsLocalServerGroup tells the
// local groups by exactly that, and ToName then takes the name from here.
NAMES(ELocalServerGroupType, LocalA, LocalB, LocalC)

}  // namespace Quelto::Shared
