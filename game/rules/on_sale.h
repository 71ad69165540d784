// Which products of the shop a player can buy at a time.
#pragma once
#include "core/datetime.h"

namespace NORQ::ReferenceTable {
struct CRefShopProduct_new;
}

struct ShopGuest {
    DateTime now;
    int32_t maxArena = 0;
    int32_t offerArena = 0;  // whose unlock offer he has, and until when
    DateTime offerEnd;
};
bool IsOnSale(const NORQ::ReferenceTable::CRefShopProduct_new& product, const ShopGuest& guest);
