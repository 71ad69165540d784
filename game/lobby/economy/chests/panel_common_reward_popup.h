// A small popup that tells of gold or cash: what a video in the shop has brought.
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
