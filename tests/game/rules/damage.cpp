// The rules of damage, with the values of the game's own tables.
#include <gtest/gtest.h>

#include "game/rules/common_define.h"
#include "io/settings.h"
#include "tests/game/all_weapons.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"

using enum EEquipType;
using namespace CommonDefine;

namespace {
// GoogleTest constructs this fixture anew for each test, so the settings and tables are installed
// again before every one. That matters because a test may replace the common config in the shared
// CReferenceManager, as the first one does.
class DamageRules : public testing::Test {
protected:
    DamageRules() {
        Settings::Use("settings/practice.json");
        UseTables(GameTables("https://here"));
    }
    static std::pair<int32_t, int32_t> SplitDamage(int32_t damage, EEquipType type, int32_t durability,
                                                   int32_t absorption) {
        // CalculateDamage2 reports through these two references. They begin at -1, which no test
        // expects, so an output left unwritten makes the comparison fail, even for None, where
        // both losses must be written as 0.
        int32_t lostDurability = -1, lostHP = -1;
        CalculateDamage2(damage, type, durability, absorption, lostDurability, lostHP);
        return {lostDurability, lostHP};
    }
};
using Losses = std::pair<int32_t, int32_t>;
}  // namespace

// The numbers for a vehicle and an intact helmet fit attack - min(defence, attack) / 2: 100
// against 40 gives 100 - 20 = 80, and 30 against 40 gives 30 - 15 = 15. A helmet without
// durability loses its defence and multiplies the attack, here 100 * 1.5 = 150. Armor and Shield
// leave the attack at 100 despite a defence of 40.
TEST_F(DamageRules, DefenceReducesAnAttack) {
    EXPECT_EQ(CalculateDamage1(100, Vehicle, 0, 40), 80);
    EXPECT_EQ(CalculateDamage1(100, Helmet, 1, 40), 80);
    EXPECT_EQ(CalculateDamage1(100, Helmet, 0, 40), 150) << "a head without its helmet must take more damage";
    EXPECT_EQ(CalculateDamage1(100, Armor, 0, 40), 100);
    EXPECT_EQ(CalculateDamage1(100, Shield, 5, 40), 100);
    EXPECT_EQ(CalculateDamage1(30, Vehicle, 0, 40), 15) << "defence above the attack must have no further effect";
    EXPECT_EQ(CalculateDamage1(0, Vehicle, 0, -100), 0);
    EXPECT_EQ(CalculateDamage1(100, Weapon, 5, 0), 0);

    // This replaces the shared common config, so it has to follow the check that needs the
    // multiplier 1.5.
    CReferenceManager::Instance().RegistRefCommonconfig({{.ConfigKey = "HeadshotMultiplier", .ConfigValue = "0"}});
    EXPECT_EQ(CalculateDamage1(100, Helmet, 0, 0), 50) << "a multiplier that is missing or 0 must count as 0.5";
}

// Absorption counts in ten-thousandths: 80 * 2500 / 10000 = 20 goes to durability and the other 60
// to HP. The loss isn't limited by what is left, since a durability of 5 still loses 20. A shield
// takes the whole hit even with durability and absorption 0, while a vehicle passes it all to HP.
TEST_F(DamageRules, EquipmentAbsorbsPartOfTheDamage) {
    EXPECT_EQ(SplitDamage(80, Armor, 5, 2500), Losses(20, 60));
    EXPECT_EQ(SplitDamage(80, Helmet, 0, 2500), Losses(0, 80));
    EXPECT_EQ(SplitDamage(80, Armor, 1, 10000), Losses(80, 0));
    EXPECT_EQ(SplitDamage(80, Shield, 0, 0), Losses(80, 0));
    EXPECT_EQ(SplitDamage(80, Vehicle, 9, 5000), Losses(0, 80));
    EXPECT_EQ(SplitDamage(80, None, 9, 5000), Losses(0, 0));
    // 400,000 * 10,000 is 4,000,000,000, above the int32_t maximum of 2,147,483,647, so the
    // product needs a wider type.
    EXPECT_EQ(SplitDamage(400'000, Armor, 1, 10000), Losses(400'000, 0)) << "large values must not overflow";
}

// Two new players: a fight must be neither too short nor too long.
TEST_F(DamageRules, NewPlayersSurviveForSixToTenSeconds) {
    const int32_t health = DataManager::GetRefHelmetLVup(BUCKET_HELMET, 1)->HP +
                           DataManager::GetRefArmorLVup(VEST, 1)->HP + DataManager::GetRefVehicleLVup(BUGGY, 1)->HP;
    int32_t durability = 0, defence = 0, absorption = 0;
    GetEquipValues({.Type = Vehicle, .ID = BUGGY, .Level = 1}, durability, defence, absorption);
    const int32_t hit = CalculateDamage1(DataManager::GetRefWeaponLVup(CROSSBOW, 1)->Attack, Vehicle, 0, defence);
    // Health divided by damage gives the number of hits, as a fraction, and each hit costs one
    // ShootingDelay in milliseconds. For example, 1000 health, 100 per hit and a delay of 800
    // would give 10 * 800 / 1000 = 8 seconds.
    const float survivalSeconds =
        float(health) / float(hit) * float(DataManager::GetRefWeapon(CROSSBOW)->ShootingDelay) / 1000;
    EXPECT_GT(survivalSeconds, 6);
    EXPECT_LT(survivalSeconds, 10);
}

// Weapons and equipment have equal levels. Once the helmet is broken, headshots cause 1.5 times the attack.
TEST_F(DamageRules, HeadshotsNeverNeedMoreHitsThanVehicleShots) {
    // The arrays are paired by index: helmet i is worn with armour i. An entry added to one needs
    // its partner in the other, as the loop takes its length from HELMETS.
    constexpr int32_t HELMETS[] = {BUCKET_HELMET, VIKING_HELMET, SKULL_HELMET, CROWN_HELMET},
                      ARMOURS[] = {VEST, TYRE_ARMOUR, KNIGHT_ARMOUR, ROBOT_ARMOUR};
    int headshotWins = 0, caseCount = 0;
    for (const int32_t weapon : AllWeapons().heldIDs)
        for (int32_t level = 1; level <= 10; ++level)
            for (size_t i = 0; i < std::size(HELMETS); ++i) {
                const CRefHelmetLVup& helmet = *DataManager::GetRefHelmetLVup(HELMETS[i], level);
                const CRefVehicleLVup& car = *DataManager::GetRefVehicleLVup(BUGGY, level);
                const int32_t health = helmet.HP + car.HP + DataManager::GetRefArmorLVup(ARMOURS[i], level)->HP;
                const auto bomb = CommonDefine::GetWeaponEffectValue(weapon, level, EEffectType::DamageUpToBomb);
                const int32_t attack = bomb ? bomb->Value2 : DataManager::GetRefWeaponLVup(weapon, level)->Attack;
                // Plays hits on one part until the joint health of helmet, armour and car is used
                // up, and returns their number. Durability is carried from hit to hit, so a
                // helmet's protection ends once it is broken. The loop ends only if hits keep
                // costing HP, so it needs an attack above 0.
                const auto countHits = [&](EEquipType part, int32_t durability, int32_t defence, int32_t absorption) {
                    int count = 0;
                    for (int32_t healthLeft = health; healthLeft > 0; ++count) {
                        const auto [lostDurability, lostHP] = SplitDamage(
                            CalculateDamage1(attack, part, durability, defence), part, durability, absorption);
                        durability -= lostDurability;
                        healthLeft -= lostHP;
                    }
                    return count;
                };
                const int headHits = countHits(Helmet, helmet.Durability, helmet.Defence, helmet.Absorption);
                const int vehicleHits = countHits(Vehicle, 0, car.Defence, 0);
                EXPECT_LE(headHits, vehicleHits) << weapon << " against " << HELMETS[i] << ", level " << level;
                headshotWins += headHits < vehicleHits;
                ++caseCount;
            }
    // Ties pass the check above but don't count here. Each weapon adds 10 levels * 4 outfits = 40
    // cases; with three weapons, 120 * 2 / 3 = 80, so at least 81 cases would have to be strict
    // wins.
    EXPECT_GT(headshotWins, caseCount * 2 / 3);
}

TEST_F(DamageRules, EquipmentValuesDependOnTheItemsLevel) {
    int32_t durability = -1, defence = -1, absorption = -1;
    GetEquipValues(VEST, 1, Armor, durability, defence, absorption);
    const CRefArmorLVup& vest = *DataManager::GetRefArmorLVup(VEST, 1);
    EXPECT_EQ(std::tuple(durability, defence, absorption), std::tuple(vest.Durability, vest.Defence, vest.Absorption));
    GetEquipValues(LID_SHIELD, 1, Shield, durability, defence, absorption);
    EXPECT_GT(durability, 0);
    EXPECT_EQ(std::tuple(defence, absorption), std::tuple(0, 0));
    // The variables still hold the shield's values, so level 99 must overwrite its positive
    // durability with 0. GetWeaponValues must then turn that 0 into -1.
    GetEquipValues(VEST, 99, Armor, durability, defence, absorption);
    EXPECT_EQ(std::tuple(durability, defence, absorption), std::tuple(0, 0, 0));
    GetWeaponValues(7, durability, defence);
    EXPECT_EQ(std::tuple(durability, defence), std::tuple(-1, 0));
}

TEST_F(DamageRules, WeaponLevelsHaveFiveEffectSlots) {
    const CRefWeaponLVup* weakenRow = DataManager::GetRefWeaponLVup(WEAKENGUN, 1);
    const auto effectSlots = GetWeaponEffectValue(weakenRow);
    // The lines below index slots 0, 1 and 4, so a wrong size has to end the test here, which
    // EXPECT_EQ wouldn't do.
    ASSERT_EQ(effectSlots.size(), 5u);
    EXPECT_EQ(effectSlots[0].EffectType, EEffectType::EquipBomb);
    EXPECT_EQ(effectSlots[4].EffectType, EEffectType{}) << "its values are only for cards";
    EXPECT_EQ(GetWeaponEffectValue(weakenRow, EEffectType::DamageUpToBomb), effectSlots[1]);
    EXPECT_EQ(GetWeaponEffectValue(WEAKENGUN, 1, EEffectType::EquipBomb), effectSlots[0]);
    EXPECT_FALSE(GetWeaponEffectValue(WEAKENGUN, 1, EEffectType::InPull));
    EXPECT_FALSE(GetWeaponEffectValue(WEAKENGUN, 99, EEffectType::EquipBomb));
    EXPECT_EQ(GetWeaponEffectValue(weakenRow, eWeaponActiveType::HIT).size(), 2u);
    EXPECT_TRUE(GetWeaponEffectValue(nullptr).empty());
}

TEST_F(DamageRules, ConvertBetweenSlotsPartsAndEquipmentTypes) {
    EXPECT_EQ(EEquipSlot2eCombatType(EEquipSlot::ThrowWeapon), eCombatType::WEAPON_3);
    EXPECT_EQ(EEquipSlot2eCombatType(EEquipSlot::Consumable), eCombatType::DEATH_VIEW);
    EXPECT_EQ(PartsToEquipType(eDamageParts::CAR_ROCKER), Vehicle);
    EXPECT_EQ(PartsToEquipType(eDamageParts::CHAR_HEAD), Helmet);
    EXPECT_EQ(PartsToEquipType(eDamageParts::TOTAL), None);
    EXPECT_EQ(ConvertEqupType(eAccountCategory::Armor, eAccountEquipType::Vest), eEquipmentType::ARMOR);
    EXPECT_EQ(ConvertEqupType(eAccountCategory::Armor, eAccountEquipType::Weapon_1), eEquipmentType::TOTAL);
    EXPECT_TRUE(CompareAtoB(eEquipmentType::WEAPON_2, eEquipmentListType::Weapon_2));
    EXPECT_FALSE(CompareAtoB(eEquipmentType::CAR, eEquipmentListType::Vehicle));
    EXPECT_EQ(TableType_to_EquipmentListType(1, false), eEquipmentListType::Armor);
    EXPECT_EQ(TableType_to_EquipmentListType(3, true), eEquipmentListType::Count);
    // Spaces and empty entries are skipped: four parts between the commas yield three numbers.
    EXPECT_EQ(ConvertBaseDamage(" 1, ,2 ,3"), (std::vector<int32_t>{1, 2, 3}));
    EXPECT_EQ(ConvertAssetID("axe", true, false), "axe3rd");
    EXPECT_EQ(GetMapMaterialEffectType("BG_Arctic"), eMapMaterialDustEffect::SNOW);
    EXPECT_EQ(GetMapMaterialEffectType(""), eMapMaterialDustEffect::SAND);
    EXPECT_EQ(CreatePackageImageURL("offer101", "jpg"), "https://here/download/images/offer101.jpg");
    EXPECT_EQ(CreatePackageImageURL("", "jpg"), "");
    EXPECT_TRUE(IsDodgeUIOnOff());
    EXPECT_NE(GetTeamColor(Team::ENEMY), GetTeamColor(Team::USER));
    EXPECT_EQ(NameOf(eWeaponAttackType(3)), "MELEE");
    EXPECT_EQ(int32_t(eWeaponType::BOW), BOW);
}
