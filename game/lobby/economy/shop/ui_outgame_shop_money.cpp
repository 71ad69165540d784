#include "game/lobby/economy/shop/ui_outgame_shop_money.h"

#include "core/text.h"
#include "game/foundation/frame_routines.h"
#include "game/kit/money.h"
#include "game/lobby/bars/panel_outgame_top.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/gift_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/screen_assets.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "render/effects.h"
#include "ui/touch_area.h"

COMPONENT(UIOutgameShopMoneyItem, MonoBehaviourObject)
COMPONENT(UIOutgameShopCashItem, UIOutgameShopMoneyItem)
COMPONENT(UIOutgameShopCoinItem, UIOutgameShopMoneyItem)
COMPONENT(UIOutgameShopMoney, UIOutgameShopSection)
COMPONENT(UIOutgameShopCash, UIOutgameShopMoney)
COMPONENT(UIOutgameShopCoin, UIOutgameShopMoney)

static ShopManager& Shop() { return ShopManager::Instance(); }

// -- a cell for gold or cash

void UIOutgameShopMoneyItem::Init(size_t index, const Product& product, Callback<bool> onEndProduct) {
    m_productID = product.ID;
    m_onEndProduct = std::move(onEndProduct);
    IsBuy = true;
    labelName->SetTerm(product.ProductName);
    const RewardLook look = LookOf(EItemType(product.ItemType), 0, int(index) + 1);
    ShowImage(textureIcon, look.image, look.imageKind);
    Show(objBonus, product.BonusRate > 0);
    labelBonus->SetTerm("CommonStorePopupBonusText", product.BonusRate / 100);
    Write(product);
    Clicked(btnBuy).Set(this, [this] { Buy(); });
}

void UIOutgameShopMoneyItem::Write(const Product& product) {
    labelCount->SetText(Format("{0:n0}", product.Amount));
    ShowCost(product);
}

// The store's prices may have arrived, or the language may have changed, since the cell was created.
void UIOutgameShopMoneyItem::OnEnable() {
    if (const Product* product = DataManager::GetRefShopProduct(m_productID)) Write(*product);
}

void UIOutgameShopMoneyItem::Buy() {
    const Product* product = DataManager::GetRefShopProduct(m_productID);
    if (!IsBuy || !product) return;
    Shop().BeforeGold = AccountManager::Instance().Gold();
    Shop().BeforeCash = AccountManager::Instance().Cash();
    Shop().onEndProduct = m_onEndProduct;
    Shop().Buy(m_productID, product->ItemType == int32_t(EItemType::Gold) ? EShopType::Gold : EShopType::Cash);
}

void UIOutgameShopCashItem::ShowCost(const Product& product) { labelCost->SetText(AppStorePrice(product)); }
void UIOutgameShopCoinItem::ShowCost(const Product& product) {
    ShowPrice(spriteCostType, labelCost, product.CostType, product.Cost);
}

// -- the sections for gold and cash

void UIOutgameShopMoney::BuildCells(EShopType type) {
    const auto products = Shop().GetProductList(type);
    if (products.empty()) return;  // keeps the current cells
    FillCells(products.size(), [&](UIOutgameShopMoneyItem& cell, size_t i) {
        cell.Init(i, *products[i], {this, [this](bool isSuccess) {
                                        if (isSuccess) Start(coEndProduct());
                                    }});
    });
}

Routine UIOutgameShopMoney::coEndProduct() {
    PlaySound(audioGet);
    Show(addParticle);
    co_await Utility::coParticleSystemPlay(addParticle);
    if (!GiftManager::Instance().IsAddPurchase()) UIPopupPanelManager::Instance().CloseTouchDefence();
}

Routine UIOutgameShopCash::coEndProduct() {
    if (Ref<PanelOutgameTop> topBar = PrefabManager::Shown<PanelOutgameTop>())
        topBar->PlayCashEffect(Shop().BeforeCash);
    return UIOutgameShopMoney::coEndProduct();
}

Routine UIOutgameShopCoin::coEndProduct() {
    if (Ref<PanelOutgameTop> topBar = PrefabManager::Shown<PanelOutgameTop>())
        topBar->PlayGoldEffect(Shop().BeforeGold);
    return UIOutgameShopMoney::coEndProduct();
}
