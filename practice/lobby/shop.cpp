/*
 * Sells products and the daily offer, changing the player's account directly. Buy first settles
 * the payment: a product for real money needs a receipt that RedeemReceipt accepts, others must
 * pass CheckOffer and then Pay. Only then does it count the purchase and hand out the goods. That
 * count in account.bought decides later whether a product can be bought again and whether a bonus
 * is still due. The daily offer works apart from this: GetDailyOffer stores it in the account, and
 * BuyEquip sells only what is stored there, so it has to be requested before anything can be
 * bought from it.
 */
#include "practice/lobby/shop.h"

#include <algorithm>

#include "game/rules/item_level.h"
#include "game/rules/offer_price.h"
#include "game/rules/on_sale.h"
#include "io/cipher.h"
#include "io/json.h"
#include "practice/lobby/chests.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/gifts.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/operations.h"

namespace Practice {

// The simulated store's signature. Purchases of other stores are refused.
static constexpr std::string_view STORE_SIGNATURE = "practice";

// The list has no entry for a product that was never bought, which counts as 0.
static int32_t CountBought(const Account& account, int32_t productID) {
    const auto found = std::ranges::find(account.bought, productID, &BoughtProduct::productID);
    return found == account.bought.end() ? 0 : found->count;
}

// A product whose RePurchase is Off can be bought while its count is 0; for others the count
// doesn't matter.
static bool CanBuyAgain(const Account& account, const CRefShopProduct_new& product) {
    return ERePurchase(product.RePurchase) != ERePurchase::Off || !CountBought(account, product.ID);
}

// The order of the checks decides which error the player sees. The test for null has to come
// first, because the later ones read the product.
static EErrorCode CheckOffer(const Account& account, const CRefShopProduct_new* product) {
    // Players who have opened an arena's offer in time can still buy it when its countdown shows 0.
    constexpr double GRACE_SECONDS = 600;
    if (!product) return EErrorCode::SHOP_NO_IAP_PRODUCT;
    // The grace period is added to the end of the offer, not to the current time, so it extends
    // only the arena's offer: one that ends at 12:00 is passed on as ending at 12:10. Other time
    // limits in IsForSale still see the real time.
    const ShopState shop{.now = DateTime::SteadyNow(),
                         .maxArena = account.maxArena,
                         .offerArena = account.offerArena,
                         .offerEnd = After(account.offerEnd, GRACE_SECONDS)};
    if (!IsForSale(*product, shop)) return EErrorCode::SHOP_NOT_INAPP_PURCHASE_DATE;
    return CanBuyAgain(account, *product) ? EErrorCode::SUCCESS : EErrorCode::SHOP_CAN_NOT_REPURCHASE;
}

CPData_NotifyUnlockOfferInfo UnlockOfferInfo(const Account& account) {
    const CRefUnlockOffer* offer = DataManager::GetRefUnlockOffer(account.offerArena);
    // The time is compared with the real end as well, because CheckOffer alone would still accept
    // the offer for another 600 seconds. An ArenaID of 0 tells the client that there is no offer;
    // ExpireTime is filled in either way.
    const bool isOpen = offer && DateTime::SteadyNow() < account.offerEnd &&
                        CheckOffer(account, DataManager::GetRefShopProduct(offer->ProductID)) == EErrorCode::SUCCESS;
    return {.ArenaID = isOpen ? account.offerArena : 0, .ExpireTime = account.offerEnd};
}

CPData_NonPurchaseAck NonPurchase(Player& player) {
    CPData_NonPurchaseAck answer;
    // Lists the products that can be bought once and have been, whether or not they are on sale
    // now.
    for (const CRefShopProduct_new& product : DataManager::DicRefShopProduct_new())
        if (!CanBuyAgain(player.account, product)) answer.ProductIDs.push_back(product.ID);
    return answer;
}

// Returns a random token if the player may buy the product. The client sends it back with the store's receipt.
CPData_CheckIAPAck AllowPurchase(const Account& account, int32_t productID) {
    const CRefShopProduct_new* product = DataManager::GetRefShopProduct(productID);
    const EErrorCode code = CheckOffer(account, product);
    if (code != EErrorCode::SUCCESS) return Refusal{code};
    // Products for other currencies are paid for in Buy and need no token, so they are refused
    // here even if they are on sale.
    if (ECostType(product->CostType) != ECostType::Money) return Refusal{EErrorCode::SHOP_NO_IAP_PRODUCT};
    // The 12 bytes become exactly 16 Base64 characters, without padding.
    std::array<uint8_t, 12> token;
    FillRandom(token);
    return {.Token = ToBase64(token)};
}

CPData_CheckIAPAck CheckIAP(Player& player, const CPData_CheckIAPReq& request) {
    return AllowPurchase(player.account, request.ProductID);
}

// Checks the store's receipt. Each order ID is accepted once, whichever account sends it.
static EErrorCode RedeemReceipt(const Accounts& accounts, Account& account, const CRefShopProduct_new& product,
                                const std::optional<CIAPInfo>& info) {
    // These checks need no parsing and come before the JSON is read.
    if (!info || info->Token.empty()) return EErrorCode::SHOP_EMPTY_TOKEN;
    if (info->StoreType != EStoreType::AOS) return EErrorCode::SHOP_NOT_MATCHED_STORE;
    constexpr size_t MAX_RECEIPT_LENGTH = 10'000;  // reading a longer one could delay all players
    if (info->Receipt.size() > MAX_RECEIPT_LENGTH) return EErrorCode::SHOP_VERIFY_FAILED;
    std::string orderID;
    try {
        // PurchaseData is a string that contains JSON itself, so it is parsed a second time. If it
        // is missing or no string, value() throws, and the handler below turns that into
        // SHOP_VERIFY_FAILED like any syntax error.
        const Value receipt = ReadJson(info->Receipt),
                    purchaseData = ReadJson(receipt["PurchaseData"].As<std::string>().value());
        // A missing order ID becomes an empty one, which the condition below refuses.
        orderID = purchaseData["orderId"].As<std::string>().value_or("");
        // A longer order ID would slow down each later change of the account, which is written with its receipts.
        constexpr size_t MAX_ORDER_ID_LENGTH = 100;
        // A missing field compares as unequal to any text, so a receipt without a signature or
        // product ID fails here, too.
        if (receipt["Signature"].As<std::string>() != STORE_SIGNATURE || orderID.empty() ||
            orderID.size() > MAX_ORDER_ID_LENGTH || purchaseData["productId"].As<std::string>() != product.ProductID)
            return EErrorCode::SHOP_VERIFY_FAILED;
    } catch (const std::exception&) {
        return EErrorCode::SHOP_VERIFY_FAILED;  // not a receipt of the store
    }
    // Asks all accounts instead of searching account.receipts, which keeps only the latest 200 of
    // one player. The order ID is stored after the last check, so a refused receipt isn't used up.
    if (accounts.HasReceipt(orderID)) return EErrorCode::SHOP_ALREADY_COMPELTED_PURCHASE;
    account.receipts.push_back(orderID);
    constexpr size_t MAX_RECEIPTS = 200;  // older ones are only in the database's table of receipts
    // New IDs are appended, so the first is the oldest: the 201st receipt pushes out the first.
    if (account.receipts.size() > MAX_RECEIPTS) account.receipts.erase(account.receipts.begin());
    return EErrorCode::SUCCESS;
}

// Returns the content of a chest that was opened on the way, or nothing if the product contains
// none. It takes no payment and checks nothing; callers have to do that before.
std::optional<CChestRewardInfo> GiveProduct(Account& account, const CRefShopProduct_new& product) {
    std::optional<CChestRewardInfo> chestReward;
    const auto giveProductItem = [&](int32_t type, int32_t id, int64_t amount) {
        // Chests don't go through GiveItem, because they are opened at once and their content has
        // to reach the caller. The result of GiveItem is dropped.
        if (EItemType(type) != EItemType::Chest) return void(GiveItem(account, type, id, amount));
        AcceptOfferedChest(account);
        chestReward = OpenChestFor(account, EChestType::Shop, 0, ChestFor(id, account.maxArena));
    };
    const CRefShopPackage* package = DataManager::GetRefShopPackage(product.ID);
    // A product of type Package without a row in the package table is given like a single item. A
    // row for a product of another type is ignored.
    if (EItemType(product.ItemType) != EItemType::Package || !package)
        giveProductItem(product.ItemType, product.ItemID, product.Amount);
    else
        for (const auto& [type, id, amount] : package->Items()) giveProductItem(type, id, amount);
    return chestReward;
}

// Has to run after Buy has counted the purchase. With an EventCountMax of 1, the first purchase
// has count 1 and gets the gift, the second has count 2 and gets none.
static void AddPurchaseBonus(Account& account, const CRefShopProduct_new& product, Purchase& purchase) {
    const DateTime now = DateTime::SteadyNow();
    for (const CRefPurchaseEvent& event : CReferenceManager::Instance().GetRefPurchaseEvents()) {
        // Events refer to the product by its ProductID, the store's name that receipts contain,
        // too, while purchases are counted by its ID. Both the start and the end belong to the
        // event.
        if (event.ProductID != product.ProductID || now < event.Startdate || event.Enddate < now) continue;
        if (CountBought(account, product.ID) > event.EventCountMax) continue;
        AddGift(account, EGiftType::PurchaseEvent, EItemType(event.Itemtype), event.ItemID, event.Amount,
                event.DescriptionKey);
        // lastGift has to be read right after AddGift, before another event adds the next gift.
        purchase.bonusGifts.push_back({account.lastGift});
    }
}

// Returns with an error before anything is given, or completes the purchase. After the check of
// the result there is no further way to refuse.
Purchase Buy(const Accounts& accounts, Account& account, int32_t productID, const std::optional<CIAPInfo>& info) {
    const CRefShopProduct_new* product = DataManager::GetRefShopProduct(productID);
    // An unknown product counts as not paid with real money. So CheckOffer receives the null
    // pointer and answers SHOP_NO_IAP_PRODUCT, and RedeemReceipt can rely on a product.
    const bool paysRealMoney = product && ECostType(product->CostType) == ECostType::Money;
    // Products paid for in the store are always granted, even if their offer has ended since.
    Purchase purchase{
        paysRealMoney ? RedeemReceipt(accounts, account, *product, info) : CheckOffer(account, product), {}, {}};
    // Pay comes after the offer's check, so that a refused offer costs nothing. Its own error, if
    // any, becomes the result.
    if (purchase.Result == EErrorCode::SUCCESS && !paysRealMoney)
        purchase.Result = Pay(account, ECostType(product->CostType), product->Cost);
    if (purchase.Result != EErrorCode::SUCCESS) return purchase;

    // The count is raised before the bonus is added, because AddPurchaseBonus compares it
    // including this purchase.
    const auto boughtProduct = std::ranges::find(account.bought, product->ID, &BoughtProduct::productID);
    if (boughtProduct == account.bought.end())
        account.bought.push_back({product->ID, 1});
    else
        ++boughtProduct->count;
    // A restored purchase arrives as a gift, because no screen waits for it.
    if (info && info->IsRestore && account.gifts.size() < MAX_GIFTS)
        AddGift(account, EGiftType::RestorePurchase, EItemType(product->ItemType), product->ItemID, product->Amount,
                std::to_string(product->ID));
    else
        purchase.chest = GiveProduct(account, *product);
    // Only purchases with real money can bring bonus gifts; restored ones are included.
    if (paysRealMoney) AddPurchaseBonus(account, *product, purchase);
    return purchase;
}

// The answer carries only the result code. Chest content and bonus gifts are left in
// player.rewards, replacing what was there; after a refused purchase both are empty.
CPData_BuyProductAck BuyProduct(Player& player, const CPData_BuyProductReq& request) {
    Purchase purchase = Buy(player.lobby.accounts, player.account, request.ProductID, request.IAPInfo);
    player.rewards = {std::move(purchase.chest), std::move(purchase.bonusGifts)};
    return {.Result = purchase.Result};
}

// -- the daily offer

static constexpr EEquipType OFFERED_TYPES[] = {EEquipType::Weapon, EEquipType::Helmet, EEquipType::Armor,
                                               EEquipType::Shield, EEquipType::Vehicle};
static constexpr size_t OFFERED_ITEM_COUNT = 6;

// True if the player doesn't own the item, or lacks cards for its next level.
static bool NeedsCard(const Account& account, int32_t id) {
    const auto item = std::ranges::find(account.equips, id, &CEquipInfo::ID);
    // An item that the player doesn't own has no level whose cost could be looked up.
    if (item == account.equips.end()) return true;
    const LevelUpCost levelUpCost = LevelUpCostOf(id, item->Level);
    return !levelUpCost.isMaxLevel && !levelUpCost.AreCardsEnough(item->Count);
}

// An item is in use if the player owns it and it occupies a slot.
static bool IsInUse(const Account& account, int32_t id) {
    const auto item = std::ranges::find(account.equips, id, &CEquipInfo::ID);
    return item != account.equips.end() && item->Slot != EEquipSlot::None;
}

static DailyOffer ChooseDailyOffer(const Account& account, DateTime now) {
    // Holds copies of the rows, because the list is shuffled and shortened below.
    std::vector<CRefEquipInfo> availableItems;
    for (const CRefEquipInfo& info : DataManager::DicRefEquipInfo())
        if (info.AppearanceStage <= account.maxArena && !IsStackable(info.ID) && NeedsCard(account, info.ID))
            availableItems.push_back(info);
    // The shuffle has to come before the partition. That one is stable and so keeps the random
    // order within the preferred items and within the rest.
    Random::Shuffle(availableItems);
    // Prefers about half of the items in use. With all of them, most days would bring the same offer.
    std::ranges::stable_partition(
        availableItems, [&](int32_t id) { return IsInUse(account, id) && Random::Int(0, 2); }, &CRefEquipInfo::ID);
    // The arena is stored with the offer so that GetDailyOffer notices when the player has reached
    // a new one.
    DailyOffer offer{account.maxArena, NextMidnight(now), {}};
    for (size_t i = 0; i < OFFERED_ITEM_COUNT; ++i) {
        // Index 0 is the additional weapon, index 1 the weapon from the list, index 2 the helmet,
        // and so on up to index 5, the vehicle.
        const auto type =
            int32_t(i ? OFFERED_TYPES[i - 1] : EEquipType::Weapon);  // two weapons, one of each other kind
        // Takes the first match, so a preferred item wins over others of its kind.
        const auto found = std::ranges::find(availableItems, type, &CRefEquipInfo::Equiptype);
        // If no item of a kind is left, the offer just gets shorter.
        if (found == availableItems.end()) continue;
        offer.items.push_back({EEquipType(type), found->ID, 0});
        // Without this, the second weapon would be the same as the first. The ID is read before,
        // because erasing invalidates the iterator.
        availableItems.erase(found);
    }
    return offer;
}

CPData_DailyOfferAck GetDailyOffer(Player& player) {
    const DateTime now = DateTime::SteadyNow();
    DailyOffer& offer = player.account.dailyOffer;
    // The offer is replaced after midnight or in a new arena, which also sets the purchase counts
    // back to 0. Otherwise the stored one is sent again with its counts.
    if (offer.end <= now || offer.arena != player.account.maxArena) offer = ChooseDailyOffer(player.account, now);
    // The offer ends at the next midnight, so about 86,400,000 ms are left at most, which fits
    // into 32 bits.
    return {.RemainTimeInMs = int32_t((offer.end - now).TotalSeconds() * 1000), .EquipCurations = offer.items};
}

CPData_BuyEquipAck BuyEquip(Player& player, const CPData_BuyEquipReq& request) {
    Account& account = player.account;
    // Has to be a reference: the purchase count is raised in the account's own list.
    auto& items = account.dailyOffer.items;
    const auto item = std::ranges::find(items, request.EquipID, &CEquipCurationInfo::EquipID);
    const CRefEquipInfo* row = DataManager::GetRefEquipInfo(request.EquipID);
    if (item == items.end() || !row || account.dailyOffer.end <= DateTime::SteadyNow())
        return Refusal{EErrorCode::SHOP_NOT_FOUND_DAILY_OFFER};
    // The price depends on how often the item was bought from this offer: with a BuyCount of 0,
    // the row for purchase 1 applies, then the one for 2.
    const CRefEquipCuration* price =
        DataManager::GetRefEquipCuration(int32_t(item->EquipType), row->Grade, item->BuyCount + 1);
    // TryCount is the number of the purchase that the client expects. If a request for purchase 1
    // arrives twice, BuyCount is already 1 at the second, which would have to be number 2, so it
    // is refused instead of charged at the next price.
    if (!price || request.TryCount != item->BuyCount + 1 ||
        request.TryCount > DataManager::GetRefCommonconfigValueToInt("EquipCurationMaxCnt"))
        return Refusal{EErrorCode::SHOP_OVER_DAILY_OFFER_COUNT};
    const EErrorCode code = Pay(account, ECostType(price->CostType), OfferPrice(*price, account.FindEquip(row->ID)));
    if (code != EErrorCode::SUCCESS) return Refusal{code};
    // Counted only once Pay has succeeded, so a failed payment doesn't raise the next price.
    ++item->BuyCount;
    GiveEquip(account, row->ID, 1);
    return {};
}

}  // namespace Practice
