// What the shop sells, and the one place where anything is bought.
//
// A store purchase has these steps: the server gives a token, the store takes the money, the server checks the receipt
// and grants the goods, the store forgets the purchase. Whatever interrupts them, the next login finds the purchase in
// the store's inventory and goes on from there.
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

    // -- buying. Set the callbacks for each purchase; they are forgotten when it is over.
    void Buy(int32_t productID, EShopType shopType);
    Callback<bool> onEndProduct;  // true: the goods were granted and shown. Not called when the store takes no money.
    Callback<> onEndChest;        // the chest that was bought has been shown
    void BuyEquip(int32_t equipID, int32_t buyCount);  // of the daily offer; the count includes this one
    Callback<> onEquipItemRefresh;                     // after each of those
    bool IsPurchaseProcessing() const { return m_isPurchaseProcessing; }
    int64_t BeforeGold = 0, BeforeCash = 0;  // the shop screens' own, for their counters

    // -- what is on sale
    std::vector<const Product*> GetProductList(EShopType shopType) const;
    bool IsShowProduct(const Product& product) const;
    bool IsOnSale(const Product& product) const;  // is shown, and can still be bought
    static bool IsChest(const Product& product);
    static std::vector<PackageInfo> GetListPackageItem(const Package& package) { return PackageItems(package); }
    const std::vector<int32_t>& NonPurchaseList() const { return m_nonPurchaseList; }  // can no longer be bought
    bool IsOnNonPurchase() const { return m_isOnNonPurchase; }
    Event<> OnNonPurchase;

    // -- the daily offer of equipment
    void Load();
    void Save();
    bool IsOnDailyInfo() const;  // known, and not over
    const std::vector<CEquipCurationInfo>& EquipInfo() const { return m_equipInfo; }
    DateTime ChangeEquipTime() const { return m_changeEquipTime; }
    int32_t GetBuyCount(int32_t equipID) const;  // -1: not in the offer
    void AddBuyCount(int32_t equipID);
    Event<> OnDailyOffer;  // the answer has come; one that refuses leaves the offer as it was

    // -- the offer that comes with an arena
    int32_t UnlockOfferArenaID() const { return m_unlockOfferArenaID; }  // 0: none
    DateTime UnlockOfferEndTime() const { return m_unlockOfferEndTime; }
    bool IsUnlockOfferShowWindow() const;  // not shown yet
    void RefreshUnlockOffer();
    void ClearUnlockOffer();
    bool IsOnNotifyUnlockOffer = false;
    static int32_t PrevArenaID();  // whose offer was shown last
    static void PrevArenaID(int32_t arenaID);

    // -- downloaded pictures of offers
    bool GetPackageImage(const std::string& assetID, const Ref<Picture>& picture) const;
    void AddPackageImage(const std::string& assetID, const Ref<Texture>& texture);

    // -- the account's life
    void InAppInit();        // at each login: takes up purchases that were interrupted
    void LoadLobbyServer();  // answers of the server that was left will not come
    void Clear();            // at log-out
    void ForgetOffer();      // for another account

    // -- from the network
    void OnCheckIAPAckEvent(const std::string& token);
    void OnCheckIAPFailed();
    void EndBuyEquip(EErrorCode code);
    void SettingDailyOffer(DateTime changeTime, const std::vector<CEquipCurationInfo>& equips);
    void UnlockOffer(int32_t arenaID, DateTime endTime);
    void SetNonPurchaseList(const std::vector<int32_t>& productIDs);
    void OnEndRefresh();  // the gifts that came with a purchase have been shown

protected:
    void OnAwake() override;

private:
    struct ProductRequest {
        std::string token, receipt;
    };
    const Product* Bought() const;
    bool TakeRefused(const Product& product);
    void RequestProduct(ProductRequest request);
    void SendRequest();
    void GiveUp();
    void BreakOff();
    void OnPurchaseCompleteEvent(bool isSuccess, const InAppManager::PurchasedProductInfo* purchase,
                                 const std::string& error, bool isCanceled, int responseCode);
    void OnEndProduct(EErrorCode code);
    static void ReportRevenue(const Product& product);
    void ShowBought(const Product& product);
    void ExpectChest();
    void OpenChest();
    void OnChestShown();
    void OnBuyPopupClosed();
    void PlayPackageItem();
    bool PlayBonusLater(float seconds);
    using IsBought = Flag<struct IsBoughtTag>;
    static constexpr IsBought BOUGHT = true, NOT_BOUGHT = false;
    void EndPurchase(IsBought isSuccess);
    void RefreshShop();

    void OnRestoreCheckInventoryComplete(bool isSuccess);
    Routine RePurchaseProcess();
    void RestoreNext();
    void DropExchange();
    void OnRestoreEndProduct(EErrorCode code);
    void SetNextInappProduct();
    void ReadOffer(const Value& saved);

    bool m_isBuying = false;                  // from the tap to the answer
    bool m_isPurchaseProcessing = false;      // the server is asked for the goods
    bool m_isRePurchaseProcessing = false;    // the same for an interrupted purchase: never both
    std::optional<ProductRequest> m_request;  // waits until the other kind is settled
    SingleSubscription m_answer;  // one event serves new purchases and restored ones, so only one of them is on its way
    SingleSubscription m_inventory, m_store;
    int32_t m_productID = 0;
    EShopType m_shopType{};
    std::string m_token;
    std::optional<InAppManager::PurchasedProductInfo> m_paid;   // until the server has answered
    std::vector<InAppManager::PurchasedProductInfo> m_refused;  // paid, but the server refused to grant them
    bool m_isChestDue = false;                                  // its content has not come yet
    std::optional<CChestRewardInfo> m_ChestRewardInfo;
    bool m_isPackageItemChest = false;
    std::vector<PackageInfo> m_listPackageInfo;  // still to be shown

    std::vector<std::string> m_ListProductid;  // of the store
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
