/*
 * Shows the player's balances and the cash products, and counts bought cash up in the popup's own
 * label. OnIn updates the balances at each opening but fills the products only at the first.
 */
#include "game/lobby/economy/shop/panel_shop_cash_popup.h"

#include "game/kit/money.h"
#include "game/lobby/economy/shop/panel_shop_coin_popup.h"
#include "game/managers/state/account_manager.h"
#include "game/rules/money_text.h"
#include "game/screens/prefab_manager.h"
#include "ui/touch_area.h"

COMPONENT(UIIngameShopCash, UIOutgameShopCash)
COMPONENT(PanelShopCashPopup, UIPopupPanel)

void PanelShopCashPopup::Refresh() {
    labelGold->SetText(IntException::ToGold(AccountManager::Instance().Gold()));
    labelCash->SetText(IntException::ToCash(AccountManager::Instance().Cash()));
}

void PanelShopCashPopup::OnIn(bool isFirstCall) {
    Clicked(btnClose).Set(this, [this] { Out(); });
    Refresh();
    if (isFirstCall && uiShopCash) uiShopCash->Init();
    if (scrollView) scrollView->ResetPosition();
}

// Updates the balance in the gold shop, which may be open below this popup.
void PanelShopCashPopup::OnOut() {
    if (const Ref<PanelShopCoinPopup> goldShop = PrefabManager::Shown<PanelShopCoinPopup>()) goldShop->Refresh();
}

void UIIngameShopCash::PlayCashEffect(int64_t cashBefore) {
    const int64_t cash = AccountManager::Instance().Cash();
    // If the balance hasn't changed, the duration is 0 and there is nothing to count.
    Restart("Count", CountTo(labelCash, cashBefore, cash, cashBefore == cash ? 0 : 1, CUT_OFF));
}

Routine UIIngameShopCash::coEndProduct() {
    // This is a plain function, not a coroutine, so the count starts as soon as it is called and
    // runs beside the routine returned below.
    PlayCashEffect(ShopManager::Instance().BeforeCash);
    return UIOutgameShopMoney::coEndProduct();
}
