// Offers a product for a limited time after the player has unlocked an arena.
#pragma once
#include <vector>

#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/sprite.h"

class PanelOfferUnlockPopup : public UIPopupPanel {
public:
    Ref<Object> btnClose, btnBuy, objLoading;
    Maybe<Label> labelMsg, labelItemTitle, labelbaBadge, labelTime, labelCost;
    Ref<Picture> textureImage;
    std::vector<Ref<Sprite>> BGSprite;  // background in the arena's two colours: the first sprite gets the upper one
    FIELDS(btnClose, btnBuy, objLoading, labelMsg, labelItemTitle, labelbaBadge, labelTime, labelCost, textureImage,
           BGSprite)
    FollowUp onOut;

    void OnIn(bool isFirstCall) override;
    void OnOut() override;
    void OnUpdate() override;

private:
    int32_t m_productID = 0;
};
