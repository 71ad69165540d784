// Purchases, from the tap until the goods are shown.
#include "game/managers/state/shop_manager.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/ad_just_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/gift_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/answers.h"
#include "game/screens/lobby_screens.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/texts.h"

static constexpr int ITEM_OWNED_CODE = 7;  // error code of the store
static constexpr float MONEY_ANIMATION_DELAY = 0.5f, BONUS_DELAY = 1, BONUS_DELAY_AFTER_MONEY = 1.5f;  // seconds

static UIPopupPanelManager& Screens() { return UIPopupPanelManager::Instance(); }
static LobbyScreens& Lobby() { return LobbyScreens::Get(); }
static QueltoNetwork& Network() { return QueltoNetwork::Instance(); }
static bool CostsRealMoney(const ShopManager::Product* product) {
    return product && product->CostType == int32_t(ECostType::Money);
}

// Looked up on each call, since a login reads the tables again.
const ShopManager::Product* ShopManager::CurrentProduct() const { return DataManager::GetRefShopProduct(m_productID); }

void ShopManager::Buy(int32_t productID, EShopType shopType) {
    if (m_isBuying) return;
    Screens().PlayWaitPopup(Texts::Translate("WaitRequest"));
    m_productID = productID;
    m_shopType = shopType;
    m_ChestRewardInfo.reset();
    m_isChestAwaited = false;
    const Product* product = CurrentProduct();
    if (!product) return Screens().StopWaitPopup();

    m_isBuying = true;
    if (!CostsRealMoney(product))
        RequestProduct({});
    else if (TakeRefusedPurchase(*product))
        RequestProduct({m_payment->payLoad, m_payment->receipt});
    else if (!Network().CheckIAPReq(productID))
        CancelPurchase();
}

// Called when no answer will come. Paid goods are requested again once the lobby server is back.
void ShopManager::CancelPurchase() {
    EndBuyingWithoutCallbacks();
    StopWaitingForAnswers();
    Screens().StopWaitPopup();
}

void ShopManager::EndBuyingWithoutCallbacks() {
    m_isBuying = false;
    StopAwaitingAnswer(Network().OnOpenChestAck, this);
    onEndProduct = {};
    onEndChest = {};
}

// -- payment in the store

// Finds a purchase that was paid, but refused by the server. The store doesn't sell the product again before that
// purchase is consumed, so Buy requests the paid goods instead.
bool ShopManager::TakeRefusedPurchase(const Product& product) {
    const auto found =
        std::ranges::find(m_refusedPurchases, product.ProductID, &InAppManager::PurchasedProductInfo::productID);
    if (found == m_refusedPurchases.end()) return false;
    m_payment = std::move(*found);
    m_refusedPurchases.erase(found);
    return true;
}

void ShopManager::OnCheckIAPFailed() { EndBuyingWithoutCallbacks(); }

void ShopManager::OnCheckIAPAckEvent(const std::string& token) {
    m_token = token;
    const Product* product = CurrentProduct();
    if (!m_isBuying || !product) return Screens().StopWaitPopup();
    m_onStorePurchase.Listen(InAppManager::OnPurchaseCompleteEvent, this, &ShopManager::OnPurchaseCompleteEvent);
    Screens().PauseServerTimeout(true);
    InAppManager::Instance().PurchaseItem(product->ProductID, m_token);
}

void ShopManager::OnPurchaseCompleteEvent(bool isSuccess, const InAppManager::PurchasedProductInfo* purchase,
                                          const std::string&, bool, int responseCode) {
    m_onStorePurchase.End();
    if (!isSuccess || !purchase) {
        Screens().StopWaitPopup();
        EndBuyingWithoutCallbacks();
        if (responseCode == ITEM_OWNED_CODE) Screens().SetNoticePopup(NoticeType::PurchaseFail, NoticeButtonType::Ok);
        return;
    }
    // A slow store may answer for an earlier product.
    if (const Product* product = CurrentProduct(); !product || product->ProductID != purchase->productID)
        m_productID = DataManager::GetProductID(purchase->productID);
    m_payment = *purchase;
    if (m_payment->payLoad.empty()) m_payment->payLoad = m_token;
    RequestProduct({m_payment->payLoad, m_payment->receipt});
}

// -- request for the paid goods

void ShopManager::RequestProduct(ProductRequest request) {
    m_isPurchaseProcessing = true;
    Screens().PauseServerTimeout(false);
    m_waitingRequest = std::move(request);
    SendWaitingRequest();
}

void ShopManager::SendWaitingRequest() {
    if (!m_waitingRequest || m_isRePurchaseProcessing) return;
    const ProductRequest request = *std::exchange(m_waitingRequest, {});
    m_onProductAnswer.Listen(Network().OnEndProduct, this, &ShopManager::OnEndProduct);
    // Not earlier: waits end after a while, and the payment may take longer.
    if (const Product* product = CurrentProduct(); product && IsChest(*product)) AwaitChest();
    if (!Network().BuyProductReq(m_productID, request.token, request.receipt, QueltoNetwork::NEWLY_BOUGHT))
        CancelPurchase();
}

void ShopManager::OnEndProduct(EErrorCode code) {
    m_onProductAnswer.End();
    StopAwaitingAnswer(Network().OnOpenChestAck, this);
    Screens().StopWaitPopup();
    m_isPackageItemChest = false;
    const std::optional<InAppManager::PurchasedProductInfo> payment = std::exchange(m_payment, {});
    const Product* product = CurrentProduct();
    if (code != EErrorCode::SUCCESS) {
        if (payment && code == EErrorCode::SHOP_ALREADY_COMPELTED_PURCHASE)
            InAppManager::Instance().ConsumeItem(payment->productID);
        else if (payment)
            m_refusedPurchases.push_back(*payment);
        EndPurchase(NOT_BOUGHT);
    } else if (product) {
        ShowPurchase(*product);
        if (CostsRealMoney(product)) {
            InAppManager::Instance().ConsumeItem(product->ProductID);
            ReportRevenue(*product);
        }
    }
    m_isPurchaseProcessing = m_isBuying = false;
    if (code != EErrorCode::SUCCESS) Lobby().ShowMoney();  // the top bar has ignored new balances until now
}

void ShopManager::ReportRevenue(const Product& product) {
    if (Ref<AdJustManager> attribution = AdJustManager::Instance())
        attribution->AJRevenue(double(float(product.Cost) * 0.01f), product.ProductID);  // dollars, in single precision
}

void ShopManager::EndPurchase(IsBought isBought) { std::exchange(onEndProduct, {})(isBought); }

// -- showing the goods

void ShopManager::ShowPurchase(const Product& product) {
    switch (EItemType(product.ItemType)) {
        case EItemType::Cash:
        case EItemType::Gold: {
            const auto onClose = [this] { OnBuyPopupClosed(); };
            if (!Lobby().ShowPurchase(product.ID, onClose)) onClose();
            break;
        }
        case EItemType::Chest: OpenChest(); break;
        case EItemType::Package:
            if (const Package* package = DataManager::GetRefShopPackage(product.ID)) {
                m_listPackageInfo = PackageItems(*package);
                m_isPackageItemChest = IsChest(product);
                PlayPackageItem();
            }
            break;
        default: EndPurchase(BOUGHT); RefreshShop();  // other types are not shown
    }
}

void ShopManager::OnBuyPopupClosed() {
    if (!PlayBonusLater(BONUS_DELAY_AFTER_MONEY)) RefreshShop();
    EndPurchase(BOUGHT);
    Start(After(MONEY_ANIMATION_DELAY, [id = m_productID] {
        if (const Product* product = DataManager::GetRefShopProduct(id)) Lobby().AnimateMoney(*product);
    }));
}

void ShopManager::PlayPackageItem() {
    if (const std::optional<ShownItem> item = TakeNextItem(m_listPackageInfo, m_ChestRewardInfo)) {
        if (item->Type == EItemType::Chest) return OpenChest();  // OnChestShown continues the purchase
        const auto onClose = [this] { PlayPackageItem(); };
        if (!Lobby().ShowPurchase(item->Type, item->ID, item->Amount, item->offset, onClose)) onClose();
        return;
    }
    if (m_isPackageItemChest || PlayBonusLater(BONUS_DELAY)) return;
    EndPurchase(BOUGHT);
    RefreshShop();
}

// -- chests. Their content arrives in a separate answer, before or after that of the purchase.

void ShopManager::AwaitChest() {
    AwaitAnswer(Network().OnOpenChestAck, this, [this](const auto& reward, EErrorCode code) {
        if (code != EErrorCode::SUCCESS || !reward) return;
        m_ChestRewardInfo = reward;
        if (std::exchange(m_isChestAwaited, false)) OpenChest();
    });
}

void ShopManager::OpenChest() {
    m_isChestAwaited = !m_ChestRewardInfo;
    if (m_isChestAwaited) return AwaitChest();
    const auto onEnd = [this] { OnChestShown(); };
    if (!Lobby().ShowChest(*m_ChestRewardInfo, EChestType::Shop, onEnd)) onEnd();
}

void ShopManager::OnChestShown() {
    if (!PlayBonusLater(BONUS_DELAY)) {
        EndPurchase(BOUGHT);
        RefreshShop();
    }
    Lobby().ShowMoney();
    std::exchange(onEndChest, {})();
}

// -- end of the purchase

// Shows the gifts that came with the purchase; GiftManager then calls OnEndRefresh. False if there are none.
bool ShopManager::PlayBonusLater(float seconds) {
    if (!CostsRealMoney(CurrentProduct()) || !GiftManager::Instance().IsAddPurchase()) return false;
    Screens().OpenTouchDefence();
    Start(After(seconds, [] {
        Screens().CloseTouchDefence();
        GiftManager::Instance().PlayAddPurchasePopUp();
    }));
    return true;
}

void ShopManager::OnEndRefresh() {
    EndPurchase(BOUGHT);
    RefreshShop();
}

void ShopManager::RefreshShop() {
    if (Network().ServerType() != EServerType::Lobby) return;
    OnNonPurchase.Set(this, [this] {
        Screens().UnblockOnAnswer();
        Lobby().RefreshShop(m_shopType);
    });
    // The home screen may already block touches until its next popup opens. Then it also unblocks them.
    if (!Screens().IsTouchDefence()) Screens().OpenTouchDefence();
    Network().NonPurchase();
}

// -- items of the daily offer

void ShopManager::BuyEquip(int32_t equipID, int32_t buyCount) {
    Screens().PlayWaitPopup(Texts::Translate("WaitRequest"));
    m_isBuying = true;
    m_file.Delete();  // the card saves the offer again when it is bought. Otherwise the next login asks for it
    if (!Network().BuyEquipReq(equipID, m_arenaID, buyCount)) CancelPurchase();
}

void ShopManager::EndBuyEquip(EErrorCode code) {
    m_isBuying = false;
    Screens().StopWaitPopup();
    if (code == EErrorCode::SUCCESS) onEquipItemRefresh();
}
