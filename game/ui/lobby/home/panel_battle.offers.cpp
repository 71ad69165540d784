// The home screen: the button at the side that shows one offer after the other.
#include <algorithm>

#include "core/text.h"
#include "game/app/services/ads_manager.h"
#include "game/content/asset_loading.h"
#include "game/foundation/common_texts.h"
#include "game/foundation/frame_routines.h"
#include "game/foundation/rules/common_define.h"
#include "game/foundation/rules/money_text.h"
#include "game/foundation/utility_objects.h"
#include "game/lobby/state/account_manager.h"
#include "game/lobby/state/shop_manager.h"
#include "game/net/quelto_network.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/ui/framework/open_popup.h"
#include "game/ui/lobby/economy/panel_offer_special_popup.h"
#include "game/ui/lobby/economy/panel_offer_unlock_popup.h"
#include "game/ui/lobby/home/panel_battle.h"

using Product = CRefShopProduct_new;
// Compared with RollingType in the product rows, so these numbers, 1 and 2, have to agree with
// that data.
enum RollingType { UNLOCK_OFFER = 1, PACKAGE };
// Stands in the same list as product IDs, so no product may have the ID 0.
static constexpr int32_t VIDEO_PAGE = 0;

static AccountManager& Account() { return AccountManager::Instance(); }
static ShopManager& Shop() { return ShopManager::Instance(); }

static bool IsOffered(const Product& product) { return Shop().IsOnNonPurchase() && Shop().IsOnSale(product); }

// -- the list

void PanelBattle::SetRollingPage() {
    m_isPU = Account().IsPU;
    // ShowRollingPage steps ahead before it shows anything, so -1 makes it begin with page 0.
    m_curRolling = -1;
    std::vector<const Product*> products;
    if (const CRefUnlockOffer* offer = DataManager::GetRefUnlockOffer(Shop().UnlockOfferArenaID()))
        if (const Product* product = DataManager::GetRefShopProduct(offer->ProductID); product && IsOffered(*product))
            products.push_back(product);
    for (const Product* product : DataManager::GetRefShopProduct(EShopType::Package))
        if (product->RollingType == PACKAGE && IsOffered(*product)) products.push_back(product);
    // Stable, and the unlock offer was added first, so it stays ahead of packages with the same
    // RollingSort.
    std::ranges::stable_sort(products, {}, &Product::RollingSort);

    m_listRolling.clear();
    for (const Product* product : products) m_listRolling.push_back(product->ID);
    using CommonDefine::EOperatingSystem;
    const CRefVideoAds* video = NextVideo();
    // A player with m_isPU set gets the video only if its row has IsPU 1, and the row has to fit
    // this system or all of them. Added after sorting, it is the last page.
    if (video && (!m_isPU || video->IsPU == 1) &&
        (video->IsOS == int32_t(EOperatingSystem::All) || video->IsOS == int32_t(CommonDefine::GetOS())))
        m_listRolling.push_back(VIDEO_PAGE);
    ShowRollingPage();
}

const Product* PanelBattle::RollingProduct() const {
    const bool isShown = m_curRolling >= 0 && m_curRolling < int(m_listRolling.size());
    // Null has two meanings: no page is shown, or the page is the video, whose 0 finds no product.
    // Callers that care have to look at the list entry.
    return isShown ? DataManager::GetRefShopProduct(m_listRolling[size_t(m_curRolling)]) : nullptr;
}

// -- one page

void PanelBattle::ShowRollingPage() {
    // Ends the wait of the page before, so a rebuild does not leave a second timer turning pages.
    Stop("SidePopupRolling");
    if (!AnimationSidePopupName.empty()) Utility::Reset(animSidePopup, AnimationSidePopupName[0]);
    for (const auto& page : {objSideUnlock, objSideSpecial, objSideRewardVideo}) Show(page, false);
    Show(btnSidePopup, !m_listRolling.empty());
    if (m_listRolling.empty()) return Show(objSideDefault, false);

    // With three pages the index runs 0, 1, 2 and back to 0.
    m_curRolling = (m_curRolling + 1) % int(m_listRolling.size());
    const Product* product = RollingProduct();
    if (product) {
        // The sale may have ended since the list was built. Rebuilding drops the product and comes
        // back here with the first page of the new list.
        if (!IsOffered(*product)) return SetRollingPage();
        ShowOffer(*product);
    } else {
        if (m_listRolling[size_t(m_curRolling)] != VIDEO_PAGE) return;
        Show(objSideRewardVideo);
        Show(objSideDefault, false);
    }
    if (animSidePopup && !AnimationSidePopupName.empty()) animSidePopup->Play(AnimationSidePopupName[0]);
    // A product brings its own time, while the video page takes its time from the common settings.
    const float seconds =
        product ? float(product->RollingTime) : DataManager::GetRefCommonconfigValueToFloat("RollingBannerAD");
    // A single page stays where it is and needs no timer.
    if (m_listRolling.size() >= 2) Start("SidePopupRolling", SidePopupRolling(seconds));
}

Routine PanelBattle::SidePopupRolling(float delay) {
    co_await Seconds(delay);
    if (AnimationSidePopupName.size() >= 2) co_await Utility::CoPlayCallback(animSidePopup, AnimationSidePopupName[1]);
    // Has to stay last: ShowRollingPage stops the routine of this name, which is this one, before
    // it starts the next.
    ShowRollingPage();
}

void PanelBattle::ShowOffer(const Product& product) {
    const bool isUnlock = product.RollingType == UNLOCK_OFFER;
    Show(isUnlock ? objSideUnlock : objSideSpecial);
    const Ref<Picture>& picture = isUnlock ? texSidePopupUnlock : texSidePopupSpecial;
    // The two pictures load under separate names, so one does not cancel the other, while a new
    // load for the same picture replaces the old.
    if (picture)
        Restart(isUnlock ? "OfferImageUnlock" : "OfferImageSpecial", CoDownloadImage(picture, product.RollingImage));
    if (!isUnlock) return labelSideSpecialName->SetTerm(product.RollingLocalKey);

    if (const CRefUnlockOffer* offer = DataManager::GetRefUnlockOffer(Shop().UnlockOfferArenaID()))
        labelSideUnlockBonus->SetText(Format("{0:n0}%", offer->Xvalue));
    const std::string price = InAppManager::Instance().GetStoreProductFormatedPrice(product.ProductID);
    // Without a price from the store the row's Cost is used, which is in hundredths: 499 becomes
    // 4.99.
    labelSideUnlockCost->SetText(price.empty() ? IntException::ToPrice(float(product.Cost) / 100) : price);
}

// The screen's own picture stands in until this one is there.
Routine PanelBattle::CoDownloadImage(Ref<Picture> picture, std::string assetID) {
    // An image that is already known is used without another download, even if its texture is
    // empty.
    if (Shop().GetPackageImage(assetID, picture)) {
        picture->SetEnabled(bool(picture->texture));  // a failed download has left none
        Show(objSideDefault, !picture->IsEnabled());
        co_return;
    }
    Show(objSideDefault);
    picture->SetEnabled(false);
    const std::string address = CommonDefine::CreatePackageImageURL(assetID, "png");
    if (address.empty()) co_return;
    Ref<Texture> texture;
    // The texture variable lives in the coroutine's frame, so the callback's reference to it holds
    // during the wait. It stays empty if nothing is loaded.
    co_await Utility::CoDownloadImage(address, [&](Ref<Texture> loaded) { texture = loaded; });
    // The picture can disappear during the download, so it is tested again before use.
    if (!picture) co_return;
    picture->SetTexture(texture);
    picture->SetEnabled(bool(texture));
    const Product* shown = RollingProduct();  // the next page may have come meanwhile
    // Only the page that shows this image may switch the default picture; a late download would
    // otherwise hide or show it over another page.
    if (shown && shown->RollingImage == assetID) Show(objSideDefault, !texture);
    // Stored even when empty, so a failed download is not repeated each time the page comes round.
    Shop().AddPackageImage(assetID, texture);
}

void PanelBattle::ShowOfferTime() {
    const Product* product = RollingProduct();
    if (!product || product->RollingType != PACKAGE) return;
    const Span left = QueltoNetwork::GetRemainTime(product->EndTime);
    // An end 365 or more days away shows no timer; at 364 days the countdown appears.
    const bool isSoon = left.Days() < 365;
    Show(objSideSpecialTimer, isSoon);
    labelSideSpecialTimer->SetText(isSoon ? CommonDefine::GetSimpleTimeText(left) : "");
}

// -- the tap

void PanelBattle::ShowRollingPopup() {
    if (m_listRolling.empty()) return;
    // Runs when the popup closes, perhaps after the screen has gone. The list is built anew
    // because the offer may have been bought meanwhile, and it starts again at the first page.
    const auto rebuild = [self = Ref<PanelBattle>(this)] {
        if (self) self->SetRollingPage();
    };
    const Product* product = RollingProduct();
    if (!product) {
        // A missing product may also mean an index of -1, so the range is tested before the list
        // is read.
        if (m_curRolling >= 0 && m_listRolling[size_t(m_curRolling)] == VIDEO_PAGE)
            AdsManager::Instance().Show({this, &PanelBattle::ShowVideoAds});
    } else if (product->RollingType == PACKAGE) {
        OpenPopup<PanelOfferSpecialPopup>(true, [&](PanelOfferSpecialPopup& popup) {
            popup.Init(*product);
            popup.onOut = rebuild;
        });
    } else {
        OpenPopup<PanelOfferUnlockPopup>(true, [&](PanelOfferUnlockPopup& popup) { popup.onOut = rebuild; });
    }
}
