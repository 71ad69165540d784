// Shows how much money a place in a ranking earns. Chests have their own popup.
#pragma once
#include "game/net/protocol/enums.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/sprite.h"

class PanelRewardViewPopup : public UIPopupPanel {
public:
    Ref<Object> btnConfirm, btnClose;
    Maybe<Label> labelName, labelCount;
    Ref<Picture> textureIcon;
    FIELDS(btnConfirm, btnClose, labelName, labelCount, textureIcon)

    void Init(EItemType type, int64_t amount);  // call it before the popup opens
    void OnIn(bool isFirstCall) override;
};
