/*
 * Shows one package with its picture, price, bonus and description, and lets the player buy it.
 * Init stores the product's ID, OnIn fills in the texts from the tables, and OnUpdate keeps the
 * timer and the loading sign current. The popup closes by itself when BuyOffer or CloseIfBought
 * finds the product bought.
 */
#include "game/lobby/economy/offers/panel_offer_special_popup.h"

#include "core/text.h"
#include "game/kit/money.h"
#include "game/kit/pictures.h"
#include "game/lobby/economy/offers/buy_offer.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "ui/touch_area.h"

COMPONENT(PanelOfferSpecialPopup, UIPopupPanel)

void PanelOfferSpecialPopup::Init(const CRefShopProduct_new& product) { m_productID = product.ID; }

void PanelOfferSpecialPopup::OnIn(bool) {
    Clicked(btnClose).Set(this, [this] { OutNow(); });
    Clicked(btnBuy).Set(this, [this] { BuyOffer(*this, m_productID); });
    const CRefShopProduct_new* product = DataManager::GetRefShopProduct(m_productID);
    if (!product) return;
    labelName->SetTerm(product->ProductName);
    labelPrice->SetText(AppStorePrice(*product));
    Restart("Image", ShowWebPicture(textureImage, product->IconAssetID));
    if (const CRefShopPackage* package = DataManager::GetRefShopPackage(m_productID))
        labelDesc->SetTerm(package->PackageDescription);
    Show(objBonusRate, product->BonusRate > 0);
    labelBonusRate->SetText(Format("{0}%", product->BonusRate / 100));
}

void PanelOfferSpecialPopup::OnUpdate() {
    CloseIfBought(*this, m_productID);
    // The loading sign stays up for as long as the picture is disabled.
    Show(objLoading, textureImage && !textureImage->IsEnabled());
    const CRefShopProduct_new* product = DataManager::GetRefShopProduct(m_productID);
    if (!product || !product->HasRollingType(ERollingType::Package)) return;
    // An end that is more than a year away counts as no deadline: the timer is hidden and its text
    // emptied.
    const bool hasTimer = EndsWithinAYear(product->EndTime);
    Show(objTimer, hasTimer);
    labelTimer->SetText(hasTimer ? TimeLeft(product->EndTime) : "");
}
