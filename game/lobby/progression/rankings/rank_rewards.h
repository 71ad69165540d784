// What a place brings, and what one has brought.
#pragma once
#include <optional>

#include "game/net/protocol/shared_records.h"
#include "ui/sprite.h"

// As the tables name it: an amount of money, or a chest by its reward id.
void OpenRankReward(int32_t itemType, int32_t itemID);
void ShowRankChest(const Ref<Picture>& picture, int32_t chestRewardID);

struct RankGift {  // waits to be received
    CGiftInfo gift;
    int32_t division = 0, rank = 0;
    static std::optional<RankGift> Of(ERankingType type);
};
