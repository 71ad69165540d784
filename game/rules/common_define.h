// Constants of the game, the record of a hit, and the rules of damage and equipment.
//
// game/foundation adds layers, templates and translated texts to this namespace.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/maths.h"
#include "core/ref.h"
#include "game/net/protocol/battle_enums.h"
#include "game/net/protocol/shared_records.h"
#include "game/refdata/common_enums.h"

class CustomCoroutine;
class NetworkPlayer;
namespace NORQ::ReferenceTable {
struct CRefWeaponLVup;
}
namespace Quelto::Protocol {
struct CPData_NotifyEffectEvent;
}

namespace CommonDefine {

inline constexpr std::string_view Refs_Path = "Data/";
inline constexpr Vector3 GRAVITY{0, -9.81f, 0};
inline constexpr int WIN_ADD_LADDER_POINT = 10, LOSE_ADD_LADDER_POINT = 5;
inline constexpr float ADD_SOUL_DAMAGE = 2;
inline constexpr int SOUL_COUNT = 5, ADD_SOUL_COUNT = 10;
inline constexpr float INVINCIBILITY_TIME = 10, REFRESH_TIME = 5;  // seconds, like the times below
inline constexpr float WEAKEN_ADD_DAMAGE = 1.2f;
inline constexpr float ARROW_FORCE = 55000, BULLET_FORCE = 120000;
inline constexpr float FOV_ZOOM = 20;
inline constexpr float CAMERA_ROTATION_Y = 120, CAMERA_TUTORIAL_ROTATION_Y = 30;    // degrees
inline constexpr float CAMERA_ROTATION_BOTTOM_X = 10, CAMERA_ROTATION_TOP_X = -20;  // limits of the pitch
inline constexpr Vector3 PULL_FATALITY_POS{0, 8, 270}, PULL_POS{0, 8, 110};
inline constexpr float PULL_DISTANCE = 60;    // from a harpoon's owner to the victim, who would fill the view if closer
inline constexpr Vector3 ORG_POS{0, 30, 80};  // the camera position assumed by the templates of thrown weapons
inline constexpr float COMBO_DURATIONTIME = 5;
inline constexpr float HARPOON_RELEASETIME = 5, HARPOON_PULLTIME = 3, VAMPIRE_TIME = 2.5f;
inline constexpr int VEHICLE_PART_COUNT = 6;
inline constexpr float COMBO_MULTIPLY = 0.1f;
inline constexpr int CHEST_VICTORY_POINT = 3, CHEST_LOSE_POINT = 2, CHEST_MAX_POINT = 10;
inline constexpr int CHEST_ELEMENTARY_POINT = 3, CHEST_INTERMEDIATE_POINT = 7, CHEST_ADVANCED_POINT = 10;
inline constexpr float CHEST_COOLTIME = 30;
inline constexpr float BGM_LOBBY_MATCHING_PITCH = 1.35f, BGM_INGAME_PITCH = 1.1f;
inline constexpr int VEHICLE_COIN_COUNT = 15;
inline constexpr std::string_view tag_BG_Water = "BG_Water", tag_BG_Sand = "BG_Sand", tag_BG_Snow = "BG_Arctic",
                                  tag_BG_Asphalt = "BG_Asphalt", tag_BG_Grass = "BG_Grass";
inline constexpr std::string_view TEAM_COLOR_BLUE = "136FFB80", TEAM_COLOR_RED = "EA1B2380";  // alpha is ignored
// Keys of stored preferences. Devices have stored the misspelt ones, so they must stay.
inline constexpr std::string_view playerpref_IsReLoginTimeFB = "playerpref_IsReLoginTimeFB",
                                  playerprefs_popuprateday = "plaerpref_popuprateday",
                                  playerprefs_popupFreeRouletteDay = "playerprefs_popup_free_roulette_day";
inline constexpr float NETWORK_PAUSE_TIME = 300;

// One effect slot of a weapon's level.
struct WeaponEffectValue {
    EEffectType EffectType{};  // 0 if the slot is empty
    eWeaponActiveType ActiveType{};
    eWeaponOptionTarget TargetType{};
    int32_t Duration = 0;            // milliseconds; seconds for DotDamage
    int32_t Value1 = 0, Value2 = 0;  // their meaning depends on the effect
    bool operator==(const WeaponEffectValue&) const = default;
    FIELDS(EffectType, ActiveType, TargetType, Duration, Value1, Value2)
};

struct BuffEffectValue {  // Not used yet.
    EEffectType EffectType{};
    int32_t WeaponID = 0, Level = 0;
    std::string Message;
    int32_t Duration = 0, Value = 0, Target = 0;
    std::shared_ptr<CustomCoroutine> coroutine;
    BuffEffectValue(EEffectType effect, int32_t weaponId, int32_t level, int32_t value, int32_t target,
                    int32_t duration, std::string message)
        : EffectType(effect),
          WeaponID(weaponId),
          Level(level),
          Message(std::move(message)),
          Duration(duration),
          Value(value),
          Target(target) {}
};

struct CEquipStat {  // a line of an item's statistics
    std::string IconName, ValueType;
    int32_t Value = 0, UpgradeValue = 0;
    FIELDS(IconName, ValueType, Value, UpgradeValue)
};

struct KillDeathData {
    std::string Name;
    int32_t Kill = 0, Death = 0, Crown = 0;
    FIELDS(Name, Kill, Death, Crown)
};

struct RespawnPlayerData {
    float Time = 0;
    Ref<NetworkPlayer> Player;
    RespawnPlayerData(Ref<NetworkPlayer> player, float time) : Time(time), Player(std::move(player)) {}
};

// A hit by a projectile or effect: used for the victim's reaction, the damage number and the report to the server.
struct Damage {
    int64_t id = 0;  // the attacker
    int32_t serverWeaponID = 0;
    bool isSendProtocol = false, isFatality = false;
    bool isPlayer = false, isChar = false;  // isPlayer: unused; isChar: hits the rider
    bool isInvincibility = false, isSoulDamage = false, isWeaponEffect = false;
    int32_t damage = 0, partsDamage = 0;  // damage: before protection; partsDamage: to the part of the vehicle
    eDamageParts damageParts{};
    eWeaponType weaponType{};
    int32_t weaponLevel = 0;
    eDebuff debuff{};
    eRestriction restriction{};
    Vector3 effectPos, restrictionPos;
    float restrictionValue = 0;
    Ref<NetworkPlayer> Victim;
    int32_t direction = 0;  // for twin bows: 1 or 2, so that the two damage numbers fly to different sides
};

// -- damage

// Returns an attack's damage to the piece of equipment that it hits.
int32_t CalculateDamage1(int32_t weaponAttack, EEquipType equipType, int32_t equipDurability, int32_t equipDefence);
// Divides that damage between the piece's durability and the player's health. Absorption is in 1/10000.
void CalculateDamage2(int32_t weaponDamage, EEquipType equipType, int32_t equipDurability, int32_t equipAbsorption,
                      int32_t& descreaseDurability, int32_t& descreaseHP);

int32_t DotHitCount(const WeaponEffectValue& dotDamage);  // how often the effect causes damage

// Returns the damage of a hit. Some weapons cause more after a number of earlier hits.
int32_t StackedDamage(int32_t weaponID, int32_t level, int32_t earlierHits, int32_t damage);

// Raises the damage of part of an attack, such as a firework's spark, in proportion to the weapon's attack boosts.
int32_t BoostedDamage(int32_t damage, const CBattleEquipInfo* weapon);

// Returns the values of a piece of equipment at its level, from the tables. They are 0 without a table row.
void GetEquipValues(const CBattleEquipInfo& battleEquipInfo, int32_t& durability, int32_t& defence,
                    int32_t& absorption);
void GetEquipValues(int32_t id, int32_t level, EEquipType type, int32_t& equipDurability, int32_t& equipDefence,
                    int32_t& equipAbsorption);
void GetWeaponValues(int32_t id, int32_t& hitEffectId, int32_t& hitAnimation);  // -1 and 0 without a row

// All five effect slots of a level, including empty ones. No slots if the row is null.
std::vector<WeaponEffectValue> GetWeaponEffectValue(const NORQ::ReferenceTable::CRefWeaponLVup* row);
std::optional<WeaponEffectValue> GetWeaponEffectValue(const NORQ::ReferenceTable::CRefWeaponLVup* row,
                                                      EEffectType type);
std::optional<WeaponEffectValue> GetWeaponEffectValue(int32_t id, int32_t level, EEffectType type);
std::optional<WeaponEffectValue> GetWeaponEffectValue(const Quelto::Protocol::CPData_NotifyEffectEvent& event,
                                                      EEffectType type);
std::vector<WeaponEffectValue> GetWeaponEffectValue(const NORQ::ReferenceTable::CRefWeaponLVup* row,
                                                    eWeaponActiveType type);

// -- conversions

eCombatType EEquipSlot2eCombatType(EEquipSlot slot);
EEquipType PartsToEquipType(eDamageParts parts);
eEquipmentType ConvertEqupType(eEquipmentListType type, int32_t index);
eEquipmentType ConvertEqupType(eAccountCategory category, eAccountEquipType type);
bool CompareAtoB(eEquipmentType type, eEquipmentListType listType);
eEquipmentListType TableType_to_EquipmentListType(int32_t type, bool isWeapon);
bool EquipmentListType_to_IsWeapon(eEquipmentListType type);
std::vector<int32_t> ConvertBaseDamage(std::string_view _baseDamage);  // parses text such as "10, 20"; throws DataError
std::string ConvertAssetID(std::string_view assetID, bool isWeapon, bool isFirstPerson = false);
std::string ThirdPersonModel(std::string_view weaponAsset);  // the bundle and name of the third-person model
eMapMaterialDustEffect GetMapMaterialEffectType(std::string_view tagName);
Color GetTeamColor(Team team);
std::string CreatePackageImageURL(std::string_view assetId, std::string_view extension);
bool IsDodgeUIOnOff();

}  // namespace CommonDefine
