// Offers a package.
#pragma once
#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/sprite.h"

namespace NORQ::ReferenceTable {
// The declaration is enough here, because Init takes the row by reference.
struct CRefShopProduct_new;
}

class PanelOfferSpecialPopup : public UIPopupPanel {
public:
    Ref<Object> btnClose, btnBuy, objLoading;
    Maybe<Label> labelName;
    Ref<Object> objTimer;
    Maybe<Label> labelTimer, labelDesc;
    Ref<Object> objBonusRate;
    Maybe<Label> labelBonusRate, labelPrice;
    Ref<Picture> textureImage;
    FIELDS(btnClose, btnBuy, objLoading, labelName, objTimer, labelTimer, labelDesc, objBonusRate, labelBonusRate,
           labelPrice, textureImage)
    FollowUp onOut;

    // Copies just the ID, so the row needn't outlive the call; OnIn and OnUpdate look it up again.
    void Init(const NORQ::ReferenceTable::CRefShopProduct_new& product);  // call it before the popup opens
    void OnIn(bool isFirstCall) override;
    void OnOut() override { onOut(); }
    void OnUpdate() override;

private:
    // Stays 0 until Init has run, and BuyOffer starts nothing for 0.
    int32_t m_productID = 0;
};
