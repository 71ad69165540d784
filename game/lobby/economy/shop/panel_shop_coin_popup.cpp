/*
 * Fills a grid with the gold products and, after a successful purchase, counts both balances to
 * their new values and closes the popup. OnIn gives the cells a shared callback, which starts
 * CoPlayEffect with the balances from before the purchase.
 */
#include "game/lobby/economy/shop/panel_shop_coin_popup.h"

#include "core/text.h"
#include "game/kit/money.h"
#include "game/managers/state/account_manager.h"
#include "game/screens/screen_assets.h"
#include "render/effects.h"
#include "ui/touch_area.h"

COMPONENT(PanelShopCoinPopup, UIPopupPanel)

static constexpr float COUNT_UP_SECONDS = 1.3f, PAUSE_BEFORE_CLOSING = 0.39f;

void PanelShopCoinPopup::Refresh() {
    labelCoin->SetText(Format("{0:n0}", AccountManager::Instance().Gold()));
    labelCash->SetText(Format("{0:n0}", AccountManager::Instance().Cash()));
}

void PanelShopCoinPopup::OnIn(bool) {
    Clicked(btnClose).Set(this, [this] { Out(); });
    Refresh();
    const auto products = ShopManager::Instance().GetProductList(EShopType::Gold);
    const Callback<bool> onEnd(this, [this](bool isSuccess) {
        if (!isSuccess) return;
        // The callback is shared, so it clears the mark on every cell rather than finding the one
        // that was bought.
        for (const auto& cell : m_list) cell->IsBuy = false;
        Start(CoPlayEffect(ShopManager::Instance().BeforeGold, ShopManager::Instance().BeforeCash));
    });
    FillRows(m_list, originalObject ? originalObject->Get<UIOutgameShopCoinItem>() : Ref<UIOutgameShopCoinItem>(), grid,
             products.size(), [&](UIOutgameShopCoinItem& cell, size_t i) { cell.Init(i, *products[i], onEnd); });
    if (scrollView) scrollView->ResetPosition();
}

Routine PanelShopCoinPopup::CoPlayEffect(int64_t goldBefore, int64_t cashBefore) {
    PlaySound(clipGet);
    Show(addParticle);
    if (addParticle) addParticle->Play();
    // Cash is started without waiting and gold is awaited, so both count at the same time and for
    // equally long.
    Start(CountTo(labelCash, cashBefore, AccountManager::Instance().Cash(), COUNT_UP_SECONDS));
    co_await CountTo(labelCoin, goldBefore, AccountManager::Instance().Gold(), COUNT_UP_SECONDS);
    co_await Seconds(PAUSE_BEFORE_CLOSING);
    // Sets the labels to the balance as it is now, in case it changed while they were counting.
    Refresh();
    Out();
}
