/*
 * Takes the price of owned items straight from the row and scales that of others in float.
 */
#include "game/rules/offer_price.h"

#include <cmath>

#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

int64_t OfferPrice(const NORQ::ReferenceTable::CRefEquipCuration& row, bool isOwned) {
    using NORQ::ReferenceTable::DataManager;
    if (isOwned) return row.Cost;
    // Servers calculate with floats, too: 15 * 1.1 is 16.5, which becomes 16.
    const float price = float(row.Cost) * DataManager::GetRefCommonconfigValueToFloat("EquipCurationNewEquipMultiple");
    // llrint uses the current rounding mode, by default ties to even.
    return std::llrint(price);
}
