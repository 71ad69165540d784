// Updates the money in the lobby's top bar while popups present rewards that the balance already contains.
#pragma once
#include "game/net/protocol/enums.h"

// Counts the displayed gold or cash up by `amount`, which a popup has just presented. `offset` is the part of the
// balance that isn't displayed yet, because later popups will present it. Ignores other item types.
void CountUpMoney(EItemType type, int64_t amount, int64_t offset);
// Shows the balance without `amount` and `offset`, because no popup has presented them yet.
void HoldBackMoney(EItemType type, int64_t amount, int64_t offset);
