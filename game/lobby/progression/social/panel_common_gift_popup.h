// Shows a received gift, for example from the operator, for a "like", or from an interrupted purchase.
#pragma once
#include "game/net/protocol/enums.h"
#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/sprite.h"

struct RewardLook;

class PanelCommonGiftPopup : public UIPopupPanel {
public:
    Ref<Object> btnConfirm;
    Ref<Picture> textureChestBox, textureGoods, textureEquip;
    Maybe<Label> labelName, labelCount, lableTitle;
    Ref<Object> objEffectGradeEpic;
    Ref<Sprite> spEffectGrade;
    Ref<Object> objEffectGradeLegend;
    Ref<ClipPlayer> aniBG;
    Maybe<Label> labelGrade;
    FIELDS(btnConfirm, textureChestBox, textureGoods, textureEquip, labelName, labelCount, lableTitle,
           objEffectGradeEpic, spEffectGrade, objEffectGradeLegend, aniBG, labelGrade)

    // Call one of these before the popup opens. `offset`: money that later popups will add to the top bar.
    void Init(EItemType type, EGiftType giftType, int32_t id, int32_t amount, int64_t offset, FollowUp onClose);
    void Init(int32_t productID, EGiftType giftType, EItemType type, FollowUp onClose);
    void OnIn(bool isFirstCall) override;
    void OnOut() override;

private:
    void ShowLook(const Ref<Picture>& picture, const RewardLook& look);
    void ShowItem();

    EItemType m_type{};
    EGiftType m_gifttype{};
    int32_t m_ID = 0, m_amount = 0;
    int32_t m_productID = 0;  // the shop product that was given; 0 for other gifts
    int64_t m_offsetCount = 0;
    FollowUp m_onClose;
};
