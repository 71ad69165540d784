// A small popup that presents the reward for watching a video in the shop.
#pragma once
#include "game/net/protocol/enums.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/sprite.h"

class PanelCommonRewardPopup : public UIPopupPanel {
public:
    Ref<Object> btnOk;
    Ref<Picture> texIcon;
    Maybe<Label> labelReward;
    FIELDS(btnOk, texIcon, labelReward)

    void SetData(EItemType type, double amount);
    void OnIn(bool isFirstCall) override;

private:
    EItemType m_type = EItemType::Gold;
    double m_amount = 0;
};
