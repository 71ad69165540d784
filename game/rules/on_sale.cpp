#include "game/rules/on_sale.h"

#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

bool IsOnSale(const NORQ::ReferenceTable::CRefShopProduct_new& product, const ShopState& guest) {
    if (const CRefUnlockOffer* offer = DataManager::GetRefUnlockOfferData(product.ID))
        return guest.now <= guest.offerEnd && offer->ArenaID == guest.offerArena;
    const bool isUnlocked = product.UnlockCondition <= 0 || product.UnlockCondition == guest.maxArena;
    return product.StartTime <= guest.now && guest.now <= product.EndTime && isUnlocked;
}
