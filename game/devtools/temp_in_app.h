// Stand in for the lobby server while purchases are tested: what is paid is used up, and nobody gets any goods. Both
// touch nothing but the local store.
#pragma once
#include "game/managers/state/in_app_manager.h"

class PanelTestPurchase;

// Uses up whatever an earlier test has left, one purchase after the other, so that all can be bought again.
class TempInAppRestore : public Component {
public:
    bool CheckExistProductsToConsume(Callback<> processEnd);  // false: there are none

protected:
    void OnWake() override;

private:
    using Products = std::vector<InAppManager::PurchasedProductInfo>;
    static Products& ListProducts() { return InAppManager::Instance().GetPurchasedList(); }
    void OnInvenCheckComplete(bool isSuccess);
    void OnInAppConsume(const std::string& productID) { SetNextInappProduct(productID); }
    void SetNextInappProduct(const std::string& productID);
    Routine ConsumeProducts();

    bool m_isRePurchaseProcessing = false;  // the store has not answered yet
    Callback<> m_actionProcessEnd;
    RoutineHandle m_consuming;
};

// Confirms purchases in the server's place while the screen's switch is on.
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
