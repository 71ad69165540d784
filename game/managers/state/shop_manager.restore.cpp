// Restores purchases that were paid and then interrupted: the server grants the goods, then the purchase is consumed.
#include "game/managers/state/shop_manager.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

static QueltoNetwork& Network() { return QueltoNetwork::Instance(); }
static std::vector<InAppManager::PurchasedProductInfo>& UnfinishedPurchases() {
    return InAppManager::Instance().GetPurchasedList();
}

void ShopManager::InAppInit() {
    StopWaitingForAnswers();
    Stop("RePurchaseProcess");
    UnfinishedPurchases().clear();
    m_payment.reset();
    m_refusedPurchases.clear();  // the store lists them again
    m_ChestRewardInfo.reset();

    m_onInventoryRead.Listen(InAppManager::OnCheckInventoryCompleteEvent, this,
                             &ShopManager::OnRestoreCheckInventoryComplete);
    m_ListProductid = DataManager::GetProductIDList();
    if (!m_ListProductid.empty()) InAppManager::Instance().Init(m_ListProductid);
}

void ShopManager::StopWaitingForAnswers() {
    m_onProductAnswer.End();
    m_isBuying = m_isPurchaseProcessing = m_isRePurchaseProcessing = m_isChestAwaited = false;
    m_waitingRequest.reset();
}

void ShopManager::LoadLobbyServer() {
    if (m_isBuying) CancelPurchase();
    StopWaitingForAnswers();
    if (m_payment) UnfinishedPurchases().push_back(*std::exchange(m_payment, {}));
    if (!UnfinishedPurchases().empty()) Restart("RePurchaseProcess", RePurchaseProcess());
}

void ShopManager::OnRestoreCheckInventoryComplete(bool isSuccess) {
    m_onInventoryRead.End();
    if (!isSuccess) return;
    if (!UnfinishedPurchases().empty()) {
        Restart("RePurchaseProcess", RePurchaseProcess());
        return;
    }
    // The store may hold purchases that it did not list, so all products are consumed, except the one being bought now.
    const Product* currentProduct = m_isBuying ? DataManager::GetRefShopProduct(m_productID) : nullptr;
    for (const std::string& id : std::exchange(m_ListProductid, {}))
        if (!currentProduct || currentProduct->ProductID != id) InAppManager::Instance().ConsumeItem(id);
}

// Restores one purchase after the other, while the lobby server is connected and no new purchase is being processed.
Routine ShopManager::RePurchaseProcess() {
    while (!UnfinishedPurchases().empty()) {
        const bool isIdle = !m_isRePurchaseProcessing && !m_isPurchaseProcessing;
        if (isIdle && Network().ServerType() == EServerType::Lobby && AccountManager::Instance().IsLoggedIn())
            RestoreNextPurchase();
        co_await NextFrame();
    }
}

void ShopManager::RestoreNextPurchase() {
    const InAppManager::PurchasedProductInfo purchase = UnfinishedPurchases().front();
    const int32_t productID = DataManager::GetProductID(purchase.productID);
    if (productID == 0) return SetNextInappProduct();  // the product is no longer sold
    m_isRePurchaseProcessing = true;
    m_onProductAnswer.Listen(Network().OnEndProduct, this, &ShopManager::OnRestoreEndProduct);
    Network().BuyProductReq(productID, purchase.payLoad, purchase.receipt, QueltoNetwork::RESTORED);
}

void ShopManager::OnRestoreEndProduct(EErrorCode code) {
    m_onProductAnswer.End();
    const bool isGrantedNow = code == EErrorCode::SUCCESS;
    if (!UnfinishedPurchases().empty() && (isGrantedNow || code == EErrorCode::SHOP_ALREADY_COMPELTED_PURCHASE)) {
        const std::string productID = UnfinishedPurchases().front().productID;
        const Product* product = DataManager::GetRefShopProduct(productID);
        if (isGrantedNow && product) ReportRevenue(*product);
        InAppManager::Instance().ConsumeItem(productID);
        Network().NonPurchase();  // updates the products that can't be bought again
    } else if (!UnfinishedPurchases().empty()) {
        m_refusedPurchases.push_back(UnfinishedPurchases().front());
    }
    SetNextInappProduct();
    SendWaitingRequest();
}

void ShopManager::SetNextInappProduct() {
    if (!UnfinishedPurchases().empty()) UnfinishedPurchases().erase(UnfinishedPurchases().begin());
    m_isRePurchaseProcessing = false;
}
