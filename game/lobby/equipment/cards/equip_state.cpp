/*
 * Works out in one pass what the player can do with an item, from the player's own record, the
 * item's look and its level costs, so that a card only has to read flags. Stackable items are
 * judged by count and arena, owned items with levels by their cards, and unowned ones only get the
 * arena where they appear. The lock and its number are set together, and WriteLockReason turns the
 * pair into text.
 */
#include "game/lobby/equipment/cards/equip_state.h"

#include "game/managers/state/account_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

// Keeps the last two decimal digits, so 1012 becomes 12.
static int32_t ArenaNumber(int32_t arenaID) { return arenaID % 100; }

EquipState EquipState::Of(int32_t id, int32_t itemLevel, EEquipSlot slot) {
    EquipState state{.look = ItemLook::Of(id), .level = LevelUpCostOf(id, itemLevel)};
    const std::optional<CEquipInfo> ownedItem = EquipmentManager::Instance().GetMyEquipment(id);
    state.isOwned = ownedItem.has_value();
    if (ownedItem) state.count = ownedItem->Count;
    state.isEquipped = ownedItem && ownedItem->Slot != EEquipSlot::None;
    state.isStackable = state.look.isStackable || slot == EEquipSlot::ThrowWeapon || slot == EEquipSlot::Consumable;

    if (state.isStackable) {
        state.canEquip = ownedItem && (state.look.isHiddenIfUnowned || state.count > 0);
        // Leaves before the shop check, so such an item has no lock and can't be bought, even at a
        // count of 0.
        if (ownedItem && state.look.isHiddenIfUnowned) return state;
        state.canBuy = state.look.arena <= AccountManager::Instance().MaxUnlockArenaID;
        if (!state.canBuy) {
            state.lock = Lock::Arena;
            state.lockNumber = ArenaNumber(state.look.arena);
        } else if (state.count == 0) {
            state.lock = Lock::Purchase;
        }
    } else if (ownedItem) {
        state.canEquip = true;
        state.isMaxLevel = state.level.isMaxLevel;
        state.canLevelUp = state.level.AreCardsEnough(state.count);
        if (!state.isMaxLevel && !state.canLevelUp) {
            state.lock = Lock::Cards;
            // With 20 cards needed and 14 owned, the number is 6. canEquip is already true here,
            // so this lock only holds back the upgrade.
            state.lockNumber = int32_t(state.level.cards - state.count);
        }
    } else if (const CRefEquipInfo* row = DataManager::GetRefEquipInfo(id)) {
        // Without a table row the lock stays None, although the item can't be equipped or bought
        // either.
        state.lock = Lock::Arena;
        state.lockNumber = ArenaNumber(row->AppearanceStage);
    }
    return state;
}

void EquipState::WriteLockReason(const Ref<Label>& label) const {
    if (!label) return;
    if (lock == Lock::Arena) label->SetTerm("EquipBtnLock", lockNumber);
    if (lock == Lock::Purchase) label->SetTerm("AvailableAfterPurchase");
    if (lock == Lock::Cards) label->SetTerm("EquipBtnUpgradeCollect", lockNumber);
}
