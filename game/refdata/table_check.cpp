/*
 * Loads table texts into a store of its own and reports where the tables contradict each other or
 * the limits set here. CheckTables stops with a single problem if loading fails, because the other
 * checks need a filled store. Otherwise TableChecker::Run calls one group of checks after the
 * other; they read the store and add to a shared list of problems through Require. A failed check
 * doesn't end the run, so one call can report many mistakes, and each check has to cope with rows
 * that an earlier one found missing.
 */
#include "game/refdata/table_check.h"

#include <algorithm>
#include <map>
#include <set>

#include "core/text.h"
#include "game/net/protocol/battle_enums.h"
#include "game/net/protocol/enums.h"
#include "game/refdata/columns.h"
#include "game/refdata/item_columns.h"
#include "game/refdata/reference_manager.h"
#include "game/refdata/settings.h"

namespace NORQ::ReferenceTable {
namespace {
// Each item needs exactly MAX_LEVEL rows in its level table. MAX_CONTRIBUTION is the highest
// contribution for which FitAllPlayers demands bots.
constexpr int32_t MAX_LEVEL = 10, MAX_CONTRIBUTION = 10000;

// The effects of weapons and consumables that the client and the server support.
constexpr EEffectType SUPPORTED_EFFECTS[] = {EEffectType::InPull,
                                             EEffectType::ChangeWeapon,
                                             EEffectType::MakeFlame,
                                             EEffectType::Knockback,
                                             EEffectType::MakeStun,
                                             EEffectType::ScreenBlank,
                                             EEffectType::EquipBomb,
                                             EEffectType::DamageUpToBomb,
                                             EEffectType::DotDamage,
                                             EEffectType::HealByDotDamage,
                                             EEffectType::KnockbackFromHitPosition,
                                             EEffectType::ClearAbnormal,
                                             EEffectType::MoveSpeedUp,
                                             EEffectType::DefenceUp,
                                             EEffectType::ShotAndReloadDelayDown,
                                             EEffectType::DivideDamage,
                                             EEffectType::IncreaseStackCount,
                                             EEffectType::AttackUp,
                                             EEffectType::IncreaseAndResetStackCount,
                                             EEffectType::MakeElectricShock};

// Finds the row class for the table number in a StatInfo text. The order is part of the data's
// format: 3 is RefHelmet and 4 is RefHelmetLVup, so a new table may only be added at the end.
// Number 0 has no table, because CheckStatLine passes 0 for a number it can't read.
const Type* StatTable(int tableNumber) {
    const Type* tables[] = {nullptr,
                            &TypeOf<CRefWeapon>(),
                            &TypeOf<CRefWeaponLVup>(),
                            &TypeOf<CRefHelmet>(),
                            &TypeOf<CRefHelmetLVup>(),
                            &TypeOf<CRefArmor>(),
                            &TypeOf<CRefArmorLVup>(),
                            &TypeOf<CRefShield>(),
                            &TypeOf<CRefShieldLVup>(),
                            &TypeOf<CRefVehicle>(),
                            &TypeOf<CRefVehicleLVup>()};
    return tableNumber > 0 && tableNumber < int(std::size(tables)) ? tables[tableNumber] : nullptr;
}

// Holds a reference to the store, which must outlive the checker.
class TableChecker {
public:
    explicit TableChecker(const CReferenceManager& store) : m_store(store) {}

    // Call it once per checker, because it moves the collected problems out. The groups don't
    // depend on each other; their order only decides the order of the problems.
    std::vector<TableProblem> Run() {
        CheckItems();
        CheckBattles();
        CheckChests();
        CheckRewards();
        CheckShop();
        CheckSettings();
        return std::move(m_problems);
    }

private:
    // Returns nothing, so the caller continues after a failure and must test pointers again before
    // using them. The arguments are evaluated even if the check passes, so they mustn't read
    // through a pointer that may be null.
    template <class... A>
    void Require(bool isValid, std::string_view table, std::string_view text, const A&... arguments) {
        if (!isValid) m_problems.push_back({std::string(table) + ".csv", 0, Format(text, arguments...)});
    }
    // Looks in RefEquipInfo alone, which covers all kinds of items. CheckItemTable reports items
    // of the five tables that are missing there.
    bool IsItem(int32_t id) const { return m_store.FindRefEquipInfo(id); }
    // Relies on the order of EWeaponType: thrown weapons and consumables must come from Throw on.
    // Other kinds of items and unknown ids give false, because they have no row in RefWeapon.
    bool IsStackable(int32_t id) const {  // counted in pieces, not in cards
        const CRefWeapon* weapon = m_store.FindRefWeapon(id);
        return weapon && weapon->WeaponType >= int32_t(EWeaponType::Throw);
    }
    // A reward id is the key of a group in RefChestRewardIDInfo, whose rows name a chest for each
    // arena. It isn't a ChestID.
    bool IsChestReward(int32_t id) const { return m_store.FindRefChestRewardIDInfo(id); }

    // Checks a reward: an item, a chest's reward id, or money.
    void CheckReward(std::string_view table, int32_t rowID, int32_t type, int32_t id, int32_t amount) {
        // For money the id is ignored. Types other than these four are invalid, so a package can't
        // contain another package.
        const bool isValid = type == int32_t(EItemType::Equip) ? IsItem(id)
                             : type == int32_t(EItemType::Chest)
                                 ? IsChestReward(id)
                                 : type == int32_t(EItemType::Cash) || type == int32_t(EItemType::Gold);
        // The amount must be above 0 for chests too; callers whose chests have no amount of their
        // own pass 1.
        Require(isValid && amount > 0, table, "row {0}: wrong type {1}, id {2} or amount {3}", rowID, type, id, amount);
    }

    // -- items
    void CheckItems() {
        // The last argument must equal Equiptype in RefEquipInfo for all rows of the table.
        // Consumables are in RefWeapon, so they need the type Weapon there too.
        CheckItemTable(m_store.GetRefWeapons(), m_store.GetRefWeaponLVups(), EEquipType::Weapon);
        CheckItemTable(m_store.GetRefHelmets(), m_store.GetRefHelmetLVups(), EEquipType::Helmet);
        CheckItemTable(m_store.GetRefArmors(), m_store.GetRefArmorLVups(), EEquipType::Armor);
        CheckItemTable(m_store.GetRefShields(), m_store.GetRefShieldLVups(), EEquipType::Shield);
        CheckItemTable(m_store.GetRefVehicles(), m_store.GetRefVehicleLVups(), EEquipType::Vehicle);
        for (const CRefWeapon& row : m_store.GetRefWeapons())
            Require(row.ZoomFactor > 0 && row.Magazine > 0 && row.ShootingCount > 0 && row.ConsecutiveCount > 0 &&
                        row.ConsecutiveDelay > 0 && row.TouchHoldConsecutiveDelay > 0 && row.ShootingDelay > 0,
                    "RefWeapon", "{0}: the values of the fire cycle must be above 0", row.ID);
        for (const CRefVehicle& row : m_store.GetRefVehicles())
            Require(row.CarPacketInterval > 0 && row.RushSpeed > 0 && row.AvoidArea > 0 && row.AvoidSpeed > 0 &&
                        row.DodgeDistance > 0 && row.DodgeSpeed > 0 && row.DodgeGaugeUsage > 0,
                    "RefVehicle", "{0}: the movement values must be above 0", row.ID);
        // Equal minimum and maximum speeds pass.
        for (const auto& levels : m_store.GetRefVehicleLVups())
            for (const CRefVehicleLVup& row : levels.rows)
                Require(row.MovingCycle > 0 && row.MovingArea > 0 && row.MovingSpeedMin > 0 &&
                            row.MovingSpeedMax >= row.MovingSpeedMin,
                        "RefVehicleLVup", "{0}: a movement value is 0, or the maximum speed is too low", row.ID);
        for (const CRefAccountdefault& row : m_store.GetRefAccountdefaults())
            CheckReward("RefAccountdefault", row.ID, row.Itemtype, row.ItemID, row.Amount);
    }

    // Compares one table of items with RefEquipInfo and with its level table, the latter in both
    // directions: an item without levels is a problem, and so are levels without an item.
    // ItemColumns supplies the fields whose names differ between the five tables.
    template <class Items, class Levels>
    void CheckItemTable(const Items& items, const Levels& levels, EEquipType type) {
        using Columns = ItemColumns<typename Items::RowClass>;
        std::set<int32_t> sortNumbers;
        for (const auto& row : items) {
            const CRefEquipInfo* info = m_store.FindRefEquipInfo(row.ID);
            // `info` is tested first, so a missing row is reported without being read.
            Require(info && info->Equiptype == int32_t(type) && info->Grade == row.Grade &&
                        info->AppearanceStage == row.AppearanceStage,
                    "RefEquipInfo", "{0} is missing, or differs from {1}", row.ID, Columns::table);
            Require(row.Grade >= 1 && row.Grade <= 4, Columns::table, "{0}: there is no grade {1}", row.ID, row.Grade);
            // AppearanceStage holds an ArenaID.
            Require(m_store.FindRefArena(row.AppearanceStage), Columns::table, "{0}: there is no arena {1}", row.ID,
                    row.AppearanceStage);
            Require(!(row.*Columns::name).empty() && !(row.*Columns::icon).empty() && !(row.*Columns::asset).empty(),
                    Columns::table, "{0}: needs a name, an icon and an asset", row.ID);
            // ListSort 0 may occur repeatedly, because it is never put into the set. Other numbers
            // must be unique within this table, but may recur in the table of another kind.
            Require(!row.ListSort || sortNumbers.insert(row.ListSort).second, Columns::table,
                    "{0}: another item has the same ListSort {1}", row.ID, row.ListSort);
            for (const std::string& line : StatLines(row)) CheckStatLine(Columns::table, row.ID, line);
            const auto* group = levels.Find(row.ID);
            // The name of the level table is derived: "RefHelmet" becomes "RefHelmetLVup".
            Require(group && AreComplete(group->rows), std::string(Columns::table) + "LVup",
                    "{0}: needs levels 1 to {1} with costs; NextLevel of the last one must be {1}", row.ID, MAX_LEVEL);
        }
        for (const auto& group : levels)
            Require(items.Find(group.key), std::string(Columns::table) + "LVup", "unknown item {0}", group.key);
    }

    // Looks for exactly one fitting row per level, whatever the order of the rows.
    template <class Row>
    static bool AreComplete(const std::vector<Row>& levels) {
        for (int32_t level = 1; level <= MAX_LEVEL; ++level)
            if (std::ranges::count_if(levels, [&](const Row& row) {
                    // Level 9 must lead to min(10, 10) = 10 and have both costs. Level 10 gives
                    // min(11, 10) = 10, so its NextLevel is its own level, and it needs no costs.
                    return row.CurrentLevel == level && row.NextLevel == std::min(level + 1, MAX_LEVEL) &&
                           (level == MAX_LEVEL || (row.LevelupCardAmount > 0 && row.LevelupGoldAmount > 0));
                }) != 1)
                return false;
        // Ten different rows have matched by now, so a larger group contains a row with a level
        // outside 1 to 10.
        return levels.size() == size_t(MAX_LEVEL);
    }

    // A line has four parts separated by commas, of which the second and third are checked: the
    // table's number for StatTable and the name of a column there. With 3 and HelmetName, the name
    // is searched among the fields of CRefHelmet. A wrong count of parts, an unreadable number and
    // an unknown number all lead to a null table and so to a problem.
    void CheckStatLine(const char* table, int32_t id, const std::string& line) {
        if (line.empty()) return;
        const auto parts = Split(line, ",");
        const Type* statTable = parts.size() == 4 ? StatTable(Parse<int>(parts[1]).value_or(0)) : nullptr;
        Require(statTable && std::ranges::count(statTable->fields, parts[2], &Field::name), table,
                "{0}: \"{1}\" must name a column", id, line);
    }

    // -- battles
    void CheckBattles() {
        for (const CRefArena& row : m_store.GetRefArenas()) {
            const int32_t id = row.ArenaID;
            // The id's last two digits repeat ArenaNumber: 203 % 100 = 3, so arena 203 needs the
            // number 3.
            Require(id % 100 == row.ArenaNumber, "RefArena", "{0}: the id must end in the arena's number", id);
            Require(row.MaxTrophy > 0, "RefArena", "{0}: MaxTrophy must be above 0", id);
            Require(row.VersusCondition >= 1 && row.VersusCondition <= 3, "RefArena",
                    "{0}: VersusCondition must be 1 to 3, because a team has three seats", id);
            Require(row.Mode >= 1 && row.Mode <= 3, "RefArena", "{0}: Mode must be 1 to 3", id);
            Require(Split(row.EmblemRGB, "/").size() == 2, "RefArena", "{0}: EmblemRGB needs two colours", id);
            // Surplus entries in MaterialIndex are allowed. Both texts are joined to search them
            // for spaces at once.
            Require(Split(row.ArenaAssetID, ",").size() <= Split(row.MaterialIndex, ",").size() &&
                        (row.ArenaAssetID + row.MaterialIndex).find(' ') == std::string::npos,
                    "RefArena", "{0}: MaterialIndex needs an entry for each ArenaAssetID, without spaces", id);
            // The times count down from PlayingTime to 0. With a PlayingTime of 180, the steps 180
            // to 60 and 60 to 0 pass, while 180 to 60 and 50 to 0 leave a gap. A group that was
            // found has at least one row, so its front and back can be read.
            const auto* steps = m_store.FindRefBattleArea(id);
            bool isComplete = steps && steps->front().BeginTime == row.PlayingTime && !steps->back().EndTime;
            for (size_t i = 1; isComplete && i < steps->size(); ++i)
                isComplete = (*steps)[i].BeginTime == (*steps)[i - 1].EndTime;
            Require(isComplete, "RefBattleArea", "{0}: the steps must cover the whole battle", id);
            // RefArenaMatchingRule is searched by the arena's number, the other four tables by its
            // full id.
            Require(m_store.FindRefVideoAds(id) && m_store.FindRefUnlockOffer(id) && m_store.FindRefWinChestGrade(id) &&
                        m_store.FindRefAIMatching(id) && m_store.FindRefArenaMatchingRule(row.ArenaNumber),
                    "RefArena",
                    "{0} needs rows in RefVideoAds, RefUnlockOffer, RefWinChestGrade, RefAIMatching and "
                    "RefArenaMatchingRule",
                    id);
        }
        Require(std::ranges::count(m_store.GetRefArenas(), 0, &CRefArena::UnlockTrophy), "RefArena",
                "an arena needs UnlockTrophy 0, because new players have no trophies");
        // Filled from all patterns before the loop over RefAIMatching, which needs the complete
        // set.
        std::set<int32_t> botGroupIDs;
        for (const CRefAIPattern& row : m_store.GetRefAIPatterns()) {
            botGroupIDs.insert(row.GroupID);
            // All seven fields must name an item; 0 doesn't count as an empty slot.
            for (int32_t id : {row.WeaponSlot1ID, row.WeaponSlot2ID, row.WeaponSlot3ID, row.UsingHelmetID,
                               row.UsingArmorID, row.UsingShieldID, row.UsingVehicleID})
                Require(IsItem(id), "RefAIPattern", "{0}: there is no item {1}", row.ID, id);
        }
        for (const auto& arena : m_store.GetRefAIMatchings()) {
            Require(FitAllPlayers(arena.rows), "RefAIMatching",
                    "{0}: each StatusType from 0 to 2 needs rows for all trophies and for contributions up to {1}",
                    arena.key, MAX_CONTRIBUTION);
            for (const CRefAIMatching& row : arena.rows)
                Require(botGroupIDs.contains(row.AIGroupID), "RefAIMatching", "there is no group {0}", row.AIGroupID);
        }
        // The country must be written as in Countrycode2, which CheckSettings wants in lower case.
        for (const CRefAIProfile& row : m_store.GetRefAIProfiles())
            Require(m_store.FindRefCountry(row.CountryCode), "RefAIProfile", "{0}: there is no country {1}", row.ID,
                    row.CountryCode);
        // Effect type 0 marks an unused slot. Other types must be in SUPPORTED_EFFECTS, so a new
        // effect has to be added there before the tables may use it.
        for (const auto& group : m_store.GetRefWeaponLVups())
            for (const CRefWeaponLVup& row : group.rows)
                for (const int32_t type :
                     {row.EffectType1, row.EffectType2, row.EffectType3, row.EffectType4, row.EffectType5})
                    Require(!type || std::ranges::count(SUPPORTED_EFFECTS, EEffectType(type)), "RefWeaponLVup",
                            "{0}: unsupported effect type {1}", row.ID, type);
        // EffectID may be 0, unlike MissionType below, which starts at 1.
        for (const CRefSupplyBoxEffect& row : m_store.GetRefSupplyBoxEffects())
            Require(row.EffectID >= 0 && row.EffectID < int32_t(ESupplyBoxEffectType::Max), "RefSupplyBoxEffect",
                    "{0}: unknown EffectID {1}", row.ID, row.EffectID);
        for (const CRefDailyMissionInfo& row : m_store.GetRefDailyMissionInfos())
            Require(row.MissionType > 0 && row.MissionType < int32_t(EMissionType::Max), "RefDailyMissionInfo",
                    "{0}: unknown MissionType {1}", row.ID, row.MissionType);
        Require(m_store.FindRefFireworkPieceData(1), "RefFireworkPieceData", "there is no pattern 1");
    }

    // False if some players would meet no bots. A gap begins at 0 or where a row ends.
    static bool FitAllPlayers(const std::vector<CRefAIMatching>& rows) {
        // A row that reaches this many trophies counts as open at the top, so nothing above it is
        // tested.
        constexpr int32_t MANY_TROPHIES = 100'000;
        // Testing these few values is enough: going down from an uncovered point in either
        // direction, one ends at 0 or just above the maximum of some row. If rows cover the
        // trophies 0 to 99 and 200 to 100,000, the values 0 and 100 are tested, and 100 reveals
        // the gap.
        std::vector<int32_t> trophyCounts = {0}, contributions = {0};
        for (const CRefAIMatching& row : rows) {
            if (row.MaxTrophy < MANY_TROPHIES) trophyCounts.push_back(row.MaxTrophy + 1);
            if (row.MaxContribution < MAX_CONTRIBUTION) contributions.push_back(row.MaxContribution + 1);
        }
        for (const int32_t streak : {0, 1, 2})
            for (const int32_t trophies : trophyCounts)
                for (const int32_t contribution : contributions)
                    if (std::ranges::none_of(rows, [&](const CRefAIMatching& row) {
                            // Both ends of a range belong to it, which is why the tested values
                            // are each maximum plus 1.
                            return row.StatusType == streak && row.MinTrophy <= trophies && trophies <= row.MaxTrophy &&
                                   row.MinContribution <= contribution && contribution <= row.MaxContribution;
                        }))
                        return false;
        return true;
    }

    // -- chests and prizes
    bool HasCards(int32_t groupID, EEquipGrade grade) const {
        // True if the group has a card of this grade that can be drawn. Cards with Prob 0 don't
        // count, nor do ids missing in RefEquipInfo; CheckChests reports the latter separately.
        const auto* cards = m_store.FindRefEquipProb(groupID);
        return cards && std::ranges::any_of(*cards, [&](const CRefEquipProb& card) {
                   const CRefEquipInfo* item = m_store.FindRefEquipInfo(card.ID);
                   return card.Prob > 0 && item && item->Grade == int32_t(grade);
               });
    }
    void CheckChests() {
        for (const CRefChestInfo& row : m_store.GetRefChestInfos()) {
            Require(row.OpenTime > 0 && row.OpenCost > 0, "RefChestInfo", "{0}: OpenTime and OpenCost must be above 0",
                    row.ChestID);
            // Gold and cards are required in a chest, while 0 as the group of cash or items means
            // that it has none.
            Require(m_store.FindRefGoldProb(row.GoldGroupID) && m_store.FindRefEquipProb(row.EquipGroupID) &&
                        (!row.CashGroupID || m_store.FindRefCashProb(row.CashGroupID)) &&
                        (!row.ItemGroupID || m_store.FindRefItemProb(row.ItemGroupID)),
                    "RefChestInfo", "{0}: a group of its contents is missing", row.ChestID);
            // The sum of the minimum amounts of the three higher grades.
            const int32_t guaranteedAmount = row.MinRareAmount + row.MinEpicAmount + row.MinLegendAmount;
            Require(guaranteedAmount <= row.TotalAmount, "RefChestInfo", "{0}: the guaranteed cards exceed TotalAmount",
                    row.ChestID);
            // The largest number of cards that the chest may need of each grade. Normal cards fill
            // what remains: with a TotalAmount of 20, an ItemAmount of 2 and 3 guaranteed cards,
            // up to 20 - 2 - 3 = 15 are normal. A grade whose amount is 0 or less needs no cards
            // in the group.
            const std::pair<EEquipGrade, int32_t> maxAmounts[] = {
                {EEquipGrade::Normal, row.TotalAmount - row.ItemAmount - guaranteedAmount},
                {EEquipGrade::Rare, row.MaxRareAmount},
                {EEquipGrade::Epic, row.MaxEpicAmount},
                {EEquipGrade::Legend, row.MaxLegendAmount}};
            for (const auto& [grade, amount] : maxAmounts)
                Require(amount <= 0 || HasCards(row.EquipGroupID, grade), "RefChestInfo",
                        "{0}: its cards in RefEquipProb, group {1}, lack grade {2}", row.ChestID, row.EquipGroupID,
                        int32_t(grade));
            Require(Split(row.ChestAssetID, ",").size() == 3, "RefChestInfo",
                    "{0}: ChestAssetID needs body, lid and effect", row.ChestID);
        }
        for (const auto& reward : m_store.GetRefChestRewardIDInfos()) {
            for (const CRefChestRewardIDInfo& row : reward.rows)
                Require(m_store.FindRefChestInfo(row.ChestID), "RefChestRewardIDInfo", "{0}: there is no chest {1}",
                        reward.key, row.ChestID);
            // Condition holds an ArenaID. A new arena therefore needs a row in the group of every
            // reward id, and two rows for one arena are a problem as well.
            for (const CRefArena& arena : m_store.GetRefArenas())
                Require(std::ranges::count(reward.rows, arena.ArenaID, &CRefChestRewardIDInfo::Condition) == 1,
                        "RefChestRewardIDInfo", "{0} needs one row for arena {1}", reward.key, arena.ArenaID);
        }
        // Cards and pieces are kept apart: what IsStackable accepts belongs in RefItemProb, other
        // items in RefEquipProb.
        for (const auto& group : m_store.GetRefEquipProbs())
            for (const CRefEquipProb& row : group.rows) {
                Require(IsItem(row.ID), "RefEquipProb", "there is no item {0}", row.ID);
                Require(!IsStackable(row.ID), "RefEquipProb", "{0} has no cards: move it to RefItemProb", row.ID);
            }
        for (const auto& group : m_store.GetRefItemProbs())
            for (const CRefItemProb& row : group.rows)
                Require(IsStackable(row.ID), "RefItemProb", "{0} is neither thrown nor a consumable", row.ID);
    }

    void CheckRewards() {
        // The prizes are found in two steps: the wheel's row gives a RouletteType, which is the
        // key of the group of prizes.
        for (int32_t id : {int32_t(ERouletteType::Free), int32_t(ERouletteType::Premium)}) {
            const CRefRoulette* row = m_store.FindRefRoulette(id);
            const auto* prizes = row ? m_store.FindRefRouletteRewardGroup(row->RouletteType) : nullptr;
            Require(prizes && prizes->size() == 10, "RefRoulette", "{0}: the wheel needs ten prizes", id);
            // Without this, the loop below would read a missing group.
            if (!prizes) continue;
            for (const CRefRouletteRewardGroup& prize : *prizes)
                CheckReward("RefRouletteRewardGroup", id, prize.ItemType, prize.ItemID, prize.ItemValue);
        }
        // The map sorts the goals by OrderID, since the rows may stand in any order. Rows with the
        // same OrderID overwrite each other, which the comparison of sizes below detects.
        std::map<int32_t, int32_t> trophyGoals;
        for (const CRefTrophyCollect& row : m_store.GetRefTrophyCollects()) {
            trophyGoals[row.OrderID] = row.Trophycount;
            CheckReward("RefTrophyCollect", row.ID, row.Itemtype, row.ItemID, row.Amount);
        }
        bool isSorted = trophyGoals.size() == m_store.GetRefTrophyCollects().size();
        // std::exchange returns the previous count and stores the current one. The goals 100, 200,
        // 200 are compared as 100 > 0, 200 > 100 and 200 > 200, so the last one fails. As `last`
        // begins at 0, the first goal must be above 0.
        for (int32_t last = 0; const auto& [order, count] : trophyGoals) isSorted &= count > std::exchange(last, count);
        Require(isSorted, "RefTrophyCollect", "Trophycount must rise with OrderID");

        for (const CRefDailyMissionInfo& row : m_store.GetRefDailyMissionInfos()) {
            // Also true for items. A chest is checked with the amount 1, whatever its
            // MissionRewardAmount is.
            const bool isMoney = row.MissionRewardType != int32_t(EItemType::Chest);
            CheckReward("RefDailyMissionInfo", row.ID, row.MissionRewardType, row.MissionRewardValue,
                        isMoney ? row.MissionRewardAmount : 1);
            Require(m_store.FindRefArena(row.ArenaID) && row.MissionCount > 0, "RefDailyMissionInfo",
                    "{0}: unknown arena, or MissionCount is 0", row.ID);
            // Only for this type of mission is MissionValueA looked up as a weapon.
            Require(
                row.MissionType != int32_t(EMissionType::UseThrowWeapon) || m_store.FindRefWeapon(row.MissionValueA),
                "RefDailyMissionInfo", "{0}: there is no weapon {1}", row.ID, row.MissionValueA);
        }
        int32_t lastDivisionID = 0;
        for (const CRefLeagueDivision& row : m_store.GetRefLeagueDivisions()) {
            // Compares in the order of the table's text, so the rows must be sorted too. The
            // expected id rises with each row: the ids 1, 3, 4 give two problems, for 3 and for 4.
            Require(row.DivisionID == ++lastDivisionID, "RefLeagueDivision",
                    "{0}: DivisionID must count from 1 without gaps", row.DivisionID);
            CheckRanks("RefLeagueDivisionReward", row.DivisionID, m_store.FindRefLeagueDivisionReward(row.DivisionID));
        }
        // Gold Rush has one list of ranks in a table with unique keys, not a group per division.
        // It is copied because CheckRanks takes a vector.
        const auto& goldRushRewards = m_store.GetRefGoldRushRewards();
        const std::vector<CRefGoldRushReward> rows(goldRushRewards.begin(), goldRushRewards.end());
        CheckRanks("RefGoldRushReward", 0, &rows);
    }

    // The rows must be sorted and begin at rank 1. The ranges 1 to 1, 2 to 10 and 11 to 50 pass;
    // after 1 to 1, a row from 3 to 10 fails, because rank 2 was expected. Null, for a division
    // without rewards, is reported as incomplete.
    template <class Row>
    void CheckRanks(const char* table, int32_t id, const std::vector<Row>* rows) {
        bool isComplete = rows;
        int32_t expectedRank = 1;
        if (rows)
            for (const Row& row : *rows) {
                isComplete &= row.BeginRank == expectedRank && row.EndRank >= expectedRank;
                // Continues from this row's end even after a gap, so the following rows are still
                // compared with their neighbour.
                expectedRank = row.EndRank + 1;
                const bool isChest = row.RewardItemType == int32_t(EItemType::Chest);
                // For money, RewardItemID is the amount, so it is passed as the amount too. Chests
                // have no amount here and get 1. The problem names the row by its BeginRank.
                CheckReward(table, row.BeginRank, row.RewardItemType, row.RewardItemID, isChest ? 1 : row.RewardItemID);
            }
        Require(isComplete, table, "{0}: the ranks must follow each other without gaps", id);
    }

    // -- shop
    void CheckShop() {
        // Collects the ProductIDs except "none". The check of RefPurchaseEvent below needs all of
        // them, so the loop over the products must come first.
        std::set<std::string> storeProducts;
        for (const CRefShopProduct_new& row : m_store.GetRefShopProduct_news()) {
            const int32_t id = row.ID;
            const bool isPackage = row.ItemType == int32_t(EItemType::Package);
            const CRefShopSection* section = m_store.FindRefShopSection(row.SectionID);
            Require(section, "RefShopProduct_new", "{0}: there is no section {1}", id, row.SectionID);
            // A missing section has been reported above; type 0 lets the remaining checks of this
            // product go on.
            const auto shopType = EShopType(section ? section->ShopType : 0);
            const bool showsStorePrice = shopType == EShopType::Cash || shopType == EShopType::Package;
            Require(!showsStorePrice || row.CostType == int32_t(ECostType::Money), "RefShopProduct_new",
                    "{0}: its section shows prices in real money, so CostType must be {1}", id,
                    int32_t(ECostType::Money));
            // Comparing the two conditions covers both mistakes: a product for money without a
            // ProductID, and one for another currency that has one.
            Require((row.CostType == int32_t(ECostType::Money)) == (row.ProductID != "none") && row.Cost > 0,
                    "RefShopProduct_new", "{0}: needs a Cost, and a ProductID if sold for money, otherwise \"none\"",
                    id);
            Require(row.ProductID == "none" || storeProducts.insert(row.ProductID).second, "RefShopProduct_new",
                    "{0}: another product has the ProductID {1}", id, row.ProductID);
            Require(row.StartTime < row.EndTime, "RefShopProduct_new", "{0} ends before it starts", id);
            Require(!row.RollingType || row.RollingTime > 0, "RefShopProduct_new", "{0} needs a RollingTime", id);
            // A package's contents are in RefShopPackage under the same ID, so its own ItemID and
            // Amount aren't checked. Other products contain their reward themselves.
            if (isPackage)
                Require(m_store.FindRefShopPackage(id), "RefShopPackage", "{0} is missing", id);
            else
                CheckReward("RefShopProduct_new", id, row.ItemType, row.ItemID, row.Amount);
        }
        for (const CRefShopPackage& row : m_store.GetRefShopPackages()) {
            Require(m_store.FindRefShopProduct_new(row.ID), "RefShopPackage", "unknown product {0}", row.ID);
            bool hasChest = false;
            for (const auto& [type, item, amount] : row.Items()) {
                // Unused places are skipped, so a chest may be followed by empty ones.
                if (!type) continue;
                CheckReward("RefShopPackage", row.ID, type, item, amount);
                // Tested before `hasChest` is updated, so the chest itself passes and the next
                // used place is reported.
                Require(!hasChest, "RefShopPackage", "{0}: nothing is shown after a chest", row.ID);
                hasChest = type == int32_t(EItemType::Chest);
            }
        }
        for (const CRefPurchaseEvent& row : m_store.GetRefPurchaseEvents()) {
            // Events refer to the product by its ProductID text, not by the number in ID.
            Require(storeProducts.contains(row.ProductID), "RefPurchaseEvent", "{0}: there is no product {1}", row.ID,
                    row.ProductID);
            if (row.Itemtype == int32_t(EItemType::Chest))
                Require(m_store.FindRefChestInfo(row.ItemID), "RefPurchaseEvent",
                        "{0}: there is no chest {1} (this table needs a ChestID, not a reward id)", row.ID, row.ItemID);
            else
                CheckReward("RefPurchaseEvent", row.ID, row.Itemtype, row.ItemID, row.Amount);
        }
        for (const CRefUnlockOffer& row : m_store.GetRefUnlockOffers()) {
            const CRefShopProduct_new* product = m_store.FindRefShopProduct_new(row.ProductID);
            Require(product && product->HasRollingType(ERollingType::UnlockOffer), "RefUnlockOffer",
                    "product {0} is missing, or its RollingType isn't 1", row.ProductID);
        }
        // Only popups of type 2 or less show a product; for the others ViewID isn't looked up.
        for (const CRefLoginPopUp& row : m_store.GetRefLoginPopUps())
            Require(row.LoginPopUpType > 2 || m_store.FindRefShopProduct_new(row.ViewID), "RefLoginPopUp",
                    "{0}: there is no product {1}", row.OrderID, row.ViewID);
        // The second "s" in the function's name comes from REFERENCE_TABLES' accessors, which
        // append one to each table's name.
        for (const auto& arena : m_store.GetRefVideoAdss())
            for (size_t i = 0; i < arena.rows.size(); ++i) {
                const CRefVideoAds& row = arena.rows[i];
                // The rows must stand in the order of the videos: the first has RewardCnt 1, the
                // second 2.
                Require(row.RewardCnt == int32_t(i + 1), "RefVideoAds", "{0}: RewardCnt must count from 1", arena.key);
                CheckReward("RefVideoAds", arena.key, row.ProductType, row.ItemID, row.Amount);
            }
        // Each combination of 5 kinds, 4 grades and 3 purchases needs a price, which makes 60. The
        // rows are grouped by kind, so grade and purchase are searched within the group.
        for (int32_t type = 1; type <= 5; ++type)
            for (int32_t grade = 1; grade <= 4; ++grade)
                for (int32_t count = 1; count <= 3; ++count) {
                    const auto* prices = m_store.FindRefEquipCuration(type);
                    Require(prices && std::ranges::any_of(*prices,
                                                          [&](const CRefEquipCuration& row) {
                                                              return row.EquipGrade == grade && row.TryCount == count &&
                                                                     row.Cost > 0;
                                                          }),
                            "RefEquipCuration", "kind {0}, grade {1}: purchase {2} has no price", type, grade, count);
                }
    }

    // -- settings
    int32_t Setting(IntSetting key) const {
        // Gives 0 for a missing or unreadable setting. CheckSettings has reported such a setting
        // by then, and a missing BaseMode passes its range check as 0, so it isn't reported twice.
        const CRefCommonconfig* row = m_store.FindRefCommonconfig(key);
        return row && row->ConfigValue ? Parse<int32_t>(*row->ConfigValue).value_or(0) : 0;
    }
    void CheckSettings() {
        // `fits` is called only if the row exists and has a value, so it can read the text
        // directly.
        auto requireSetting = [&](std::string_view key, auto&& fits) {
            const CRefCommonconfig* row = m_store.FindRefCommonconfig(key);
            Require(row && row->ConfigValue && fits(*row->ConfigValue), "RefCommonconfig",
                    "{0} is missing or has the wrong type", key);
        };
        for (std::string_view key : INT_SETTINGS)
            requireSetting(key, [](const std::string& text) { return bool(Parse<int32_t>(text)); });
        for (std::string_view key : FLOAT_SETTINGS)
            requireSetting(key, [](const std::string& text) { return bool(ParseFloat(text)); });
        for (std::string_view key : TEXT_SETTINGS) requireSetting(key, [](const std::string&) { return true; });
        for (const IntSetting key :
             {IntSetting("FreeChestRewardID"), IntSetting("KillChestRewardID"), IntSetting("GiftChestRewardID")})
            Require(IsChestReward(Setting(key)), "RefCommonconfig", "{0} is not a reward id", key);
        // GiftChestRewardID is in both loops, so its number must exist as a reward id and as a
        // ChestID. TutorialChestRewardID is a ChestID, in spite of its name.
        for (const IntSetting key : {IntSetting("GiftChestRewardID"), IntSetting("TutorialChestRewardID")})
            Require(m_store.FindRefChestInfo(Setting(key)), "RefCommonconfig", "{0} is not a chest", key);
        Require(Setting("BaseMode") >= 0 && Setting("BaseMode") <= 2, "RefCommonconfig", "BaseMode must be 0 to 2");
        // TipID is unique, so if n rows contain all numbers from 1 to n, there can be no others.
        for (int32_t tipID = 1; tipID <= int32_t(m_store.GetRefGameTips().size()); ++tipID)
            Require(m_store.FindRefGameTip(tipID), "RefGameTip", "TipID must count from 1 without gaps");
        Require(m_store.FindRefGDPRUrl("ETC"), "RefGDPRUrl", "there is no row ETC");
        // Lookups distinguish case, and the two tables use different ones: lower case here,
        // capitals in RefGDPRUrl.
        for (const CRefCountry& row : m_store.GetRefCountrys())
            Require(row.Countrycode2 == Lower(row.Countrycode2), "RefCountry", "{0}: use lower case", row.Countrycode2);
        for (const CRefGDPRUrl& row : m_store.GetRefGDPRUrls())
            Require(row.Countrycode == Upper(row.Countrycode), "RefGDPRUrl", "{0}: use capitals", row.Countrycode);
    }

    const CReferenceManager& m_store;
    std::vector<TableProblem> m_problems;
};
}  // namespace

std::vector<TableProblem> CheckTables(const TableTexts& texts) {
    // A separate store rather than the shared instance, so checking doesn't replace the tables
    // that the game is using.
    CReferenceManager store;
    try {
        // The message names no table, because Load returns just false, whichever table was
        // refused.
        if (!store.Load(texts)) return {{"", 0, "a table is empty or contains a key twice"}};
    } catch (const DataError& error) {
        // A cell that doesn't fit its column ends the loading with an exception, whose text
        // becomes the problem.
        return {{"", 0, error.what()}};
    }
    return TableChecker(store).Run();
}

}  // namespace NORQ::ReferenceTable
