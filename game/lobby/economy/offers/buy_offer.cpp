/*
 * Starts the purchase for an offer popup and closes that popup, either from the shop's result
 * callback or once the product turns up in the shop's list.
 */
#include "game/lobby/economy/offers/buy_offer.h"

#include <algorithm>

#include "game/managers/state/shop_manager.h"
#include "game/screens/ui_popup_panel.h"

void BuyOffer(UIPopupPanel& popup, int32_t productID) {
    ShopManager& shop = ShopManager::Instance();
    if (productID == 0) return;  // there is no offer
    // Set before Buy, so that the callback is in place whenever the result comes.
    shop.onEndProduct = {&popup, [&popup](bool isSuccess) {
                             if (isSuccess) popup.OutNow();
                         }};
    shop.Buy(productID, EShopType::Package);
}

void CloseIfBought(UIPopupPanel& popup, int32_t productID) {
    if (std::ranges::count(ShopManager::Instance().NonPurchaseList(), productID)) popup.OutNow();
}
