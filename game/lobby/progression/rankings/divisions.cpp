/*
 * Finds a division by its position in the reference table, and supplies the emblem, perk value and
 * row order for screens that list divisions.
 */
#include "game/lobby/progression/rankings/divisions.h"

#include "game/content/quelto_asset_enum.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/screen_assets.h"

// The index counts entries in the table's own order; it is not a division's id.
const CRefLeagueDivision* DivisionAt(size_t index) {
    const auto& divisions = DataManager::DicRefLeagueDivision();
    return index < divisions.size() ? &*std::next(divisions.begin(), std::ptrdiff_t(index)) : nullptr;
}

void ShowEmblem(const Ref<Picture>& picture, const CRefLeagueDivision& division) {
    ShowImage(picture, "IconDivision^" + division.AssetID, QueltoAssetEnum::IconDivision);
}

// Benefit counts hundredths of a percent, so 1250 gives 12.5.
double PerkPercent(const CRefLeagueDivision& division) { return division.Benefit * 0.01; }

void Arrange(const Ref<Grid>& grid, const std::vector<Ref<Object>>& order) {
    for (size_t i = 0; i < order.size(); ++i) order[i]->SetIndex(int(i));
    if (grid) grid->Reposition();
}
