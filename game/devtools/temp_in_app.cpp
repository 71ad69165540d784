#include "game/devtools/temp_in_app.h"

#include "core/log.h"
#include "game/devtools/panel_test_purchase.h"
#include "services/services.h"

COMPONENT(TempInAppRestore, Component)
COMPONENT(TempInAppServer, Component)

// Purchases in a real store were paid by players, and must not be consumed here.
static bool IsLocalStore() {
    if (Services::Get().store->IsLocal()) return true;
    Log(ELog::Error, "Purchases are only tested at the local store");
    return false;
}

// -- purchases of earlier tests

void TempInAppRestore::OnWake() {
    if (!IsLocalStore()) return;
    InAppManager::Instance().Clear();
    InAppManager::OnCheckInventoryCompleteEvent.Add(this, &TempInAppRestore::OnInvenCheckComplete);
    InAppManager::OnConsumeCompleteEvent.Add(this, &TempInAppRestore::OnInAppConsume);
}

void TempInAppRestore::OnInvenCheckComplete(bool isSuccess) {
    if (isSuccess) CheckExistProductsToConsume({});
}

bool TempInAppRestore::CheckExistProductsToConsume(Callback<> onEnd) {
    if (UnconsumedProducts().empty() || !IsLocalStore()) return false;
    m_actionProcessEnd = std::move(onEnd);
    // A running ConsumeProducts also consumes the purchases that this inventory check has added to the list.
    if (!m_consumeRoutine.IsRunning()) m_consumeRoutine = Start(ConsumeProducts());
    return true;
}

Routine TempInAppRestore::ConsumeProducts() {
    m_isRePurchaseProcessing = false;
    while (!UnconsumedProducts().empty()) {
        if (!m_isRePurchaseProcessing) {
            m_isRePurchaseProcessing = true;
            InAppManager::Instance().ConsumeItem(UnconsumedProducts().front().productID);
        }
        co_await NextFrame();
    }
    m_actionProcessEnd();
}

// Removes the first purchase without comparing its name, since the name is "" if the store refused to consume it.
void TempInAppRestore::SetNextInappProduct(const std::string&) {
    if (!UnconsumedProducts().empty()) UnconsumedProducts().erase(UnconsumedProducts().begin());
    m_isRePurchaseProcessing = false;
}

// -- the server's confirmation

void TempInAppServer::OnWake() {
    if (IsLocalStore()) InAppManager::OnPurchaseCompleteEvent.Add(this, &TempInAppServer::OnInAppPurchase);
}

void TempInAppServer::OnInAppPurchase(bool isSuccess, const InAppManager::PurchasedProductInfo* product,
                                      const std::string&, bool, int) {
    if (isSuccess && purchaseTest->IsConfirmationOn()) InAppManager::Instance().ConsumeItem(product->productID);
}
