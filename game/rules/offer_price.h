// The price of an item in the daily offer.
#pragma once
#include <cstdint>

namespace NORQ::ReferenceTable {
struct CRefEquipCuration;
}

// Returns the row's price, multiplied by a setting if the player doesn't own the item yet. Halves are rounded to even.
int64_t OfferPrice(const NORQ::ReferenceTable::CRefEquipCuration& row, bool isOwned);
