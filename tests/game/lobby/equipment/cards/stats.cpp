// How item stats are read from the tables and formatted.
#include "core/text.h"
#include "game/lobby/equipment/cards/equip_stats.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"
#include "tests/game/popup_world.h"
#include "ui/texts.h"

// Checks how a stat gets from the tables to the screen: StatsOf reads the definitions in an item's
// row and looks up the values for a level, and GetStatText turns a value and its type into text.
// The tests compare both with the tables themselves, so they also notice table rows that the
// display can't show well. Each test creates a PopupWorld before it uses the tables.
TEST(EquipStats, EachUnitHasItsOwnFormat) {
    PopupWorld world;
    struct Case {
        int32_t value, type;
        const char* text;
    };
    // Types 2 and 4 show at most one decimal and round halves away from zero: 1250 ms are 1.25 s
    // and become "1.3 s", and 15 is 0.15% and becomes "0.2%". A zero decimal is dropped, as in "1
    // s". Type 8 gives no text, while the unknown type 99 gives the plain number.
    for (const Case& test : {Case{1234567, 1, "1,234,567"},
                             {1250, 2, "1.3 s"},
                             {150, 2, "0.2 s"},
                             {-1250, 2, "-1.3 s"},
                             {1000, 2, "1 s"},
                             {0, 3, "0 ms"},
                             {1550, 4, "15.5%"},
                             {1700, 4, "17%"},
                             {15, 4, "0.2%"},
                             {7, 5, "Lv 7"},
                             {84, 6, "8.4 m"},
                             {42, 7, "42 m/s"},
                             {42, 8, ""},
                             {42, 99, "42"}})
        EXPECT_EQ(GetStatText(test.value, test.type), test.text) << test.value << " as " << test.type;
}

TEST(EquipStats, ShowTheAttackOfAllHitsOfAShot) {
    PopupWorld world;
    for (const CRefWeapon& weapon : DataManager::DicRefWeapon())
        for (int32_t level = 1; level <= 10; ++level) {
            const auto laterHits = CommonDefine::GetWeaponEffectValue(weapon.ID, level, EEffectType::DotDamage);
            // A shot that fires 2 times 3 bullets has 6 hits. Damage that follows later adds its
            // own hits, if the weapon has that effect at this level.
            const int32_t hits = weapon.ShootingCount * weapon.ConsecutiveCount +
                                 (laterHits ? CommonDefine::DotHitCount(*laterHits) : 0);
            // With a single hit, there is no number of hits for the label to name.
            if (hits == 1) continue;
            const CommonDefine::CEquipStat attack = StatsOf(weapon.ID, level).at(0);
            EXPECT_EQ(attack.Value, hits * DataManager::GetRefWeaponLVup(weapon.ID, level)->Attack) << weapon.ID;
            const std::string label = Texts::Translate(attack.IconName);
            EXPECT_NE(label.find(hits == 2 ? "Both" : std::to_string(hits)), std::string::npos) << label;
        }
}

TEST(EquipStats, ShowEachGainDespiteRounding) {
    PopupWorld world;
    for (const CRefEquipInfo& item : DataManager::DicRefEquipInfo())
        for (int32_t level = 1; level < item.MaxLevel; ++level)
            for (const CommonDefine::CEquipStat& stat : StatsOf(item.ID, level, WITH_UPGRADE)) {
                const int32_t type = Parse<int32_t>(stat.ValueType).value_or(0);
                if (stat.UpgradeValue == 0) continue;
                // Seconds have one decimal, so a gain from 1250 to 1290 ms would read "1.3 s" both
                // times, and the player would see no gain.
                EXPECT_NE(GetStatText(stat.UpgradeValue, type), GetStatText(stat.Value, type))
                    << item.ID << " at level " << level << ": " << stat.IconName;
            }
}

TEST(EquipStats, SkipIncompleteTableDefinitions) {
    PopupWorld world;
    const int32_t id = CROSSBOW;
    auto& row = MutableRow(DataManager::GetRefWeapon(id));
    // The row belongs to the shared table. It is put back before the first ASSERT, which could
    // leave the test early.
    const CRefWeapon oldRow = row;
    // The first definition has too few fields and the second has too many, so both are left out.
    // The third is complete and becomes stats[0].
    row.StatInfo1 = "StatAttack,2,Attack";
    row.StatInfo2 = "StatAttack,2,Attack,1,";
    row.StatInfo3 = "StatAttack,2,Attack,1";
    row.StatInfo4 = "StatReload,1,ReloadCooltime,2";
    row.StatInfo5 = "StatHP,3,ID,1";           // 3 is the helmet table, which has no crossbow
    row.StatInfo12 = "StatHP,1,WeaponName,1";  // WeaponName isn't a number
    const auto stats = StatsOf(id, 1, WITH_UPGRADE), topLevelStats = StatsOf(id, 10, WITH_UPGRADE);
    row = oldRow;
    ASSERT_EQ(stats.size(), 4u);
    EXPECT_EQ(stats[0].Value, DataManager::GetRefWeaponLVup(id, 1)->Attack);
    EXPECT_EQ(stats[0].UpgradeValue, DataManager::GetRefWeaponLVup(id, 2)->Attack);
    EXPECT_EQ(stats[1].UpgradeValue, 0) << "a value that is the same at each level must show no upgrade";
    // A definition whose value can't be found still keeps its place, with the value 0.
    EXPECT_EQ(stats[2].Value, 0);
    EXPECT_EQ(stats[3].Value, 0);
    EXPECT_EQ(topLevelStats[0].UpgradeValue, 0) << "the highest level must show no upgrade";
}
