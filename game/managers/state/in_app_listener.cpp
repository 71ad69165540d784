/*
 * Subscribes to the store's events and translates them into calls of the InAppManager. Once the
 * store reports support, the inventory is queried; its answer fills the manager's lists and then
 * fires OnCheckInventoryCompleteEvent.
 */
#include "game/managers/state/in_app_listener.h"

#include "game/managers/state/in_app_manager.h"
#include "services/services.h"

COMPONENT(InAppListener, Component)

static constexpr int CANCELLED_CODE = -1005;  // an error code of the store

void InAppListener::OnEnable() {
    Store& store = *Services::Get().store;
    Listen(store.StoreSupported, &InAppListener::OnStoreSupported);
    // A missing store and a failed query share a handler: both end the inventory check with false.
    Listen(store.StoreNotSupported, &InAppListener::OnInventoryFailed);
    Listen(store.InventoryFailed, &InAppListener::OnInventoryFailed);
    Listen(store.InventoryRead, &InAppListener::OnInventoryRead);
    Listen(store.Bought, &InAppListener::OnBought);
    Listen(store.BuyFailed, &InAppListener::OnBuyFailed);
    Listen(store.Consumed, &InAppListener::OnConsumed);
    Listen(store.ConsumeFailed, &InAppListener::OnConsumeFailed);
}

// Passes no IDs, so the manager uses those given to Init.
void InAppListener::OnStoreSupported() { InAppManager::Instance().QueryInventory(); }
void InAppListener::OnInventoryFailed() { InAppManager::OnCheckInventoryCompleteEvent(false); }

void InAppListener::OnInventoryRead(std::vector<Purchase> purchases, std::vector<Product> products) {
    InAppManager& manager = InAppManager::Instance();
    for (const Purchase& purchase : purchases) manager.AddPurchase(purchase);
    for (const Product& product : products)
        manager.AddProduct(product.id, {product.price, product.title, product.description, "", ""});
    // Fired last, so that its listeners find all purchases and prices in place.
    InAppManager::OnCheckInventoryCompleteEvent(true);
}

void InAppListener::OnBought(Purchase purchase) { InAppManager::Instance().OnPurchase(purchase); }
void InAppListener::OnBuyFailed(std::string error, int code) {
    // Code -1005 is reported as cancelled by the player, any other code as an error.
    InAppManager::Instance().OnPurchaseError(error, code == CANCELLED_CODE, code);
}
void InAppListener::OnConsumed(Purchase purchase) { InAppManager::Instance().OnConsumeProduct(purchase.productId); }
void InAppListener::OnConsumeFailed() { InAppManager::Instance().OnConsumeProduct(""); }
