// Shows the rewards that players get for their places in a ranking.
#pragma once
#include <cstdint>

#include "ui/sprite.h"

// Opens a popup that shows the reward. `itemID` is the amount of money, or the chest's reward id.
void ShowRankRewardPopup(int32_t itemType, int32_t itemID);
void ShowRankChest(const Ref<Picture>& picture, int32_t chestRewardID);
