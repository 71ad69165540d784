// The game's own tables: their contents, and DataManager's functions.
#include <gtest/gtest.h>

#include <map>

#include "game/net/protocol/battle_enums.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/table_check.h"
#include "game/refdata/table_names.h"
#include "io/csv.h"
#include "io/settings.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"

namespace {
// Reads the game's tables once, on the first call, and returns the same texts from then on.
// Problems in the files appear as failures of whatever makes that first call. The reference is
// const, so a test that changes a table works on a copy.
const TableTexts& Sources() {
    static const TableTexts texts = [] {
        std::vector<TableProblem> problems;
        TableTexts sources = ReadTableSources("assets/tables", "https://127.0.0.1:28443", problems);
        for (const TableProblem& problem : problems)
            ADD_FAILURE() << problem.file << ":" << problem.line << ": " << problem.text;
        return sources;
    }();
    return texts;
}

class Tables : public testing::Test {
protected:
    // Runs once before the suite's first test, so its tests share the loaded tables. A test that
    // loads others must put these back before it ends.
    static void SetUpTestSuite() {
        Settings::Use("settings/practice.json");
        UseTables(PackTables(Sources()));
    }
};
}  // namespace

TEST_F(Tables, PassAllChecks) {
    for (const TableProblem& problem : CheckTables(Sources())) ADD_FAILURE() << problem.file << ": " << problem.text;
    for (const auto& file : std::filesystem::directory_iterator("assets/tables"))
        EXPECT_TRUE(std::ranges::count(Sources(), file.path().stem().string(), &TableTexts::value_type::first))
            << "the game must use " << file.path();
}

TEST_F(Tables, HaveATranslationForEveryTerm) {
    std::map<std::string, std::vector<std::string>> terms;
    for (const CsvLine& line : ReadCsv(ToText(Files::Read("assets/texts/terms.csv").value())))
        terms[line.cells.front()] = line.cells;
    for (const auto& [kind, term, table] : NamesInTables(Sources())) {
        if (kind != ReferencedName::Kind::Term) continue;
        // A term needs exactly three cells, with text in the third. The call of contains() comes
        // first because operator[] would add a missing term.
        EXPECT_TRUE(terms.contains(term) && terms[term].size() == 3 && !terms[term][2].empty())
            << table << ": " << term;
    }
}

// Each case changes one cell, and the check must report the right file.
TEST(TableCheck, ReportsTheFileWithAnError) {
    // The texts are in the packed form, with semicolons between cells. The reported file need not
    // belong to the edited table: a 0 in RefEquipProb can leave a chest without a legendary card,
    // which is reported for RefChestInfo.csv.
    struct Case {
        std::string table, oldText, newText, file;
    };
    // In RefLeagueDivisionReward, for example, 1;4;10 becomes 1;5;10, so the range that covered
    // ranks 4 to 10 loses rank 4.
    const Case cases[] = {
        {"RefAccountdefault", "1000002", "1000099", "RefAccountdefault.csv"},
        {"RefWeaponLVup", "1000000;9;10", "1000000;9;9", "RefWeaponLVup.csv"},
        {"RefEquipInfo", "2000001;2;2", "2000001;2;3", "RefEquipInfo.csv"},
        {"RefWeapon", "StatAttack,2,Attack,1", "StatAttack,2,Atack,1", "RefWeapon.csv"},
        {"RefVehicle", ";buggy;", ";;", "RefVehicle.csv"},
        {"RefBattleArea", "101;130;-30;30;75;60;1", "101;130;-30;30;70;60;1", "RefBattleArea.csv"},
        {"RefAIMatching", "102;0;0;220;4300", "102;0;0;200;4300", "RefAIMatching.csv"},
        {"RefChestRewardIDInfo", "201;1;102", "201;1;101", "RefChestRewardIDInfo.csv"},
        {"RefEquipProb", "1;1000001;", "1;1000010;", "RefEquipProb.csv"},     // a grenade among the cards
        {"RefEquipProb", "1;1000025;10", "1;1000025;0", "RefChestInfo.csv"},  // the group's only legendary card
        {"RefItemProb", "1;1000010;", "1;1000001;", "RefItemProb.csv"},
        {"RefTrophyCollect", "2;25;", "2;10;", "RefTrophyCollect.csv"},
        {"RefLeagueDivisionReward", "1;4;10", "1;5;10", "RefLeagueDivisionReward.csv"},
        {"RefCommonconfig", "MaxKillCnt;10", "MaxKillCnt;", "RefCommonconfig.csv"},
        {"RefGameTip", "2;", "99;", "RefGameTip.csv"},
        {"RefShopProduct_new", "none", "gold_200", "RefShopProduct_new.csv"},
        {"RefShopProduct_new", "package_starter;3", "none;2", "RefShopProduct_new.csv"},
        {"RefShopProduct_new", "cash_500;", "cash_80;", "RefShopProduct_new.csv"},
        {"RefPurchaseEvent", "cash_500;", "cash_600;", "RefPurchaseEvent.csv"},
        {"RefPurchaseEvent", ";5;4;1;", ";5;205;1;", "RefPurchaseEvent.csv"},  // a reward id instead of a ChestID
        {"RefLeagueDivision", "3;Division_3", "6;Division_3", "RefLeagueDivision.csv"},
        {"RefArena", "120;3;0;0", "120;4;0;0", "RefArena.csv"},
        {"RefArena", "50;0;10", "50;5;10", "RefArena.csv"},
        {"RefArena", "Asphalt;10;1", "Asphalt;10;0", "RefArena.csv"},
        {"RefCommonconfig", "BaseMode;2", "BaseMode;3", "RefCommonconfig.csv"},
    };
    for (const Case& test : cases) {
        TableTexts texts = Sources();
        std::string& text = std::ranges::find(texts, test.table, &TableTexts::value_type::first)->second;
        // Only the first occurrence is changed, so oldText has to be long enough to identify its
        // row. If the table no longer contains it, ASSERT_NE leaves the whole test, and the
        // remaining cases don't run.
        const size_t at = text.find(test.oldText);
        ASSERT_NE(at, text.npos) << test.table << " must contain " << test.oldText;
        text.replace(at, test.oldText.size(), test.newText);
        const auto problems = CheckTables(texts);
        EXPECT_TRUE(std::ranges::count(problems, test.file, &TableProblem::file)) << test.table << ": " << test.newText;
    }
}

// -- DataManager

TEST_F(Tables, ContainItemsAndLevels) {
    using enum EEquipType;
    // A weapon can be looked up by item ID or by weapon type, and both must lead to the very same
    // row.
    EXPECT_EQ(DataManager::GetRefWeapon(MINIGUN), DataManager::GetRefWeapon(CommonDefine::eWeaponType::MINIGUN));
    EXPECT_EQ(DataManager::GetRefWeapon(1), nullptr);
    const std::pair<EEquipType, int32_t> items[] = {
        {Weapon, AXE}, {Helmet, BUCKET_HELMET}, {Armor, VEST}, {Shield, LID_SHIELD}, {Vehicle, REX_VEHICLE}};
    // IDToType gives ten times the equipment type for these items. RefDataListSort is positive for
    // an item of the given type; Max matches none of them and gives 0.
    for (auto [type, id] : items) {
        EXPECT_EQ(DataManager::GetRefEquipInfo(id)->Equiptype, int32_t(type));
        EXPECT_EQ(DataManager::IDToType(id), int32_t(type) * 10);
        EXPECT_GT(DataManager::RefDataListSort(type, id), 0);
        EXPECT_EQ(DataManager::RefDataListSort(Max, id), 0);
    }
    EXPECT_EQ(DataManager::IDToType(ESPRESSO), int32_t(CommonDefine::eIDType::CONSUMABLE));
    EXPECT_EQ(DataManager::IDToType(99999) + DataManager::IDToType(0) + DataManager::IDToType(-1000000), 0);

    EXPECT_GT(DataManager::GetRefArmorLVup(VEST, 10)->HP, DataManager::GetRefArmorLVup(VEST, 9)->HP);
    // Level 10 is the last one, so 11 gives null instead of falling back to the row for 10.
    EXPECT_EQ(DataManager::GetRefArmorLVup(VEST, 11), nullptr);
    for (int32_t level :
         {DataManager::GetRefWeaponLVupMaxLevel(CROSSBOW), DataManager::GetRefHelmetLVupMaxLevel(BUCKET_HELMET),
          DataManager::GetRefArmorLVupMaxLevel(VEST), DataManager::GetRefShieldLVupMaxLevel(LID_SHIELD),
          DataManager::GetRefVehicleLVupMaxLevel(BUGGY)})
        EXPECT_EQ(level, 10);
    EXPECT_EQ(DataManager::GetRefWeaponLVupMaxLevel(7), 0);

    EXPECT_TRUE(DataManager::HasEffectType(HARPOON, 3, EEffectType::InPull));
    // A level past the last one must give false, even for a weapon that has InPull at level 3.
    EXPECT_FALSE(DataManager::HasEffectType(HARPOON, 11, EEffectType::InPull));
    EXPECT_FALSE(DataManager::HasEffectType(CROSSBOW, 1, EEffectType::InPull));

    const auto& weapons = DataManager::DicRefWeapon();
    // Weapons with a type above 3 are left out of GetWeaponCount, so they are subtracted from the
    // table's size.
    const auto stackableCount =
        std::ranges::count_if(weapons, [](const CRefWeapon& row) { return row.WeaponType > 3; });
    EXPECT_EQ(DataManager::GetWeaponCount(), int32_t(int64_t(weapons.size()) - stackableCount));
    // For arena 101 the crossbow comes first and a vehicle last. An unknown arena gives an empty
    // list.
    const auto arenaItemIDs = DataManager::GetAppearanceIDList(101);
    EXPECT_EQ(arenaItemIDs.front(), CROSSBOW);
    EXPECT_EQ(DataManager::IDToType(arenaItemIDs.back()), int32_t(CommonDefine::eIDType::VEHICLE));
    EXPECT_TRUE(DataManager::GetAppearanceIDList(9).empty());

    EXPECT_GT(DataManager::GetRefEquipCuration(1, 1, 2)->Cost, DataManager::GetRefEquipCuration(1, 1, 1)->Cost);
    // The third argument counts from 1 to 3 here, and the second step costs more than the first. A
    // fourth has no row, and a combination that isn't in the table has a maximum of 0.
    EXPECT_EQ(DataManager::GetRefEquipCuration(1, 1, 4), nullptr);
    EXPECT_EQ(DataManager::GetRefEquipCurationMaxCount(1, 7), 3);
    EXPECT_EQ(DataManager::GetRefEquipCurationMaxCount(7, 1), 0);
}

TEST_F(Tables, ContainSettings) {
    EXPECT_EQ(DataManager::GetRefCommonconfigValueToInt("MaxKillCnt"), 10);
    EXPECT_EQ(DataManager::GetRefCommonconfigValueToFloat("EquipCurationNewEquipMultiple"), 1.5f);
    EXPECT_EQ(DataManager::GetRefCommonconfigValue("PackageImgUrl"), "https://127.0.0.1:28443/download/images/");
}

// Tables of another version may lack a setting or contain a value of another type.
TEST_F(Tables, GiveZeroForMissingSettingsAndThrowForInvalidOnes) {
    TableTexts texts = Sources();
    std::string& text = std::ranges::find(texts, "RefCommonconfig", &TableTexts::value_type::first)->second;
    const std::string row = "MaxKillCnt;10";
    const size_t at = text.find(row);
    ASSERT_NE(at, text.npos);
    text.replace(at, row.size(), "MaxKillCnt;ten");
    UseTables(PackTables(texts));
    // The bad value gets through packing and loading, and throws only when it is read as an
    // integer.
    EXPECT_THROW(DataManager::GetRefCommonconfigValueToInt("MaxKillCnt"), DataError);
    text.replace(at, row.size(), "maxkillcnt;10");
    UseTables(PackTables(texts));
    // Names are matched with their case, so the changed row doesn't count as MaxKillCnt, and a
    // missing setting gives 0 instead of throwing.
    EXPECT_EQ(DataManager::GetRefCommonconfigValueToInt("MaxKillCnt"), 0);
    // The suite shares one set of tables, so the game's own have to be restored here. The ASSERT
    // above comes before the first replacement, so a failure there leaves nothing to restore.
    UseTables(PackTables(Sources()));
}

TEST_F(Tables, ContainArenasChestsAndRewards) {
    EXPECT_EQ(DataManager::GetRefArena(102)->ArenaNumber, 2);
    EXPECT_EQ(DataManager::GetRefBattleArea(101)->size(), 5u);
    EXPECT_FALSE(DataManager::GetRefAIProfile(40)->Name.empty());
    EXPECT_EQ(DataManager::GetRefSupplyBoxEffect(7000000)->EffectID, int32_t(ESupplyBoxEffectType::RecoveryHP));
    EXPECT_EQ(DataManager::GetRefFireworkPieceData(1)->size(), 8u);
    EXPECT_EQ(DataManager::GetRefChestInfoList(5, 103).front(), DataManager::GetRefChestInfo(5));
    EXPECT_TRUE(DataManager::GetRefChestInfoList(0, 101).empty());
    EXPECT_FALSE(DataManager::GetRefGoldProb(DataManager::GetRefChestInfo(1)->GoldGroupID)->empty());
    EXPECT_EQ(DataManager::GetRefDailyMissionInfo(11)->MissionType, int32_t(EMissionType::TotalKillCount));
    EXPECT_FALSE(DataManager::GetRefLeagueDivision(5)->DivisionName.empty());

    // For arena 102 the free reward leads to one chest, and it isn't the one found from the reward
    // ID alone, so the arena matters. An unknown arena gives an empty list, an unknown reward the
    // ID 0.
    const int32_t freeRewardID = DataManager::GetRefCommonconfigValueToInt("FreeChestRewardID");
    const auto chestIDs = DataManager::GetArenaChestIDList(freeRewardID, 102);
    ASSERT_EQ(chestIDs.size(), 1u);
    EXPECT_NE(chestIDs.front(), DataManager::GetRefChestRewardIDToChestID(freeRewardID));
    EXPECT_TRUE(DataManager::GetArenaChestIDList(freeRewardID, 0).empty());
    EXPECT_EQ(DataManager::GetRefChestRewardIDToChestID(-1), 0);

    EXPECT_EQ(DataManager::GetRefGoldRushReward(2)->BeginRank, 2);
    // Ranks outside the table, 0 as well as 100000, fall back to the row that ends at 35. League
    // rewards have no such fallback: rank 51 gives null below.
    EXPECT_EQ(DataManager::GetRefGoldRushReward(100000)->EndRank, 35);
    EXPECT_EQ(DataManager::GetRefGoldRushReward(0)->EndRank, 35);
    // Rank 7 lies in the range from 4 to 10, so both calls must find the same row.
    EXPECT_EQ(DataManager::GetRefLeagueDivisionReward(2, 7), DataManager::GetRefLeagueDivisionReward(2, 4, 10));
    EXPECT_EQ(DataManager::GetRefLeagueDivisionReward(2, 51), nullptr);
    EXPECT_EQ(DataManager::GetRefLeagueDivisionRewardList(2)->size(), 5u);
    const auto steps = DataManager::GetListTrophyCollect();
    ASSERT_FALSE(steps.empty());
    // With less_equal, is_sorted fails on equal neighbours, too: for 1, 2, 2 it finds 2 <= 2 and
    // returns false. OrderID must therefore rise strictly.
    EXPECT_TRUE(std::ranges::is_sorted(steps, std::less_equal(), &CRefTrophyCollect::OrderID))
        << "each step must occur once";
}

TEST_F(Tables, ContainTheShop) {
    for (EShopType type : {EShopType::Cash, EShopType::Gold}) {
        const auto packs = DataManager::GetRefShopProduct(type);
        ASSERT_EQ(packs.size(), 6u);
        // The first pack has to be the smallest, since the others are measured against it. Its own
        // bonus comes to 0.
        const int64_t leastAmount = packs[0]->Amount, leastPrice = packs[0]->Cost;
        // BonusRate is in hundredths of a percent. If the smallest pack gives 80 for 100 and
        // another gives 500 for 500, then 100 * 500 * 100 / (80 * 500) - 100 is 25, and a
        // BonusRate from 2500 to 2599 passes because the division drops fractions.
        for (const CRefShopProduct_new* pack : packs)  // BonusRate: gain over the smallest pack for the same money
            EXPECT_EQ(pack->BonusRate / 100, 100 * pack->Amount * leastPrice / (leastAmount * pack->Cost) - 100)
                << pack->ID;
    }
    EXPECT_EQ(DataManager::GetRefShopProductItemID(EShopType::Chest).front(),
              DataManager::GetRefShopProduct(EShopType::Chest).front()->ItemID);
    EXPECT_TRUE(DataManager::GetRefShopProduct(EShopType::Throw).empty());
    const auto paidProductIDs = DataManager::GetProductIDList();  // products for real money
    // The count is compared with a truth value: a product for real money must be listed exactly
    // once, and any other not at all.
    for (const CRefShopProduct_new& row : DataManager::DicRefShopProduct_new())
        EXPECT_EQ(std::ranges::count(paidProductIDs, row.ProductID), row.CostType == int32_t(ECostType::Money))
            << row.ID;
    for (const std::string& id : paidProductIDs)
        EXPECT_EQ(DataManager::GetRefShopProduct(DataManager::GetProductID(id))->ProductID, id);
    EXPECT_EQ(DataManager::GetProductID("unknown"), 0);
    const CRefUnlockOffer* offer = DataManager::GetRefUnlockOffer(102);
    EXPECT_EQ(DataManager::GetRefUnlockOfferData(offer->ProductID), offer);
    EXPECT_NE(DataManager::GetRefShopPackage(offer->ProductID), nullptr);
    const auto& videos = *DataManager::GetListRefVideoAds(103);
    // Videos are numbered from 1, so the list's size is the number of the last one, and 0 gives
    // null.
    EXPECT_EQ(DataManager::GetRefVideoAds(103, int32_t(videos.size())), &videos.back());
    EXPECT_EQ(videos.back().ProductType, int32_t(EItemType::Chest));
    EXPECT_EQ(DataManager::GetRefVideoAds(103, 0), nullptr);
}

TEST_F(Tables, ContainTipsAndCountries) {
    EXPECT_EQ(DataManager::GetCountry("DE")->CountryCode3, "DEU");
    EXPECT_EQ(DataManager::GetCountry("ID")->CountryCode3, "IDN")
        << "the code must not depend on the device's language";
    EXPECT_EQ(DataManager::GetCountry("zz"), nullptr);
    // A country without a row of its own gets the result for ETC.
    EXPECT_EQ(DataManager::GetRefGDPRUrl("XX", DataManager::PRIVACY_POLICY),
              DataManager::GetRefGDPRUrl("ETC", DataManager::PRIVACY_POLICY));
    EXPECT_NE(DataManager::GetRefGDPRUrl("DE", DataManager::PRIVACY_POLICY),
              DataManager::GetRefGDPRUrl("DE", DataManager::PRIVACY_NOTICE));
    EXPECT_EQ(DataManager::GetGameTip(1), "GameTipText_1");
    EXPECT_EQ(DataManager::GetGameTip(0), "");
}

// Registers small tables directly, so the results can be worked out by hand and don't depend on
// the game's rows. They replace tables in the shared manager and stay there after the test.
TEST(DataManager, FindsMaximumLevelsAndSortsPrizesProductsAndNews) {
    CReferenceManager& tables = CReferenceManager::Instance();
    // Without a row for the top level, the greatest NextLevel is the maximum.
    tables.RegistRefHelmetLVup(
        {{.ID = 1, .CurrentLevel = 1, .NextLevel = 2}, {.ID = 1, .CurrentLevel = 2, .NextLevel = 3}});
    EXPECT_EQ(DataManager::GetRefHelmetLVupMaxLevel(1), 3);

    tables.RegistRefRouletteRewardGroup({{.ID = 1, .SortID = 3}, {.ID = 2}, {.ID = 1, .SortID = 1}});
    const auto* prizes = DataManager::GetRefRouletteRewardGroup(1);
    // SortID 1 comes before 3 although its row was registered last, and row 2 belongs to another
    // group. A second call returns the same list.
    EXPECT_EQ(prizes->front().SortID, 1);
    EXPECT_EQ(DataManager::GetRefRouletteRewardGroup(1), prizes);

    tables.RegistRefShopSection({{.ID = 20, .ShopType = 4}, {.ID = 10, .ShopType = 4}});
    tables.RegistRefShopProduct_new(
        {{.ID = 1, .SectionID = 10}, {.ID = 2, .SectionID = 20}, {.ID = 3, .SectionID = 10}});
    std::vector<int32_t> ids;
    for (const auto* row : DataManager::GetRefShopProduct(EShopType::Chest)) ids.push_back(row->ID);
    // Sections keep the order of their table instead of being sorted by ID: section 20 comes first
    // with product 2, then section 10 with 1 and 3.
    EXPECT_EQ(ids, (std::vector<int32_t>{2, 1, 3}));

    const DateTime now = DateTime::Of(2024, 5, 1), begin = DateTime::Of(2024, 1, 1), end = DateTime::Of(2025, 1, 1);
    tables.RegistRefLoginPopUp({{.OrderID = 5, .StartDate = begin, .EndDate = end, .LowestBundleVersion = 7, .OS = 3},
                                {.OrderID = 4, .StartDate = begin, .EndDate = end, .OS = 1},
                                {.OrderID = 3, .StartDate = now, .EndDate = end, .OS = 3},
                                {.OrderID = 2, .StartDate = begin, .EndDate = end, .OS = 2},
                                {.OrderID = 1, .StartDate = begin, .EndDate = end, .LowestBundleVersion = 8, .OS = 3}});
    ids.clear();
    for (const auto* row : DataManager::GetRefLoginPopups(7, now)) ids.push_back(row->OrderID);
    // Version 7 meets a minimum of 7 but not of 8, which drops 1. A start equal to now doesn't
    // count as begun, which drops 3, and 2 is dropped for its OS. The rest is sorted by OrderID,
    // so 4 precedes 5.
    EXPECT_EQ(ids, (std::vector<int32_t>{4, 5}));
}
