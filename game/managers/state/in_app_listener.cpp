#include "game/managers/state/in_app_listener.h"

#include "game/managers/state/in_app_manager.h"
#include "services/services.h"

COMPONENT(InAppListener, Component)

static constexpr int CANCELLED = -1005;

void InAppListener::OnEnable() {
    Store& store = *Services::Get().store;
    store.Supported.Add(this, &InAppListener::OnSupported);
    store.NotSupported.Add(this, &InAppListener::OnInventoryFailed);
    store.InventoryFailed.Add(this, &InAppListener::OnInventoryFailed);
    store.InventoryRead.Add(this, &InAppListener::OnInventoryRead);
    store.Bought.Add(this, &InAppListener::OnBought);
    store.BuyFailed.Add(this, &InAppListener::OnBuyFailed);
    store.Consumed.Add(this, &InAppListener::OnConsumed);
    store.ConsumeFailed.Add(this, &InAppListener::OnConsumeFailed);
}

void InAppListener::OnDisable() {
    Store& store = *Services::Get().store;
    store.Supported.Remove(this, &InAppListener::OnSupported);
    store.NotSupported.Remove(this, &InAppListener::OnInventoryFailed);
    store.InventoryFailed.Remove(this, &InAppListener::OnInventoryFailed);
    store.InventoryRead.Remove(this, &InAppListener::OnInventoryRead);
    store.Bought.Remove(this, &InAppListener::OnBought);
    store.BuyFailed.Remove(this, &InAppListener::OnBuyFailed);
    store.Consumed.Remove(this, &InAppListener::OnConsumed);
    store.ConsumeFailed.Remove(this, &InAppListener::OnConsumeFailed);
}

void InAppListener::OnSupported() { InAppManager::Instance().QueryInventory(); }
void InAppListener::OnInventoryFailed(std::string) { InAppManager::OnCheckInventoryCompleteEvent(false); }

void InAppListener::OnInventoryRead(std::vector<Purchase> purchases, std::vector<Product> products) {
    InAppManager& manager = InAppManager::Instance();
    for (const Purchase& purchase : purchases) manager.AddPurchased(purchase);
    for (const Product& product : products)
        manager.AddProduct(product.id, {product.price, product.title, product.description, "", ""});
    InAppManager::OnCheckInventoryCompleteEvent(true);
}

void InAppListener::OnBought(Purchase purchase) { InAppManager::Instance().OnPurchase(purchase); }
void InAppListener::OnBuyFailed(std::string error, int code) {
    InAppManager::Instance().OnPurchaseError(error, code == CANCELLED, code);
}
void InAppListener::OnConsumed(Purchase purchase) { InAppManager::Instance().OnConsumeProduct(purchase.productId); }
void InAppListener::OnConsumeFailed(std::string) { InAppManager::Instance().OnConsumeProduct(""); }
