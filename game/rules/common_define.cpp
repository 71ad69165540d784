/*
 * Works out what a hit costs equipment and player, looks up the table values behind that, and
 * converts between the game's enums, asset names and colours. PartsToEquipType gives the equipment
 * type that both damage steps take: CalculateDamage1 weighs the attack against the piece, and
 * CalculateDamage2 splits the result between durability and health. Weapon effects are read from a
 * level's row as five slots, and the narrower effect lookups search or filter that list. The
 * functions keep no state of their own; what they return follows from their arguments and the
 * tables.
 */
#include "game/rules/common_define.h"

#include <algorithm>

#include "core/text.h"
#include "game/net/protocol/battle_messages.h"
#include "game/refdata/data_manager.h"
#include "game/rules/colors.h"

namespace CommonDefine {
namespace {
float Multiplier(FloatSetting key) {
    const float value = DataManager::GetRefCommonconfigValueToFloat(key);
    // A setting of 0 counts as 0.5, so a term of the damage formula cannot be switched off by
    // setting its multiplier to 0.
    return value == 0 ? 0.5f : value;
}
}  // namespace

int32_t CalculateDamage1(int32_t weaponAttack, EEquipType equipType, int32_t equipDurability, int32_t equipDefence) {
    if (!weaponAttack) return 0;
    const float attack = float(weaponAttack);
    const int64_t attackAboveDefence = int64_t(weaponAttack) - equipDefence;
    // The first term ignores defence, so strong defence cannot cancel an attack. With both
    // multipliers at 0.5, attack 100 against defence 40 gives 50 + 30 = 80, and against defence
    // 150 it gives 50 + 0 = 50. The difference is taken in 64 bits so that extreme values cannot
    // overflow.
    auto reducedAttack = [&] {
        return attack * Multiplier("AttacererMultiplier") +
               std::max(0.0f, float(attackAboveDefence) * Multiplier("DefenceMultiplier"));
    };
    // Helmet and armour reduce an attack only while they have durability. After that, armour lets
    // the full attack through and a helmet applies the headshot multiplier. A shield ignores
    // defence, and a vehicle uses its defence whatever its durability.
    switch (equipType) {
        case EEquipType::Helmet:
            return ToInt(equipDurability > 0 ? reducedAttack() : attack * Multiplier("HeadshotMultiplier"));
        case EEquipType::Armor: return ToInt(equipDurability > 0 ? reducedAttack() : attack);
        case EEquipType::Shield: return ToInt(attack);
        case EEquipType::Vehicle: return ToInt(reducedAttack());
        default: return 0;
    }
}

void CalculateDamage2(int32_t weaponDamage, EEquipType equipType, int32_t equipDurability, int32_t equipAbsorption,
                      int32_t& descreaseDurability, int32_t& descreaseHP) {
    // Both results start at 0, so a case sets just the one it affects, and an unlisted type costs
    // nothing.
    descreaseDurability = descreaseHP = 0;
    switch (equipType) {
        case EEquipType::Helmet:
        case EEquipType::Armor:
            if (equipDurability <= 0) {
                descreaseHP = weaponDamage;
                return;
            }
            // With absorption 3000, damage 80 costs 24 durability and 56 health. The durability
            // loss is not limited to what the piece has left; that is up to the caller. The
            // product needs 64 bits because the division by 10000 comes last.
            descreaseDurability = ToInt(float(int64_t(equipAbsorption) * weaponDamage) / 10000);
            descreaseHP = ToInt(float(weaponDamage) * (1 - float(equipAbsorption) / 10000));
            return;
        case EEquipType::Shield: descreaseDurability = weaponDamage; return;
        case EEquipType::Vehicle: descreaseHP = weaponDamage; return;
        default: return;
    }
}

// Unlike other effects, DotDamage has a duration in seconds. Value1 is the time between two hits, in milliseconds.
int32_t DotHitCount(const WeaponEffectValue& dotDamage) {
    // A duration of 3 with Value1 500 gives 3000 / 500 = 6 hits; with 700 it gives 4, as the
    // remainder is dropped. The lower bound of 1 prevents a division by zero.
    return dotDamage.Duration * 1000 / std::max(dotDamage.Value1, 1);
}

int32_t StackedDamage(int32_t weaponID, int32_t level, int32_t earlierHits, int32_t damage) {
    const auto hitThreshold = GetWeaponEffectValue(weaponID, level, EEffectType::IncreaseStackCount);
    const auto attackUp = GetWeaponEffectValue(weaponID, level, EEffectType::AttackUp);
    // `earlierHits` leaves out the current hit, hence the + 1: with a threshold of 3, the bonus
    // starts when `earlierHits` is 2 and stays for higher counts. The weapon needs both effects;
    // with just one, the damage is unchanged.
    if (!hitThreshold || !attackUp || earlierHits + 1 < hitThreshold->Value1) return damage;
    // Value1 of AttackUp is in 1/10000: 2500 raises damage 80 by 20 to 100. Fractions of the bonus
    // are dropped.
    return damage + int32_t(double(damage) * (double(attackUp->Value1) * 0.0001));
}

int32_t BoostedDamage(int32_t damage, const CBattleEquipInfo* weapon) {
    const CRefWeaponLVup* tableRow = weapon ? DataManager::GetRefWeaponLVup(weapon->ID, weapon->Level) : nullptr;
    // Without a row or a positive base attack there is nothing to divide by, so the damage stays
    // as it is.
    if (!tableRow || tableRow->Attack <= 0) return damage;
    const auto attack = std::ranges::find(weapon->Stats, EEquipStat::Attack, &CEquipStatInfo::Type);
    // Scales by the ratio of the weapon's actual attack to the table's: damage 30 with attack 120
    // instead of 100 becomes 36. Multiplying first, in 64 bits, keeps the precision and avoids an
    // overflow.
    return attack == weapon->Stats.end() ? damage : int32_t(int64_t(damage) * attack->Value / tableRow->Attack);
}

void GetEquipValues(const CBattleEquipInfo& battleEquipInfo, int32_t& durability, int32_t& defence,
                    int32_t& absorption) {
    GetEquipValues(battleEquipInfo.ID, battleEquipInfo.Level, battleEquipInfo.Type, durability, defence, absorption);
}

void GetEquipValues(int32_t id, int32_t level, EEquipType type, int32_t& equipDurability, int32_t& equipDefence,
                    int32_t& equipAbsorption) {
    equipDurability = equipDefence = equipAbsorption = 0;
    // Generic because helmets and armour have different row classes with the same three fields.
    // Shields and vehicles fill in a single value below and leave the others at 0.
    auto readRow = [&](const auto* row) {
        if (!row) return;
        equipDurability = row->Durability;
        equipDefence = row->Defence;
        equipAbsorption = row->Absorption;
    };
    switch (type) {
        case EEquipType::Helmet: readRow(DataManager::GetRefHelmetLVup(id, level)); return;
        case EEquipType::Armor: readRow(DataManager::GetRefArmorLVup(id, level)); return;
        case EEquipType::Shield:
            if (auto* row = DataManager::GetRefShieldLVup(id, level)) equipDurability = row->Durability;
            return;
        case EEquipType::Vehicle:
            if (auto* row = DataManager::GetRefVehicleLVup(id, level)) equipDefence = row->Defence;
            return;
        default: return;
    }
}

void GetWeaponValues(int32_t id, int32_t& hitEffectId, int32_t& hitAnimation) {
    const CRefWeapon* row = DataManager::GetRefWeapon(id);
    hitEffectId = row ? row->HitEffectID : -1;
    hitAnimation = row ? row->HitAnimation : 0;
}

std::vector<WeaponEffectValue> GetWeaponEffectValue(const CRefWeaponLVup* row) {
    if (!row) return {};
// Pastes the slot number into the field names: SLOT_(2) reads EffectType2, EffectValue21 and
// EffectValue22. The values must stay in the order of WeaponEffectValue's members, since they are
// assigned by position.
#define SLOT_(n)                                                                                       \
    WeaponEffectValue {                                                                                \
        EEffectType(row->EffectType##n), eWeaponActiveType(row->EffectCondition##n),                   \
            eWeaponOptionTarget(row->EffectTarget##n), row->EffectDuration##n, row->EffectValue##n##1, \
            row->EffectValue##n##2                                                                     \
    }
    return {SLOT_(1), SLOT_(2), SLOT_(3), SLOT_(4), SLOT_(5)};
#undef SLOT_
}

std::optional<WeaponEffectValue> GetWeaponEffectValue(const CRefWeaponLVup* row, EEffectType type) {
    // The first matching slot wins, so a second slot with the same effect is not seen here. A null
    // row yields no slots and thus nullopt.
    for (const WeaponEffectValue& effect : GetWeaponEffectValue(row))
        if (effect.EffectType == type) return effect;
    return std::nullopt;
}

std::optional<WeaponEffectValue> GetWeaponEffectValue(int32_t id, int32_t level, EEffectType type) {
    return GetWeaponEffectValue(DataManager::GetRefWeaponLVup(id, level), type);
}

std::optional<WeaponEffectValue> GetWeaponEffectValue(const CPData_NotifyEffectEvent& event, EEffectType type) {
    return GetWeaponEffectValue(event.FireWeaponID, event.FireWeaponLevel, type);
}

std::vector<WeaponEffectValue> GetWeaponEffectValue(const CRefWeaponLVup* row, eWeaponActiveType type) {
    std::vector<WeaponEffectValue> effects = GetWeaponEffectValue(row);
    // Tests the condition alone, so a slot without an effect also stays if its condition matches.
    std::erase_if(effects, [&](const WeaponEffectValue& effect) { return effect.ActiveType != type; });
    return effects;
}

// -- conversions

eCombatType EEquipSlot2eCombatType(EEquipSlot slot) {
    // DEATH_VIEW also serves as the answer for slots that have no counterpart.
    switch (slot) {
        case EEquipSlot::Weapon1: return eCombatType::WEAPON_1;
        case EEquipSlot::Weapon2: return eCombatType::WEAPON_2;
        case EEquipSlot::ThrowWeapon: return eCombatType::WEAPON_3;
        case EEquipSlot::Shield: return eCombatType::SHIELD;
        default: return eCombatType::DEATH_VIEW;
    }
}

EEquipType PartsToEquipType(eDamageParts parts) {
    // Relies on the enum's order: a new vehicle part must lie between CAR_BODY and CAR_ROCKER to
    // count as vehicle. Parts that match nothing become None, for which both damage steps yield 0.
    if (parts >= eDamageParts::CAR_BODY && parts <= eDamageParts::CAR_ROCKER) return EEquipType::Vehicle;
    switch (parts) {
        case eDamageParts::CHAR_HEAD: return EEquipType::Helmet;
        case eDamageParts::CHAR_BODY: return EEquipType::Armor;
        case eDamageParts::SHIELD: return EEquipType::Shield;
        default: return EEquipType::None;
    }
}

// TOTAL stands for "no counterpart". The second parameter has no influence on the result.
eEquipmentType ConvertEqupType(eEquipmentListType type, int32_t) {
    switch (type) {
        case eEquipmentListType::Helmet: return eEquipmentType::HELMET;
        case eEquipmentListType::Armor: return eEquipmentType::ARMOR;
        case eEquipmentListType::Shield: return eEquipmentType::SHIELD;
        case eEquipmentListType::Weapon_1: return eEquipmentType::WEAPON_1;
        case eEquipmentListType::Weapon_2: return eEquipmentType::WEAPON_2;
        case eEquipmentListType::Weapon_3: return eEquipmentType::WEAPON_3;
        case eEquipmentListType::Vehicle: return eEquipmentType::CAR;
        default: return eEquipmentType::TOTAL;
    }
}

eEquipmentType ConvertEqupType(eAccountCategory category, eAccountEquipType type) {
    // A vehicle needs no further distinction, so `type` matters just for armour and weapons.
    if (category == eAccountCategory::Vehicle) return eEquipmentType::CAR;
    if (category == eAccountCategory::Armor) switch (type) {
            case eAccountEquipType::Helmet: return eEquipmentType::HELMET;
            case eAccountEquipType::Vest: return eEquipmentType::ARMOR;
            case eAccountEquipType::Shield: return eEquipmentType::SHIELD;
            default: return eEquipmentType::TOTAL;
        }
    if (category == eAccountCategory::Weapon) switch (type) {
            case eAccountEquipType::Weapon_1: return eEquipmentType::WEAPON_1;
            case eAccountEquipType::Weapon_2: return eEquipmentType::WEAPON_2;
            case eAccountEquipType::Weapon_3: return eEquipmentType::WEAPON_3;
            default: return eEquipmentType::TOTAL;
        }
    return eEquipmentType::TOTAL;
}

bool CompareAtoB(eEquipmentType type, eEquipmentListType listType) {
    const eEquipmentType convertedType = ConvertEqupType(listType, 0);
    // Without the test for TOTAL, two types without a counterpart would count as equal. Vehicles
    // do not match either, even if both sides name one.
    return convertedType == type && convertedType != eEquipmentType::CAR && convertedType != eEquipmentType::TOTAL;
}

eEquipmentListType TableType_to_EquipmentListType(int32_t type, bool isWeapon) {
    using enum eEquipmentListType;
    static constexpr eEquipmentListType weapons[] = {Weapon_1, Weapon_2, Weapon_3}, others[] = {Helmet, Armor, Shield};
    // Table types count from 0 within their group: 1 is Weapon_2 for a weapon and Armor otherwise.
    // The range check guards the array access, and Count marks an invalid type.
    return type < 0 || type > 2 ? Count : (isWeapon ? weapons : others)[type];
}

bool EquipmentListType_to_IsWeapon(eEquipmentListType type) {
    // Requires the three weapon types to stay next to each other in the enum.
    return type >= eEquipmentListType::Weapon_1 && type <= eEquipmentListType::Weapon_3;
}

std::vector<int32_t> ConvertBaseDamage(std::string_view _baseDamage) {
    std::vector<int32_t> numbers;
    for (const std::string& piece : Split(_baseDamage, ",")) {
        // Skips empty pieces, so a trailing comma as in "10, 20," is harmless and an empty text
        // gives an empty list. Any other piece that is not a number discards the whole list by
        // throwing.
        if (Trim(piece).empty()) continue;
        const auto number = Parse<int32_t>(piece);
        if (!number) throw DataError("\"" + piece + "\" is not a number");
        numbers.push_back(*number);
    }
    return numbers;
}

std::string ConvertAssetID(std::string_view assetID, bool isWeapon, bool isFirstPerson) {
    // Only weapons have a separate model for third person: "crossbow" becomes "crossbow3rd", while
    // other assets keep their name in both views.
    return std::string(assetID) + (isWeapon && !isFirstPerson ? "3rd" : "");
}
std::string ThirdPersonModel(std::string_view weaponAsset) {
    constexpr bool isWeapon = true;
    return Format("{0}^{1}", weaponAsset, ConvertAssetID(weaponAsset, isWeapon));
}

eMapMaterialDustEffect GetMapMaterialEffectType(std::string_view tagName) {
    if (tagName == tag_BG_Water) return eMapMaterialDustEffect::WATER;
    if (tagName == tag_BG_Snow) return eMapMaterialDustEffect::SNOW;
    if (tagName == tag_BG_Asphalt) return eMapMaterialDustEffect::ASPHALT;
    if (tagName == tag_BG_Grass) return eMapMaterialDustEffect::GRASS;
    // Sand is the fallback, so tag_BG_Sand needs no test and an unknown tag also raises sand.
    return eMapMaterialDustEffect::SAND;
}

// The constants have eight digits, but HexToColor reads six, so team colours are opaque.
Color GetTeamColor(Team team) { return Utility::HexToColor(team == Team::ENEMY ? TEAM_COLOR_RED : TEAM_COLOR_BLUE); }

std::string CreatePackageImageURL(std::string_view assetId, std::string_view extension) {
    if (assetId.empty()) return "";
    // Nothing is put between prefix and name, so the setting must bring its own final slash.
    // "offer101" and "jpg" add "offer101.jpg" to it.
    return Format("{0}{1}.{2}", DataManager::GetRefCommonconfigValue("PackageImgUrl"), assetId, extension);
}

bool IsDodgeUIOnOff() { return DataManager::GetRefCommonconfigValueToInt("DodgeUIOnOff") == 1; }

}  // namespace CommonDefine
