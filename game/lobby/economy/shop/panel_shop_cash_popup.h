// A small shop for cash that may open when the player can't afford something. It stays open after a purchase.
#pragma once
#include "game/lobby/economy/shop/ui_outgame_shop_money.h"
#include "game/screens/ui_popup_panel.h"

// The popup's products. Counts up bought cash in the popup's own balance, since the top bar may not be visible.
class UIIngameShopCash : public UIOutgameShopCash {
public:
    Maybe<Label> labelCash;
    FIELDS(labelCash)

    void PlayCashEffect(int64_t cashBefore);  // counts up to the current balance

protected:
    Routine coEndProduct() override;
};

class PanelShopCashPopup : public UIPopupPanel {
public:
    Ref<UIIngameShopCash> uiShopCash;
    Maybe<Label> labelGold, labelCash;
    Ref<ScrollView> scrollView;
    Ref<Object> btnClose;
    FIELDS(uiShopCash, labelGold, labelCash, scrollView, btnClose)

    void OnIn(bool isFirstCall) override;
    void OnOut() override;
    void Refresh();  // shows the current balance
};
