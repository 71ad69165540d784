// A small shop for gold that may open when the player can't afford something. It closes after a purchase.
#pragma once
#include "game/lobby/economy/shop/ui_outgame_shop_money.h"
#include "game/screens/ui_popup_panel.h"

class PanelShopCoinPopup : public UIPopupPanel {
public:
    Ref<Object> btnClose;
    Maybe<Label> labelCoin, labelCash;
    Ref<ScrollView> scrollView;
    Ref<Grid> grid;
    Ref<Object> originalObject;  // the cell that is copied
    Ref<ParticleSystem> addParticle;
    Ref<AudioClip> clipGet;
    FIELDS(btnClose, labelCoin, labelCash, scrollView, grid, originalObject, addParticle, clipGet)

    void OnIn(bool isFirstCall) override;
    void Refresh();  // shows the current balance

private:
    Routine CoPlayEffect(int64_t goldBefore, int64_t cashBefore);

    std::vector<Ref<UIOutgameShopCoinItem>> m_list;
};
