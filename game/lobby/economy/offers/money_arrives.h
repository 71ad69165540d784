// The lobby's bar counts up what a popup has told of.
#pragma once
#include "game/net/protocol/enums.h"

// The offset is what later popups still add to the same currency. Other things than money are left alone.
void MoneyArrives(EItemType type, int64_t amount, int64_t offset);
// Until the player has seen it: the bar says what it said before.
void MoneyWaits(EItemType type, int64_t amount, int64_t offset);
