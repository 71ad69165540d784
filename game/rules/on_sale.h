// Decides whether a product is on sale for a player.
#pragma once
#include "core/datetime.h"

namespace NORQ::ReferenceTable {
struct CRefShopProduct_new;
}

struct ShopState {
    DateTime now;
    int32_t maxArena = 0;
    int32_t offerArena = 0;  // the arena whose unlocking began the player's latest offer
    DateTime offerEnd;       // when that offer ends
};
bool IsForSale(const NORQ::ReferenceTable::CRefShopProduct_new& product, const ShopState& shop);
