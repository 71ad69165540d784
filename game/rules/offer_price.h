// What an item of the daily offer costs.
#pragma once
#include <cstdint>

namespace NORQ::ReferenceTable {
struct CRefEquipCuration;
}

// An item that the player hasn't got yet costs a multiple; halves go to the even number.
int64_t OfferPrice(const NORQ::ReferenceTable::CRefEquipCuration& row, bool isOwned);
