// Enumerations that are used throughout the game.
#pragma once
#include <cstdint>

#include "core/type_fwd.h"

namespace CommonDefine {

// The operating systems that a table row applies to.
enum class EOperatingSystem : int32_t { None, Android, iOS, All };
// GetRefLoginPopups tests a row's number for equality with All or GetOS(), not as flags, so a row
// with None matches no build.
NAMES(EOperatingSystem, None, Android, iOS, All)

enum class eWeaponEffectType : int32_t {
    NONE,
    PULL,
    CHANGE_WEAPON,
    FIRE,
    KNOCKBACK,
    STUN,
    SCREEN_MARKING,
    TARGETING_TIME,
    ADD_SPLASH_DAMAGE,
    CONTINUITY_DAMAGE,
    BLOODSUCKING,
    STOM_PUSH,
    OIL,
    // A value of its own (13), not a combination of KNOCKBACK (4) and STUN (5). In eRestriction
    // the same name is a combination of bits.
    KNOCKBACK_AND_STUN,
    ALL_CANCEL,
    MOVE_SPEED_UP,
    DEFANCE_UP,
    RELOAD_SPEED_UP,
    SHRAPNEL_ATTACK,
    STACK,
    BROKEN_CRITICAL,
    TIME_STACK,
    FETTER,
    COUNT
};
NAMES(eWeaponEffectType, NONE, PULL, CHANGE_WEAPON, FIRE, KNOCKBACK, STUN, SCREEN_MARKING, TARGETING_TIME,
      ADD_SPLASH_DAMAGE, CONTINUITY_DAMAGE, BLOODSUCKING, STOM_PUSH, OIL, KNOCKBACK_AND_STUN, ALL_CANCEL, MOVE_SPEED_UP,
      DEFANCE_UP, RELOAD_SPEED_UP, SHRAPNEL_ATTACK, STACK, BROKEN_CRITICAL, TIME_STACK, FETTER, COUNT)

// The condition that triggers a weapon's effect.
enum class eWeaponActiveType : int32_t {
    NONE,
    HIT,
    HIT_CHAR_BODY,
    HIT_CHAR_HEAD,
    HIT_CAR,
    HIT_OIL,
    HIT_FIRE,
    HIT_TARGET,
    RANGE,
    HIT_CAR_BODY_AND_CHAR_BODY,
    LAST_ATTACK,
    SUB,
    COLLISION,
    MAX_STACK,
    COUNT
};
NAMES(eWeaponActiveType, NONE, HIT, HIT_CHAR_BODY, HIT_CHAR_HEAD, HIT_CAR, HIT_OIL, HIT_FIRE, HIT_TARGET, RANGE,
      HIT_CAR_BODY_AND_CHAR_BODY, LAST_ATTACK, SUB, COLLISION, MAX_STACK, COUNT)

// Values of the columns EffectTarget. Neither client nor server acts on them.
enum class eWeaponOptionTarget : int32_t { NONE, HIT, ENEMY_ALL, ME, TEAM_ALL, ENEMY_RANGE, COUNT };
NAMES(eWeaponOptionTarget, NONE, HIT, ENEMY_ALL, ME, TEAM_ALL, ENEMY_RANGE, COUNT)

enum class eWeaponAttackType : int32_t { NONE, NORMAL, SPECIAL, MELEE, THROW, CONSUMABLE, COUNT };
// The order matters: DataManager::GetWeaponCount counts the rows whose type is below THROW (4), so
// a type added before THROW is counted as a weapon and one added after it is not.
NAMES(eWeaponAttackType, NONE, NORMAL, SPECIAL, MELEE, THROW, CONSUMABLE, COUNT)

// The consumables' item ids.
enum class eConsumableEffetType : int32_t { NONE, CLEANER = 6000000, OCTANE_BOOSTER, HIGHGLOSSY_WAX, STEROID, COUNT };
// Only CLEANER has a written value; the others follow as 6000001 to 6000003. COUNT is therefore
// 6000004, not the number of consumables.
NAMES(eConsumableEffetType, NONE, CLEANER, OCTANE_BOOSTER, HIGHGLOSSY_WAX, STEROID, COUNT)

// Ids of rows in RefSupplyBoxEffect.
enum class eSupplyEffectType : int32_t { NONE, HP = 7000000, ATTACK, SHOOTING_DELAY, RELOAD_COOLTIME, COUNT };
NAMES(eSupplyEffectType, NONE, HP, ATTACK, SHOOTING_DELAY, RELOAD_COOLTIME, COUNT)

// An item's kind: the first two digits of its id.
enum class eIDType : int32_t {
    // DataManager::IDToType gets these values by dividing an id by 100000: 6000002 gives 60,
    // CONSUMABLE. COUNT is just the number after it, 61.
    NONE,
    WEAPON = 10,
    HELMET = 20,
    ARMOR = 30,
    SHIELD = 40,
    VEHICLE = 50,
    CONSUMABLE = 60,
    COUNT
};
NAMES(eIDType, NONE, WEAPON, HELMET, ARMOR, SHIELD, VEHICLE, CONSUMABLE, COUNT)

enum class EquipGrade : int32_t { NONE, NORMAL, RARE, EPIC, LEGEND, COUNT };
NAMES(EquipGrade, NONE, NORMAL, RARE, EPIC, LEGEND, COUNT)

enum class eOutgameMenu : int32_t { None = -1, Shop, Equip, Battle, Rank, Gift, Count };
// With None at -1 the menus start at 0 and Count equals their number, 5. None must be ruled out
// before a value is used as an index.
NAMES(eOutgameMenu, None, Shop, Equip, Battle, Rank, Gift, Count)

enum class eBoost : int32_t { NONE = -1, SOUL, COUNT };
NAMES(eBoost, NONE, SOUL, COUNT)

enum class eBoostApplyType : int32_t { NONE, CHAR, CAR, ALL };
NAMES(eBoostApplyType, NONE, CHAR, CAR, ALL)

// Bit flags: a player's restrictions. Those in a `Damage` record have no effect, because the server decides.
enum class eRestriction : int32_t {
    NONE,
    STUN,
    KNOCKBACK,
    // Written out because counting on from KNOCKBACK would give 3, which means STUN and KNOCKBACK
    // together.
    WITH_WHITEOUT = 4,
    KNOCKBACK_AND_STUN = 3,
    // The combinations are 1 | 2 and 2 | 4. A new single flag needs the next free bit, 8; added
    // after this line without a written value it would become 7, all three flags at once.
    KNOCKBACK_WITH_WHITEOUT = 6
};
NAMES(eRestriction, NONE, STUN, KNOCKBACK, WITH_WHITEOUT, KNOCKBACK_AND_STUN, KNOCKBACK_WITH_WHITEOUT)

// Effects that are visible on a rider.
enum class eDebuff : int32_t { NONE = -1, POISON, FIRE, OIL, TOMATO, BUFF, STUN, COUNT };
NAMES(eDebuff, NONE, POISON, FIRE, OIL, TOMATO, BUFF, STUN, COUNT)

enum class eDamage : int32_t { CAR = 20, CAR_PART = 20, CHAR_BODY = 16, CHAR_HEAD = 24, SHIELD = 20 };
// CAR, CAR_PART and SHIELD share the value 20. A comparison cannot tell them apart, and a switch
// with cases for two of them does not compile.
NAMES(eDamage, CAR, CAR_PART, CHAR_BODY, CHAR_HEAD, SHIELD)

// What a rider can hold or use in battle.
enum class eCombatType : int32_t {
    NONE = -1,
    // The number of the first weapon differs between the enums: 0 here, in
    // eEquipmentWeaponSlotType and in eAccountEquipType, but 3 in eEquipmentListType and 4 in
    // eEquipmentType. Convert between them by name, not by a cast.
    WEAPON_1,
    WEAPON_2,
    WEAPON_3,
    SHIELD,
    DEATH_VIEW,
    FORCE_EQUIP_1,
    FORCE_EQUIP_2,
    FORCE_EQUIP_3,
    CONSUMABLE,
    COUNT
};
NAMES(eCombatType, NONE, WEAPON_1, WEAPON_2, WEAPON_3, SHIELD, DEATH_VIEW, FORCE_EQUIP_1, FORCE_EQUIP_2, FORCE_EQUIP_3,
      CONSUMABLE, COUNT)

enum class eCombatState : int32_t { None, From, To, Other, Count };
NAMES(eCombatState, None, From, To, Other, Count)

enum class eEquipmentListType : int32_t {
    None = -1,
    Helmet,
    Armor,
    Shield,
    Weapon_1,
    Weapon_2,
    Weapon_3,
    Vehicle,
    Count
};
NAMES(eEquipmentListType, None, Helmet, Armor, Shield, Weapon_1, Weapon_2, Weapon_3, Vehicle, Count)

enum class eEquipmentType : int32_t {
    NONE = -1,
    CAR,
    HELMET,
    ARMOR,
    SHIELD,
    WEAPON_1,
    WEAPON_2,
    WEAPON_3,
    DEATH_VIEW,
    FORCE_EQUIP,
    TOTAL
};
NAMES(eEquipmentType, NONE, CAR, HELMET, ARMOR, SHIELD, WEAPON_1, WEAPON_2, WEAPON_3, DEATH_VIEW, FORCE_EQUIP, TOTAL)

enum class eEquipmentWeaponSlotType : int32_t { None = -1, Weapon_1, Weapon_2, Weapon_3, Count };
NAMES(eEquipmentWeaponSlotType, None, Weapon_1, Weapon_2, Weapon_3, Count)

enum class ePhase : int32_t { INTRO, GAME, FATALITY, OUTRO, LOBBY, TOTAL };
NAMES(ePhase, INTRO, GAME, FATALITY, OUTRO, LOBBY, TOTAL)

// A player's side from the local player's view.
enum class Team : int32_t { USER, TEAM, ENEMY, TOTAL };
// Because the view is local, the same player can be TEAM on one device and ENEMY on another, so a
// value means nothing outside the client that set it.
NAMES(Team, USER, TEAM, ENEMY, TOTAL)

enum class eState : int32_t { IDLE, PULL, DEFENCE, RUSH, RELEASE, CELEMONY, DIED, TOTAL };
NAMES(eState, IDLE, PULL, DEFENCE, RUSH, RELEASE, CELEMONY, DIED, TOTAL)

// The values of weapons are their ids in RefWeapon.
enum class eWeaponType : int32_t {
    // Only the first id is written; the rest count on up to MINDGUN, 1000038. Inserting or
    // removing a weapon shifts the ids after it away from their rows in RefWeapon, so a new one
    // goes after MINDGUN and before SHIELD.
    CROSSBOW = 1000000,
    SHOTGUN,
    AXE,
    RIFLE,
    HARPOON,
    FLAME_THROWER,
    SPRING_PUNCH,
    THREE_WAY_BOW,
    REPEATING_CROSSBOW,
    SHOTGUN_GAUNTLET,
    GRENADE,
    CHAIN_GRENADE,
    OIL_GRENADE,
    ROCKET_LAUNCHER,
    REPEATING_CROSSBOW_2,
    TOMATO_GRENADE,
    VAMPIRE,
    WEAKENGUN,
    HANZO_BOW,
    REVOLVER,
    MINIGUN,
    FIREWORK,
    TWINBOW,
    BASEBALL_BAT,
    FLAIL,
    MJOLLNIR,
    PHOTONCANNON,
    GRENADE_MID,
    GRENADE_LARGE,
    FIREWORK_MID,
    FIREWORK_LARGE,
    ROCKETLAUNCHER_MID,
    ROCKETLAUNCHER_LARGE,
    GOLDEN_CROSSBOW,
    GOLDEN_AXE,
    GOLDEN_REVOLVER,
    GOLDEN_THREEWAYBOW,
    BOW,
    MINDGUN,
    // Counting restarts here, outside the range of ids: DEATH_VIEW is 1 and TOTAL 2. TOTAL is thus
    // not the number of weapons, and a zero value reads as SHIELD.
    SHIELD = 0,
    DEATH_VIEW,
    TOTAL
};
NAMES(eWeaponType, CROSSBOW, SHOTGUN, AXE, RIFLE, HARPOON, FLAME_THROWER, SPRING_PUNCH, THREE_WAY_BOW,
      REPEATING_CROSSBOW, SHOTGUN_GAUNTLET, GRENADE, CHAIN_GRENADE, OIL_GRENADE, ROCKET_LAUNCHER, REPEATING_CROSSBOW_2,
      TOMATO_GRENADE, VAMPIRE, WEAKENGUN, HANZO_BOW, REVOLVER, MINIGUN, FIREWORK, TWINBOW, BASEBALL_BAT, FLAIL,
      MJOLLNIR, PHOTONCANNON, GRENADE_MID, GRENADE_LARGE, FIREWORK_MID, FIREWORK_LARGE, ROCKETLAUNCHER_MID,
      ROCKETLAUNCHER_LARGE, GOLDEN_CROSSBOW, GOLDEN_AXE, GOLDEN_REVOLVER, GOLDEN_THREEWAYBOW, BOW, MINDGUN, SHIELD,
      DEATH_VIEW, TOTAL)

// The part that was hit.
enum class eDamageParts : int32_t {
    // Zero is no part. The car's parts are 1 to 13, the rider's 14 and 15, and the shield is 16,
    // so a new car part before CHAR_HEAD renumbers those behind it. TOTAL, 17, is one more than
    // the number of parts.
    CAR_BODY = 1,
    CAR_TIRE_FRONT,
    CAR_TIRE_BACK,
    CAR_ENGINE,
    CAR_ROOF,
    CAR_DOOR,
    CAR_MUFFLER,
    CAR_FENDER,
    CAR_BACK,
    CAR_HOOD,
    CAR_TRUNK,
    CAR_WIND_SHIELD,
    CAR_ROCKER,
    CHAR_HEAD,
    CHAR_BODY,
    SHIELD,
    TOTAL
};
NAMES(eDamageParts, CAR_BODY, CAR_TIRE_FRONT, CAR_TIRE_BACK, CAR_ENGINE, CAR_ROOF, CAR_DOOR, CAR_MUFFLER, CAR_FENDER,
      CAR_BACK, CAR_HOOD, CAR_TRUNK, CAR_WIND_SHIELD, CAR_ROCKER, CHAR_HEAD, CHAR_BODY, SHIELD, TOTAL)

// Types of the packets between the objects of a battle. None are delivered: battles use the server's notifications.
enum class ePacket : int32_t {
    // Counting starts at 1, so COUNT (35) is one above the number of types, and an array indexed
    // by type leaves element 0 unused.
    FIRE = 1,
    WEAPON,
    DAMAGE,
    SHIELD_DAMAGE,
    SHIELD,
    SHIELD_RELEASE,
    HP,
    TEAM_CHAIN,
    VEHICLE_HP,
    DEATH,
    REQUEST_NAME,
    NAME,
    AIM,
    AIMMING,
    MOVE,
    TIME_OUT,
    RESPAWN_PLAYER,
    CANCEL_INVINCIBILITY,
    HARPOON,
    HARPOON_RELEASE,
    VAMPIRE,
    VAMPIRE_DOT,
    VAMPIRE_RELEASE,
    HELP,
    HELP_RELEASE,
    WEAKEN_RELEASE,
    ACTIVE_FIREWORK,
    BASEBALL_BAT,
    BASEBALL_CRITICAL,
    STACK_RELEASE,
    SHOCK_RELEASE,
    CONSUMABLE_ITEM,
    SUPPLY_CRATE,
    SUPPLY_CRATE_EFFECT,
    COUNT
};
NAMES(ePacket, FIRE, WEAPON, DAMAGE, SHIELD_DAMAGE, SHIELD, SHIELD_RELEASE, HP, TEAM_CHAIN, VEHICLE_HP, DEATH,
      REQUEST_NAME, NAME, AIM, AIMMING, MOVE, TIME_OUT, RESPAWN_PLAYER, CANCEL_INVINCIBILITY, HARPOON, HARPOON_RELEASE,
      VAMPIRE, VAMPIRE_DOT, VAMPIRE_RELEASE, HELP, HELP_RELEASE, WEAKEN_RELEASE, ACTIVE_FIREWORK, BASEBALL_BAT,
      BASEBALL_CRITICAL, STACK_RELEASE, SHOCK_RELEASE, CONSUMABLE_ITEM, SUPPLY_CRATE, SUPPLY_CRATE_EFFECT, COUNT)

// Materials of the ground.
enum class eMapMaterialDustEffect : int32_t { NONE = -1, SAND, WATER, SNOW, ASPHALT, GRASS, COUNT };
NAMES(eMapMaterialDustEffect, NONE, SAND, WATER, SNOW, ASPHALT, GRASS, COUNT)

enum class eLandDustType : int32_t { None, Hit, Dodge };
NAMES(eLandDustType, None, Hit, Dodge)

enum class eChestType : int32_t { None = -1, ELEMENTARY, INTERMEDIATE, ADVANCED };
NAMES(eChestType, None, ELEMENTARY, INTERMEDIATE, ADVANCED)

enum class eScreenEffect : int32_t {
    NONE = -1,
    FORWARD_FOV20,
    FORWARD,
    // The grounds stand in another order than in eMapMaterialDustEffect. Adding 2 turns SAND,
    // WATER and SNOW into their effects, but ASPHALT (3) would become BACKWARD_GRASS (5) and GRASS
    // (4) BACKWARD_ASPHALT (6).
    BACKWARD_SAND,
    BACKWARD_WATER,
    BACKWARD_SNOW,
    BACKWARD_GRASS,
    BACKWARD_ASPHALT,
    COUNT
};
NAMES(eScreenEffect, NONE, FORWARD_FOV20, FORWARD, BACKWARD_SAND, BACKWARD_WATER, BACKWARD_SNOW, BACKWARD_GRASS,
      BACKWARD_ASPHALT, COUNT)

// The information that an equipment cell shows below its item.
enum class eEquipLevelViewType : int32_t { ARENA = -1, LEVEL, AMOUNT, ARENA_NO_COUNT, HAVE_VIEW_NO_COUNT };
// ARENA is -1 but a real view, not an absent one; code that takes negative values as unset would
// drop it.
NAMES(eEquipLevelViewType, ARENA, LEVEL, AMOUNT, ARENA_NO_COUNT, HAVE_VIEW_NO_COUNT)

// Changes in the list of equipment. CONSUMABLE_BUY: more pieces or cards of an item; ADD: new items, other changes.
enum class eNotifyEquipInfoType : int32_t { NONE = -1, ADD, LEVELUP, CONSUMABLE_BUY, EQUIP_CHANGE };
NAMES(eNotifyEquipInfoType, NONE, ADD, LEVELUP, CONSUMABLE_BUY, EQUIP_CHANGE)

// Result codes of the store.
enum class GoogleErrorType : int32_t {
    // The numbers 0 to 8 are those of Google Play Billing, so no entry may be inserted, removed or
    // moved.
    BILLING_RESPONSE_RESULT_OK,
    BILLING_RESPONSE_RESULT_USER_CANCELED,
    BILLING_RESPONSE_RESULT_SERVICE_UNAVAILABLE,
    BILLING_RESPONSE_RESULT_BILLING_UNAVAILABLE,
    BILLING_RESPONSE_RESULT_ITEM_UNAVAILABLE,
    BILLING_RESPONSE_RESULT_DEVELOPER_ERROR,
    BILLING_RESPONSE_RESULT_ERROR,
    BILLING_RESPONSE_RESULT_ITEM_ALREADY_OWNED,
    BILLING_RESPONSE_RESULT_ITEM_NOT_OWNED
};
NAMES(GoogleErrorType, BILLING_RESPONSE_RESULT_OK, BILLING_RESPONSE_RESULT_USER_CANCELED,
      BILLING_RESPONSE_RESULT_SERVICE_UNAVAILABLE, BILLING_RESPONSE_RESULT_BILLING_UNAVAILABLE,
      BILLING_RESPONSE_RESULT_ITEM_UNAVAILABLE, BILLING_RESPONSE_RESULT_DEVELOPER_ERROR, BILLING_RESPONSE_RESULT_ERROR,
      BILLING_RESPONSE_RESULT_ITEM_ALREADY_OWNED, BILLING_RESPONSE_RESULT_ITEM_NOT_OWNED)

enum class WinChestBoxState : int32_t { NONE = -1, EMPTY, OPEN, UNLOCK, UNLOCKING, LOCKED };
NAMES(WinChestBoxState, NONE, EMPTY, OPEN, UNLOCK, UNLOCKING, LOCKED)

enum class ChestBoxPopupType : int32_t { NONE = -1, START_UNLOCK, SHOP, UNLOCKING, WIN_CHEST_BUY_NOW, CONFIRM };
// UNLOCKING is 2 here and 3 in WinChestBoxState, so a state cannot be cast to a popup.
NAMES(ChestBoxPopupType, NONE, START_UNLOCK, SHOP, UNLOCKING, WIN_CHEST_BUY_NOW, CONFIRM)

// The unit in which a stat is shown.
enum class eStatType : int32_t { None, Normal, Sec, MS, Percent, Level, Meter, MPS, MAX };
NAMES(eStatType, None, Normal, Sec, MS, Percent, Level, Meter, MPS, MAX)

// The tables that contain the values of an item's statistics.
enum class eEquipTableType : int32_t {
    None,
    // The tables come in pairs from here on: an item's table has an odd number and its level table
    // the next one, such as Helmet 3 and HelmetLVup 4.
    Weapon,
    WeaponLVup,
    Helmet,
    HelmetLVup,
    Armor,
    ArmorLVup,
    Shield,
    ShieldLVup,
    Vehicle,
    VehicleLVup
};
NAMES(eEquipTableType, None, Weapon, WeaponLVup, Helmet, HelmetLVup, Armor, ArmorLVup, Shield, ShieldLVup, Vehicle,
      VehicleLVup)

enum class ePlayKillMsgType : int32_t { Kill, Assist, Crown };
NAMES(ePlayKillMsgType, Kill, Assist, Crown)

enum class eAccountCategory : int32_t { None, Vehicle, Armor, Weapon, Booster };
NAMES(eAccountCategory, None, Vehicle, Armor, Weapon, Booster)

enum class eAccountEquipType : int32_t {
    None = -1,
    Weapon_1,
    Weapon_2,
    Weapon_3,
    // The written values leave gaps between groups: 0 to 2, 10 to 12, 100, and 1000 to 1002. A
    // group can grow without renumbering the others, but the values do not suit a compact array.
    Helmet = 10,
    Vest,
    Shield,
    Vehicle = 100,
    Attack = 1000,
    Poison,
    Stun
};
NAMES(eAccountEquipType, None, Weapon_1, Weapon_2, Weapon_3, Helmet, Vest, Shield, Vehicle, Attack, Poison, Stun)

constexpr eRestriction operator|(eRestriction a, eRestriction b) { return eRestriction(int32_t(a) | int32_t(b)); }
// True if the two share at least one bit: Has(KNOCKBACK_AND_STUN, STUN) computes 3 & 1 = 1. With a
// combination as the second argument one common flag is enough, and NONE as either argument gives
// false.
constexpr bool Has(eRestriction restrictions, eRestriction restriction) {
    return int32_t(restrictions) & int32_t(restriction);
}

// All builds identify as this system.
constexpr EOperatingSystem GetOS() { return EOperatingSystem::Android; }

}  // namespace CommonDefine
