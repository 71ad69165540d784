// The game's access to the store: prices, purchases, and paid products that are not consumed yet.
#pragma once
#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/event.h"
#include "world/component.h"

struct Purchase;

class InAppManager : public Component {
public:
    struct PurchasedProductInfo {
        static constexpr const char* RECEIPT_KEY = "PurchaseData";
        static constexpr const char* SIGNATURE_KEY = "Signature";
        std::string productID;    // the store's identifier
        std::string receipt;      // JSON: the text signed by the store, unchanged, and its signature
        int64_t purchaseKey = 0;  // creation time of this record: UTC, in steps of 100 ns
        std::string orderID, payLoad;
        static PurchasedProductInfo Of(const Purchase& purchase);
    };
    struct StoreProductInfo {
        std::string formattedPrice, title, description, currencySymbol, currencyCode;
    };

    static InAppManager& Instance();
    void Init(const std::vector<std::string>& productIDs);  // queries the inventory once the store is ready
    // Without IDs, the first call after Init queries the IDs passed to Init, and later calls do nothing.
    void QueryInventory(const std::vector<std::string>& productIDs = {});
    void PurchaseItem(const std::string& productID, const std::string& payload);
    void ConsumeItem(const std::string& productID);
    std::vector<PurchasedProductInfo>& GetPurchasedList() { return m_listPurchasedProducts; }  // one per product
    std::string GetStoreProductFormatedPrice(const std::string& productID) const;  // "" if the store has sent none
    void Clear();

    static inline Event<bool> OnCheckInventoryCompleteEvent;
    // Arguments: success, the purchase or null, the error, true if the player cancelled, the store's code.
    static inline Event<bool, const PurchasedProductInfo*, const std::string&, bool, int> OnPurchaseCompleteEvent;
    static inline Event<const std::string&> OnConsumeCompleteEvent;  // the product; "" after a failure

    // -- from the store
    void AddPurchase(const Purchase& purchase);
    void AddProduct(const std::string& productID, const StoreProductInfo& info);
    void OnPurchase(const Purchase& purchase);
    void OnPurchaseError(const std::string& error, bool isCanceled, int responseCode);
    void OnConsumeProduct(const std::string& productID);

protected:
    void OnWake() override;

private:
    std::vector<std::string> m_arrayProduct;
    std::unordered_map<std::string, StoreProductInfo> m_dictStoreProductInfo;
    std::vector<PurchasedProductInfo> m_listPurchasedProducts;
};
