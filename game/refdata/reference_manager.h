// Stores all reference tables. The game mostly reads them through `DataManager`.
#pragma once
#include <memory>

#include "core/bytes.h"
#include "core/singleton.h"
#include "game/refdata/file_compressor.h"
#include "game/refdata/rows.h"
#include "game/refdata/table.h"

// Each table with its key column. In grouped tables several rows share a key.
#define REFERENCE_TABLES(UNIQUE, GROUPED)     \
    UNIQUE(Accountdefault, ID)                \
    GROUPED(AIMatching, ArenaID)              \
    UNIQUE(AIPattern, ID)                     \
    UNIQUE(AIProfile, ID)                     \
    UNIQUE(Arena, ArenaID)                    \
    UNIQUE(ArenaMatchingRule, ID)             \
    UNIQUE(Armor, ID)                         \
    GROUPED(ArmorLVup, ID)                    \
    GROUPED(BattleArea, ArenaID)              \
    GROUPED(CashProb, CashGroupID)            \
    UNIQUE(ChestInfo, ChestID)                \
    GROUPED(ChestRewardIDInfo, ChestRewardID) \
    UNIQUE(Commonconfig, ConfigKey)           \
    UNIQUE(Country, Countrycode2)             \
    UNIQUE(DailyMissionInfo, ID)              \
    GROUPED(DailyMissionTypeProb, ID)         \
    GROUPED(EquipCuration, EquipType)         \
    UNIQUE(EquipInfo, ID)                     \
    GROUPED(EquipProb, EquipGroupID)          \
    GROUPED(FireworkPieceData, ID)            \
    UNIQUE(GameTip, TipID)                    \
    UNIQUE(GDPRUrl, Countrycode)              \
    GROUPED(GoldProb, GoldGroupID)            \
    UNIQUE(GoldRushDivision, ID)              \
    UNIQUE(GoldRushReward, ID)                \
    UNIQUE(Helmet, ID)                        \
    GROUPED(HelmetLVup, ID)                   \
    GROUPED(ItemProb, ItemGroupID)            \
    UNIQUE(LeagueDivision, DivisionID)        \
    GROUPED(LeagueDivisionReward, DivisionID) \
    UNIQUE(LoginPopUp, OrderID)               \
    UNIQUE(PurchaseEvent, ID)                 \
    UNIQUE(PushInfo, PushID)                  \
    GROUPED(RankingSeason, RankingName)       \
    UNIQUE(Roulette, ID)                      \
    GROUPED(RouletteRewardGroup, ID)          \
    UNIQUE(Shield, ID)                        \
    GROUPED(ShieldLVup, ID)                   \
    UNIQUE(ShopPackage, ID)                   \
    UNIQUE(ShopProduct, ID)                   \
    UNIQUE(ShopProduct_new, ID)               \
    UNIQUE(ShopSection, ID)                   \
    UNIQUE(SupplyBoxEffect, ID)               \
    UNIQUE(TrophyCollect, ID)                 \
    UNIQUE(UnlockOffer, ArenaID)              \
    UNIQUE(UserLevel, Level)                  \
    UNIQUE(Vehicle, ID)                       \
    GROUPED(VehicleLVup, ID)                  \
    GROUPED(VideoAds, ArenaID)                \
    UNIQUE(Weapon, ID)                        \
    GROUPED(WeaponLVup, ID)                   \
    UNIQUE(WinChestGrade, ID)

namespace NORQ::ReferenceTable {

// For the main thread. Rows stay valid until the program ends, even after a newer package has replaced them.
class CReferenceManager : public CSingleton<CReferenceManager> {
public:
    // Defined in the source file, like everything that fills tables, to keep compile times short.
    CReferenceManager();
    ~CReferenceManager();

    // Replaces the tables one by one, so after an error some may be new and the others unchanged. Returns false for an
    // invalid package or a repeated key. Throws DataError for a cell that doesn't fit its column.
    [[nodiscard]] bool Load(Bytes bytesFileData);
    [[nodiscard]] bool Load(const Path& refsFilePath);  // accepts only files that end in ".refs"
    [[nodiscard]] bool Load(const TableTexts& texts);   // ignores unknown tables

    // The functions of each table, shown for Arena: RegistRefArena replaces all rows (false if there are none or a key
    // is repeated), FindRefArena finds a row or group by key (null if missing), GetRefArenas returns the table.
#define REGIST_AND_GET_(name)                           \
    bool RegistRef##name(std::vector<CRef##name> rows); \
    const auto& GetRef##name##s() const { return m_DicRef##name; }
#define UNIQUE_(name, key)                                    \
private:                                                      \
    UniqueTable<CRef##name, &CRef##name::key> m_DicRef##name; \
                                                              \
public:                                                       \
    REGIST_AND_GET_(name)                                     \
    const CRef##name* FindRef##name(decltype(m_DicRef##name)::KeyView key) const { return m_DicRef##name.Find(key); }
#define GROUPED_(name, key)                                                                     \
private:                                                                                        \
    GroupedTable<CRef##name, &CRef##name::key> m_DicRef##name;                                  \
                                                                                                \
public:                                                                                         \
    REGIST_AND_GET_(name)                                                                       \
    const std::vector<CRef##name>* FindRef##name(decltype(m_DicRef##name)::KeyView key) const { \
        const auto* group = m_DicRef##name.Find(key);                                           \
        return group ? &group->rows : nullptr;                                                  \
    }
    REFERENCE_TABLES(UNIQUE_, GROUPED_)
#undef REGIST_AND_GET_
#undef UNIQUE_
#undef GROUPED_
    const CRefSupplyBoxEffect* FindRefSupplyBoxEffect_New(int32_t key) const { return FindRefSupplyBoxEffect(key); }

private:
    template <class Table>
    bool ReplaceTable(Table& table, std::vector<typename Table::RowClass> rows);
    std::vector<std::shared_ptr<void>> m_replacedTables;  // earlier tables, whose rows may still be in use
};

}  // namespace NORQ::ReferenceTable
