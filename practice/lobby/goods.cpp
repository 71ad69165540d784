/*
 * Moves money and items in and out of accounts, and draws what chests contain. GiveItem hands out
 * a single good; for a chest it finds the right one with ChestFor and passes it to GiveChest. That
 * draws the content, which returns to GiveItem entry by entry through GiveReward. Drawn content
 * holds only gold, cash and equipment, so this circle ends after one round.
 */
#include "practice/lobby/goods.h"

#include <algorithm>

#include "practice/lobby/missions.h"

namespace Practice {

// Checks and deducts in one step, and leaves the account unchanged on failure. Every type other
// than Gold is charged as cash. The amount must not be negative, or the balance would grow.
EErrorCode Pay(Account& account, ECostType type, int64_t amount) {
    if (type == ECostType::Gold) {
        if (account.gold < amount) return EErrorCode::NOT_ENOUGH_GOLD;
        account.gold -= amount;
    } else {
        if (account.cash < amount) return EErrorCode::NOT_ENOUGH_CASH;
        account.cash -= amount;
    }
    return EErrorCode::SUCCESS;
}

bool FitsSlot(const CEquipInfo& item, EEquipSlot slot) {
    // Compares distances from the helmet: the type two places after Helmet fits the slot two
    // places after it. New types and slots must keep this order.
    if (item.Type != EEquipType::Weapon)  // from the helmet on, slots and types have the same order
        return int(slot) - int(EEquipSlot::Helmet) == int(item.Type) - int(EEquipType::Helmet);
    const CRefWeapon* weapon = DataManager::GetRefWeapon(item.ID);
    const auto weaponType = EWeaponType(weapon ? weapon->WeaponType : 0);
    if (weaponType == EWeaponType::Throw) return slot == EEquipSlot::ThrowWeapon;
    if (weaponType == EWeaponType::Consumable) return slot == EEquipSlot::Consumable;
    // All remaining weapon types fit both weapon slots, which lets AttachEquip swap them.
    return slot == EEquipSlot::Weapon1 || slot == EEquipSlot::Weapon2;
}

// An owned item only gains count and keeps its level and slot. An ID that the tables don't know
// gives nothing.
void GiveEquip(Account& account, int32_t id, int64_t count) {
    if (CEquipInfo* ownedItem = account.FindEquip(id))
        ownedItem->Count += count;
    else if (const CRefEquipInfo* item = DataManager::GetRefEquipInfo(id))
        account.equips.push_back({.ID = id, .Type = EEquipType(item->Equiptype), .Level = 1, .Count = count});
}

std::optional<CChestRewardInfo> GiveItem(Account& account, int32_t itemType, int32_t id, int64_t amount,
                                         int32_t arena) {
    switch (EItemType(itemType)) {
        case EItemType::Cash: account.cash += amount; break;
        case EItemType::Gold: account.gold += amount; break;
        case EItemType::Exp: account.exp += int32_t(amount); break;
        case EItemType::Equip: GiveEquip(account, id, amount); break;
        case EItemType::Chest:
            // One chest is opened whatever `amount` says. If no chest is found, nothing is given
            // and no mission advances.
            if (const int32_t chest = ChestFor(id, arena ? arena : account.maxArena)) return GiveChest(account, chest);
            break;
        default: break;
    }
    return {};
}

void GiveReward(Account& account, const CChestRewardInfo& reward) {
    for (const CRewardItem& item : reward.RewardItems)
        GiveItem(account, int32_t(item.ItemType), item.ItemID, item.ItemValue);
}

// Draws once, then gives and returns the same content, so what the caller can show is what the
// player got. Each chest given here counts for the missions.
CChestRewardInfo GiveChest(Account& account, int32_t chestID) {
    const CChestRewardInfo reward = RandomChestContent(chestID);
    GiveReward(account, reward);
    AdvanceMissions(account, EMissionType::OpenChest, 1);
    return reward;
}

// Takes the first chest listed for the arena, or the reward ID's general chest if the arena has
// none.
int32_t ChestFor(int32_t rewardID, int32_t arena) {
    const std::vector<int32_t> chests = DataManager::GetArenaChestIDList(rewardID, arena);
    return chests.empty() ? DataManager::GetRefChestRewardIDToChestID(rewardID) : chests[0];
}

namespace {
// A template because the gold and cash tables have different row types; both need Prob and Amount.
// A drawn row with amount 0 means no money, and adds no entry.
template <class Rows>
void AddMoney(CChestRewardInfo& reward, EItemType type, const Rows* rows) {
    if (!rows) return;
    using Row = typename Rows::value_type;
    if (const Row* chosenRow = ChooseByWeight(*rows, &Row::Prob); chosenRow && chosenRow->Amount > 0)
        reward.RewardItems.push_back({.ItemType = type, .ItemValue = chosenRow->Amount});
}

// Adds `count` cards for up to three different items. The reward has one entry for each item.
void AddCards(CChestRewardInfo& reward, std::vector<CRefEquipProb> rows, int32_t count) {
    static constexpr int32_t MAX_ITEMS = 3;
    // A count of zero or less adds nothing, and two cards are spread over two items at most.
    for (int32_t itemsLeft = std::min({MAX_ITEMS, count, int32_t(rows.size())}); itemsLeft > 0; --itemsLeft) {
        const CRefEquipProb* chosenRow = ChooseByWeight(rows, &CRefEquipProb::Prob);
        if (!chosenRow) return;
        // Leaves at least one card for each further item; the upper bound is exclusive. With 10
        // cards for 3 items, the first gets 1 to 8, and the last takes whatever remains.
        const int32_t amount = itemsLeft == 1 ? count : Random::Int(1, count - itemsLeft + 2);
        reward.RewardItems.push_back({.ItemType = EItemType::Equip, .ItemID = chosenRow->ID, .ItemValue = amount});
        count -= amount;
        // Keeps an item from being drawn twice. It must come last, since chosenRow points into
        // `rows`, which is this function's own copy.
        rows.erase(rows.begin() + (chosenRow - rows.data()));
    }
}

// The number of cards per grade is set beforehand, so weights only compete within a grade.
std::vector<CRefEquipProb> FilterByGrade(const std::vector<CRefEquipProb>& cards, EEquipGrade grade) {
    std::vector<CRefEquipProb> gradeCards;
    for (const CRefEquipProb& card : cards) {
        const CRefEquipInfo* item = DataManager::GetRefEquipInfo(card.ID);
        if (item && EEquipGrade(item->Grade) == grade) gradeCards.push_back(card);
    }
    return gradeCards;
}
}  // namespace

CChestRewardInfo RandomChestContent(int32_t chestID) {
    const CReferenceManager& tables = CReferenceManager::Instance();
    CChestRewardInfo reward{.ChestID = chestID};
    const CRefChestInfo* row = DataManager::GetRefChestInfo(chestID);
    if (!row) return reward;
    const CRefChestInfo& chest = *row;
    AddMoney(reward, EItemType::Gold, DataManager::GetRefGoldProb(chest.GoldGroupID));
    AddMoney(reward, EItemType::Cash, tables.FindRefCashProb(chest.CashGroupID));

    // Draws one item and gives all ItemAmount pieces of it, unlike the cards below, which are
    // spread.
    if (const auto* items = tables.FindRefItemProb(chest.ItemGroupID); items && chest.ItemAmount > 0)
        if (const CRefItemProb* chosenRow = ChooseByWeight(*items, &CRefItemProb::Prob))
            reward.RewardItems.push_back(
                {.ItemType = EItemType::Equip, .ItemID = chosenRow->ID, .ItemValue = chest.ItemAmount});

    if (const auto* cards = tables.FindRefEquipProb(chest.EquipGroupID)) {
        // The + 1 makes the maximum possible: for 1 to 2 cards, Random::Int(1, 3) returns 1 or 2.
        const int32_t legendCount = Random::Int(chest.MinLegendAmount, chest.MaxLegendAmount + 1),
                      epicCount = Random::Int(chest.MinEpicAmount, chest.MaxEpicAmount + 1),
                      rareCount = Random::Int(chest.MinRareAmount, chest.MaxRareAmount + 1);
        // Normal cards fill up the total: of 20 with 2 items, 1 legend, 2 epic and 5 rare cards,
        // 10 remain. If the others exceed the total, the count is negative and AddCards adds none.
        // Cards of a grade without rows are dropped, not replaced.
        AddCards(reward, FilterByGrade(*cards, EEquipGrade::Normal),
                 chest.TotalAmount - chest.ItemAmount - legendCount - epicCount - rareCount);
        AddCards(reward, FilterByGrade(*cards, EEquipGrade::Rare), rareCount);
        AddCards(reward, FilterByGrade(*cards, EEquipGrade::Epic), epicCount);
        AddCards(reward, FilterByGrade(*cards, EEquipGrade::Legend), legendCount);
    }
    return reward;
}

}  // namespace Practice
