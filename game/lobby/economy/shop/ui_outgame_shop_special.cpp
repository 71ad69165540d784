#include "game/lobby/economy/shop/ui_outgame_shop_special.h"

#include "core/text.h"
#include "game/kit/money.h"
#include "game/kit/pictures.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "ui/touch_area.h"

COMPONENT(UIOutgameShopSpecialItem, MonoBehaviourObject)
COMPONENT(UIOutgameShopSpecial, UIOutgameShopSection)

static constexpr int32_t NEW_TAG = 1, HOT_TAG = 2;  // values of the table column ShopTag

// -- the shop's section of special offers

void UIOutgameShopSpecial::Init() {
    auto products = ShopManager::Instance().GetProductList(EShopType::Package);
    if (products.empty()) return FillCells(1, [](UIOutgameShopSpecialItem& cell, size_t) { cell.InitEmpty(); });
    // The list uses server time. Products with an ActivityDuration must not have ended by the device's clock either.
    std::erase_if(products, [now = DateTime::UtcNow()](const ShopManager::Product* product) {
        return product->ActivityDuration > 0 && product->EndTime <= now;
    });
    FillCells(products.size(), [&](UIOutgameShopSpecialItem& cell, size_t i) { cell.Init(*products[i], i == 0); });
}

void UIOutgameShopSpecial::Refresh() {
    UIShopGoods::Refresh();
    if (Cells().empty()) return FillCells(1, [](UIOutgameShopSpecialItem& cell, size_t) { cell.InitEmpty(); });
    Show(Cells().front()->firstCellDecoration);
}

// -- a cell of the section

void UIOutgameShopSpecialItem::OnWake() {
    Clicked(btnBuy).Set(this, [this] { ShopManager::Instance().Buy(m_productID, EShopType::Package); });
}

void UIOutgameShopSpecialItem::InitEmpty() {
    m_productID = 0;
    m_isActiveTime = false;
    Show(infoObject, false);
    Show(msgObject);
}

void UIOutgameShopSpecialItem::Init(const ShopManager::Product& product, bool isFirstCell) {
    m_productID = product.ID;
    Show(infoObject);
    Show(msgObject, false);
    Show(firstCellDecoration, isFirstCell);
    labelName->SetTerm(product.ProductName);
    labelCost->SetText(AppStorePrice(product));
    if (const CRefShopPackage* package = DataManager::GetRefShopPackage(m_productID))
        labelGoods->SetTerm(package->PackageDescription);
    Restart("Image", ShowWebPicture(textureImage, product.IconAssetID));
    ShowTags(product);
    m_buyTime = product.HasRollingType(ERollingType::UnlockOffer) ? ShopManager::Instance().UnlockOfferEndTime()
                                                                  : product.EndTime;
    m_isActiveTime = EndsWithinAYear(m_buyTime);
    Show(timeObject, m_isActiveTime);
    OnFrame();  // otherwise the layout's time would be visible for one frame
}

void UIOutgameShopSpecialItem::ShowTags(const ShopManager::Product& product) {
    Show(newObject, product.ShopTag == NEW_TAG);
    Show(hotObject, product.ShopTag == HOT_TAG);
    Show(bonusObject, product.BonusRate > 0);
    labelBonus->SetText(Format("{0:#,0.##}%", double(product.BonusRate) / 100));
    const CRefUnlockOffer* offer = DataManager::GetRefUnlockOfferData(product.ID);
    const int32_t valueFactor = offer ? offer->Xvalue : 0;
    Show(valueObject, valueFactor > 0 && product.BonusRate <= 0);
    labelValue->SetText(Format("X{0}", valueFactor));
}

void UIOutgameShopSpecialItem::OnFrame() {
    Show(objLoading, textureImage && !textureImage->IsEnabled());
    if (m_isActiveTime) labelTime->SetText(TimeLeft(m_buyTime));
}
