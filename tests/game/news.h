// News for tests of the popup: on most days, the game's own tables have none.
#pragma once
#include <set>

#include "game/refdata/rows.h"
#include "tests/game/game_tables.h"

// Makes one page of each kind current: a notice, a link to the shop, a package and a web link, in this order.
inline void ShowNewsOfEachKind() {
    std::set<int32_t> kinds;
    for (const auto& page : NORQ::ReferenceTable::CReferenceManager::Instance().GetRefLoginPopUps())
        if (kinds.insert(page.LoginPopUpType).second) {
            MutableRow(page).StartDate = DateTime::Of(2020, 1, 1);
            MutableRow(page).EndDate = DateTime::Of(2099, 1, 1);
        }
}
