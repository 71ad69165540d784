#include "game/rules/offer_price.h"

#include <cmath>

#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

int64_t OfferPrice(const NORQ::ReferenceTable::CRefEquipCuration& row, bool isOwned) {
    using NORQ::ReferenceTable::DataManager;
    const float factor = isOwned ? 1 : DataManager::GetRefCommonconfigValueToFloat("EquipCurationNewEquipMultiple");
    return std::llrint(double(row.Cost) * double(factor));
}
