// The price of an item in the daily offer.
#pragma once
#include <cstdint>

namespace NORQ::ReferenceTable {
struct CRefEquipCuration;
}

// An item that the player doesn't own yet costs a multiple. Halves are rounded to even.
int64_t OfferPrice(const NORQ::ReferenceTable::CRefEquipCuration& row, bool isOwned);
