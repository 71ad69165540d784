/*
 * Opens the shop or its popups for gold and cash, and updates both amounts in the top bar.
 */
#include "game/lobby/state/open_popup.h"

#include "game/lobby/state/account_manager.h"
#include "game/ui/lobby/economy/panel_shop.h"
#include "game/ui/lobby/economy/panel_shop_cash_popup.h"
#include "game/ui/lobby/economy/panel_shop_coin_popup.h"
#include "game/ui/lobby/home/panel_outgame_bottom.h"
#include "game/ui/lobby/home/panel_outgame_top.h"

void OfferGold() {
    // The notice is the fallback if the popup doesn't open.
    if (!OpenPopup<PanelShopCoinPopup>(true))
        UIPopupPanelManager::Instance().SetNoticePopup(NoticeType::NO_Gold, NoticeButtonType::Ok);
}

void OfferCash() {
    if (!OpenPopup<PanelShopCashPopup>(true))
        UIPopupPanelManager::Instance().SetNoticePopup(NoticeType::NO_Cash, NoticeButtonType::Ok);
}

void OpenShop(EShopType section) {
    Ref<PanelShop> shop = PrefabManager::Get<PanelShop>();
    if (!shop) return;
    Ref<PanelOutgameBottom> menu = PrefabManager::Get<PanelOutgameBottom>();
    // The menu is switched only if the shop isn't open yet; the section is selected afterwards in
    // both cases.
    if (!shop->IsActive() && menu) menu->InitButton(int(CommonDefine::eOutgameMenu::Shop), true);
    shop->OnSelectTap(section);
}

void ShowMoney() {
    Ref<PanelOutgameTop> bar = PrefabManager::Get<PanelOutgameTop>();
    // Without the top bar there is nothing to update, so the call has no effect.
    if (!bar) return;
    bar->PlayGoldEffect(AccountManager::Instance().Gold());
    bar->PlayCashEffect(AccountManager::Instance().Cash());
}
