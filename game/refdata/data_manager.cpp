/*
 * Answers the game's lookups in the reference tables, from settings and equipment levels to
 * chests, shop products and notices. Load fills the store from a package; the queries then fetch
 * rows by key through Store() or scan a whole table, sharing the Find helpers at the top. Returned
 * row pointers refer to the store's own rows, not to copies. A lookup without a match gives null,
 * 0, false or an empty result, unless the method has a fallback row.
 */
#include "game/refdata/data_manager.h"

#include <algorithm>

#include "core/log.h"
#include "core/text.h"
#include "game/net/protocol/battle_enums.h"
#include "game/refdata/columns.h"

namespace NORQ::ReferenceTable {
namespace {
// Returns the address of the first match, or null, in place of an iterator. The result points into
// `list`, so a temporary must not be passed.
template <class List, class Fits>
auto Find(const List& list, Fits&& fits) -> decltype(&*list.begin()) {
    const auto at = std::find_if(list.begin(), list.end(), fits);
    return at == list.end() ? nullptr : &*at;
}
template <class Row, class Fits>
const Row* Find(const std::vector<Row>* list, Fits&& fits) {  // `list` may be null
    return list ? Find(*list, fits) : nullptr;
}

template <class Row>
const Row* RowOfLevel(const std::vector<Row>* levels, int32_t level) {
    return Find(levels, [&](const Row& row) { return row.CurrentLevel == level; });
}

// Returns the last level, where NextLevel equals CurrentLevel, or the greatest NextLevel if there is no such row.
template <class Row>
int32_t MaxLevel(const std::vector<Row>* levels) {
    // With the steps 1 to 2, 2 to 3 and 3 to 3, the last row gives 3. Without that row the loop
    // below finds 3 as the greatest NextLevel; a missing list gives 0.
    if (auto* lastLevel = Find(levels, [](const Row& row) { return row.CurrentLevel == row.NextLevel; }))
        return lastLevel->NextLevel;
    int32_t greatestLevel = 0;
    if (levels)
        for (const Row& row : *levels) greatestLevel = std::max(greatestLevel, row.NextLevel);
    return greatestLevel;
}

template <class Row>
const Row* RowOfRank(const std::vector<Row>* brackets, int32_t rank) {
    // Both ends belong to the bracket; of overlapping brackets the first in the list wins.
    return Find(brackets, [&](const Row& row) { return row.BeginRank <= rank && rank <= row.EndRank; });
}

template <class T>
T ParseSetting(std::string_view key, const CRefCommonconfig* row, std::optional<T> (*parse)(std::string_view)) {
    // A setting without a row or a value counts as 0, which callers cannot tell from a real 0.
    // Text that does not parse is an error in the data and throws instead.
    if (!row || !row->ConfigValue) return 0;
    if (const std::optional<T> value = parse(*row->ConfigValue)) return *value;
    throw DataError(Format("RefCommonconfig, {0}: \"{1}\" is not a valid number", key, *row->ConfigValue));
}
}  // namespace

bool DataManager::Load(const PackageReader& readPackage) {
    // The reader is called only until a load succeeds. After a failure the flag is still false, so
    // a later call tries again.
    if (m_isLoaded) return true;
    try {
        if (std::optional<Bytes> package = readPackage()) m_isLoaded = Store().Load(std::move(*package));
        if (!m_isLoaded) Log(ELog::Error, "The reference tables are missing or damaged");
    } catch (const DataError& error) {
        Log(ELog::Error, std::string("The reference tables are damaged: ") + error.what());
    }
    return m_isLoaded;
}

// -- settings

const CRefCommonconfig* DataManager::GetRefCommonconfig(std::string_view key) {
    return Store().FindRefCommonconfig(key);
}
std::string DataManager::GetRefCommonconfigValue(TextSetting key) {
    const CRefCommonconfig* row = GetRefCommonconfig(key);
    return row ? row->ConfigValue.value_or("") : "";
}
int32_t DataManager::GetRefCommonconfigValueToInt(IntSetting key) {
    return ParseSetting(key, GetRefCommonconfig(key), &Parse<int32_t>);
}
float DataManager::GetRefCommonconfigValueToFloat(FloatSetting key) {
    return ParseSetting(key, GetRefCommonconfig(key), &ParseFloat);
}

// -- equipment

#define LEVELS_(kind)                                                                    \
    const CRef##kind##LVup* DataManager::GetRef##kind##LVup(int32_t id, int32_t level) { \
        return RowOfLevel(Store().FindRef##kind##LVup(id), level);                       \
    }                                                                                    \
    int32_t DataManager::GetRef##kind##LVupMaxLevel(int32_t id) { return MaxLevel(Store().FindRef##kind##LVup(id)); }
// Each use defines two methods, here GetRefWeaponLVup and GetRefWeaponLVupMaxLevel. Another kind
// needs a row class with CurrentLevel and NextLevel, and a store method named in the same pattern
// that returns the levels of one id.
LEVELS_(Weapon)
LEVELS_(Helmet)
LEVELS_(Armor)
LEVELS_(Shield)
LEVELS_(Vehicle)
#undef LEVELS_

bool DataManager::HasEffectType(int32_t id, int32_t level, EEffectType effectType) {
    const CRefWeaponLVup* row = GetRefWeaponLVup(id, level);
    if (!row) return false;
    const int32_t types[] = {row->EffectType1, row->EffectType2, row->EffectType3, row->EffectType4, row->EffectType5};
    return std::ranges::count(types, int32_t(effectType));
}

int32_t DataManager::GetWeaponCount() {
    return int32_t(std::ranges::count_if(DicRefWeapon(), [](const CRefWeapon& row) {
        return row.WeaponType < int32_t(CommonDefine::eWeaponAttackType::THROW);
    }));
}

int32_t DataManager::RefDataListSort(EEquipType type, int32_t id) {
    // Generic because the row classes differ and share only the field name ListSort. An unknown id
    // gives a null row and sorts as 0.
    auto sortNumberOf = [](const auto* row) { return row ? row->ListSort : 0; };
    switch (type) {
        case EEquipType::Weapon: return sortNumberOf(GetRefWeapon(id));
        case EEquipType::Helmet: return sortNumberOf(GetRefHelmet(id));
        case EEquipType::Armor: return sortNumberOf(GetRefArmor(id));
        case EEquipType::Shield: return sortNumberOf(GetRefShield(id));
        case EEquipType::Vehicle: return sortNumberOf(GetRefVehicle(id));
        default: return 0;
    }
}

// Works for ids of seven digits: 1000033 / 100000 = 10, eIDType::WEAPON. Zero and negative ids
// give 0, NONE.
int32_t DataManager::IDToType(int32_t id) { return id > 0 ? id / 100000 : 0; }

// The ids come grouped by kind in the order of the calls below, and within a kind in table order.
std::vector<int32_t> DataManager::GetAppearanceIDList(int32_t stage) {
    std::vector<int32_t> ids;
    auto addItems = [&](const auto& items) {
        for (const auto& row : items)
            if (row.AppearanceStage == stage) ids.push_back(row.ID);
    };
    addItems(DicRefWeapon());
    addItems(DicRefHelmet());
    addItems(DicRefArmor());
    addItems(DicRefShield());
    addItems(DicRefVehicle());
    return ids;
}

const CRefEquipCuration* DataManager::GetRefEquipCuration(int32_t type, int32_t grade, int32_t buyCount) {
    return Find(Store().FindRefEquipCuration(type),
                [&](const CRefEquipCuration& row) { return row.EquipGrade == grade && row.TryCount == buyCount; });
}

// The second argument is ignored: the result is the highest TryCount over all grades of the type,
// or 0 without rows.
int32_t DataManager::GetRefEquipCurationMaxCount(int32_t type, int32_t) {
    int32_t maxTryCount = 0;
    if (auto* prices = Store().FindRefEquipCuration(type))
        for (const CRefEquipCuration& row : *prices) maxTryCount = std::max(maxTryCount, row.TryCount);
    return maxTryCount;
}

// -- arenas, chests, progression

const std::vector<CRefRouletteRewardGroup>* DataManager::GetRefRouletteRewardGroup(int32_t id) {
    auto* prizes = const_cast<std::vector<CRefRouletteRewardGroup>*>(Store().FindRefRouletteRewardGroup(id));
    // Sorts the store's own list in place, so later calls find it in order and skip the work. The
    // stable sort keeps prizes with the same SortID in table order.
    if (prizes && !std::ranges::is_sorted(*prizes, {}, &CRefRouletteRewardGroup::SortID))
        std::ranges::stable_sort(*prizes, {}, &CRefRouletteRewardGroup::SortID);
    return prizes;
}

std::vector<const CRefChestInfo*> DataManager::GetRefChestInfoList(int32_t id, int32_t) {
    const CRefChestInfo* row = GetRefChestInfo(id);
    return row ? std::vector{row} : std::vector<const CRefChestInfo*>();
}

std::vector<int32_t> DataManager::GetArenaChestIDList(int32_t id, int32_t arenaID) {
    std::vector<int32_t> ids;
    if (auto* chests = Store().FindRefChestRewardIDInfo(id))
        for (const CRefChestRewardIDInfo& row : *chests)
            if (row.Condition == arenaID) ids.push_back(row.ChestID);
    return ids;
}

int32_t DataManager::GetRefChestRewardIDToChestID(int32_t id) {
    auto* chests = Store().FindRefChestRewardIDInfo(id);
    // Takes the first row whatever its Condition, while GetArenaChestIDList filters by it. front()
    // needs a list with at least one row.
    return chests ? chests->front().ChestID : 0;
}

// A rank outside all brackets gets the bracket with the highest EndRank: with brackets 1 to 10 and
// 11 to 100, rank 500 is rewarded like rank 100. The result is null only if the table is empty.
const CRefGoldRushReward* DataManager::GetRefGoldRushReward(int32_t rank) {
    const CRefGoldRushReward* lastBracket = nullptr;
    for (const CRefGoldRushReward& row : DicRefGoldRushReward()) {
        if (row.BeginRank <= rank && rank <= row.EndRank) return &row;
        if (!lastBracket || row.EndRank > lastBracket->EndRank) lastBracket = &row;
    }
    return lastBracket;
}

// No fallback here, unlike GetRefGoldRushReward: a rank outside all brackets gives null.
const CRefLeagueDivisionReward* DataManager::GetRefLeagueDivisionReward(int32_t id, int32_t rank) {
    return RowOfRank(GetRefLeagueDivisionRewardList(id), rank);
}
const CRefLeagueDivisionReward* DataManager::GetRefLeagueDivisionReward(int32_t id, int32_t start, int32_t end) {
    return Find(GetRefLeagueDivisionRewardList(id),
                [&](const CRefLeagueDivisionReward& row) { return row.BeginRank == start && row.EndRank == end; });
}

std::vector<const CRefTrophyCollect*> DataManager::GetListTrophyCollect() {
    // Pointers are sorted, not rows, so the table keeps its own order; steps with the same OrderID
    // stay in table order.
    std::vector<const CRefTrophyCollect*> trophySteps;
    for (const CRefTrophyCollect& row : Store().GetRefTrophyCollects()) trophySteps.push_back(&row);
    std::ranges::stable_sort(trophySteps, {}, &CRefTrophyCollect::OrderID);
    return trophySteps;
}

// -- shop, offers, notices

std::vector<const CRefShopSection*> DataManager::GetRefShopSectionList(int32_t shopType) {
    std::vector<const CRefShopSection*> sections;
    for (const CRefShopSection& row : DicRefShopSection())
        if (row.ShopType == shopType) sections.push_back(&row);
    return sections;
}

std::vector<const CRefShopProduct_new*> DataManager::GetRefShopProduct(EShopType type) {
    std::vector<const CRefShopProduct_new*> products;
    // The sections set the order, so the products of one section stay together, in table order
    // among themselves.
    for (const CRefShopSection* section : GetRefShopSectionList(int32_t(type)))
        for (const CRefShopProduct_new& row : DicRefShopProduct_new())
            if (row.SectionID == section->ID) products.push_back(&row);
    return products;
}

std::vector<int32_t> DataManager::GetRefShopProductItemID(EShopType type) {
    std::vector<int32_t> ids;
    for (const CRefShopProduct_new* row : GetRefShopProduct(type)) ids.push_back(row->ItemID);
    return ids;
}

const CRefShopProduct_new* DataManager::GetRefShopProduct(std::string_view productID) {
    return Find(DicRefShopProduct_new(), [&](const CRefShopProduct_new& row) { return row.ProductID == productID; });
}

// Translates the text id of a product into its numeric ID column; 0 means that no product has this
// text.
int32_t DataManager::GetProductID(std::string_view productID) {
    const CRefShopProduct_new* row = GetRefShopProduct(productID);
    return row ? row->ID : 0;
}

// Lists only what is sold for money, and skips "none", which marks a product without a text id.
std::vector<std::string> DataManager::GetProductIDList() {
    std::vector<std::string> ids;
    for (const CRefShopProduct_new& row : DicRefShopProduct_new())
        if (row.CostType == int32_t(ECostType::Money) && row.ProductID != "none") ids.push_back(row.ProductID);
    return ids;
}

const CRefUnlockOffer* DataManager::GetRefUnlockOfferData(int32_t productID) {
    return Find(DicRefUnlockOffer(), [&](const CRefUnlockOffer& row) { return row.ProductID == productID; });
}

const CRefVideoAds* DataManager::GetRefVideoAds(int32_t arena_id, int32_t reward_id) {
    return Find(GetListRefVideoAds(arena_id), [&](const CRefVideoAds& row) { return row.RewardCnt == reward_id; });
}

std::vector<const CRefLoginPopUp*> DataManager::GetRefLoginPopups(int32_t bundleVersion, DateTime serverTime) {
    using enum CommonDefine::EOperatingSystem;
    std::vector<const CRefLoginPopUp*> popups;
    // Both date tests are strict, so a popup is not yet due at exactly StartDate and no longer at
    // exactly EndDate.
    for (const CRefLoginPopUp& row : Store().GetRefLoginPopUps())
        if ((row.OS == int32_t(All) || row.OS == int32_t(CommonDefine::GetOS())) &&
            row.LowestBundleVersion <= bundleVersion && row.StartDate < serverTime && serverTime < row.EndDate)
            popups.push_back(&row);
    // Not a stable sort: popups with the same OrderID may come in any order.
    std::ranges::sort(popups, {}, &CRefLoginPopUp::OrderID);
    return popups;
}

std::string DataManager::GetRefGDPRUrl(std::string_view country_code, Policy PP) {
    const CRefGDPRUrl* row = Store().FindRefGDPRUrl(country_code);
    // The row "ETC" serves countries without a row of their own; if it is missing too, the result
    // is empty.
    if (!row) row = Store().FindRefGDPRUrl("ETC");
    if (!row) return "";
    return PP ? row->PP : row->PN;
}

// The key is put in lower case first: "KR" looks for "kr", so the table's keys must be in lower
// case to be found.
const CRefCountry* DataManager::GetCountry(std::string_view key) { return Store().FindRefCountry(Lower(key)); }

std::string DataManager::GetGameTip(int32_t key) {
    const CRefGameTip* row = Store().FindRefGameTip(key);
    return row ? row->TipDesc : "";
}

}  // namespace NORQ::ReferenceTable
