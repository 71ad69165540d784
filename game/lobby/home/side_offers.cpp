/*
 * Shows one page at a time on the home screen's side button and moves on by timer. SetRollingPage
 * builds the list of pages and hands over to ShowRollingPage, which advances m_curRolling, fills
 * the widgets and, with two or more pages, starts SidePopupRolling. That routine waits, plays the
 * outro and calls ShowRollingPage again, which closes the loop. The list keeps IDs, so
 * RollingProduct looks the row up afresh for taps, the countdown and finished picture loads.
 */
#include "game/lobby/home/side_offers.h"

#include <algorithm>

#include "core/text.h"
#include "game/foundation/common_texts.h"
#include "game/foundation/frame_routines.h"
#include "game/foundation/utility_objects.h"
#include "game/kit/money.h"
#include "game/kit/pictures.h"
#include "game/lobby/economy/offers/panel_offer_special_popup.h"
#include "game/lobby/economy/offers/panel_offer_unlock_popup.h"
#include "game/lobby/home/panel_battle.h"
#include "game/lobby/progression/missions/panel_video_ad_popup.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/ads_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/shop_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/common_define.h"
#include "game/screens/open_popup.h"

using Product = CRefShopProduct_new;
// Shares the list with product IDs, so no product may have the ID 0: RollingProduct has to return
// null for this page.
static constexpr int32_t VIDEO_PAGE = 0;

static AccountManager& Account() { return AccountManager::Instance(); }
static ShopManager& Shop() { return ShopManager::Instance(); }

// Tested when the list is built and again before a page is shown, because an offer can end in
// between.
static bool IsOffered(const Product& product) { return Shop().IsOnNonPurchase() && Shop().IsForSale(product); }

// -- the list

void SideOffers::SetRollingPage() {
    // ShowOffers compares this with the account later to see whether the list is out of date.
    m_isPU = Account().IsPU;
    // ShowRollingPage adds 1 before it reads the list, so -1 makes it begin with page 0.
    m_curRolling = -1;
    std::vector<const Product*> products;
    // The unlock offer goes in before the packages, and the stable sort below keeps it ahead of
    // packages with the same RollingSort.
    if (const CRefUnlockOffer* offer = DataManager::GetRefUnlockOffer(Shop().UnlockOfferArenaID()))
        if (const Product* product = DataManager::GetRefShopProduct(offer->ProductID); product && IsOffered(*product))
            products.push_back(product);
    for (const Product* product : DataManager::GetRefShopProduct(EShopType::Package))
        if (product->HasRollingType(ERollingType::Package) && IsOffered(*product)) products.push_back(product);
    // Lowest RollingSort first: an unlock offer with 2 and packages with 1 and 2 end up as package
    // 1, unlock offer, package 2.
    std::ranges::stable_sort(products, {}, &Product::RollingSort);

    m_listRolling.clear();
    for (const Product* product : products) m_listRolling.push_back(product->ID);
    using CommonDefine::EOperatingSystem;
    // Added after the sort, so the video is the last page whatever the offers' sort values are.
    const CRefVideoAds* video = PanelVideoAdPopup::NextVideo();
    // A player with m_isPU set gets only videos whose IsPU is 1; other players get either kind.
    if (video && (!m_isPU || video->IsPU == 1) &&
        (video->IsOS == int32_t(EOperatingSystem::All) || video->IsOS == int32_t(CommonDefine::GetOS())))
        m_listRolling.push_back(VIDEO_PAGE);
    ShowRollingPage();
}

// Carries on with the page after the last one shown. The list is rebuilt only if it is empty or
// the account's IsPU has changed since it was built.
void SideOffers::ShowOffers() {
    if (m_isPU == Account().IsPU && !m_listRolling.empty())
        ShowRollingPage();
    else
        SetRollingPage();
}

// Stops the timer first, as it would otherwise bring up the next page while the offers are hidden.
void SideOffers::HideOffers() {
    Me().Stop("SidePopupRolling");
    for (const auto& page : {side.objSideSpecial, side.objSideUnlock, side.objSideRewardVideo}) Show(page, false);
}

// The range check covers an index of -1 and an empty list, for which no page is shown.
bool SideOffers::IsVideoShown() const {
    const bool hasPage = m_curRolling >= 0 && m_curRolling < int(m_listRolling.size());
    return hasPage && m_listRolling[size_t(m_curRolling)] == VIDEO_PAGE;
}

const Product* SideOffers::RollingProduct() const {
    const bool hasPage = m_curRolling >= 0 && m_curRolling < int(m_listRolling.size());
    return hasPage ? DataManager::GetRefShopProduct(m_listRolling[size_t(m_curRolling)]) : nullptr;
}

// -- the shown offer

void SideOffers::ShowRollingPage() {
    // A call from outside the timer, such as a rebuild, must not leave the old timer running
    // beside the new one.
    Me().Stop("SidePopupRolling");
    if (!side.AnimationSidePopupName.empty()) Utility::Reset(side.animSidePopup, side.AnimationSidePopupName[0]);
    for (const auto& page : {side.objSideUnlock, side.objSideSpecial, side.objSideRewardVideo}) Show(page, false);
    Show(side.btnSidePopup, false);  // a tap that was meant for the previous page has no effect then
    Show(side.btnSidePopup, !m_listRolling.empty());
    // Without pages no timer starts, so the button stays hidden until the list is rebuilt.
    if (m_listRolling.empty()) return Show(side.objSideDefault, false);

    // Wraps around: with 3 pages the index goes from -1 to 0, 1, 2 and back to 0.
    m_curRolling = (m_curRolling + 1) % int(m_listRolling.size());
    const Product* product = RollingProduct();
    if (product) {
        // The offer has ended since the list was built. The new list holds only products that have
        // just passed the same check, so the two methods don't keep calling each other.
        if (!IsOffered(*product)) return SetRollingPage();
        ShowOffer(*product);
    } else {
        if (!IsVideoShown()) return;
        Show(side.objSideRewardVideo);
        // ShowOfferImage handles the default picture for offers, but a video page loads no picture
        // and has to hide it here.
        Show(side.objSideDefault, false);
    }
    if (side.animSidePopup && !side.AnimationSidePopupName.empty())
        side.animSidePopup->Play(side.AnimationSidePopupName[0]);
    // Each product sets its own display time, while the video takes its time from the common
    // configuration.
    const float pageSeconds =
        product ? float(product->RollingTime) : DataManager::GetRefCommonconfigValueToFloat("RollingBannerAD");
    // A single page stays in place, since rolling would only replay its animations.
    if (m_listRolling.size() >= 2) Me().Start("SidePopupRolling", SidePopupRolling(pageSeconds));
}

// Ends by calling ShowRollingPage, which starts a new routine for the next page. Without a second
// animation name the page changes with no outro.
Routine SideOffers::SidePopupRolling(float delay) {
    co_await Seconds(delay);
    if (side.AnimationSidePopupName.size() >= 2)
        co_await Utility::CoPlayCallback(side.animSidePopup, side.AnimationSidePopupName[1]);
    ShowRollingPage();
}

void SideOffers::ShowOffer(const Product& product) {
    const bool isUnlockOffer = product.HasRollingType(ERollingType::UnlockOffer);
    Show(isUnlockOffer ? side.objSideUnlock : side.objSideSpecial);
    const Ref<Picture>& picture = isUnlockOffer ? side.texSidePopupUnlock : side.texSidePopupSpecial;
    // Each of the two pictures has its own routine name, so a new load replaces an unfinished one
    // for the same picture and leaves the other alone.
    if (picture)
        Me().Restart(isUnlockOffer ? "OfferImageUnlock" : "OfferImageSpecial",
                     ShowOfferImage(picture, product.RollingImage));
    if (!isUnlockOffer) {
        side.labelSideSpecialName->SetTerm(product.RollingLocalKey);
        // Sets the countdown at once, so the label doesn't show the time of the previous package.
        return ShowOfferTime();
    }
    // An Xvalue of 300 is shown as 300%.
    if (const CRefUnlockOffer* offer = DataManager::GetRefUnlockOffer(Shop().UnlockOfferArenaID()))
        side.labelSideUnlockBonus->SetText(Format("{0:n0}%", offer->Xvalue));
    side.labelSideUnlockCost->SetText(AppStorePrice(product));
}

// Shows the button's default picture until the offer's picture has loaded.
Routine SideOffers::ShowOfferImage(Ref<Picture> picture, std::string assetID) {
    Show(side.objSideDefault);
    co_await ShowWebPicture(picture, assetID, "png");
    const Product* shownOffer = RollingProduct();  // the button may show the next offer by now
    // The default picture goes only if the loaded one is enabled, so a failed load doesn't leave
    // the button blank. On a video page shownOffer is null and nothing changes.
    if (shownOffer && shownOffer->RollingImage == assetID) Show(side.objSideDefault, !picture || !picture->IsEnabled());
}

// Changes nothing unless the current page is a package, so callers needn't check which page is
// shown.
void SideOffers::ShowOfferTime() {
    const Product* product = RollingProduct();
    if (!product || !product->HasRollingType(ERollingType::Package)) return;
    // An end time further away gets no countdown: the timer object is hidden and its text emptied.
    const bool hasTimer = EndsWithinAYear(product->EndTime);
    Show(side.objSideSpecialTimer, hasTimer);
    const TimeSpan timeLeft = QueltoNetwork::GetRemainTime(product->EndTime);
    side.labelSideSpecialTimer->SetText(hasTimer ? CommonDefine::GetSimpleTimeText(timeLeft) : "");
}

// -- taps

void SideOffers::ShowRollingPopup() {
    if (m_listRolling.empty()) return;
    // Runs when the popup closes, as a purchase there may have ended the offer. The home screen
    // may be gone by then, so the callback tests its Ref before use.
    const auto rebuildOffers = [self = Ref<PanelBattle>(&Me())] {
        if (self) self->SetRollingPage();
    };
    const Product* product = RollingProduct();
    if (!product) {
        if (IsVideoShown()) AdsManager::Instance().Show({&Me(), &PanelBattle::ShowVideoAds});
    } else if (product->HasRollingType(ERollingType::Package)) {
        OpenPopup<PanelOfferSpecialPopup>([&](PanelOfferSpecialPopup& popup) {
            popup.Init(*product);
            popup.onOut = rebuildOffers;
        });
    } else {
        OpenPopup<PanelOfferUnlockPopup>([&](PanelOfferUnlockPopup& popup) { popup.onOut = rebuildOffers; });
    }
}
