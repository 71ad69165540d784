// Names, icons and colours of items. They depend on the tables only, not on the player's equipment.
#include "game/managers/state/equipment_manager.h"
#include "game/content/quelto_asset_enum.h"
#include "game/refdata/item_row.h"
#include "ui/texts.h"

using CommonDefine::eIDType;
using CommonDefine::eWeaponAttackType;

// Scales channels from 0-255 to 0-1. Rgb(150, 150, 150, 150) gives about 0.588 in all four;
// without the last argument, alpha is 1.
static constexpr Color Rgb(int r, int g, int b, int a = 255) {
    return {float(r) / 255, float(g) / 255, float(b) / 255, float(a) / 255};
}

const Color EquipmentManager::EquipNameColor[4] = {Rgb(66, 78, 89), Rgb(39, 78, 122), Rgb(115, 42, 42),
                                                   Rgb(255, 255, 255)};
// Rare has index 0 here but 1 in EquipNameColor. Normal and Legend have no entry, so an index for
// that array must not be used in this one.
const Color EquipmentManager::EquipGradeColor[2] = {Rgb(189, 217, 247), Rgb(255, 185, 185)};
const Color EquipmentManager::EquipCategoryColor = Rgb(115, 129, 139);
const Color EquipmentManager::EquipHaveTextureColor = Rgb(255, 255, 255);
const Color EquipmentManager::EquipNotHaveTextureColor = Rgb(150, 150, 150, 150);
const Color EquipmentManager::EquipHaveNameColor = Rgb(255, 255, 255);
const Color EquipmentManager::EquipHaveNameEffecColor = Rgb(0, 0, 0, 5);
const Color EquipmentManager::EquipNotHaveNameColor = Rgb(140, 150, 159);
const Color EquipmentManager::EquipNotHaveNameEffecColor = Rgb(255, 255, 255, 5);
const Color EquipmentManager::EquipNotHaveBGEffecColor = Rgb(245, 247, 248, 205);
const Color EquipmentManager::EquipNotArenaColor = Rgb(198, 85, 90);
const Color EquipmentManager::EquipedBGColor = Rgb(250, 250, 250);
const Color EquipmentManager::EquipCategoryBuyNow = Rgb(255, 235, 4);
const Color EquipmentManager::EquipSeletedBuyNow = Rgb(106, 77, 0);
const Color EquipmentManager::EquipSeletedConsumableCount = Rgb(82, 82, 82);
const Color EquipmentManager::EquipPossibilityLevelUpBG[2] = {Rgb(255, 255, 64), Rgb(255, 220, 0)};

// T is deduced from the fallback, so callers pass std::string() or -1 to fix the type of the
// result; a plain "" would make T a pointer. The ID alone decides which table is read.
template <class T, class Call>
static T ReadItemColumn(int32_t id, T fallback, Call&& readColumn) {
    return ItemRowValue(eIDType(DataManager::IDToType(id)), id, std::move(fallback), readColumn);
}
// ColumnsOf turns the row's type into a member pointer, so one generic lambda can serve tables
// with differently named columns. Here decltype(row) is a const reference, a form that ColumnsOf
// has to accept.
static constexpr auto NAME_OF = [](const auto& row) { return row.*ColumnsOf<decltype(row)>::name; };
static constexpr auto ASSET_OF = [](const auto& row) { return row.*ColumnsOf<decltype(row)>::asset; };

std::string EquipmentManager::GetGrade(int32_t grade) {
    switch (EEquipGrade(grade)) {
        // These are terms for the texts, not enumerator names: Legend gives "Legendary".
        case EEquipGrade::Normal: return "Normal";
        case EEquipGrade::Rare: return "Rare";
        case EEquipGrade::Epic: return "Epic";
        case EEquipGrade::Legend: return "Legendary";
        default: return "NONE";
    }
}

// The caller's type picks the table here. The overload below goes by the ID, and returns the term
// untranslated and without "Equip" as a substitute.
std::string EquipmentManager::GetEquipName(int32_t id, EEquipType type) {
    const std::string name = Texts::Translate(ItemRowValue(ItemTableOf(type), id, std::string(), NAME_OF));
    return name.empty() ? "Equip" : name;
}

std::string EquipmentManager::GetEquipName(int32_t id) { return ReadItemColumn(id, std::string(), NAME_OF); }
int32_t EquipmentManager::GetEquipGrade(int32_t id) {
    return ReadItemColumn(id, -1, [](const auto& row) { return row.Grade; });
}
std::string EquipmentManager::GetAssetID(int32_t id) { return ReadItemColumn(id, std::string(), ASSET_OF); }

// Only a weapon needs its row, because its text depends on WeaponType. The other types have one
// fixed text each and ignore the ID.
std::string EquipmentManager::GetEquipDistance(int32_t id, EEquipType type) {
    switch (type) {
        case EEquipType::Weapon: {
            const CRefWeapon* row = DataManager::GetRefWeapon(id);
            return row ? Texts::Translate("WeaponAttackType_" + NameOf(eWeaponAttackType(row->WeaponType))) : "";
        }
        case EEquipType::Helmet: return Texts::Translate("HelmetType");
        case EEquipType::Armor: return Texts::Translate("ArmorType");
        case EEquipType::Shield: return Texts::Translate("ShieldType");
        case EEquipType::Vehicle: return Texts::Translate("VehicleType");
        default: return "";
    }
}

// Joins the icon kind and the asset name with "^", so "sword1" ends up as the kind's text followed
// by "^sword1". Kinds that aren't in this list give an empty string.
std::string EquipmentManager::GetAssetIconName(QueltoAssetEnum assetKind, const std::string& assetName) {
    for (const QueltoAssetEnum& iconKind :
         {QueltoAssetEnum::IconWeapon, QueltoAssetEnum::IconVehicles, QueltoAssetEnum::IconShield,
          QueltoAssetEnum::IconHelmet, QueltoAssetEnum::IconArmor})
        if (assetKind.Equals(iconKind)) return iconKind.ToString() + "^" + assetName;
    return "";
}

QueltoAssetEnum EquipmentManager::GetAssetEnum(int32_t id) {
    // Tested before the type, so an ID without a row gets IconWeapon even if IDToType calls it a
    // helmet.
    if (GetEquipGrade(id) < 0) return QueltoAssetEnum::IconWeapon;
    switch (eIDType(DataManager::IDToType(id))) {
        case eIDType::HELMET: return QueltoAssetEnum::IconHelmet;
        case eIDType::ARMOR: return QueltoAssetEnum::IconArmor;
        case eIDType::SHIELD: return QueltoAssetEnum::IconShield;
        case eIDType::VEHICLE: return QueltoAssetEnum::IconVehicles;
        default: return QueltoAssetEnum::IconWeapon;
    }
}
