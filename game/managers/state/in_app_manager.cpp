/*
 * Wraps the store service and keeps what it reports. Requests go directly to the store; the
 * answers come back through InAppListener, which fills the purchase list and the price table or
 * calls the methods that fire the static events. Init has to come before the inventory query,
 * which takes its product IDs from there.
 */
#include "game/managers/state/in_app_manager.h"

#include <algorithm>

#include "game/managers/state/in_app_listener.h"
#include "io/json.h"
#include "io/settings.h"
#include "services/services.h"
#include "world/object.h"
#include "world/world.h"

COMPONENT(InAppManager, Component)

struct StoreSettings {
    std::string storePublicKey;  // the store account's RSA key in Base64
    FIELDS(storePublicKey)
};

// Looks for an existing component first and creates the object only if there is none. The listener
// is added with it, since without it no answer of the store would arrive here.
InAppManager& InAppManager::Instance() {
    static Ref<InAppManager> instance;
    if (!instance) instance = World::Current().Find<InAppManager>();
    if (!instance) {
        Ref<Object> object = Object::Create("InAppManager");
        object->Add<InAppListener>();
        instance = object->Add<InAppManager>();
    }
    return *instance;
}

void InAppManager::OnWake() { Host()->SurviveSceneChange(); }

// -- requests

void InAppManager::Init(const std::vector<std::string>& productIDs) {
    // Stored before the store starts, because the listener's query reads these IDs as soon as
    // support is reported.
    m_arrayProduct = productIDs;
    Services::Get().store->Initialise(Settings::Get<StoreSettings>("services").storePublicKey);
}

void InAppManager::QueryInventory(const std::vector<std::string>& productIDs) {
    // Empties m_arrayProduct even if the caller passes IDs. After Init with A and B, a query for C
    // uses up A and B as well, and a following call without IDs does nothing.
    const std::vector<std::string> initialIDs = std::exchange(m_arrayProduct, {});
    const std::vector<std::string>& queriedIDs = productIDs.empty() ? initialIDs : productIDs;
    if (!queriedIDs.empty()) Services::Get().store->QueryInventory(queriedIDs);
}

void InAppManager::PurchaseItem(const std::string& productID, const std::string& payload) {
    Services::Get().store->Buy(productID, payload);
}

void InAppManager::ConsumeItem(const std::string& productID) { Services::Get().store->Consume(productID); }

std::string InAppManager::GetStoreProductFormatedPrice(const std::string& productID) const {
    const auto found = m_dictStoreProductInfo.find(productID);
    return found == m_dictStoreProductInfo.end() ? "" : found->second.formattedPrice;
}

void InAppManager::Clear() {
    m_arrayProduct.clear();
    m_listPurchasedProducts.clear();
    m_dictStoreProductInfo.clear();
}

// -- answers

InAppManager::PurchasedProductInfo InAppManager::PurchasedProductInfo::Of(const Purchase& purchase) {
    // The signed text goes into the JSON as a string value, so a reader gets back exactly the
    // characters that the signature covers.
    return {.productID = purchase.productId,
            .receipt = WriteJson(Value::Record{{RECEIPT_KEY, purchase.data}, {SIGNATURE_KEY, purchase.signature}}),
            .purchaseKey = DateTime::UtcNow().ticks,
            .orderID = purchase.orderId,
            .payLoad = purchase.payload};
}

// The first purchase of a product wins: a second one with the same product ID is ignored, even if
// its order ID differs.
void InAppManager::AddPurchase(const Purchase& purchase) {
    const auto isSameProduct = [&](const PurchasedProductInfo& info) { return info.productID == purchase.productId; };
    if (std::ranges::none_of(m_listPurchasedProducts, isSameProduct))
        m_listPurchasedProducts.push_back(PurchasedProductInfo::Of(purchase));
}

void InAppManager::AddProduct(const std::string& productID, const StoreProductInfo& info) {
    m_dictStoreProductInfo[productID] = info;
}

// Only announces the purchase and doesn't add it to the purchase list. The record is local, so
// listeners must copy what they need before they return.
void InAppManager::OnPurchase(const Purchase& purchase) {
    const PurchasedProductInfo info = PurchasedProductInfo::Of(purchase);
    OnPurchaseCompleteEvent(true, &info, "", false, 0);
}

void InAppManager::OnPurchaseError(const std::string& error, bool isCanceled, int responseCode) {
    OnPurchaseCompleteEvent(false, nullptr, error, isCanceled, responseCode);
}

// Leaves the purchase list unchanged; its owner edits it through GetPurchasedList.
void InAppManager::OnConsumeProduct(const std::string& productID) { OnConsumeCompleteEvent(productID); }
