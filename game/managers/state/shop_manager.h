// The shop's offers and purchases.
//
// A store purchase has these steps: the server gives a token, the store takes the money, the server checks the receipt
// and grants the goods, the purchase is consumed in the store. After an interruption, InAppInit finds it in the store's
// inventory and continues from there.
#pragma once
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/event.h"
#include "core/flag.h"
#include "game/foundation/json_file.h"
#include "game/foundation/mono_singleton.h"
#include "game/managers/state/in_app_manager.h"
#include "game/managers/state/package_info.h"
#include "game/net/protocol/error_codes.h"
#include "game/net/protocol/shared_records.h"

class Picture;
class Texture;
namespace NORQ::ReferenceTable {
struct CRefShopPackage;
struct CRefShopProduct_new;
}  // namespace NORQ::ReferenceTable

class ShopManager : public MonoSingleton<ShopManager> {
public:
    using PackageInfo = ::PackageInfo;
    using Product = NORQ::ReferenceTable::CRefShopProduct_new;
    using Package = NORQ::ReferenceTable::CRefShopPackage;

    // -- buying. Set onEndProduct and onEndChest before each purchase: they are called only once.
    void Buy(int32_t productID, EShopType shopType);
    Callback<bool> onEndProduct;                       // true: goods granted and shown. Not called after some failures.
    Callback<> onEndChest;                             // called when the bought chest has been shown
    void BuyEquip(int32_t equipID, int32_t buyCount);  // buys a daily offer; `buyCount` includes this purchase
    Callback<> onEquipItemRefresh;                     // updates the daily offer on the screen
    bool IsPurchaseProcessing() const { return m_isPurchaseProcessing; }
    bool IsPayingInGame() const { return m_isPurchaseProcessing && !m_payment; }  // with gems or coins
    int64_t BeforeGold = 0, BeforeCash = 0;  // used by the shop's screens: balance before the purchase

    // -- products on sale
    std::vector<const Product*> GetProductList(EShopType shopType) const;
    bool IsShowProduct(const Product& product) const;
    bool IsForSale(const Product& product) const;  // is shown, and can still be bought
    static bool IsChest(const Product& product);
    static std::vector<PackageInfo> GetListPackageItem(const Package& package) { return PackageItems(package); }
    const std::vector<int32_t>& NonPurchaseList() const { return m_nonPurchaseList; }  // can't be bought again
    bool IsOnNonPurchase() const { return m_isOnNonPurchase; }
    Event<> OnNonPurchase;

    // -- the daily offer of equipment
    void Load();
    void Save();
    bool IsOnDailyInfo() const;  // the offer is known and has not expired
    const std::vector<CEquipCurationInfo>& EquipInfo() const { return m_equipInfo; }
    DateTime ChangeEquipTime() const { return m_changeEquipTime; }
    int32_t GetBuyCount(int32_t equipID) const;  // -1: not in the offer
    void AddBuyCount(int32_t equipID);
    Event<> OnDailyOffer;  // an offer or a refusal has arrived; a refusal changes nothing

    // -- the offer for a newly unlocked arena
    int32_t UnlockOfferArenaID() const { return m_unlockOfferArenaID; }  // 0: no offer
    DateTime UnlockOfferEndTime() const { return m_unlockOfferEndTime; }
    bool IsUnlockOfferShowWindow() const;  // the offer's popup is still to be shown
    void RefreshUnlockOffer();
    void ClearUnlockOffer();
    bool IsOnNotifyUnlockOffer = false;
    static int32_t PrevArenaID();  // the arena whose offer popup no longer opens automatically
    static void PrevArenaID(int32_t arenaID);

    // -- downloaded pictures of offers and news
    bool GetPackageImage(const std::string& assetID, const Ref<Picture>& picture) const;
    void AddPackageImage(const std::string& assetID, const Ref<Texture>& texture);

    // -- login and logout
    void InAppInit();        // called by the title after the login: resumes interrupted purchases
    void LoadLobbyServer();  // drops open requests, resumes paid purchases
    void Clear();            // call it at log-out
    void ForgetAccount();    // call it when the account changes

    // -- from the network
    void OnCheckIAPAckEvent(const std::string& token);
    void OnCheckIAPFailed();
    void EndBuyEquip(EErrorCode code);
    void SettingDailyOffer(DateTime changeTime, const std::vector<CEquipCurationInfo>& equips);
    void UnlockOffer(int32_t arenaID, DateTime endTime);
    void SetNonPurchaseList(const std::vector<int32_t>& productIDs);
    void OnEndRefresh();  // called when the gifts that came with a purchase have been shown

protected:
    void OnAwake() override;

private:
    struct ProductRequest {
        std::string token, receipt;
    };
    const Product* CurrentProduct() const;
    bool TakeRefusedPurchase(const Product& product);
    void RequestProduct(ProductRequest request);
    void SendWaitingRequest();
    void EndBuyingWithoutCallbacks();
    void CancelPurchase();
    void OnPurchaseCompleteEvent(bool isSuccess, const InAppManager::PurchasedProductInfo* purchase,
                                 const std::string& error, bool isCanceled, int responseCode);
    void OnEndProduct(EErrorCode code);
    static void ReportRevenue(const Product& product);
    void ShowPurchase(const Product& product);
    void AwaitChest();
    void OpenChest();
    void OnChestShown();
    void OnBuyPopupClosed();
    void PlayPackageItem();
    bool PlayBonusLater(float seconds);
    using IsBought = Flag<struct IsBoughtTag>;
    static constexpr IsBought BOUGHT = true, NOT_BOUGHT = false;
    void EndPurchase(IsBought isBought);
    void RefreshShop();

    void OnRestoreCheckInventoryComplete(bool isSuccess);
    Routine RePurchaseProcess();
    void RestoreNextPurchase();
    void StopWaitingForAnswers();
    void OnRestoreEndProduct(EErrorCode code);
    void SetNextInappProduct();
    void ReadDailyOffer(const Value& savedOffer);

    bool m_isBuying = false;                         // true from the tap until the answer
    bool m_isPurchaseProcessing = false;             // from RequestProduct until the server's answer
    bool m_isRePurchaseProcessing = false;           // the server is asked for the goods of an interrupted purchase
    std::optional<ProductRequest> m_waitingRequest;  // waits while an interrupted purchase is processed
    SingleSubscription m_onProductAnswer;  // new and interrupted purchases share it: only one is requested at a time
    SingleSubscription m_onInventoryRead, m_onStorePurchase;
    int32_t m_productID = 0;
    EShopType m_shopType{};
    std::string m_token;
    std::optional<InAppManager::PurchasedProductInfo> m_payment;         // payment that awaits the server's answer
    std::vector<InAppManager::PurchasedProductInfo> m_refusedPurchases;  // paid, but the server refused to grant them
    bool m_isChestAwaited = false;                                       // show the chest when its content arrives
    std::optional<CChestRewardInfo> m_ChestRewardInfo;
    bool m_isPackageItemChest = false;
    std::vector<PackageInfo> m_listPackageInfo;  // items still to be shown

    std::vector<std::string> m_ListProductid;  // IDs in the store
    std::vector<int32_t> m_nonPurchaseList;
    bool m_isOnNonPurchase = false;

    JsonFile m_file{"shop"};
    bool m_isOnDailyInfo = false;
    int32_t m_arenaID = 0;
    std::vector<CEquipCurationInfo> m_equipInfo;
    DateTime m_changeEquipTime;
    int32_t m_unlockOfferArenaID = 0;
    DateTime m_unlockOfferEndTime;
    std::unordered_map<std::string, Ref<Texture>> m_dictPackageImage;
};
