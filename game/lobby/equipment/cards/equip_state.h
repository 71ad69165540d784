// What the player can do with an item in a slot: each card shows it in its own way.
#pragma once
#include "game/kit/items.h"

struct EquipState {
    enum class Lock {
        None,
        Arena,     // comes with a later one
        Purchase,  // none are left
        Cards      // too few for an upgrade
    };
    ItemLook look;
    ItemLevel level;  // as shown
    int64_t count = 0;
    bool isOwned = false, isWorn = false;  // in any slot
    bool isStock = false;                  // counted in pieces, without levels
    bool canEquip = false, canBuy = false, canLevelUp = false, isTopLevel = false;
    Lock lock = Lock::None;
    int32_t lockNumber = 0;  // the arena's, or how many cards are missing

    static EquipState Of(int32_t id, int32_t itemLevel, EEquipSlot slot);
    bool Exists() const { return look.grade > 0 && level.next > 0; }
    void WriteLock(const Ref<Label>& label) const;
};
