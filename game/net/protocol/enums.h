// Enumerations of the game's messages and tables. They are sent as int32, and numbers without a name are preserved.
#pragma once
#include "game/net/engine/enums.h"

namespace Quelto::Shared {

enum class EServerType : int32_t { None, ServerManager, Launcher, Lobby, Battle, Community, Ranking, Max };
NAMES(EServerType, None, ServerManager, Launcher, Lobby, Battle, Community, Ranking, Max)

enum class EPlayerState : int32_t { Idle, WaitingMatching, RetryOpenChest, Battle, Max };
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
NAMES(EEquipSlot, None, Weapon1, Weapon2, ThrowWeapon, Helmet, Armor, Shield, Vehicle, Consumable, Max)

enum class EEquipStat : int32_t {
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
NAMES(EWeaponType, Main, Special, Melee, Throw, Consumable)

enum class EWeaponID : int32_t {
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
NAMES(EOpenChestOptions, All, None, Retry, ReduceOpenTime)
constexpr EOpenChestOptions operator|(EOpenChestOptions a, EOpenChestOptions b) {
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
NAMES(ERewardConditionType, None, UnlockArenaID, CurClearArenaID, ChestGrade, Max)

enum class EEquipGrade : int32_t { None, Normal, Rare, Epic, Legend, Max };
NAMES(EEquipGrade, None, Normal, Rare, Epic, Legend, Max)

enum class EEffectType : int32_t {
    InPull = 1,
    ChangeWeapon,
    MakeFlame,
    Knockback,
    MakeStun,
    ScreenBlank,
    EquipBomb,
    DamageUpToBomb,
    DotDamage,
    HealByDotDamage,
    KnockbackFromHitPosition,
    MakeOil,
    ClearAbnormal = 14,
    MoveSpeedUp,
    DefenceUp,
    ShotAndReloadDelayDown,
    DivideDamage,
    IncreaseStackCount,
    AttackUp,
    IncreaseAndResetStackCount,
    MakeElectricShock,
    NotUsed,
    Explosion
};
NAMES(EEffectType, InPull, ChangeWeapon, MakeFlame, Knockback, MakeStun, ScreenBlank, EquipBomb, DamageUpToBomb,
      DotDamage, HealByDotDamage, KnockbackFromHitPosition, MakeOil, ClearAbnormal, MoveSpeedUp, DefenceUp,
      ShotAndReloadDelayDown, DivideDamage, IncreaseStackCount, AttackUp, IncreaseAndResetStackCount, MakeElectricShock,
      NotUsed, Explosion)

enum class EEffectAction : int32_t { None, Invoke, Release };
NAMES(EEffectAction, None, Invoke, Release)

enum class ERouletteType : int32_t { None, Free, Premium, Max };
NAMES(ERouletteType, None, Free, Premium, Max)

enum class ECostType : int32_t { None, Gold, Cash, Money, Max };
NAMES(ECostType, None, Gold, Cash, Money, Max)

enum class EHitTarget : int32_t { None, Ground, Player, SupplyBox, Max };
NAMES(EHitTarget, None, Ground, Player, SupplyBox, Max)

enum class EHitPart : int32_t { None, Head, Body, Shield, Vehicle, Max };
NAMES(EHitPart, None, Head, Body, Shield, Vehicle, Max)

enum class EBattlePlayerState : int32_t { None, ReadyToStart, Battle, Escape, Dead, Rebirth, Max };
NAMES(EBattlePlayerState, None, ReadyToStart, Battle, Escape, Dead, Rebirth, Max)

enum class EHelpGaugeState : int32_t { None, Charging, Abort, Complete };
NAMES(EHelpGaugeState, None, Charging, Abort, Complete)

enum class ERePurchase : int32_t { None, On, Off };
NAMES(ERePurchase, None, On, Off)

enum class EShopType : int32_t { None, Cash, Gold, Equip, Chest, Package, Throw, Consumable };
NAMES(EShopType, None, Cash, Gold, Equip, Chest, Package, Throw, Consumable)

enum class EPackageType : int32_t { None, SalesPromotion, UnlockOffer, Newbie };
NAMES(EPackageType, None, SalesPromotion, UnlockOffer, Newbie)

enum class EPurchaseStep : int32_t { None, VerifyReceipt, RewardProduct };
NAMES(EPurchaseStep, None, VerifyReceipt, RewardProduct)

enum class ESocialRewardType : int32_t { None, InterlockedFacebook, FacebookLike, Max };
NAMES(ESocialRewardType, None, InterlockedFacebook, FacebookLike, Max)

enum class ESupplyBoxState : int32_t { None, Appear, Disappear, Destroy, Max };
NAMES(ESupplyBoxState, None, Appear, Disappear, Destroy, Max)

enum class ESupplyBoxEffectType : int32_t {
    None,
    RecoveryHP,
    IncAttackSpeed,
    IncReloadSpeed,
    IncAttackPower,
    SuperPower,
    Invincible,
    IncDefense,
    Max
};
NAMES(ESupplyBoxEffectType, None, RecoveryHP, IncAttackSpeed, IncReloadSpeed, IncAttackPower, SuperPower, Invincible,
      IncDefense, Max)

enum class ESupplyBoxEffectTargetType : int32_t { None, Self, Team };
NAMES(ESupplyBoxEffectTargetType, None, Self, Team)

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

enum class EPlayerPart : int32_t { None, Head, Body, Vehicle, Max };
NAMES(EPlayerPart, None, Head, Body, Vehicle, Max)

enum class ERepeatType : int32_t { None, Minutely, Hourly, Daily, Monthly, Max };
NAMES(ERepeatType, None, Minutely, Hourly, Daily, Monthly, Max)

enum class EMarketType : int32_t { None, GooglePlay, AppStore };
NAMES(EMarketType, None, GooglePlay, AppStore)

enum class EPlayerConfig : int32_t { None, DisableViewEquip, OnPush, OnNightPush };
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
    TutorialDodge,
    TutorialCrown
};
NAMES(EClientPos, None, PanelBattle, Shop, Inventory, Ranking, MatchSeraching, MatchSuccess, TutorialTwoShot,
      TutorialEscape, TutorialShield, TutorialAxe, BattleIntro, BattleInGame, BattleKill, BattleOutro, BattleResult,
      TutorialDodge, TutorialCrown)

enum class EMatchMode : int32_t { CrownMode, KillMode };
NAMES(EMatchMode, CrownMode, KillMode)

// The result of a request. Negative values are failures of the server itself.
enum class EErrorCode : int32_t {
    INVALID = -300,
    UNKNOWN = -200,
    DATABASE_ERROR = -100,
    SUCCESS = 0,
    INVALID_SERVER_TYPE,
    LAUNCHER_IS_NOT_LAUNCH,
    LAUNCHER_IS_NOT_IDLE_STATE,
    ALREADY_LAUNCHED_SAME_BUILD_VERSION_SERVER,
    NOT_ENOUGH_USABLE_OPEN_PORT,
    NOT_EXIST_SERVER_MACHINE,
    NOT_EXIST_LAUNCHING_SERVER_PROCESS,
    NOT_MATCHED_SHUTDOWN_SERVER_INFO,
    ALREADY_REGISTED_ANOTHER_LAUNCHER,
    NOT_ALLOW_CONNECT_SERVER_TYPE,
    NO_CONNECTION_COMMUNITY_SERVER,
    NOT_EXIST_PLAYER_INFO,
    NOT_ENOUGH_GOLD,
    NOT_ENOUGH_CASH,
    NOT_FOUND_REFERENCE_TABLE,
    FAILED_CREATE_ITEM,
    NOT_ALLOW_PRE_VERISON_ON_MACHINE,
    MATCH_NOT_FOUND_WAITING_QUEUE = 1001,
    MATCH_DISABLED_WAITING_QUEUE,
    MATCH_NOT_FOUND_BATTLE_SERVER,
    MATCH_NOT_FOUND_LATENCY_TIME_INFO,
    MATCH_FAILED_TO_CREATE_ROOM,
    MATCH_CANCEL,
    MATCH_NOT_UNLOCK_ARENA,
    MATCH_NOT_EXIST_ARENA,
    MATCH_FAILED_REGIST,
    GIFT_BOX_NOT_EXIST_GIFT = 2001,
    GIFT_BOX_EXPIRED_GIFT,
    GIFT_BOX_NO_RECVED_GIFT = 2203,
    EQUIP_NOT_FOUND_EQUIP = 3001,
    EQUIP_MAX_LEVEL,
    EQUIP_NOT_ENOUGH_CARD_COUNT,
    EQUIP_FAILED_ATTACH,
    EQUIP_OVER_CONSUME_COUNT,
    EQUIP_ALREADY_INVOKED_EFFECT,
    SHOP_CAN_NOT_REPURCHASE = 4001,
    SHOP_NOT_FOUND_DAILY_OFFER,
    SHOP_OVER_DAILY_OFFER_COUNT,
    SHOP_NO_IAP_PRODUCT,
    SHOP_VERIFY_FAILED,
    SHOP_VERIFY_USED_RECEIPT,
    SHOP_EMPTY_TOKEN,
    SHOP_NOT_MATCHED_STORE,
    SHOP_NOT_INAPP_PURCHASE_DATE,
    SHOP_ALREADY_COMPELTED_PURCHASE,
    SHOP_EXIST_OPENING_CHEST,
    CHEST_NOT_ENOUGH_FREE_CHEST_CHANCE_CNT = 5001,
    CHEST_EMPTY_WIN_CHEST_SLOT,
    CHEST_REMAIN_OPEN_TIME,
    CHEST_NOT_EXIST_KILL_CHEST_ID,
    CHEST_NOT_ENOUGH_KILL_CHEST_CHANCE_CNT,
    CHEST_NOT_EXSIT_RESERVE_WIN_CHEST,
    CHEST_EXCEED_RETRY_CNT,
    CHEST_ALREADY_EXIST_RETRYING_CHEST,
    CHEST_IMPOSSIBLE_REDUCE_OPEN_WIN_CHEST,
    CHEST_ALREADY_UNLOCKED_WIN_CHEST,
    CHEST_UNAVAILABLE_UNLOCK_WIN_CHEST_VERSION,
    CHEST_NO_UNLOCKED_WIN_CHEST,
    CHEST_ALREADY_EXIST_UNLOCKED_WIN_CHEST,
    ROULETTE_HAVE_NOT_FREE_CHANCE = 6000,
    ROULETTE_SHOULD_USE_FREE_CHANCE,
    SOCIAL_REMAIN_SEND_GIFT_COOL_TIME = 7001,
    SOCIAL_REMAIN_RECV_GIFT_COOL_TIME,
    SOCIAL_NOT_EXIST_SOCIAL_GIFT,
    SOCIAL_EMPTY_SOCIAL_GIFT,
    SOCIAL_NOT_EXIST_SOCIAL_FRIEND,
    SOCIAL_NO_RECVED_SOCIAL_GIFT,
    SOCIAL_NO_SEND_SICIAL_FRIEND,
    SOCIAL_NO_SENT_SOCIAL_GIFT,
    SOCIAL_NOT_EXIST_INTERLOCKED_FACEBOOK_PLAYER,
    SOCIAL_ALREADY_RECVED_REWARD,
    RANKING_NOT_EXIST_RANKING_SEASON = 8001,
    RANKING_SEASON_IS_NOT_RUNNING,
    RANKING_NOT_REGISTER_PLAYER_LEAGUE_INFO,
    RANKING_NOT_EXIST_LEAGUE,
    MISSION_NOT_FOUND_MISSION = 9001,
    MISSION_CAN_NOT_COLLECT_REWARD,
    MISSION_CAN_NOT_CHANGE_MISSION,
    MISSION_FAILED_CHOOSE_MISSION,
    GDPR_NOT_PRIVACY_POLICY_COUNTRY = 10001,
    GDPR_NOT_TARGETED_AD_COUNTRY,
    GDPR_NOT_CAN_UPDATE_PRIVACY_INFO,
    REWARD_NOT_MATCHED_DATE = 11001,
    REWARD_EXCEED_COUNT,
    REWARD_REMAIN_COOLTIME,
    REWARD_ALREADY_RECVED_REWARD
};
NAMES(EErrorCode, INVALID, UNKNOWN, DATABASE_ERROR, SUCCESS, INVALID_SERVER_TYPE, LAUNCHER_IS_NOT_LAUNCH,
      LAUNCHER_IS_NOT_IDLE_STATE, ALREADY_LAUNCHED_SAME_BUILD_VERSION_SERVER, NOT_ENOUGH_USABLE_OPEN_PORT,
      NOT_EXIST_SERVER_MACHINE, NOT_EXIST_LAUNCHING_SERVER_PROCESS, NOT_MATCHED_SHUTDOWN_SERVER_INFO,
      ALREADY_REGISTED_ANOTHER_LAUNCHER, NOT_ALLOW_CONNECT_SERVER_TYPE, NO_CONNECTION_COMMUNITY_SERVER,
      NOT_EXIST_PLAYER_INFO, NOT_ENOUGH_GOLD, NOT_ENOUGH_CASH, NOT_FOUND_REFERENCE_TABLE, FAILED_CREATE_ITEM,
      NOT_ALLOW_PRE_VERISON_ON_MACHINE, MATCH_NOT_FOUND_WAITING_QUEUE, MATCH_DISABLED_WAITING_QUEUE,
      MATCH_NOT_FOUND_BATTLE_SERVER, MATCH_NOT_FOUND_LATENCY_TIME_INFO, MATCH_FAILED_TO_CREATE_ROOM, MATCH_CANCEL,
      MATCH_NOT_UNLOCK_ARENA, MATCH_NOT_EXIST_ARENA, MATCH_FAILED_REGIST, GIFT_BOX_NOT_EXIST_GIFT,
      GIFT_BOX_EXPIRED_GIFT, GIFT_BOX_NO_RECVED_GIFT, EQUIP_NOT_FOUND_EQUIP, EQUIP_MAX_LEVEL,
      EQUIP_NOT_ENOUGH_CARD_COUNT, EQUIP_FAILED_ATTACH, EQUIP_OVER_CONSUME_COUNT, EQUIP_ALREADY_INVOKED_EFFECT,
      SHOP_CAN_NOT_REPURCHASE, SHOP_NOT_FOUND_DAILY_OFFER, SHOP_OVER_DAILY_OFFER_COUNT, SHOP_NO_IAP_PRODUCT,
      SHOP_VERIFY_FAILED, SHOP_VERIFY_USED_RECEIPT, SHOP_EMPTY_TOKEN, SHOP_NOT_MATCHED_STORE,
      SHOP_NOT_INAPP_PURCHASE_DATE, SHOP_ALREADY_COMPELTED_PURCHASE, SHOP_EXIST_OPENING_CHEST,
      CHEST_NOT_ENOUGH_FREE_CHEST_CHANCE_CNT, CHEST_EMPTY_WIN_CHEST_SLOT, CHEST_REMAIN_OPEN_TIME,
      CHEST_NOT_EXIST_KILL_CHEST_ID, CHEST_NOT_ENOUGH_KILL_CHEST_CHANCE_CNT, CHEST_NOT_EXSIT_RESERVE_WIN_CHEST,
      CHEST_EXCEED_RETRY_CNT, CHEST_ALREADY_EXIST_RETRYING_CHEST, CHEST_IMPOSSIBLE_REDUCE_OPEN_WIN_CHEST,
      CHEST_ALREADY_UNLOCKED_WIN_CHEST, CHEST_UNAVAILABLE_UNLOCK_WIN_CHEST_VERSION, CHEST_NO_UNLOCKED_WIN_CHEST,
      CHEST_ALREADY_EXIST_UNLOCKED_WIN_CHEST, ROULETTE_HAVE_NOT_FREE_CHANCE, ROULETTE_SHOULD_USE_FREE_CHANCE,
      SOCIAL_REMAIN_SEND_GIFT_COOL_TIME, SOCIAL_REMAIN_RECV_GIFT_COOL_TIME, SOCIAL_NOT_EXIST_SOCIAL_GIFT,
      SOCIAL_EMPTY_SOCIAL_GIFT, SOCIAL_NOT_EXIST_SOCIAL_FRIEND, SOCIAL_NO_RECVED_SOCIAL_GIFT,
      SOCIAL_NO_SEND_SICIAL_FRIEND, SOCIAL_NO_SENT_SOCIAL_GIFT, SOCIAL_NOT_EXIST_INTERLOCKED_FACEBOOK_PLAYER,
      SOCIAL_ALREADY_RECVED_REWARD, RANKING_NOT_EXIST_RANKING_SEASON, RANKING_SEASON_IS_NOT_RUNNING,
      RANKING_NOT_REGISTER_PLAYER_LEAGUE_INFO, RANKING_NOT_EXIST_LEAGUE, MISSION_NOT_FOUND_MISSION,
      MISSION_CAN_NOT_COLLECT_REWARD, MISSION_CAN_NOT_CHANGE_MISSION, MISSION_FAILED_CHOOSE_MISSION,
      GDPR_NOT_PRIVACY_POLICY_COUNTRY, GDPR_NOT_TARGETED_AD_COUNTRY, GDPR_NOT_CAN_UPDATE_PRIVACY_INFO,
      REWARD_NOT_MATCHED_DATE, REWARD_EXCEED_COUNT, REWARD_REMAIN_COOLTIME, REWARD_ALREADY_RECVED_REWARD)

// Server groups that run on a single developer's machine.
enum class ELocalServerGroupType : int32_t { LocalA = 100, LocalB, LocalC };
NAMES(ELocalServerGroupType, LocalA, LocalB, LocalC)

}  // namespace Quelto::Shared
namespace Quelto::Protocol {
using namespace Quelto::Shared;
}
using namespace Quelto::Shared;
using namespace Quelto::Protocol;
