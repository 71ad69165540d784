/*
 * Decides which products are on sale and keeps the daily offer, the offer for a new arena and the
 * downloaded pictures. Load takes the daily offer from memory, then from the file, and asks the
 * server only if neither is still valid; the answer comes in through SettingDailyOffer, which
 * saves it. The list from SetNonPurchaseList affects both IsForSale and RefreshUnlockOffer, so it
 * should arrive before either is used.
 */
#include "game/managers/state/shop_manager.h"

#include "core/log.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/on_sale.h"
#include "io/preferences.h"
#include "render/render.h"
#include "ui/sprite.h"

COMPONENT(ShopManager, Component)

static constexpr const char* PLAYER_PREFS_PREV_ARENA_ID = "prevarenaid";

void ShopManager::OnAwake() { Host()->SurviveSceneChange(); }

// -- products on sale

std::vector<const ShopManager::Product*> ShopManager::GetProductList(EShopType shopType) const {
    // The pointers lead into the reference tables, which a login reads again, so callers shouldn't
    // keep them beyond that.
    std::vector<const Product*> products = DataManager::GetRefShopProduct(shopType);
    std::erase_if(products, [this](const Product* product) { return !IsForSale(*product); });
    std::ranges::stable_sort(products, {}, &Product::ViewOrder);
    return products;
}

bool ShopManager::IsShowProduct(const Product& product) const {
    // A ViewOrder of 0 hides a product. The leading `::` selects the free function with the sale
    // rules; the member of the same name calls this method itself.
    return product.ViewOrder != 0 && ::IsForSale(product, {.now = QueltoNetwork::Instance().ServerTime(),
                                                           .maxArena = AccountManager::Instance().MaxUnlockArenaID,
                                                           .offerArena = m_unlockOfferArenaID,
                                                           .offerEnd = m_unlockOfferEndTime});
}

bool ShopManager::IsForSale(const Product& product) const {
    return IsShowProduct(product) && std::ranges::find(m_nonPurchaseList, product.ID) == m_nonPurchaseList.end();
}

bool ShopManager::IsChest(const Product& product) {
    if (product.ItemType != int32_t(EItemType::Package)) return product.ItemType == int32_t(EItemType::Chest);
    const Package* package = DataManager::GetRefShopPackage(product.ID);
    // A package counts as a chest if at least one of its items is one. SendWaitingRequest relies
    // on this to listen for the chest's content before it sends the request.
    return package && std::ranges::count(PackageItems(*package), EItemType::Chest, &PackageInfo::Type) > 0;
}

void ShopManager::SetNonPurchaseList(const std::vector<int32_t>& productIDs) {
    // Set for an empty list too, so that "nothing is blocked" differs from "no list yet". The
    // event comes last, because its handlers redraw the shop from the new list.
    m_isOnNonPurchase = true;
    m_nonPurchaseList = productIDs;
    OnNonPurchase();
}

// -- the daily offer

bool ShopManager::IsOnDailyInfo() const {
    return m_isOnDailyInfo && m_changeEquipTime > QueltoNetwork::Instance().ServerTime();
}

void ShopManager::Load() {
    if (IsOnDailyInfo()) return;
    // Logs and ignores a damaged file.
    LogExceptions([this] { m_file.Load([this](const Value& offer) { ReadDailyOffer(offer); }); });
    // Also reached after a damaged file: ReadDailyOffer sets the time last, so an offer that was
    // read only in part doesn't become valid.
    if (!IsOnDailyInfo()) QueltoNetwork::Instance().DailyOfferReq();
}

void ShopManager::ReadDailyOffer(const Value& savedOffer) {
    m_equipInfo.clear();
    m_arenaID = savedOffer["ArenaID"].As<int32_t>().value_or(m_arenaID);
    // Items are numbered without gaps, as Save writes them. With two items, Type_0 to Count_1 are
    // read, and the missing Type_2 ends the loop.
    for (int i = 0;; ++i) {
        const auto readNumber = [&](const char* key) { return savedOffer[key + std::to_string(i)].As<int32_t>(); };
        const auto type = readNumber("Type_"), id = readNumber("ID_"), count = readNumber("Count_");
        if (!type || !id || !count) break;
        m_equipInfo.push_back({EEquipType(*type), *id, *count});
    }
    if (const std::optional<DateTime> time = savedOffer["Time"].As<DateTime>()) {
        m_changeEquipTime = *time;
        m_isOnDailyInfo = true;
    }
}

void ShopManager::Save() {
    if (m_equipInfo.empty()) return;
    m_file.Save([this] {
        Value::Record savedOffer{{"ArenaID", m_arenaID}};
        for (size_t i = 0; i < m_equipInfo.size(); ++i) {
            const std::string keySuffix = std::to_string(i);
            savedOffer.emplace_back("Type_" + keySuffix, int32_t(m_equipInfo[i].EquipType));
            savedOffer.emplace_back("ID_" + keySuffix, m_equipInfo[i].EquipID);
            savedOffer.emplace_back("Count_" + keySuffix, m_equipInfo[i].BuyCount);
        }
        savedOffer.emplace_back("Time", m_changeEquipTime.ToText());
        return savedOffer;
    });
}

void ShopManager::SettingDailyOffer(DateTime changeTime, const std::vector<CEquipCurationInfo>& equips) {
    m_arenaID = AccountManager::Instance().MaxUnlockArenaID;
    m_changeEquipTime = changeTime;
    m_equipInfo = equips;
    if (!m_isBuying) Save();  // a purchase may already have changed the offer
    m_isOnDailyInfo = true;
    OnDailyOffer();
}

// 0 means that the item is in the offer but not yet bought, unlike -1.
int32_t ShopManager::GetBuyCount(int32_t equipID) const {
    const auto found = std::ranges::find(m_equipInfo, equipID, &CEquipCurationInfo::EquipID);
    return found == m_equipInfo.end() ? -1 : found->BuyCount;
}

// Changes only the memory; the new count reaches the file with the next Save.
void ShopManager::AddBuyCount(int32_t equipID) {
    const auto found = std::ranges::find(m_equipInfo, equipID, &CEquipCurationInfo::EquipID);
    if (found != m_equipInfo.end()) ++found->BuyCount;
}

void ShopManager::Clear() {
    m_arenaID = 0;
    m_changeEquipTime = {};
    // Makes the next Load turn to the file again, which stays in place along with the items.
    m_isOnDailyInfo = false;
}

void ShopManager::ForgetAccount() {
    m_equipInfo.clear();
    // Otherwise Load could show the next player this account's items and counts.
    m_file.Delete();
    m_nonPurchaseList.clear();
    m_isOnNonPurchase = false;  // the title waits for the next player's list before it checks the arena's offer
}

// -- the offer for a newly unlocked arena

void ShopManager::UnlockOffer(int32_t arenaID, DateTime endTime) {
    m_unlockOfferArenaID = arenaID;
    m_unlockOfferEndTime = endTime;
    IsOnNotifyUnlockOffer = true;
}

void ShopManager::ClearUnlockOffer() {
    m_unlockOfferArenaID = 0;
    m_unlockOfferEndTime = {};
    IsOnNotifyUnlockOffer = false;
}

// Withdraws the offer by setting its arena to 0 if the system is not allowed, the time is over or
// the product can't be bought again. An offer that ends exactly now is still valid.
void ShopManager::RefreshUnlockOffer() {
    using enum CommonDefine::EOperatingSystem;
    const int32_t allowedSystem = DataManager::GetRefCommonconfigValueToInt("UseUnlockOffer");
    const bool isAllowed = allowedSystem == int32_t(All) || allowedSystem == int32_t(CommonDefine::GetOS());
    const CRefUnlockOffer* offer = DataManager::GetRefUnlockOffer(m_unlockOfferArenaID);
    const bool isBought = offer && std::ranges::find(m_nonPurchaseList, offer->ProductID) != m_nonPurchaseList.end();
    if (!isAllowed || m_unlockOfferEndTime < QueltoNetwork::Instance().ServerTime() || isBought)
        m_unlockOfferArenaID = 0;
}

bool ShopManager::IsUnlockOfferShowWindow() const {
    // With an offer for arena 5 and a stored 4 the popup is due; once PrevArenaID(5) has been
    // called, it no longer is. The number is kept in the preferences, and ForgetAccount doesn't
    // remove it.
    return m_unlockOfferArenaID != 0 && m_unlockOfferArenaID != PrevArenaID();
}

int32_t ShopManager::PrevArenaID() { return Preferences::GetInt(PLAYER_PREFS_PREV_ARENA_ID); }
void ShopManager::PrevArenaID(int32_t arenaID) { Preferences::Set(PLAYER_PREFS_PREV_ARENA_ID, arenaID); }

// -- downloaded pictures

bool ShopManager::GetPackageImage(const std::string& assetID, const Ref<Picture>& picture) const {
    const auto found = m_dictPackageImage.find(assetID);
    if (found == m_dictPackageImage.end() || !picture) return false;
    picture->SetTexture(found->second);
    picture->SetEnabled(true);
    return true;
}

void ShopManager::AddPackageImage(const std::string& assetID, const Ref<Texture>& texture) {
    const auto [entry, isNew] = m_dictPackageImage.try_emplace(assetID, texture);
    // A newer texture replaces the stored one, but a null never does.
    if (!isNew && texture) entry->second = texture;
}
