// Shows a gift that came with a purchase.
#pragma once
#include <string>

#include "game/net/protocol/enums.h"
#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/sprite.h"

class PanelPurchaseBonusPopup : public UIPopupPanel {
public:
    Ref<Object> btnConfirm, btnClose;
    Ref<Picture> textureIcon;
    Maybe<Label> labelName, labelCount, lableTitle, labelDescription;
    Ref<Object> objEffectGradeEpic;
    Ref<Sprite> spEffectGrade;
    Ref<Object> objEffectGradeLegend;
    Ref<ClipPlayer> aniBG;
    FIELDS(btnConfirm, btnClose, textureIcon, labelName, labelCount, lableTitle, labelDescription, objEffectGradeEpic,
           spEffectGrade, objEffectGradeLegend, aniBG)

    // Call it before the popup opens. `offset` is money that the top bar must not show yet: later popups present it.
    void Init(EItemType type, EGiftType gift, int32_t id, int32_t amount, const std::string& descriptionTerm,
              int64_t offset, FollowUp onClose);
    void OnIn(bool isFirstCall) override;
    void OnOut() override;

private:
    EItemType m_type{};
    int32_t m_ID = 0, m_amount = 0;
    int64_t m_offsetCount = 0;
    std::string m_desKey;
    FollowUp m_onClose;
};
