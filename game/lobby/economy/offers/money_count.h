// Updates the money in the lobby's top bar while popups present rewards that the balance already contains.
#pragma once
#include "game/net/protocol/enums.h"

// Counts up by `amount`, which a popup has just presented. Leaves out `offset`, the money that later popups will
// present. Does nothing for items other than money.
void CountUpMoney(EItemType type, int64_t amount, int64_t offset);
// Shows the balance without `amount` and `offset`, because no popup has presented them yet.
void HoldBackMoney(EItemType type, int64_t amount, int64_t offset);
