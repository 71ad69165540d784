// The state of an item in a slot, and what the player can do with it. Item cards use it.
#pragma once
#include "game/kit/items.h"

struct EquipState {
    enum class Lock {  // why the item can't be equipped, bought or upgraded
        None,
        Arena,     // not found yet, or not on sale yet; the item first appears in arena `lockNumber`
        Purchase,  // must be bought first
        Cards      // too few cards for an upgrade
    };
    ItemLook look;
    LevelUpCost level;  // costs of the next level
    int64_t count = 0;
    bool isOwned = false, isEquipped = false;  // isEquipped: in any slot
    bool isStackable = false;                  // counted in pieces, without levels
    bool canEquip = false, canBuy = false, canLevelUp = false, isMaxLevel = false;
    Lock lock = Lock::None;
    int32_t lockNumber = 0;  // the arena's number, or the number of missing cards

    static EquipState Of(int32_t id, int32_t itemLevel, EEquipSlot slot);
    bool Exists() const { return look.grade > 0 && level.nextLevel > 0; }
    void WriteLockReason(const Ref<Label>& label) const;
};
