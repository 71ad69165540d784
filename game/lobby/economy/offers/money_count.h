// Updates the money in the lobby's top bar while popups present rewards that the balance already contains.
#pragma once
#include "game/net/protocol/enums.h"

// Counts up by the amount that a popup has presented. The offset is what later popups will add to the same currency.
// Does nothing for items other than money.
void CountUpMoney(EItemType type, int64_t amount, int64_t offset);
// Shows the balance without the amount until a popup has presented it.
void HoldBackMoney(EItemType type, int64_t amount, int64_t offset);
