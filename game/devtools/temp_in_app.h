// These components replace the lobby server while purchases are tested: they consume purchases without delivering
// goods. They only work with the local store.
#pragma once
#include "game/managers/state/in_app_manager.h"

class PanelTestPurchase;

// Consumes the purchases of earlier tests, one after the other, so that the products can be bought again.
class TempInAppRestore : public Component {
public:
    bool CheckExistProductsToConsume(Callback<> onEnd);  // false if it consumes nothing

protected:
    void OnWake() override;

private:
    using Products = std::vector<InAppManager::PurchasedProductInfo>;
    static Products& UnconsumedProducts() { return InAppManager::Instance().GetPurchasedList(); }
    void OnInvenCheckComplete(bool isSuccess);
    void OnInAppConsume(const std::string& productID) { SetNextInappProduct(productID); }
    void SetNextInappProduct(const std::string& productID);
    Routine ConsumeProducts();

    bool m_isRePurchaseProcessing = false;  // the store has not answered yet
    Callback<> m_actionProcessEnd;
    RoutineHandle m_consumeRoutine;
};

// Confirms purchases instead of the server while the panel's switch is on.
class TempInAppServer : public Component {
public:
    Ref<PanelTestPurchase> purchaseTest;
    FIELDS(purchaseTest)

protected:
    void OnWake() override;

private:
    void OnInAppPurchase(bool isSuccess, const InAppManager::PurchasedProductInfo* product, const std::string& error,
                         bool isCanceled, int code);
};
