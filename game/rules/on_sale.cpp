/*
 * Judges unlock offers by the player's latest offer, and other products by sale period and arena.
 */
#include "game/rules/on_sale.h"

#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

bool IsForSale(const NORQ::ReferenceTable::CRefShopProduct_new& product, const ShopState& shop) {
    if (product.HasRollingType(ERollingType::UnlockOffer)) {
        const CRefUnlockOffer* offer = DataManager::GetRefUnlockOfferData(product.ID);
        return offer && shop.now <= shop.offerEnd && offer->ArenaID == shop.offerArena;
    }
    // The arena must match exactly: a condition of 4 is met at maxArena 4, not at 5.
    const bool isUnlocked = product.UnlockCondition <= 0 || product.UnlockCondition == shop.maxArena;
    return product.StartTime <= shop.now && shop.now <= product.EndTime && isUnlocked;
}
